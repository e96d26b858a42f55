#include "plugins/copy/common/image_recording.h"

#include "engine/interfaces/task_errors.h"
#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/common/failures.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

using Task = Ostrel::RecordImageTaskQv;

ImageRecording::ImageRecording(const TaskHost& host, Afterword afterword,
                               std::function<void(Outcome)> ended, ReadOriginals* originals)
    : host_(host),
      task_(createEngineObject<Task>(Ostrel::kRecordImageTaskQv)),
      recording_(host, task_.get(),
                 {.start = std::bind_front(&ImageRecording::start, this),
                  .canVerify = [this] { return canVerify(); },
                  .failure = std::bind_front(&ImageRecording::failure, this),
                  .afterword = std::move(afterword),
                  .ended = std::move(ended),
                  .originals = originals}) {
    task_->put_EnableExtendedImageFormats(takesExtendedImages(host));
}

void ImageRecording::StartImageRecording(std::u16string image, const Drive& recorder,
                                         Origin origin) {
    if (isRunning()) return;
    image_ = std::move(image);
    origin_ = origin;
    // A tray from which the original has just come is better left open.
    task_.query<Ostrel::IDiscTaskQv>()->put_MediaType(origin == Origin::staged ? NMT_NOCLOSE
                                                                               : NeedMediaType{});
    recording_.start(recorder);
}

HRESULT ImageRecording::start(StartDiscTaskType what) const {
    CheckError(task_->put_ImageFilePath(image_));
    applyBluRayOptions(host_, task_);
    return task_.query<Ostrel::IDiscTaskQv>()->Start(what);
}

bool ImageRecording::canVerify() const {
    return isVerifiable(valueOf(task_, &Task::get_ImageLogicalType)) &&
           isSet(task_, &Task::get_CanVerify);
}

std::optional<Failure> ImageRecording::imageFailure(HRESULT code, bool atStart) const {
    const UnusableFile file = unusableFileOf(task_.get());
    // Without a file to blame, the image's disk has not answered.
    if (file.path.empty() && code != task_error::badImage) return {};
    const Drive& recorder = recording_.recorder();
    if (origin_ == Origin::chosen)
        return Failure{plugin::imageTrouble(host_, file, image_) + u' ' +
                           whatIsLeft(host_, recorder,
                                      atStart ? DiscFate::unchanged : fateOfDisc(task_.get())),
                       Failure::kMayRetry};
    // The user has never heard of a staged image.
    const bool isUnknown = code == task_error::unknownContent;
    return Failure{plugin::aboutDiscIn(host_, recorder.get())
                       .ownText(isUnknown ? text::kUnknownContent : text::kStagedImageLost,
                                keptOriginal(host_, recording_.keepsOriginal()))};
}

std::optional<Failure> ImageRecording::failure(HRESULT code, bool atStart) const {
    if (auto ofImage = imageFailure(code, atStart)) return ofImage;
    if (!atStart) return {};
    if (code != task_error::doesNotFit) return {};
    recording_.recorder()->Eject(false);
    const LONG kilobytes = valueOf(task_, &Task::get_UsedKB);
    const bool isSound = isMostlySound(valueOf(task_, &Task::get_ImageLogicalType));
    const SpaceNeeded space{kilobytes, isSound ? BBST_RecordTime : BBST_RecordByte};
    if (auto tooLarge = tooLargeForImage(host_, recording_.recorder(), space)) return tooLarge;
    return Failure{kilobytes < 1 ? host_.ownText(text::kDiscTooSmall)
                                 : host_.ownText(text::kDiscTooSmallFor, host_.formatKB(kilobytes)),
                   Failure::kMayRetry};
}

}  // namespace tovan::caddeck
