#pragma once

#include "plugins/archive/backup/backup_record.h"

/// Where a backup goes. All that is no optical drive is a folder, also what is not there at
/// present.
namespace tovan::ferrow {

/// The host's path, wherever links lead; empty for what has no place on the host.
std::string resolvedPath(std::u16string_view path);
/// By whole names, and wherever links lead.
bool DestinationInsideSource(const BackupRecord& record);
/// Whether what is copied into that folder of the destination would land in the source, as the
/// folder "Music" of a backup of "~/Music" to "~" does.
bool landsInSource(const BackupRecord& record, std::u16string_view folder);
bool isMachineRoot(std::u16string_view path);
bool isFolder(std::u16string_view path);
/// Their disks are awake after that.
bool areFoldersThere(const BackupRecord& record);

/// The top folder of the drive on which a path lies, if that drive can be unplugged; else empty.
std::u16string removableRoot(std::u16string_view path);
/// Puts "Launch.exe" and "autorun.inf" there, unless somebody else's are there. They are no part of
/// the backup, so failures go untold.
void WriteDiscLaunchFiles(const plugin::PluginHost& host, std::u16string_view root);

}  // namespace tovan::ferrow
