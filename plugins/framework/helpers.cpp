#include "plugins/framework/helpers.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/locale.h"
#include "platform/base/path_text.h"
#include "platform/shell/data_object.h"
#include "platform/system/folders.h"
#include "platform/system/volumes.h"

namespace tovan::plugin {
namespace {

enum Language : WORD { kChinese = 0x04, kJapanese = 0x11, kKorean = 0x12, kThai = 0x1E };

/// Blocks of Unicode, first and last code unit.
constexpr std::pair<char16_t, char16_t> kFarEastLetters[] = {
    {0x0E00, 0x0E7F},  // Thai
    {0x1100, 0x11FF},  // Hangul Jamo
    {0x2E80, 0x9FFF},  // radicals, kana, Bopomofo, ideographs
    {0xAC00, 0xD7FF},  // Hangul syllables
    {0xD840, 0xD8BF},  // the high surrogates of the ideographs in planes 2 and 3
    {0xF900, 0xFAFF},  // compatibility ideographs
    {0xFF00, 0xFFEF},  // half-width and full-width forms
};

}  // namespace

std::u16string FormatMinutesSeconds(LONG seconds) {
    return format(u"%d:%02d", seconds / 60, seconds % 60);
}

std::u16string joined(const std::vector<std::u16string>& texts, std::u16string_view between) {
    std::u16string all;
    for (const std::u16string& text : texts) {
        if (text.empty()) continue;
        if (!all.empty()) all += between;
        all += text;
    }
    return all;
}

bool IsFarEastUserLanguage() {
    const WORD language = PRIMARYLANGID(GetUserDefaultLangID());
    return language == kChinese || language == kJapanese || language == kKorean ||
           language == kThai;
}

bool HasDBCSLeadByte(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t letter) {
        return std::ranges::any_of(kFarEastLetters, [&](const auto& block) {
            return letter >= block.first && letter <= block.second;
        });
    });
}

bool FileExists(std::u16string_view path) {
    return GetFileAttributes(path).has_value();
}

bool HasFreeDiskSpace(std::u16string_view folder, LONG neededKB, LONG* missingKB) {
    const auto space = GetDiskFreeSpaceEx(folder);
    const std::int64_t free = space ? static_cast<std::int64_t>(space->available) : 0;
    if (free / 1024 >= neededKB) return true;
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

std::u16string RemoveFileExtension(std::u16string_view path) {
    return withExtension(path, u"");
}

std::u16string GetFileExtension(std::u16string_view path) {
    return typeExtension(path).erase(0, 1);
}

std::u16string GetFileNameFromPath(std::u16string_view path) {
    return fileName(path);
}

std::u16string GetParentFolder(std::u16string_view path) {
    return parentFolder(path);
}

std::u16string CombinePath(std::u16string_view folder, std::u16string_view name) {
    return joinPath(folder, name);
}

void AddBackslash(std::u16string& path) {
    path = joinPath(path, u"");
}

std::u16string RemoveInvalidFileNameChars(std::u16string_view name) {
    return validFileName(name);
}

std::u16string GetTimeStamp() {
    const SYSTEMTIME now = GetLocalTime();
    return format(u"%02d%02d%02d_%02d%02d", now.year % 100, now.month, now.day, now.hour,
                  now.minute);
}

std::u16string GetShortDateString() {
    return GetDateFormat(GetLocalTime());
}

std::u16string MakeProjectFileName(std::u16string_view prefix) {
    const SYSTEMTIME now = GetLocalTime();
    return format(u"%s_%02d%02d%02d_%02d%02d%02d.zembo", prefix, now.month, now.day, now.year % 100,
                  now.hour, now.minute, now.second);
}

}  // namespace tovan::plugin
