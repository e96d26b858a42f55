/*
 * Judges by size and last write time whether one file can be a copy of another, and takes such a
 * stamp from a folder search, without opening the file.
 */
#include "platform/system/file_stamp.h"

#include <algorithm>

#include "platform/system/folders.h"

namespace tovan {

bool isStampOfCopy(const FileStamp& copy, const FileStamp& original) {
    constexpr FILETIME kMicrosecond = kFileTimeStepsPerSecond / 1'000'000;
    constexpr FILETIME kSteps[] = {1, kMicrosecond, kFileTimeStepsPerSecond / 100,
                                   kFileTimeStepsPerSecond, 2 * kFileTimeStepsPerSecond};
    const FILETIME time = copy.lastWrite;
    // An original time of 0 counts as unknown and matches nothing, not even another 0.
    return copy.bytes == original.bytes && original.lastWrite != 0 &&
           std::ranges::any_of(kSteps, [&](FILETIME step) {
               // Times are cut down, not rounded: 1.23 seconds past an even second become that
               // even second with the step of two seconds.
               const FILETIME kept = original.lastWrite - original.lastWrite % step;
               return std::ranges::any_of(kTimeMoves, [&](std::chrono::seconds moved) {
                   return time == kept + moved.count() * kFileTimeStepsPerSecond;
               });
           });
}

std::optional<FileStamp> stampOf(std::u16string_view path) {
    constexpr DWORD kNoFile = FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_DEVICE;
    // No name of a file has wildcards.
    const std::vector<FileEntry> found = FindFiles(path);
    if (found.size() != 1 || found[0].attributes & kNoFile) return std::nullopt;
    return FileStamp{found[0].size, found[0].lastWrite};
}

}  // namespace tovan
