#include "outside/recorder/data/disc_identity.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <span>

#include "outside/recorder/data/used_places.h"
#include "outside/recorder/data/volume_head.h"

namespace tovan::recorder {

namespace {

std::uint64_t sumOf(std::span<const std::byte> bytes) {
    return XXH3_64bits(bytes.data(), bytes.size());
}

/// As far as it can be read: a damaged disc is not worth a minute of tries.
void addBeginning(DiscReader& reader, const Track& track, std::vector<std::uint64_t>& runs) {
    constexpr std::uint32_t kBlocks = 64;
    /// What a unit corrects together, and loses together.
    constexpr std::uint32_t kRun = 16;
    std::vector<std::byte> run;
    const std::uint32_t end = track.start + std::min(track.length, kBlocks);
    bool isReadable = true;
    for (std::uint32_t block = track.start; block < end; block += kRun) {
        run.resize(std::min(kRun, end - block) * kDataBlock);
        try {
            if (isReadable) reader.read(track, block, run);
        } catch (const Failure&) {
            isReadable = false;
        }
        runs.push_back(isReadable ? sumOf(run) : 0);
    }
}

}  // namespace

Fingerprint fingerprintOf(DiscReader& reader, const Disc& disc) {
    const bool hasNoVolume = disc.overwritable && disc.state == DiscState::closed;
    if (disc.tracks.empty() && !hasNoVolume) return {};
    std::vector<std::uint32_t> layout;
    const Track* first = nullptr;
    const Track* newest = nullptr;
    for (const Track& track : disc.tracks) {
        // Pauses and codes come from the sub-channel, which has no error correction.
        layout.insert(layout.end(),
                      {track.start, static_cast<std::uint32_t>(track.session), track.audio});
        if (track.audio) continue;
        if (!first) first = &track;
        if (!newest || newest->session != track.session) newest = &track;
    }
    // Where any block can be written, the end is only that of the medium.
    if (!disc.overwritable) layout.push_back(disc.used());
    Fingerprint found{.layout = sumOf(std::as_bytes(std::span(layout)))};
    if (first) {
        addBeginning(reader, *first, found.runs);
        if (!std::ranges::count(found.runs, 0)) found.created = volumeCreated(reader, *first);
    }
    if (newest != first) addBeginning(reader, *newest, found.runs);
    // The beginning of one without a file system may hold only zeros.
    if (hasNoVolume)
        for (const std::uint32_t place : usedPlaces(reader, disc.capacity, 1))
            addBeginning(reader, {.start = place, .length = disc.capacity - place}, found.runs);
    return found;
}

}  // namespace tovan::recorder
