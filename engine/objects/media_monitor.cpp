#include "engine/objects/media_monitor.h"

#include <algorithm>

#include "engine/objects/drive_qv.h"
#include "engine/objects/engine_qv.h"
#include "outside/recorder/qv_library.h"
#include "platform/system/volumes.h"

namespace tovan::engine {
namespace {

using Events = Build::IEngineQvEvents;
using recorder::UnitStatus;

// Milliseconds until the next poll.
constexpr DWORD kPollInterval = 1000;
constexpr DWORD kIntervalWhileLooking = 100;
/// How long the end of the engine waits for a look, from its beginning on.
constexpr std::chrono::milliseconds kTimeout = std::chrono::seconds(1);

/// Of those that have told what they are, whether the engine lists them or not; bit 0 is "A:".
DWORD lettersOfDiscDrives() {
    DWORD letters = 0;
    for (const Volume& volume : volumes()) {
        if (qv(library::unitOfLetter, volume.letter) != recorder::Unit::none)
            letters |= 1u << (volume.letter - u'A');
    }
    return letters;
}

bool hasTitles(const recorder::Disc& disc) {
    const auto named = [](const auto& each) {
        return !each.text.empty() || !each.japanese.empty();
    };
    return named(disc) || std::ranges::any_of(disc.tracks, named);
}

}  // namespace

void MediaMonitor::enable(bool enabled) {
    enabled_ = enabled;
    if (enabled) restart();
}

void MediaMonitor::forget(const DriveQv& drive) {
    for (const auto& watched : watched_) {
        if (watched->drive.get() == &drive) watched->seen = Seen::nothing;
    }
}

void MediaMonitor::restart() {
    // A look that goes on is kept: the disc would be read twice.
    const auto before = std::exchange(watched_, {});
    for (const auto& drive : engine_.drives()) {
        const auto known = std::ranges::find(before, drive, &Watched::drive);
        watched_.push_back(known == before.end() ? std::make_shared<Watched>(Watched{drive})
                                                 : *known);
        watched_.back()->seen = Seen::nothing;
    }
    // What was planned has gone with the window.
    if (!engine_.window()) waiting_ = false;
    if (enabled_) return pollLater();
    // From now on any other drive is news, also for who begins to listen later.
    letters_ = lettersOfDiscDrives();
}

void MediaMonitor::pollLater() {
    if (waiting_ || !engine_.window()) return;
    waiting_ = true;
    const auto isLookedAt = [](const auto& watched) {
        return watched->look.isExpected() && !watched->drive->isInTask() &&
               watched->seen != Seen::otherProgram;
    };
    const DWORD interval =
        std::ranges::any_of(watched_, isLookedAt) ? kIntervalWhileLooking : kPollInterval;
    engine_.window()->later(interval, [this] {
        waiting_ = false;
        // Whoever hears an event may let the engine go.
        const ComPtr<EngineQv> alive(&engine_);
        if (enabled_) poll();
        if (enabled_) pollLater();
    });
}

void MediaMonitor::poll() {
    // Any event may have the drives found anew.
    for (const auto& watched : std::vector(watched_)) poll(*watched);
    pollDriveLetters();
}

void MediaMonitor::poll(Watched& watched) {
    DriveQv* const drive = watched.drive.get();
    if (drive->isInTask()) return;
    std::u16string holder;
    if (!drive->unit().IsAvailable(&holder)) {
        if (std::exchange(watched.seen, Seen::otherProgram) != Seen::otherProgram) {
            engine_.tell(Events::OnDriveNotAvailable, drive, holder);
        }
        return;
    }
    if (!watched.look.isExpected()) {
        const auto look = [unit = drive->unit().unit()] { return qv(library::lookAtUnit, unit); };
        watched.look = {look, kTimeout};
        return;
    }
    const bool isOver = watched.look.isThere();
    if (isOver) watched.look.take();
    const recorder::UnitState now = drive->unit().state();
    // The look may hang on a disk whose image is no longer in there.
    const bool isChanged = now.status != watched.status || now.reading != watched.reading;
    const bool isKnown = isOver || isChanged;
    if (now.isReading || (isKnown && now.disc)) read(watched);
    if (!isKnown) return;
    watched.status = now.status;
    watched.reading = now.reading;
    switch (now.status) {
        case UnitStatus::ready:
        case UnitStatus::noDisc:
        case UnitStatus::trayOpen:
            found(watched, now.disc);
            break;
        default:
            break;
    }
}

void MediaMonitor::read(Watched& watched) {
    if (watched.seen == Seen::disc || watched.seen == Seen::reading) return;
    watched.seen = Seen::reading;
    if (Build::tellsOfReading) engine_.tell(Events::OnReading, watched.drive.get());
}

void MediaMonitor::found(Watched& watched, std::optional<recorder::Disc> disc) {
    const Seen now = disc ? Seen::disc : Seen::noDisc;
    const bool isNew = watched.seen != now || watched.disc != disc;
    watched.seen = now;
    watched.disc = std::move(disc);
    if (!isNew) return;
    if (now == Seen::noDisc) {
        engine_.tell(Events::OnNoMedia, watched.drive.get());
        return;
    }
    const bool titled = hasTitles(*watched.disc);
    engine_.tell(Events::OnNewMedia, watched.drive.get());
    if (Build::tellsOfReading && titled) {
        engine_.tell(Events::OnCDInfoRetrieved, watched.drive.get());
    }
}

void MediaMonitor::pollDriveLetters() {
    qv(library::findNewUnits);
    const DWORD before = std::exchange(letters_, lettersOfDiscDrives());
    const DWORD changed = before ^ letters_;
    for (DWORD letter = 1; letter <= changed; letter <<= 1) {
        if (!(changed & letter)) continue;
        engine_.tell(Events::OnDeviceChange, (letters_ & letter) != 0, static_cast<LONG>(letter));
    }
    if (changed) engine_.tell(Events::OnRescanNeeded);
}

}  // namespace tovan::engine
