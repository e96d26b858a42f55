#include "outside/recorder/drives/burn_tools.h"

#include <libburn/libburn.h>

#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"
#include "outside/recorder/data/disc_identity.h"
#include "outside/recorder/data/used_places.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/drives/burn_media.h"

namespace tovan::recorder {

using namespace burn;

namespace {

constexpr std::uint64_t kSteps = 1000;

/// Neither blanking nor formatting can be broken off. libburn, which has both, waits for ever when
/// the disc is forced out.
void waitUntilErased(const Mmc& unit, Progress& progress) {
    for (;;) {
        // At first a unit may still seem ready.
        std::this_thread::sleep_for(std::chrono::seconds(1));
        const auto share = unit.shareOfWork();
        if (!share) return;
        progress.setDone(static_cast<std::uint64_t>(*share * kSteps));
    }
}

/// Blocks that lie behind each other.
struct Run {
    std::uint32_t first;
    std::uint32_t end;
};

void overwrite(const BurnTarget& target, const std::vector<Run>& runs, BurnTurn& turn) {
    constexpr std::uint32_t kAtOnce = 32;
    std::vector<char> nothing(kAtOnce * kDataBlock);
    std::uint64_t total = 0, done = 0;
    for (const auto& [first, end] : runs) total += end - first;
    for (const auto& [first, end] : runs) {
        for (std::uint32_t block = first; block < end; block += kAtOnce) {
            turn.poll();
            turn.progress().throwIfCancelled();
            const std::uint32_t blocks = std::min(kAtOnce, end - block);
            const bool flushes = block + blocks == end;
            if (burn_random_access_write(target.drive, off_t{block} * off_t{kDataBlock},
                                         nothing.data(), static_cast<off_t>(blocks * kDataBlock),
                                         flushes) != 1)
                turn.fail(Result::writeFailed);
            done += blocks;
            turn.progress().setDone(done * kSteps / total);
        }
    }
}

/// Nothing has to go but what leads to the files, and what shows that there are any.
std::vector<Run> traces(const BurnTarget& target) {
    constexpr std::uint32_t kLeadingBlocks = 320;
    const std::uint32_t capacity = target.before.capacity;
    std::vector<Run> runs{{kHeadBlocks, std::min(kLeadingBlocks, capacity)}};
    for (const std::uint32_t place : usedPlaces(target.reader, capacity))
        if (place >= kLeadingBlocks) runs.push_back({place, std::min(place + kPlace, capacity)});
    return runs;
}

void overwriteDisc(const BurnTarget& target, bool quick, BurnTurn& turn) {
    std::vector<std::byte> head = unfinishedHead();
    writeHead(target.drive, head, turn);
    overwrite(target,
              quick ? traces(target) : std::vector<Run>{{kHeadBlocks, target.before.capacity}},
              turn);
    std::ranges::fill(head, std::byte{});
    writeHead(target.drive, head, turn);
}

}  // namespace

void writeHead(burn_drive* drive, std::span<const std::byte> head, BurnTurn& turn) {
    std::vector<char> bytes(head.size());
    std::ranges::transform(head, bytes.begin(), [](std::byte b) { return static_cast<char>(b); });
    if (burn_random_access_write(drive, 0, bytes.data(), static_cast<off_t>(bytes.size()), 1) != 1)
        turn.fail(Result::writeFailed);
}

bool formatIfNeeded(const BurnTarget& target, BurnTurn& turn, DiscFate ifBrokenOff) {
    const auto& [drive, device, reader, before] = target;
    const auto blocks = sizeOnceFormatted(drive);
    const Medium medium = profileOf(drive).medium;
    const bool isHalfDone = medium == Medium::dvdPlusRw &&
                            device.recorder().backgroundFormat() == Mmc::BackgroundFormat::ended;
    // libburn enlarges the format of a DVD-RW while it writes.
    if (!(blocks || isHalfDone) || medium == Medium::dvdMinusRw) return false;
    turn.progress().begin(Stage::erasing, kSteps);
    const Mmc unit = device.recorder();
    // A format that goes on where it has ended leaves the files alone, unless it is broken off.
    turn.progress().setFate(before.blank() ? DiscFate::erasing : ifBrokenOff);
    unit.format(medium, blocks.value_or(0));
    waitUntilErased(unit, turn.progress());
    burn_drive_re_assess(drive, 0);
    // That takes long enough for somebody to change the disc, and the unit says no word of it.
    if (!isSameDisc(describeDisc(drive, device, reader), before))
        throw Failure(Result::notBlank, "another disc has come in during the format");
    if (before.blank()) turn.progress().setFate(DiscFate::erased);
    return true;
}

void eraseDisc(const BurnTarget& target, bool quick, BurnTurn& turn) {
    const auto& [drive, device, reader, disc] = target;
    if (!disc.overwritable) {
        if (burn_disc_erasable(drive) != 1) throw Failure(Result::notPossible);
        turn.progress().begin(Stage::erasing, kSteps);
        const Mmc unit = device.recorder();
        turn.progress().setFate(DiscFate::erasing);
        unit.blank(quick);
        waitUntilErased(unit, turn.progress());
    } else if (!sizeOnceFormatted(drive)) {
        formatIfNeeded(target, turn, DiscFate::erasing);
        turn.progress().begin(Stage::erasing, kSteps);
        turn.progress().setFate(DiscFate::erasing);
        overwriteDisc(target, quick, turn);
    }
    turn.progress().setDone(kSteps);
}

void withdrawTracks(Device& device, Progress& progress) try {
    progress.beginWithdrawing(kSteps);
    const Mmc unit = device.recorder();
    unit.blank(true);
    waitUntilErased(unit, progress);
} catch (const Failure& failure) {
    trace("withdraw", failure.what());
}

void closeDisc(burn_drive* drive, const Disc& disc, BurnTurn& turn) {
    // libburn has no way to close a DVD-R with two layers.
    if (disc.state != DiscState::appendable || disc.overwritable ||
        (disc.medium == Medium::dvdMinusR && disc.layers > 1))
        throw Failure(Result::notPossible);
    turn.progress().begin(Stage::closing, 0);
    turn.progress().setFate(DiscFate::begun);
    const Owned<burn_write_opts, burn_write_opts_free> settings(burn_write_opts_new(drive));
    burn_write_opts_set_multi(settings.get(), 0);
    burn_write_opts_set_write_type(settings.get(), BURN_WRITE_TAO, BURN_BLOCK_MODE1);
    // This answers 1 even when the unit has refused.
    const bool closed = burn_disc_close_damaged(settings.get(), 1) == 1 &&
                        burn_drive_wrote_well(drive) == 1 && burn_drive_re_assess(drive, 0) == 1 &&
                        burn_disc_get_status(drive) == BURN_DISC_FULL;
    if (!closed) turn.fail(Result::writeFailed);
}

}  // namespace tovan::recorder
