/*
 * Takes a snapshot of the mount table and translates between paths and places on removable disks.
 * The constructor fills the list of mounts, and the const methods then search that list, so a disk
 * that is plugged in later needs a new object. Questions about links go through follow(), which
 * walks a path name by name and stops before it would have to read a disk that may sleep. What it
 * returns is then matched to a mount by above().
 */
#include "platform/system/disk_places.h"

#include <algorithm>
#include <filesystem>

#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// What is left of a path below a folder: "" or "/Photos".
std::string_view below(std::string_view folder, std::string_view path) {
    // The root is the one folder that ends in a slash. Cutting its length from "/Photos" would
    // leave "Photos", while cutting "/srv" from "/srv/Photos" leaves the slash in place.
    return folder == "/" ? (path == "/" ? "" : path) : path.substr(folder.size());
}

// The reverse of below(), with the same exception: the root and "/Photos" give "/Photos", not
// "//Photos".
std::string putBelow(std::string_view folder, std::string_view rest) {
    if (rest.empty()) return std::string(folder);
    return (folder == "/" ? "" : std::string(folder)).append(rest);
}

}  // namespace

MountedDisks::MountedDisks() {
    // The system's own disk, and that of the settings, are there whenever anybody asks.
    const std::string home = userDataFolder();
    for (MountedFileSystem& mount : currentMounts()) {
        // This has to be worked out before `mount` is moved into the list, as does the removal of
        // an older mount in the same folder.
        const bool isAwake = mount.folder == "/" || mount.type == "tmpfs" ||
                             mount.type == "devtmpfs" || isWithin(home, mount.folder);
        // Of several in one place the last is seen.
        std::erase_if(mounts_, [&](const Mount& other) { return other.folder == mount.folder; });
        mounts_.push_back({std::move(mount), isAwake});
    }
}

const MountedDisks::Mount* MountedDisks::above(std::string_view path) const {
    const Mount* deepest = nullptr;
    // The longest folder wins, since a disk may be mounted within another: with "/srv" and
    // "/srv/nas", the path "/srv/nas/a" belongs to the second.
    for (const Mount& mount : mounts_) {
        const bool isDeeper = !deepest || mount.folder.size() > deepest->folder.size();
        if (isDeeper && isWithin(path, mount.folder)) deepest = &mount;
    }
    return deepest;
}

// Swaps the folder of the mount for the part of the disk that it shows. If "/data" shows "/old",
// then "/data/x" becomes "/old/x".
DiskPlace MountedDisks::placeOn(const Mount& mount, std::string_view path) const {
    std::string disk = knownIdOfRemovableDisk(mount.disk, tables_.sysfs, tables_.ids);
    if (disk.empty()) return {};
    return {std::move(disk), putBelow(mount.shown, below(mount.folder, path))};
}

DiskPlace MountedDisks::placeOf(std::string_view path) const {
    const Mount* const mount = above(path);
    return mount ? placeOn(*mount, path) : DiskPlace();
}

std::string MountedDisks::pathOf(const DiskPlace& place) const {
    if (place.disk.empty()) return {};
    // A disk may be mounted in several places, and the first in the list that shows the wanted
    // part gives the path. The ID is looked up last, for mounts that could show it at all.
    for (const Mount& mount : mounts_) {
        if (isWithin(place.path, mount.shown) &&
            knownIdOfRemovableDisk(mount.disk, tables_.sysfs, tables_.ids) == place.disk)
            return putBelow(mount.folder, below(mount.shown, place.path));
    }
    return {};
}

// Resolves links by hand, because the system's own calls would read each disk on the way. `names`
// is a stack of what is still to walk, with the next name at its back. If "/a/b" is a link to
// "../c", `place` goes back to "/a", then to "/", and ends at "/c".
MountedDisks::Way MountedDisks::follow(const std::string& path, const Mount* answering) const {
    constexpr int kMostLinks = 40;
    fs::path place = "/";
    std::vector<fs::path> names;
    const auto goOn = [&](const fs::path& way) {
        // An absolute target starts again at the root, a relative one goes on from `place`. The
        // names are pushed in reverse, so that the first is popped first.
        if (way.is_absolute()) place = "/";
        const std::vector<fs::path> next(way.begin(), way.end());
        names.insert(names.end(), next.rbegin(), next.rend());
    };
    goOn(path);
    // Mount points are known without links, so all that leads there exists.
    const auto leadsToMount = [&] {
        return std::ranges::any_of(
            mounts_, [&](const Mount& mount) { return isWithin(mount.folder, place.native()); });
    };
    for (int links = 0; !names.empty();) {
        const fs::path name = std::move(names.back());
        names.pop_back();
        if (name.empty() || name == "." || name == "/") continue;
        place = name == ".." ? place.parent_path() : place / name;
        // The test for mount points comes before the one for sleep. Otherwise the way to
        // "/srv/nas" would end on a sleeping "/srv", and the disk mounted within it would not be
        // found.
        const Mount* const mount = above(place.native());
        // Also on a disk that may sleep, another one may be mounted.
        if (leadsToMount()) continue;
        // What follows on such a disk is unknown, so the walk ends at its first name there and
        // counts as successful. "/srv/stick/a.mp3" ends at "/srv/stick", which is enough to find
        // the mount.
        if (mount && !mount->isAwake && mount != answering) break;
        std::error_code failed;
        const fs::file_status found = fs::symlink_status(place, failed);
        // The limit also ends links that lead in a circle: past it, the next name that is looked
        // up counts as leading nowhere.
        if (!fs::exists(found) || links > kMostLinks) return {place};
        if (!fs::is_symlink(found)) continue;
        ++links;
        const fs::path target = fs::read_symlink(place, failed);
        // A relative target counts from the folder that holds the link, so the link's own name is
        // dropped first.
        place = place.parent_path();
        goOn(target);
    }
    return {place, true};
}

MountedDisks::Held MountedDisks::holderOf(const std::string& path) const {
    const Way way = follow(path);
    if (!way.isThere) return {};
    if (const Mount* const mount = above(way.end); mount && !mount->isAwake) {
        return {isPlaceOfDisks(mount->folder) ? Holder::anyDisk : Holder::owner,
                placeOn(*mount, way.end).disk};
    }
    // No disk that may sleep is mounted here, so an existing folder in a place of disks is one
    // left empty.
    return {isPlaceOfDisks(way.end) ? Holder::nobody : Holder::owner};
}

std::string MountedDisks::diskOf(const std::string& path) const {
    const Mount* const mount = above(follow(path).end);
    return mount ? mount->folder : "/";
}

std::string MountedDisks::otherDiskBehind(const std::string& link) const {
    // `own` is passed on as the disk that may be read although it is not marked as awake. The
    // pointers can be compared because both point into `mounts_`.
    const Mount* const own = above(link);
    const Mount* const mount = above(follow(link, own).end);
    return mount == own ? "" : mount ? mount->folder : "/";
}

bool MountedDisks::isMountPoint(std::string_view path) const {
    return std::ranges::find(mounts_, path, &Mount::folder) != mounts_.end();
}

bool MountedDisks::isAwake(std::string_view mountPoint) const {
    const Mount* const mount = above(mountPoint);
    return !mount || mount->isAwake;
}

DiskPlace diskPlaceOf(const std::string& path) {
    // What it tells itself is known from then on.
    (void)idOfRemovableDiskOf(mountPointAbove(path));
    return MountedDisks().placeOf(path);
}

std::u16string toText(const DiskPlace& place) {
    return fromUtf8(place.disk) + lastingName(place.path);
}

DiskPlace diskPlaceIn(std::u16string_view text) {
    // In "0FA1-22D0/Photos/" the slash is at 9, so the disk is the first nine characters. Text
    // without a slash is all disk, and its path becomes "/".
    const std::size_t end = std::min(text.find(u'/'), text.size());
    std::string path;
    for (const std::u16string_view name : split(text.substr(end), u"/"))
        path += '/' + toHostName(name);
    return {toUtf8(text.substr(0, end)), path.empty() ? "/" : path};
}

std::u16string lastingName(std::string_view hostPath) {
    std::u16string name;
    for (const auto& part : fs::path(hostPath).relative_path())
        name += u'/' + fromHostName(part.native());
    return name + u'/';
}

}  // namespace tovan
