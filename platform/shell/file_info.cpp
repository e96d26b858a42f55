/*
 * Finds the type name and the icons with which a file or folder is shown. The overload for a path
 * reads its attributes and hands over to the one for a name, which keeps one entry for all folders
 * and one for each extension in lower case. A missing entry is built from the FileKind: its icons
 * come from the desktop's theme or else from the line drawings here, and are entered in the
 * system's image list. Entries are never dropped, and no lock guards them.
 */
#include "platform/shell/file_info.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>
#include <vector>

#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/controls/look.h"
#include "platform/drawing/file_kind.h"
#include "platform/drawing/icon_theme.h"
#include "platform/drawing/image_list.h"
#include "platform/resources/standard_texts.h"
#include "platform/system/folders.h"

namespace tovan {
namespace {

// Shared by the table and folderInfo(), which must agree on it for the drawing to be found.
constexpr std::string_view kOpenFolder = "folder-open";

struct Drawing {
    std::string_view name;
    /// On a field of 24 x 24 units.
    std::u16string_view path;
};

/// For desktops without icons.
constexpr Drawing kDrawings[] = {
    {"folder", u"M3.7 18.8 V5.2 H9.8 L11.8 7.8 H20.3 V18.8 Z"},
    {kOpenFolder, u"M3.7 18.8 V5.2 H9.3 L11.3 7.8 H18.2 V11 M3.7 18.8 L6.6 11 H21.6 L18.7 18.8 Z"},
    {"audio-x-generic",
     u"M9.3 17.3 V5.8 L19.3 3.7 V15.2 M9.3 17.3 A2.7 2.7 0 1 1 9.3 17.2 M19.3 15.2 A2.7 2.7 0 1 1 "
     u"19.3 15.1"},
    {"video-x-generic", u"M3.7 5.3 H20.3 V18.7 H3.7 Z M10 9 L15 12 L10 15 Z"},
    {"image-x-generic", u"M3.7 5.3 H20.3 V18.7 H3.7 Z M4 16 L9 11.2 L13.2 15 L15.6 12.8 L20 16.5"},
    {"package-x-generic",
     u"M4 7.8 L12 3.8 L20 7.8 V16.4 L12 20.4 L4 16.4 Z M4 7.8 L12 11.8 L20 7.8 "
     u"M12 11.8 V20.4"},
    {"application-x-cd-image",
     u"M12 3.5 A8.5 8.5 0 1 1 11.99 3.5 Z M12 9.5 A2.5 2.5 0 1 1 11.99 9.5 Z"},
    {"application-x-executable", u"M3.7 5.3 H20.3 V18.7 H3.7 Z M3.7 9.3 H20.3"},
    {"text-x-generic", u"M5.7 3.7 H18.3 V20.3 H5.7 Z M9 8.5 H15 M9 12 H15 M9 15.5 H13"},
    {"x-office-document", u"M5.7 3.7 H18.3 V20.3 H5.7 Z M9 8.5 H15 M9 12 H15 M9 15.5 H13"},
};
// For names without a drawing in the table.
constexpr std::u16string_view kAnyFile =
    u"M5.7 3.7 H13.6 L18.3 8.4 V20.3 H5.7 Z M13.6 3.7 V8.4 H18.3";

// The first name that has a drawing wins, so the names should run from the special to the general:
// of "audio-mpeg" and "audio-x-generic" the first is skipped and the second gives the note. With
// no match, or no names, it is the plain sheet.
Icon drawn(const std::vector<std::string>& names, LONG size) {
    // Can be seen on light and dark grounds.
    constexpr COLORREF kColor = RGB(0x6B, 0x73, 0x85);
    std::u16string_view path = kAnyFile;
    for (const std::string& name : names) {
        const auto found = std::ranges::find(kDrawings, name, &Drawing::name);
        if (found == std::end(kDrawings)) continue;
        path = found->path;
        break;
    }
    return look::drawLines(path, 24, size, kColor);
}

/// The icon of the desktop, or ours, with its number in the list of the system.
std::pair<Icon, int> iconFor(const std::vector<std::string>& names) {
    ImageList icons = ImageList::system();
    const LONG size = icons.imageSize().cx;
    Icon icon = IconTheme::ofDesktop().find(names, size);
    if (!icon) icon = drawn(names, size);
    // As in Windows, -1 adds the icon at the end and the answer is its number. Each call adds one,
    // which is why the callers keep their results.
    return {icon, icons.ReplaceIcon(-1, icon)};
}

SHFILEINFO folderInfo() {
    const FileKind kind = FileKind::ofFolders();
    std::vector<std::string> open = kind.icons;
    // The open folder goes in front, with the names of the closed one behind it to fall back on.
    open.insert(open.begin(), std::string(kOpenFolder));
    SHFILEINFO info{.typeName = kind.description};
    std::tie(info.icon, info.iconIndex) = iconFor(kind.icons);
    std::tie(info.openIcon, info.openIconIndex) = iconFor(open);
    return info;
}

SHFILEINFO fileInfo(const std::u16string& extension) {
    // FileKind wants a file's name, so ".mp3" is asked for as "file.mp3".
    const FileKind kind = FileKind::of(u"file" + extension);
    SHFILEINFO info{.typeName = kind.description};
    if (info.typeName.empty()) {
        // The extension includes its dot: ".nobody" gives "NOBODY file", while an empty one or a
        // lone dot gives the text for a plain file.
        info.typeName = extension.size() > 1 ? FormatMessage(standardText(StandardText::fileOfType),
                                                             {toUpper(extension.substr(1))})
                                             : standardText(StandardText::file);
    }
    std::tie(info.icon, info.iconIndex) = iconFor(kind.icons);
    // Files have no open state, so both share one icon and one number in the list.
    info.openIcon = info.icon;
    info.openIconIndex = info.iconIndex;
    return info;
}

}  // namespace

std::optional<SHFILEINFO> SHGetFileInfo(std::u16string_view path) {
    const auto attributes = GetFileAttributes(path);
    if (!attributes) return std::nullopt;
    return SHGetFileInfo(path, *attributes);
}

// The reference stays valid until the program ends: entries of a std::map don't move when others
// are added, and none is erased.
const SHFILEINFO& SHGetFileInfo(std::u16string_view name, DWORD attributes) {
    // Comes before the extension, so a folder called "album.mp3" isn't taken for music.
    if (attributes & FILE_ATTRIBUTE_DIRECTORY) {
        static const SHFILEINFO folder = folderInfo();
        return folder;
    }
    static std::map<std::u16string, SHFILEINFO> known;
    const std::u16string extension = toLower(typeExtension(name));
    // Looked up first, because building an entry means finding an icon and adding it to the list.
    const auto found = known.find(extension);
    if (found != known.end()) return found->second;
    return known.emplace(extension, fileInfo(extension)).first->second;
}

}  // namespace tovan
