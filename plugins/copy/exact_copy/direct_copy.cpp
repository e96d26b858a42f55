#include "plugins/copy/exact_copy/direct_copy.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/task_errors.h"
#include "plugins/copy/common/failures.h"
#include "plugins/copy/common/original.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

using Task = Ostrel::DirectDiscCopyTaskQv;

DirectCopy::DirectCopy(const TaskHost& host, ReadOriginals& originals, Afterword afterword,
                       std::function<bool()> readsOriginal, std::function<void(Outcome)> ended)
    : host_(host),
      task_(createEngineObject<Task>(Ostrel::kDirectDiscCopyTaskQv)),
      recording_(
          host, task_.get(),
          {.start = std::bind_front(&DirectCopy::startEngine, this),
           .canVerify =
               [this] { return isVerifiable(content_) && isSet(task_, &Task::get_CanVerify); },
           .acceptsDiscs =
               [this, &originals, readsOriginal = std::move(readsOriginal)] {
                   content_ = contentOf(discIn(source_));
                   originals.add(source_, recording_.recorder());
                   return readsOriginal();
               },
           .failure = std::bind_front(&DirectCopy::failure, this),
           .afterword = std::move(afterword),
           .ended = std::move(ended),
           .originals = &originals}) {}

void DirectCopy::start(const Drive& source, const Drive& recorder) {
    source_ = source;
    recording_.start(recorder, source);
}

HRESULT DirectCopy::startEngine(StartDiscTaskType what) {
    CheckError(task_->put_SourceDrive(source_.get()));
    applyBluRayOptions(host_, task_);
    return task_.query<Ostrel::IDiscTaskQv>()->Start(what);
}

std::optional<Failure> DirectCopy::failure(HRESULT code, bool atStart) const {
    if (code == task_error::doesNotFit)
        return Failure{host_.ownText(text::kDiscSmallerThanOriginal)};
    const bool isOfDisc = code != task_error::sourceGone && isSet(task_, &Task::get_ReaderError);
    // Either drive may be gone.
    if (code == task_error::driveGone && !isOfDisc) return {};
    if (!atStart) {
        const bool isOfImage =
            plugin::isSimulated(source_.get()) && !unusableFileOf(task_.get()).path.empty();
        if (!isOfImage && !isOfDisc) return {};
        const std::u16string left =
            whatIsLeft(host_, recording_.recorder(), fateOfDisc(task_.get()));
        if (code == task_error::discGone && !plugin::isSimulated(source_.get()))
            return Failure{host_.hubText(hub_text::kDiscRemovedWhileRead, left)};
        Failure why = readingFailure(host_, code, source_, task_.get(), 0,
                                     Failure::kMayRetryWithDetails, recording_.keepsOriginal());
        if (code != task_error::discGone) why.text += u' ' + left;
        return why;
    }
    if (code == task_error::driveBusy && holderOf(source_)) return ReportBusyDrive(host_, source_);
    return originalFailure(host_, code, source_, task_.get(), recording_.keepsOriginal());
}

RawCopy::RawCopy(const TaskHost& host, ReadOriginals& originals, CompleteFlagType buttons,
                 std::function<void(Outcome)> ended)
    : host_(host),
      originals_(originals),
      task_(createEngineObject<Ostrel::IMorvidDiscCopyTask>(Ostrel::kMorvidDiscCopyTask)),
      run_(host, task_.get(),
           {.records = true,
            .askForDisc =
                [this](IUnknown& drive, NeedMediaType needed) {
                    return originals_.askForDisc(drive, recorder_, needed, false);
                },
            .progress = std::bind_front(&RawCopy::describeStep, this),
            .completion =
                [this, buttons] {
                    return plugin::Completion{host_.hubText(hub_text::kDiscReady), buttons};
                },
            .ended = std::move(ended)}) {}

bool RawCopy::suits(const Drive& source, const Drive& recorder) const {
    using Facts = Ostrel::IDiscQv;
    if (!host_.get(setting::kRawCopy)) return false;
    const Disc disc = discIn(source);
    if (!isSet(disc, &Facts::get_CD) || valueOf(disc, &Facts::get_TrackCount) != 1 ||
        contentOf(disc) == MLT_DataAppendable || isIncomplete(disc.get())) {
        return false;
    }
    task_->put_SourceDrive(source.get());
    run_.discTask().put_Drive(recorder.get());
    return isSet(task_, &Ostrel::IMorvidDiscCopyTask::get_DestCanWriteRAW);
}

void RawCopy::start(const Drive& source, const Drive& recorder) {
    isWriting_ = false;
    recorder_ = recorder;
    originals_.add(source, recorder);
    if (!run_.begin(source) || !run_.begin(recorder)) return;
    source->put_Lock(false);
    recorder->put_Lock(false);
    task_->put_SourceDrive(source.get());
    run_.start(SDTT_Write);
}

plugin::ProgressText RawCopy::describeStep(const plugin::Progress& progress) {
    isWriting_ = isWriting_ || isRecording(progress);
    return {host_.ownText(isWriting_ ? text::kRecording : text::kReading),
            progressDetails(host_, progress)};
}

}  // namespace tovan::caddeck
