#include "engine/disclib/run_aside.h"

#include <atomic>
#include <future>

#include "engine/disclib/message_window.h"
#include "platform/base/com_error.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {

HRESULT runAside(const std::function<void()>& work, const std::function<void()>& look,
                 const std::function<void()>& hurry) {
    constexpr DWORD kBetweenLooks = 100;
    MessageWindow window;
    std::atomic<bool> done = false;
    std::future<HRESULT> result = std::async(std::launch::async, [&] {
        const HRESULT outcome = resultOf(work);
        done = true;
        window.post([] {});
        return outcome;
    });
    const std::function<void()> lookAgain = [&] {
        look();
        window.later(kBetweenLooks, lookAgain);
    };
    window.later(kBetweenLooks, lookAgain);
    if (!MessageLoop::runUntil([&] { return done.load(); })) hurry();
    return result.get();
}

}  // namespace tovan::engine
