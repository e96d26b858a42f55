#pragma once

#include <array>
#include <vector>

#include "launcher/foundation/mofs/local_volume.h"
#include "platform/system/folders.h"

namespace tovan::launcher::mofs {

class NTFS_FILE_CHANNEL;

enum Attributes : unsigned { kHidden = 0x01, kSystem = 0x04, kLocked = 0x20 };
/// As Unix has them for the owner.
enum Permissions : unsigned { kMayRead = 0400, kMayWrite = 0200, kMayExecute = 0100 };

/// What a Macintosh knows about a file.
struct FinderInfo {
    /// Begins with type and creator. Only the first half is kept.
    std::array<std::byte, 32> info{};
    std::array<std::byte, 16> extended{};

    friend bool operator==(const FinderInfo&, const FinderInfo&) = default;
};

/// Names a file or a folder, which need not exist. An alias is a symbolic link.
class NTFS_DIR_ENTRY : public BASE_DIR_ENTRY {
  public:
    NTFS_DIR_ENTRY() : BASE_DIR_ENTRY(VT_NTFS) {}

    int init(std::shared_ptr<NTFS_VOLUME> volume, TextView path, bool exists);
    /// The same, after a look at the disk.
    int find(std::shared_ptr<NTFS_VOLUME> volume, TextView path);
    int reloadInfo() { return find(volume_, getPath()); }
    int checkValid() const { return volume_ ? kOk : kNotInitialized; }

    // Where it is
    /// Without a backslash at its end, even for a root.
    Text getPath() const { return path_; }
    std::size_t getPathLength() const { return path_.size() + 1; }
    Text getName() const;
    bool isVolumeRoot() const { return HasDriveLetter(path_) && StripDrive(path_).empty(); }
    const std::shared_ptr<NTFS_VOLUME>& getVolume() const { return volume_; }
    unsigned getVolumeFlags() const;
    bool volumeHasFlag(unsigned flags) const { return getVolumeFlags() & flags; }
    int getCapacity(Capacity& capacity);
    int getParent(NTFS_DIR_ENTRY& parent);

    // What it is
    /// As last seen.
    bool exists() const { return exists_; }
    bool isDirectory() const { return has(FILE_ATTRIBUTE_DIRECTORY); }
    int getLogicalSize(std::uint64_t& size);
    int setLogicalSize(std::uint64_t size);
    int getRsrcLogicalSize(std::uint64_t& size);
    int open(unsigned mode, std::shared_ptr<NTFS_FILE_CHANNEL>& channel);

    // Making and removing it
    int createDirectory();
    int createFile();
    /// Of an alias only the alias.
    int remove();

    // Its children
    /// A name, or a complete path.
    int lookup(TextView name, NTFS_DIR_ENTRY& child);
    int createDirectory(TextView name, NTFS_DIR_ENTRY& child);
    int createFile(TextView name, NTFS_DIR_ENTRY& child);
    /// Never replaces anything. `destination` is the folder before, and what was moved afterwards.
    int moveEntry(TextView name, NTFS_DIR_ENTRY& destination, TextView newName);
    int getEntries(std::size_t start, std::size_t count, std::vector<NTFS_DIR_ENTRY>& entries);
    int getNumberOfEntries(std::size_t& count);
    int getNumberOfFiles(std::size_t& count);
    /// Whether getEntries() reads the folder once for all batches.
    void setKeepSearchOpen(bool keeps);
    bool getKeepSearchOpen() const { return keepsSearch_; }

    // Dates and rights. The backup date is that of the last access.
    int getCreationDate(Date& date) { return getDate(&FileEntry::created, date); }
    int getBackupDate(Date& date) { return getDate(&FileEntry::lastAccess, date); }
    int getModifiedDate(Date& date) { return getDate(&FileEntry::lastWrite, date); }
    /// The host lets nobody do that.
    int setCreationDate(Date) { return notImplemented(u"setCreationDate"); }
    int setBackupDate(Date date);
    int setModifiedDate(Date date);
    int getAttributes(unsigned& attributes);
    /// Only kLocked can change: the others follow from the name.
    int setAttributes(unsigned attributes);
    int GetAccess(unsigned& permissions);
    int getPermissions(bool& read, bool& write, bool& execute);
    int getFinderInfo(FinderInfo& finder);
    int setFinderInfo(const FinderInfo& finder);
    /// The modified date, the Finder information and the attributes.
    int copyInfoFrom(NTFS_DIR_ENTRY& source);

    // Local disks keep no number, comment or access word for an entry, and take no offence.
    int getID() const { return 0; }
    Text getEntryText() const { return {}; }
    int setEntryText(TextView) { return reportError(checkValid()); }
    int SetAccess(unsigned) { return reportError(checkValid()); }

    // Aliases
    /// The target; empty when there is none.
    Text getAlias();
    bool isAlias() const { return has(FILE_ATTRIBUTE_REPARSE_POINT); }
    int createAliasFile(NTFS_DIR_ENTRY& target);
    int resolveAlias(NTFS_DIR_ENTRY& target);

  private:
    Text place() const { return DriveToDriveRoot(path_); }
    /// Itself, or the nearest folder above it that exists.
    Text nearestPlace() const;
    bool has(DWORD attribute) const { return GetFileAttributes(place()).value_or(0) & attribute; }
    int describe(FileEntry& found, TextView operation);
    int getDate(FILETIME FileEntry::*which, Date& date);
    int list(std::vector<FileEntry>& children);
    int lookupNew(TextView name, NTFS_DIR_ENTRY& child);

    std::shared_ptr<NTFS_VOLUME> volume_;
    Text path_;
    bool exists_ = false;
    bool keepsSearch_ = false;
    std::vector<FileEntry> search_;
};

}  // namespace tovan::launcher::mofs
