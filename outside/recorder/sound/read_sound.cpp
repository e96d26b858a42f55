#include "outside/recorder/sound/read_sound.h"

#include <algorithm>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/sound/emphasis.h"

namespace tovan::recorder {

void readSound(DiscReader& source, std::uint32_t block, std::span<StereoSample> into) {
    const Disc disc = source.disc();
    const std::uint64_t end = block + std::uint64_t{into.size() / kSamplesPerCdFrame};
    const auto track = std::ranges::find_if(disc.tracks, [&](const Track& each) {
        return each.audio && block + std::uint64_t{each.pregap} >= each.start && end <= each.end();
    });
    if (track == disc.tracks.end() || into.size() % kSamplesPerCdFrame != 0)
        throw Failure(Result::invalid, "not the blocks of an audio track");
    if (!track->preEmphasis) return source.read(*track, block, std::as_writable_bytes(into));

    // The filter settles on the block before, so that pieces join without a click.
    const std::uint32_t before = block > track->start ? 1 : 0;
    std::vector<StereoSample> sound(before * kSamplesPerCdFrame + into.size());
    source.read(*track, block - before, std::as_writable_bytes(std::span(sound)));
    Emphasis deEmphasis = Emphasis::undone();
    for (StereoSample& sample : sound) sample = deEmphasis(sample);
    std::ranges::copy(std::span(sound).last(into.size()), into.begin());
}

}  // namespace tovan::recorder
