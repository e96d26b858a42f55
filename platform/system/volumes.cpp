/*
 * Keeps the table of drive letters and answers from it what lies behind a letter, how it is
 * labelled and how much room it has. Volumes come from the settings, from attachVolume() and from
 * the disc units found in /dev, and all are entered through add(). The letter C is not in the
 * table: volumes() and findVolume() supply it for the root folder. The free functions turn letters
 * into capitals before they ask the one VolumeTable, whose public methods lock it and, where disc
 * units matter, first bring these up to date.
 */
#include "platform/system/volumes.h"

#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <utility>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/change_stamp.h"
#include "platform/system/disk_tables.h"
#include "platform/system/host_error.h"
#include "platform/system/mounts.h"
#include "platform/system/path_root.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

constexpr std::u16string_view kSettings = u"SOFTWARE\\Tovan\\Drives";
constexpr char16_t kSystemLetter = u'C';
constexpr char16_t kFirstFreeLetter = u'D';
// Device files are tried with the numbers 0 to 15.
constexpr int kMostDiscUnits = 16;

constexpr bool isLetter(char16_t letter) {
    return letter >= u'A' && letter <= u'Z';
}

constexpr char16_t upperLetter(char16_t letter) {
    return letter >= u'a' && letter <= u'z' ? static_cast<char16_t>(letter - u'a' + u'A') : letter;
}

/// The volumes that the machine's settings name.
std::vector<Volume> configuredVolumes() {
    std::vector<Volume> volumes;
    const RegistryKey drives = RegistryKey::open(Hive::localMachine, kSettings);
    if (!drives) return volumes;
    for (const std::u16string& letter : drives.subkeys()) {
        if (letter.size() != 1) continue;
        const RegistryKey drive = drives.open(letter);
        // The capacity becomes bytes: 700 MB are 700 << 20 = 734'003'200. Whether the letter will
        // do is left to add().
        volumes.push_back(
            {.letter = letter[0],
             .type = static_cast<DriveType>(drive.number(u"Type").value_or(DRIVE_FIXED)),
             .folder = toUtf8(drive.text(u"Folder").value_or(u"")),
             .label = drive.text(u"Label").value_or(u""),
             .capacity = std::uint64_t{drive.number(u"CapacityMB").value_or(0)} << 20});
    }
    return volumes;
}

/// Further letters, beside that of the machine itself.
class VolumeTable {
  public:
    static VolumeTable& instance() {
        static VolumeTable table;
        return table;
    }

    // Returns a copy, so that callers can go through it without the lock.
    std::vector<Volume> list() {
        std::scoped_lock lock(changing_);
        updateDiscUnits();
        return volumes_;
    }

    std::optional<Volume> find(char16_t letter) {
        std::scoped_lock lock(changing_);
        auto found = at(letter);
        // Folders are asked for often, disc units seldom, and only these come and go by themselves.
        if (found == volumes_.end() || !found->device.empty()) {
            updateDiscUnits();
            // Looked up again, since the update may have inserted or erased volumes and so made
            // the iterator invalid.
            found = at(letter);
        }
        return found == volumes_.end() ? std::nullopt : std::optional(*found);
    }

    // Empty for a letter that has had no folder yet.
    std::string lastFolder(char16_t letter) {
        std::scoped_lock lock(changing_);
        return lastFolders_[letter];
    }

    // None if the letter belongs to no unit, or if a volume that is no disc unit has it now. A
    // unit counts as connected when its volume is in the table and it has answered since it was
    // last unplugged.
    std::optional<KnownUnit> unit(char16_t letter) {
        std::scoped_lock lock(changing_);
        updateDiscUnits();
        const DiscUnit* const unit = units_.at(letter);
        const auto volume = at(letter);
        const bool isThere = volume != volumes_.end();
        if (!unit || (isThere && !volume->unit)) return std::nullopt;
        return KnownUnit{units_.numbered(unit->name, letter),
                         isThere && missingUnits_.find(letter) == missingUnits_.npos};
    }

    std::u16string numbered(std::u16string name, char16_t letter) {
        std::scoped_lock lock(changing_);
        return units_.numbered(std::move(name), letter);
    }

    // A letter without a volume stays missing, so a late answer cannot bring back a unit that is
    // gone.
    void noteAnswer(char16_t letter) {
        std::scoped_lock lock(changing_);
        if (at(letter) != volumes_.end()) std::erase(missingUnits_, letter);
    }

    bool isUnitMissing() {
        std::scoped_lock lock(changing_);
        updateDiscUnits();
        return !missingUnits_.empty();
    }

    // The disc units are updated first, so that those just plugged in have their letters before a
    // free one is chosen.
    char16_t attach(Volume volume) {
        std::scoped_lock lock(changing_);
        updateDiscUnits();
        return add(std::move(volume));
    }

    void detach(char16_t letter) {
        std::scoped_lock lock(changing_);
        remove(letter);
    }

    void readSettings() {
        std::scoped_lock lock(changing_);
        // The old ones go first, so that a drive which is no longer in the settings disappears.
        // Where add() refused a volume, configured_ holds a 0, for which remove() finds nothing.
        for (const char16_t letter : configured_) remove(letter);
        configured_.clear();
        for (Volume& volume : configuredVolumes()) configured_ += add(std::move(volume));
    }

  private:
    VolumeTable() { readSettings(); }

    // Like the other helpers below, it expects the caller to hold changing_, which cannot be
    // locked twice by one thread. The stamp of 0 makes the next update look for disc units again.
    void remove(char16_t letter) {
        // It may have been a disc unit's, or be free for one now.
        if (std::erase_if(volumes_, [&](const Volume& volume) { return volume.letter == letter; }))
            devicesStamp_ = 0;
    }

    std::vector<Volume>::iterator at(char16_t letter) {
        return std::ranges::find(volumes_, letter, &Volume::letter);
    }

    // Returns the letter under which the volume now stands, or 0 if it was refused: for C, for
    // anything outside A to Z, or when no letter is free. A volume that had the letter before is
    // replaced.
    char16_t add(Volume volume) {
        volume.letter = upperLetter(volume.letter);
        if (volume.letter == 0) volume.letter = letterFor(volume);
        if (!isLetter(volume.letter) || volume.letter == kSystemLetter) return 0;
        if (volume.unit) units_.give(volume.letter, *volume.unit);
        while (volume.folder.size() > 1 && volume.folder.ends_with('/')) volume.folder.pop_back();
        remove(volume.letter);
        remember(volume);
        // Searched for only after remove(), which may move the elements. Inserting here keeps the
        // table sorted by letter, on which this search and the one in volumes() rely.
        const auto place = std::ranges::lower_bound(volumes_, volume.letter, {}, &Volume::letter);
        return volumes_.insert(place, std::move(volume))->letter;
    }

    std::u16string takenLetters() const {
        std::u16string taken;
        for (const Volume& each : volumes_) taken += each.letter;
        return taken;
    }

    /// Letters of unplugged units are given to others only when there is no other left.
    char16_t letterFor(const Volume& volume) const {
        const std::u16string taken = takenLetters();
        if (volume.unit) {
            // A unit that is known gets its former letter back, unless another volume has that
            // now.
            const char16_t own = units_.find({&*volume.unit, 1}, taken)[0];
            if (own != 0) return own;
        }
        // If D is taken, E belongs to an unplugged unit and F to nobody, the result is F. E is
        // given only when no letter up to Z is like F, and 0 when all of them are taken.
        char16_t unplugged = 0;
        for (char16_t letter = kFirstFreeLetter; isLetter(letter); ++letter) {
            if (taken.find(letter) != taken.npos) continue;
            if (!units_.at(letter)) return letter;
            if (unplugged == 0) unplugged = letter;
        }
        return unplugged;
    }

    // A volume without a folder leaves the former one in place, so lastFolderOf() can still tell
    // it after an unmount.
    void remember(const Volume& volume) {
        if (!volume.folder.empty()) lastFolders_[volume.letter] = volume.folder;
    }

    void updateDiscUnits() {
        // The new stamp is stored before the search, not after it: a unit that turns up meanwhile
        // changes /dev once more, and the next call searches again. A stamp of 0 leads to a search
        // in any case.
        const std::uint64_t before = std::exchange(devicesStamp_, changeStamp({"/dev"}));
        if (devicesStamp_ == 0 || devicesStamp_ != before) findDiscUnits();
        const std::string devices = DiskTables::current().discUnits;
        for (Volume& volume : volumes_) {
            if (!volume.device.starts_with(devices)) continue;
            // Mounting a disc need not change /dev, so this is asked on each call, whatever the
            // stamp says.
            volume.folder = mountedFolder(volume.device);
            remember(volume);
        }
    }

    /// After a sleep, all may be back under each other's device files. So letters are given only
    /// once all that have gone are out of the way.
    void findDiscUnits() {
        const std::string devices = DiskTables::current().discUnits;
        std::vector<Volume> found;
        std::vector<DiscUnit> units;
        for (int number = 0; number < kMostDiscUnits; ++number) {
            const std::string device = devices + std::to_string(number);
            std::optional<DiscUnit> unit;
            if (access(device.c_str(), F_OK) == 0) unit = DiscUnit::at(device);
            const auto known = std::ranges::find(volumes_, device, &Volume::device);
            if (known != volumes_.end()) {
                // The same unit at the same device file keeps its volume and its letter.
                if (known->unit == unit) continue;
                // Also when the unit is found again under another number in this same search: it
                // counts as missing until noteAnswer(). A letter may get in here twice, but
                // std::erase() takes out both.
                missingUnits_ += known->letter;
                volumes_.erase(known);
            }
            if (!unit) continue;
            units.push_back(*unit);
            found.push_back({.type = DRIVE_CDROM, .device = device, .unit = unit});
        }
        // Asked only now, when the letters of all volumes that have gone are free again. The
        // result has one letter for each unit, in the same order, and 0 for a unit without one.
        const std::u16string letters = units_.find(units, takenLetters());
        for (std::size_t at = 0; at < found.size(); ++at) found[at].letter = letters[at];
        // New ones come last and take what is left.
        std::ranges::stable_sort(found, std::greater(), &Volume::letter);
        // With letters E, 0 and D, the order is E, D, 0. So add() chooses a letter for the last
        // one when the other two already have theirs.
        for (Volume& volume : found) add(std::move(volume));
    }

    // Guards all members below.
    std::mutex changing_;
    // Sorted by letter, with no letter twice.
    std::vector<Volume> volumes_;
    DiscUnitLetters units_;
    /// The letters of those that were unplugged and have not answered since.
    std::u16string missingUnits_;
    std::map<char16_t, std::string> lastFolders_;
    /// The letters that come from the settings.
    std::u16string configured_;
    /// Of /dev, when the disc units were last looked for.
    std::uint64_t devicesStamp_ = 0;
};

/// What the host's disk that holds a folder is called.
std::u16string labelOfDisk(const std::string& folder) {
    struct stat place {};
    if (stat(folder.c_str(), &place) != 0) return {};
    std::error_code failed;
    for (const fs::directory_entry& label : fs::directory_iterator("/dev/disk/by-label", failed)) {
        struct stat disk {};
        // The links lead to block devices, whose own number is in st_rdev; a folder has the number
        // of its disk in st_dev.
        if (stat(label.path().c_str(), &disk) != 0 || disk.st_rdev != place.st_dev) continue;
        // Blanks and the like stand there as "\x20".
        std::string name = label.path().filename();
        // Four characters become one, and the search goes on behind it. So a decoded backslash is
        // not read again: "\x5cx20" gives "\x20" and not a blank.
        for (std::size_t at = 0; (at = name.find("\\x", at)) != name.npos; ++at) {
            name.replace(at, 4, 1,
                         static_cast<char>(std::stoi(name.substr(at + 2, 2), nullptr, 16)));
        }
        return fromUtf8(name);
    }
    return {};
}

// The sizes of all regular files below the folder. Links are not followed, and a file with two
// names counts twice. An error ends the count, and what was added up so far is returned.
std::uint64_t usedBytes(const std::string& folder) {
    std::uint64_t bytes = 0;
    std::error_code failed;
    constexpr auto options = fs::directory_options::skip_permission_denied;
    for (fs::recursive_directory_iterator entry(folder, options, failed), end;
         !failed && entry != end; entry.increment(failed)) {
        struct stat file {};
        if (lstat(entry->path().c_str(), &file) == 0 && S_ISREG(file.st_mode))
            bytes += file.st_size;
    }
    return bytes;
}

}  // namespace

std::vector<Volume> volumes() {
    std::vector<Volume> all = VolumeTable::instance().list();
    // The table is sorted but lacks C, so this is where it belongs: behind A and B, before D.
    const auto place = std::ranges::lower_bound(all, kSystemLetter, {}, &Volume::letter);
    all.insert(place, {.letter = kSystemLetter, .folder = "/"});
    return all;
}

std::optional<Volume> findVolume(char16_t letter) {
    letter = upperLetter(letter);
    if (letter == kSystemLetter) return Volume{.letter = letter, .folder = "/"};
    return VolumeTable::instance().find(letter);
}

std::string lastFolderOf(char16_t letter) {
    return VolumeTable::instance().lastFolder(upperLetter(letter));
}

char16_t attachVolume(Volume volume) {
    return VolumeTable::instance().attach(std::move(volume));
}

void detachVolume(char16_t letter) {
    VolumeTable::instance().detach(upperLetter(letter));
}

void readVolumeSettings() {
    VolumeTable::instance().readSettings();
}

DriveType GetDriveType(std::u16string_view path) {
    return rootOf(path).type;
}

std::optional<KnownUnit> unitOf(std::u16string_view path) {
    // Only paths such as "D:\Films" have a letter to ask for.
    if (path.size() < 2 || path[1] != u':') return std::nullopt;
    return VolumeTable::instance().unit(upperLetter(path[0]));
}

std::optional<std::u16string> unpluggedUnit(std::u16string_view path) {
    const auto unit = unitOf(path);
    // None has two meanings here: no disc unit has that letter, or its unit is connected.
    return unit && !unit->isConnected ? std::optional(unit->name) : std::nullopt;
}

void noteAnswerOfUnit(char16_t letter) {
    VolumeTable::instance().noteAnswer(upperLetter(letter));
}

std::u16string numberedUnit(std::u16string name, char16_t letter) {
    return VolumeTable::instance().numbered(std::move(name), upperLetter(letter));
}

bool isUnitMissing() {
    return VolumeTable::instance().isUnitMissing();
}

std::u16string volumeLabel(std::u16string_view path) {
    const PathRoot root = rootOf(path);
    return root.label.empty() ? labelOfDisk(root.folder) : root.label;
}

std::optional<DiskSpace> GetDiskFreeSpaceEx(std::u16string_view path) {
    const std::string folder = findHostPath(path);
    if (folder.empty()) return std::nullopt;
    struct statvfs disk {};
    if (statvfs(folder.c_str(), &disk) != 0) {
        hostFailure(folder);
        return std::nullopt;
    }
    // Blocks are counted in units of f_frsize: 1000 of 4096 bytes are 4'096'000. The last value is
    // false only when the disk has room left but can take no further file.
    DiskSpace space{std::uint64_t{disk.f_bavail} * disk.f_frsize,
                    std::uint64_t{disk.f_blocks} * disk.f_frsize,
                    // Where files are not numbered, there is no number to run out of.
                    disk.f_files == 0 || disk.f_favail > 0 || disk.f_bavail == 0};
    // A volume with a set capacity is measured by its files, which means walking through all of
    // its folder.
    if (const PathRoot root = rootOf(path); root.capacity != 0) {
        // Cut off at the capacity, as the subtraction below would wrap around: with 1200 bytes
        // used of 1000, 0 are available.
        const std::uint64_t used = std::min(usedBytes(root.folder), root.capacity);
        space.available = std::min(space.available, root.capacity - used);
        space.total = root.capacity;
    }
    return space;
}

bool isSameDisk(std::u16string_view path, std::u16string_view other) {
    struct stat one {
    }, two{};
    // False also when one of the paths cannot be looked at, so it does not prove that the disks
    // differ.
    return stat(findHostPath(path).c_str(), &one) == 0 &&
           stat(findHostPath(other).c_str(), &two) == 0 && one.st_dev == two.st_dev;
}

}  // namespace tovan
