#include "platform/base/guid.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(Guid, ReadsAndWritesTheSameText) {
    constexpr GUID engine = "{45bb636b-B7BF-45EA-9957-7CD23D24F80D}"_guid;
    EXPECT_EQ(StringFromGUID2(engine), u"{45BB636B-B7BF-45EA-9957-7CD23D24F80D}");
    EXPECT_EQ(parseGuid<char16_t>(StringFromGUID2(engine)), engine);
    EXPECT_EQ(parseGuid<char16_t>(u"{45BB636B-B7BF-45EA-9957-7CD23D24F80}"), std::nullopt);
    EXPECT_EQ(parseGuid<char16_t>(u"{45BB636B-B7BF-45EA-9957-7CD23D24F80G}"), std::nullopt);
}

TEST(Guid, OrdersByUnsignedFields) {
    EXPECT_LT("{7FFFFFFF-0000-0000-0000-000000000000}"_guid,
              "{80000000-0000-0000-0000-000000000000}"_guid);
    EXPECT_LT("{00000000-0000-0000-7F00-000000000000}"_guid,
              "{00000000-0000-0000-8000-000000000000}"_guid);
}

}  // namespace
}  // namespace tovan
