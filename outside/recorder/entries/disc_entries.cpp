/*
 * Answers questions about the disc in a unit, reads its blocks and changes the discs of simulated
 * units. Many questions go through tell, which fetches the unit's drive from the shared state and
 * copies one part of its disc out, while those about write speeds mostly go through speedsOf.
 * Reading takes three steps, openReader, readBlocks and closeReader, tied together by a Reader
 * handle that the shared state keeps. What puts in or takes out a simulated disc acts on the drive
 * first and then has the unit's recorder look at the result.
 */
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
    // The assignment comes last, so value keeps its old content if finding the drive, its disc or
    // the part throws.
    return answer([&] { value = part(state()->units.drive(unit)->disc()); });
}

// Track 0 means the disc as a whole and tracks count from 1: with three tracks, 3 takes element 2,
// while 4 and -1 throw notFound. The two member pointers must name the same language. The result
// refers into disc and must not outlive it.
const CdText& textOf(const Disc& disc, int track, CdText Disc::*ofDisc, CdText Track::*ofTrack) {
    if (track == 0) return disc.*ofDisc;
    if (track < 0 || track > static_cast<int>(disc.tracks.size())) throw Failure(Result::notFound);
    return disc.tracks[static_cast<std::size_t>(track - 1)].*ofTrack;
}

// Takes the first track whose session number equals the count of sessions. With tracks in sessions
// 1, 1 and 2 and a count of 2, that is the third track; without a match the start is 0.
std::uint32_t startOfLastSession(const Disc& disc) {
    const auto first = std::ranges::find(disc.tracks, disc.sessions(), &Track::session);
    return first == disc.tracks.end() ? 0 : first->start;
}

// An empty list becomes notFound, which lets currentSpeed and mediumSpeed use front() without a
// check.
std::vector<int> speedsOf(Unit unit) {
    const std::shared_ptr<Drive> drive = state()->units.drive(unit);
    std::vector<int> speeds = drive->writeSpeeds(drive->disc().medium);
    if (speeds.empty()) throw Failure(Result::notFound);
    return speeds;
}

}  // namespace

Result entries::readDisc(Unit unit, Disc& disc) {
    return tell(unit, disc, std::identity());
}

Result entries::unitState(Unit unit, UnitState& seen) {
    return answer([&] { seen = state()->units.stateOf(unit); });
}

Result entries::lookAtUnit(Unit unit) {
    return answer([&] { state()->units.recorder(unit)->look(); });
}

// Divides the first speed by 100, rounding down, but tells at least 1: 1650 gives 16 and 50 gives
// 1.
Result entries::currentSpeed(Unit unit, int& speed) {
    return answer([&] { speed = std::max(speedsOf(unit).front() / 100, 1); });
}

// There is no Result to return here, so a failure reads as false.
bool entries::overwritable(Unit unit) {
    return valueOr(false, [&] { return state()->units.drive(unit)->disc().overwritable; });
}

Result entries::mediumSpeed(Unit unit, int& speed) {
    return answer([&] { speed = speedsOf(unit).front(); });
}

Result entries::writeSpeeds(Unit unit, std::vector<int>& speeds) {
    return answer([&] { speeds = speedsOf(unit); });
}

// The medium need not be the one in the unit. This passes by speedsOf, so an empty list is an
// answer here and not notFound.
Result entries::speedsFor(Unit unit, Medium medium, std::vector<int>& speeds) {
    return answer([&] { speeds = state()->units.drive(unit)->writeSpeeds(medium); });
}

// The used blocks may just equal the free ones: 1000 fit into 1000, 1001 do not. Audio needs a
// target of the CD family as well. On a refusal speeds stays as it was.
Result entries::copySpeeds(Unit source, Unit target, std::vector<int>& speeds) {
    return answer([&] {
        const Disc from = state()->units.drive(source)->disc();
        const Disc to = state()->units.drive(target)->disc();
        if (from.used() > to.free || (from.hasAudio() && to.family() != Family::cd))
            throw Failure(Result::notPossible);
        speeds = speedsOf(target);
    });
}

Result entries::layers(Unit unit, int& layers) {
    return tell(unit, layers, [](const Disc& disc) { return disc.layers; });
}

Result entries::sessions(Unit unit, int& sessions) {
    return tell(unit, sessions, [](const Disc& disc) { return disc.sessions(); });
}

Result entries::freeBlocks(Unit unit, std::uint32_t& blocks) {
    return tell(unit, blocks, [](const Disc& disc) { return disc.free; });
}

Result entries::fileSystems(Unit unit, FileSystems& files) {
    return tell(unit, files, [](const Disc& disc) { return disc.files; });
}

Result entries::manufacturer(Unit unit, std::u16string& manufacturer) {
    return tell(unit, manufacturer, [](const Disc& disc) { return disc.manufacturer; });
}

Result entries::discState(Unit unit, DiscState& discState) {
    return tell(unit, discState, [](const Disc& disc) { return disc.state; });
}

Result entries::nextWritable(Unit unit, std::uint32_t& block) {
    return tell(unit, block, [](const Disc& disc) { return disc.nextWritable; });
}

Result entries::lastSessionStart(Unit unit, std::uint32_t& block) {
    return tell(unit, block, startOfLastSession);
}

Result entries::cdText(Unit unit, int track, CdText& text) {
    return tell(unit, text,
                [&](const Disc& disc) { return textOf(disc, track, &Disc::text, &Track::text); });
}

Result entries::cdTextJapanese(Unit unit, int track, CdText& text) {
    return tell(unit, text, [&](const Disc& disc) {
        return textOf(disc, track, &Disc::japanese, &Track::japanese);
    });
}

Result entries::openReader(Unit unit, Reader& reader) {
    return answer([&] {
        reader = state()->readers.add(std::make_shared<OpenDisc>(state()->units.drive(unit)));
    });
}

// The buffer must hold a whole number of data blocks, and an empty one passes that check. The area
// given to read is as long as the used part of the disc.
Result entries::readBlocks(Reader reader, std::uint32_t block, std::span<std::byte> into) {
    return answer([&] {
        const std::shared_ptr<OpenDisc> disc = state()->readers.get(reader);
        if (into.size() % kDataBlock != 0) throw Failure(Result::invalid);
        disc->read({.length = disc->disc().used()}, block, into);
    });
}

Result entries::closeReader(Reader reader) {
    return answer([&] { state()->readers.remove(reader); });
}

Result entries::addSimulatedUnit(const SimulatedUnit& simulated, Unit& unit) {
    return answer([&] {
        const std::filesystem::path folder = findHostPath(simulated.folder);
        unit = state()->units.add(
            std::make_shared<SimulatedDrive>(folder, folder / ".discs", simulated));
    });
}

Result entries::insertDisc(Unit unit, const SimulatedDisc& disc) {
    return answer([&] {
        const std::shared_ptr<SimulatedDrive> drive = state()->units.simulated(unit);
        if (disc.image.empty())
            drive->insertBlank(disc.medium, disc.layers, disc.capacity);
        else
            drive->insertImage(findHostPath(disc.image), disc.isStillWanted, disc.isBorrowed);
        // Has to follow the insertion, or the recorder would look at what was in the unit before.
        state()->units.recorder(unit)->lookAtNewDisc();
    });
}

Result entries::returnDisc(Unit unit) {
    return answer([&] {
        if (state()->units.simulated(unit)->takeOutBorrowed())
            state()->units.recorder(unit)->lookAtNewDisc();
    });
}

Result entries::setFaults(Unit unit, const SimulatedFaults& faults) {
    return answer([&] { state()->units.simulated(unit)->setFaults(faults); });
}

Result entries::imagePath(Unit unit, std::u16string& path) {
    return answer(
        [&] { path = fromHostPath(state()->units.simulated(unit)->imagePath().native()); });
}

Result entries::changeDisc(Unit unit, std::span<const Medium> media, std::uint32_t blocks) {
    return answer([&] {
        if (!state()->units.simulated(unit)->changeDisc(media, blocks))
            throw Failure(Result::notPossible, "a person has to change the disc");
        state()->units.recorder(unit)->lookAtNewDisc();
    });
}

}  // namespace tovan::recorder
