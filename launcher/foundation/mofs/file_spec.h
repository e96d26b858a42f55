#pragma once

#include <span>

#include "launcher/foundation/mofs/dir_entry.h"

/// Files, folders and volumes as values. Copies share what they stand for, and whatever fails
/// throws FileError, or a BR_X of the domain "MFer" where there is no path to name.
namespace tovan::launcher::mofs {

class FileSpec;

class Volume {
  public:
    Volume() = default;
    /// One that is not found fails only when it is used.
    explicit Volume(TextView path);
    explicit Volume(std::shared_ptr<NTFS_VOLUME> volume) : handle_(std::move(volume)) {}

    bool IsValid() const { return handle_.has_value(); }
    const std::shared_ptr<NTFS_VOLUME>& GetHandle() const;
    void CheckValid() const { volume(); }
    Text GetName() const { return IsValid() ? volume().getVolumeName() : Text(); }
    int GetType() const { return GetHandle() ? volume().type() : 0; }
    bool IsRemovable() const { return volume().isRemovable(); }
    bool IsRemote() const { return volume().isRemote(); }
    Capacity GetCapacity() const;
    FileSpec GetRoot() const;

    void Mount() const { check(volume().mount()); }
    void Unmount() const { check(volume().unmount()); }
    void Lock() const { check(volume().lockVolume()); }
    void GetSectorInfo() const { check(volume().getSectorInfo()); }
    void GetSectorTags() const { check(volume().getSectorTags()); }
    void SetSectorInfo() const { check(volume().setSectorInfo()); }
    void GetPartitionStart() const { check(volume().GetPartitionStart()); }
    void GetPartitionSize() const { check(volume().GetPartitionSize()); }

  private:
    NTFS_VOLUME& volume() const;
    void check(int code) const;

    std::optional<std::shared_ptr<NTFS_VOLUME>> handle_;
};

class OpenFile {
  public:
    enum Flags : unsigned { forReading = 2, forWriting = 4, resourceFork = 8 };

    void Open(const FileSpec& spec, unsigned flags);
    void Close();

    void SetPos(std::int64_t position);
    std::uint64_t GetEof();
    void SetEof(std::uint64_t size);
    /// Less than fits only at the end of the file.
    std::size_t Read(std::span<std::byte> into);
    std::size_t ReadList(std::span<std::span<std::byte>> buffers);
    void Write(std::span<const std::byte> data);
    void WriteList(std::span<const std::span<const std::byte>> buffers);

  private:
    NTFS_FILE_CHANNEL& channel() const;

    std::shared_ptr<NTFS_FILE_CHANNEL> channel_;
};

/// The name of a file or a folder, which need not exist. What walks a tree follows no alias.
class FileSpec {
  public:
    FileSpec() = default;
    explicit FileSpec(TextView path) { SetPath(path); }
    explicit FileSpec(NTFS_DIR_ENTRY entry);
    void SetPath(TextView path);

    // Its name; empty when it is not valid
    bool IsValid() const { return entry_ != nullptr; }
    bool IsResolved() const { return IsValid(); }
    Text GetPath() const { return entry_ ? entry_->getPath() : Text(); }
    Text GetStoredPath() const { return GetPath(); }
    Text GetPathOrEmpty() const { return GetPath(); }
    Text GetFolder() const { return GetFolderPart(GetPath()); }
    Text GetName() const { return entry_ ? entry_->getName() : Text(); }
    Text GetExtension() const { return mofs::GetExtension(GetName()); }
    Text GetBaseName() const { return mofs::GetBaseName(GetName()); }
    Text GetVolumeName() const { return GetVolumePart(GetPath()); }
    bool IsSame(const FileSpec& other) const { return GetPath() == other.GetPath(); }
    bool IsDifferent(const FileSpec& other) const { return !IsSame(other); }
    enum Location { elsewhere, sameVolume, sameFolder, samePlace };
    Location CompareLocation(const FileSpec& other) const;

    // What it is
    /// Trusts what it has seen before.
    bool Exists() const { return entry_ && (entry_->exists() || ExistsOnDisk()); }
    bool ExistsOnDisk() const;
    bool IsDirectory() const { return entry().isDirectory(); }
    bool IsFile() const { return !IsDirectory(); }
    bool IsRoot() const { return entry().isVolumeRoot(); }
    FileSpec GetParent() const;

    // Its volume
    Volume GetVolume() const { return entry_ ? Volume(entry_->getVolume()) : Volume(GetFolder()); }
    unsigned GetVolumeFlags() const { return entry_ ? entry_->getVolumeFlags() : 0; }
    bool IsOnRemovableVolume() const { return GetVolume().IsRemovable(); }
    bool IsOnRemoteVolume() const { return GetVolume().IsRemote(); }
    std::uint64_t GetFreeSpace() const;

    // Its properties
    Date GetCreationDate() const { return ask(&NTFS_DIR_ENTRY::getCreationDate); }
    Date GetBackupDate() const { return ask(&NTFS_DIR_ENTRY::getBackupDate); }
    Date GetModifiedDate() const { return ask(&NTFS_DIR_ENTRY::getModifiedDate); }
    void SetCreationDate(Date date) const { check(entry().setCreationDate(date)); }
    void SetBackupDate(Date date) const { check(entry().setBackupDate(date)); }
    void SetModifiedDate(Date date) const { check(entry().setModifiedDate(date)); }
    unsigned GetAttributes() const { return ask(&NTFS_DIR_ENTRY::getAttributes); }
    void SetAttributes(unsigned attributes) const;
    unsigned GetAccess() const { return ask(&NTFS_DIR_ENTRY::GetAccess); }
    bool IsReadOnly() const { return !(GetAccess() & kMayWrite); }
    std::uint64_t GetLogicalSize() const { return ask(&NTFS_DIR_ENTRY::getLogicalSize); }
    void SetLogicalSize(std::uint64_t size) const { check(entry().setLogicalSize(size)); }
    std::uint64_t GetResourceSize() const { return ask(&NTFS_DIR_ENTRY::getRsrcLogicalSize); }
    Text GetEntryText() const { return entry().getEntryText(); }
    void SetEntryText(TextView text) const { check(entry().setEntryText(text)); }
    void GetMediaByteLocation() const { check(entry().getMediaByteLocation()); }
    FinderInfo GetFinderInfo() const { return ask(&NTFS_DIR_ENTRY::getFinderInfo); }
    void SetFinderInfo(const FinderInfo& finder) const { check(entry().setFinderInfo(finder)); }
    /// Two four-character codes; "????" where the volume keeps none.
    std::pair<std::uint32_t, std::uint32_t> GetTypeCreator() const;
    void SetTypeCreator(std::uint32_t type, std::uint32_t creator) const;
    void CopyInfoFrom(const FileSpec& source) const { check(entry().copyInfoFrom(source.entry())); }

    // Aliases
    bool IsAlias() const { return entry().isAlias(); }
    FileSpec ResolveAlias() const { return FileSpec(ask(&NTFS_DIR_ENTRY::resolveAlias)); }
    /// Empty when there is none.
    Text GetAliasTarget() const { return entry_ ? entry_->getAlias() : Text(); }
    void CreateAliasAt(const FileSpec& alias) const;

    // Changes
    void CreateFile() const { check(entry().createFile()); }
    void CreateDirectory() const { check(entry().createDirectory()); }
    OpenFile Open(unsigned flags) const;
    /// kFileNotFound is an answer, not a failure.
    int Delete() const;
    int DeleteTree() const;
    void MoveTo(const FileSpec& destination) const;
    void CopyFrom(const FileSpec& source) const;

    // Folders
    FileSpec GetChild(TextView name) const;
    std::size_t GetNumberOfEntries() const { return ask(&NTFS_DIR_ENTRY::getNumberOfEntries); }
    /// Up to `count` from `cookie` on, which moves behind them.
    std::vector<FileSpec> GetEntries(std::size_t& cookie, std::size_t count) const;
    /// All at once, so that the folder may change while they are gone through.
    std::vector<FileSpec> children() const;
    void SetKeepSearchOpen(bool keeps) const { entry().setKeepSearchOpen(keeps); }
    /// Depth first; not valid when nothing has the name.
    FileSpec Find(TextView name) const;
    std::uint64_t GetTreeSize(bool recursive) const;

  private:
    friend class OpenFile;

    NTFS_DIR_ENTRY& entry() const;
    void check(int code) const;
    template <class Answer>
    Answer ask(int (NTFS_DIR_ENTRY::*question)(Answer&)) const {
        Answer answer{};
        check((entry().*question)(answer));
        return answer;
    }
    bool isRealFolder() const { return IsDirectory() && !IsAlias(); }

    std::shared_ptr<NTFS_DIR_ENTRY> entry_;
};

[[noreturn]] void ThrowFileError(int code, const FileSpec& spec, std::uint64_t position = 0);
/// Something that is installed with the program.
FileSpec GetProgramFolderSpec(TextView name);

}  // namespace tovan::launcher::mofs
