#include "plugins/framework/own_image.h"

#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/files.h"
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

/// Why there is no image to be opened; nothing once there is.
std::optional<Cause> wake(const TaskHost& host, const std::u16string& image) {
    std::optional<std::optional<Cause>> found;
    DiskQuestion disk(host);
    disk.ask([image] { return wakeFile(image); },
             [&](std::optional<bool> isThere) {
                 if (!isThere)
                     found = Cause::givenUp;
                 else
                     found = *isThere ? std::nullopt : std::optional(Cause::gone);
             });
    disk.giveUpAfter(DiskQuestion::kLongestAnswer, [&] { found = Cause::diskSilent; });
    return MessageLoop::runUntil([&] { return found.has_value(); }) ? *found : Cause::givenUp;
}

Failure failureOf(const PluginHost& host, Cause cause, const std::u16string& image,
                  const RefusedPart& refused) {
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
    const std::u16string ofPart = refusedPartText(host, refused, image);
    return {ofPart.empty() ? host.hubText(kImageUnusable, path) : ofPart, Failure::kMessageBox};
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

std::optional<ImageAbsence> OwnImage::absence(Cause cause, const RefusedPart& refused) const {
    return ImageAbsence{cause, failureOf(host_, cause, path(), refused)};
}

std::optional<ImageAbsence> OwnImage::putIn(IUnknown* drive,
                                            std::vector<SharedPlace> others) const {
    const std::u16string image = path();
    if (image.empty() || !isSimulated(drive)) return std::nullopt;
    // Others may have the drive for as long as the disk sleeps.
    if (const auto cause = wake(host_, image)) return absence(*cause);

    std::vector<SharedPlace> places = std::move(others);
    places.push_back(placeOf(host_, drive));
    if (takeTurn(host_, places) != Turn::taken) return absence(Cause::givenUp);
    const auto recorder = ComPtr(drive).query<ISimulatedDriveQv>();
    RefusedPart refused;
    const HRESULT result = DiskQuestion(host_)
                               .during(
                                   image, [&] { return recorder->InsertImage(image, &refused); },
                                   [recorder] { recorder->StopInserting(); })
                               .value_or(E_ABORT);
    if (SUCCEEDED(result)) return std::nullopt;
    for (const SharedPlace& each : places) host_.ui().UnusePath(each.path);
    return absence(causeOf(result), refused);
}

}  // namespace tovan::plugin
