#include "launcher/foundation/log_writer.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <tuple>

#include "platform/system/files.h"
#include "platform/system/lone_threads.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kByteOrderMark = u"\uFEFF";
constexpr std::chrono::milliseconds kUnnoticed(100);
constexpr std::chrono::milliseconds kEndTimeout(1000);

}  // namespace

struct LogWriter::Work {
    void run(const std::u16string& path) {
        File file(path, Access::readWrite, Share::none, Disposition::createAlways);
        std::unique_lock lock(changing);
        while (!isEnding || !text.empty()) {
            const std::u16string next = std::exchange(text, {});
            lock.unlock();
            // A log that cannot be written must not stop the work.
            if (file) std::ignore = file.write(std::as_bytes(std::span(next)));
            lock.lock();
            isDone = text.empty();
            changed.notify_all();
            changed.wait(lock, [this] { return isEnding || !text.empty(); });
        }
        lock.unlock();
        file = {};
        lock.lock();
        isOver = true;
        changed.notify_all();
    }

    std::mutex changing;
    std::condition_variable changed;
    std::u16string text{kByteOrderMark};
    /// All that was given is in the file.
    bool isDone = false;
    bool isEnding = false;
    bool isOver = false;
};

LogWriter::LogWriter(std::u16string path)
    : work_(std::make_shared<Work>()),
      thread_([work = work_, path = std::move(path)] { work->run(path); }) {
    await();
}

LogWriter::~LogWriter() {
    std::unique_lock lock(work_->changing);
    work_->isEnding = true;
    work_->changed.notify_all();
    const bool isOver =
        work_->changed.wait_for(lock, kEndTimeout, [this] { return work_->isOver; });
    lock.unlock();
    if (!isOver) leaveAlone(std::move(thread_));
}

void LogWriter::write(std::u16string_view text) {
    {
        const std::scoped_lock lock(work_->changing);
        work_->text.append(text);
        // Only the first line waits for a disk that does not answer.
        if (!std::exchange(work_->isDone, false)) return;
        work_->changed.notify_all();
    }
    await();
}

void LogWriter::await() {
    std::unique_lock lock(work_->changing);
    work_->changed.wait_for(lock, kUnnoticed, [this] { return work_->isDone; });
}

}  // namespace tovan::launcher
