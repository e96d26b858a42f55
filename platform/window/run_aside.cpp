#include "platform/window/run_aside.h"

#include "platform/base/com_error.h"
#include "platform/window/background_work.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_window.h"

namespace tovan {

HRESULT runAside(const std::function<void()>& work, const std::function<void()>& poll,
                 const std::function<void()>& hurry) {
    constexpr DWORD kPollInterval = 100;
    MessageWindow window;
    const std::function<void()> pollAgain = [&] {
        poll();
        window.later(kPollInterval, pollAgain);
    };
    window.later(kPollInterval, pollAgain);

    HRESULT result = S_OK;
    {
        const BackgroundWork aside([&](BackgroundWork::Owner&) { result = resultOf(work); },
                                   [](const BackgroundWork::Outcome&) {});
        if (!MessageLoop::runUntil([&] { return !aside.running(); })) hurry();
    }
    return result;
}

}  // namespace tovan
