#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/window/message_window.h"

namespace tovan::launcher {

/// Keeps the system from logging off, sleeping or changing its hardware while a task runs, and
/// tells its user why.
class BusyGuard {
  public:
    /// Posted when a log-off was refused, since its user has something to answer first: it closes
    /// the program as they do.
    static constexpr UINT kCloseForLogOff = WM_USER + 504;

    BusyGuard(HWND frame, std::function<bool()> isIdle)
        : frame_(frame), isIdle_(std::move(isIdle)) {}

    // WM_QUERYENDSESSION, WM_POWERBROADCAST and WM_DEVICECHANGE
    bool mayEndSession(LPARAM reason);
    LRESULT answerPowerEvent(WPARAM event);
    LRESULT answerDeviceEvent(WPARAM event) const;

    /// Of one that was just connected, and has to wait for the task.
    void announceDrive(std::u16string_view path);

  private:
    bool mayLogOff(LPARAM reason);
    /// In the place of what it has told before, and anew when there is something else to say. An
    /// empty text is none.
    void tell(const std::function<std::u16string()>& text);
    std::u16string whyNoLogOff() const;

    const HWND frame_;
    const std::function<bool()> isIdle_;
    /// The system waits for its answers, so what its user hears of them comes a moment later.
    MessageWindow later_;
    int lastNotice_ = 0;
};

}  // namespace tovan::launcher
