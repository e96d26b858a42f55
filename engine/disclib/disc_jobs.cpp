/*
 * Defines the jobs that write, erase, copy, test and read discs, each as a thin layer over the
 * recorder library. The constructors keep what the job needs, and change() or begin() later passes
 * it to the library with the job's handle and returns the library's result or a refusal of its
 * own. Jobs that alter a disc derive from ToDiscJob and implement change(); the others derive from
 * RecorderJob and implement begin(). Progress goes into status_, which some jobs prepare with the
 * number of items or the block size.
 */
#include "engine/disclib/disc_jobs.h"

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/temporary_files.h"

namespace tovan::engine {

using recorder::Result;
using recorder::WriteOptions;

FilesToDiscJob::FilesToDiscJob(std::shared_ptr<Drive> target, const WriteSettings& settings,
                               std::shared_ptr<FileList> files, const recorder::DataOptions& data)
    : ToDiscJob(std::move(target), settings), files_(std::move(files)), data_(data) {
    status_.items = files_->filesToRead();
}

Result FilesToDiscJob::change(recorder::Job job, const WriteOptions& options) {
    return qv(library::record, job, target().unit(), files_->catalog(), data_, options);
}

FilesToImageJob::FilesToImageJob(std::u16string path, recorder::ImageType type,
                                 recorder::Medium medium, std::shared_ptr<FileList> files,
                                 const recorder::DataOptions& data)
    : RecorderJob({}),
      path_(std::move(path)),
      type_(type),
      medium_(medium),
      files_(std::move(files)),
      data_(data) {
    status_.items = files_->filesToRead();
}

// The image has to be named before it is written. If naming fails, nothing is written and that
// result is returned.
Result FilesToImageJob::begin(recorder::Job job, Operation) {
    const Result named = qv(library::nameImage, job, path_, type_, medium_);
    return named == Result::done ? qv(library::writeImage, job, files_->catalog(), data_) : named;
}

EraseJob::EraseJob(std::shared_ptr<Drive> target, std::uint64_t reading, bool quick)
    : ToDiscJob(std::move(target), {}), reading_(reading), quick_(quick) {}

void EraseJob::PrepareProgress(const WriteOptions&) {
    progress_ = EraseProgress(disc(), quick_, target().GetMediumSpeed());
}

Result EraseJob::change(recorder::Job job, const WriteOptions&) {
    // reading stands for the disc as it was when the job was made. If the drive has read again
    // since, another disc may be in it, and erasing is refused.
    if (target().state().reading != reading_) return Result::discGone;
    return qv(library::erase, job, target().unit(), disc(), quick_);
}

void EraseJob::OnProgress(const recorder::JobState& state, int now) {
    progress_.update(state.done, now, status_);
    // Whatever stage is not the erasing itself is shown as the lead-in.
    if (state.stage != recorder::Stage::erasing) status_.phase = JobPhase::leadIn;
}

FinalizeJob::FinalizeJob(std::shared_ptr<Drive> target, std::uint64_t reading)
    : ToDiscJob(std::move(target), {}), reading_(reading) {}

// Records no catalog, just the options, and like EraseJob refuses when the drive has a newer
// reading.
Result FinalizeJob::change(recorder::Job job, const WriteOptions& options) {
    if (target().state().reading != reading_) return Result::discGone;
    return qv(library::record, job, target().unit(), recorder::Catalog::none,
              recorder::DataOptions(), options);
}

CopyDiscJob::CopyDiscJob(std::shared_ptr<Drive> source, std::shared_ptr<Drive> target,
                         const WriteSettings& settings)
    : ToDiscJob(std::move(target), settings, source), source_(std::move(source)) {}

Result CopyDiscJob::change(recorder::Job job, const WriteOptions& options) {
    if (const auto original = source_->state().disc) countBytesOf(*original);
    return qv(library::copyDisc, job, source_->unit(), target().unit(), options);
}

ImageToDiscJob::ImageToDiscJob(std::u16string path, DiscImage image, std::shared_ptr<Drive> target,
                               const WriteSettings& settings)
    : ToDiscJob(std::move(target), settings), path_(std::move(path)), image_(std::move(image)) {}

Result ImageToDiscJob::change(recorder::Job job, const WriteOptions& options) {
    countBytesOf(image_.disc);
    // It opens the image too, and says why it cannot. A job that is closed by then records nothing.
    const auto record = [=, path = path_, isPlain = image_.isPlain, unit = target().unit()] {
        return qv(isPlain ? library::recordPlainImage : library::recordImage, job, path, unit,
                  options);
    };
    // The lambda holds copies and nothing of the job, as the call may go on after the wait was
    // stopped. No value means stopped, hence cancelled.
    return askDrive(record, stopToken()).value_or(Result::cancelled);
}

AudioToDiscJob::AudioToDiscJob(std::shared_ptr<Drive> target, const WriteSettings& settings,
                               recorder::AudioDisc disc, std::vector<NewAudioTrack> tracks)
    : ToDiscJob(std::move(target), settings), disc_(std::move(disc)), tracks_(std::move(tracks)) {
    status_.items = static_cast<std::uint32_t>(tracks_.size());
}

// Describes the disc to the library step by step, then records it. After the first failure also()
// does nothing more, so that result is the one returned and recording does not start.
Result AudioToDiscJob::change(recorder::Job job, const WriteOptions& options) {
    if (tracks_.empty()) return Result::nothingToWrite;
    // Somebody may have changed the disc while the files were checked.
    if (!disc().blank()) return Result::notBlank;
    status_.bytesPerBlock = recorder::kAudioBlock;
    Result result = qv(library::beginAudioDisc, job, disc_);
    const auto also = [&](const auto& entry, const auto& argument) {
        if (result == Result::done) result = qv(entry, job, argument);
    };
    for (const NewAudioTrack& each : tracks_) {
        also(library::addAudioTrack, each.track);
        also(library::setTrackText, each.text);
        also(library::setTrackTextJapanese, each.japanese);
    }
    return result == Result::done ? qv(library::recordAudioDisc, job, target().unit(), options)
                                  : result;
}

void AudioToDiscJob::OnProgress(const recorder::JobState& state, int now) {
    ToDiscJob::OnProgress(state, now);
    // Items count from 1: item 2 is tracks_[1]. For 0 or a number beyond the tracks, what the base
    // class has set is kept. The number shown is the track's own, which may differ from its
    // position.
    if (state.item == 0 || state.item > tracks_.size()) return;
    const NewAudioTrack& track = tracks_[state.item - 1];
    status_.item = track.number;
    status_.path = track.track.path;
}

// Writes with testOnly set, so the disc itself is not changed, and judges the medium by the speed
// reached.
MediaTestJob::MediaTestJob(std::shared_ptr<Drive> target)
    : ToDiscJob(std::move(target), {.testOnly = true}) {}

MediaTestJob::~MediaTestJob() {
    if (!content_.empty()) DeleteFile(content_);
}

Result MediaTestJob::change(recorder::Job job, const WriteOptions& options) {
    // Enough for the drive to reach its speed.
    constexpr std::uint32_t kBlocks = 128 * 1024;
    // Multiplied before it is divided, so that fractions are not lost early: a speed of 240 at 75
    // blocks a second gives 180.
    blocksPerSecond_ = target().GetMediumSpeed() * recorder::blocksPerSecond(disc().family()) / 100;
    // GetTempFileName() also creates the file, which is why it is opened as an existing one. The
    // name is kept for the destructor to delete.
    if (content_.empty()) content_ = GetTempFileName(GetTempPath(), u"QVT");
    // The file is just given its length, at most what is free on the disc: 50000 free blocks make
    // a file of 50000, not 131072. The File closes at the end of this statement, so Share::none
    // does not keep the library out.
    const bool ready =
        File(content_, Access::write, Share::none, Disposition::openExisting)
            .resize(std::uint64_t{std::min(disc().free, kBlocks)} * recorder::kDataBlock);
    return ready ? qv(library::recordPlainImage, job, content_, target().unit(), options)
                 : Result::diskFull;
}

MediaTestResult MediaTestJob::found() const {
    // Only CDs and DVD-R media have a test write; that says nothing of the disc.
    if (GetErrorInfo().result == QvResultToHResult(Result::notPossible)) return MTR_Unknown;
    if (FAILED(GetErrorInfo().result)) return MTR_Bad;
    // The beginning of a disc is written more slowly than the rest. What was over before anybody
    // could measure it was fast.
    const int reached = GetStatus().blocksPerSecond;
    // Half the expected speed is enough: of 1200 blocks a second, 600 is good and 599 is slow.
    return reached == 0 || reached * 2 >= blocksPerSecond_ ? MTR_Good : MTR_Slow;
}

DiscToImageJob::DiscToImageJob(std::shared_ptr<Drive> source, std::u16string path,
                               recorder::ImageType type)
    : RecorderJob({source}), source_(std::move(source)), path_(std::move(path)), type_(type) {}

Result DiscToImageJob::begin(recorder::Job job, Operation) {
    // Without a known disc the bytes are not counted, but the image is saved all the same.
    if (const auto original = source_->state().disc) countBytesOf(*original);
    return qv(library::saveImage, job, source_->unit(), path_, type_);
}

DiscToAudioJob::DiscToAudioJob(std::shared_ptr<Drive> source, int track, std::uint32_t blocks,
                               recorder::TrackFile file)
    : RecorderJob({source}),
      source_(std::move(source)),
      track_(track),
      blocks_(blocks),
      file_(std::move(file)) {}

Result DiscToAudioJob::begin(recorder::Job job, Operation) {
    // Audio blocks differ in size from data blocks, so the byte counts need their own factor.
    status_.bytesPerBlock = recorder::kAudioBlock;
    return qv(library::saveTrackCoded, job, source_->unit(), track_, blocks_, file_);
}

}  // namespace tovan::engine
