#include "plugins/audio/core/save_playlist.h"

#include "codec/audio.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/adding/file_dialogs.h"
#include "plugins/framework/disc_time.h"
#include "plugins/framework/disk_wait.h"

namespace tovan::brantor {
namespace {

void completeFromTags(std::vector<PlaylistEntry>& entries) {
    const AudioCodecs codecs;
    for (PlaylistEntry& entry : entries) {
        if (entry.seconds >= 0) continue;
        AudioReader reader(codecs, entry.path, AudioReader::For::information);
        if (!reader) continue;
        const LONG frames = static_cast<LONG>(reader.cdFrames()) + plugin::kBlocksPerSecond / 2;
        entry.seconds = plugin::BlocksToSeconds(frames);
        // The user's own stay, also for a song that was missing until now.
        if (!entry.title.empty() || !entry.artist.empty()) continue;
        const AudioTags tags = reader.tags();
        entry.title = tags.title;
        entry.artist = tags.artist;
    }
}

}  // namespace

bool savePlaylist(const plugin::TaskHost& host, BusyState& busy, const std::u16string& path,
                  std::vector<PlaylistEntry> entries) {
    busy.lock(true);
    const auto failure = plugin::awaitSaving(
        host, [path, entries = std::move(entries)](const std::function<bool()>& isWanted) mutable {
            completeFromTags(entries);
            return writeM3u(path, entries, isWanted);
        });
    busy.lock(false);
    if (!failure) {
        rememberPlaylistFolder(host, path);
        return true;
    }
    if (failure == ERROR_CANCELLED) return false;
    // Its disk has fallen silent at the very moment at which the file takes its place.
    const std::u16string why = failure == ERROR_TIMEOUT
                                   ? host.hubText(hub_text::kMayBeSaved, shownPath(path))
                                   : host.skinText(u"audioTask.saveasplaylist.failed.estr",
                                                   shownPath(path), trim(systemMessage(*failure)));
    host.messageBox(why, MB_OK | MB_ICONERROR);
    return false;
}

}  // namespace tovan::brantor
