/*
 * Joins, cuts and shortens Windows paths as plain text; only the drive type is asked of the
 * system. CombinePath() rests on EnsureTrailingBackslash(), and CombinePathA() takes the joined
 * path and then removes its steps upwards. GetCdTrackNumber() puts the extension, the drive type
 * and the file name together. No state is kept between calls: GetNextToken() leaves its place with
 * the caller, who hands the same position in again.
 */
#include "launcher/foundation/paths.h"

#include <algorithm>

#include "platform/base/com_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/formats/playlist.h"

namespace tovan::launcher {
namespace {

/// From there to the end; nothing for a place that was not found.
std::u16string_view after(std::u16string_view text, std::size_t place) {
    // npos + 1 wraps to 0, so without this check a missing mark would give the whole text.
    return place == text.npos ? std::u16string_view() : text.substr(place + 1);
}

}  // namespace

std::u16string CombinePath(std::u16string_view folder, std::u16string_view name) {
    if (name.starts_with(u'\\')) name.remove_prefix(1);
    return EnsureTrailingBackslash(folder).append(name);
}

std::u16string CombinePathA(std::u16string_view folder, std::u16string_view name) {
    constexpr std::u16string_view kUp = u"\\..\\";
    std::u16string path = CombinePath(folder, name);
    // Each turn that goes on shortens the path, so the loop ends. A step at index 0 stays: nothing
    // stands before it, and up - 1 would wrap.
    for (std::size_t up; (up = path.find(kUp)) != path.npos && up != 0;) {
        // With no backslash further left, rfind() gives npos, and adding 1 wraps to 0, the start
        // of the path.
        const std::size_t start = path.rfind(u'\\', up - 1) + 1;
        const std::u16string left = path.substr(start, up - start);
        // This is a step upwards itself and cannot be cancelled: "..\..\x" needs both.
        if (left == u"..") break;
        if (left.ends_with(u':')) {
            // Nothing lies above a drive, so only "\.." goes: "C:\..\x" becomes "C:\x".
            path.erase(up, kUp.size() - 1);
        } else if (left.empty() || left == u".") {
            // Neither names a folder. Only this piece goes, and the step stays for the next turn
            // to cancel what stands before it.
            path.erase(start, left.size() + 1);
        } else {
            path.erase(start, left.size() + kUp.size());
        }
    }
    return path;
}

std::u16string EnsureTrailingBackslash(std::u16string_view path) {
    return joinPath(path, u"");
}

std::u16string RemoveTrailingBackslash(std::u16string_view path) {
    return std::u16string(path.substr(0, path.size() - path.ends_with(u'\\')));
}

std::u16string GetParentFolder(std::u16string_view path) {
    if (path == u"\\") return {};
    const std::u16string trimmed = RemoveTrailingBackslash(path);
    // Unlike parentFolder(), this goes on into a root: "\\server\" for "\\server\share".
    const std::size_t end = trimmed.rfind(u'\\');
    // No backslash is left in a bare name, nor in "C:\" once it is trimmed, so that root gives
    // "C:".
    return end == trimmed.npos ? trimmed : trimmed.substr(0, end + 1);
}

std::u16string GetPathRoot(std::u16string_view path) {
    if (!path.starts_with(u"\\\\")) {
        return std::u16string(path.find(u":\\") == 1 ? path.substr(0, 3) : u"");
    }
    const std::size_t server = path.find(u'\\', 2);
    // For "\\srv\share\x" the server ends at 5 and the share at 11; with nothing behind the share,
    // npos keeps the whole path.
    return std::u16string(server == path.npos ? u"" : path.substr(0, path.find(u'\\', server + 1)));
}

std::u16string GetFileNameFromPath(std::u16string_view path) {
    const std::size_t end = path.find_last_of(u"\\/");
    const bool isWhole = end == path.npos || end == 0 || end + 1 == path.size();
    return std::u16string(isWhole ? path : path.substr(end + 1));
}

std::u16string GetFileNamePart(std::u16string_view path, std::size_t longest) {
    const std::size_t end = path.rfind(u'\\');
    return std::u16string(end == path.npos ? path : path.substr(end + 1, longest));
}

std::u16string GetFileExtension(std::u16string_view path) {
    return path.ends_with(u'\\') ? u"" : extension(path).erase(0, 1);
}

std::u16string ChangeFileExtension(std::u16string_view path, std::u16string_view extension) {
    const std::size_t dot = path.rfind(u'.');
    // A leading dot that is the only one begins the name: ".profile" with "txt" gives
    // ".profile.txt".
    return std::u16string(dot == 0 ? path : path.substr(0, dot)).append(u".").append(extension);
}

std::u16string MakeValidFileName(std::u16string_view name) {
    return validFileName(name);
}

DriveType GetPathDriveType(std::u16string_view path) {
    return GetDriveType(path);
}

bool IsCdRomPath(std::u16string_view path) {
    return GetPathDriveType(path) == DRIVE_CDROM;
}

bool IsPlaylistFile(std::u16string_view path) {
    return isPlaylist(path);
}

int GetCdTrackNumber(std::u16string_view path) {
    constexpr std::u16string_view kTrackName = u"Track";
    if (equalIgnoringCase(GetFileExtension(path), u"cda") && IsCdRomPath(path)) {
        const std::u16string name = GetFileNameFromPath(path);
        // Two characters behind the first five are read, so "Track12.cda" gives 12. The min()
        // keeps the start inside a shorter name, where substr() would throw.
        return wcstol(name.substr(std::min(kTrackName.size(), name.size()), 2));
    }
    if (startsWithIgnoringCase(path, u"wmpcd:")) return wcstol(after(path, path.rfind(u'/')));
    return -1;
}

std::u16string StripFilePrefix(std::u16string_view text) {
    constexpr std::u16string_view kMark = u"file::";
    const std::size_t start = text.find(kMark);
    return std::u16string(start == text.npos ? text : text.substr(start + kMark.size()));
}

std::u16string StripCommandArguments(std::u16string_view commandLine) {
    const std::size_t dot = commandLine.rfind(u'.');
    if (dot == commandLine.npos) throw _com_error(E_INVALIDARG);
    // Searching from the last dot passes over the blank in "C:\my a\b.exe /x" that belongs to the
    // folder. Without a later blank the whole line stays.
    return std::u16string(commandLine.substr(0, commandLine.find(u' ', dot)));
}

std::u16string GetNextToken(std::u16string_view text, std::u16string_view delimiters,
                            int& position) {
    const std::size_t start =
        position < 0 ? text.npos : text.find_first_not_of(delimiters, position);
    if (start == text.npos) {
        position = -1;
        return {};
    }
    const std::size_t end = std::min(text.find_first_of(delimiters, start), text.size());
    // This may pass the end of the text: in ";;wav; mp3" the position becomes 6, then 11, and the
    // next call finds nothing from there and sets -1.
    position = static_cast<int>(end + 1);
    return std::u16string(text.substr(start, end - start));
}

std::u16string_view ExtractPathFromText(std::u16string_view text) {
    const std::size_t colon = text.find(u":\\");
    if (colon == text.npos || colon == 0) return {};
    // Folders may have blanks in their names, and so may the file before its extension.
    const std::size_t name = text.rfind(u'\\');
    const std::size_t dot = text.find(u'.', name);
    // Without a dot in the name the search starts at the last backslash, so "C:\my a\b now" ends
    // behind "b".
    const std::size_t end = text.find(u' ', dot == text.npos ? name : dot);
    return text.substr(colon - 1, end == text.npos ? end : end - (colon - 1));
}

std::u16string AbbreviatePathOnce(std::u16string_view path) {
    constexpr std::u16string_view kHidden = u"\\...";
    const auto folderBefore = [&](std::size_t end) {
        return end == 0 || end == path.npos ? path.npos : path.rfind(u'\\', end - 1);
    };
    const std::size_t name = path.rfind(u'\\');
    std::size_t folder = folderBefore(name);
    // A mark from an earlier call is passed over, so that "C:\a\b\...\f.txt" loses "b" and keeps a
    // single mark.
    if (folder != path.npos && path.substr(folder, name - folder) == kHidden) {
        folder = folderBefore(folder);
    }
    if (folder == path.npos) return std::u16string(path);
    return std::u16string(path.substr(0, folder)).append(kHidden).append(path.substr(name));
}

}  // namespace tovan::launcher
