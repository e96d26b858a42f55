/*
 * Asks the user for music files, a music folder or the place for a playlist. Each function starts
 * its dialog in a remembered folder and stores the new one only when something was chosen. An
 * empty result means that nothing was, and the setting then stays as it is.
 */
#include "plugins/audio/core/file_dialogs.h"

#include "platform/base/path_text.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/helpers.h"
#include "plugins/framework/places.h"

namespace tovan::brantor {
namespace {

using FolderSetting = plugin::Setting<std::u16string>;

std::u16string startFolder(const plugin::TaskHost& host, const FolderSetting& remembered) {
    std::u16string folder = host.get(remembered);
    // The remembered folder comes first, then My Music, then the personal folder, each only when
    // the one before is empty.
    if (folder.empty()) folder = SHGetFolderPath(CSIDL_MYMUSIC);
    return folder.empty() ? SHGetFolderPath(CSIDL_PERSONAL) : folder;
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
    // The filter has three entries in this order: all that is accepted, the same without
    // playlists, and playlists alone.
    const plugin::FileDialog dialog{
        .title = host.skinText(id(u"title")),
        .button = host.skinText(id(u"button")),
        .filter = filter(host, id(u"compatiblefiles"), accepted) +
                  filter(host, id(u"audiofiles"), accepted & ~kPlaylists) +
                  filter(host, id(u"playlists"), kPlaylists),
        .folder = startFolder(host, remembered),
        .flags = plugin::FileDialog::kSeveralFiles | BFFDT_ALLOWSHORTCUTNAV};
    std::vector<std::u16string> paths = dialog.open(host);
    // The folder of the last chosen path is the one remembered.
    if (!paths.empty()) host.set(remembered, parentFolder(paths.back()));
    return paths;
}

std::u16string chooseMusicFolder(const plugin::TaskHost& host, const DiscKind& kind) {
    // The same setting as in `chooseMusic`, so each of the two dialogs starts where the other was
    // last used. Here the chosen folder itself is stored, not its parent.
    const FolderSetting remembered{kind.musicFolderSetting};
    std::u16string folder = plugin::askForFolder(host, host.ownText(text::kChooseMusicFolder),
                                                 startFolder(host, remembered));
    if (!folder.empty()) host.set(remembered, folder);
    return folder;
}

std::u16string choosePlaylistToWrite(const plugin::TaskHost& host) {
    // One setting for all kinds of disc, whereas the music folder has one named by its kind.
    const FolderSetting remembered{u"SaveAsPlaylistPath"};
    plugin::FileDialog dialog{
        .button = host.hubText(hub_text::kButtonSave),
        .filter = filter(host, u"audioCDTask.browseforpath.playlists.estr", file_type::kM3u),
        .folder = startFolder(host, remembered),
        .proposedName =
            host.skinText(u"audioTask.saveasplaylist.filename.estr", plugin::GetTimeStamp())};
    std::u16string path = plugin::askWhereToSave(host, [&] {
        const std::u16string chosen = dialog.save(host);
        // "mix" becomes "mix.m3u", while "mix.txt" stays as typed. An empty path gets no
        // extension, as it has to keep meaning that the user cancelled.
        return !chosen.empty() && extension(chosen).empty() ? withExtension(chosen, u"m3u")
                                                            : chosen;
    });
    if (!path.empty()) host.set(remembered, parentFolder(path));
    return path;
}

}  // namespace tovan::brantor
