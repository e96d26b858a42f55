#pragma once

#include <chrono>
#include <thread>

namespace tovan {

/// Polls for what another thread or process brings about; false when the deadline has passed:
///
///     ASSERT_TRUE(waitUntil([&] { return fs::exists(sign); }));
///
/// It goes by the real clock and runs no messages, unless the condition does.
template <class Condition>
[[nodiscard]] bool waitUntil(Condition holds,
                             std::chrono::milliseconds timeout = std::chrono::seconds(30)) {
    constexpr std::chrono::microseconds kPollInterval(100);
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    while (!holds()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        std::this_thread::sleep_for(kPollInterval);
    }
    return true;
}

}  // namespace tovan
