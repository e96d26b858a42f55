#include "launcher/foundation/mofs/local_server.h"

#include <algorithm>
#include <mutex>

#include "launcher/foundation/mofs/file_systems.h"
#include "platform/system/file_details.h"
#include "platform/system/paths.h"

namespace tovan::launcher::mofs {
namespace {

/// Locked, because errors are put into words on every thread.
struct VolumeTable {
    std::recursive_mutex changing;
    NT_LOCAL_SERVER::Volumes volumes;
    bool wasScanned = false;
};

VolumeTable& table() {
    static VolumeTable value;
    return value;
}

}  // namespace

NT_LOCAL_SERVER::Volumes NT_LOCAL_SERVER::getVolumes(bool rescan) {
    const std::scoped_lock lock(table().changing);
    if (rescan || table().volumes.empty()) rescanVolumes();
    return table().volumes;
}

void NT_LOCAL_SERVER::rescanVolumes() {
    const std::scoped_lock lock(table().changing);
    // Floppy drives are slow to answer, and seldom asked for.
    const char16_t first = std::exchange(table().wasScanned, true) ? u'A' : u'C';
    const Volumes old = std::exchange(table().volumes, {});
    for (const tovan::Volume& drive : volumes()) {
        if (drive.letter < first) continue;
        const auto known = std::ranges::find(old, drive.letter, &NTFS_VOLUME::getVolRefNum);
        table().volumes.push_back(
            known != old.end() ? *known : GetFileSystem(VT_NTFS)->createVolume(drive.letter));
    }
}

std::size_t NT_LOCAL_SERVER::addVolume(const std::shared_ptr<NTFS_VOLUME>& volume) {
    const std::scoped_lock lock(table().changing);
    Volumes& all = table().volumes;
    const std::size_t index = std::ranges::find(all, volume) - all.begin();
    setVolume(index, volume);
    return index;
}

int NT_LOCAL_SERVER::setVolume(std::size_t index, std::shared_ptr<NTFS_VOLUME> volume) {
    const std::scoped_lock lock(table().changing);
    Volumes& all = table().volumes;
    if (!volume || index > all.size()) return reportError(kParameterError);
    (index < all.size() ? all[index] : all.emplace_back()) = std::move(volume);
    return reportError(kOk);
}

void NT_LOCAL_SERVER::freeVolumeTable() {
    const std::scoped_lock lock(table().changing);
    table().volumes.clear();
}

int NT_LOCAL_SERVER::findVolumeForPath(std::shared_ptr<NTFS_VOLUME>& volume, TextView path,
                                       bool rescanFirst, bool caseSensitive) {
    const Text name = caseSensitive ? Text(path.substr(0, path.find(u'\\'))) : GetVolumePart(path);
    const Volumes known = getVolumes(rescanFirst);
    const auto found = std::ranges::find(known, name, &NTFS_VOLUME::getVolumeName);
    if (found != known.end()) {
        volume = *found;
        return reportError(kOk);
    }
    return rescanFirst ? reportError(kVolumeNotFound)
                       : findVolumeForPath(volume, path, true, caseSensitive);
}

int NT_LOCAL_SERVER::getSystemVolume(std::shared_ptr<NTFS_VOLUME>& volume) {
    return findVolumeForPath(volume, fromHostPath("/"));
}

int NT_LOCAL_SERVER::lookup(TextView path, NTFS_DIR_ENTRY& entry) {
    if (IsUNCPath(path)) return kNetworkPath;
    if (!HasDriveLetter(path)) return kVolumeNotFound;
    if (ContainsDoubleBackslash(path)) return reportError(kParameterError);
    std::shared_ptr<NTFS_VOLUME> volume;
    if (const int code = findVolumeForPath(volume, path)) return code;
    return reportError(entry.find(volume, path), true);
}

int NT_LOCAL_SERVER::setWorkingDir(TextView path) {
    return outcome(SetCurrentDirectory(path), u"setWorkingDir");
}

}  // namespace tovan::launcher::mofs
