/*
 * Checks isStampOfCopy() against one original and a table of times, each tried with the right size
 * and with a wrong one.
 */
#include "platform/system/file_stamp.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(FileStamp, ACopyHasTheTimeOfItsOriginalAsExactlyAsItsDiskKeepsTimes) {
    constexpr FILETIME kSecond = kFileTimeStepsPerSecond, kHour = 3600 * kSecond;
    constexpr FILETIME kEven = 1'000'000 * kSecond;
    // The odd second and the fraction 2'345'678 make each coarser step give another time: the
    // fraction becomes 2'345'670, 2'300'000 or 0, and two seconds lead back to kEven.
    constexpr FileStamp kOriginal{7, kEven + kSecond + 2'345'678};
    constexpr struct {
        FILETIME time;
        bool isCopy;
    } kTimes[] = {
        {kOriginal.lastWrite, true},
        {kEven + kSecond + 2'345'670, true},
        {kEven + kSecond + 2'300'000, true},
        {kEven + kSecond, true},
        {kEven, true},
        {kEven + kHour, true},
        {kEven - kHour, true},
        {kOriginal.lastWrite + 1, false},
        {kEven + 2 * kSecond, false},
        {kEven + 2 * kHour, false},
    };
    for (const auto& [time, isCopy] : kTimes) {
        EXPECT_EQ(isStampOfCopy({7, time}, kOriginal), isCopy) << time;
        EXPECT_FALSE(isStampOfCopy({8, time}, kOriginal)) << time;
    }
    EXPECT_FALSE(isStampOfCopy({7, 0}, {7, 0})) << "nobody knows that time";
}

}  // namespace
}  // namespace tovan
