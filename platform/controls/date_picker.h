#pragma once

#include "platform/base/time.h"
#include "platform/controls/request.h"
#include "platform/window/window_object.h"

/// The class "SysDateTimePick32": a date as the user writes it, today's at first. Day, month and
/// year are typed, or counted with the arrows; it never holds a date that does not exist.
namespace tovan {

/// A style: the time of day stands behind the date.
inline constexpr DWORD kDateWithTime = 0x100;

/// The user has changed the date.
inline constexpr NotifyCode<NMHDR> DTN_DATETIMECHANGE{-759};

inline constexpr Request<SYSTEMTIME()> DTM_GETSYSTEMTIME{0x1001};
inline constexpr Request<bool(const SYSTEMTIME&)> DTM_SETSYSTEMTIME{0x1002};

/// A window of the class, for its owner.
class DatePicker : public CWindow {
  public:
    using CWindow::CWindow;

    /// With the time of day that it was given.
    SYSTEMTIME date() const { return ask(window_, DTM_GETSYSTEMTIME); }
    /// False for a date that does not exist.
    bool setDate(const SYSTEMTIME& date) const { return ask(window_, DTM_SETSYSTEMTIME, date); }
};

}  // namespace tovan
