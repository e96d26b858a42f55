#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"
#include "platform/shell/special_folders.h"

namespace tovan {
struct IDataObject;
}

/// Small things that all plug-ins need.
namespace tovan::plugin {

// Disc time

inline constexpr LONG kBlocksPerSecond = 75;

constexpr LONG BlocksToSeconds(LONG blocks) {
    return blocks / kBlocksPerSecond;
}
constexpr LONG SecondsToBlocks(LONG seconds) {
    return static_cast<LONG>(std::int64_t{seconds} * kBlocksPerSecond);
}
/// "1:15", "60:00".
std::u16string FormatMinutesSeconds(LONG seconds);

// Texts

/// Those that are empty are left out.
std::u16string joined(const std::vector<std::u16string>& texts, std::u16string_view between);

// Languages

/// Chinese, Japanese, Korean or Thai.
bool IsFarEastUserLanguage();
/// Whether the text has a letter of those languages, which single-byte CD-Text cannot hold.
bool HasDBCSLeadByte(std::u16string_view text);

// Files

/// Also true for a folder.
bool FileExists(std::u16string_view path);
/// A folder that cannot be asked has no room. `missingKB` is written only when there is too little.
bool HasFreeDiskSpace(std::u16string_view folder, LONG neededKB, LONG* missingKB = nullptr);
/// Empty when the user has no such folder.
std::u16string GetSpecialFolderPath(SpecialFolder folder);
/// Appends the paths that a drop or the clipboard carries; false when there are none.
bool GetDroppedFiles(IDataObject& data, std::vector<std::u16string>& paths);

// Paths; platform/base/path_text.h has the rules

std::u16string RemoveFileExtension(std::u16string_view path);
/// Without its dot.
std::u16string GetFileExtension(std::u16string_view path);
std::u16string GetFileNameFromPath(std::u16string_view path);
std::u16string GetParentFolder(std::u16string_view path);
std::u16string CombinePath(std::u16string_view folder, std::u16string_view name);
void AddBackslash(std::u16string& path);
/// Without any of : / \ * ? " < > | and without control characters.
std::u16string RemoveInvalidFileNameChars(std::u16string_view name);

// Now, by the local clock

/// "070315_1432".
std::u16string GetTimeStamp();
std::u16string GetShortDateString();
/// "<prefix>_031507_143205.zembo".
std::u16string MakeProjectFileName(std::u16string_view prefix);

}  // namespace tovan::plugin
