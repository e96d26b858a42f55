#include <algorithm>

#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"
#include "platform/system/paths.h"

/// The disc in a unit, and simulated discs.

namespace tovan::recorder {

namespace {

/// Answers with a part of what is known of the disc.
template <class Value, class Part>
Result tell(Unit unit, Value& value, Part part) {
    return answer([&] { value = part(state().units.drive(unit)->disc()); });
}

const CdText& textOf(const Disc& disc, int track, CdText Disc::*ofDisc, CdText Track::*ofTrack) {
    if (track == 0) return disc.*ofDisc;
    if (track < 0 || track > static_cast<int>(disc.tracks.size())) throw Failure(Result::notFound);
    return disc.tracks[static_cast<std::size_t>(track - 1)].*ofTrack;
}

std::uint32_t startOfLastSession(const Disc& disc) {
    const auto first = std::ranges::find(disc.tracks, disc.sessions(), &Track::session);
    return first == disc.tracks.end() ? 0 : first->start;
}

std::vector<int> speedsOf(Unit unit) {
    const std::shared_ptr<Drive> drive = state().units.drive(unit);
    std::vector<int> speeds = drive->writeSpeeds(drive->disc().medium);
    if (speeds.empty()) throw Failure(Result::notFound);
    return speeds;
}

}  // namespace

Result ordinal190(Unit unit, Disc& disc) {
    return tell(unit, disc, std::identity());
}

Result ordinal191(Unit unit, UnitState& seen) {
    return answer([&] { seen = state().units.recorder(unit)->state(); });
}

Result ordinal192(Unit unit) {
    return answer([&] { state().units.recorder(unit)->look(); });
}

Result ordinal340(Unit unit, int& speed) {
    return answer([&] { speed = std::max(speedsOf(unit).front() / 100, 1); });
}

bool ordinal341(Unit unit) {
    return valueOr(false, [&] { return state().units.drive(unit)->disc().overwritable; });
}

Result ordinal342(Unit unit, int& speed) {
    return answer([&] { speed = speedsOf(unit).front(); });
}

Result ordinal270(Unit unit, std::vector<int>& speeds) {
    return answer([&] { speeds = speedsOf(unit); });
}

Result ordinal280(Unit unit, Medium medium, std::vector<int>& speeds) {
    return answer([&] { speeds = state().units.drive(unit)->writeSpeeds(medium); });
}

Result ordinal400(Unit source, Unit target, std::vector<int>& speeds) {
    return answer([&] {
        const Disc from = state().units.drive(source)->disc();
        const Disc to = state().units.drive(target)->disc();
        if (from.used() > to.free || (from.hasAudio() && to.family() != Family::cd))
            throw Failure(Result::notPossible);
        speeds = speedsOf(target);
    });
}

Result ordinal371(Unit unit, int& layers) {
    return tell(unit, layers, [](const Disc& disc) { return disc.layers; });
}

Result ordinal372(Unit unit, int& sessions) {
    return tell(unit, sessions, [](const Disc& disc) { return disc.sessions(); });
}

Result ordinal373(Unit unit, std::uint32_t& blocks) {
    return tell(unit, blocks, [](const Disc& disc) { return disc.free; });
}

Result ordinal540(Unit unit, FileSystems& files) {
    return tell(unit, files, [](const Disc& disc) { return disc.files; });
}

Result ordinal700(Unit unit, std::u16string& manufacturer) {
    return tell(unit, manufacturer, [](const Disc& disc) { return disc.manufacturer; });
}

Result ordinal3050(Unit unit, DiscState& discState) {
    return tell(unit, discState, [](const Disc& disc) { return disc.state; });
}

Result ordinal3051(Unit unit, std::uint32_t& block) {
    return tell(unit, block, [](const Disc& disc) { return disc.nextWritable; });
}

Result ordinal3054(Unit unit, std::uint32_t& block) {
    return tell(unit, block, startOfLastSession);
}

Result ordinal500(Unit unit, int track, CdText& text) {
    return tell(unit, text,
                [&](const Disc& disc) { return textOf(disc, track, &Disc::text, &Track::text); });
}

Result ordinal511(Unit unit, int track, CdText& text) {
    return tell(unit, text, [&](const Disc& disc) {
        return textOf(disc, track, &Disc::japanese, &Track::japanese);
    });
}

Result ordinal230(Unit unit, Reader& reader) {
    return answer([&] {
        reader = state().readers.add(std::make_shared<OpenDisc>(state().units.drive(unit)));
    });
}

Result ordinal240(Reader reader, std::uint32_t block, std::span<std::byte> into) {
    return answer([&] {
        const std::shared_ptr<OpenDisc> disc = state().readers.get(reader);
        if (into.size() % kDataBlock != 0) throw Failure(Result::invalid);
        disc->read({.length = disc->disc().used()}, block, into);
    });
}

Result ordinal250(Reader reader) {
    return answer([&] { state().readers.remove(reader); });
}

Result ordinal9000(const SimulatedUnit& simulated, Unit& unit) {
    return answer([&] {
        const std::filesystem::path folder = findHostPath(simulated.folder);
        unit = state().units.add(
            std::make_shared<SimulatedDrive>(folder, folder / ".discs", simulated));
    });
}

Result ordinal9001(Unit unit, const SimulatedDisc& disc) {
    return answer([&] {
        SimulatedDrive& drive = state().units.simulated(unit);
        if (disc.image.empty())
            drive.insertBlank(disc.medium, disc.layers, disc.capacity);
        else
            drive.insertImage(findHostPath(disc.image), disc.isStillWanted);
        state().units.recorder(unit)->lookAtNewDisc();
    });
}

Result ordinal9002(Unit unit, const SimulatedFaults& faults) {
    return answer([&] { state().units.simulated(unit).setFaults(faults); });
}

Result ordinal9004(Unit unit, std::u16string& path) {
    return answer([&] { path = fromHostPath(state().units.simulated(unit).imagePath().native()); });
}

Result ordinal9003(Unit unit, std::span<const Medium> media, std::uint32_t blocks) {
    return answer([&] {
        if (!state().units.simulated(unit).changeDisc(media, blocks))
            throw Failure(Result::notPossible, "a person has to change the disc");
        state().units.recorder(unit)->lookAtNewDisc();
    });
}

}  // namespace tovan::recorder
