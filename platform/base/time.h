#pragma once

#include <optional>

#include "platform/base/types.h"

/// Clocks, and times as files and people have them.
namespace tovan {

/// Seconds are too coarse for files: 100-nanosecond steps since 1601, UTC.
using FILETIME = std::uint64_t;

inline constexpr std::int64_t kFileTimeStepsPerSecond = 10'000'000;
inline constexpr std::int64_t kSecondsFrom1601To1970 = 11'644'473'600;

/// The host and discs count Unix time: seconds since 1970.
constexpr FILETIME fromUnixTime(std::int64_t seconds, std::uint32_t nanoseconds = 0) {
    return static_cast<FILETIME>(seconds + kSecondsFrom1601To1970) * kFileTimeStepsPerSecond +
           nanoseconds / 100;
}
constexpr std::int64_t toUnixTime(FILETIME time) {
    return static_cast<std::int64_t>(time / kFileTimeStepsPerSecond) - kSecondsFrom1601To1970;
}

/// A time as it is read from a calendar and a clock: 16 bytes, which stored data holds as they are.
struct SYSTEMTIME {
    WORD year = 0;
    WORD month = 0;
    /// From 0 for Sunday; makes no difference where a time is handed in.
    WORD dayOfWeek = 0;
    WORD day = 0;
    WORD hour = 0;
    WORD minute = 0;
    WORD second = 0;
    WORD milliseconds = 0;

    friend constexpr bool operator==(const SYSTEMTIME&, const SYSTEMTIME&) = default;
};

/// Milliseconds since some moment before the program's start. The number begins again at 0 after
/// 49 days, so only differences count.
DWORD GetTickCount();
void Sleep(DWORD milliseconds);

FILETIME GetSystemTimeAsFileTime();
SYSTEMTIME GetSystemTime();
SYSTEMTIME GetLocalTime();

/// Stops all clocks of the process at a moment of the test's choice; none lets them run again.
void setTestTime(std::optional<FILETIME> time);

/// Between UTC and what clocks showed here at that moment, in summer and in winter.
FILETIME FileTimeToLocalFileTime(FILETIME utc);
FILETIME LocalFileTimeToFileTime(FILETIME local);
/// Nothing for a time beyond the calendar's end.
std::optional<SYSTEMTIME> FileTimeToSystemTime(FILETIME time);
/// Nothing for a date or a time that does not exist, as in a record full of zeros.
std::optional<FILETIME> SystemTimeToFileTime(const SYSTEMTIME& time);

}  // namespace tovan
