/*
 * Turns a list row into the index of a 16 by 16 picture, adding the picture to the image list the
 * first time it is wanted. A picture kept for the row's kind wins over the one for its file type.
 */
#include "launcher/finder/file_icons.h"

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/file_info.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

Icon desktopIconOf(const FileListItem& row) {
    using enum FileListItem::Kind;
    if (row.kind == noneFound) return {};
    if (row.kind == closedDrive || row.kind == openDrive) {
        return SHGetFileInfo(u"C:\\").value_or(SHFILEINFO{}).icon;
    }
    const SHFILEINFO& folder = SHGetFileInfo(u"", FILE_ATTRIBUTE_DIRECTORY);
    return row.isOpen() ? folder.openIcon : folder.icon;
}

}  // namespace

void FileIcons::set(FileListItem::Kind kind, const Icon& icon) {
    ofKinds_[kind] = images_.ReplaceIcon(-1, icon);
}

int FileIcons::imageOf(const FileListItem& row) {
    if (!row.isFile() && !ofKinds_.contains(row.kind)) set(row.kind, desktopIconOf(row));
    if (ofKinds_.contains(row.kind)) return ofKinds_[row.kind];

    int& image = ofTypes_.try_emplace(toUpper(typeExtension(row.path())), -1).first->second;
    // -1 marks a type with no picture yet. If adding one fails, the -1 stays and the next call
    // asks again.
    if (image < 0) {
        image = images_.ReplaceIcon(-1, SHGetFileInfo(row.path(), FILE_ATTRIBUTE_NORMAL).icon);
    }
    return image;
}

}  // namespace tovan::launcher
