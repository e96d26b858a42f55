/*
 * Answers the questions that differ between a real drive and a simulated one, whose discs are
 * image files. Most of it rests on two helpers: asSimulated(), which gives null for a real drive,
 * and imageIn(), which turns that into an empty path. The text functions take an empty path as the
 * sign to say nothing or to use the wording for a real drive. roomForCopy() also measures disks,
 * since a copy into an image needs room for the staging files and for the image.
 */
#include "plugins/framework/simulated_recorder.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/simulated_drive.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/image_texts.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "platform/system/volumes.h"
#include "platform/window/background_question.h"
#include "plugins/framework/files.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher
constexpr int kNoRoomForImage = 41815;   ///< %1: the folder
constexpr int kImageDamaged = 41816;     ///< %1: its path
constexpr int kImageOutOfReach = 41845;  ///< %1: its path
constexpr int kNewImageGone = 41988;     ///< %1: its path

std::u16string imageFolder() {
    return fromHostPath(discImageFolder().native());
}

/// None for a real drive.
ComPtr<ISimulatedDriveQv> asSimulated(IUnknown* drive) {
    const auto hand = ComPtr(drive).query<ISimulatedDriveQv>();
    // Offering the interface is not enough: a drive that does not report itself as simulated
    // counts as real too.
    return isSet(hand, &ISimulatedDriveQv::get_Simulated) ? hand : nullptr;
}

std::u16string imageIn(const ComPtr<ISimulatedDriveQv>& drive) {
    BSTR path;
    // Without a simulated drive the path stays empty, which callers such as imageNote() and
    // readFailure() test for.
    if (drive) drive->get_ImagePath(&path);
    return path.str();
}

}  // namespace

bool isSimulated(IUnknown* drive) {
    return bool(asSimulated(drive));
}

DiscForm discForm(IUnknown* drive) {
    return isSimulated(drive) ? DiscForm::image : DiscForm::real;
}

PluginHost aboutDiscIn(const PluginHost& host, IUnknown* drive) {
    return host.about(discForm(drive));
}

// A second drive makes this false, even a simulated one, because only the drive at index 0 is
// looked at.
bool hasOnlyImages(Ostrel::IEngineQv& engine) {
    LONG count = 0;
    engine.get_DriveCount(&count);
    // Whoever has chosen a drive that is unplugged must see that.
    return count == 1 && isSimulated(findDrive(engine, LONG{0}).get()) && !isUnitMissing();
}

bool closesDiscs(IUnknown* drive) {
    return drive && !isSimulated(drive);
}

std::u16string shownImageFolder() {
    return shownPath(imageFolder());
}

std::u16string imageNote(const PluginHost& host, IUnknown* drive) {
    const std::u16string image = imageIn(asSimulated(drive));
    return image.empty() ? image : host.hubText(hub_text::kDiscIsImage, shownPath(image));
}

std::u16string imageFailure(const PluginHost& host, IUnknown* drive, HRESULT code) {
    // The text names the folder for images, so it fits only a full disk under a simulated drive;
    // everything else gets an empty answer.
    if (code != task_error::diskFullWhileReading || !isSimulated(drive)) return {};
    return host.hubText(kNoRoomForImage, shownImageFolder());
}

Failure silentDrive(const PluginHost& host, IUnknown* drive) {
    const std::u16string image = imageIn(asSimulated(drive));
    return {image.empty() ? host.hubText(hub_text::kDriveSilent)
                          : host.hubText(kImageOutOfReach, shownPath(image)),
            Failure::kMayRetry};
}

std::u16string imageTrouble(const PluginHost& host, const UnusableFile& file,
                            std::u16string_view image) {
    return hub_text::imageTrouble(file, image, [&](int text, const auto&... inserts) {
        return host.hubText(text, inserts...);
    });
}

std::u16string readFailure(const PluginHost& host, IUnknown* drive, IUnknown* task,
                           std::u16string ofDisc) {
    const std::u16string image = imageIn(asSimulated(drive));
    return image.empty() ? ofDisc : imageTrouble(host, unusableFileOf(task), image);
}

std::u16string imageNotVerified(const PluginHost& host, IUnknown* drive, HRESULT code) {
    const std::u16string image = imageIn(asSimulated(drive));
    const int why = code == task_error::discGone ? kNewImageGone : kImageDamaged;
    return image.empty() ? image : host.hubText(why, shownPath(image));
}

RoomForCopy roomForCopy(IUnknown* recorder, std::u16string_view stagingFolder, LONG discKB) {
    // Works on copies: the folder is held as a string and the recorder is asked beforehand, so the
    // measuring itself uses neither argument.
    const auto measure = [staging = std::u16string(stagingFolder), discKB,
                          makesImage = isSimulated(recorder)] {
        std::u16string images = makesImage ? imageFolder() : u"";
        // The folder for images may not exist yet; then its parent is measured instead.
        if (makesImage && !FileExists(images)) images = parentFolder(images);
        const bool sharesDisk = makesImage && isSameDisk(staging, images);
        // On a shared disk the staged data and the image must both fit: a disc of 700000 KB needs
        // 1400000 KB there, but 700000 KB on each of two separate disks.
        RoomForCopy room{sharesDisk ? 2 * discKB : discKB};
        // When the staging disk is short, this returns with imageFolder still empty, which tells
        // the two shortages apart. For a shared disk the next check covers both uses, and a
        // shortage then fills imageFolder.
        if (!sharesDisk && !HasFreeDiskSpace(staging, room.neededKB, &room.missingKB)) return room;
        if (makesImage && !HasFreeDiskSpace(images, room.neededKB, &room.missingKB))
            room.imageFolder = shownImageFolder();
        return room;
    };
    // Where a disk sleeps, the copy itself finds out.
    return askAwakeDisk(measure).value_or(RoomForCopy{discKB});
}

bool lacksImage(const ComPtr<Ostrel::IDriveQv>& drive) {
    if (!isSimulated(drive.get())) return false;
    const MediaLogicalType content = valueOf(discIn(drive), &Ostrel::IDiscQv::get_LogicalType);
    return content == MLT_NoMedia || content == MLT_Blank;
}

std::u16string chosenImage(IUnknown* drive) {
    return imageIn(asSimulated(drive));
}

std::u16string imagePlace(IUnknown* drive) {
    const std::u16string image = chosenImage(drive);
    // A real drive has no image path, so it gets the folder as well.
    return image.empty() ? imageFolder() : image;
}

}  // namespace tovan::plugin
