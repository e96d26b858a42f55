#pragma once

#include <string>
#include <string_view>

#include "platform/window/frame_window.h"

namespace tovan::launcher {

/// What the rest of the launcher asks of either of its top-level windows.
class TovanMainFrame : public CFrameWindowImpl {
  public:
    /// Keeps the frame disabled under the wait cursor. Scopes nest.
    class Busy {
      public:
        explicit Busy(TovanMainFrame& frame) : frame_(frame) { frame_.SetBusy(true); }
        Busy(const Busy&) = delete;
        Busy& operator=(const Busy&) = delete;
        ~Busy() { frame_.SetBusy(false); }

      private:
        TovanMainFrame& frame_;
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
    /// A disabled window loses the focus.
    HWND focusBeforeBusy_;
    /// By a dialog or by the other mode, which also end that.
    bool disabledBeforeBusy_ = false;
};

/// Base of the full-mode frame and the mini-mode frame. Their maps go over this one.
class FrameBase : public TovanMainFrame {
  public:
    /// From WM_DESTROY on. Each frame takes the other one with it, once.
    bool isDestroying() const { return destroying_; }

  protected:
    using TovanMainFrame::TovanMainFrame;

    const MessageMap& messages() const override;
    void SetAppIcon();

    bool destroying_ = false;

  private:
    LRESULT OnQueryCancelAutoPlay();
    Answer OnSetCursor();

    Icon smallIcon_;
    Icon largeIcon_;
};

}  // namespace tovan::launcher
