#include "launcher/foundation/mofs/dir_entry.h"

#include <algorithm>

#include "launcher/foundation/mofs/file_channel.h"
#include "launcher/foundation/mofs/file_systems.h"
#include "launcher/foundation/paths.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/file_details.h"

namespace tovan::launcher::mofs {
namespace {

/// The AfpInfo stream of the Apple Filing Protocol: this header (signature, version, and "never
/// backed up"), half of the Finder information, and the extended one.
constexpr std::string_view kFinderStream = "Afp_AfpInfo";
constexpr std::size_t kFinderBlock = 16;
constexpr std::array<std::uint8_t, kFinderBlock> kFinderHeader = {
    'A', 'F', 'P', 0, 0, 0, 1, 0, 0x53, 0x23, 1, 0, 0, 0, 0, 0x80};

constexpr std::pair<unsigned, DWORD> kAttributes[] = {{kHidden, FILE_ATTRIBUTE_HIDDEN},
                                                      {kSystem, FILE_ATTRIBUTE_SYSTEM},
                                                      {kLocked, FILE_ATTRIBUTE_READONLY}};

FILETIME fileTimeOf(Date date) {
    return fromUnixTime(TimeFromTimeBase(date));
}

}  // namespace

int NTFS_DIR_ENTRY::init(std::shared_ptr<NTFS_VOLUME> volume, TextView path, bool exists) {
    volume_ = std::move(volume);
    path_ = DriveRootToDrive(TrimTrailingBackslash(SlashesToBackslashes(path)));
    exists_ = exists;
    search_.clear();
    return exists ? kOk : kFileNotFound;
}

int NTFS_DIR_ENTRY::find(std::shared_ptr<NTFS_VOLUME> volume, TextView path) {
    init(std::move(volume), path, false);
    exists_ = GetFileAttributes(place()).has_value();
    return outcome(exists_, u"lookup");
}

Text NTFS_DIR_ENTRY::getName() const {
    return fileName(place());
}

Text NTFS_DIR_ENTRY::nearestPlace() const {
    Text at = place();
    while (!finalPath(at) && !parentFolder(at).empty()) at = parentFolder(at);
    return at;
}

unsigned NTFS_DIR_ENTRY::getVolumeFlags() const {
    return volume_ ? volume_->getFlags(nearestPlace()) : 0;
}

int NTFS_DIR_ENTRY::getCapacity(Capacity& capacity) {
    return reportError(volume_ ? volume_->getCapacity(capacity, nearestPlace()) : kNotInitialized);
}

int NTFS_DIR_ENTRY::getParent(NTFS_DIR_ENTRY& parent) {
    return reportError(parent.find(volume_, GetFolderPart(path_)), true);
}

int NTFS_DIR_ENTRY::describe(FileEntry& found, TextView operation) {
    if (!volume_) return reportError(kNotInitialized);
    if (path_.find_first_of(u"*?") != path_.npos) return reportError(kFileNotFound);
    const auto entries = FindFiles(isVolumeRoot() ? place() + u'.' : path_);
    if (!entries.empty()) found = entries.front();
    return outcome(!entries.empty(), operation);
}

int NTFS_DIR_ENTRY::getLogicalSize(std::uint64_t& size) {
    FileEntry found;
    if (const int code = describe(found, u"getLogicalSize")) return code;
    size = found.size;
    return reportError(found.isFolder() ? kNotAFile : kOk);
}

int NTFS_DIR_ENTRY::setLogicalSize(std::uint64_t size) {
    std::shared_ptr<NTFS_FILE_CHANNEL> channel;
    if (const int code = open(kRead | kWrite, channel)) return code;
    return reportError(channel->setEof(size), true);
}

int NTFS_DIR_ENTRY::getRsrcLogicalSize(std::uint64_t& size) {
    if (isDirectory()) return reportError(kNotAFile);
    const auto fork = readStream(place(), kResourceStream);
    size = fork ? fork->size() : 0;
    return outcome(fork.has_value(), u"getRsrcLogicalSize");
}

int NTFS_DIR_ENTRY::open(unsigned mode, std::shared_ptr<NTFS_FILE_CHANNEL>& channel) {
    if (mode & ~kAllModes) return reportError(kParameterError);
    if (!(mode & (kAnyRead | kAnyWrite))) return reportError(kAccessDenied);
    const auto opened = std::make_shared<NTFS_FILE_CHANNEL>(*this, mode);
    if (opened->lastError() == kOk) channel = opened;
    return reportError(opened->lastError(), true);
}

int NTFS_DIR_ENTRY::createDirectory() {
    const bool isMade = CreateDirectory(place());
    exists_ |= isMade;
    return outcome(isMade, u"createDirectory");
}

int NTFS_DIR_ENTRY::createFile() {
    const bool isMade(File(place(), Access::write, Share::none, Disposition::createNew));
    exists_ |= isMade;
    return outcome(isMade, u"createFile");
}

int NTFS_DIR_ENTRY::remove() {
    exists_ = false;
    return outcome(isDirectory() ? RemoveDirectory(place()) : DeleteFile(place()), u"remove");
}

int NTFS_DIR_ENTRY::lookup(TextView name, NTFS_DIR_ENTRY& child) {
    if (name.empty()) return reportError(kFileNotFound);
    return reportError(HasDriveLetter(name) ? CreateServer()->lookup(name, child)
                                            : child.find(volume_, CombinePath(path_, name)),
                       true);
}

int NTFS_DIR_ENTRY::lookupNew(TextView name, NTFS_DIR_ENTRY& child) {
    if (!isDirectory()) return reportError(kNotAFolder);
    if (name.empty()) return reportError(kParameterError);
    const int code = lookup(name, child);
    return code == kFileNotFound ? kOk : reportError(code == kOk ? kNameExists : code);
}

int NTFS_DIR_ENTRY::createDirectory(TextView name, NTFS_DIR_ENTRY& child) {
    if (const int code = lookupNew(name, child)) return code;
    return reportError(child.createDirectory(), true);
}

int NTFS_DIR_ENTRY::createFile(TextView name, NTFS_DIR_ENTRY& child) {
    if (const int code = lookupNew(name, child)) return code;
    return reportError(child.createFile(), true);
}

int NTFS_DIR_ENTRY::moveEntry(TextView name, NTFS_DIR_ENTRY& destination, TextView newName) {
    if (!isDirectory()) return reportError(kNotAFolder);
    if (name.empty() || newName.empty() || !destination.volume_) {
        return reportError(kParameterError);
    }
    const Text target = CombinePath(destination.path_, newName);
    if (!MoveFile(CombinePath(path_, name), target)) return reportLastError(u"moveEntry");
    return reportError(destination.init(destination.volume_, target, true));
}

int NTFS_DIR_ENTRY::list(std::vector<FileEntry>& children) {
    if (!isDirectory()) return reportError(kNotAFolder);
    auto found = readFolder(path_);
    const bool isRead = found || GetLastError() == ERROR_FILE_NOT_FOUND;
    children = std::move(found).value_or(std::vector<FileEntry>());
    return outcome(isRead, u"getEntries");
}

int NTFS_DIR_ENTRY::getEntries(std::size_t start, std::size_t count,
                               std::vector<NTFS_DIR_ENTRY>& entries) {
    entries.clear();
    if (start == 0 || search_.empty()) {
        if (const int code = list(search_)) return code;
    }
    for (std::size_t at = start; at < search_.size() && entries.size() < count; ++at) {
        entries.emplace_back().init(volume_, CombinePath(path_, search_[at].name), true);
    }
    if (!keepsSearch_ || entries.size() < count) search_.clear();
    return reportError(kOk);
}

int NTFS_DIR_ENTRY::getNumberOfEntries(std::size_t& count) {
    std::vector<FileEntry> children;
    const int code = list(children);
    count = children.size();
    return code;
}

int NTFS_DIR_ENTRY::getNumberOfFiles(std::size_t& count) {
    std::vector<FileEntry> children;
    const int code = list(children);
    count = std::ranges::count(children, false, &FileEntry::isFolder);
    return code;
}

void NTFS_DIR_ENTRY::setKeepSearchOpen(bool keeps) {
    keepsSearch_ = keeps;
    if (!keeps) search_.clear();
}

int NTFS_DIR_ENTRY::getDate(FILETIME FileEntry::*which, Date& date) {
    FileEntry found;
    if (const int code = describe(found, u"getDate")) return code;
    date = SecondsSinceTimeBase(toUnixTime(found.*which));
    return kOk;
}

int NTFS_DIR_ENTRY::setBackupDate(Date date) {
    return outcome(SetFileTime(place(), fileTimeOf(date), {}), u"setBackupDate");
}

int NTFS_DIR_ENTRY::setModifiedDate(Date date) {
    return outcome(SetFileTime(place(), {}, fileTimeOf(date)), u"setModifiedDate");
}

int NTFS_DIR_ENTRY::getAttributes(unsigned& attributes) {
    const auto found = GetFileAttributes(place());
    attributes = 0;
    for (const auto& [ours, theirs] : kAttributes) {
        if (found.value_or(0) & theirs) attributes |= ours;
    }
    return outcome(found.has_value(), u"getAttributes");
}

int NTFS_DIR_ENTRY::setAttributes(unsigned attributes) {
    if (attributes & ~(kHidden | kSystem | kLocked)) return notImplemented(u"setAttributes");
    const DWORD wanted = attributes & kLocked ? FILE_ATTRIBUTE_READONLY : FILE_ATTRIBUTE_NORMAL;
    return outcome(SetFileAttributes(place(), wanted), u"setAttributes");
}

int NTFS_DIR_ENTRY::GetAccess(unsigned& permissions) {
    unsigned attributes = 0;
    const int code = getAttributes(attributes);
    permissions = kMayRead | kMayExecute;
    if (!(attributes & kLocked)) permissions |= kMayWrite;
    return code;
}

int NTFS_DIR_ENTRY::getPermissions(bool& read, bool& write, bool& execute) {
    unsigned permissions = 0;
    const int code = GetAccess(permissions);
    read = permissions & kMayRead;
    write = permissions & kMayWrite;
    execute = permissions & kMayExecute;
    return code;
}

int NTFS_DIR_ENTRY::getFinderInfo(FinderInfo& finder) {
    finder = {};
    auto stream = readStream(place(), kFinderStream);
    if (!stream) return reportLastError(u"getFinderInfo");
    stream->resize(3 * kFinderBlock);
    std::copy_n(stream->begin() + kFinderBlock, kFinderBlock, finder.info.begin());
    std::copy_n(stream->begin() + 2 * kFinderBlock, kFinderBlock, finder.extended.begin());
    return reportError(kOk);
}

int NTFS_DIR_ENTRY::setFinderInfo(const FinderInfo& finder) {
    std::array<std::byte, 3 * kFinderBlock> stream{};
    std::ranges::copy(std::as_bytes(std::span(kFinderHeader)), stream.begin());
    std::copy_n(finder.info.begin(), kFinderBlock, stream.begin() + kFinderBlock);
    std::ranges::copy(finder.extended, stream.begin() + 2 * kFinderBlock);
    // No stream reads the same as one full of zeros.
    const std::size_t size = finder == FinderInfo() ? 0 : stream.size();
    return outcome(writeStream(place(), kFinderStream, std::span(stream).first(size)),
                   u"setFinderInfo");
}

int NTFS_DIR_ENTRY::copyInfoFrom(NTFS_DIR_ENTRY& source) {
    FileEntry original;
    if (const int code = source.describe(original, u"copyInfoFrom")) return reportError(code, true);
    if (!SetFileTime(place(), {}, original.lastWrite)) return reportLastError(u"setDates");
    if (volumeHasFlag(kFinderInfo) && source.volumeHasFlag(kFinderInfo)) {
        FinderInfo finder;
        if (const int code = source.getFinderInfo(finder)) return reportError(code, true);
        if (const int code = setFinderInfo(finder)) return code;
    }
    return outcome(SetFileAttributes(place(), original.attributes), u"setAttributes");
}

int NTFS_DIR_ENTRY::createAliasFile(NTFS_DIR_ENTRY& target) {
    if (const int code = target.reloadInfo()) return reportError(code, true);
    const bool isMade = CreateSymbolicLink(place(), target.place());
    exists_ |= isMade;
    return outcome(isMade, u"createAliasFile");
}

Text NTFS_DIR_ENTRY::getAlias() {
    NTFS_DIR_ENTRY target;
    return resolveAlias(target) == kOk ? target.getPath() : Text();
}

int NTFS_DIR_ENTRY::resolveAlias(NTFS_DIR_ENTRY& target) {
    if (!isAlias()) return kFileNotFound;
    const auto end = finalPath(place());
    if (!end) return reportLastError(u"resolveAlias");
    return reportError(CreateServer()->lookup(*end, target), true);
}

}  // namespace tovan::launcher::mofs
