#include "platform/base/handle.h"

#include <gtest/gtest.h>

#include <memory>

namespace tovan {
namespace {

class Thing : public Numbered<Thing> {};

TEST(Numbered, IsFoundWhileItLivesAndNeverAfterwards) {
    auto thing = std::make_shared<Thing>();
    const Handle<Thing> handle = thing->handle();
    EXPECT_GT(handle.number(), 0);
    EXPECT_EQ(Thing::find(handle), thing);
    thing.reset();
    // New objects soon take the place, under another number.
    for (int i = 0; i < 3000; ++i) {
        auto next = std::make_shared<Thing>();
        ASSERT_NE(next->handle(), handle);
        ASSERT_EQ(Thing::find(handle), nullptr);
    }
}

}  // namespace
}  // namespace tovan
