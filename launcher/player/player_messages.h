#pragma once

#include <string>
#include <vector>

#include "launcher/player/playable_music.h"
#include "platform/base/hresult.h"
#include "platform/window/message_window.h"

/// What the player says when it does not play all that it was given.
namespace tovan::launcher {

/// Empty when all of it is played.
std::u16string describeLeftOut(const PlayableMusic& music);

/// The sentence for one of `play_error`, about the song of that name.
std::u16string playErrorText(HRESULT error, std::u16string_view song);

/// Tells of songs that fail one after the other together, while the music goes on.
class SkippedSongs {
  public:
    void add(std::u16string name);

  private:
    void tell();
    std::u16string message() const;

    /// Until the user has read of them.
    std::vector<std::u16string> names_;
    MessageWindow later_;
};

}  // namespace tovan::launcher
