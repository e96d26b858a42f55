#pragma once

#include <exception>
#include <string>
#include <thread>
#include <vector>

#include "outside/packet_writing/packet_writing.h"
#include "outside/recorder/qv_library.h"

namespace tovan::packet_writing {

using namespace recorder;

/// Whatever keeps a disc from taking files.
struct NotDone : std::exception {
    explicit NotDone(Result why = Result::notPossible, std::vector<std::u16string> files = {})
        : reason(why), lacking(std::move(files)) {}

    const Result reason;
    /// Files of the host that could not be had as they were.
    const std::vector<std::u16string> lacking;
};

inline void check(Result result) {
    if (result != Result::done) throw NotDone(result);
}

/// The recording library, started for as long as this lives.
class RecordingLibrary {
  public:
    RecordingLibrary() {
        if (qv(library::start, 4, 0) != ToolkitResult::done) throw NotDone();
    }
    RecordingLibrary(const RecordingLibrary&) = delete;
    ~RecordingLibrary() { qv(library::stop); }
};

/// A handle that is closed again.
template <class Handle>
class Opened {
  public:
    template <class Open, class... Arguments>
    Opened(const Entry<Result(Handle)>& close, const Entry<Open>& open, Arguments... arguments)
        : close_(close) {
        check(qv(open, arguments..., handle_));
    }
    Opened(const Opened&) = delete;
    ~Opened() { qv(close_, handle_); }

    Handle operator*() const { return handle_; }

  private:
    const Entry<Result(Handle)>& close_;
    Handle handle_{};
};

/// A job from its start to its end.
template <class Start>
void run(Start start, const GoesOn& goesOn = {}) {
    const Opened job(library::closeJob, library::openJob);
    check(start(*job));
    JobState now;
    Result result = Result::running;
    while ((result = qv(library::jobState, *job, JobRequest::status, now)) == Result::running) {
        const bool isWriting = now.stage == Stage::writing;
        if (goesOn && !goesOn(isWriting ? now.done : 0, isWriting ? now.total : 0))
            qv(library::jobState, *job, JobRequest::cancel, now);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    if (result == Result::done) return;
    std::vector<std::u16string> lacking;
    qv(library::changedFiles, *job, lacking);
    if (lacking.empty() && now.whileReading && !now.path.empty()) lacking.push_back(now.path);
    throw NotDone(result, std::move(lacking));
}

}  // namespace tovan::packet_writing
