#pragma once

#include <span>
#include <stop_token>

#include "platform/base/hresult.h"
#include "platform/shell/own_files.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/track.h"

/// What folders of the computer hold. Any thread may call these.
namespace tovan::brantor {

/// Beside the engine's codes: a link to a folder, which is not followed.
inline constexpr HRESULT kLinkedFolder = makeResult(0xE0002490);
/// And a project of the suite, which is opened and not added.
inline constexpr HRESULT kProject = makeResult(0xE0002491);
/// A disc image, whose tracks only Convert reads.
inline constexpr HRESULT kDiscImage = makeResult(0xE0002492);
/// And one that it does not open either.
inline constexpr HRESULT kOtherDiscImage = makeResult(0xE0002496);
/// A FIFO, a socket or a device.
inline constexpr HRESULT kNoFile = makeResult(0xE0002499);
/// Not the song that was chosen.
inline constexpr HRESULT kReplacedSong = makeResult(0xE0002493);

/// One that this suite plays, too. Without any, a folder counts as empty.
bool isSong(const Track::Content& entry);

/// What never goes along in a folder of music: hidden files and folders, which hold passwords and
/// keys, and what the suite keeps for itself. Who asks for such a folder itself means it.
class PrivateFiles {
  public:
    /// The top of the walk, as a path of the host.
    explicit PrivateFiles(std::string asked) : asked_(std::move(asked)) {}
    bool has(const TreeEntry& entry) const;

  private:
    const std::string asked_;
    const OwnFiles own_;
};

/// False also for a link whose target has gone.
bool isReadable(std::u16string_view file);
/// Whether it is, or leads to, a FIFO, a socket or a device.
bool isNoFile(std::u16string_view path);
bool isProject(std::u16string_view file);
/// Files of disc images, which no player plays. Cue sheets also lie beside songs.
bool isDiscImage(std::u16string_view file);
/// Names its cue sheet where it has one, since that is what Convert opens.
Problem problemWithImage(const std::u16string& image);
void addOnce(Problems& problems, const Problem& problem);
/// For what nobody can look at as long as its disk keeps silent.
Problem problemWithSilent(const std::u16string& path, const std::u16string& disk);
/// For what is no file and no folder that can be entered.
Problem problemWith(const TreeEntry& entry);
/// What nobody misses, though it may be named like a song: an AppleDouble file, what a killed
/// program has left, or a link to what is no file.
bool isDebris(const TreeEntry& entry);
/// Fills in what a disc gets of folders of the computer: the row's own, or those among its
/// contents. That is all that they hold but for PrivateFiles, and nobody else decides it. A folder
/// without any music of its own also gets the songs of its playlists. False, and it has become a
/// problem, when there are none. Links to folders are not followed, and disc images left out. So is
/// what lies on a disk that keeps silent.
bool listContents(Track& folder, Problems& problems, const std::stop_token& stop = {});
/// Whether a file that a disc or a project has from a folder has merely no place there any more: it
/// exists, but listContents() has not found it. Nobody misses it.
bool isNoLongerWanted(const Track::Content& unlisted);
/// What the playlists among a folder's contents name: their songs come beside them.
std::vector<Track::Content> playlistSongs(std::span<const Track::Content> contents);

/// Whoever hands files to a jukebox disc has looked for them here before, in the background: nobody
/// waits for a disk while it gets them. What is known already is not looked for again.
void findForDisc(Track::Content& file);
/// The same of a row with its contents.
void findForDisc(Track& track);

/// The deepest folder in which both of these are. It looks at no disk.
std::u16string commonFolder(std::u16string folder, std::u16string_view other);

}  // namespace tovan::brantor
