#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "outside/recorder/drives/burn_drive.h"
#include "outside/recorder/entries/state.h"
#include "platform/system/host_folders.h"
#include "platform/system/volumes.h"

namespace tovan::recorder {

Unit Units::insert(Entry entry) {
    entry.unit = static_cast<Unit>(++last_);
    const auto place = std::ranges::lower_bound(entries_, entry.letter, {}, &Entry::letter);
    return entries_.insert(place, std::move(entry))->unit;
}

int Units::scan() {
    std::scoped_lock lock(changing_);
    const std::vector<Volume> known = volumes();
    std::erase_if(entries_, [&](const Entry& entry) {
        return !entry.device.empty() &&
               std::ranges::find(known, entry.device, &Volume::device) == known.end();
    });
    for (const Volume& volume : known) {
        if (volume.device.empty() ||
            std::ranges::find(entries_, volume.device, &Entry::device) != entries_.end())
            continue;
        auto drive = std::make_shared<BurnDrive>(volume.device);
        insert({{}, volume.letter, volume.device, std::make_shared<Recorder>(std::move(drive))});
    }
    if (simulatedShown_ && !ownRecorderAdded_) addOwnRecorder();
    return static_cast<int>(entries_.size());
}

/// Who has no recorder gets disc images, where they are easily found.
void Units::addOwnRecorder() {
    ownRecorderAdded_ = true;
    SimulatedUnit unit;
    unit.changesDiscs = true;
    try {
        if (!std::getenv("HOME")) return;
        auto drive =
            std::make_shared<SimulatedDrive>(discImageFolder(), userDataFolder() / "discs", unit);
        const char16_t letter = attachVolume({.type = DRIVE_CDROM});
        insert({{}, letter, {}, std::make_shared<Recorder>(std::move(drive))});
    } catch (const std::exception&) {
        // Without a folder to write to there is no such recorder.
    }
}

Unit Units::add(std::shared_ptr<SimulatedDrive> drive) {
    std::scoped_lock lock(changing_);
    const char16_t letter = attachVolume({.type = DRIVE_CDROM});
    return insert({{}, letter, {}, std::make_shared<Recorder>(std::move(drive))});
}

void Units::clear() {
    std::scoped_lock lock(changing_);
    for (const Entry& entry : entries_)
        if (entry.device.empty()) detachVolume(entry.letter);
    entries_.clear();
    ownRecorderAdded_ = false;
}

Unit Units::at(int index) const {
    std::scoped_lock lock(changing_);
    if (index < 0 || index >= static_cast<int>(entries_.size())) throw Failure(Result::notFound);
    return entries_[static_cast<std::size_t>(index)].unit;
}

Unit Units::ofLetter(char16_t letter) const {
    std::scoped_lock lock(changing_);
    const auto found = std::ranges::find(entries_, letter, &Entry::letter);
    return found == entries_.end() ? Unit::none : found->unit;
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

std::shared_ptr<Recorder> Units::recorder(Unit unit) const {
    std::scoped_lock lock(changing_);
    return entry(unit).recorder;
}

SimulatedDrive& Units::simulated(Unit unit) const {
    auto* const drive = dynamic_cast<SimulatedDrive*>(recorder(unit)->drive().get());
    if (!drive) throw Failure(Result::notPossible, "a real unit");
    return *drive;
}

}  // namespace tovan::recorder
