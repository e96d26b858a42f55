/*
 * Answers questions about files, folders and free space by way of the platform's functions, with
 * lookAt called ahead of each access to a given file.
 */
#include "plugins/framework/files.h"

#include "platform/shell/data_object.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/unfinished_copies.h"
#include "plugins/framework/looked_at.h"

namespace tovan::plugin {

bool FileExists(std::u16string_view path) {
    lookAt(path);
    return GetFileAttributes(path).has_value();
}

bool wakeFile(std::u16string_view path) {
    lookAt(path);
    std::byte first;
    File(path, Access::read, Share::readWrite, Disposition::openExisting).read({&first, 1});
    // The answer comes from the attributes; what the read returns is not used.
    return FileExists(path);
}

bool HasFreeDiskSpace(std::u16string_view folder, LONG neededKB, LONG* missingKB) {
    const auto space = spaceForNewFiles(folder);
    const std::int64_t free = space ? static_cast<std::int64_t>(space->available) : 0;
    if (free / 1024 >= neededKB) return true;
    // Widened before multiplying, since 3,000,000 KB are more bytes than 32 bits can count. With
    // nothing free, the division gives 3,000,000 again.
    if (missingKB) *missingKB = static_cast<LONG>((std::int64_t{neededKB} * 1024 - free) / 1024);
    return false;
}

std::u16string GetSpecialFolderPath(SpecialFolder folder) {
    return SHGetFolderPath(folder);
}

bool GetDroppedFiles(IDataObject& data, std::vector<std::u16string>& paths) {
    const auto dropped = filesIn(data);
    paths.insert(paths.end(), dropped.begin(), dropped.end());
    return !dropped.empty();
}

}  // namespace tovan::plugin
