#include "plugins/framework/places.h"

#include "platform/shell/special_folders.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"
#include "platform/system/temporary_files.h"
#include "platform/system/volumes.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"
#include "plugins/framework/looked_at.h"

namespace tovan::plugin {

bool IsOpticalDrive(std::u16string_view path) {
    return GetDriveType(path) == DRIVE_CDROM;
}

bool CanWriteToFolder(std::u16string_view folder) {
    lookAt(folder);
    return canMakeFilesIn(folder);
}

std::u16string documentsFolder() {
    return SHGetFolderPath(CSIDL_PERSONAL);
}

std::u16string askForFolder(const PluginHost& host, std::u16string_view title,
                            std::u16string_view start, HWND parent) {
    const auto dialog = host.service<IHubBrowseForPath>();
    if (!dialog) return {};
    dialog->put_StartPath(start);
    if (!title.empty()) dialog->put_Title(title);
    if (parent) dialog->put_Parent(parent.number());
    BSTR chosen;
    return SUCCEEDED(dialog->BrowseForFolder(&chosen)) ? chosen.str() : u"";
}

std::optional<std::u16string> claimPath(const TaskHost& host, std::u16string_view path) {
    BSTR owner;
    VARIANT_BOOL isFree = true;
    if (FAILED(host.ui().UsePath(path, &owner, &isFree)) || isFree) return std::nullopt;
    return owner.str();
}

std::u16string fitPath(HWND control, std::u16string_view path, LONG width) {
    ClientDC dc(control);
    if (const Font font = GetWindowFont(control)) dc.SelectFont(font);
    return dc.PathCompactPath(shownPath(path), width);
}

}  // namespace tovan::plugin
