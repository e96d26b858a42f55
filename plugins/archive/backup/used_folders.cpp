#include "plugins/archive/backup/used_folders.h"

#include <algorithm>
#include <filesystem>

#include "engine/interfaces/engine_values.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/system/pending_answer.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

/// "first>second|first>second|": the suite's paths have neither character.
using PairSetting = plugin::PluginSetting<std::u16string>;
using Pairs = UsedFolders::Pairs;

/// A destination, and a source that goes there.
const PairSetting kDestinationSources{u"BackupDestinationSources"};
/// A destination, and a kind of files with the name of its folder there: "1:All files".
const PairSetting kDestinationFolders{u"BackupDestinationFolders"};
/// A backup, as keyOf() has it, and the disk of its source with the place there:
/// "0FA1-22D0/Photos/".
const PairSetting kSourceDisks{u"BackupSourceDisks"};
/// The same for its destination.
const PairSetting kDestinationDisks{u"BackupDestinationDisks"};
/// "path|path|"
const plugin::PluginSetting<std::u16string> kBackupImages{u"BackupImages"};

bool usesAnyway(const plugin::TaskHost& host, std::u16string_view warning) {
    return host.messageBox(warning, MB_YESNO | MB_ICONWARNING,
                           {host.hubText(hub_text::kVerbUseAnyway),
                            host.hubText(hub_text::kVerbCancel)}) == IDYES;
}

Pairs load(const plugin::TaskHost& host, const PairSetting& setting) {
    Pairs pairs;
    const std::u16string stored = host.get(setting);
    for (const std::u16string_view entry : split(stored, u"|")) {
        if (const auto both = split(entry, u">"); both.size() == 2) pairs.emplace(both[0], both[1]);
    }
    return pairs;
}

void store(const plugin::TaskHost& host, const PairSetting& setting, const Pairs& pairs) {
    std::u16string stored;
    for (const auto& [first, second] : pairs) stored += first + u'>' + second + u'|';
    if (stored != host.get(setting)) host.set(setting, stored);
}

void addOnce(Pairs& pairs, const Pairs::value_type& pair) {
    const auto [first, end] = pairs.equal_range(pair.first);
    if (std::find(first, end, pair) == end) pairs.insert(pair);
}

std::u16string keyOf(LONG schedule) {
    return format(u"%d<", schedule);
}

/// Those by hand that no schedule keeps are known by their folders alone.
std::u16string keyOf(const BackupSchedule& backup) {
    return keyOf(backup.schedule()) + backup.record.source + u'<' + backup.record.destination;
}

FormerDisks disksIn(const Pairs& pairs, const std::u16string& key) {
    FormerDisks disks;
    const auto [first, end] = pairs.equal_range(key);
    for (auto each = first; each != end; ++each) {
        const std::u16string_view disk = each->second;
        const std::size_t place = std::min(disk.find(u'/'), disk.size());
        disks.emplace(toUtf8(disk.substr(0, place)), disk.substr(place));
    }
    return disks;
}

/// Then no two sources have a folder in common.
bool keepsWholePaths(const BackupSchedule& backup) {
    return backup.terms.layout == SFT_KeepPathStructure;
}

/// Those folders of other backups for which that holds. A backup waits for no disk but its own, so
/// each is asked by itself, and what is not known before anybody sees a wait counts as a no.
std::set<std::u16string> amongOthers(const std::set<std::u16string>& folders,
                                     const std::function<bool(const std::u16string&)>& holds) {
    constexpr std::chrono::milliseconds kUnnoticed(250);
    std::map<std::u16string, PendingAnswer<bool>> answers;
    for (const std::u16string& each : folders)
        answers.emplace(each, PendingAnswer<bool>([=] { return holds(each); }, kUnnoticed));
    std::set<std::u16string> found;
    for (auto& [folder, answer] : answers) {
        if (answer.await() && answer.take()) found.insert(folder);
    }
    return found;
}

/// In the place of amongOthers() where nobody can be asked.
std::set<std::u16string> noneKnown(const std::set<std::u16string>&,
                                   const std::function<bool(const std::u16string&)>&) {
    return {};
}

}  // namespace

// Before a backup

UsedFolders::Question::Question(const plugin::TaskHost& host, const BackupSchedule& backup,
                                BackupRecord today)
    : Question(host, std::move(today)) {
    source_ = backup.record.source;
    disks_ = UsedFolders(host).disksOf(backup);
}

UsedFolders::Question::Question(const plugin::TaskHost& host, BackupRecord record)
    : record_(std::move(record)),
      source_(record_.source),
      schedules_(Schedules(host).all()),
      sources_(load(host, kDestinationSources)),
      kinds_(load(host, kDestinationFolders)) {}

UsedFolders::Findings UsedFolders::Question::operator()() const {
    return find(BackupFolders::of(record_, disks_), amongOthers);
}

UsedFolders::Findings UsedFolders::Question::askAwake() const {
    auto found = askAwakeDisk(*this);
    return found ? std::move(*found) : find(BackupFolders::unseen(record_), noneKnown);
}

UsedFolders::Findings UsedFolders::Question::find(BackupFolders ends, Among& among) const {
    Findings found{std::move(ends)};
    const std::u16string destination = lastingName(found.destination.realPath);
    for (auto [each, last] = kinds_.equal_range(destination); each != last; ++each) {
        const std::u16string_view folder = each->second;
        found.kinds.push_back({.bit = static_cast<FileTypes>(wcstol(folder)),
                               .name = std::u16string(folder.substr(folder.find(u':') + 1))});
    }
    const auto [first, end] = sources_.equal_range(destination);
    for (auto each = first; each != end; ++each) found.otherSources.push_back(each->second);
    // With copies of its own there, its user knows of the others.
    const bool isKnown = std::erase(found.otherSources, source_) > 0;
    std::optional<CopyOwners> copies;
    if (found.destination.isThere && !found.otherSources.empty()) {
        std::vector<std::u16string> folders;
        for (const FileKind& kind : found.kinds) folders.push_back(kind.name);
        copies.emplace(record_.destination, folders, std::vector<std::u16string>());
        const auto former = formerAmong(found.otherSources, *copies, among);
        std::erase_if(found.otherSources, [&](const auto& each) { return former.contains(each); });
    }
    if (isKnown) return found;

    // A recorder keeps nothing for the next.
    if (found.destination.realPath.empty()) return found;
    std::set<std::u16string> places;
    std::ranges::copy_if(schedules_, std::back_inserter(found.otherSchedules),
                         [&](const BackupSchedule& each) {
                             return each.record.source != source_ && !keepsWholePaths(each);
                         });
    for (const BackupSchedule& each : found.otherSchedules) places.insert(each.record.destination);
    const auto same = among(places, [known = found.destination](const auto& place) {
        return isSameFolder(place, known);
    });
    std::erase_if(found.otherSchedules, [&](const BackupSchedule& each) {
        const std::u16string& place = each.record.destination;
        return place != record_.destination && !same.contains(place);
    });

    // What is remembered of that place may have been on another disk.
    const auto other = std::ranges::find_if(found.otherSources, [&](const std::u16string& source) {
        return !copies || copies->mayHoldCopiesOf(source);
    });
    if (other != found.otherSources.end()) found.otherSource = *other;
    return found;
}

std::set<std::u16string> UsedFolders::Question::formerAmong(
    const std::vector<std::u16string>& sources, const CopyOwners& copies, Among& among) const {
    auto gone = among({sources.begin(), sources.end()}, [](const auto& source) {
        return stateOfFolder(source) == FolderState::gone;
    });
    std::erase_if(gone, [&](const std::u16string& source) {
        // Of any other, these copies may be all that is left.
        return !copies.isSameSource(source, record_.source);
    });
    return gone;
}

std::u16string UsedFolders::askForOwnDisk(const BackupRecord& record, BackupFolders& ends) const {
    // An empty source would be no backup.
    if (!ends.source.isToBeMade() && !confirmDisk(record.source, ends.source)) return record.source;
    return confirmDisk(record.destination, ends.destination) ? u"" : record.destination;
}

bool UsedFolders::confirmDisk(const std::u16string& folder, FolderFacts& facts) const {
    if (!facts.isStandIn() && !facts.isToBeMade()) return true;
    if (!usesAnyway(host_, host_.hubText(hub_text::kAskOtherDisk, shownPath(folder)))) return false;
    // Where that cannot be stored, a run finds out before it writes anything.
    const auto isThere = askAwakeDisk([folder, isToBeMade = facts.isToBeMade()] {
        const std::string host = findHostPath(folder);
        std::error_code failed;
        if (isToBeMade) std::filesystem::create_directories(host, failed);
        (void)acceptDiskOf(folder);
        return std::filesystem::is_directory(host, failed);
    });
    facts.isThere = facts.isThere || isThere.value_or(false);
    facts.state = facts.isThere ? FolderState::there : FolderState::gone;
    facts.isOnNewDisk = false;
    return true;
}

bool UsedFolders::meetsOthers(const BackupSchedule& backup, const Findings& found) {
    return !found.otherSource.empty() && !keepsWholePaths(backup);
}

bool UsedFolders::confirmSharing(const BackupSchedule& backup, const Findings& found) const {
    std::u16string other = found.otherSource;
    // The one that is being saved anew leaves no place to its former source.
    const auto scheduled = std::ranges::find_if(
        found.otherSchedules, [&](const BackupSchedule& each) { return each.id != backup.id; });
    if (other.empty() && scheduled != found.otherSchedules.end()) other = scheduled->record.source;
    if (other.empty() || keepsWholePaths(backup) || found.isDestinationInSource()) return true;
    const int question =
        found.otherSource.empty() ? text::kAskShareDestination : text::kAskShareWithCopies;
    if (!usesAnyway(host_, host_.ownText(question, shownPath(backup.record.destination),
                                         shownPath(other)))) {
        return false;
    }
    for (const std::u16string& source : {backup.record.source, other})
        noteSource(source, found.destination);
    return true;
}

// Folders

BackupDisks UsedFolders::disksOf(const BackupSchedule& backup) const {
    const std::u16string key = keyOf(backup);
    return {.source = disksIn(load(host_, kSourceDisks), key),
            .destination = disksIn(load(host_, kDestinationDisks), key)};
}

BackupRecord UsedFolders::today(const BackupSchedule& backup) const {
    BackupRecord record = backup.record;
    record.destination = folderToday(record.destination, disksOf(backup).destination);
    return record;
}

void UsedFolders::noteDisks(const BackupSchedule& backup, const BackupFolders& ends) const {
    const std::u16string key = keyOf(backup);
    const auto note = [&](const PairSetting& setting, const FolderFacts& facts, bool takesTurns) {
        const bool isMeant = facts.state == FolderState::there || facts.isStandIn();
        if (!facts.isThere || !isMeant) return;
        Pairs disks = load(host_, setting);
        // Of a disk that has no id, any may take the place.
        if (!takesTurns || facts.disk.empty()) disks.erase(key);
        if (!facts.disk.empty()) addOnce(disks, {key, fromUtf8(facts.disk) + facts.placeOnDisk});
        store(host_, setting, disks);
    };
    note(kSourceDisks, ends.source, false);
    note(kDestinationDisks, ends.destination, true);
}

void UsedFolders::forgetDisks(LONG schedule) const {
    for (const PairSetting& setting : {kSourceDisks, kDestinationDisks}) {
        Pairs disks = load(host_, setting);
        std::erase_if(disks,
                      [&](const auto& each) { return each.first.starts_with(keyOf(schedule)); });
        store(host_, setting, disks);
    }
}

void UsedFolders::noteCopies(const BackupRecord& record, const FolderFacts& destination,
                             const FileKinds& kinds) const {
    noteSource(record.source, destination);
    Pairs folders = load(host_, kDestinationFolders);
    for (const FileKind& kind : kinds)
        addOnce(folders,
                {lastingName(destination.realPath), format(u"%u:%s", DWORD{kind.bit}, kind.name)});
    store(host_, kDestinationFolders, folders);
}

void UsedFolders::noteSource(const std::u16string& source, const FolderFacts& destination) const {
    Pairs sources = load(host_, kDestinationSources);
    addOnce(sources, {lastingName(destination.realPath), source});
    store(host_, kDestinationSources, sources);
}

// Images

std::vector<std::u16string> UsedFolders::images() const {
    const std::u16string stored = host_.get(kBackupImages);
    const auto paths = split(stored, u"|");
    return {paths.begin(), paths.end()};
}

void UsedFolders::noteImage(const std::u16string& path) const {
    std::vector<std::u16string> all = images();
    if (std::ranges::count(all, path)) return;
    all.push_back(path);
    keepImages(all);
}

void UsedFolders::keepImages(const std::vector<std::u16string>& images) const {
    std::u16string stored;
    for (const std::u16string& path : images) stored += path + u'|';
    if (stored != host_.get(kBackupImages)) host_.set(kBackupImages, stored);
}

}  // namespace tovan::ferrow
