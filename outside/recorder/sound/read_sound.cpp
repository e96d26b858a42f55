/*
 * Reads blocks of an audio track as a player would sound them, taking off pre-emphasis where the
 * track has it. The blocks are matched to one track, then a filter is settled on the block before
 * them, and last the sound is read and filtered in place. A track without pre-emphasis is read
 * straight into the caller's buffer.
 */
#include "outside/recorder/sound/read_sound.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

namespace {

/// Of the audio track in which all these blocks are heard, or in whose pause they lie.
std::size_t indexOf(const Disc& disc, std::uint32_t block, std::uint64_t end) {
    std::size_t index = 0;
    for (; index < disc.tracks.size(); ++index) {
        const Track track = heardTrack(disc, index);
        // The pause is added on the left, in 64 bits, because taking it from the unsigned start
        // could wrap around.
        if (track.audio && block + std::uint64_t{track.pregap} >= track.start && end <= track.end())
            break;
    }
    return index;
}

}  // namespace

Emphasis deEmphasisFrom(DiscReader& source, const Disc& disc, std::uint32_t block) {
    Emphasis deEmphasis = Emphasis::undone();
    // Looks for the track that holds `block - 1`: with a start of 1000, a pause of 150 and an end
    // of 5000, blocks 851 to 5000 match.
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
    // The results are dropped, as only the state left in the filter counts.
    for (const StereoSample& sample : sound) deEmphasis(sample);
    return deEmphasis;
}

void readSound(DiscReader& source, std::uint32_t block, std::span<StereoSample> into) {
    const Disc disc = source.disc();
    const std::uint64_t end = block + std::uint64_t{into.size() / kSamplesPerCdFrame};
    const std::size_t index = indexOf(disc, block, end);
    if (index == disc.tracks.size() || into.size() % kSamplesPerCdFrame != 0)
        throw Failure(Result::invalid, "not the blocks of an audio track");
    const Track& track = disc.tracks[index];
    if (!track.preEmphasis) return source.read(track, block, std::as_writable_bytes(into));
    Emphasis deEmphasis = deEmphasisFrom(source, disc, block);
    source.read(track, block, std::as_writable_bytes(into));
    std::ranges::transform(into, into.begin(), std::ref(deEmphasis));
}

}  // namespace tovan::recorder
