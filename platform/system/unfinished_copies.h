#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/system/volumes.h"

/// Files are written under a hidden name that tells whose they are, so that the next writer
/// can clear away what a killed process has left. Paths are the host's.
namespace tovan {

/// How the paths of this process's unfinished files in the folder begin.
std::string unfinishedCopyIn(const std::string& folder);
/// A new one beside the file that it shall become, with the same extension.
std::string unfinishedCopyOf(const std::string& target);
bool isUnfinishedCopy(std::string_view name);
/// Removes this process's own. If its disk is away, that is made up for when it is back.
void discardUnfinishedCopy(const std::string& path);
/// Removes those of this computer that nobody is writing any more, but for any that are themselves
/// copies of what `sourceFolder` has.
void removeUnfinishedCopies(const std::string& folder, const std::string& sourceFolder = {});
/// What new files may take there. Unfinished ones do not count, since they go first.
std::optional<DiskSpace> spaceForNewFiles(std::u16string_view folder);

}  // namespace tovan
