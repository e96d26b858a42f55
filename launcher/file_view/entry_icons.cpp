/*
 * Gathers three drawings of its own and the shell's icons in one image list. The drawings are made
 * once at construction, a shell icon when an entry first needs it. The numbers given out are
 * places in this list and not in the system's, and as pictures are only appended here, a number
 * keeps its picture.
 */
#include "launcher/file_view/entry_icons.h"

#include "platform/controls/look.h"
#include "platform/controls/row_look.h"
#include "platform/drawing/icon.h"
#include "platform/shell/file_info.h"

namespace tovan::launcher::file_view {
namespace {

constexpr std::u16string_view kDisc =
    u"M3 12a9 9 0 1 0 18 0a9 9 0 1 0-18 0zM9.5 12a2.5 2.5 0 1 0 5 0a2.5 2.5 0 1 0-5 0z";
constexpr std::u16string_view kPowerSwitch = u"M12 3v9M7 6a8 8 0 1 0 10 0";
constexpr std::u16string_view kCrossedFile = u"M14 3H6v18h12V7zM9.5 11l5 5M14.5 11l-5 5";

int addDrawing(ImageList& images, std::u16string_view path) {
    constexpr LONG kField = 24;
    return images.ReplaceIcon(
        -1, look::drawLines(path, kField, images.imageSize().cx, look::quietText()));
}

}  // namespace

// The drawings are added to images_ while the numbers are initialised, so images_ has to stay
// declared before them.
EntryIcons::EntryIcons()
    : images_(ImageList::system().imageSize()),
      root_(addDrawing(images_, kDisc)),
      boot_(addDrawing(images_, kPowerSwitch)),
      missing_(addDrawing(images_, kCrossedFile)) {}

int EntryIcons::openFolder() {
    const SHFILEINFO& folder = SHGetFileInfo({}, FILE_ATTRIBUTE_DIRECTORY);
    return GetShellIconIndex(folder.openIconIndex, folder.openIcon);
}

// The order of the tests matters: a missing file shows as missing whatever else holds for it, and
// a recorded folder still gets the folder icon.
int EntryIcons::of(const Entry& entry) {
    if (entry.isMissing) return missing_;
    if (entry.isBootImage()) return boot_;
    if (entry.onDisc && !entry.isFolder()) return root_;
    const SHFILEINFO& kind = SHGetFileInfo(
        entry.name, entry.isFolder() ? FILE_ATTRIBUTE_DIRECTORY : FILE_ATTRIBUTE_NORMAL);
    return GetShellIconIndex(kind.iconIndex, kind.icon);
}

// Entries with the same system icon share one picture. A new index is first entered with 0 and
// then gets its place in images_.
int EntryIcons::GetShellIconIndex(int systemIndex, const Icon& icon) {
    const auto [known, isNew] = shellIcons_.try_emplace(systemIndex);
    if (isNew) known->second = images_.ReplaceIcon(-1, icon);
    return known->second;
}

}  // namespace tovan::launcher::file_view
