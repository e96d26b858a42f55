#pragma once

#include "plugins/audio/core/audio_task.h"
#include "plugins/audio/jukebox/jukebox_disc.h"

namespace tovan::brantor {

/// Records a data disc of audio files, with a playlist of them all.
class JukeboxCDTask final : public AudioTask<JukeboxDisc, IJukeboxCDTask> {
  public:
    static constexpr GUID kClassId = kJukeboxCDTaskClass;

    JukeboxCDTask() : AudioTask(kClassId) {}
};

}  // namespace tovan::brantor
