/*
 * Decodes a list of audio files with the recorder library, at most kAtOnce at a time, and tells
 * the client which are good and which are bad. Start() opens the first checks; each later Poll()
 * collects those that are finished, opens more in their place and tells the progress. running_ has
 * the open checks and next_ the first file without one, so the difference between next_ and the
 * size of running_ is the number of files that are done.
 */
#include "engine/disclib/audio_check_job.h"

#include <algorithm>

#include "outside/recorder/qv_library.h"
#include "platform/base/com_error.h"
#include "platform/base/time.h"

namespace tovan::engine {
namespace {

using recorder::Result;

/// Enough for all of a usual disc, so that none waits for the next poll of the job.
constexpr std::size_t kAtOnce = 16;

}  // namespace

FileErrorType songTrouble(HRESULT jobResult) {
    static constexpr std::pair<Result, FileErrorType> kReasons[] = {
        {Result::diskGone, FET_DiskNotConnected}, {Result::fileMissing, FET_MissingFile},
        {Result::fileForbidden, FET_BusyFile},    {Result::fileProtected, FET_ProtectedAudioFile},
        {Result::fileNotAudio, FET_NoAudioFile},  {Result::fileDamaged, FET_DamagedAudioFile},
        {Result::imageChanged, FET_ChangedFile},
    };
    // A job hands on its result as an HRESULT, so each reason is converted before it is compared.
    // What the table lacks counts as a bad audio file.
    const auto* const known = std::ranges::find_if(
        kReasons, [&](const auto& each) { return QvResultToHResult(each.first) == jobResult; });
    return known == std::end(kReasons) ? FET_BadAudioFile : known->second;
}

AudioCheckJob::AudioCheckJob(std::vector<std::u16string> files, Client client)
    : files_(std::move(files)), client_(std::move(client)) {}

AudioCheckJob::~AudioCheckJob() {
    for (const Check& check : running_) qv(library::closeAudioCheck, check.handle);
}

HRESULT AudioCheckJob::Start(Operation) {
    started_ = GetTickCount();
    startMore();
    return S_OK;
}

void AudioCheckJob::startMore() {
    while (next_ < files_.size() && running_.size() < kAtOnce) {
        recorder::AudioCheck handle{};
        const Result result = qv(library::openAudioCheck, files_[next_], handle);
        if (result != Result::done) throw QvResultToHResult(result);
        running_.push_back({next_++, handle});
    }
}

HRESULT AudioCheckJob::Poll() {
    if (!std::exchange(begun_, true)) client_.begun();
    // Once cancelled_ is set, neither results nor progress are asked for again, and a false from
    // takeResults() skips the progress of that poll.
    error_.result = resultOf([&] { cancelled_ = cancelled_ || !takeResults() || !tellProgress(); });
    if (FAILED(error_.result)) return error_.result;
    if (!cancelled_ && !running_.empty()) return kJobRunning;
    // The client may also cancel while it hears of the end.
    if (cancelled_ || client_.ended() || cancelled_) {
        client_.cancelled();
        return error_.result = kJobCancelled;
    }
    return error_.result = kJobDone;
}

bool AudioCheckJob::takeResults() {
    // After an erase the next check has moved to index i, so i grows only past those that still
    // run.
    for (std::size_t i = 0; i < running_.size();) {
        const Check check = running_[i];
        const Result result = qv(library::audioCheckResult, check.handle);
        if (result == Result::running) {
            ++i;
            continue;
        }
        Found found;
        // The peaks have to be read while the handle is open. It is closed and out of running_
        // before the client hears of it, so the destructor cannot close it twice.
        if (result == Result::done) qv(library::audioPeaks, check.handle, found.file, found.peaks);
        qv(library::closeAudioCheck, check.handle);
        running_.erase(running_.begin() + static_cast<std::ptrdiff_t>(i));
        if (result == Result::done) {
            client_.good(check.file, found);
        } else if (client_.bad(check.file, songTrouble(QvResultToHResult(result))) || cancelled_) {
            return false;
        }
    }
    startMore();
    return true;
}

bool AudioCheckJob::tellProgress() {
    std::size_t percents = (next_ - running_.size()) * 100;
    status_.awaited.clear();
    for (const Check& check : running_) {
        if (status_.awaited.empty() && qv(library::audioCheckWaits, check.handle))
            status_.awaited = files_[check.file];
        percents += static_cast<std::size_t>(qv(library::audioCheckPercent, check.handle));
    }
    // With 20 files, next_ at 18 and 16 running at 50 percent each, this is (2 * 100 + 16 * 50) /
    // 20 = 50.
    const int percent = static_cast<int>(percents / files_.size());
    const int passed = static_cast<int>((GetTickCount() - started_) / 1000);
    // After 30 seconds at 25 percent, 30 * 75 / 25 = 90 seconds are left. At 0 percent there is
    // nothing to reckon from, so it stays 0.
    const int left = percent ? passed * (100 - percent) / percent : 0;
    return !client_.progress(percent, left) && !cancelled_;
}

}  // namespace tovan::engine
