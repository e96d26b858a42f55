#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/interfaces/engine_types.h"
#include "platform/base/last_error.h"
#include "platform/system/file_stamp.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::brantor {

struct SongMark;

/// What has become of a song, as far as a disc could have it. All that is said of it follows this.
enum class SongState {
    there,
    /// It is damaged, or nothing here knows its format.
    unplayable,
    /// Nothing is at its place. Of a folder, also where only that of another row is.
    gone,
    /// Only the song of another row is at its place.
    taken,
    /// This user may not read it.
    forbidden,
    /// Its disk does not give all of it.
    unreadable,
    /// The file has other sound than the song that was chosen: another one has its name now, or an
    /// editor has made it anew. Of a folder: another one has its place, and few of its songs.
    replaced,
    /// It is no longer in the folder that was chosen. That is told once.
    takenOut,
    /// A folder that holds no music any more.
    emptied,
    /// It lies in the folder of another row by now, so the disc has it all the same.
    merged,
};

/// Whether its place has nothing that its user could mean.
inline bool isGone(SongState state) {
    return state == SongState::gone || state == SongState::taken;
}
/// Whether what was chosen may have another place by now.
inline bool mayBeElsewhere(SongState state) {
    return isGone(state) || state == SongState::replaced;
}

/// As far as one can tell without decoding it: what nothing here can play, another player may. An
/// emptied song, none can. Looks at its disk.
SongState stateOf(std::u16string_view file);
/// The same for a song that somebody has chosen, which is more than its path. Without a mark, it is
/// chosen now.
SongState stateOf(std::u16string_view file, SongMark& chosen);
/// Of any file or folder: only whether one may read it. A FIFO is never opened.
SongState reachOf(std::u16string_view path);
/// Whether it has changed so lately that another program may not have finished it.
bool isFresh(const FileStamp& stamp);
/// After that error, by GetLastError(), while it was read.
SongState stateAfter(DWORD error);
/// By the engine's verdict.
SongState stateAfter(FileErrorType reason);

/// For the problem of a song that is not taken, and back: `there` for those of other kinds.
HRESULT problemOf(SongState state);
SongState stateIn(HRESULT problem);
/// For what could not be read: its disk is to blame only if that fails.
HRESULT problemWith(std::u16string_view path);

/// The skin's text of this kind for a song that is not there.
std::u16string textId(std::u16string_view kind, SongState state);
/// Why the disc lacks it: in the words in which the engine's verdicts are told. Without a full
/// stop.
std::u16string reasonText(const plugin::PluginHost& host, SongState state);

/// The first of these, each in a line.
std::u16string firstOf(std::vector<std::u16string> lines);
/// The same of the paths of these files: several may have one name.
std::u16string namesOf(const std::vector<std::u16string>& files);

/// The project has it, but not the disc.
struct MissingSong {
    std::u16string path;
    SongState state;
    /// The mount point of one that has not answered, and may have what was not found elsewhere.
    std::u16string silentDisk{};
    /// Of one whose path is that of another song by now, and would stand for that.
    std::u16string title{};
    /// Its own disk is not connected.
    bool isUnplugged = false;

    /// By which its user knows it.
    const std::u16string& name() const { return title.empty() ? path : title; }
};

std::u16string reasonText(const plugin::PluginHost& host, const MissingSong& song);
/// The same for the list, with its place.
std::u16string placeText(const plugin::PluginHost& host, const MissingSong& song);

}  // namespace tovan::brantor
