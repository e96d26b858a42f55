#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "outside/recorder/base/trace.h"
#include "outside/recorder/drives/burn_drive.h"
#include "outside/recorder/entries/state.h"
#include "platform/base/system_text.h"
#include "platform/system/host_folders.h"

namespace tovan::recorder {

namespace {

/// A unit that is awake tells at once what it is. The start of a program waits for this.
constexpr std::chrono::milliseconds kTimeout = std::chrono::seconds(3);
/// The end waits longer: letting go of a unit stops its disc, and one that is still to come out
/// must stop first.
constexpr std::chrono::milliseconds kEndTimeout = std::chrono::seconds(10);

bool isAmong(const std::vector<Volume>& known, const std::string& device) {
    return std::ranges::find(known, device, &Volume::device) != known.end();
}

/// It keeps its letter wherever it lies.
DiscUnit simulatedUnit(std::u16string name, const SimulatedDrive& drive) {
    return {.name = std::move(name), .port = drive.identity().key};
}

/// None when it does not answer for so long that the kernel gives it up.
std::shared_ptr<Drive> meet(const std::string& device, Closer& closer) {
    try {
        return closer.own(std::make_unique<BurnDrive>(device));
    } catch (const std::exception& error) {
        traceTrouble("unit", error.what());
        return nullptr;
    }
}

/// So that who starts a program finds the disc that is in. A disk that sleeps is not waited for.
std::shared_ptr<Recorder> lookedAt(std::shared_ptr<SimulatedDrive> drive, Closer& closer) {
    constexpr std::chrono::milliseconds kUnnoticed(200);
    const auto recorder = closer.own(std::make_unique<Recorder>(std::move(drive)));
    const PendingAnswer<void> look([recorder] { recorder->look(); }, kUnnoticed);
    return recorder;
}

}  // namespace

Unit Units::insert(Entry entry) {
    entry.isThere = true;
    entry.connection = ++lastConnection_;
    noteAnswerOfUnit(entry.letter);
    const auto known = std::ranges::find(entries_, entry.letter, &Entry::letter);
    if (known != entries_.end()) {
        entry.unit = known->unit;
        *known = std::move(entry);
        return known->unit;
    }
    entry.unit = static_cast<Unit>(++last_);
    // Who has a real one means that, wherever there is nothing to choose.
    const auto order = [](const Entry& each) {
        return std::pair(each.device.empty(), each.letter);
    };
    const auto place = std::ranges::lower_bound(entries_, order(entry), {}, order);
    return entries_.insert(place, std::move(entry))->unit;
}

int Units::scan() {
    std::scoped_lock lock(changing_);
    const std::vector<Volume> known = volumes();
    findGone(known);
    askNew(known);
    for (const auto& [device, drive] : new_) drive.await();
    listNew(known);
    if (simulatedShown_ && !ownRecorderAdded_) addOwnRecorder();
    return static_cast<int>(std::ranges::count_if(entries_, &Entry::isThere));
}

void Units::findNew() {
    std::scoped_lock lock(changing_);
    const std::vector<Volume> known = volumes();
    findGone(known);
    askNew(known);
    listNew(known);
}

void Units::findGone(const std::vector<Volume>& known) {
    for (Entry& entry : entries_) {
        const bool wasThere = entry.isThere;
        entry.isThere = entry.recorder && std::ranges::any_of(known, [&](const Volume& volume) {
                            return volume.letter == entry.letter && volume.device == entry.device &&
                                   volume.type == DRIVE_CDROM;
                        });
        if (entry.isThere && !wasThere) entry.connection = ++lastConnection_;
        if (entry.isThere) noteAnswerOfUnit(entry.letter);
        // Its device file may be another unit's by now. It comes back with a new one.
        if (!entry.isThere && !entry.device.empty()) entry.recorder.reset();
    }
}

/// All at once, so that one that hangs holds up no other.
void Units::askNew(const std::vector<Volume>& known) {
    std::erase_if(new_, [&](const auto& each) { return !isAmong(known, each.first); });
    for (const Volume& volume : known) {
        const std::string& device = volume.device;
        const auto isListed = [&](const Entry& entry) {
            return entry.isThere && entry.device == device;
        };
        if (device.empty() || std::ranges::any_of(entries_, isListed)) continue;
        new_.try_emplace(
            device, [device, closer = closer_] { return meet(device, *closer); }, kTimeout);
    }
}

void Units::listNew(const std::vector<Volume>& known) {
    for (const Volume& volume : known) {
        const auto found = new_.find(volume.device);
        if (found == new_.end() || !found->second.isThere()) continue;
        if (auto drive = found->second.take())
            insert({{},
                    volume.letter,
                    volume.device,
                    closer_->own(std::make_unique<Recorder>(std::move(drive)))});
        // One that was given up is asked again.
        new_.erase(found);
    }
}

/// Who has no recorder gets disc images, where they are easily found.
void Units::addOwnRecorder() {
    ownRecorderAdded_ = true;
    SimulatedUnit unit;
    unit.model = SystemText{u"Disc Image Recorder", u"Brenner für Disc-Abbilder"}.get();
    unit.changesDiscs = true;
    try {
        if (!std::getenv("HOME")) return;
        auto drive =
            std::make_shared<SimulatedDrive>(discImageFolder(), userDataFolder() / "discs", unit);
        const DiscUnit same = simulatedUnit(u"Disc Image Recorder", *drive);
        const char16_t letter = attachVolume({.type = DRIVE_CDROM, .unit = same});
        insert({{}, letter, {}, lookedAt(std::move(drive), *closer_)});
    } catch (const std::exception&) {
        // Without a folder to write to there is no such recorder.
    }
}

Unit Units::add(std::shared_ptr<SimulatedDrive> drive) {
    std::scoped_lock lock(changing_);
    const DiscUnit same = simulatedUnit(drive->identity().model, *drive);
    const char16_t letter = attachVolume({.type = DRIVE_CDROM, .unit = same});
    return insert({{}, letter, {}, lookedAt(std::move(drive), *closer_)});
}

void Units::clear() {
    std::scoped_lock lock(changing_);
    for (const Entry& entry : entries_)
        if (entry.device.empty()) detachVolume(entry.letter);
    new_.clear();
    entries_.clear();
    closer_->await(kEndTimeout);
    ownRecorderAdded_ = false;
}

Unit Units::at(int index) const {
    std::scoped_lock lock(changing_);
    for (const Entry& entry : entries_) {
        if (entry.isThere && index-- == 0) return entry.unit;
    }
    throw Failure(Result::notFound);
}

Unit Units::ofLetter(char16_t letter) const {
    std::scoped_lock lock(changing_);
    const auto found = std::ranges::find(entries_, letter, &Entry::letter);
    return found == entries_.end() || !found->isThere ? Unit::none : found->unit;
}

const Units::Entry& Units::entry(Unit unit) const {
    const auto found = std::ranges::find(entries_, unit, &Entry::unit);
    if (found == entries_.end()) throw Failure(Result::invalid, "no such unit");
    return *found;
}

char16_t Units::letterOf(Unit unit) const {
    std::scoped_lock lock(changing_);
    return entry(unit).letter;
}

UnitState Units::stateOf(Unit unit) const {
    UnitState state = recorder(unit)->state();
    std::scoped_lock lock(changing_);
    state.connection = entry(unit).connection;
    return state;
}

std::shared_ptr<Recorder> Units::recorder(Unit unit) const {
    std::scoped_lock lock(changing_);
    const Entry& found = entry(unit);
    if (!found.isThere) throw Failure(Result::notReady, "the unit is unplugged");
    return found.recorder;
}

std::shared_ptr<SimulatedDrive> Units::simulated(Unit unit) const {
    auto drive = std::dynamic_pointer_cast<SimulatedDrive>(recorder(unit)->drive());
    if (!drive) throw Failure(Result::notPossible, "a real unit");
    return drive;
}

}  // namespace tovan::recorder
