#include "launcher/foundation/mofs/file_spec.h"

#include <limits>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/mofs/file_channel.h"
#include "launcher/foundation/mofs/file_copy.h"
#include "launcher/foundation/mofs/file_systems.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"

namespace tovan::launcher::mofs {
namespace {

constexpr std::size_t kCodeSize = 4;

void checkChannel(int code) {
    ThrowFileErrorIf(code, MOFSErrorName(code));
}

/// Four-character codes are big-endian.
std::uint32_t codeAt(const FinderInfo& finder, std::size_t start) {
    std::uint32_t code = 0;
    for (const std::byte byte : std::span(finder.info).subspan(start, kCodeSize)) {
        code = code << 8 | std::to_integer<std::uint32_t>(byte);
    }
    return code;
}

void putCode(FinderInfo& finder, std::size_t start, std::uint32_t code) {
    for (std::size_t at = kCodeSize; at-- > 0; code >>= 8) {
        finder.info[start + at] = static_cast<std::byte>(code);
    }
}

}  // namespace

Volume::Volume(TextView path) {
    const int code = CreateServer()->findVolumeForPath(handle_.emplace(), path);
    // Only for its diagnostic line.
    if (code != kOk) FileError(code, Text(path));
}

const std::shared_ptr<NTFS_VOLUME>& Volume::GetHandle() const {
    if (!handle_) ThrowBRError(1);
    return *handle_;
}

NTFS_VOLUME& Volume::volume() const {
    if (!GetHandle()) throw FileError(kOutOfMemory, u"GetName() failed");
    return **handle_;
}

void Volume::check(int code) const {
    if (code != kOk) throw FileError(code, GetName());
}

Capacity Volume::GetCapacity() const {
    Capacity capacity;
    check(volume().getCapacity(capacity));
    return capacity;
}

FileSpec Volume::GetRoot() const {
    NTFS_DIR_ENTRY root;
    check(volume().getRootDirEntry(root));
    return FileSpec(root);
}

void OpenFile::Open(const FileSpec& spec, unsigned flags) {
    unsigned mode = kDataFork;
    if (flags & forReading) mode |= kRead;
    if (flags & forWriting) mode |= kWrite;
    if (flags & resourceFork) mode |= kResourceFork;
    spec.check(spec.entry().open(mode, channel_));
}

NTFS_FILE_CHANNEL& OpenFile::channel() const {
    checkChannel(channel_ ? kOk : kOutOfMemory);
    return *channel_;
}

void OpenFile::Close() {
    checkChannel(channel().close());
}

void OpenFile::SetPos(std::int64_t position) {
    checkChannel(channel().setPos(position, File::From::start));
}

std::uint64_t OpenFile::GetEof() {
    std::uint64_t size = 0;
    checkChannel(channel().getEof(size));
    return size;
}

void OpenFile::SetEof(std::uint64_t size) {
    checkChannel(channel().setEof(size));
}

std::size_t OpenFile::Read(std::span<std::byte> into) {
    return ReadList({&into, 1});
}

std::size_t OpenFile::ReadList(std::span<std::span<std::byte>> buffers) {
    std::size_t total = 0;
    checkChannel(channel().gather_read(buffers, total));
    return total;
}

void OpenFile::Write(std::span<const std::byte> data) {
    checkChannel(channel().write(data));
}

void OpenFile::WriteList(std::span<const std::span<const std::byte>> buffers) {
    for (const auto buffer : buffers) Write(buffer);
}

FileSpec::FileSpec(NTFS_DIR_ENTRY entry) {
    if (entry.checkValid() == kOk) {
        entry_ = GetFileSystem(entry.getVolume()->type())->createDirEntry();
        *entry_ = std::move(entry);
    }
}

void FileSpec::SetPath(TextView path) {
    NTFS_DIR_ENTRY found;
    const int code = CreateServer()->lookup(path, found);
    if (code != kOk && !meansAbsent(code)) throw FileError(code, Text(path));
    *this = FileSpec(std::move(found));
}

NTFS_DIR_ENTRY& FileSpec::entry() const {
    check(entry_ ? kOk : kOutOfMemory);
    return *entry_;
}

void FileSpec::check(int code) const {
    if (code != kOk) ThrowFileError(code, *this);
}

FileSpec::Location FileSpec::CompareLocation(const FileSpec& other) const {
    if (IsSame(other)) return samePlace;
    if (GetFolder() == other.GetFolder()) return sameFolder;
    return GetVolumeName() == other.GetVolumeName() ? sameVolume : elsewhere;
}

bool FileSpec::ExistsOnDisk() const {
    const int code = entry_ ? entry_->reloadInfo() : kFileNotFound;
    if (!meansAbsent(code)) check(code);
    return code == kOk;
}

FileSpec FileSpec::GetParent() const {
    NTFS_DIR_ENTRY parent;
    if (const int code = entry().getParent(parent); !meansAbsent(code)) check(code);
    return FileSpec(parent);
}

std::uint64_t FileSpec::GetFreeSpace() const {
    const Capacity capacity = ask(&NTFS_DIR_ENTRY::getCapacity);
    return capacity.blockSize * capacity.freeBlocks;
}

void FileSpec::SetAttributes(unsigned attributes) const {
    if (GetVolumeFlags() & kAttributesSettable) check(entry().setAttributes(attributes));
}

std::pair<std::uint32_t, std::uint32_t> FileSpec::GetTypeCreator() const {
    constexpr std::uint32_t kUnknown = 0x3F3F3F3F;
    if (!(GetVolumeFlags() & kFinderInfo)) return {kUnknown, kUnknown};
    const FinderInfo finder = GetFinderInfo();
    return {codeAt(finder, 0), codeAt(finder, kCodeSize)};
}

void FileSpec::SetTypeCreator(std::uint32_t type, std::uint32_t creator) const {
    if (!(GetVolumeFlags() & kFinderInfo)) return;
    FinderInfo finder = GetFinderInfo();
    putCode(finder, 0, type);
    putCode(finder, kCodeSize, creator);
    SetFinderInfo(finder);
}

void FileSpec::CreateAliasAt(const FileSpec& alias) const {
    check(alias.entry().createAliasFile(entry()));
}

OpenFile FileSpec::Open(unsigned flags) const {
    OpenFile file;
    file.Open(*this, flags);
    return file;
}

int FileSpec::Delete() const {
    const int code = entry().remove();
    if (code != kFileNotFound) check(code);
    return code;
}

int FileSpec::DeleteTree() const {
    if (!Exists()) return kOk;
    if (isRealFolder()) {
        for (const FileSpec& child : children()) child.DeleteTree();
    }
    return Delete();
}

void FileSpec::MoveTo(const FileSpec& destination) const {
    if (!IsValid() || !destination.IsValid()) ThrowDVDError(kParameterError);
    destination.check(GetParent().entry().moveEntry(GetName(), destination.GetParent().entry(),
                                                    destination.GetName()));
    entry().reloadInfo();
}

void FileSpec::CopyFrom(const FileSpec& source) const {
    std::vector<std::byte> buffer(64 << 10);
    CopyTree(source, *this, buffer, true, nullptr);
}

FileSpec FileSpec::GetChild(TextView name) const {
    NTFS_DIR_ENTRY child;
    if (const int code = entry().lookup(name, child); !meansAbsent(code)) check(code);
    return FileSpec(child);
}

std::vector<FileSpec> FileSpec::GetEntries(std::size_t& cookie, std::size_t count) const {
    if (!Exists()) check(kFileNotFound);
    std::vector<NTFS_DIR_ENTRY> entries;
    check(entry().getEntries(cookie, count, entries));
    cookie += entries.size();
    return std::vector<FileSpec>(entries.begin(), entries.end());
}

std::vector<FileSpec> FileSpec::children() const {
    std::size_t cookie = 0;
    return GetEntries(cookie, std::numeric_limits<std::size_t>::max());
}

FileSpec FileSpec::Find(TextView name) const {
    if (IsFile()) check(kNotAFolder);
    if (const FileSpec child = GetChild(name); child.Exists()) return child;
    for (const FileSpec& child : children()) {
        if (!child.isRealFolder()) continue;
        if (const FileSpec found = child.Find(name); found.IsValid()) return found;
    }
    return {};
}

std::uint64_t FileSpec::GetTreeSize(bool recursive) const {
    if (IsFile()) return GetLogicalSize();
    std::uint64_t size = 0;
    for (const FileSpec& child : children()) {
        if (!child.IsAlias()) size += recursive ? child.GetTreeSize(true) : child.GetLogicalSize();
    }
    return size;
}

void ThrowFileError(int code, const FileSpec& spec, std::uint64_t position) {
    throw FileError(code, spec.GetPath(), position);
}

FileSpec GetProgramFolderSpec(TextView name) {
    return FileSpec(CombinePathA(GetProgramFolder(), name));
}

}  // namespace tovan::launcher::mofs
