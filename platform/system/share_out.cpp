#include "platform/system/share_out.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <thread>
#include <vector>

namespace tovan {

void shareOut(std::size_t count, std::size_t fewestToThread,
              const std::function<void(std::size_t)>& doJob,
              const std::function<bool(std::size_t)>& goesOn) {
    static const std::size_t kMostThreads = std::min(std::thread::hardware_concurrency(), 8u);
    std::atomic<std::size_t> next = 0;
    const auto work = [&](bool asks) {
        try {
            for (std::size_t job; (job = next++) < count;) {
                doJob(job);
                if (asks && !goesOn(job + 1)) next = count;
            }
        } catch (...) {
            next = count;
            throw;
        }
    };
    std::vector<std::future<void>> helpers;
    while (helpers.size() + 1 < std::min(count / fewestToThread, kMostThreads))
        helpers.push_back(std::async(std::launch::async, work, false));
    work(goesOn != nullptr);
    for (std::future<void>& helper : helpers) helper.get();
}

}  // namespace tovan
