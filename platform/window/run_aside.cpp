#include "platform/window/run_aside.h"

#include <utility>

#include "platform/base/com_error.h"
#include "platform/window/background_work.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"

namespace tovan {

HRESULT runAside(const std::function<void()>& work, const std::function<void()>& poll,
                 const std::function<void()>& hurry) {
    constexpr DWORD kPollInterval = 100;
    HRESULT result = S_OK;
    {
        const BackgroundWork aside([&](BackgroundWork::Owner&) { result = resultOf(work); },
                                   [](const BackgroundWork::Outcome&) {});
        bool isDue = false;
        MessageWindow clock;
        while (aside.running()) {
            clock.later(kPollInterval, [&] { isDue = true; });
            if (!MessageLoop::runUntil([&] { return isDue || !aside.running(); })) {
                hurry();
                break;
            }
            // On this stack: if it waits, whoever has called here waits with it.
            if (std::exchange(isDue, false)) poll();
        }
    }
    return result;
}

}  // namespace tovan
