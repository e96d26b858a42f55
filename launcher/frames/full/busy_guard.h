#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/window/window_object.h"

namespace tovan::launcher {

/// Keeps the system from logging off, sleeping or changing its hardware while a task runs. The
/// system waits for those answers, so the reasons are told a moment later, by the frame's timers.
class BusyGuard {
  public:
    /// Posted when a log-off was refused, since its user has something to answer first: it closes
    /// the program as they do.
    static constexpr UINT kCloseForLogOff = WM_USER + 504;

    BusyGuard(HWND frame, std::function<bool()> isIdle)
        : frame_(frame), isIdle_(std::move(isIdle)) {}

    // WM_QUERYENDSESSION, WM_POWERBROADCAST and WM_DEVICECHANGE
    bool mayEndSession(LPARAM reason) const;
    LRESULT answerPowerEvent(WPARAM event) const;
    LRESULT answerDeviceEvent(WPARAM event) const;

    void announceNewDrive() const;
    void OnTimer(WPARAM id);

  private:
    bool mayLogOff(LPARAM reason) const;
    /// Once the user has finished what a notice would disturb.
    void tell(const std::u16string& text);
    void explainLogOff();

    const HWND frame_;
    const std::function<bool()> isIdle_;
    /// One at a time.
    std::unique_ptr<CWindowImpl> notice_;
    bool explainingLogOff_ = false;
};

}  // namespace tovan::launcher
