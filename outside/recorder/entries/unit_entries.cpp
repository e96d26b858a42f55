/*
 * Answers questions about a unit and passes on orders for its tray and reservation. The entries
 * look the unit up in the Units of state() and ask its Recorder or Drive, so nothing is kept here.
 * What is thrown on the way becomes a Result through answer(), or a neutral value such as 0
 * through valueOr(), which then also stands for a library that is not started. The lists of media
 * come from the ability bits, by reads() for reading and by kWrites for writing.
 */
#include <algorithm>

#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"

/// What a unit is and does, apart from its disc.

namespace tovan::recorder {

namespace {

/// What is written by which ability, with one layer and with two.
struct Writes {
    Medium medium;
    std::uint32_t oneLayer;
    std::uint32_t twoLayers = 0;
};
// A second mask that is left out stays 0 and matches no ability. Blu-ray has the same bit in both
// columns, so a unit that writes it counts as writing two layers.
constexpr Writes kWrites[] = {
    {Medium::cdR, kWritesCdR},
    {Medium::cdRw, kWritesCdRw},
    {Medium::dvdMinusR, kWritesDvdMinusR, kWritesDvdMinusRTwoLayers},
    {Medium::dvdMinusRw, kWritesDvdMinusRw},
    {Medium::dvdPlusR, kWritesDvdPlusR, kWritesDvdPlusRTwoLayers},
    {Medium::dvdPlusRw, kWritesDvdPlusRw},
    {Medium::dvdRam, kWritesDvdRam},
    {Medium::bdR, kWritesBdR, kWritesBdR},
    {Medium::bdRe, kWritesBdRe, kWritesBdRe},
    {Medium::hdDvdR, kWritesHdDvdR},
};

/// Units read what they write, and what was pressed of the same family.
bool reads(std::uint32_t abilities, Medium medium) {
    switch (traits(medium).family) {
        case Family::cd:
            return true;
        case Family::dvd:
            // Any ability beyond writing CDs will do, even kReadsBdRom alone. Without abilities
            // the answer is no.
            return abilities & ~(kWritesCdR | kWritesCdRw);
        case Family::bluRay:
            return abilities & (kWritesBdR | kWritesBdRe | kReadsBdRom);
        case Family::hdDvd:
            return abilities & kWritesHdDvdR;
        case Family::none:
            break;
    }
    return false;
}

}  // namespace

int entries::unitCount() {
    // May block while new units are asked what they are, unlike findNewUnits().
    return valueOr(0, [] { return state()->units.scan(); });
}

Result entries::findNewUnits() {
    return answer([] { state()->units.findNew(); });
}

Result entries::openUnit(int index, Unit& unit) {
    // The index counts only units that are plugged in, so it can shift when one goes, while the
    // handle stays. Past the last one the answer is `notFound` and `unit` keeps its value.
    return answer([&] { unit = state()->units.at(index); });
}

Result entries::closeUnit(Unit unit) {
    // Releases nothing: the lookup only tells whether the handle is known and its unit plugged in.
    // Units keeps the entry until the library stops.
    return answer([&] { state()->units.recorder(unit); });
}

Result entries::identity(Unit unit, UnitIdentity& identity) {
    return answer([&] { identity = state()->units.drive(unit)->identity(); });
}

Unit entries::unitOfLetter(char16_t letter) {
    return valueOr(Unit::none, [&] { return state()->units.ofLetter(letter); });
}

char16_t entries::letter(Unit unit) {
    // Works for an unplugged unit too, as letterOf() does not ask for its recorder.
    return valueOr(u'\0', [&] { return state()->units.letterOf(unit); });
}

Result entries::unitKey(Unit unit, std::u16string& key) {
    return answer([&] { key = state()->units.drive(unit)->identity().key; });
}

Result entries::unitName(Unit unit, std::u16string& name) {
    return answer([&] {
        const UnitIdentity identity = state()->units.drive(unit)->identity();
        name = identity.vendor.empty() ? identity.model : identity.vendor + u' ' + identity.model;
    });
}

std::uint32_t entries::writeAbilities(Unit unit) {
    return valueOr(0u, [&] { return state()->units.drive(unit)->writes(); });
}

std::uint32_t entries::features(Unit unit) {
    return valueOr(0u, [&] { return state()->units.drive(unit)->features(); });
}

Result entries::readableMedia(Unit unit, std::vector<Medium>& media) {
    return answer([&] {
        const std::uint32_t abilities = state()->units.drive(unit)->writes();
        // Emptied only once the drive has answered, so an unplugged unit leaves the caller's list
        // as it was.
        media.clear();
        for (const MediumTraits& each : kMediumTraits)
            if (reads(abilities, each.medium)) media.push_back(each.medium);
    });
}

Result entries::writableMedia(Unit unit, std::vector<Medium>& media) {
    return answer([&] {
        const std::uint32_t abilities = state()->units.drive(unit)->writes();
        media.clear();
        for (const Writes& each : kWrites)
            if (abilities & (each.oneLayer | each.twoLayers)) media.push_back(each.medium);
    });
}

int entries::bufferSize(Unit unit) {
    return valueOr(0, [&] { return state()->units.drive(unit)->bufferKilobytes(); });
}

int entries::writableLayers(Unit unit, Medium medium) {
    return valueOr(0, [&] {
        const std::uint32_t abilities = state()->units.drive(unit)->writes();
        const auto* const writes = std::ranges::find(kWrites, medium, &Writes::medium);
        if (writes == std::end(kWrites)) return 0;
        // Two layers are tested first, as a unit may have both bits: with both for DVD+R it gives
        // 2, with kWritesDvdPlusR alone 1.
        return abilities & writes->twoLayers ? 2 : abilities & writes->oneLayer ? 1 : 0;
    });
}

bool entries::readsDvd(Unit unit) {
    return valueOr(false,
                   [&] { return reads(state()->units.drive(unit)->writes(), Medium::dvdRom); });
}

UnitStatus entries::status(Unit unit) {
    return valueOr(UnitStatus::gone, [&] { return state()->units.recorder(unit)->status(); });
}

TrayState entries::trayState(Unit unit) {
    return valueOr(TrayState::unknown, [&] { return state()->units.drive(unit)->tray(); });
}

Result entries::moveDisc(Unit unit, std::uint32_t move) {
    return answer([&] {
        // The flag for waiting travels in the same number and is taken out first. Any other bit
        // left over makes the move `invalid` before the unit is even looked up.
        const auto wanted = static_cast<MoveDisc>(move & ~kWaitForTray);
        if (wanted != MoveDisc::eject && wanted != MoveDisc::load) throw Failure(Result::invalid);
        state()->units.recorder(unit)->moveDisc(wanted, (move & kWaitForTray) != 0);
    });
}

Result entries::lockTray(Unit unit, bool locked) {
    return answer([&] { state()->units.drive(unit)->lock(locked); });
}

Result entries::reserve(Unit unit, bool reserved) {
    return answer([&] { state()->units.drive(unit)->reserve(reserved); });
}

}  // namespace tovan::recorder
