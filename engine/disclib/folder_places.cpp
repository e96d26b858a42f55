/*
 * Finds out whether what lies at the host path of a followed folder is still that folder, a copy
 * of it or something else. lookAt() asks for the path, the state of the folder, its disk and its
 * identity in turn, and goes to the known files when these settle nothing. It remembers the last
 * folder that passed the full check, so asking from the top down saves work for those below it.
 * findRenamed() searches beside the old path for a folder that is no longer there.
 */
#include "engine/disclib/folder_places.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "engine/disclib/path_notes.h"
#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/disk_places.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

std::string folderOf(const std::string& path) {
    return std::filesystem::path(path).parent_path();
}

/// Whether a file is still there as the list knows it.
bool isAsKnown(const FileList::KnownFile& file) {
    const TreeEntry now = lookAtEntry(findHostPath(file.entry.source));
    const bool isFile = now.kind == TreeEntry::Kind::file || now.kind == TreeEntry::Kind::link;
    return isFile && !FileList::changeOf(file, now);
}

}  // namespace

FolderPlaces::FolderPlaces(const FileList::Originals& known) : known_(known) {
    for (const FollowedFolder& each : known.folders) followed_.emplace(each.path, each.source);
}

FolderPlaces::Finding FolderPlaces::lookAt(const FollowedFolder& folder) {
    struct stat status {};
    const bool isThere = stat(folder.source.c_str(), &status) == 0;
    // Other errors, such as a refused permission, do not show that the folder is gone, so it
    // counts as busy and not as missing.
    if (!isThere && errno != ENOENT && errno != ENOTDIR) return {FET_BusyFile};
    const bool isBelowLast = isThere && status.st_dev == disk_ && isWithin(folder.source, top_);
    // The device has to match as well, so that a disk mounted below the last folder gets the full
    // check.
    if (isBelowLast && isInFollowed(folder)) return {};
    const FolderState state = stateOfFolder(fromHostPath(folder.source));
    if (state == FolderState::gone) return {FET_MissingFile};
    if (state != FolderState::there || !isThere) return {FET_DiskNotConnected};
    OtherFolder there{.disk = idOfRemovableDisk(status.st_dev),
                      .identity = lookAtEntry(folder.source, TopLink::followed).identity};
    there.isOnOtherDisk = there.disk != folder.disk;
    if (there.isOnOtherDisk) return {FET_DiskNotConnected, there};
    if (!isInFollowed(folder) && !isSame(folder, there.identity)) return {FET_MissingFile, there};
    top_ = folder.source;
    disk_ = status.st_dev;
    // Another identity without trouble means that isSame() or the parent vouched for the folder.
    // The caller gets the new identity to note it.
    return there.identity == folder.identity ? Finding() : Finding{{}, there};
}

FolderPlaces::Paths FolderPlaces::replaced() {
    Paths folders;
    for (const FollowedFolder& each : known_.folders) {
        if (isInAny(folders, each.source)) continue;
        if (const auto [trouble, other] = lookAt(each); trouble && other)
            folders.insert(each.source);
    }
    return folders;
}

bool FolderPlaces::isInFollowed(const FollowedFolder& folder) const {
    // Both parents have to belong to one followed folder. A folder that lies in it on the host but
    // elsewhere on the disc is checked on its own.
    return followed_.contains({parentFolder(folder.path), folderOf(folder.source)});
}

bool FolderPlaces::isSame(const FollowedFolder& folder, std::uint64_t identity) const {
    const bool isKnown = identity != 0 && folder.identity != 0;
    if (isKnown ? identity == folder.identity : folder.isAgreed) return true;
    const std::u16string within = joinPath(fromHostPath(folder.source), u"");
    std::vector<const FileList::KnownFile*> files;
    for (const auto* const all : {&known_.files, &known_.onDiscToo})
        for (const FileList::KnownFile& each : *all)
            if (each.entry.source.starts_with(within)) files.push_back(&each);
    const auto isThere = [](const FileList::KnownFile* file) { return isAsKnown(*file); };
    // Say two of three known files are as they were. Without identities to compare, that is
    // enough; against a different identity it is not, as then all three have to be there. With no
    // known files, the first case agrees and the second refuses.
    if (!isKnown) return files.empty() || std::ranges::any_of(files, isThere);
    return !files.empty() && std::ranges::all_of(files, isThere);
}

std::optional<TreeEntry> FolderPlaces::findRenamed(const FollowedFolder& folder) const {
    if (folder.identity == 0 || isInFollowed(folder)) return std::nullopt;
    // Another disk may be asleep, and cannot be that folder.
    const MountedDisks disks;
    std::error_code failed;
    std::filesystem::directory_iterator each(folderOf(folder.source), failed);
    for (; !failed && each != std::filesystem::directory_iterator(); each.increment(failed)) {
        // An error of its own, so that one entry that cannot be examined is passed over and does
        // not end the search.
        std::error_code unknown;
        const bool isFolder = !disks.isMountPoint(each->path().native()) &&
                              !each->is_symlink(unknown) && each->is_directory(unknown);
        if (!isFolder) continue;
        TreeEntry entry = lookAtEntry(each->path());
        if (entry.identity != folder.identity) continue;
        // Its user has added it again under the new name.
        const bool isFollowed = std::ranges::any_of(known_.folders, [&](const auto& other) {
            return other.source == entry.path && other.identity == entry.identity;
        });
        return isFollowed ? std::nullopt : std::optional(entry);
    }
    return std::nullopt;
}

}  // namespace tovan::engine
