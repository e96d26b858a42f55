/*
 * Claims the user's home through a held file whose note tells on which displays the holder is. A
 * second start reads that note to learn whether the first can be seen from here. take() has to
 * come first, since isOnOtherDisplay() reads the file object that take() makes.
 */
#include "launcher/core/home_claim.h"

#include <atomic>
#include <sstream>

#include "launcher/core/session_display.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "platform/base/path_text.h"

namespace tovan::launcher {
namespace {

std::atomic<bool> copiesApart = false;

std::string noteOf(const SessionDisplay& display) {
    return std::to_string(display.x11) + ' ' + std::to_string(display.wayland);
}

SessionDisplay displayIn(const std::string& note) {
    SessionDisplay display;
    // Must read in the order in which noteOf() writes, x11 before wayland.
    std::istringstream(note) >> display.x11 >> display.wayland;
    return display;
}

}  // namespace

bool HomeClaim::take() {
    if (!file_) file_.emplace(joinPath(GetAppDataFolder(), u".running"));
    const HeldFile::Holder holder = file_->take(noteOf(SessionDisplay::own()));
    if (holder == HeldFile::Holder::neighbour) return false;
    // Only a neighbour turns the start away; a holder that is neither that nor this process lets
    // it go on, with copies apart.
    copiesApart = holder != HeldFile::Holder::self;
    if (copiesApart) LogMessage(u"Others may use this home: unsaved projects are kept apart.");
    return true;
}

bool HomeClaim::isOnOtherDisplay() const {
    return SessionDisplay::own().isApartFrom(displayIn(file_->note()));
}

bool HomeClaim::keepsCopiesApart() {
    return copiesApart;
}

}  // namespace tovan::launcher
