#include "outside/recorder/jobs/recorder.h"

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/fifo.h"
#include "outside/recorder/base/stoppable_blocks.h"
#include "outside/recorder/base/trace.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/jobs/first_blocks.h"

namespace tovan::recorder {

namespace {

void refuseUnfaithful(const Recording& recording, const Disc& target) {
    if (recording.hasMode2() && target.family() != Family::cd)
        throw Failure(Result::notPossible, "only a CD has mode 2");
    if (!recording.upc.empty() && !isUpc(recording.upc))
        throw Failure(Result::notPossible, "not a UPC: " + recording.upc);
    for (const NewTrack& each : recording.tracks) {
        if (!each.track.isrc.empty() && !isIsrc(each.track.isrc))
            throw Failure(Result::notPossible, "not an ISRC: " + each.track.isrc);
    }
}

/// The disc may have been changed since the recording was prepared. On another the files would lie
/// where nobody finds them, and hide those that are there. Sound can lie anywhere.
void refuseOtherDisc(const Recording& recording, const Disc& target) {
    if (recording.tracks.front().track.audio) return;
    const bool isMeant = recording.start ? recording.start == target.nextWritable : target.blank();
    if (!isMeant) throw Failure(recording.start ? Result::discGone : Result::notBlank);
}

}  // namespace

/// Whether it worked or not, the disc is not what it was.
class Recorder::Change {
  public:
    Change(Recorder& recorder, Progress& progress)
        : recorder_(recorder), hold_(holdUnit(*recorder.drive_, &progress)) {}
    ~Change() { recorder_.look(); }

    bool isOfRealUnit() const { return hold_.has_value(); }

  private:
    Recorder& recorder_;
    std::optional<Progress::Hold> hold_;
};

void Recorder::look() {
    // While its tray moves a unit seems to be empty.
    if (tray_.result() != Result::running && !isReloading_) known_.look(*drive_);
}

void Recorder::lookAtNewDisc() {
    known_.trayMoved(UnitStatus::becomingReady);
    look();
}

UnitStatus Recorder::status() {
    return tray_.result() == Result::running ? UnitStatus::moving : drive_->status();
}

void Recorder::move(MoveDisc move) {
    drive_->move(move);
    known_.trayMoved(move == MoveDisc::eject ? UnitStatus::trayOpen : UnitStatus::becomingReady);
}

void Recorder::moveDisc(MoveDisc move, bool wait) {
    // A tray that is only simulated moves in no time, so nobody finds it on its way.
    if (wait || (drive_->features() & kSimulated)) return this->move(move);
    if (tray_.result() == Result::running) throw Failure(Result::busy);
    known_.trayMoved(UnitStatus::moving);
    tray_.start([this, move](Progress& progress) {
        const Progress::Hold hold(progress);
        this->move(move);
    });
}

void Recorder::record(Recording recording, WriteOptions options, Progress& progress) {
    if (recording.total() == 0) throw Failure(Result::nothingToWrite);
    const Change change(*this, progress);
    const Reserved reserved(*drive_);
    // All that follows holds for the disc that is in by then, and none is erased only to wait.
    const auto turn = drive_->awaitTurn(progress);
    Disc planned = targetOf(*drive_, options);
    if (planned.state == DiscState::closed) throw Failure(Result::notBlank);
    if (!(options.flags & kTestOnly)) refuseOtherDisc(recording, planned);
    refuseUnfaithful(recording, planned);
    if (change.isOfRealUnit()) {
        for (NewTrack& each : recording.tracks)
            each.blocks = std::make_unique<StoppableBlocks>(std::move(each.blocks), progress);
    }
    drive_->adapt(recording, options, planned);
    planned.capacity += options.overburn;
    const std::size_t first = placeTracks(planned, recording);
    auto checksums = takeChecksums(recording, std::span(planned.tracks).subspan(first));
    if (options.erases) {
        // A unit's fifo is full before the first block is written.
        readFirstBlocks(recording, fifoBytesOf(options), progress);
        eraseFor(*options.erases, progress);
    }
    written_.store(nullptr);
    drive_->write(recording, options, progress);
    if (options.flags & kTestOnly) return;
    written_ = std::move(checksums);
    progress.setFate(DiscFate::complete);
}

/// Whatever can keep the recording from its beginning has had its chance by then, and has left the
/// disc as it was.
void Recorder::eraseFor(const UsedDisc& used, Progress& progress) {
    look();
    if (state().reading != used.reading)
        throw Failure(Result::discGone, "another disc has come in");
    drive_->erase(used.disc, used.quick, progress);
    look();
}

void Recorder::erase(const Disc& meant, bool quick, Progress& progress) {
    const Change change(*this, progress);
    drive_->erase(meant, quick, progress);
}

void Recorder::close(Progress& progress) {
    const Change change(*this, progress);
    drive_->close(progress);
    progress.setFate(DiscFate::complete);
}

void Recorder::verify(Progress& progress) {
    const std::shared_ptr<const Checksums> written = written_;
    if (!written) throw Failure(Result::notPossible, "nothing to compare with");
    const auto hold = holdUnit(*drive_, &progress);
    try {
        compare(*written, progress);
    } catch (Failure& failure) {
        if (progress.cancelled()) throw;
        // That of an image goes with its file.
        if (isImageGone(failure.result)) failure.result = Result::discGone;
        // A unit may still tell from memory what the disc held before.
        const bool differs = failure.result == Result::different ||
                             failure.result == Result::readFailed ||
                             failure.result == Result::fileDamaged;
        if (differs && reload(progress)) return compare(*written, progress);
        if (differs) markDamaged();
        throw;
    }
}

void Recorder::compare(const Checksums& written, Progress& progress) {
    OpenDisc disc(drive_, &progress);
    recorder::verify(disc, written, progress);
}

/// Its disk may take no new name, which is not why the disc is bad.
void Recorder::markDamaged() {
    try {
        drive_->markDamaged();
    } catch (const std::exception& error) {
        trace("mark damaged", error.what());
    }
}

/// Nobody is told of a disc that goes out and comes back.
bool Recorder::reload(const Progress& progress) {
    bool isBack = false;
    isReloading_ = true;
    try {
        isBack = drive_->reload(progress);
    } catch (const std::exception& error) {
        trace("reload", error.what());
    }
    isReloading_ = false;
    progress.throwIfCancelled();
    return isBack;
}

}  // namespace tovan::recorder
