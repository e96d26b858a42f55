/*
 * Puts random discs and faults into one or two simulated recorders. The choices come from the
 * stretch's dice, and changes of disc and faults are told to the stretch before the library call
 * that makes them.
 */
#include "tools/monkey/drives.h"

#include "outside/recorder/qv_library.h"
#include "platform/base/text.h"

namespace tovan::monkey {

using recorder::Medium;

Drives::Drives(Stretch& stretch, launcher::RunningLauncher& launcher)
    : stretch_(stretch), units_{launcher.unit()} {
    // Two runs in three get a second recorder.
    if (!dice_.oneIn(3)) units_.push_back(launcher.add({.model = u"Second recorder"}));
}

void Drives::changeDisc() {
    const recorder::Unit unit = dice_.among(units_);
    if (dice_.oneIn(5)) {
        stretch_.say("eject");
        qv(library::moveDisc, unit, static_cast<std::uint32_t>(recorder::MoveDisc::eject));
        return;
    }
    recorder::SimulatedDisc disc{
        .medium = dice_.among({Medium::cdR, Medium::cdR, Medium::cdRw, Medium::dvdPlusRw})};
    if (dice_.oneIn(6)) disc.capacity = 500;
    // Replaces the whole description, so an image drops the medium and capacity drawn above.
    // Without one, the name told below is empty.
    if (dice_.oneIn(2)) disc = {.image = stretch_.belongings.image(dice_)};
    stretch_.say("insert " + toUtf8(disc.image));
    qv(library::insertDisc, unit, disc);
}

void Drives::insertOriginals() {
    const std::u16string image = stretch_.belongings.image(dice_);
    stretch_.say("insert everywhere " + toUtf8(image));
    for (const recorder::Unit unit : units_)
        qv(library::insertDisc, unit, recorder::SimulatedDisc{.image = image});
}

void Drives::causeFault() {
    const int blocks = dice_.below(400);
    // Three of the ten entries are empty, so three draws in ten set no fault. The number told
    // below is the index here, 3 being the write error; a new order changes its meaning.
    const recorder::SimulatedFaults faults[] = {{},
                                                {},
                                                {},
                                                {.writeErrorAfter = blocks},
                                                {.readErrorAfter = blocks},
                                                {.discGoneAfter = blocks},
                                                {.stallsAfter = blocks},
                                                {.speed = 400},
                                                {.slowStarts = 5},
                                                {.heldByOther = true}};
    const int fault = dice_.below(std::size(faults));
    stretch_.say("fault " + std::to_string(fault));
    qv(library::setFaults, dice_.among(units_), faults[fault]);
}

// Goes through all units, because causeFault() doesn't record which one it chose.
void Drives::mend() {
    for (const recorder::Unit unit : units_)
        qv(library::setFaults, unit, recorder::SimulatedFaults{});
}

}  // namespace tovan::monkey
