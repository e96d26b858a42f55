#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/dialogs/modal_run.h"
#include "platform/window/frame_window.h"

namespace tovan::launcher {

/// What the rest of the launcher asks of either of its top-level windows.
class TovanMainFrame : public CFrameWindowImpl {
  public:
    /// Keeps the frame disabled under the wait cursor. Scopes nest.
    class Busy {
      public:
        /// The frame is the one that the window stands in, if it stands in one.
        explicit Busy(HWND window);
        Busy(const Busy&) = delete;
        Busy& operator=(const Busy&) = delete;
        ~Busy();

      private:
        TovanMainFrame* const frame_;
    };

    /// Shown over the frame and all that is in it; the arrow gives every window its own back.
    void SetFrameCursor(SystemCursor shape);

    static std::u16string GetHelpFile();
    /// The current task's own help or tutorial if it has one, else the program's.
    static void OnHelp();
    static void OnTutorial();

  protected:
    /// Title, icon, menu and keys come from the language library.
    explicit TovanMainFrame(std::u16string_view className);

    const Cursor& frameCursor() const { return cursor_; }

  private:
    void SetBusy(bool busy);

    Cursor cursor_;
    int busyCount_ = 0;
    std::optional<InputPause> pause_;
};

/// Base of the full-mode frame and the mini-mode frame. Their maps go over this one.
class FrameBase : public TovanMainFrame {
  protected:
    using TovanMainFrame::TovanMainFrame;

    const MessageMap& messages() const override;
    /// Nothing for a position that was never stored.
    static std::optional<POINT> storedCorner(POINT stored);
    static SIZE screenSize();
    void showProductNameAndIcon();
    /// Whether a queued message is for this frame or a window in it.
    bool isOwnMessage(const MSG& message) const;
    /// Carries out Tab and the arrow keys; true when the message is used up.
    bool moveFocusByKey(MSG& message) const;
    /// Each frame takes the other one with it, once.
    static void destroyOtherFrame(HWND other);

    /// From WM_DESTROY on.
    bool destroying_ = false;

  private:
    void SetAppIcon();
    LRESULT OnQueryCancelAutoPlay();
    Answer OnSetCursor(HWND under, int part);

    Icon smallIcon_;
    Icon largeIcon_;
};

}  // namespace tovan::launcher
