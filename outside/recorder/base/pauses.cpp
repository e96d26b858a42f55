#include "outside/recorder/base/pauses.h"

#include <algorithm>

namespace tovan::recorder {

namespace {

/// Silence has to be read to its end, sound shows at once.
bool holdsSound(const Track& track, const ReadSound& read) {
    constexpr std::uint32_t kRun = 25;
    std::vector<std::byte> run;
    for (std::uint32_t left = track.pregap; left > 0; left -= std::min(kRun, left)) {
        run.resize(std::min(kRun, left) * kAudioBlock);
        read(track, track.start - left, run);
        if (std::ranges::any_of(run, [](std::byte each) { return each != std::byte{}; }))
            return true;
    }
    return false;
}

}  // namespace

void listenToPauses(Disc& disc, const ReadSound& read) {
    for (Track& track : disc.tracks) {
        try {
            track.soundInPause = track.audio && holdsSound(track, read);
        } catch (const Failure&) {
            // What cannot be read now may be had by who saves the track, and tries longer.
            track.soundInPause = true;
        }
    }
}

}  // namespace tovan::recorder
