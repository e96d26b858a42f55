/*
 * Runs a job on a background thread while the calling thread keeps dispatching messages, and hands
 * back the job's outcome as an HRESULT. A repeated timer wakes the loop to ask the caller whether
 * to go on.
 */
#include "platform/window/run_aside.h"

#include <atomic>
#include <memory>
#include <utility>

#include "platform/base/com_error.h"
#include "platform/window/background_work.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"

namespace tovan {

HRESULT runAside(std::function<void()> work, const std::function<bool()>& goesOn) {
    constexpr DWORD kPollInterval = 100;
    // Shared with the work, which may outlive this call. It holds E_ABORT until the work stores
    // its own result.
    const auto result = std::make_shared<std::atomic<HRESULT>>(E_ABORT);
    {
        BackgroundWork aside(
            [result, work = std::move(work)](BackgroundWork::Owner&) { *result = resultOf(work); },
            [](const BackgroundWork::Outcome&) {});
        bool isDue = false;
        MessageWindow clock;
        while (aside.running()) {
            clock.later(kPollInterval, [&] { isDue = true; });
            if (!MessageLoop::runUntil([&] { return isDue || !aside.running(); })) break;
            // On this stack: if it waits, whoever has called here waits with it.
            if (std::exchange(isDue, false) && !goesOn()) aside.cancel();
        }
    }
    return *result;
}

}  // namespace tovan
