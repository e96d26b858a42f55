/*
 * Answers what a drive can do and what is in it, moves its tray and reserves it for a program.
 * What the drive can do is asked once, in the constructor; the state of tray and disc is asked
 * anew each time through state(). Questions that may take long go through askDrive, which a stop
 * token can end, or through askAwakeDisk. Use counts who is working with the drive: the first one
 * locks it for the program and the device, the last one unlocks both.
 */
#include "engine/disclib/drive.h"

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/drive_locks.h"
#include "engine/disclib/log.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/time.h"
#include "platform/window/background_question.h"

namespace tovan::engine {
namespace {

using recorder::UnitStatus;

constexpr std::uint32_t kWritesTwoLayers =
    recorder::kWritesDvdMinusRTwoLayers | recorder::kWritesDvdPlusRTwoLayers;
constexpr std::uint32_t kWritesDvd = recorder::kWritesDvdMinusR | recorder::kWritesDvdMinusRw |
                                     recorder::kWritesDvdPlusR | recorder::kWritesDvdPlusRw |
                                     recorder::kWritesDvdRam | kWritesTwoLayers;

// In milliseconds. 180 looks with 500 ms between them make up the 90 seconds, so whoever changes
// one number has to change the other.
constexpr DWORD kPollInterval = 500;
/// Slow discs take half a minute; what is not there after 90 seconds will not come.
constexpr int kMostLooks = 180;

recorder::UnitIdentity identityOf(recorder::Unit unit) {
    recorder::UnitIdentity identity;
    qv(library::identity, unit, identity);
    return identity;
}

}  // namespace

Drive::Drive(recorder::Unit unit)
    : unit_(unit),
      letter_(qv(library::letter, unit)),
      abilities_(qv(library::writeAbilities, unit)),
      features_(qv(library::features, unit)),
      identity_(identityOf(unit)) {}

bool Drive::isStill(recorder::Unit unit) const {
    // Compares what was learned at construction with what the library says now. If the unit has
    // come to stand for a drive with other abilities, this object no longer describes it.
    return unit_ == unit && abilities_ == qv(library::writeAbilities, unit) &&
           features_ == qv(library::features, unit);
}

bool Drive::SupportsMedia(const recorder::Disc& disc) const {
    return writes(abilitiesFor(disc));
}

bool Drive::isRecorder() const {
    // The mask also has a bit for reading BD-ROM. It is left out, since a drive that has only this
    // one records nothing.
    return writes(~std::uint32_t{recorder::kReadsBdRom});
}
bool Drive::IsCDRecorder() const {
    return writes(recorder::kWritesCdR | recorder::kWritesCdRw);
}
bool Drive::IsDVDRecorder() const {
    return writes(kWritesDvd);
}
bool Drive::IsDVD9Recorder() const {
    return writes(kWritesTwoLayers);
}
bool Drive::IsDVDMinus9Recorder() const {
    return writes(recorder::kWritesDvdMinusRTwoLayers);
}
bool Drive::IsDVDPlus9Recorder() const {
    return writes(recorder::kWritesDvdPlusRTwoLayers);
}
bool Drive::IsBDRecorder() const {
    return writes(recorder::kWritesBdR | recorder::kWritesBdRe);
}
bool Drive::IsHDDVDRecorder() const {
    return writes(recorder::kWritesHdDvdR);
}

MediaPhysicalType Drive::writableMedia() const {
    MediaPhysicalType media = MPT_None;
    // Tries each medium with one layer and with two, because the two can need different abilities
    // and have different types. A drive that writes DVD+R only with two layers adds MPT_DVDPR9 but
    // not MPT_DVDPR.
    for (const int layers : {1, 2}) {
        for (const recorder::MediumTraits& each : recorder::kMediumTraits) {
            recorder::Disc disc;
            disc.medium = each.medium;
            disc.layers = layers;
            if (SupportsMedia(disc)) media |= physicalType(disc);
        }
    }
    return media;
}

recorder::UnitState Drive::state() const {
    recorder::UnitState state;
    // A unit that the library cannot describe counts as gone, so callers have a status to go by
    // and no error to handle.
    if (qv(library::unitState, unit_, state) != recorder::Result::done)
        state.status = UnitStatus::gone;
    return state;
}

bool Drive::isStartingUp() const {
    // Asked once, so that both comparisons look at the same moment.
    const UnitStatus now = state().status;
    return now == UnitStatus::becomingReady || now == UnitStatus::moving;
}

std::optional<recorder::Disc> Drive::GetDisc(const std::stop_token& stop) const {
    // Cancelled, timed out and no disc all give nullopt here; whoever must tell them apart calls
    // waitForDisc.
    return SUCCEEDED(waitForDisc(stop)) ? state().disc : std::nullopt;
}

HRESULT Drive::waitForDisc(const std::stop_token& stop) const {
    // Each round has the library look at the unit, then reads the state and waits only while the
    // drive is still starting up. An open tray or a drive that is gone ends the wait at once with
    // noMedia.
    for (int looks = 0; looks < kMostLooks; ++looks) {
        const auto asked = std::chrono::steady_clock::now();
        // The question holds a copy of the unit and not this object, so it does not depend on the
        // Drive while it is under way.
        if (!askDrive([unit = unit_] { return qv(library::lookAtUnit, unit); }, stop))
            return whyUnanswered(asked);
        if (!isStartingUp())
            return state().status == UnitStatus::ready ? S_OK : task_error::noMedia;
        // Messages go on being handled during the wait, so other code of this thread can run in
        // between. A stop request or the end of the message loop gives E_ABORT.
        if (stop.stop_requested() || !MessageLoop::pump(kPollInterval)) return E_ABORT;
    }
    return task_error::noMedia;
}

int Drive::GetMediumSpeed() const {
    const std::vector<int> speeds = state().speeds;
    return speeds.empty() ? 0 : speeds.front();
}

recorder::TrayState Drive::GetTrayState() const {
    switch (state().status) {
        case UnitStatus::trayOpen:
            return recorder::TrayState::open;
        case UnitStatus::gone:
            return recorder::TrayState::unknown;
        // A drive that is moving its tray or getting ready counts as closed, too.
        default:
            return recorder::TrayState::closed;
    }
}

HRESULT Drive::CloseTray(const Wait& wait) {
    // Cleared even if there is nothing to move. A tray that is closed or whose state is unknown
    // gives S_OK.
    isLeftOpen_ = false;
    return GetTrayState() == recorder::TrayState::open ? move(recorder::MoveDisc::load, wait)
                                                       : S_OK;
}

HRESULT Drive::Eject(const Wait& wait) {
    // Must come before the tray is unlocked, so that a refused eject leaves a disc in use locked
    // in.
    if (isDiscInUse()) return task_error::busy;
    // A lock that somebody has left there stands in nobody's way.
    LockTray(false);
    return move(recorder::MoveDisc::eject, wait);
}

HRESULT Drive::move(recorder::MoveDisc move, const Wait& wait) {
    auto flags = static_cast<std::uint32_t>(move);
    // Without a Wait the call is made right here and without kWaitForTray. With one, the question
    // waits for the tray elsewhere, and getting no answer means E_ABORT.
    if (!wait) return resultOfCall(qv(library::moveDisc, unit_, flags));
    flags |= recorder::kWaitForTray;
    const auto moved =
        askDrive([=, unit = unit_] { return qv(library::moveDisc, unit, flags); }, *wait);
    return moved ? resultOfCall(*moved) : E_ABORT;
}

// No answer counts as success, and trayLocked_ follows what was asked for. Only a refusal by the
// drive leaves it as it was.
void Drive::LockTray(bool locked) {
    const auto lock = [unit = unit_, locked] { return qv(library::lockTray, unit, locked); };
    // A drive that takes its time does it later.
    if (askAwakeDisk(lock).value_or(recorder::Result::done) == recorder::Result::done)
        trayLocked_ = locked;
}

bool Drive::IsAvailable(std::u16string* holder) const {
    const auto other = DriveLocks::library().holder(letter_);
    // Written only if somebody holds the drive; otherwise the caller's string stays untouched.
    if (other && holder) *holder = *other;
    return !other;
}

/// Programs of the suite ask the drive locks; the recorder keeps all others off.
void Drive::lock(std::u16string_view program, const std::stop_token& stop) {
    // A second call that arrives while the first still waits for the device is turned away as
    // busy. The flag is checked first, so such a call does not touch the drive locks.
    if (isBeingLocked_ || !DriveLocks::library().lock(letter_, program))
        throw task_error::driveBusy;
    isBeingLocked_ = true;
    // Works on copies of the unit and the token, because it may finish only after the caller has
    // given up.
    const auto reserve = [unit = unit_, stop] {
        const recorder::Result result = qv(library::reserve, unit, true);
        if (!stop.stop_requested()) return result;
        // Nobody is left who would give it back.
        qv(library::reserve, unit, false);
        return recorder::Result::cancelled;
    };
    const auto reserved = askDrive(reserve, stop);
    isBeingLocked_ = false;
    if (reserved == recorder::Result::done) return;
    // From here on the locking has failed, and the program lock must not stay behind. No answer is
    // neither done nor noPermission, so it ends as driveBusy unless the drive is gone.
    DriveLocks::library().unlock(letter_);
    if (state().status == UnitStatus::gone) throw task_error::driveGone;
    if (reserved != recorder::Result::noPermission) throw task_error::driveBusy;
    writeLog(u"This user may not write to the device file of drive " + path());
    throw task_error::noPermission;
}

void Drive::unlock() {
    // One that does not answer keeps its device for itself, but nobody who has used it.
    askAwakeDisk([unit = unit_] { return qv(library::reserve, unit, false); });
    // Given back last, so that the next program to get the lock finds the device released, if the
    // drive has answered.
    DriveLocks::library().unlock(letter_);
}

Drive::Use Drive::Use::begin(std::shared_ptr<Drive> drive, std::u16string_view program,
                             const std::stop_token& stop) {
    // Only the first use locks; later ones share that lock, and their program is not looked at. If
    // lock throws, the count stays at 0 and there is no Use to undo.
    if (drive->uses_ == 0) drive->lock(program, stop);
    ++drive->uses_;
    Use use;
    use.drive_ = std::move(drive);
    return use;
}

Drive::Use::~Use() {
    // Two uses count 1, 2 and back to 1, 0, and only the step to 0 unlocks. A Use without a drive
    // does nothing. The shared pointer keeps the Drive alive until unlock has returned.
    if (drive_ && --drive_->uses_ == 0) drive_->unlock();
}

}  // namespace tovan::engine
