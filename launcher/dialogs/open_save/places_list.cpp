#include "launcher/dialogs/open_save/places_list.h"

#include <algorithm>

#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/shell/file_info.h"
#include "platform/shell/special_folders.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "platform/system/volumes.h"

namespace tovan::launcher {
namespace {

constexpr SpecialFolder kOwnFolders[] = {CSIDL_DESKTOPDIRECTORY, CSIDL_PERSONAL,   kDownloadsFolder,
                                         CSIDL_MYMUSIC,          CSIDL_MYPICTURES, CSIDL_MYVIDEO};

}  // namespace

PlacesList::PlacesList(HWND list) : list_(list) {
    list_.setImageList(ImageList::system());
    list_.insertColumn(0, {});

    add(LoadResString(text::kPlaceHome), SHGetFolderPath(CSIDL_PROFILE));
    for (const SpecialFolder own : kOwnFolders) {
        const std::u16string folder = SHGetFolderPath(own);
        add(fileName(folder), folder);
    }
    add(LoadResString(text::kPlaceComputer), fromHostPath("/"));
    for (const Volume& volume : volumes()) {
        if (volume.folder.empty()) continue;
        const std::u16string root = format(u"%c:\\", volume.letter);
        add(volume.label.empty() ? shownPath(root) : volume.label, root);
    }
    for (const std::string& disk : mountedDisks()) {
        const std::u16string folder = fromHostPath(disk);
        add(fileName(folder), folder);
    }
    list_.setColumnWidth(0, GetClientRect(list_).width());
}

void PlacesList::add(std::u16string_view name, std::u16string folder) {
    if (folder.empty() || std::ranges::count(folders_, folder)) return;
    const int icon = SHGetFileInfo(name, FILE_ATTRIBUTE_DIRECTORY).iconIndex;
    list_.insertItem({.text = name, .image = icon});
    folders_.push_back(std::move(folder));
}

void PlacesList::mark(std::u16string_view folder) {
    for (int row = 0; row < std::ssize(folders_); ++row) {
        list_.setItemState(row, folders_[row] == folder ? UINT{LVIS_SELECTED} : 0, LVIS_SELECTED);
    }
}

std::optional<std::u16string> PlacesList::selected() const {
    const int row = list_.nextItem(-1, LVNI_SELECTED);
    return row < 0 ? std::nullopt : std::optional(folders_[row]);
}

}  // namespace tovan::launcher
