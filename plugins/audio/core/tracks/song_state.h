#pragma once

#include <string>
#include <string_view>

#include "platform/base/hresult.h"

namespace tovan::brantor {

struct SongMark;

/// What has become of a song, as far as a disc could have it. All that is said of it follows this.
enum class SongState {
    there,
    /// It is damaged, or nothing here knows its format.
    unplayable,
    gone,
    /// It may not be read, or its disk fails.
    outOfReach,
    /// The file has other sound than the song that was chosen: another one has its name now, or an
    /// editor has made it anew.
    replaced,
};

/// As far as one can tell without decoding it: what nothing here can play, another player may. An
/// emptied song, none can. Looks at its disk.
SongState stateOf(std::u16string_view file);
/// The same for a song that somebody has chosen, which is more than its path. Without a mark, it is
/// chosen now.
SongState stateOf(std::u16string_view file, SongMark& chosen);

/// The engine's word for why such a song is not taken.
HRESULT problemOf(SongState state);

/// The skin's text of this kind for a song that is not there.
std::u16string textId(std::u16string_view kind, SongState state);

/// The project has it, but not the disc.
struct MissingSong {
    std::u16string path;
    SongState state;
};

}  // namespace tovan::brantor
