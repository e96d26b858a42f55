#include "plugins/copy/common/image_recording.h"

#include <algorithm>

#include "engine/interfaces/refused_image.h"
#include "engine/interfaces/task_errors.h"
#include "platform/system/shown_path.h"
#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

namespace {

/// What ends a recording that has begun, as far as the image is to blame.
constexpr std::pair<HRESULT, int> kImageTexts[] = {
    {task_error::badImage, text::kImageDamaged},
    {task_error::sourceGone, text::kImageGone},
    {task_error::readFailed, text::kImageFailed},
};

}  // namespace

using Task = Ostrel::RecordImageTaskQv;

ImageRecording::ImageRecording(const TaskHost& host, Afterword afterword,
                               std::function<void(Outcome)> ended)
    : host_(host),
      task_(createEngineObject<Task>(Ostrel::kRecordImageTaskQv)),
      recording_(host, task_.get(),
                 {.start = std::bind_front(&ImageRecording::start, this),
                  .canVerify = [this] { return canVerify(); },
                  .failure = std::bind_front(&ImageRecording::failure, this),
                  .afterword = std::move(afterword),
                  .ended = std::move(ended)}) {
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
    const plugin::PluginHost texts = plugin::aboutDiscIn(host_, recording_.recorder().get());
    const bool isUnknown = code == task_error::unknownContent;
    // What cannot be recorded at all is found out before the first block.
    const bool isRefused = isUnknown || (atStart && code == task_error::badImage);
    const auto* const known = std::ranges::find(kImageTexts, code, &std::pair<HRESULT, int>::first);
    if (!isRefused && (atStart || known == std::end(kImageTexts))) return {};
    // The user has never heard of a staged image.
    if (origin_ == Origin::staged) {
        if (code == task_error::sourceGone) return {};
        return Failure{texts.ownText(isUnknown ? text::kUnknownContent : text::kStagedImageLost)};
    }
    if (isRefused)
        return Failure{whyRefused(host_, task_.get(), image_,
                                  texts.ownText(text::kBadImage, shownName(image_)))};
    return Failure{texts.ownText(known->second, plugin::unreadableFile(task_.get(), image_)),
                   Failure::kMayRetryWithDetails};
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

std::u16string whyRefused(const plugin::PluginHost& host, IUnknown* task, std::u16string_view image,
                          std::u16string otherwise) {
    RefusedPart part;
    if (const auto refused = ComPtr(task).query<IRefusedImageQv>()) refused->GetRefusedPart(&part);
    const std::u16string ofPart = plugin::refusedPartText(host, part, image);
    return ofPart.empty() ? otherwise : ofPart;
}

}  // namespace tovan::caddeck
