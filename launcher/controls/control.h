#pragma once

#include <string>

#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// Base of the skinned controls: buttons, texts, images. Their windows have classes of their own,
/// which dialogs can name; a window that a dialog makes so gets its object by itself, and the skin
/// may adopt it later.
class XMLControlImpl : public XMLWindowImpl {
  public:
    /// Lets go of the window and returns it. An object that had the window before this one
    /// subclassed it goes on in this one's state.
    HWND TransferToWindowObject();

  protected:
    const MessageMap& messages() const override;
    /// Becomes like the other control, but for the window.
    virtual void CopyState(const XMLControlImpl& other);

    bool focused() const;
    /// The focus is here, and the user works with the keyboard and needs to see that.
    bool showsFocus() const;
    /// The program hides the ones that it doesn't want at first, not the skin.
    bool startsVisible() const override { return true; }

  private:
    LRESULT OnMouseActivate(HWND frame, int part);
};

/// The class of a control's windows, which may extend a class of the system:
///
///     WNDCLASSEX& TovanButton::kind() {
///         static WNDCLASSEX kind = controlClass<TovanButton>(u"TovanPushButton", u"BUTTON");
///         return kind;
///     }
template <class Control>
WNDCLASSEX controlClass(std::u16string name, std::u16string_view extended = {}) {
    WNDCLASSEX kind{.style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
                    .cursor = Cursor(SystemCursor::arrow)};
    if (!extended.empty()) kind = GetClassInfoEx(extended).value();
    static ObjectMaker<Control> maker(kind.procedure);
    kind.className = std::move(name);
    kind.style |= CS_GLOBALCLASS;
    kind.procedure = &maker;
    return kind;
}

}  // namespace tovan::launcher
