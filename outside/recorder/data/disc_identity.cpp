#include "outside/recorder/data/disc_identity.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <span>

#include "platform/base/owned.h"

namespace tovan::recorder {

namespace {

class Sum {
  public:
    void add(std::span<const std::byte> bytes) {
        XXH3_64bits_update(state_.get(), bytes.data(), bytes.size());
    }
    void add(std::uint32_t number) { add(std::as_bytes(std::span(&number, 1))); }
    std::uint64_t result() const { return XXH3_64bits_digest(state_.get()); }

  private:
    const Owned<XXH3_state_t, XXH3_freeState> state_ = [] {
        Owned<XXH3_state_t, XXH3_freeState> state(XXH3_createState());
        XXH3_64bits_reset(state.get());
        return state;
    }();
};

/// As far as it can be read: a damaged disc is not worth a minute of tries.
void addBeginning(DiscReader& reader, const Track& track, Sum& sum) {
    constexpr std::uint32_t kBlocks = 64;
    /// What a unit corrects together, and loses together.
    constexpr std::uint32_t kRun = 16;
    std::vector<std::byte> run;
    const std::uint32_t end = track.start + std::min(track.length, kBlocks);
    for (std::uint32_t block = track.start; block < end; block += kRun) {
        run.resize(std::min(kRun, end - block) * kDataBlock);
        try {
            reader.read(track, block, run);
        } catch (const Failure&) {
            return;
        }
        sum.add(run);
    }
}

}  // namespace

std::uint64_t fingerprintOf(DiscReader& reader, const Disc& disc) {
    if (disc.tracks.empty()) return 0;
    Sum sum;
    sum.add(static_cast<std::uint32_t>(disc.medium));
    const Track* first = nullptr;
    const Track* newest = nullptr;
    for (const Track& track : disc.tracks) {
        // Pauses and codes come from the sub-channel, which has no error correction.
        for (const int fact : {static_cast<int>(track.start), track.session, int{track.audio}})
            sum.add(static_cast<std::uint32_t>(fact));
        if (track.audio) continue;
        if (!first) first = &track;
        if (!newest || newest->session != track.session) newest = &track;
    }
    // Where any block can be written, the end is only that of the medium.
    if (!disc.overwritable) sum.add(disc.used());
    if (first) addBeginning(reader, *first, sum);
    if (newest != first) addBeginning(reader, *newest, sum);
    return sum.result();
}

}  // namespace tovan::recorder
