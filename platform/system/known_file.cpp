/*
 * Finds a chosen file again after its disk was mounted elsewhere or a folder above it was renamed.
 * at() records three things: the path, the place on a removable disk and the identity that the
 * disk gives. onItsDisk() follows the disk, and today() builds on it, trying the usual path, then
 * the hint, then renamed folders. text() and fromText() carry all three through the settings.
 */
#include "platform/system/known_file.h"

#include <fcntl.h>

#include <cstdlib>
#include <filesystem>
#include <set>
#include <vector>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/file_details.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// Between the parts of a text. No path can hold it.
constexpr char16_t kNextPart = u'<';

bool isThere(const fs::path& path) {
    std::error_code failed;
    return fs::exists(path, failed);
}

/// Looks beside the place that its folder had, on that disk alone. What has another name itself, or
/// another folder, its user has put there, so they decide.
std::string inRenamedFolder(const fs::path& file, const FileIdentity& itself) {
    fs::path missing = file.parent_path();
    if (isThere(missing)) return {};
    // Climbs to the highest folder that is missing. For "/m/a/b/mix" with "/m" there but not
    // "/m/a", this ends at "/m/a", the rest is "b/mix", and each folder "/m/x" is tried as
    // "/m/x/b/mix".
    while (missing.has_relative_path() && !isThere(missing.parent_path()))
        missing = missing.parent_path();
    const fs::path rest = file.lexically_relative(missing);
    const std::set<std::string> otherDisks = mountPoints();
    std::error_code failed;
    for (fs::directory_iterator folder(missing.parent_path(), failed), end;
         !failed && folder != end; folder.increment(failed)) {
        std::error_code unknown;
        const bool isFolder = fs::is_directory(folder->symlink_status(unknown));
        // The status is that of the entry itself, so links to folders are passed over, as are
        // folders where another disk is mounted.
        if (!isFolder || otherDisks.contains(folder->path().native())) continue;
        const std::string renamed = folder->path() / rest;
        // The caller has made sure that `itself` is not empty; else a missing file, whose identity
        // is empty, would match.
        if (identityOf(renamed, S_IFREG) == itself) return renamed;
    }
    return {};
}

}  // namespace

FileIdentity identityOf(const std::string& hostPath, mode_t kind) {
    constexpr std::uint64_t kNanoseconds = 1'000'000'000;
    constexpr unsigned kWanted = STATX_INO | STATX_BTIME | STATX_TYPE | STATX_NLINK;
    struct statx entry {};
    // A file system that keeps no time of birth leaves its bit out of the mask, even though the
    // call succeeds.
    const bool isKnown = statx(AT_FDCWD, hostPath.c_str(), 0, kWanted, &entry) == 0 &&
                         entry.stx_mask & STATX_BTIME && (entry.stx_mode & S_IFMT) == kind;
    // Only files are held to one link, since folders commonly have more through their subfolders.
    if (!isKnown || (kind == S_IFREG && entry.stx_nlink != 1)) return {};
    const auto born = static_cast<std::uint64_t>(entry.stx_btime.tv_sec) * kNanoseconds;
    return {entry.stx_ino, born + entry.stx_btime.tv_nsec};
}

KnownFile KnownFile::at(std::u16string_view path) {
    KnownFile known{.path = finalPath(path).value_or(std::u16string(path))};
    const std::string file = toHostPath(known.path);
    known.place = diskPlaceOf(file);
    known.itself = identityOf(file, S_IFREG);
    return known;
}

std::u16string KnownFile::onItsDisk() const {
    if (place.disk.empty()) return path;
    const MountedDisks now;
    if (now.placeOf(toHostPath(path)) == place) return path;
    const std::string shown = now.pathOf(place);
    return shown.empty() ? path : fromHostPath(shown);
}

bool KnownFile::isDiskAway() const {
    return !place.disk.empty() && MountedDisks().pathOf(place).empty();
}

std::u16string KnownFile::today(std::u16string_view found) const {
    const std::u16string usual = onItsDisk();
    const std::string file = toHostPath(usual);
    // Whatever lies at the usual path wins, even if it is another file. Without an identity there
    // is nothing to search by.
    if (!itself || isThere(file)) return usual;
    if (const KnownFile other = found.empty() ? KnownFile() : at(found); isSameAs(other))
        return other.path;
    const std::string renamed = inRenamedFolder(file, itself);
    return renamed.empty() ? usual : fromHostPath(renamed);
}

bool KnownFile::isSameAs(const KnownFile& other) const {
    const bool tellDisks = !place.disk.empty() && !other.place.disk.empty();
    // Comes before the identities, because two disks may use the same numbers.
    if (tellDisks && place.disk != other.place.disk) return false;
    if (itself && itself == other.itself) return true;
    // Reached when the identities differ or are empty, as after a save that replaced the file: the
    // same place still counts as the same file.
    return tellDisks ? place == other.place : path == other.path;
}

std::u16string KnownFile::text() const {
    return path + kNextPart + toText(place) + kNextPart +
           format(u"%u:%u", itself.number, itself.born);
}

KnownFile KnownFile::fromText(std::u16string_view text) {
    std::vector<std::u16string_view> parts = split(text, {&kNextPart, 1});
    // A path alone gives one part; the two added are empty and leave the place and the identity
    // empty.
    parts.resize(3);
    KnownFile known{.path = std::u16string(parts[0])};
    if (const DiskPlace place = diskPlaceIn(parts[1]); !place.disk.empty()) known.place = place;
    const std::string itself = toUtf8(parts[2]);
    char* end = nullptr;
    known.itself.number = std::strtoull(itself.c_str(), &end, 10);
    // For "1234:5678" the first number ends at the colon and the second starts behind it. Without
    // a colon the time of birth stays 0.
    if (*end == ':') known.itself.born = std::strtoull(end + 1, nullptr, 10);
    return known;
}

}  // namespace tovan
