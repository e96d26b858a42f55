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
    explicit NotDone(Result why = Result::notPossible, std::u16string file = {})
        : reason(why), unreadable(std::move(file)) {}

    const Result reason;
    /// The file of the host for which the recording has ended, if it was one.
    const std::u16string unreadable;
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

/// A job from its start to its end. Answers which files were not recorded as they were.
template <class Start>
std::vector<std::u16string> run(Start start, const GoesOn& goesOn = {}) {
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
    if (result != Result::done) throw NotDone(result, now.whileReading ? now.path : u"");
    std::vector<std::u16string> changed;
    qv(library::changedFiles, *job, changed);
    return changed;
}

}  // namespace tovan::packet_writing
