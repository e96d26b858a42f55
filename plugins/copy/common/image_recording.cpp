#include "plugins/copy/common/image_recording.h"

#include "engine/interfaces/refused_image.h"
#include "engine/interfaces/task_errors.h"
#include "platform/system/shown_path.h"
#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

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

void ImageRecording::StartImageRecording(std::u16string image, const Drive& recorder, Tray tray) {
    if (isRunning()) return;
    image_ = std::move(image);
    task_.query<Ostrel::IDiscTaskQv>()->put_MediaType(tray == Tray::leaveOpen ? NMT_NOCLOSE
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

std::optional<Failure> ImageRecording::failure(HRESULT code, bool atStart) const {
    const plugin::PluginHost texts = plugin::aboutDiscIn(host_, recording_.recorder().get());
    // What cannot be recorded at all is found out before the first block.
    if (code == task_error::unknownContent || (atStart && code == task_error::badImage))
        return Failure{whyRefused(host_, task_.get(), image_,
                                  texts.ownText(text::kBadImage, shownName(image_)))};
    if (!atStart) {
        if (code != task_error::badImage && code != task_error::readFailed) return {};
        return Failure{texts.ownText(text::kImageFailed, shownName(image_)),
                       Failure::kMayRetryWithDetails};
    }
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
    const std::u16string part =
        valueOf(ComPtr(task).query<IRefusedImageQv>(), &IRefusedImageQv::get_MissingPart).str();
    return part.empty() ? otherwise
                        : host.hubText(hub_text::kImagePartMissing, part, shownName(image));
}

}  // namespace tovan::caddeck
