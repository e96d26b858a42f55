#include "outside/recorder/jobs/work.h"

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"

namespace tovan::recorder {

Work::~Work() {
    cancel();
    if (thread_.joinable()) thread_.join();
}

bool Work::start(Task task) {
    if (result_ == Result::running) return false;
    if (thread_.joinable()) thread_.join();
    progress_ = std::make_unique<Progress>();
    result_ = Result::running;
    thread_ = std::thread([this, task = std::move(task)] { run(task, *progress_); });
    return true;
}

void Work::run(const Task& task, Progress& progress) {
    Result result = Result::done;
    try {
        task(progress);
    } catch (const Failure& failure) {
        // What breaks off because of a wish to end is no trouble of its own.
        result = progress.cancelled() ? Result::cancelled : failure.result;
        progress.setFailure(failure.sense, failure.reading, failure.what());
        // Reading is ahead of writing.
        if (failure.track > 0) progress.setItem(failure.track);
        trace("job", failure.what());
    } catch (const std::exception& error) {
        result = Result::fileFailed;
        progress.setFailure({}, false, error.what());
        trace("job", error.what());
    }
    result_ = result;
}

void Work::cancel() {
    progress_->cancel();
}

JobState Work::state() const {
    return progress_->state();
}

std::vector<std::string> Work::changedFiles() const {
    return progress_->changedFiles();
}

}  // namespace tovan::recorder
