#include "plugins/audio/core/tracks/song_state.h"

#include <cerrno>

#include "engine/interfaces/task_errors.h"
#include "platform/base/format.h"
#include "platform/system/files.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/song_marks.h"

namespace tovan::brantor {
namespace {

/// By what it has, not by its size: reading a broken file fails.
bool isEmpty(std::u16string_view path) {
    File file(path, Access::read, Share::readWrite, Disposition::openExisting);
    std::byte first;
    return file && file.read(std::span(&first, 1)) == 0;
}

}  // namespace

SongState stateOf(std::u16string_view file) {
    if (!isReadable(file)) {
        return errno == ENOENT || errno == ENOTDIR ? SongState::gone : SongState::outOfReach;
    }
    return typeOf(file) & file_type::kSound && isEmpty(file) ? SongState::unplayable
                                                             : SongState::there;
}

SongState stateOf(std::u16string_view file, SongMark& chosen) {
    if (const SongState state = stateOf(file); state != SongState::there) return state;
    if (chosen) {
        const std::optional<bool> isSame = stillHas(file, chosen);
        if (!isSame) return SongState::outOfReach;
        if (*isSame) return SongState::there;
        if (typeOf(file) & file_type::kSound) return SongState::replaced;
    }
    chosen = markOf(file);
    return SongState::there;
}

HRESULT problemOf(SongState state) {
    return state == SongState::unplayable ? task_error::noAudioFile
           : state == SongState::replaced ? kReplacedSong
                                          : task_error::missingAudioFile;
}

std::u16string textId(std::u16string_view kind, SongState state) {
    const std::u16string_view name = state == SongState::gone         ? u"gone"
                                     : state == SongState::outOfReach ? u"outOfReach"
                                     : state == SongState::replaced   ? u"replaced"
                                                                      : u"unplayable";
    return format(u"audioTask.%s.%s.estr", kind, name);
}

}  // namespace tovan::brantor
