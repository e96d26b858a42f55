#include "outside/recorder/drives/burn_target.h"

#include <libburn/libburn.h>

#include <algorithm>
#include <functional>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/drives/burn_media.h"
#include "outside/recorder/images/raw_block.h"

namespace tovan::recorder {

namespace {

/// Four seconds, since songs begin with silence.
constexpr std::uint32_t kSoundBlocks = 300;
/// The head is the same on all discs that are not finished. What follows tells of the files.
constexpr std::uint32_t kDataBlocks = 2 * kHeadBlocks;

bool isSilent(std::span<const std::byte> bytes) {
    return std::ranges::all_of(bytes, [](std::byte each) { return each == std::byte{}; });
}

/// Whoever is the first to ask hears that a disc has come in, be it the same again.
void readDespiteNews(const std::function<void()>& read) {
    try {
        read();
    } catch (const Failure& failure) {
        if (failure.result != Result::discGone) throw;
        read();
    }
}

}  // namespace

class Beginning::Source : public BlockSource {
  public:
    Source(std::unique_ptr<BlockSource> blocks, std::shared_ptr<Beginning> kept, std::size_t size)
        : blocks_(std::move(blocks)), kept_(std::move(kept)), missing_(size) {}

    void read(std::span<std::byte> into) override {
        blocks_->read(into);
        const std::span<const std::byte> beginning = into.first(std::min(into.size(), missing_));
        kept_->bytes_.insert(kept_->bytes_.end(), beginning.begin(), beginning.end());
        missing_ -= beginning.size();
    }

  private:
    const std::unique_ptr<BlockSource> blocks_;
    const std::shared_ptr<Beginning> kept_;
    std::size_t missing_;
};

std::shared_ptr<const Beginning> Beginning::of(Recording& recording, const Disc& before) {
    // Before a later session, some units count its pause and others do not.
    if (before.family() == Family::cd && !before.blank()) return nullptr;
    NewTrack& first = recording.tracks.front();
    const std::shared_ptr<Beginning> kept(new Beginning(before.nextWritable, first));
    const std::uint32_t blocks =
        std::min(first.total(), kept->isAudio_ ? kSoundBlocks : kDataBlocks);
    first.blocks =
        std::make_unique<Source>(std::move(first.blocks), kept, blocks * first.bytesPerBlock());
    return kept;
}

Beginning::Found Beginning::lookFor(Device& device) const try {
    if (isSilent(bytes_)) return Found::nothing;
    std::vector<std::byte> found(bytes_.size());
    readDespiteNews(
        [&] { isRaw_ ? device.readRaw(block_, found) : device.readData(block_, found); });
    if (isSilent(found)) return Found::nothing;
    if (isAudio_ && modeOfRawBlock(found) == 0)
        return isSound(found) ? Found::itself : Found::nothing;
    return isData(found) ? Found::itself : Found::other;
} catch (const Failure& unreadable) {
    trace("beginning", unreadable.what());
    return Found::nothing;
}

/// Units shift sound by some samples, to either side.
bool Beginning::isSound(std::span<const std::byte> found) const {
    constexpr std::size_t kReach = 5 * kAudioBlock, kSample = 2 * kAudioBlock;
    if (bytes_.size() < 2 * kReach + kSample) return false;
    const auto heard = std::span(bytes_).subspan(kReach, bytes_.size() - 2 * kReach);
    const auto sound =
        std::ranges::find_if(heard, [](std::byte each) { return each != std::byte{}; });
    const auto left = heard.subspan(sound - heard.begin());
    return left.size() >= kSample && !std::ranges::search(found, left.first(kSample)).empty();
}

bool Beginning::isData(std::vector<std::byte> found) const {
    std::vector<std::byte> written = bytes_;
    if (isRaw_) {
        clearAllButPayload(written);
        clearAllButPayload(found);
    }
    return found == written;
}

// Opening a unit has the kernel ask it for news, which the first command would hear otherwise. So
// the disc is looked at after that.
Mmc BurnTarget::unit() {
    Mmc unit = device.recorder();
    refuseOther();
    return unit;
}

std::unique_ptr<BlockWriter> BurnTarget::writer(bool fast) {
    std::unique_ptr<BlockWriter> writer = device.writer(fast);
    refuseOther();
    return writer;
}

void BurnTarget::refuseOther() {
    if (written_) return findWritten();
    // A unit also tells of a new disc when it has formatted one.
    if (device.discNumber() != number_ && !isAsBefore())
        throw Failure(Result::discGone, "another disc is in");
}

/// libburn may have kept to itself that another disc has come in, so only the disc can tell.
void BurnTarget::findWritten() {
    const Beginning::Found found = written_->lookFor(device);
    if (found == Beginning::Found::itself) return;
    if (found == Beginning::Found::other) throw Failure(Result::discGone, "another disc is in");
    // Some units read nothing before the session is closed.
    if (device.discNumber() != number_ || !device.recorder().hasOpenSession())
        throw Failure(Result::writeFailed, "what was written is not found");
}

void BurnTarget::beginWriting(std::shared_ptr<const Beginning> beginning, Progress& progress) {
    // Whoever thinks it over gives others the time to change the disc.
    if (progress.awaitGoAhead() && !isAsBefore())
        throw Failure(Result::discGone, "another disc is in");
    refuseOther();
    written_ = std::move(beginning);
}

bool BurnTarget::isAsBefore() {
    number_ = device.discNumber();
    burn::burn_drive_re_assess(drive, 0);
    return isSameDisc(describeDisc(drive, device, reader), before);
}

bool BurnTarget::isOther(const Disc& now) const {
    return written_ && !now.blank() && !now.incomplete && !isSameDisc(now, before) &&
           written_->lookFor(device) == Beginning::Found::other;
}

}  // namespace tovan::recorder
