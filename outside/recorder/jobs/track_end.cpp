#include "outside/recorder/jobs/track_end.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/layout.h"

namespace tovan::recorder {

void readTrack(DiscReader& disc, const Track& track, std::uint32_t block,
               std::span<std::byte> into) {
    const std::size_t size = blockSize(track.audio);
    const std::uint32_t end = block + static_cast<std::uint32_t>(into.size() / size);
    const std::uint32_t runOut = track.end() - std::min(track.length, kRunOutBlocks);
    try {
        disc.read(track, block, into);
        return;
    } catch (const Failure&) {
        if (track.audio || end <= runOut) throw;
    }
    const std::uint32_t readable = std::max(block, runOut) - block;
    if (readable > 0) disc.read(track, block, into.first(readable * size));
    for (std::uint32_t i = std::max(block, runOut); i < end; ++i) {
        const auto one = into.subspan((i - block) * size, size);
        try {
            disc.read(track, i, one);
        } catch (const Failure&) {
            std::ranges::fill(one, std::byte{});
        }
    }
}

}  // namespace tovan::recorder
