/*
 * Asks a drive for its state without holding the lock, so that state() answers at once even while
 * the drive hangs. Each look draws a number from a counter that all units share, and its result is
 * dropped if something with a higher number has been stored by then. A moved tray draws a number
 * too, which outdates the looks that are still under way.
 */
#include "outside/recorder/drives/known_unit.h"

#include "outside/recorder/base/trace.h"

namespace tovan::recorder {

namespace {

// A disc that cannot be read leaves the unit ready but without a disc. If only the speeds fail,
// the disc stays known.
void read(Drive& drive, UnitState& state) {
    try {
        state.disc = drive.disc();
        state.speeds = drive.writeSpeeds(state.disc->medium);
    } catch (const std::exception& unreadable) {
        trace("disc", unreadable.what());
    }
}

}  // namespace

UnitState KnownUnit::state() const {
    const std::scoped_lock lock(changing_);
    return seen_.state;
}

void KnownUnit::look(Drive& drive) {
    std::unique_lock lock(changing_);
    const Seen before = seen_;
    const std::uint64_t look = ++lastLook_;
    lock.unlock();
    try {
        tell(lookAt(drive, before, look), look);
    } catch (const std::exception& gone) {
        trace("unit", gone.what());
        tell({{.status = UnitStatus::gone}}, look);
    }
}

KnownUnit::Seen KnownUnit::lookAt(Drive& drive, const Seen& before, std::uint64_t look) {
    const UnitStatus status = drive.status();
    if (status != UnitStatus::ready) return {{.status = status}};
    const std::uint64_t stamp = drive.discStamp();
    const bool wasReady = before.state.status == UnitStatus::ready;
    // A stamp of 0 proves nothing, so the disc is then read again. Otherwise an unchanged stamp
    // saves the reading, and the earlier result keeps its number.
    if (wasReady && stamp != 0 && stamp == before.stamp) return before;
    if (!wasReady) tellThatItReads(look);
    Seen now{{.status = status, .reading = look}, stamp, drive.discNumber()};
    read(drive, now.state);
    return now;
}

void KnownUnit::trayMoved(UnitStatus now) {
    const std::scoped_lock lock(changing_);
    toldBy_ = ++lastLook_;
    seen_ = {{.status = now}};
}

/// Nothing is found yet, so this must not outdo an earlier look that is just ending.
void KnownUnit::tellThatItReads(std::uint64_t look) {
    const std::scoped_lock lock(changing_);
    if (look < toldBy_ || seen_.state.status == UnitStatus::ready) return;
    seen_ = {{.status = UnitStatus::becomingReady, .isReading = true}};
}

void KnownUnit::tell(const Seen& seen, std::uint64_t look) {
    const std::scoped_lock lock(changing_);
    if (look < toldBy_) return;
    toldBy_ = look;
    // Two may look at once, and a unit may not be able to tell that nothing has changed.
    const bool isSame =
        seen_.state.disc && seen_.number == seen.number && seen_.state.disc == seen.state.disc;
    // If looks 5 and 6 both read the same disc and 5 is stored first, 6 replaces it but `reading`
    // stays 5, so the disc does not pass for a new one.
    const std::uint64_t reading = isSame ? seen_.state.reading : seen.state.reading;
    seen_ = seen;
    seen_.state.reading = reading;
}

}  // namespace tovan::recorder
