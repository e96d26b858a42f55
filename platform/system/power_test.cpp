/*
 * Checks SleepInhibitor against a login manager that the test provides and against a bus address
 * that leads nowhere.
 */
#include "platform/system/power.h"

#include <gtest/gtest.h>

#include <optional>

#include "platform/testing/login_manager.h"

namespace tovan {
namespace {

TEST(Power, KeepsTheMachineAwakeWhateverOtherHoldersDo) {
    LoginManager manager;
    std::optional<SleepInhibitor> backup(std::in_place);
    EXPECT_TRUE(*backup);
    // This second lock ends with the statement, and the first must outlast it.
    EXPECT_TRUE(SleepInhibitor());
    EXPECT_FALSE(manager.released());
    backup.reset();
    EXPECT_TRUE(manager.released());
}

TEST(Power, DoesWithoutALoginManager) {
    setenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/nowhere", 1);
    EXPECT_FALSE(SleepInhibitor());
}

}  // namespace
}  // namespace tovan
