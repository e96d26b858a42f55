#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

/// Sums over what went to a disc, one for each run of data and each block of sound, so that the
/// disc can be checked by reading it once.
struct Checksums {
    struct Of {
        Track track;
        std::vector<std::uint64_t> sums;
        bool mode2 = false;
    };
    std::vector<Of> tracks;

    bool empty() const { return tracks.empty(); }
};

/// Has the sums taken while the recording is read. `placed` tells where its tracks will lie. The
/// result is complete once the recording has been read to its end, and must outlive it.
std::unique_ptr<Checksums> takeChecksums(Recording& recording, std::span<const Track> placed);

/// Reads the disc and throws `different` where it does not hold what was sent to it. Sound may be
/// shifted by a few blocks, as units do it, and then its very first and last blocks are lost: these
/// are left out.
void verify(DiscReader& disc, const Checksums& checksums, Progress& progress);

}  // namespace tovan::recorder
