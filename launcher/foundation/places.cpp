/*
 * Finds the launcher's folders, measures the room on disks and hands out temporary places.
 * GetTempLocation() first lets folderWithRoom() choose a folder, which puts each candidate through
 * HasFreeSpace() and IsFolderWritable(), and then makes the file or folder in it. Failure is an
 * empty text or false, and the reason stays in the last error, so a call added before such a
 * return could overwrite it.
 */
#include "launcher/foundation/places.h"

#include <random>

#include "launcher/foundation/paths.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/file_details.h"
#include "platform/system/folders.h"
#include "platform/system/temporary_files.h"
#include "platform/system/volumes.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {
namespace {

std::u16string folderWithRoom(std::uint64_t kilobytes) {
    const auto takesFile = [&](const std::u16string& folder) {
        // Room comes first: when it is lacking, the second check is not made and ERROR_DISK_FULL
        // remains the last error.
        return HasFreeSpace(folder, kilobytes) && IsFolderWritable(folder);
    };
    // Whoever tidies up the disk may have removed it.
    if (const std::u16string usual = GetTempPath(); takesFile(usual)) return usual;
    for (const Volume& volume : volumes()) {
        const std::u16string root = std::u16string(1, volume.letter) + u":\\";
        if (volume.type == DRIVE_FIXED && takesFile(root)) return root;
    }
    const std::u16string own = GetAppDataFolder();
    return takesFile(own) ? own : std::u16string();
}

std::u16string makeFolder(std::u16string_view parent, std::u16string_view prefix) {
    std::random_device random;
    while (true) {
        const std::u16string path = joinPath(parent, format(u"%s%X.tmp", prefix, random()));
        if (CreateDirectory(path)) return path;
        // Only a name that is taken is worth another random number; with any other error the loop
        // might never end.
        if (GetLastError() != ERROR_ALREADY_EXISTS) return {};
    }
}

}  // namespace

std::u16string GetProgramFolder() {
    return EnsureTrailingBackslash(GetSpecialFolderPath(CSIDL_SYSTEM));
}

std::u16string GetAppDataFolder() {
    std::u16string folder = GetSpecialFolderPath(CSIDL_APPDATA);
    if (folder.empty()) return GetProgramFolder();
    // CreateDirectory() makes just the last folder of a path, so the outer one has to come first.
    // Its result is not looked at, since it also fails for a folder that exists.
    for (const std::u16string_view name : {u"Zembo", u"Mavelin"}) {
        folder = joinPath(folder, name);
        CreateDirectory(folder);
    }
    return folder;
}

std::u16string GetSpecialFolderPath(SpecialFolder folder) {
    return SHGetFolderPath(folder);
}

bool FileExists(std::u16string_view pattern) {
    return !FindFiles(pattern).empty();
}

bool HasFreeSpace(std::u16string_view path, std::uint64_t kilobytes, std::uint64_t* shortfall) {
    // A folder may be a mount point, and then its parent lies on another disk.
    auto space = GetDiskFreeSpaceEx(path);
    if (!space) space = GetDiskFreeSpaceEx(GetParentFolder(path));
    // Without an answer from either query the room counts as 0, and then only a need of 0
    // kilobytes fits.
    const std::uint64_t available = space ? space->available / 1024 : 0;
    if (available >= kilobytes) return true;
    // When the disk did not answer, the error that the query left is not replaced.
    if (space) SetLastError(ERROR_DISK_FULL);
    if (shortfall) *shortfall = kilobytes - available;
    return false;
}

bool IsFolderWritable(std::u16string_view folder) {
    return canMakeFilesIn(folder);
}

std::u16string behindLinks(std::u16string_view path) {
    const std::u16string link(path);
    // The inner value_or() covers a path that finalPath() cannot follow, the outer one a question
    // that got no answer.
    return askAwakeDisk([link] { return finalPath(link).value_or(link); }).value_or(link);
}

KnownFile knownFileAt(std::u16string_view path) {
    const std::u16string file(path);
    return askAwakeDisk([file] { return KnownFile::at(file); }).value_or(KnownFile{.path = file});
}

std::u16string GetTempLocation(unsigned flags, std::u16string_view prefix,
                               std::uint64_t kilobytes) {
    const std::u16string folder = folderWithRoom(kilobytes);
    // TFT_TempFile is enough by itself, while TFT_TempDir without TFT_Unique yields the chosen
    // folder as it is.
    const bool unique = flags & TFT_TempFile || (flags & TFT_TempDir && flags & TFT_Unique);
    if (folder.empty() || !unique) return folder;
    if (flags & TFT_TempDir && !(flags & TFT_DontCreate)) return makeFolder(folder, prefix);

    const std::u16string file = GetTempFileName(folder, prefix);
    // GetTempFileName() makes the file to claim its name, so it is deleted when just the name is
    // wanted. A folder's name with TFT_DontCreate comes this way too.
    if (flags & TFT_DontCreate) DeleteFile(file);
    return file;
}

}  // namespace tovan::launcher
