#include "outside/recorder/drives/burn_drive.h"

#include <libburn/libburn.h>

#include <condition_variable>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/pauses.h"
#include "outside/recorder/base/trace.h"
#include "outside/recorder/data/disc_identity.h"
#include "outside/recorder/drives/burn_media.h"
#include "outside/recorder/drives/burn_session.h"
#include "outside/recorder/drives/burn_tools.h"
#include "outside/recorder/drives/cd_mastering.h"
#include "outside/recorder/drives/cd_rules.h"
#include "outside/recorder/drives/sound_reader.h"
#include "outside/recorder/images/raw_block.h"

namespace tovan::recorder {

using namespace burn;

namespace {

/// Finding them takes a unit seconds, which ordinary data discs are spared.
bool hasCodesOrPauses(const Disc& disc) {
    return disc.hasAudio() ||
           (disc.family() == Family::cd && std::ssize(disc.tracks) > disc.sessions());
}

/// Whether there is one, once the unit is done with it or has started it.
bool awaitDisc(const Device& device, const std::stop_token& stop = {}) {
    constexpr std::chrono::seconds kTimeout(90);
    constexpr std::chrono::milliseconds kPollInterval(100);
    const auto end = std::chrono::steady_clock::now() + kTimeout;
    UnitStatus status{};
    while ((status = device.status()) == UnitStatus::becomingReady && !stop.stop_requested() &&
           std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(kPollInterval);
    return status == UnitStatus::ready;
}

}  // namespace

/// Has the unit among the threads of this process. It waits for a read, however slow that is, but
/// not for a recording.
class BurnDrive::UnitLock {
  public:
    explicit UnitLock(BurnDrive& drive) : drive_(drive), lock_(drive.working_, std::defer_lock) {
        while (!lock_.try_lock_for(std::chrono::milliseconds(100)))
            if (drive.changing_) throw Failure(Result::busy);
    }
    ~UnitLock() { drive_.lastUse_ = std::chrono::steady_clock::now(); }

  private:
    BurnDrive& drive_;
    std::unique_lock<std::recursive_timed_mutex> lock_;
};

/// Meanwhile the tray is locked, and nobody disturbs the unit with questions.
class BurnDrive::Changing {
  public:
    explicit Changing(BurnDrive& drive) : drive_(drive) { set(true); }
    ~Changing() { set(false); }

  private:
    void set(bool changing) {
        drive_.changing_ = changing;
        drive_.device_->keepShut(changing);
    }

    BurnDrive& drive_;
};

BurnDrive::BurnDrive(const std::string& address)
    : address_(address),
      device_(openDevice(address)),
      traits_(device_->traits()),
      idleWatch_([this](const std::stop_token& stop) { letGoWhenIdle(stop); }) {}

BurnDrive::~BurnDrive() {
    idleWatch_ = {};
    if (grab_ && isUsedByOthers()) grab_->abandon();
    letGo();
}

std::uint32_t BurnDrive::features() const {
    return kSurvivesUnderruns | (traits_.testsWriting ? kTestsWriting : 0u) |
           (traits_.writes & kWritesCdR ? kWritesCdText : 0u);
}

std::vector<int> BurnDrive::writeSpeeds(Medium medium) const {
    const Family family = traits(medium).family;
    const auto known = known_.load();
    if (known && known->disc.family() == family) return known->speeds;
    return family == Family::cd ? speedsInHundredths(traits_.cdSpeeds, family) : std::vector<int>();
}

UnitStatus BurnDrive::status() {
    return changing_ ? UnitStatus::ready : device_->status();
}

std::uint64_t BurnDrive::discStamp() {
    const auto known = known_.load();
    return known && !changing_ && known->number == device_->discNumber() ? known->reading : 0;
}

TrayState BurnDrive::tray() {
    switch (status()) {
        case UnitStatus::trayOpen:
            return TrayState::open;
        case UnitStatus::gone:
            return TrayState::unknown;
        default:
            return TrayState::closed;
    }
}

void BurnDrive::move(MoveDisc move) {
    const UnitLock lock(*this);
    std::optional<Reserved> reserved;
    if (move == MoveDisc::eject) {
        reserved.emplace(*this);
        device_->unmount();
        letGo();
    }
    device_->moveTray(move);
}

Disc BurnDrive::disc() {
    if (status() != UnitStatus::ready) throw Failure(Result::notReady);
    const auto ofThisDisc = [&] {
        const auto known = known_.load();
        return known && (changing_ || known->number == device_->discNumber()) ? known : nullptr;
    };
    if (const auto known = ofThisDisc()) return known->disc;
    const UnitLock lock(*this);
    // Another thread may have read it meanwhile.
    const auto known = ofThisDisc();
    return known ? known->disc : readAnew();
}

/// Under a UnitLock.
Disc BurnDrive::readAnew() try {
    sound_.reset();
    // Questions can spoil another program's recording. But the desktop may mount the disc
    // meanwhile.
    Reserved{*this};
    if (device_->status() != UnitStatus::ready) throw Failure(Result::notReady);
    KnownDisc known{device_->discNumber(), ++readings_};
    if (!grab_ || burn_drive_re_assess(grab_->drive(), 0) != 1) {
        grab_.emplace(address_);
        device_->keepShut(changing_);
    }
    known.disc = describeDisc(grab_->drive(), *device_, *this);
    known.disc.copyProtected = known.disc.medium == Medium::dvdRom && device_->isCopyProtected();
    known.speeds = speedsOfDisc(grab_->drive());
    if (hasCodesOrPauses(known.disc)) {
        device_->readSubChannel(known.disc);
        listenToPauses(known.disc, [this](const Track&, std::uint32_t block, auto into) {
            device_->readRaw(block, into);
        });
    }
    known_ = std::make_shared<const KnownDisc>(known);
    return known.disc;
} catch (...) {
    known_.store(nullptr);
    throw;
}

void BurnDrive::readUntilStopped(const Track& track, std::uint32_t block, std::span<std::byte> into,
                                 const std::stop_token& stop) {
    const UnitLock lock(*this);
    if (!track.audio) return device_->readData(block, into);
    // This drops the reader of an earlier disc.
    const Disc now = disc();
    if (!sound_) {
        const auto readRun = [this](std::uint32_t at, auto run) { device_->readRaw(at, run); };
        sound_ = std::make_unique<SoundReader>(readRun, now.tracks, !traits_.readsSoundExactly);
    }
    sound_->read(block, into, stop);
}

TrackForm BurnDrive::formOf(const Track& track) {
    if (disc().family() != Family::cd) return {};
    if (track.audio) {
        const UnitLock lock(*this);
        return {.indexes = device_->indexesOf(track)};
    }
    std::array<std::byte, kAudioBlock> raw{};
    try {
        readRaw(track.start, raw);
    } catch (const Failure& failure) {
        // Not every unit gives raw blocks. One of form 2 then fails when it is read as data.
        traceTrouble("mode", failure.what());
    }
    return {.mode2 = modeOfRawBlock(raw) == 2};
}

void BurnDrive::readRaw(std::uint32_t block, std::span<std::byte> into) {
    const UnitLock lock(*this);
    device_->readRaw(block, into);
}

void BurnDrive::adapt(Recording& recording, WriteOptions& options, const Disc& target) {
    if (target.family() == Family::cd)
        adaptToCd(recording, options, target, traits_.writesSessionAtOnce);
}

void BurnDrive::change(Progress& progress, const Change& work) {
    const UnitLock lock(*this);
    const Reserved reserved(*this);
    device_->unmount();
    const Changing changing(*this);
    BurnTurn burning(progress);
    // Another program may have written to the disc, which leaves no trace in the kernel.
    const Disc before = readAnew();
    BurnTarget target(grab_->drive(), *device_, *this, before, known_.load()->number);
    std::exception_ptr failure;
    try {
        work(target, burning);
    } catch (...) {
        failure = std::current_exception();
        letGo();
    }
    try {
        if (before.medium == Medium::dvdPlusRw) device_->recorder().endBackgroundFormat();
    } catch (...) {
        if (!failure) failure = std::current_exception();
    }
    // Here and now, or the next to ask would wait for it.
    awaitDisc(*device_);
    try {
        readAnew();
    } catch (const Failure& unreadable) {
        trace("disc", unreadable.what());
    }
    // libburn takes a CD that is forced out while its session is closed for a finished one.
    const UnitStatus status = device_->status();
    if (status != UnitStatus::ready && status != UnitStatus::becomingReady)
        throw Failure(Result::discGone);
    // Whatever the unit has said to the last commands, it may have said of another disc.
    if (const auto now = known_.load(); now && target.isOther(now->disc))
        throw Failure(Result::discGone, "another disc has come in");
    if (failure) std::rethrow_exception(failure);
}

std::shared_ptr<const void> BurnDrive::awaitTurn(Progress& progress) {
    return std::make_shared<const BurnTurn>(progress);
}

void BurnDrive::write(Recording& recording, const WriteOptions& options, Progress& progress) {
    const Disc planned = disc();
    const auto work = [&](BurnTarget& target, BurnTurn& turn) {
        const Disc& before = target.before;
        if (!isSameDisc(before, planned))
            throw Failure(Result::notBlank, "not the disc for which the recording was made");
        const bool isChanged = !(options.flags & kTestOnly);
        try {
            record(target, recording, options, turn);
        } catch (...) {
            const bool isBegun = isChanged && progress.state().fate == DiscFate::begun;
            if (isBegun && isWithdrawn(before)) withdrawTracks(target, progress);
            throw;
        }
        // Some units accept the command that closes a session, and do nothing.
        if (isChanged && !before.overwritable && device_->recorder().hasOpenSession())
            throw Failure(Result::writeFailed, "the session is still open");
    };
    try {
        change(progress, work);
    } catch (...) {
        // The unit may have refused to make it blank again, or have done nothing.
        const auto left = known_.load();
        const bool isWithdrawing = progress.state().stage == Stage::withdrawing;
        if (isWithdrawing && left && left->disc.blank()) progress.setWithdrawn();
        throw;
    }
}

void BurnDrive::record(BurnTarget& target, Recording& recording, const WriteOptions& options,
                       BurnTurn& turn) try {
    if (!needsMastering(recording, options, target.before))
        return recordDisc(target, recording, options, turn);
    if ((options.flags & kTestOnly) && !traitsOfDisc(target.drive).takesTestWrites)
        throw Failure(Result::notPossible, "no test write");
    masterCd(target, recording, options, turn);
} catch (Failure& failure) {
    // The refusal of a later session no longer leaves the disc as it was.
    const bool isTouched = turn.progress().state().fate == DiscFate::begun;
    if (failure.result == Result::notPossible && isTouched)
        failure.result = failure.reading ? Result::readFailed : Result::writeFailed;
    throw;
}

void BurnDrive::erase(const Disc& meant, bool quick, Progress& progress) {
    change(progress, [&](BurnTarget& target, BurnTurn& turn) {
        // Whoever thinks it over gives others the time to change the disc.
        if (!isSameDisc(target.before, meant) ||
            (progress.awaitGoAhead(Stage::erasing) && !target.isAsBefore()))
            throw Failure(Result::discGone, "another disc is in");
        eraseDisc(target, quick, turn);
    });
    if (!disc().blank()) throw Failure(Result::writeFailed, "the disc is not blank");
    progress.setFate(DiscFate::erased);
}

void BurnDrive::close(Progress& progress) {
    change(progress, closeDisc);
}

bool BurnDrive::reload(const Progress& progress) {
    const UnitLock lock(*this);
    const Reserved reserved(*this);
    device_->unmount();
    letGo();
    return device_->cycleTray() && awaitDisc(*device_, progress.stopToken());
}

bool BurnDrive::isUsedByOthers() {
    try {
        Reserved{*this};
        return false;
    } catch (const Failure& failure) {
        return failure.result == Result::busy;
    }
}

void BurnDrive::letGo() {
    sound_.reset();
    if (!grab_) return;
    grab_.reset();
    device_->keepShut(changing_);
}

void BurnDrive::letGoWhenIdle(const std::stop_token& stop) {
    constexpr std::chrono::seconds kPollInterval(1);
    constexpr std::chrono::seconds kIdle(5);
    std::condition_variable_any stopped;
    std::unique_lock lock(working_);
    while (!stopped.wait_for(lock, stop, kPollInterval, [&] { return stop.stop_requested(); })) {
        const bool isIdle = std::chrono::steady_clock::now() - lastUse_ > kIdle;
        if ((grab_ || sound_) && isIdle && !device_->isClaimed() && !isUsedByOthers()) letGo();
    }
}

}  // namespace tovan::recorder
