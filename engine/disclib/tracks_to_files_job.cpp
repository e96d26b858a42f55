#include "engine/disclib/tracks_to_files_job.h"

#include "platform/base/time.h"

namespace tovan::engine {

TracksToFilesJob::TracksToFilesJob(std::shared_ptr<Drive> source, std::vector<Track> tracks,
                                   Client client)
    : source_(std::move(source)), tracks_(std::move(tracks)), client_(std::move(client)) {
    for (const Track& track : tracks_) status_.total += track.blocks;
    status_.items = static_cast<std::uint32_t>(tracks_.size());
    status_.singleSpeed = recorder::blocksPerSecond(recorder::Family::cd);
}

HRESULT TracksToFilesJob::Start(Operation) {
    started_ = GetTickCount();
    return startNext();
}

HRESULT TracksToFilesJob::startNext() {
    const Track& track = tracks_[current_];
    status_.path = track.file.path;
    job_ = std::make_unique<DiscToAudioJob>(source_, track.number, track.blocks, track.file);
    isNew_ = true;
    return job_->Start(Operation::read);
}

HRESULT TracksToFilesJob::Poll() {
    if (std::exchange(isNew_, false)) client_.begun(tracks_[current_].id);
    HRESULT result = job_->Poll();
    error_ = job_->GetErrorInfo();
    follow();
    if (result == kJobRunning) return result;
    if (result = settle(result); FAILED(result)) return result;

    blocksBefore_ += tracks_[current_].blocks;
    if (++current_ == tracks_.size()) {
        if (!unreadable_) return kJobDone;
        error_ = *unreadable_;
        return MapJobError(error_.result);
    }
    result = isCancelled_ ? kJobCancelled : startNext();
    return SUCCEEDED(result) ? kJobRunning : result;
}

HRESULT TracksToFilesJob::settle(HRESULT result) {
    const HRESULT told = MapJobError(result);
    if (told == task_error::readFailed || told == task_error::badImage) {
        if (!unreadable_) unreadable_ = error_;
        return S_OK;
    }
    if (result != kJobDone) return result;
    const std::u16string& path = job_->GetStatus().path;
    // A disk may take its time to tell.
    return client_.saved(tracks_[current_].id, path.empty() ? tracks_[current_].file.path : path);
}

void TracksToFilesJob::follow() {
    const JobStatus& track = job_->GetStatus();
    // The sound in a pause is saved too, and not counted.
    status_.current = std::min(blocksBefore_ + track.current, status_.total);
    status_.item = static_cast<std::uint32_t>(current_) + 1;
    status_.blocksPerSecond = track.blocksPerSecond;
    status_.awaited = track.awaited;
    status_.duration = static_cast<int>((GetTickCount() - started_) / 1000);
    status_.percent = status_.percentDone();
    pace_.update(Done{blocksBefore_ + track.current, status_.total}, status_.duration);
    status_.isStalled = pace_.isStalled() && status_.awaited.empty();
    status_.timeLeft = pace_.secondsLeft();
}

void TracksToFilesJob::Cancel() {
    isCancelled_ = true;
    job_->Cancel();
}

}  // namespace tovan::engine
