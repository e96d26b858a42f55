#include "platform/system/file_stamp.h"

#include "platform/system/folders.h"

namespace tovan {

std::optional<FileStamp> stampOf(std::u16string_view path) {
    constexpr DWORD kNoFile = FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_DEVICE;
    // No name of a file has wildcards.
    const std::vector<FileEntry> found = FindFiles(path);
    if (found.size() != 1 || found[0].attributes & kNoFile) return std::nullopt;
    return FileStamp{found[0].size, found[0].lastWrite};
}

}  // namespace tovan
