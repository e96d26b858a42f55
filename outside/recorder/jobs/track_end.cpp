/*
 * Reads blocks of a track and puts empty ones in place of the run-out that a CD does not give.
 * readTrack() and readRawTrack() share readAroundRunOut() and differ in block size, in how they
 * read, and in the header that an empty raw block needs. A normal read costs one call; only a
 * failed one that reaches the run-out is taken apart.
 */
#include "outside/recorder/jobs/track_end.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/data/iso_import.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"

namespace tovan::recorder {

namespace {

// When the folders cannot be read either, no file is known to lie there, and the block counts as
// run-out.
bool isInFile(DiscReader& disc, const Track& track, std::uint32_t block) try {
    // This spares most discs the reading of their folders.
    const std::uint64_t volume = volumeBlocks(disc, track);
    if (track.start + volume <= block) return false;
    // The end of an extent is not part of it: one from 990 to 1000 holds block 999 but not 1000.
    return std::ranges::any_of(fileExtents(importSession(disc, track).get()), [&](Extent file) {
        return file.first <= block && block < file.end;
    });
} catch (const Failure&) {
    return false;
}

/// `read` fills room for blocks of `size` bytes; `addHeader` completes one that is all zeros.
void readAroundRunOut(DiscReader& disc, const Track& track, std::uint32_t block,
                      std::span<std::byte> into, std::size_t size, auto read, auto addHeader) {
    const std::uint32_t end = block + static_cast<std::uint32_t>(into.size() / size);
    // The minimum keeps a track shorter than the run-out from starting it before the track. With
    // two blocks of run-out, a track from 0 to 1000 has it at 998.
    const std::uint32_t runOut = track.end() - std::min(track.length, kRunOutBlocks);
    try {
        read(block, into);
        return;
    } catch (const Failure&) {
        if (track.audio || end <= runOut || disc.disc().family() != Family::cd) throw;
    }
    const std::uint32_t readable = std::max(block, runOut) - block;
    // What lies before the run-out has to be readable, so a failure here goes to the caller. For
    // blocks 990 to 1000 these are the first eight; 998 and 999 are then tried singly.
    if (readable > 0) read(block, into.first(readable * size));
    for (std::uint32_t i = std::max(block, runOut); i < end; ++i) {
        const auto one = into.subspan((i - block) * size, size);
        try {
            read(i, one);
        } catch (const Failure& failure) {
            // Without this, a disc or image that has gone would read as empty blocks. It is asked
            // first, so that no folders are looked for on it.
            const bool isGone = failure.result == Result::discGone || isImageGone(failure.result);
            if (isGone || isInFile(disc, track, i)) throw;
            // The failed read may have left something in the room, and addHeader() expects zeros.
            std::ranges::fill(one, std::byte{});
            addHeader(i, one);
        }
    }
}

}  // namespace

void readTrack(DiscReader& disc, const Track& track, std::uint32_t block,
               std::span<std::byte> into) {
    readAroundRunOut(
        disc, track, block, into, blockSize(track.audio),
        [&](std::uint32_t at, std::span<std::byte> room) { disc.read(track, at, room); },
        [](std::uint32_t, std::span<std::byte>) {});
}

void readRawTrack(DiscReader& disc, const Track& track, std::uint32_t block,
                  std::span<std::byte> into) {
    readAroundRunOut(
        disc, track, block, into, kAudioBlock,
        [&](std::uint32_t at, std::span<std::byte> room) { disc.readRaw(at, room); },
        [](std::uint32_t at, std::span<std::byte> room) { putRawHeader(at, 2, room); });
}

}  // namespace tovan::recorder
