#include "launcher/foundation/settings.h"

#include <gmock/gmock.h>

#include "launcher/foundation/errors.h"

namespace tovan::launcher {
namespace {

TEST(Settings, LeaveValuesOfAnotherKindAlone) {
    const RegistryKey key = RegistryKey::create(Hive::currentUser, u"SOFTWARE\\Test");
    EXPECT_TRUE(storeSetting(key, u"Name", u"one"));
    EXPECT_TRUE(storeSetting(key, u"Name", u""));
    EXPECT_TRUE(storeSetting(key, u"Speed", 16));
    EXPECT_THROW(storeSetting(key, u"Name", 16), TovanUIErr);
    EXPECT_THROW(storeSetting(key, u"Speed", u"16"), TovanUIErr);
    EXPECT_EQ(key.text(u"Name"), u"");
    EXPECT_EQ(key.number(u"Speed"), 16u);
    RegistryKey::create(Hive::currentUser, u"SOFTWARE").deleteTree(u"Test");
}

}  // namespace
}  // namespace tovan::launcher
