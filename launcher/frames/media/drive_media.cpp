/*
 * Keeps a table of what was last known of each drive path, fed by the engine's events and by
 * asking it anew. The media handlers hand a text, and the facts of a disc if there is one, to
 * record(), which stores them through note() and tells the listener. reread() and
 * OnRescannedForDrives() change several entries first and tell once at the end. A scan is only
 * started here; its outcome arrives later as an event, and while the engine is busy the listener
 * has to ask again.
 */
#include "launcher/frames/media/drive_media.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/engine_values.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/system_info.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/media/media_texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {

namespace {

using AnyDisc = Ostrel::IDiscQv6;
using AnyDrive = Ostrel::IDriveQv4;

// The order decides where several flags are set: DVD wins over BD, and BD over HD. Layers play no
// part, so a DVD9 is `dvd` here and differs by `doubleLayer`. What answers to no flag ends as
// `cd`, which is why `familyUnknown` is asked separately.
DiscFamily familyOf(const ComPtr<AnyDisc>& disc) {
    if (isSet(disc, &AnyDisc::get_DVD)) return DiscFamily::dvd;
    if (isSet(disc, &AnyDisc::get_BD)) {
        if (isSet(disc, &AnyDisc::get_BDRE)) return DiscFamily::bdRe;
        if (isSet(disc, &AnyDisc::get_BDR)) return DiscFamily::bdR;
        return isSet(disc, &AnyDisc::get_BDROM) ? DiscFamily::bdRom : DiscFamily::otherBd;
    }
    if (isSet(disc, &AnyDisc::get_HDR)) return DiscFamily::hdR;
    return isSet(disc, &AnyDisc::get_HDROM) ? DiscFamily::hdRom : DiscFamily::cd;
}

/// An image goes by the name of its file: people have several discs that are called "Photos".
std::u16string nameOf(Ostrel::IDriveQv& drive, const ComPtr<AnyDisc>& disc) {
    BSTR image;
    if (const auto simulated = ComPtr(&drive).query<ISimulatedDriveQv>())
        simulated->get_ImagePath(&image);
    // This ends up as `volumeLabel`, so the texts show an image's file name where a real disc
    // shows its label.
    return image.str().empty() ? valueOf(disc, &AnyDisc::get_VolumeLabel).str()
                               : shownName(image.str());
}

// Gives empty facts when the engine has no disc to hand out or the disc lacks the needed
// interface. The level is the caller's choice: OnNewMedia() asks with DIT_Lookup, the repeated
// readings with DIT_Normal.
DiscFacts readDisc(Ostrel::IDriveQv& drive, DiscInfoType level, std::u16string_view language) {
    ComPtr<Ostrel::IDiscQv> read;
    if (FAILED(drive.get_Disc(level, &read))) return {};
    const auto disc = read.query<AnyDisc>();
    if (!disc) return {};
    BSTR description;
    disc->GetDescription(language, &description);
    return {.type = valueOf(disc, &AnyDisc::get_LogicalType),
            .physicalType = valueOf(disc, &AnyDisc::get_PhysicalType),
            .family = familyOf(disc),
            .familyUnknown = isMediumUnknown(disc.get()),
            .valid = isSet(disc, &AnyDisc::get_Valid),
            .incomplete = isIncomplete(disc.get()),
            .erasable = isSet(disc, &AnyDisc::get_Erasable),
            .doubleLayer = isSet(disc, &AnyDisc::get_DVD9),
            .description = description.str(),
            .volumeLabel = nameOf(drive, disc),
            .title = valueOf(disc, &AnyDisc::get_title).str(),
            .usedKB = valueOf(disc, &AnyDisc::get_UsedKB),
            .freeKB = valueOf(disc, &AnyDisc::get_FreeKB),
            .usedSeconds = valueOf(disc, &AnyDisc::get_UsedSeconds)};
}

// The text for spanning tasks has a line only for kinds that are set here: with just `cd` and
// `dvd`, it counts CDs and DVDs and leaves out the other three.
ByDiscKind<bool> recordedBy(const ComPtr<AnyDrive>& drive) {
    return {.cd = isSet(drive, &AnyDrive::get_CDRecorder),
            .dvd = isSet(drive, &AnyDrive::get_DVDRecorder),
            .dvd9 = isSet(drive, &AnyDrive::get_DVD9Recorder),
            .bd = isSet(drive, &AnyDrive::get_BDRecorder),
            .hd = isSet(drive, &AnyDrive::get_HDRecorder)};
}

}  // namespace

DriveMedia::DriveMedia(ComPtr<Ostrel::IEngineQv> engine, std::u16string language,
                       Listener& listener)
    : engine_(std::move(engine)),
      language_(std::move(language)),
      listener_(listener),
      events_(this, onEvent(Events::OnNewMedia, &DriveMedia::OnNewMedia),
              onEvent(Events::OnNoMedia, &DriveMedia::OnNoMedia),
              onEvent(Events::OnDriveNotAvailable, &DriveMedia::OnDriveNotAvailable),
              onEvent(Events::OnReading, &DriveMedia::OnReading),
              onEvent(Events::OnDeviceChange, &DriveMedia::OnDeviceChange),
              onEvent(Events::OnRescanNeeded, &DriveMedia::OnRescanNeeded),
              onEvent(Events::OnRescannedForDrives, &DriveMedia::OnRescannedForDrives),
              onEvent(Events::OnMatchedMultipleDiscs, &DriveMedia::OnMatchedMultipleDiscs),
              onEvent(Events::OnNoMatchedDiscFound, &DriveMedia::OnNoMatchedDiscFound)) {
    // The sink is connected before the monitor runs, or its first reports would reach nobody. In
    // between, listNew() fills the table without calling the listener.
    CheckError(events_.advise(engine_.get()));
    listNew();
    CheckError(engine_->put_EnableMediaMonitor(VARIANT_TRUE));
}

const DriveMedia::Drive& DriveMedia::at(std::u16string_view path) const {
    // Static, because the caller gets a reference that must outlive this call. An unlisted path
    // thus reads like a drive with no event yet, and asking does not add it to the table.
    static const Drive unknown;
    const auto found = drives_.find(path);
    return found == drives_.end() ? unknown : found->second;
}

UsualSizes DriveMedia::usualSizes() const {
    const auto size = [this](DefaultMediaSizeType type) {
        LONG total = 0;
        // A size the engine cannot tell becomes 0. Any project above 0 KB then counts as too large
        // for that kind, with the gauge at its upper limit of 1000 percent.
        return SUCCEEDED(engine_->GetDefaultMediaSize(type, &total)) ? total : 0;
    };
    return {size(DMST_CD_KB), size(DMST_DVD_KB), size(DMST_DVD9_KB), size(DMST_BD_KB),
            size(DMST_HD_KB)};
}

// Discs

void DriveMedia::reread() {
    // Walks a copy, so that `known` stays as it was before, whatever note() writes into the table
    // meanwhile.
    for (const auto& [path, known] : Drives(drives_)) {
        const auto drive = findDrive(*engine_, path);
        // A held drive keeps its entry, since the text there names the program that holds it.
        if (!drive || known.lastEvent == Event::notAvailable) continue;
        const DiscFacts disc = readDisc(*drive, DIT_Normal, language_);
        // A valid disc replaces any other state. Without one, a drive that is still reading stays
        // so, as "no disc" would be premature; the rest are set to empty.
        if (disc.valid)
            note(drive.get(), Event::newMedia, GetMediaTypeText(disc), disc);
        else if (known.lastEvent != Event::reading)
            note(drive.get(), Event::noMedia, GetMediaTypeText({}));
    }
    listener_.driveChanged();
}

void DriveMedia::usersChanged() {
    for (const auto& [path, known] : drives_) {
        if (!known.facts.simulated || listener_.isUsedByTask(path)) continue;
        const auto drive = findDrive(*engine_, path);
        // Images go back before reread(), so that the table shows the recorders without them.
        if (const auto simulated = drive.query<ISimulatedDriveQv>()) simulated->ReturnImage();
    }
    reread();
}

void DriveMedia::OnNewMedia(Ostrel::IDriveQv* drive) {
    const DiscFacts disc = readDisc(*drive, DIT_Lookup, language_);
    record(drive, Event::newMedia, GetMediaTypeText(disc), disc);
}

void DriveMedia::OnNoMedia(Ostrel::IDriveQv* drive) {
    record(drive, Event::noMedia, GetMediaTypeText({}));
}

void DriveMedia::OnDriveNotAvailable(Ostrel::IDriveQv* drive, std::u16string_view program) {
    const std::u16string path = valueOf(ComPtr(drive), &Ostrel::IDriveQv::get_Path).str();
    // Asks the listener first, as the event itself does not tell a foreign program from a task of
    // this launcher. For a task, an invalid disc changes nothing: the former entry stays, and the
    // listener is not called.
    if (!listener_.isUsedByTask(path))
        return record(drive, Event::notAvailable,
                      FormatMessage(LoadResString(text::kDriveHeldBy), {program}));
    // The tasks of the other engine pass for another program. Like any, they leave on the screen
    // what is in the drive until they are done. This engine may not have told of it yet.
    if (const DiscFacts disc = readDisc(*drive, DIT_Normal, language_); disc.valid)
        record(drive, Event::newMedia, GetMediaTypeText(disc), disc);
}

void DriveMedia::OnReading(Ostrel::IDriveQv* drive) {
    record(drive, Event::reading, {});
}

// Replaces the whole entry. Without a `disc` argument, as for reading or no media, the facts of
// the former disc are gone, while the abilities of the drive are asked again and stay known. It
// tells nobody, so callers must see to that.
void DriveMedia::note(Ostrel::IDriveQv* drive, Event event, std::u16string text, DiscFacts disc) {
    const auto recorder = ComPtr(drive).query<AnyDrive>();
    const bool simulated =
        isSet(recorder.query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_Simulated);
    drives_[valueOf(recorder, &AnyDrive::get_Path).str()] = {
        event, std::move(text), {std::move(disc), recordedBy(recorder), simulated}};
}

void DriveMedia::record(Ostrel::IDriveQv* drive, Event event, std::u16string text, DiscFacts disc) {
    note(drive, event, std::move(text), std::move(disc));
    listener_.driveChanged();
}

// Drives that come and go

void DriveMedia::OnDeviceChange(VARIANT_BOOL added, LONG unitMask) {
    // Bit 0 of the mask stands for A, so a mask of 8 gives "D:\", the form of the table's keys.
    const std::u16string path{DriveLetterFromMask(static_cast<DWORD>(unitMask)), u':', u'\\'};
    // While a task runs, the engine lists also one that has only slipped out.
    const bool isNew = added && IsCdRomPath(path) && !findDrive(*engine_, path);
    // A removal leads to a scan too, but with an empty path: only a newly connected drive is worth
    // naming to the listener.
    ScanDrivesWhenIdle(isNew ? path : u"");
}

void DriveMedia::ScanDrivesWhenIdle(std::u16string_view newDrive) {
    // The path matters only when the scan has to wait. Nothing here tries again, so the listener
    // must call once more when the engine is idle.
    if (isSet(engine_, &Ostrel::IEngineQv::get_TaskBusy)) return listener_.scanPostponed(newDrive);
    engine_->ScanForDrives();
}

/// What a drive can do is known before its disc, which may take its time or never answer.
void DriveMedia::listNew() {
    for (const std::u16string& path : drivePaths(engine_)) {
        // Drives with a known state are passed over, or every rescan would set them back to
        // reading.
        if (at(path).lastEvent == Event::none)
            note(findDrive(*engine_, path).get(), Event::reading, {});
    }
}

void DriveMedia::OnRescannedForDrives() {
    for (auto& [path, drive] : drives_) {
        // Emptied, not erased: drives() still lists the path, but its event is `none` again, so
        // listNew() takes it up as new if it returns.
        if (!findDrive(*engine_, path)) drive = {};
    }
    listNew();
    // Told only now, when lost drives are emptied and new ones listed, so the listener finds the
    // table complete.
    listener_.driveChanged();
    listener_.drivesRescanned();
}

}  // namespace tovan::launcher
