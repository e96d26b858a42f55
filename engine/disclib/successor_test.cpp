#include "engine/disclib/successor.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

TEST(Successors, AreLaterVersionsUnlessTheyAreOlderOrMostOfTheirFolder) {
    using enum Successor;
    constexpr std::uint64_t kSecond = 10'000'000;
    constexpr std::uint64_t kRecorded = 100 * kSecond + 5;
    constexpr std::uint64_t kLater = 200 * kSecond;
    constexpr std::uint64_t kEarlier = 99 * kSecond;
    constexpr struct {
        const char* what;
        std::uint64_t now;
        RecordedFolder folder;
        Successor expected;
    } kCases[] = {
        {"a letter in its own folder", kLater, {1, 1}, laterVersion},
        {"one of two", kLater, {2, 1}, laterVersion},
        {"both", kLater, {2, 2}, doubtful},
        {"half of them", kLater, {10, 5}, laterVersion},
        {"more than half", kLater, {10, 6}, doubtful},
        {"another card", kLater, {100, 100}, doubtful},
        {"an older file", kEarlier, {100, 1}, otherFile},
        {"an older card", kEarlier, {100, 100}, otherFile},
        {"within the same second", 100 * kSecond, {3, 1}, laterVersion},
    };
    for (const auto& [what, now, folder, expected] : kCases)
        EXPECT_EQ(successorOf({kRecorded, now}, folder), expected) << what;
}

}  // namespace
}  // namespace tovan::engine
