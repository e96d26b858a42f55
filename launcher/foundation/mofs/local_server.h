#pragma once

#include <vector>

#include "launcher/foundation/mofs/dir_entry.h"

namespace tovan::launcher::mofs {

/// This machine. All such servers share one table of volumes.
class NT_LOCAL_SERVER : public BASE_SERVER {
  public:
    using Volumes = std::vector<std::shared_ptr<NTFS_VOLUME>>;

    NT_LOCAL_SERVER() : BASE_SERVER(ST_NT_LOCAL) {}

    // It has no name and no address, is always there, and asks nobody to log in.
    Text getServerName() const { return {}; }
    int getAddr() const { return 0; }
    bool isOffLine() const { return false; }
    int login() { return kOk; }
    int logout() { return kOk; }

    Volumes getVolumes(bool rescan = false);
    std::size_t getNumberOfVolumes(bool rescan = false) { return getVolumes(rescan).size(); }
    /// A letter that is still there keeps its volume.
    void rescanVolumes();
    /// Its place in the table, where it stays until its letter is found missing.
    std::size_t addVolume(const std::shared_ptr<NTFS_VOLUME>& volume);
    int setVolume(std::size_t index, std::shared_ptr<NTFS_VOLUME> volume);
    void freeVolumeTable();
    int findVolumeForPath(std::shared_ptr<NTFS_VOLUME>& volume, TextView path,
                          bool rescanFirst = false, bool caseSensitive = false);
    int getSystemVolume(std::shared_ptr<NTFS_VOLUME>& volume);

    /// With kFileNotFound the entry names the path all the same.
    int lookup(TextView path, NTFS_DIR_ENTRY& entry);
    int setWorkingDir(TextView path);
};

}  // namespace tovan::launcher::mofs
