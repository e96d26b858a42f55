/*
 * Asks for music files, a music folder or the name of a playlist, and remembers folders so that
 * the next question starts there. For music, the folder is in a setting that the disc kind names,
 * written here as soon as something is chosen. For playlists there is one setting, which
 * choosePlaylistToWrite only reads: the caller has to write it with rememberPlaylistFolder.
 */
#include "plugins/audio/core/adding/file_dialogs.h"

#include "platform/base/path_text.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/audio/settings/music_folder.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/places.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::brantor {
namespace {

using FolderSetting = plugin::PluginSetting<std::u16string>;

const FolderSetting kPlaylistFolder{u"SaveAsPlaylistPath"};

std::u16string filter(const plugin::TaskHost& host, std::u16string_view nameId, TypeMask types) {
    return host.skinText(nameId) + u' ' + BuildFileFilter(types);
}

}  // namespace

std::vector<std::u16string> chooseMusic(const plugin::TaskHost& host, const DiscKind& kind,
                                        TypeMask accepted) {
    using file_type::kPlaylists;
    const auto id = [&](auto name) { return kind.id(format(u"browseforpath.%s.estr", name)); };
    const FolderSetting remembered{kind.musicFolderSetting};
    const std::u16string sound = filter(host, id(u"audiofiles"), accepted & ~kPlaylists);
    const std::u16string all = filter(host, id(u"compatiblefiles"), accepted);
    // The filters begin with all accepted types for a disc that holds files, and with sound files
    // alone for the others. Playlists come last, and are offered even when the accepted types lack
    // them.
    const plugin::FileDialog dialog{
        .title = host.skinText(id(u"title")),
        .button = host.skinText(id(u"button")),
        .filter = (kind.holdsFiles() ? all + sound : sound + all) +
                  filter(host, id(u"playlists"), kPlaylists),
        .folder = musicFolder(host, remembered),
        .flags = plugin::FileDialog::kSeveralFiles | BFFDT_ALLOWSHORTCUTNAV};
    std::vector<std::u16string> paths = dialog.open(host);
    // Of several files, the folder of the last one counts. A cancelled dialog gives no paths, and
    // then there is no last one to take.
    if (!paths.empty()) host.set(remembered, parentFolder(paths.back()));
    return paths;
}

std::u16string chooseMusicFolder(const plugin::TaskHost& host, const DiscKind& kind) {
    const FolderSetting remembered{kind.musicFolderSetting};
    std::u16string folder = plugin::askForFolder(host, host.ownText(text::kChooseMusicFolder),
                                                 musicFolder(host, remembered));
    // An empty answer must not wipe out the remembered folder.
    if (!folder.empty()) host.set(remembered, folder);
    return folder;
}

std::u16string choosePlaylistToWrite(const plugin::TaskHost& host) {
    plugin::FileDialog dialog{
        .button = host.hubText(hub_text::kButtonSave),
        .filter =
            host.skinText(u"audioCDTask.browseforpath.playlists.estr") + u" (*.m3u)|*.m3u;*.m3u8|",
        .folder = musicFolder(host, kPlaylistFolder),
        .proposedName =
            host.skinText(u"audioTask.saveasplaylist.filename.estr", plugin::GetTimeStamp())};
    // The dialog is made once, so its proposed name keeps the same time stamp however often it is
    // opened for this question.
    return plugin::askWhereToSave(host, [&] { return dialog.save(host); });
}

void rememberPlaylistFolder(const plugin::TaskHost& host, std::u16string_view playlist) {
    host.set(kPlaylistFolder, parentFolder(playlist));
}

}  // namespace tovan::brantor
