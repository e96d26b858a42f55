#include "plugins/audio/core/file_dialogs.h"

#include "platform/base/path_text.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/framework/helpers.h"

namespace tovan::brantor {
namespace {

using FolderSetting = plugin::Setting<std::u16string>;

/// Any number of files that exist, in a dialog that can be sized and that follows shortcuts.
constexpr LONG kChooseFiles = 0x04881A0C;

ComPtr<IHubBrowseForPath> dialogIn(const plugin::TaskHost& host, const FolderSetting& remembered) {
    auto dialog = host.service<IHubBrowseForPath>();
    if (!dialog) throw E_NOINTERFACE;
    std::u16string folder = host.get(remembered);
    if (folder.empty()) folder = SHGetFolderPath(CSIDL_MYMUSIC);
    if (folder.empty()) folder = SHGetFolderPath(CSIDL_PERSONAL);
    dialog->put_StartPath(folder);
    return dialog;
}

std::u16string filter(const plugin::TaskHost& host, std::u16string_view nameId, TypeMask types) {
    return host.skinText(nameId) + u' ' + BuildFileFilter(types);
}

}  // namespace

std::vector<std::u16string> chooseMusic(const plugin::TaskHost& host, const DiscKind& kind,
                                        TypeMask accepted) {
    using file_type::kPlaylists;
    const auto id = [&](auto name) { return kind.id(format(u"browseforpath.%s.estr", name)); };
    const FolderSetting remembered{kind.musicFolderSetting};
    const auto dialog = dialogIn(host, remembered);
    dialog->put_Title(host.skinText(id(u"title")));
    dialog->put_ButtonText(host.skinText(id(u"button")));
    dialog->put_Filter(filter(host, id(u"compatiblefiles"), accepted) +
                       filter(host, id(u"audiofiles"), accepted & ~kPlaylists) +
                       filter(host, id(u"playlists"), kPlaylists));
    dialog->put_Flags(kChooseFiles);
    SAFEARRAY chosen;
    CheckError(dialog->BrowseForFile(&chosen));
    std::vector<std::u16string> paths;
    for (const BSTR& path : chosen.elements<BSTR>()) paths.push_back(path.str());
    if (!paths.empty()) host.set(remembered, parentFolder(paths.back()));
    return paths;
}

std::u16string chooseMusicFolder(const plugin::TaskHost& host, const DiscKind& kind) {
    const FolderSetting remembered{kind.musicFolderSetting};
    const auto dialog = dialogIn(host, remembered);
    dialog->put_Title(host.ownText(text::kChooseMusicFolder));
    BSTR folder;
    CheckError(dialog->BrowseForFolder(&folder));
    if (!folder.empty()) host.set(remembered, folder.view());
    return folder.str();
}

std::u16string choosePlaylistToWrite(const plugin::TaskHost& host) {
    const FolderSetting remembered{u"SaveAsPlaylistPath"};
    const auto dialog = dialogIn(host, remembered);
    dialog->put_DefaultFile(
        host.skinText(u"audioTask.saveasplaylist.filename.estr", plugin::GetTimeStamp()));
    dialog->put_ButtonText(host.hubText(hub_text::kButtonSave));
    dialog->put_Filter(filter(host, u"audioCDTask.browseforpath.playlists.estr", file_type::kM3u));
    for (;;) {
        BSTR chosen;
        CheckError(dialog->BrowseForFileSave(&chosen));
        if (chosen.empty()) return {};
        const std::u16string path =
            extension(chosen).empty() ? withExtension(chosen, u"m3u") : chosen.str();
        const int answer =
            !plugin::FileExists(path)
                ? IDYES
                : host.messageBox(host.hubText(hub_text::kAskOverwrite, fileName(path)),
                                  MB_YESNOCANCEL | MB_ICONWARNING);
        if (answer == IDCANCEL) return {};
        if (answer != IDYES) continue;
        host.set(remembered, parentFolder(path));
        return path;
    }
}

}  // namespace tovan::brantor
