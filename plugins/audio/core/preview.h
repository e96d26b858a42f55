#pragma once

#include "launcher/hubapi/interfaces/audio_interfaces.h"
#include "plugins/audio/core/tracks/track_list.h"

namespace tovan::brantor {

/// Plays rows of the list through the launcher's player.
class Preview {
  public:
    Preview(const plugin::TaskHost& host, TrackList& list);

    /// Whether the launcher has a player.
    bool isAvailable() const { return isAvailable_; }
    void enableButtons(bool enable) const;
    /// One of the player's commands. True when a row is playing afterwards.
    bool execute(CmdType command);

  private:
    int step(CmdType command, int row) const;
    void play(const Track& track) const;

    TrackList& list_;
    const ComPtr<IHubPlayControl> player_;
    const bool isAvailable_;
};

}  // namespace tovan::brantor
