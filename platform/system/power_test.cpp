#include "platform/system/power.h"

#include <gtest/gtest.h>

#include "platform/testing/login_manager.h"

namespace tovan {
namespace {

constexpr DWORD kAwake = ES_CONTINUOUS | ES_SYSTEM_REQUIRED;

TEST(Power, KeepsTheMachineAwakeUntilItIsToldOtherwise) {
    LoginManager manager;
    EXPECT_EQ(SetThreadExecutionState(kAwake), ES_CONTINUOUS);
    EXPECT_EQ(SetThreadExecutionState(kAwake), kAwake);
    EXPECT_FALSE(manager.released());
    EXPECT_EQ(SetThreadExecutionState(ES_CONTINUOUS), kAwake);
    EXPECT_TRUE(manager.released());
}

TEST(Power, SaysWhenTheMachineMayFallAsleep) {
    setenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/nowhere", 1);
    EXPECT_EQ(SetThreadExecutionState(kAwake), 0u);
}

}  // namespace
}  // namespace tovan
