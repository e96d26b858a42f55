/*
 * Turns block counts and elapsed seconds into a phase, a percentage and the time left. For a
 * recording, each update finds the phase first, then the expected end, then the percentage, since
 * each builds on the one before. The expected end comes from the promised speed until a rate has
 * been measured. An erase goes by its expected duration until the drive reports progress.
 */
#include "engine/disclib/write_progress.h"

#include <algorithm>

namespace tovan::engine {
namespace {

/// Before this many blocks drives still find their speed.
constexpr std::uint32_t kFirstBlocks = 1024;
constexpr std::uint32_t kSteadyBlocks = 4096;
// In seconds. Each measurement covers more than this, so that short stalls weigh less.
constexpr int kBetweenMarks = 10;
/// Slower than this the drive stands still, and says nothing of its speed.
constexpr int kSlowest = 30;
/// Of the whole; the rest goes to ending the disc.
constexpr int kPercentForWriting = 75;
/// An erase counts in thousandths.
constexpr std::uint32_t kWhole = 1000;
/// Nobody believes in the last seconds before they are over.
constexpr int kMostPercent = 98;

int percentOf(std::uint64_t part, std::uint64_t whole) {
    return whole ? static_cast<int>(std::min<std::uint64_t>(part * 100 / whole, 100)) : 0;
}

}  // namespace

void WriteProgress::update(std::uint32_t done, std::uint32_t total, int now, JobStatus& status) {
    // With both counts at 0, findPhase() would take the disc for written.
    if (done > 0) findPhase(done, total, now);
    estimate(done, total, now);
    status.phase = phase_;
    // The previous percentage is the lower bound, so the figure never falls. The same status has
    // to come back each time, with at most kMostPercent in it.
    status.percent = std::clamp(percent(done, total, now), status.percent, kMostPercent);
    status.timeLeft = status.percent == kMostPercent ? 0 : std::max(expected_ - now, 0);
}

void WriteProgress::findPhase(std::uint32_t done, std::uint32_t total, int now) {
    if (done >= total) {
        phase_ = JobPhase::leadOut;
        if (!written_) written_ = now;
    } else if (phase_ == JobPhase::leadIn && done >= kFirstBlocks) {
        phase_ = JobPhase::writing;
        secondsBefore_ = now;
    }
    if (!mark_ && done > kSteadyBlocks) mark_ = {now, done};
}

void WriteProgress::estimate(std::uint32_t done, std::uint32_t total, int now) {
    if (phase_ == JobPhase::leadOut) {
        // When ending takes longer than planned, the expected end moves along with now, and the
        // time left stays 0.
        expected_ = *written_ + std::max(secondsToEnd_, now - *written_);
    } else if (phase_ == JobPhase::leadIn && speed_ > 0 && total > 0) {
        expected_ = secondsToEnd_ + secondsBefore_ + static_cast<int>(total) / speed_;
    } else if (phase_ == JobPhase::writing && mark_ && now > mark_->time + kBetweenMarks &&
               total - done > kFirstBlocks) {
        // With a mark at 5 s and 5000 blocks, and 16000 of 100000 done at 16 s, the rate is 1000.
        // With 20 s for the end, that gives 20 + 84 + 16 = 120. A rate too slow to count moves the
        // mark but keeps the old estimate.
        const int rate = static_cast<int>(done - mark_->done) / (now - mark_->time);
        if (rate > kSlowest) {
            expected_ = secondsToEnd_ + static_cast<int>(total - done) / rate + now;
            measured_ = true;
        }
        mark_ = {now, done};
    }
}

int WriteProgress::percent(std::uint32_t done, std::uint32_t total, int now) const {
    const int byTime = percentOf(static_cast<std::uint64_t>(now), expected_);
    if (phase_ == JobPhase::leadOut || (Build::trustsMeasuredSpeed && measured_)) return byTime;
    // With no counts to go by, the figure creeps up by one percent every five seconds.
    if (done == 0 || total == 0) return now / 5;
    const int writing = Build::trustsMeasuredSpeed && speed_ > 0 ? byTime : percentOf(done, total);
    return writing * kPercentForWriting / 100;
}

EraseProgress::EraseProgress(const recorder::Disc& disc, bool quick, int speed)
    : expected_(secondsToErase(disc, quick, speed)) {}

void EraseProgress::update(std::uint32_t done, int now, JobStatus& status) {
    // Time counts from the first update, not from the start of the job.
    if (!begun_) begun_ = now;
    now -= *begun_;
    countdown_.update(Done{done, kWhole}, now);
    // Stays set once the drive has reported anything, so a later 0 is taken as its word.
    tellsProgress_ |= done > 0;
    const std::uint32_t byTime = expected_ ? now * kWhole / expected_ : 0;
    status.phase = JobPhase::erasing;
    // The last percent is left to the end itself.
    status.total = kWhole;
    status.current = std::min(tellsProgress_ ? done : byTime, kWhole * 99 / 100);
    status.percent = static_cast<int>(status.current / 10);
    status.timeLeft = tellsProgress_ ? countdown_.secondsLeft() : std::max(expected_ - now, 0);
}

int secondsToErase(const recorder::Disc& disc, bool quick, int speed) {
    struct Duration {
        recorder::Medium medium;
        int quick;
        int full;
    };
    using enum recorder::Medium;
    static constexpr Duration atSingleSpeed[] = {
        {cdRw, 103, 2000},
        {dvdMinusRw, 92, 3480},
        {dvdRam, 8, Build::fullEraseOfDvdRam},
        {dvdPlusRw, 9, Build::fullEraseOfDvdPlusRw},
        {bdRe, 5, Build::fullEraseOfBdRe},
    };
    const auto* const found = std::ranges::find(atSingleSpeed, disc.medium, &Duration::medium);
    // update() takes 0 as an unknown duration and then shows no progress by time.
    if (found == std::end(atSingleSpeed)) return 0;
    const int seconds = quick ? found->quick : found->full;
    if (disc.family() == recorder::Family::bluRay) {
        if (!Build::eraseFollowsBluRaySpeed) return seconds;
        return seconds * disc.layers / std::max(speed / 100, 1);
    }
    // At speed 400 a quick erase of a DVD-RW takes 92 * 100 / 400 = 23 seconds. A quick one of a
    // CD-RW at 1000 is divided by 1000 / 100 / 2 = 5, which gives 20.
    if (disc.family() == recorder::Family::dvd) return speed ? seconds * 100 / speed : seconds;
    // CDs are erased at half their speed.
    return seconds / std::max(speed / 100 / 2, 1);
}

}  // namespace tovan::engine
