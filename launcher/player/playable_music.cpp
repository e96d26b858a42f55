/*
 * Sorts the given paths into songs to play and the first example of each kind of thing that is
 * left out. Playlists among them are read and their entries take the playlist's place, so the
 * order of playing is kept. A playlist that cannot be read adds nothing and is not noted.
 */
#include "launcher/player/playable_music.h"

#include <algorithm>

#include "launcher/foundation/music_types.h"
#include "launcher/foundation/paths.h"
#include "platform/base/path_text.h"
#include "platform/formats/playlist.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

bool IsPlayableExtension(std::u16string_view path) {
    if (isPlaylist(path)) return false;
    // hasExtension takes a bare extension such as cda, so the first character of each pattern is
    // cut off.
    const auto isOfType = [&](auto pattern) { return hasExtension(path, pattern.substr(1)); };
    return hasExtension(path, u"cda") || std::ranges::any_of(kMusicPatterns, isOfType);
}

void noteFirst(std::u16string& noted, const std::u16string& path) {
    if (noted.empty()) noted = path;
}

void addPlaylist(const std::u16string& playlist, PlayableMusic& music) {
    const auto entries = readPlaylist(playlist, RemoteEntries::keptAsWritten);
    if (!entries) return;
    for (const std::u16string& entry : *entries) {
        const bool isTrack = GetCdTrackNumber(entry) >= 0;
        // Tracks count as present without a look at the disc; adding them to the player's list
        // shows whether they are.
        const bool isThere = isTrack || GetFileAttributes(entry);
        const bool isAddress = entry.find(u"://") != entry.npos;
        if (!isThere) {
            noteFirst(music.missing, entry);
            noteFirst(music.namedIn, playlist);
        }
        // An entry can be noted twice: a.ogg that does not exist is both missing and of another
        // type. An address is only missing.
        if (!isTrack && !isAddress && !IsPlayableExtension(entry)) {
            noteFirst(music.ofOtherType, entry);
        } else if (isThere) {
            music.songs.push_back(entry);
        }
    }
}

}  // namespace

PlayableMusic findPlayableMusic(std::span<const std::u16string> paths) {
    PlayableMusic music;
    for (const std::u16string& path : paths) {
        if (isPlaylist(path)) {
            addPlaylist(path, music);
        } else if (IsPlayableExtension(path)) {
            music.songs.push_back(path);
        } else {
            noteFirst(music.ofOtherType, path);
        }
    }
    return music;
}

}  // namespace tovan::launcher
