/*
 * Checks the conversions in both directions, the refusal of impossible dates, the offsets of
 * summer and winter, and the clocks at a set time. Two fixed moments, one in each half of the
 * year, serve several tests. The offsets expected are one hour in winter and two in summer, so the
 * local results hold only in such a time zone.
 */
#include "platform/base/time.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <string>

#include "platform/base/last_error.h"

#include "platform/testing/test_clock.h"

namespace tovan {
namespace {

/// Central Europe, where summer begins on the last Sunday of March.
class Time : public testing::Test {
    // A fixture is made anew for each test, so no two tests share a clock object.
    TestClock clock_;
};

// The day of the week has to be the true one, here Thursday: it is ignored on the way in but
// computed on the way out, and the comparison covers every field.
constexpr SYSTEMTIME kWinter{.year = 2009,
                             .month = 1,
                             .dayOfWeek = 4,
                             .day = 1,
                             .hour = 23,
                             .minute = 59,
                             .second = 58,
                             .milliseconds = 7};
constexpr SYSTEMTIME kSummer{.year = 2009, .month = 7, .dayOfWeek = 3, .day = 1, .hour = 12};

TEST_F(Time, ConvertsBetweenFilesAndPeople) {
    // That is 11644473600 seconds of 10000000 steps each.
    EXPECT_EQ(SystemTimeToFileTime({.year = 1970, .month = 1, .day = 1}), 116444736000000000u);
    for (const SYSTEMTIME& time :
         {kWinter, kSummer, {.year = 1601, .month = 1, .dayOfWeek = 1, .day = 1}}) {
        EXPECT_EQ(FileTimeToSystemTime(SystemTimeToFileTime(time).value()), time);
    }
    EXPECT_EQ(FileTimeToSystemTime(~FILETIME(0)), std::nullopt);
}

TEST_F(Time, RefusesDatesThatDoNotExist) {
    // Cleared first, so that the error read below can only come from the refused record.
    SetLastError(0);
    EXPECT_EQ(SystemTimeToFileTime({}), std::nullopt);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
    EXPECT_EQ(SystemTimeToFileTime({.year = 2009, .month = 2, .day = 29}), std::nullopt);
    // Hour 24 is refused and not carried over to the first of March.
    EXPECT_EQ(SystemTimeToFileTime({.year = 2009, .month = 2, .day = 28, .hour = 24}),
              std::nullopt);
}

TEST_F(Time, ShowsWhatTheClockShowedThen) {
    constexpr FILETIME kHour = 36'000'000'000;
    const FILETIME winter = SystemTimeToFileTime(kWinter).value();
    const FILETIME summer = SystemTimeToFileTime(kSummer).value();
    // 23:59:58 UTC becomes 00:59:58 of the next day, so the date changes along with the hour.
    EXPECT_EQ(FileTimeToLocalFileTime(winter), winter + kHour);
    EXPECT_EQ(FileTimeToLocalFileTime(summer), summer + 2 * kHour);
    EXPECT_EQ(LocalFileTimeToFileTime(winter + kHour), winter);
    EXPECT_EQ(LocalFileTimeToFileTime(summer + 2 * kHour), summer);
}

TEST_F(Time, StandsStillForTests) {
    const FILETIME noon = SystemTimeToFileTime(kSummer).value();
    setTestTime(noon);
    const DWORD ticks = GetTickCount();
    EXPECT_EQ(GetSystemTime(), kSummer);
    EXPECT_EQ(GetLocalTime().hour, 14);
    setTestTime(noon + 50'000'000);
    // 50000000 steps are five seconds, and the tick count follows the test time in milliseconds.
    EXPECT_EQ(GetTickCount() - ticks, 5000u);
}

}  // namespace
}  // namespace tovan
