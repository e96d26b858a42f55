#include "plugins/copy/common/folder_tree.h"

#include <algorithm>
#include <limits>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::caddeck {
namespace {

std::vector<FileEntry> entriesOf(std::u16string_view folder) {
    return readFolder(folder).value_or(std::vector<FileEntry>());
}

bool isRealFolder(const FileEntry& entry) {
    return entry.isFolder() && !(entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT);
}

std::uint64_t kilobytesBelow(std::u16string_view folder) {
    std::uint64_t sum = 0;
    for (const FileEntry& entry : entriesOf(folder)) {
        if (isRealFolder(entry)) sum += kilobytesBelow(joinPath(folder, entry.name));
        if (!entry.isFolder()) sum += entry.size / 1024;
    }
    return sum;
}

}  // namespace

void DeleteFolderTree(std::u16string_view folder) {
    if (parentFolder(folder).empty()) return;
    // This succeeds for an empty folder and for a link to one.
    if (RemoveDirectory(folder)) return;
    if (GetFileAttributes(folder).value_or(0) & FILE_ATTRIBUTE_REPARSE_POINT) return;
    for (const FileEntry& entry : entriesOf(folder)) {
        const std::u16string path = joinPath(folder, entry.name);
        entry.isFolder() ? DeleteFolderTree(path) : void(DeleteFile(path));
    }
    RemoveDirectory(folder);
}

LONG FolderSizeKB(std::u16string_view folder) {
    return static_cast<LONG>(
        std::min<std::uint64_t>(kilobytesBelow(folder), std::numeric_limits<LONG>::max()));
}

}  // namespace tovan::caddeck
