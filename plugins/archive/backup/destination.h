#pragma once

#include <functional>
#include <map>

#include "platform/system/chosen_folders.h"
#include "platform/system/mounts.h"
#include "plugins/archive/backup/backup_record.h"
#include "plugins/archive/recorder/copy_owners.h"
#include "plugins/framework/plugin_host.h"

/// Where a backup comes from and goes to. All that is no optical drive is a folder, also what is
/// not there at present.
namespace tovan::ferrow {

/// The disks on which a folder was for a backup, as idOfRemovableDisk() knows them, each with its
/// place there, as FolderFacts have it. Empty where nobody knows.
using FormerDisks = std::map<std::string, std::u16string>;

/// What the disk tells of a folder. It may sleep, so only background work makes one; everybody else
/// decides by what it holds.
struct FolderFacts {
    static FolderFacts of(std::u16string_view path, const FormerDisks& former);
    /// What its path tells without the disk.
    static FolderFacts unseen(std::u16string_view path);

    /// On any disk but the former ones it is another folder, whose disk is unplugged.
    void expectOn(const FormerDisks& former);
    /// Its disk is unplugged, and another is in the place.
    bool isDiskReplaced() const {
        return state == FolderState::disconnected &&
               (isOnNewDisk || (!isThere && !realPath.empty() && !removableRoot.empty()));
    }
    /// There is such a folder, though not the one that was chosen. Its user may do without that.
    bool isStandIn() const { return isThere && state == FolderState::disconnected && !awaitsMount; }

    /// Another disk is in the place, without such a folder.
    bool isToBeMade() const { return isOnNewDisk && !isThere; }

    /// Also where its disk is unplugged and has left an empty folder.
    bool isThere = false;
    FolderState state = FolderState::gone;
    /// The system is to have a disk mounted there, and has none.
    bool awaitsMount = false;
    /// The host's path, wherever links lead; empty for what has no place on the host.
    std::string realPath;
    /// The top folder of its disk, if that can be unplugged; else empty.
    std::u16string removableRoot;
    /// As among the former ones.
    std::string disk;
    /// "/Backups/Photos/"
    std::u16string placeOnDisk;
    bool isOnNewDisk = false;
};

/// Those of both ends of a backup.
struct BackupDisks {
    FormerDisks source;
    FormerDisks destination;
};

/// Where a destination is today: the desktop mounts a disk under another name when one of its name
/// is there already. It keeps its path as long as anything is there, or when none of its disks is
/// connected elsewhere. Only the system's disk is asked. A source is never followed: its path says
/// whose copies are whose.
std::u16string folderToday(
    const std::u16string& path, const FormerDisks& former,
    const std::function<std::string(const std::string& disk)>& mountedAt = [](const auto& disk) {
        return folderOfRemovableDisk(disk);
    });

/// Both ends of a backup.
struct BackupFolders {
    static BackupFolders of(const BackupRecord& record, const BackupDisks& former);
    static BackupFolders unseen(const BackupRecord& record);

    void expectOn(const BackupDisks& former);
    bool isDestinationInSource() const;
    /// Why no backup can ever go there, as the number of a text; 0 for nothing.
    int objection() const;

    FolderFacts source;
    FolderFacts destination;
    /// The source is on the very disc that is going to be recorded.
    bool isOwnDisc = false;
};

/// What a copy to a folder finds there.
struct CopyTarget {
    /// `folders` are those at the top of the backup, and `others` the sources of other backups that
    /// are there.
    static CopyTarget of(const BackupRecord& record, const BackupDisks& former,
                         const std::vector<std::u16string>& folders,
                         const std::vector<std::u16string>& others);

    BackupFolders ends;
    bool takesFiles = false;
    /// Where the copy would land in the source, as the folder "Music" of a backup of "~/Music" to
    /// "~" does; empty for nowhere.
    std::u16string folderInSource;
    std::shared_ptr<const CopyOwners> owners;
};

/// Asks no other disk than that of the known folder.
bool isSameFolder(std::u16string_view path, const FolderFacts& known);

/// Whether two paths lie on the same disk, as far as that can be told without asking it.
bool isOnDiskOf(std::u16string_view path, std::u16string_view other);

/// The same under whatever letter the disk appears.
std::u16string lastingName(std::string_view hostPath);

/// What removable disks get, so that the launcher starts from them: "Launch.exe" and "autorun.inf".
class DiscLaunchFiles {
  public:
    explicit DiscLaunchFiles(const plugin::PluginHost& host);
    /// Unless somebody else's are there. They are no part of the backup, so failures go untold.
    void write(std::u16string_view root) const;

  private:
    std::u16string program_;
    std::string beginning_;
    std::string rest_;
};

}  // namespace tovan::ferrow
