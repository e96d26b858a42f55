/*
 * Reads the clocks and converts between file times, calendar fields and local time. Conversions go
 * through a time point with the same 100-nanosecond steps, so the calendar is left to std::chrono
 * and the time zone to the C library. One atomic test time, unless it is 0, replaces both the tick
 * count and the system time; Sleep() still waits in real time.
 */
#include "platform/base/time.h"

#include <atomic>
#include <chrono>
#include <ctime>
#include <ratio>
#include <thread>

#include "platform/base/last_error.h"

namespace tovan {
namespace {

using namespace std::chrono;
using Steps = duration<std::int64_t, std::ratio<1, 10'000'000>>;

constexpr sys_days kFirstDay = 1601y / January / 1;
// The first count that signed 64-bit steps cannot hold. Public conversions compare with it before
// they call pointOf(), where such a count would turn negative.
constexpr FILETIME kEnd = FILETIME(1) << 63;

/// 0 while the clocks run.
std::atomic<FILETIME> testTime = 0;

sys_time<Steps> pointOf(FILETIME time) {
    return kFirstDay + Steps(static_cast<std::int64_t>(time));
}

FILETIME fileTimeOf(sys_time<Steps> point) {
    return static_cast<FILETIME>((point - kFirstDay).count());
}

/// How far clocks here are ahead of UTC.
Steps offsetAt(std::time_t utc) {
    // The host's time zone may change while the program runs, and localtime_r() looks only once.
    static std::atomic<std::time_t> looked = 0;
    // Exchanging the second of the last look lets threads that arrive within the same second share
    // one call of tzset().
    if (const std::time_t now = std::time(nullptr); looked.exchange(now) != now) tzset();
    std::tm local{};
    localtime_r(&utc, &local);
    return seconds(local.tm_gmtoff);
}

}  // namespace

DWORD GetTickCount() {
    // Read once, so that a change by another thread cannot fall between the test for 0 and the
    // use.
    const FILETIME test = testTime;
    const auto now =
        test ? duration_cast<milliseconds>(Steps(test)).count()
             : duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    // The cast keeps the low 32 bits. Unsigned differences stay right across the wrap: 5 -
    // 4294967290 gives 11.
    return static_cast<DWORD>(now);
}

void Sleep(DWORD time) {
    std::this_thread::sleep_for(milliseconds(time));
}

FILETIME GetSystemTimeAsFileTime() {
    const FILETIME test = testTime;
    return test ? test : fileTimeOf(time_point_cast<Steps>(system_clock::now()));
}

SYSTEMTIME GetSystemTime() {
    return FileTimeToSystemTime(GetSystemTimeAsFileTime()).value();
}

SYSTEMTIME GetLocalTime() {
    return FileTimeToSystemTime(FileTimeToLocalFileTime(GetSystemTimeAsFileTime())).value();
}

void setTestTime(std::optional<FILETIME> time) {
    // Since 0 means running clocks, the very first moment of 1601 cannot be a test time.
    testTime = time.value_or(0);
}

FILETIME FileTimeToLocalFileTime(FILETIME utc) {
    if (utc >= kEnd) return utc;
    const sys_time<Steps> point = pointOf(utc);
    // Rounds down, also before 1970: half a second before it belongs to second -1, not to 0.
    return fileTimeOf(point + offsetAt(floor<seconds>(point).time_since_epoch().count()));
}

FILETIME LocalFileTimeToFileTime(FILETIME local) {
    const std::optional<SYSTEMTIME> fields = FileTimeToSystemTime(local);
    if (!fields) return local;
    // The fields are read as local time, and -1 leaves it to mktime() whether summer time held. In
    // Central Europe, 14:00 on a July day gives the moment 12:00 UTC, whose offset is two hours.
    std::tm shown{.tm_sec = fields->second,
                  .tm_min = fields->minute,
                  .tm_hour = fields->hour,
                  .tm_mday = fields->day,
                  .tm_mon = fields->month - 1,
                  .tm_year = fields->year - 1900,
                  .tm_isdst = -1};
    // Only the offset comes from mktime(), so the fraction of a second survives.
    return fileTimeOf(pointOf(local) - offsetAt(std::mktime(&shown)));
}

std::optional<SYSTEMTIME> FileTimeToSystemTime(FILETIME time) {
    if (time >= kEnd) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return std::nullopt;
    }
    const sys_time<Steps> point = pointOf(time);
    // Dates before 1970 are negative, and truncation would give the day after: -0.75 days has to
    // become day -1.
    const sys_days day = floor<days>(point);
    const year_month_day date = day;
    const hh_mm_ss clock(floor<milliseconds>(point - day));
    return SYSTEMTIME{.year = static_cast<WORD>(static_cast<int>(date.year())),
                      .month = static_cast<WORD>(static_cast<unsigned>(date.month())),
                      .dayOfWeek = static_cast<WORD>(weekday(day).c_encoding()),
                      .day = static_cast<WORD>(static_cast<unsigned>(date.day())),
                      .hour = static_cast<WORD>(clock.hours().count()),
                      .minute = static_cast<WORD>(clock.minutes().count()),
                      .second = static_cast<WORD>(clock.seconds().count()),
                      .milliseconds = static_cast<WORD>(clock.subseconds().count())};
}

std::optional<FILETIME> SystemTimeToFileTime(const SYSTEMTIME& time) {
    const year_month_day date(year(time.year), month(time.month), day(time.day));
    // The date has to be found valid before it becomes a day count, because sys_days would carry a
    // 29 February over into March in a common year.
    if (!date.ok() || date < year_month_day(kFirstDay) || time.hour > 23 || time.minute > 59 ||
        time.second > 59 || time.milliseconds > 999) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return std::nullopt;
    }
    return fileTimeOf(sys_days(date) + hours(time.hour) + minutes(time.minute) +
                      seconds(time.second) + milliseconds(time.milliseconds));
}

}  // namespace tovan
