#include "outside/recorder/drives/burn_tools.h"

#include <libburn/libburn.h>

#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"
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

void overwrite(BlockWriter& writer, const std::vector<Run>& runs, BurnTurn& turn) {
    constexpr std::uint32_t kAtOnce = 32;
    const std::vector<std::byte> nothing(kAtOnce * kDataBlock);
    std::uint64_t total = 0, done = 0;
    for (const auto& [first, end] : runs) total += end - first;
    for (const auto& [first, end] : runs) {
        for (std::uint32_t block = first; block < end; block += kAtOnce) {
            const std::uint32_t blocks = std::min(kAtOnce, end - block);
            write(writer, block, std::span(nothing).first(blocks * kDataBlock), turn);
            done += blocks;
            turn.progress().setDone(done * kSteps / total);
        }
    }
    writer.flush();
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

void overwriteDisc(BurnTarget& target, bool quick, BurnTurn& turn) {
    const std::vector<Run> runs =
        quick ? traces(target) : std::vector<Run>{{kHeadBlocks, target.before.capacity}};
    const std::vector<std::byte> head = unfinishedHead();
    writeHead(target, head, turn);
    target.setWritten(std::make_shared<Beginning>(0, head));
    overwrite(*target.writer(), runs, turn);
    writeHead(target, std::vector<std::byte>(head.size()), turn);
}

/// In place: such a disc may be full.
void endAdding(BurnTarget& target, BurnTurn& turn) {
    std::vector<std::byte> head = readHead(target.reader, target.before.tracks.front());
    removeTakesFilesMark(std::span(head).subspan(kFirstDescriptor * kDataBlock));
    formatIfNeeded(target, turn, DiscFate::begun);
    turn.progress().begin(Stage::closing, 0);
    target.refuseOther();
    turn.progress().setFate(DiscFate::begun);
    writeHead(target, head, turn);
    target.setWritten(std::make_shared<Beginning>(0, head));
}

}  // namespace

void write(BlockWriter& writer, std::uint32_t block, std::span<const std::byte> blocks,
           BurnTurn& turn) {
    for (;; std::this_thread::sleep_for(std::chrono::milliseconds(20))) {
        turn.poll();
        turn.progress().throwIfCancelled();
        if (writer.write(block, blocks)) return;
    }
}

void writeHead(BurnTarget& target, std::span<const std::byte> head, BurnTurn& turn) {
    const auto writer = target.writer();
    write(*writer, 0, head, turn);
    writer->flush();
}

bool formatIfNeeded(BurnTarget& target, BurnTurn& turn, DiscFate ifBrokenOff) {
    const Disc& before = target.before;
    const auto blocks = sizeOnceFormatted(target.drive);
    const Medium medium = profileOf(target.drive).medium;
    const bool isHalfDone =
        medium == Medium::dvdPlusRw &&
        target.device.recorder().backgroundFormat() == Mmc::BackgroundFormat::ended;
    // libburn enlarges the format of a DVD-RW while it writes.
    if (!(blocks || isHalfDone) || medium == Medium::dvdMinusRw) return false;
    turn.progress().begin(Stage::erasing, kSteps);
    const Mmc unit = target.unit();
    // A format that goes on where it has ended leaves the files alone, unless it is broken off.
    turn.progress().setFate(before.blank() ? DiscFate::erasing : ifBrokenOff);
    unit.format(medium, blocks.value_or(0));
    waitUntilErased(unit, turn.progress());
    // That takes long enough for somebody to change the disc, and the unit says no word of it.
    if (!target.isAsBefore())
        throw Failure(Result::notBlank, "another disc has come in during the format");
    if (before.blank()) turn.progress().setFate(DiscFate::erased);
    return true;
}

void eraseDisc(BurnTarget& target, bool quick, BurnTurn& turn) {
    if (!target.before.overwritable) {
        if (burn_disc_erasable(target.drive) != 1) throw Failure(Result::notPossible);
        turn.progress().begin(Stage::erasing, kSteps);
        const Mmc unit = target.unit();
        turn.progress().setFate(DiscFate::erasing);
        unit.blank(quick);
        waitUntilErased(unit, turn.progress());
    } else if (!sizeOnceFormatted(target.drive)) {
        formatIfNeeded(target, turn, DiscFate::erasing);
        turn.progress().begin(Stage::erasing, kSteps);
        turn.progress().setFate(DiscFate::erasing);
        overwriteDisc(target, quick, turn);
    }
    turn.progress().setDone(kSteps);
}

void withdrawTracks(BurnTarget& target, Progress& progress) try {
    const Mmc unit = target.unit();
    progress.beginWithdrawing(kSteps);
    unit.blank(true);
    waitUntilErased(unit, progress);
} catch (const Failure& failure) {
    trace("withdraw", failure.what());
}

void closeDisc(BurnTarget& target, BurnTurn& turn) {
    burn_drive* const drive = target.drive;
    const Disc& disc = target.before;
    if (disc.takesFiles()) return endAdding(target, turn);
    // libburn has no way to close a DVD-R with two layers.
    if (disc.state != DiscState::appendable || disc.overwritable ||
        (disc.medium == Medium::dvdMinusR && disc.layers > 1))
        throw Failure(Result::notPossible);
    turn.progress().begin(Stage::closing, 0);
    turn.progress().awaitGoAhead();
    target.refuseOther();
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
