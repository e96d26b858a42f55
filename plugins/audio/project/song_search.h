#pragma once

#include <chrono>
#include <span>
#include <stop_token>

#include "plugins/audio/core/tracks/track.h"
#include "plugins/audio/project/project_places.h"

namespace tovan::brantor {

/// On a slow disk, a song that was deleted must not keep anybody waiting for long. What is not
/// found then, a search that nobody waits for may find.
inline constexpr std::chrono::seconds kPatience{4};
inline constexpr std::chrono::seconds kLongestSearch{20};
/// A disk that sleeps is awake by then.
inline constexpr std::chrono::seconds kLongestSilence{20};

/// Rows name their files and folders by complete paths, and outlive these: where nothing is at such
/// a place any more, the very file or folder is looked for, whatever its name is by now, and so are
/// folders that have copies of all that is missing from one. What a row is then, rowToday() decides
/// (place_rule.h), with these places and those around the lost ones.
///
/// A row that is a folder has what lies in there now, whatever the names and the sound.
///
/// The rows, whose folders have all they hold as their `contents`, know the state of each file
/// then. Tells which of them have other paths. It looks at the disks.
std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        std::chrono::seconds longest = kPatience,
                                        const std::stop_token& stop = {},
                                        std::chrono::seconds longestSilence = kLongestSilence);

/// Whether the folder that has its path is not that of the row but, say, one on another stick. Of
/// its own songs, that has few.
bool isOthersFolder(const Track& row);
/// Finds out the state of a file in a folder that is there. It is whatever has its name now.
void lookInFolder(Track::Content& file);
/// Finds out what has the place of a file that is `replaced`.
void noteWhatIsThere(Track::Content& file);
/// From now on it is known on which disks these are, should one be unplugged.
void noteDisksOf(std::span<const Track::Content> files);
/// Whether a row's song or folder is there again, while the row has other songs or another folder,
/// or offers a copy of its own. Another one may also have taken its place: for a song,
/// findMovedFiles() finds that out. The copy of a song is offered only as long as that is `gone`.
bool isBack(const Track& row);
/// Whether some have left it since its project was saved.
bool hasLostSongs(const Track& folder);

/// Gives a row another path, and its own name with that.
void moveTo(const std::u16string& path, Track& row);

}  // namespace tovan::brantor
