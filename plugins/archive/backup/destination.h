#pragma once

#include "platform/system/chosen_folders.h"
#include "plugins/archive/backup/backup_end.h"
#include "plugins/archive/backup/backup_record.h"
#include "plugins/archive/recorder/copy_owners.h"
#include "plugins/framework/plugin_host.h"

/// Where a backup comes from and goes to. All that is no optical drive is a folder, also what is
/// not there at present.
namespace tovan::ferrow {

/// What the disk tells of a folder. It may sleep, so only background work makes one; everybody else
/// decides by what it holds.
struct FolderFacts {
    /// `path` is where it is today, and `former` are its places so far.
    static FolderFacts of(std::u16string_view path, const DiskPlaces& former);
    /// What its path tells without the disk.
    static FolderFacts unseen(std::u16string_view path);

    /// On any disk but the former ones it is another folder, whose disk is unplugged.
    void expectOn(const DiskPlaces& former);
    /// The one to which its user has agreed is as good as its own.
    void accept(const std::optional<DiskPlace>& agreed);
    /// Its disk is unplugged, and another is in the place.
    bool isDiskReplaced() const {
        return state == FolderState::disconnected &&
               (isOnNewDisk || (!isThere && !realPath.empty() && !removableRoot.empty()));
    }
    /// There is such a folder, though not the one that was chosen. Its user may do without that.
    bool isStandIn() const { return isThere && state == FolderState::disconnected && !awaitsMount; }

    /// Another disk is in the place, without such a folder.
    bool isToBeMade() const { return isOnNewDisk && !isThere; }

    /// There is such a folder, and not just the empty place at which the system mounts it.
    bool isSeen() const { return isThere && (state == FolderState::there || !awaitsMount); }
    /// It can be unplugged, and nothing tells it from another in its place.
    bool isOnUnknownDisk() const { return isThere && !removableRoot.empty() && place.disk.empty(); }

    /// Also where its disk is unplugged and has left an empty folder.
    bool isThere = false;
    FolderState state = FolderState::gone;
    /// The system is to have a disk mounted there, and has none.
    bool awaitsMount = false;
    /// The host's path, wherever links lead; empty for what has no place on the host.
    std::string realPath;
    /// The top folder of its disk, if that can be unplugged; else empty.
    std::u16string removableRoot;
    /// On a disk that can be unplugged.
    DiskPlace place;
    bool isOnNewDisk = false;
    /// Its path, if its user has just agreed to do without its own disk; else empty.
    std::u16string agreedAt{};
};

/// Both ends of a backup.
struct BackupFolders {
    /// `today` has the folders where they are now.
    static BackupFolders of(const BackupRecord& today, const BackupEnds& former);
    static BackupFolders unseen(const BackupRecord& today);

    void expectOn(const BackupEnds& former);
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
    static CopyTarget of(const BackupRecord& today, const BackupEnds& former,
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
