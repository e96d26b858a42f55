#include "outside/recorder/sound/read_sound.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

Emphasis deEmphasisFrom(DiscReader& source, const Disc& disc, std::uint32_t block) {
    Emphasis deEmphasis = Emphasis::undone();
    const auto before = std::ranges::find_if(disc.tracks, [&](const Track& each) {
        return block + std::uint64_t{each.pregap} > each.start && block <= each.end();
    });
    if (before == disc.tracks.end() || !before->audio || !before->preEmphasis) return deEmphasis;
    std::vector<StereoSample> sound(kSamplesPerCdFrame);
    try {
        source.read(*before, block - 1, std::as_writable_bytes(std::span(sound)));
    } catch (const Failure&) {
        // A scratch there is no reason to give up what follows.
        return deEmphasis;
    }
    for (const StereoSample& sample : sound) deEmphasis(sample);
    return deEmphasis;
}

void readSound(DiscReader& source, std::uint32_t block, std::span<StereoSample> into) {
    const Disc disc = source.disc();
    const std::uint64_t end = block + std::uint64_t{into.size() / kSamplesPerCdFrame};
    const auto track = std::ranges::find_if(disc.tracks, [&](const Track& each) {
        return each.audio && block + std::uint64_t{each.pregap} >= each.start && end <= each.end();
    });
    if (track == disc.tracks.end() || into.size() % kSamplesPerCdFrame != 0)
        throw Failure(Result::invalid, "not the blocks of an audio track");
    if (!track->preEmphasis) return source.read(*track, block, std::as_writable_bytes(into));
    Emphasis deEmphasis = deEmphasisFrom(source, disc, block);
    source.read(*track, block, std::as_writable_bytes(into));
    std::ranges::transform(into, into.begin(), std::ref(deEmphasis));
}

}  // namespace tovan::recorder
