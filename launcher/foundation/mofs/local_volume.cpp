#include "launcher/foundation/mofs/local_volume.h"

#include "launcher/foundation/mofs/dir_entry.h"
#include "platform/system/file_details.h"

namespace tovan::launcher::mofs {

int NTFS_VOLUME::init(char16_t letter) {
    isMounted_ = false;
    if (letter == 0) return kParameterError;
    letter_ = letter;
    driveType_ = GetDriveType(orRoot({}));
    if (driveType_ < DRIVE_REMOVABLE) return kVolumeNotFound;
    if (driveType_ == DRIVE_RAMDISK) return notImplemented(u"init");
    isMounted_ = GetFileAttributes(orRoot({})).has_value();
    return reportError(isMounted_ ? kOk : kNoDisk, true);
}

int NTFS_VOLUME::unmount() {
    const bool isGone = lock_ ? lock_->Dismount() : WinIOCTL(letter_).Dismount();
    if (isGone) isMounted_ = false;
    const int code = outcome(isGone, u"unmount");
    lock_.reset();
    return code;
}

int NTFS_VOLUME::lockVolume() {
    if (!lock_ && !lock_.emplace(letter_).Lock()) lock_.reset();
    if (lock_) return reportError(kOk);
    return reportError(VolumeDevice(letter_) ? kFileInUse : kNotImplemented);
}

int NTFS_VOLUME::getSerialNumber(std::uint64_t& number) {
    const auto known = volumeSerialNumber(orRoot({}));
    number = known.value_or(0);
    return outcome(known.has_value(), u"getSerialNumber");
}

int NTFS_VOLUME::getRootDirEntry(NTFS_DIR_ENTRY& root) {
    return reportError(root.find(shared_from_this(), getVolumeName()));
}

unsigned NTFS_VOLUME::getFlags(TextView place) const {
    const unsigned always =
        kLargeFiles | kAccessWritable | kAttributesSettable | kLocalVolume | kUnicodeNames;
    return keepsStreams(orRoot(place)) ? always | kFinderInfo | kResourceForks : always;
}

int NTFS_VOLUME::getCapacity(Capacity& capacity, TextView place) {
    constexpr std::uint64_t kSector = 512;
    const auto space = GetDiskFreeSpaceEx(orRoot(place));
    if (space) capacity = {kSector, space->total / kSector, space->available / kSector};
    return outcome(space.has_value(), u"getCapacity");
}

Text NTFS_VOLUME::orRoot(TextView place) const {
    return DriveToDriveRoot(place.empty() ? getVolumeName() : Text(place));
}

}  // namespace tovan::launcher::mofs
