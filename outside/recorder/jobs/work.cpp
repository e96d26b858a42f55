#include "outside/recorder/jobs/work.h"

#include "outside/recorder/base/origin.h"
#include "outside/recorder/base/trace.h"

namespace tovan::recorder {

using namespace std::chrono_literals;

Work::~Work() {
    cancel();
    while (thread_.isExpected() && !thread_.await(10ms)) {
        Progress& progress = *run_.load()->progress;
        if (!progress.isOverdue(kOwnerTimeout)) continue;
        progress.giveUp();
        return;
    }
}

bool Work::start(Task task) {
    if (result() == Result::running) return false;
    const auto next = std::make_shared<Run>(Result::running);
    thread_ = {};
    thread_ = PendingAnswer<void>(
        [next, task = std::move(task)]() mutable { run(std::move(task), *next); }, 0ms);
    run_ = next;
    return true;
}

void Work::run(Task task, Run& run) {
    Progress& progress = *run.progress;
    Result result = Result::done;
    const DiskLook job(progress.looks(), DiskLook::kNoDisk);
    try {
        task(progress);
    } catch (Failure& failure) {
        if (!progress.cancelled()) findCause(failure);
        // What breaks off because of a wish to end is no trouble of its own.
        result = progress.cancelled() ? Result::cancelled : failure.result;
        // Reading is ahead of writing. Whoever counts the tracks knows their files.
        if (failure.track > 0) progress.setItem(failure.track);
        progress.setFailure(failure.sense, failure.reading, failure.what(),
                            failure.track > 0 ? "" : failure.file);
        trace("job", failure.what());
    } catch (const std::exception& error) {
        result = Result::fileFailed;
        progress.setFailure({}, false, error.what());
        trace("job", error.what());
    }
    // Who hears of the end finds nothing of it in use.
    task = nullptr;
    run.settle(result);
    run.hasEnded = true;
}

Result Work::result() const {
    const std::shared_ptr<Run> run = run_;
    if (run->result == Result::running && run->progress->isOverdue(kStopTimeout))
        run->settle(run->progress->giveUp() ? Result::done : Result::cancelled);
    return run->result;
}

}  // namespace tovan::recorder
