#include "engine/disclib/drive.h"

#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/drive_locks.h"
#include "engine/disclib/log.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/time.h"
#include "platform/window/background_question.h"
#include "platform/window/message_loop.h"
#include "platform/window/run_aside.h"

namespace tovan::engine {
namespace {

using recorder::UnitStatus;

constexpr std::uint32_t kWritesTwoLayers =
    recorder::kWritesDvdMinusRTwoLayers | recorder::kWritesDvdPlusRTwoLayers;
constexpr std::uint32_t kWritesDvd = recorder::kWritesDvdMinusR | recorder::kWritesDvdMinusRw |
                                     recorder::kWritesDvdPlusR | recorder::kWritesDvdPlusRw |
                                     recorder::kWritesDvdRam | kWritesTwoLayers;

constexpr DWORD kPollInterval = 500;
/// Slow discs take half a minute; what is not there after this will not come.
constexpr DWORD kPatience = 90'000;

using Clock = std::chrono::steady_clock;

/// A drive that takes longer has stopped answering. Nobody waits for it twice.
constexpr std::chrono::seconds kLatestAnswer(2);

bool hasCome(const std::future<UnitStatus>& answer, Clock::time_point deadline) {
    return answer.wait_until(deadline) == std::future_status::ready;
}

recorder::UnitIdentity identityOf(recorder::Unit unit) {
    recorder::UnitIdentity identity;
    qv(library::identity, unit, identity);
    return identity;
}

/// Windows go on when the drive takes longer than that.
template <class Work>
auto doPatiently(std::chrono::milliseconds unnoticed, Work work) {
    auto doing = std::async(std::launch::async, std::move(work));
    if (doing.wait_for(unnoticed) != std::future_status::ready) runAside([&] { doing.wait(); });
    return doing.get();
}

}  // namespace

std::optional<recorder::Disc> readDisc(recorder::Unit unit) {
    recorder::Disc disc;
    if (qv(library::readDisc, unit, disc) != recorder::Result::done) return std::nullopt;
    return disc;
}

Drive::Drive(recorder::Unit unit)
    : unit_(unit),
      letter_(qv(library::letter, unit)),
      abilities_(qv(library::writeAbilities, unit)),
      identity_(identityOf(unit)) {}

bool Drive::isSimulated() const {
    return qv(library::features, unit_) & recorder::kSimulated;
}

bool Drive::SupportsMedia(const recorder::Disc& disc) const {
    return writes(abilitiesFor(disc));
}

bool Drive::isRecorder() const {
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

std::optional<recorder::Disc> Drive::GetDisc(Wait wait) const {
    if (wait == Wait::no) return answers() ? readDisc(unit_) : std::nullopt;
    if (!WaitUntilReady()) return std::nullopt;
    if (isSimulated()) return readDisc(unit_);
    // A disc that is known is told at once. A new one must spin up.
    constexpr std::chrono::milliseconds kUnnoticed(100);
    return doPatiently(kUnnoticed, [unit = unit_] { return readDisc(unit); });
}

UnitStatus Drive::status() const {
    if (lateStatus_.valid()) {
        if (!hasCome(lateStatus_, asked_)) return UnitStatus::becomingReady;
        const UnitStatus late = lateStatus_.get();
        // An older one may be about another disc.
        if (Clock::now() < asked_ + kLatestAnswer) return late;
    }
    asked_ = Clock::now();
    const auto answer = std::make_shared<std::promise<UnitStatus>>();
    lateStatus_ = answer->get_future();
    const auto status = askAwakeDisk([unit = unit_, answer] {
        answer->set_value(qv(library::status, unit));
        return true;
    });
    return status ? lateStatus_.get() : UnitStatus::becomingReady;
}

bool Drive::answers() const {
    status();
    return !lateStatus_.valid() || hasCome(lateStatus_, asked_ + kLatestAnswer);
}

bool Drive::WaitUntilReady() const {
    const DWORD begin = GetTickCount();
    UnitStatus now = status();
    while (now == UnitStatus::becomingReady || now == UnitStatus::moving) {
        if (GetTickCount() - begin > kPatience || !MessageLoop::pump(kPollInterval)) break;
        now = status();
    }
    return now == UnitStatus::ready;
}

std::vector<int> Drive::GetWriteSpeeds() const {
    std::vector<int> speeds;
    qv(library::writeSpeeds, unit_, speeds);
    return speeds;
}

int Drive::GetMediumSpeed() const {
    int speed = 0;
    qv(library::mediumSpeed, unit_, speed);
    return speed;
}

recorder::TrayState Drive::GetTrayState() const {
    return answers() ? qv(library::trayState, unit_) : recorder::TrayState::unknown;
}

HRESULT Drive::CloseTray(bool wait) {
    return GetTrayState() == recorder::TrayState::open ? move(recorder::MoveDisc::load, wait)
                                                       : S_OK;
}

HRESULT Drive::Eject(bool wait) {
    if (isDiscInUse()) return task_error::busy;
    // A lock that somebody has left there stands in nobody's way.
    LockTray(false);
    return move(recorder::MoveDisc::eject, wait);
}

HRESULT Drive::move(recorder::MoveDisc move, bool wait) {
    auto flags = static_cast<std::uint32_t>(move);
    if (!wait) return resultOfCall(qv(library::moveDisc, unit_, flags));
    flags |= recorder::kWaitForTray;
    recorder::Result moved{};
    const HRESULT ran = runAside([&, unit = unit_] { moved = qv(library::moveDisc, unit, flags); });
    return FAILED(ran) ? ran : resultOfCall(moved);
}

void Drive::LockTray(bool locked) {
    const auto lock = [unit = unit_, locked] { return qv(library::lockTray, unit, locked); };
    // A drive that takes its time does it later.
    if (askAwakeDisk(lock).value_or(recorder::Result::done) == recorder::Result::done)
        trayLocked_ = locked;
}

bool Drive::IsAvailable(std::u16string* holder) const {
    const auto other = DriveLocks::library().holder(letter_);
    if (other && holder) *holder = *other;
    return !other;
}

/// Programs of the suite ask the drive locks; the recorder keeps all others off.
bool Drive::lock(std::u16string_view program) {
    // Longer than the desktop looks at a new disc.
    constexpr std::chrono::seconds kUnnoticed(1);
    if (isBeingLocked_ || !DriveLocks::library().lock(letter_, program)) return false;
    isBeingLocked_ = true;
    const recorder::Result reserved =
        doPatiently(kUnnoticed, [unit = unit_] { return qv(library::reserve, unit, true); });
    isBeingLocked_ = false;
    if (reserved == recorder::Result::done) return true;
    if (reserved == recorder::Result::noPermission)
        writeLog(u"This user may not write to the device file of drive " + path());
    DriveLocks::library().unlock(letter_);
    return false;
}

void Drive::unlock() {
    qv(library::reserve, unit_, false);
    DriveLocks::library().unlock(letter_);
}

Drive::Use Drive::Use::begin(std::shared_ptr<Drive> drive, std::u16string_view program) {
    Use use;
    if (drive->uses_ > 0 || drive->lock(program)) {
        ++drive->uses_;
        use.drive_ = std::move(drive);
    }
    return use;
}

Drive::Use::~Use() {
    if (drive_ && --drive_->uses_ == 0) drive_->unlock();
}

}  // namespace tovan::engine
