#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"
#include "platform/shell/special_folders.h"

namespace tovan {
struct IDataObject;
}

namespace tovan::plugin {

/// Also true for a folder.
bool FileExists(std::u16string_view path);
/// The same, after reading its first byte, so that whoever works with it next need not wait for its
/// disk.
bool wakeFile(std::u16string_view path);
/// A folder that cannot be asked has no room. `missingKB` is written only when there is too little.
bool HasFreeDiskSpace(std::u16string_view folder, LONG neededKB, LONG* missingKB = nullptr);
/// Empty when the user has no such folder.
std::u16string GetSpecialFolderPath(SpecialFolder folder);
/// Appends the paths that a drop or the clipboard carries; false when there are none.
bool GetDroppedFiles(IDataObject& data, std::vector<std::u16string>& paths);

}  // namespace tovan::plugin
