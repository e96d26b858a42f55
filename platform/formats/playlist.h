#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Playlists: M3U with its "#EXTINF" lines, also named M3U8; WPL (a form of SMIL) and ASX.
namespace tovan {

/// By its extension.
bool isPlaylist(std::u16string_view path);

/// What becomes of entries that name a stream, or a file of another computer.
enum class RemoteEntries { leftOut, keptAsWritten };

/// The local files that a playlist names, in its order, whether they exist or not. Those that do
/// have the names that their folder has for them. Entries may be relative, paths of the host or
/// "file:" addresses. Nothing when the playlist cannot be read. Only its own disk is waited for:
/// what lies on another one that keeps silent is named as it is written.
std::optional<std::vector<std::u16string>> readPlaylist(
    std::u16string_view path, RemoteEntries remote = RemoteEntries::leftOut);

/// The one that stands in a WPL or ASX file; empty when there is none.
std::u16string playlistTitle(std::u16string_view path);

struct PlaylistEntry {
    std::u16string path;
    /// Without one, the file's name stands in.
    std::u16string title;
    std::u16string artist;
    /// Negative when unknown. An entry without texts is then its path alone.
    int seconds = -1;
};

/// Extended M3U in UTF-8, with the host's paths, so that other players open it. Written whole or
/// not at all.
[[nodiscard]] bool writeM3u(std::u16string_view path, std::span<const PlaylistEntry> entries,
                            const std::function<bool()>& isWanted = {});

}  // namespace tovan
