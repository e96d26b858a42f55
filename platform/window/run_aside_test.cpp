/*
 * Checks that a thrown HRESULT becomes the result, and that unwanted work outlives the call.
 */
#include "platform/window/run_aside.h"

#include <gmock/gmock.h>

#include <latch>

#include "platform/window/memory_desktop.h"

namespace tovan {
namespace {

TEST(RunAside, LeavesWorkAloneOnceNobodyWantsIt) {
    const MemoryDesktop desktop;
    EXPECT_EQ(runAside([] { throw E_ACCESSDENIED; }), E_ACCESSDENIED);

    const auto awake = std::make_shared<std::latch>(1);
    const auto gone = std::make_shared<std::latch>(1);
    EXPECT_EQ(runAside(
                  [=] {
                      awake->wait();
                      gone->count_down();
                  },
                  [] { return false; }),
              E_ABORT);
    // The work could not finish before this, so runAside has returned without waiting for its end.
    awake->count_down();
    gone->wait();
}

}  // namespace
}  // namespace tovan
