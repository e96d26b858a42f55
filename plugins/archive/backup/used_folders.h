#pragma once

#include "plugins/archive/backup/backup_record.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// What the folders of earlier backups were: on which disk each lay, and whose copies a destination
/// holds. It is kept in the user's settings.
class UsedFolders {
  public:
    explicit UsedFolders(const plugin::TaskHost& host) : host_(host) {}

    /// Whether a folder is there, and not merely the mount point of a disk that is unplugged.
    bool isConnected(std::u16string_view folder) const;
    /// For a backup that the user starts or saves: asks about what is not as it used to be, and
    /// remembers the answers. False when they would rather choose another destination.
    bool confirm(const BackupRecord& record) const;
    /// Remembers the disk of a folder that is connected.
    void noteDisk(std::u16string_view folder) const;

    /// The path of a recorder that is unplugged passes for a folder, and may go to another disk.
    /// `backup` is a schedule's id or kManualRun.
    void noteRecorder(LONG backup, std::u16string_view destination) const;
    bool lacksRecorder(LONG backup, std::u16string_view destination) const;

  private:
    bool hasLeftItsDisk(std::u16string_view folder) const;
    void confirmDisk(std::u16string_view folder) const;
    bool confirmSharing(const BackupRecord& record) const;

    const plugin::TaskHost& host_;
};

}  // namespace tovan::ferrow
