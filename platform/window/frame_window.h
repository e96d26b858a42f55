#pragma once

#include "platform/menus/menu.h"
#include "platform/resources/resources.h"
#include "platform/window/window_object.h"

namespace tovan {

/// A main window: one view that fills it, and a title, an icon, a menu and keys that a resource
/// library has under one number. The menu shows in a command bar (controls/command_bar.h).
///
/// A frame's own map goes over this one:
///
///     static const MessageMap map({on<WM_CLOSE>(&SuiteFrame::close)},
///     CFrameWindowImpl::messages());
class CFrameWindowImpl : public CWindowImpl {
  public:
    CFrameWindowImpl(std::u16string_view className, HMODULE library, UINT resources);

    /// An ordinary window with a title bar, unless styles are given.
    HWND create(CREATESTRUCT description = {});

    const Menu& menu() const { return menu_; }
    void setMenu(const Menu& menu) { menu_ = menu; }
    HWND view() const { return view_; }
    /// The child that fills the frame from now on.
    void setView(HWND view);

    /// Has the commands of the frame's keys carried out, as far as its menu offers them; true when
    /// the message was such a key.
    bool TranslateAccelerator(const MSG& message) const;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override { return class_; }
    DWORD defaultStyle() const override { return WS_CLIPCHILDREN | WS_CLIPSIBLINGS; }

  private:
    Answer begun();
    Answer resized(SizeKind kind, SIZE client);
    Answer erase(DC& dc);
    Answer focusCame(HWND before);
    Answer ended();

    const HMODULE library_;
    const UINT resources_;
    mutable WNDCLASSEX class_;
    Menu menu_;
    HWND view_;
};

}  // namespace tovan
