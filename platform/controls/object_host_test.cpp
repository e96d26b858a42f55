/*
 * Checks that a host creates the object its text names, hands it out, and does not come into being
 * when it can't create one. The count of living Players shows whether a reference is still held.
 */
#include "platform/controls/object_host.h"

#include "platform/com/activation.h"
#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

constexpr GUID kClass = "{5B0E2B8E-1F8E-4E0B-9C55-6A7D6A0F4C01}"_guid;

struct Player final : ComObject<IUnknown> {
    Player() { ++alive; }
    ~Player() override { --alive; }
    static inline int alive = 0;
};

class ObjectHosts : public TestDialog {};

TEST_F(ObjectHosts, KeepTheObjectThatTheirTextNames) {
    registerBuiltInClass(kClass, createObject<Player>);
    const HWND host = add(u"AtlAxWin71", {0, 0, 10, 10}, 0, 1, StringFromGUID2(kClass));
    EXPECT_EQ(Player::alive, 1);
    ComPtr<IUnknown> player = AtlAxGetControl(host);
    EXPECT_TRUE(player);
    // The host lets go of the object, but `player` has its own reference until it is cleared.
    DestroyWindow(host);
    EXPECT_EQ(Player::alive, 1);
    player = nullptr;
    EXPECT_EQ(Player::alive, 0);

    // The first text is no class id at all; the second is well formed, but no class is registered
    // for it.
    EXPECT_FALSE(add(u"AtlAxWin71", {}, 0, 1, u"no class"));
    EXPECT_FALSE(add(u"AtlAxWin71", {}, 0, 1, u"{00000000-1F8E-4E0B-9C55-6A7D6A0F4C01}"));
}

}  // namespace
}  // namespace tovan
