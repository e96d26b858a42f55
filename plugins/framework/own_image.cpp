#include "plugins/framework/own_image.h"

#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher; %1 is the image's path.
constexpr int kImageSilent = 41845;
constexpr int kImageGone = 41867;
constexpr int kImageUnusable = 41868;

using Cause = ImageAbsence::Cause;

Cause causeOf(HRESULT code) {
    if (code == E_ABORT) return Cause::givenUp;
    if (code == task_error::busy) return Cause::driveInUse;
    if (code == task_error::noAnswer) return Cause::diskSilent;
    return code == task_error::sourceGone ? Cause::gone : Cause::damaged;
}

Failure failureOf(const PluginHost& host, Cause cause, const std::u16string& image,
                  const std::u16string& missingPart) {
    const std::u16string path = shownPath(image);
    switch (cause) {
        case Cause::givenUp:
            return {{}, Failure::kMessageBox};
        case Cause::driveInUse:
            return {host.about(DiscForm::image).hubText(hub_text::kDriveUnavailable),
                    Failure::kMessageBox};
        case Cause::diskSilent:
            return {host.hubText(kImageSilent, path), Failure::kMayRetry};
        case Cause::gone:
            return {host.hubText(kImageGone, path), Failure::kMessageBox};
        case Cause::damaged:
            break;
    }
    return {missingPart.empty()
                ? host.hubText(kImageUnusable, path)
                : host.hubText(hub_text::kImagePartMissing, missingPart, shownName(image)),
            Failure::kMessageBox};
}

}  // namespace

OwnImage::OwnImage(const TaskHost& host, std::optional<PluginSetting<std::u16string>> remembered)
    : host_(host), remembered_(std::move(remembered)) {}

std::u16string OwnImage::path() const {
    return remembered_ ? host_.get(*remembered_) : fromHostPath(image_);
}

void OwnImage::keep(IUnknown* drive) {
    set(chosenImage(drive));
}

void OwnImage::set(std::u16string_view path) {
    if (remembered_) host_.set(*remembered_, path);
    image_ = toHostPath(path);
}

bool OwnImage::isIn(IUnknown* drive) const {
    const std::u16string image = path();
    return !image.empty() && toHostPath(chosenImage(drive)) == toHostPath(image);
}

std::optional<ImageAbsence> OwnImage::putIn(IUnknown* drive) const {
    const std::u16string image = path();
    if (image.empty() || !isSimulated(drive)) return std::nullopt;
    const auto recorder = ComPtr(drive).query<ISimulatedDriveQv>();
    BSTR missingPart;
    const HRESULT result = DiskQuestion(host_).during(
        image, [&] { return recorder->InsertImage(image, &missingPart); },
        [recorder] { recorder->StopInserting(); });
    if (SUCCEEDED(result)) return std::nullopt;
    const Cause cause = causeOf(result);
    return ImageAbsence{cause, failureOf(host_, cause, image, missingPart.str())};
}

}  // namespace tovan::plugin
