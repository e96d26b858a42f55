#include "plugins/audio/core/save_playlist.h"

#include "codec/audio.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "platform/window/run_aside.h"
#include "plugins/audio/core/file_dialogs.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

void completeFromTags(std::vector<PlaylistEntry>& entries) {
    const AudioCodecs codecs;
    for (PlaylistEntry& entry : entries) {
        if (entry.seconds >= 0) continue;
        AudioReader reader(codecs, entry.path, AudioReader::For::information);
        if (!reader) continue;
        const AudioTags tags = reader.tags();
        const LONG frames = static_cast<LONG>(reader.cdFrames()) + plugin::kBlocksPerSecond / 2;
        entry = {entry.path, tags.title, tags.artist, plugin::BlocksToSeconds(frames)};
    }
}

/// Why it failed, in words; nothing when it did not.
std::optional<std::u16string> WritePlaylist(const std::u16string& path,
                                            std::vector<PlaylistEntry>& entries) {
    DWORD error = 0;
    const HRESULT result = runAside([&] {
        completeFromTags(entries);
        if (writeM3u(path, entries)) return;
        error = GetLastError();
        throw E_FAIL;
    });
    if (SUCCEEDED(result)) return std::nullopt;
    return std::u16string(trim(error ? systemMessage(error) : AMGetErrorText(result)));
}

}  // namespace

std::u16string SaveAsPlaylist(const plugin::TaskHost& host, BusyState& busy,
                              std::vector<PlaylistEntry> entries) {
    std::u16string path = choosePlaylistToWrite(host);
    if (path.empty()) return path;
    busy.lock(true);
    const auto failure = WritePlaylist(path, entries);
    busy.lock(false);
    if (!failure) {
        rememberPlaylistFolder(host, path);
        return path;
    }
    host.messageBox(
        host.skinText(u"audioTask.saveasplaylist.failed.estr", shownPath(path), *failure),
        MB_OK | MB_ICONERROR);
    return {};
}

}  // namespace tovan::brantor
