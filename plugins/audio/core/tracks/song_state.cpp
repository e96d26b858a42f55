#include "plugins/audio/core/tracks/song_state.h"

#include <cerrno>

#include "platform/base/format.h"
#include "plugins/audio/core/tracks/folder_contents.h"

namespace tovan::brantor {

SongState stateOf(std::u16string_view file) {
    if (isReadable(file)) return SongState::there;
    return errno == ENOENT || errno == ENOTDIR ? SongState::gone : SongState::outOfReach;
}

std::u16string textId(std::u16string_view kind, SongState state) {
    const std::u16string_view name = state == SongState::gone         ? u"gone"
                                     : state == SongState::outOfReach ? u"outOfReach"
                                                                      : u"unplayable";
    return format(u"audioTask.%s.%s.estr", kind, name);
}

}  // namespace tovan::brantor
