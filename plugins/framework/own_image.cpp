#include "plugins/framework/own_image.h"

#include <algorithm>

#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/framework/drive_wait.h"
#include "plugins/framework/files.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {
namespace {

/// Text of the launcher; %1: the image's path
constexpr int kImageSilent = 41845;

/// What its disk may give again, or its user may mend, is still the same image.
constexpr FileTrouble kPassing[] = {FileTrouble::forbidden, FileTrouble::unreadable,
                                    FileTrouble::incomplete, FileTrouble::unlikeSheet,
                                    FileTrouble::changed};

ImageAbsence givenUp() {
    return {Failure::givenUp()};
}

ImageAbsence silent(const PluginHost& host, const std::u16string& image) {
    return {{host.hubText(kImageSilent, shownPath(image)), Failure::kMayRetry}};
}

ImageAbsence unusable(const PluginHost& host, const UnusableFile& file,
                      const std::u16string& image) {
    const bool passes = std::ranges::count(kPassing, file.why) > 0;
    return {{imageTrouble(host, file, image), passes ? Failure::kMayRetry : Failure::kMessageBox},
            !passes};
}

/// Waits for its disk.
FileTrouble lookFor(const std::u16string& image) {
    if (wakeFile(image)) return FileTrouble::none;
    return lacksItsDisk(toHostPath(image)) ? FileTrouble::diskGone : FileTrouble::missing;
}

/// Why there is no image to be opened; nothing once there is.
std::optional<ImageAbsence> wake(const TaskHost& host, const std::u16string& image) {
    std::optional<std::optional<ImageAbsence>> found;
    DiskQuestion disk(host);
    disk.ask([image] { return lookFor(image); },
             [&](std::optional<FileTrouble> trouble) {
                 if (!trouble)
                     found = givenUp();
                 else if (*trouble == FileTrouble::none)
                     found.emplace();
                 else
                     found = unusable(host, {image, *trouble}, image);
             });
    disk.giveUpAfter(DiskQuestion::kLongestAnswer, [&] { found = silent(host, image); });
    return MessageLoop::runUntil([&] { return found.has_value(); }) ? *found : givenUp();
}

}  // namespace

ImageAbsence absenceOf(const PluginHost& host, HRESULT code, const UnusableFile& file,
                       const std::u16string& image) {
    if (code == E_ABORT) return givenUp();
    if (code == task_error::noAnswer) return silent(host, image);
    if (code == task_error::busy)
        return {{host.about(DiscForm::image).hubText(hub_text::kDriveUnavailable),
                 Failure::kMessageBox}};
    return unusable(host, file, image);
}

OwnImage::OwnImage(const TaskHost& host, std::optional<PluginSetting<std::u16string>> remembered,
                   AfterRun afterRun)
    : host_(host), remembered_(std::move(remembered)), afterRun_(afterRun) {}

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

std::optional<ImageAbsence> OwnImage::putIn(IUnknown* drive,
                                            std::vector<SharedPlace> others) const {
    const std::u16string image = path();
    if (image.empty() || !isSimulated(drive)) return std::nullopt;
    // Others may have the drive for as long as the disk sleeps.
    if (auto whyNot = wake(host_, image)) return whyNot;

    std::vector<SharedPlace> places = std::move(others);
    places.push_back(placeOf(host_, drive));
    if (!isTaken(takeTurn(host_, places))) return givenUp();
    const auto recorder = ComPtr(drive).query<ISimulatedDriveQv>();
    const auto insert = afterRun_ == AfterRun::returnsImage ? &ISimulatedDriveQv::BorrowImage
                                                            : &ISimulatedDriveQv::InsertImage;
    UnusableFile file;
    const HRESULT result = DiskQuestion(host_)
                               .during(
                                   image, [&] { return (*recorder.*insert)(image, &file); },
                                   [recorder] { recorder->StopInserting(); })
                               .value_or(E_ABORT);
    if (SUCCEEDED(result)) return std::nullopt;
    for (const SharedPlace& each : places) host_.ui().UnusePath(each.path);
    return absenceOf(host_, result, file, image);
}

void OwnImage::show(IUnknown* drive) const {
    const bool isShown = path().empty() || isIn(drive);
    if (isShown || !isSimulated(drive) || !otherUserOf(host_, drive).empty()) return;
    // A run that its user begins meanwhile keeps the drive.
    if (!putIn(drive) && !host_.get(TPBT_Running)) host_.ui().UnusePath(placeOf(host_, drive).path);
}

std::optional<Failure> bringDisc(const TaskHost& host, IUnknown* drive, const OwnImage& image,
                                 const std::function<bool()>& isChosen, const Failure& changed) {
    if (!image.path().empty()) {
        if (const auto whyNot = image.putIn(drive)) return whyNot->failure;
    } else {
        const Turn turn = takeTurn(host, {placeOfOriginal(host, drive)});
        if (turn == Turn::taken) return std::nullopt;
        if (turn != Turn::takenOver) return Failure::givenUp();
        if (auto whyNot = awaitDisc(host, drive)) return whyNot;
    }
    // Some programs write every disc to the same image file.
    return isChosen() ? std::nullopt : std::optional(changed);
}

}  // namespace tovan::plugin
