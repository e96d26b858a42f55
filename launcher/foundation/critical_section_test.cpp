#include "launcher/foundation/critical_section.h"

#include <gmock/gmock.h>

#include <thread>

namespace tovan::launcher {
namespace {

TEST(CriticalSection, KeepsOutOtherThreadsButNotItsOwner) {
    constexpr int kRounds = 200;
    TovanCriticalSection section;
    int count = 0;
    const auto work = [&] {
        for (int i = 0; i < kRounds; ++i) {
            const TovanAutoCriticalSection outer(&section), inner(&section), none(nullptr);
            const int before = count;
            std::this_thread::yield();
            count = before + 1;
        }
    };
    std::thread other(work);
    work();
    other.join();
    EXPECT_EQ(count, 2 * kRounds);
}

}  // namespace
}  // namespace tovan::launcher
