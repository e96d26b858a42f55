#pragma once

#include <memory>
#include <optional>

#include "launcher/foundation/mofs/base_classes.h"
#include "launcher/foundation/mofs/win_ioctl.h"
#include "platform/system/volumes.h"

namespace tovan::launcher::mofs {

class NTFS_DIR_ENTRY;

enum VolumeFlags : unsigned {
    kLargeFiles = 0x1,
    kAccessWritable = 0x8,
    kFinderInfo = 0x80,
    kResourceForks = 0x100,
    kAttributesSettable = 0x1000,
    kLocalVolume = 0x20000,
    kUnicodeNames = 0x40000,
};

struct Capacity {
    std::uint64_t blockSize = 0;
    std::uint64_t totalBlocks = 0;
    std::uint64_t freeBlocks = 0;
};

/// What stands behind a drive letter.
class NTFS_VOLUME : public BASE_VOLUME, public std::enable_shared_from_this<NTFS_VOLUME> {
  public:
    explicit NTFS_VOLUME(char16_t letter) : BASE_VOLUME(VT_NTFS) { init(letter); }

    int init(char16_t letter);
    int remount() { return init(letter_); }
    int unmount();
    /// Holds until unmount().
    int lockVolume();

    char16_t getVolRefNum() const { return letter_; }
    /// "C:"
    Text getVolumeName() const { return {letter_, u':'}; }
    bool isMounted() const { return isMounted_; }
    bool isRemote() const { return driveType_ == DRIVE_REMOTE; }
    bool isRemovable() const { return driveType_ != DRIVE_FIXED; }
    /// Bit 0 says that it is mounted.
    unsigned getAttribWord() const { return isMounted_; }
    bool testAttribBit(int bit) const { return bit == 0 && isMounted_; }
    bool checkAttrib(int bit) const { return testAttribBit(bit); }
    int getSerialNumber(std::uint64_t& number);
    int getRootDirEntry(NTFS_DIR_ENTRY& root);

    // Several disks may be mounted below one letter, so these ask at a place; by default the root.
    unsigned getFlags(TextView place = {}) const;
    int getCapacity(Capacity& capacity, TextView place = {});

  private:
    Text orRoot(TextView place) const;

    char16_t letter_ = 0;
    DriveType driveType_ = DRIVE_UNKNOWN;
    bool isMounted_ = false;
    std::optional<WinIOCTL> lock_;
};

}  // namespace tovan::launcher::mofs
