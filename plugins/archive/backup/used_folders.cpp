/*
 * Keeps in the host's settings which sources, kinds of files and disks belong to a backup's
 * folders, and finds out from them whether a backup would put its copies among those of another
 * source. A Question copies the settings it needs when it is built, and find() compares them with
 * the folders as they are now. The confirm methods put the resulting Findings to the user and
 * enter what was agreed; the note methods store that and so come after them. Notes on pairs are
 * read whole by load(), changed, and written back whole by store().
 */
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

/// A destination, and a source that goes there, as a BackupEnd.
const PairSetting kDestinationSources{u"BackupDestinationSources"};
/// A destination, and a kind of files with the name of its folder there: "1:All files".
const PairSetting kDestinationFolders{u"BackupDestinationFolders"};
/// The folder of one end, as keyOf() has it, and its place on a disk.
const PairSetting kSourceDisks{u"BackupSourceDisks"};
// One key may have several places here, since backup disks can take turns; noteDisks() keeps a
// single one for a source.
const PairSetting kDestinationDisks{u"BackupDestinationDisks"};
/// The same for those of its copies that are not complete
const PairSetting kUnfinishedCopies{u"BackupUnfinishedCopies"};
/// "path|path|"
const plugin::PluginSetting<std::u16string> kBackupImages{u"BackupImages"};

bool usesAnyway(const plugin::TaskHost& host, std::u16string_view warning) {
    // The answers are those of a yes/no box under other captions. Whatever is not IDYES counts as
    // a refusal.
    return host.messageBox(warning, MB_YESNO | MB_ICONWARNING,
                           {host.hubText(hub_text::kVerbUseAnyway),
                            host.hubText(hub_text::kVerbCancel)}) == IDYES;
}

Pairs load(const plugin::TaskHost& host, const PairSetting& setting) {
    Pairs pairs;
    const std::u16string stored = host.get(setting);
    for (const std::u16string_view entry : split(stored, u"|")) {
        // An entry without exactly two parts is dropped, and so vanishes from the setting with the
        // next store().
        if (const auto both = split(entry, u">"); both.size() == 2) pairs.emplace(both[0], both[1]);
    }
    return pairs;
}

void store(const plugin::TaskHost& host, const PairSetting& setting, const Pairs& pairs) {
    std::u16string stored;
    for (const auto& [first, second] : pairs) stored += first + u'>' + second + u'|';
    // An unchanged text is not written again, so callers may store() without checking whether they
    // changed a pair.
    if (stored != host.get(setting)) host.set(setting, stored);
}

void addOnce(Pairs& pairs, const Pairs::value_type& pair) {
    // One key may have several values, so the whole pair is compared, not the key alone.
    const auto [first, end] = pairs.equal_range(pair.first);
    if (std::find(first, end, pair) == end) pairs.insert(pair);
}

std::u16string keyOf(LONG schedule) {
    // The sign ends the number: "3<" is no beginning of "31<", on which forgetDisks() relies.
    return format(u"%d<", schedule);
}

/// Whatever becomes of the other folder. Those of backups by hand that no schedule keeps are known
/// by themselves.
std::u16string keyOf(const BackupSchedule& backup, const std::u16string& folder) {
    return keyOf(backup.schedule()) + folder;
}

/// Earlier versions noted both folders in one key: "3<source<destination".
Pairs loadDisks(const plugin::TaskHost& host, const PairSetting& setting) {
    // The place of this setting's folder in such an old key: 1 for the source, 2 for the
    // destination, also for unfinished copies.
    const std::size_t own = setting.name == kSourceDisks.name ? 1 : 2;
    Pairs disks;
    for (const auto& [key, place] : load(host, setting)) {
        const auto parts = split(key, u"<");
        const bool hasBoth = parts.size() > 2;
        // "3<C:\Docs<E:\Backup" becomes "3<C:\Docs" for sources and "3<E:\Backup" for
        // destinations. Several old keys can shrink to the same one, hence addOnce().
        addOnce(disks, {hasBoth ? format(u"%s<%s", parts[0], parts[own]) : key, place});
    }
    return disks;
}

DiskPlaces placesIn(const Pairs& pairs, const std::u16string& key) {
    DiskPlaces places;
    const auto [first, end] = pairs.equal_range(key);
    for (auto each = first; each != end; ++each) places.push_back(diskPlaceIn(each->second));
    return places;
}

/// By which a destination is known: its place on its disk or, where nobody knows that, its path.
std::u16string keyOf(const FolderFacts& destination) {
    return destination.place.disk.empty() ? lastingName(destination.realPath)
                                          : toText(destination.place);
}

/// Earlier versions knew it by its path alone, as does who could not ask its disk.
std::vector<std::u16string> knownOf(const Pairs& pairs, const FolderFacts& destination) {
    std::vector<std::u16string> known;
    // Both keys are looked up, the one by disk and the one by path. Where the disk is unknown they
    // are equal, and the set keeps its notes from being listed twice.
    for (const std::u16string& key :
         std::set{keyOf(destination), lastingName(destination.realPath)}) {
        const auto [first, end] = pairs.equal_range(key);
        for (auto each = first; each != end; ++each) known.push_back(each->second);
    }
    return known;
}

KnownSources sourcesIn(const Pairs& pairs, const FolderFacts& destination) {
    KnownSources sources;
    std::set<std::u16string> onDisks;
    for (const std::u16string& each : knownOf(pairs, destination)) {
        // The first pass collects the paths noted with a place, since such a note may come after
        // the one without.
        sources.push_back(BackupEnd::fromText(each));
        if (!sources.back().places.empty()) onDisks.insert(sources.back().path);
    }
    // Once its disk is known, its path alone would stand for any other disk as well.
    std::erase_if(sources, [&](const BackupEnd& each) {
        return each.places.empty() && onDisks.contains(each.path);
    });
    return sources;
}

/// What backups have left in a destination. It is read only for who asks.
class CopiesThere {
  public:
    CopiesThere(std::u16string_view destination, const UsedFolders::Findings& found)
        : destination_(destination), found_(found) {}

    /// Null when there is no such folder.
    const CopyOwners* get() {
        // Read at the first call and kept from then on. The names of the kinds go in at that
        // moment, so find() has to fill found_.kinds before anything asks for the copies.
        if (!copies_ && found_.destination.isThere) {
            std::vector<std::u16string> folders;
            for (const FileKind& kind : found_.kinds) folders.push_back(kind.name);
            copies_.emplace(destination_, folders, std::vector<std::u16string>());
        }
        return copies_ ? &*copies_ : nullptr;
    }
    /// Whether a source may go on from the copies of that one.
    bool areLike(const BackupEnd& known, std::u16string_view source, SourcePlace place) {
        // With no copies to compare, a note is accepted just for the very same place.
        if (!get()) return place == SourcePlace::itself;
        // A note without a disk, of whose source no copies can be there, stands in nobody's way,
        // so a source may take it over.
        const bool isUnused = place != SourcePlace::itself && known.places.empty() &&
                              !get()->mayHoldCopiesOf(known.path);
        return isUnused || get()->isSameSource(known.path, source, place);
    }

  private:
    // Neither this nor found_ is a copy: the record's text and the Findings must outlive this
    // object.
    const std::u16string_view destination_;
    const UsedFolders::Findings& found_;
    std::optional<CopyOwners> copies_;
};

/// Then no two sources have a folder in common.
bool keepsWholePaths(const BackupSchedule& backup) {
    return backup.terms.layout == SFT_KeepPathStructure;
}

/// It cannot be gone as long as its disk is.
bool isGone(const BackupEnd& source) {
    const MountedDisks now;
    const auto isAway = [&](const DiskPlace& place) {
        return !place.disk.empty() && now.pathOf(place).empty();
    };
    // all_of() is true for an empty list, so a source without noted places must be kept out of
    // this test. If at least one of its disks is mounted, or has no id, the folder itself is
    // looked at.
    if (!source.places.empty() && std::ranges::all_of(source.places, isAway)) return false;
    return stateOfFolder(source.today()) == FolderState::gone;
}

/// Those folders of other backups for which that holds. A backup waits for no disk but its own, so
/// each is asked by itself, and what is not known before anybody sees a wait counts as a no.
std::set<std::u16string> amongOthers(const std::set<std::u16string>& folders,
                                     const std::function<bool(const std::u16string&)>& holds) {
    constexpr std::chrono::milliseconds kUnnoticed(250);
    std::map<std::u16string, PendingAnswer<bool>> answers;
    // All answers are set up before the first is awaited. Each holds its own copy of the folder's
    // name and of the test, not references to this call.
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
    : record_(std::move(today)),
      ends_(UsedFolders(host).endsOf(backup)),
      sources_(load(host, kDestinationSources)),
      kinds_(load(host, kDestinationFolders)) {
    // Everything find() needs from the host is read here. The host is not asked again while the
    // disks are being questioned, which askAwake() leaves to askAwakeDisk().
    const UsedFolders folders(host);
    for (const BackupSchedule& each : Schedules(host).all()) {
        if (keepsWholePaths(each)) continue;
        const auto [source, destination] = folders.endsOf(each);
        // The backup's own schedule may be in this list too; confirmSharing() passes it over by
        // its id.
        schedules_.push_back({each.id, source, destination.today()});
    }
}

UsedFolders::Findings UsedFolders::Question::operator()() const {
    return find(BackupFolders::of(record_, ends_), amongOthers);
}

UsedFolders::Findings UsedFolders::Question::askAwake() const {
    auto found = askAwakeDisk(*this);
    // Without an answer from the disks the notes alone decide: the folders count as unseen, and
    // noneKnown() says no for each other backup's folder.
    return found ? std::move(*found) : find(BackupFolders::unseen(record_), noneKnown);
}

UsedFolders::Findings UsedFolders::Question::find(BackupFolders ends, Among& among) const {
    Findings found{std::move(ends)};
    // "1:All files" gives bit 1 and the name "All files". Without a colon, find() gives npos, npos
    // + 1 is 0, and the whole text is the name.
    for (const std::u16string_view folder : knownOf(kinds_, found.destination)) {
        found.kinds.push_back({.bit = static_cast<FileTypes>(wcstol(folder)),
                               .name = std::u16string(folder.substr(folder.find(u':') + 1))});
    }
    CopiesThere copies(record_.destination, found);
    const BackupEnd source = sourceNow(found.source);
    const KnownSources known = sourcesIn(sources_, found.destination);
    // A copy, as takeOwn() works on this list, while known is still needed whole for wasHere(),
    // asKnown() and expected.
    KnownSources others = known;
    const auto path = found.source.isOnUnknownDisk() ? PathProves::nothing : PathProves::itsSource;
    const auto own = takeOwn(
        others, source, ends_.source.places, path, [&](const BackupEnd& each, SourcePlace place) {
            // The next run will tell.
            return !found.source.isSeen() || copies.areLike(each, record_.source, place);
        });
    const auto wasHere = [&](const BackupEnd& each) {
        // Whichever card that is, it has other files now.
        if (path == PathProves::nothing) return each.places.empty() && each.path == source.path;
        return hadPlaceOf(known, each, source, ends_.source.places);
    };
    if (!others.empty() && copies.get()) {
        // Needs the copies, as a source that is gone counts as a former name of this one just when
        // they match it. Those that do are no others and must not lead to a question.
        const auto former = formerAmong(others, *copies.get(), among);
        std::erase_if(others, [&](const auto& each) { return former.contains(each.path); });
    }
    for (const BackupEnd& each : others) {
        found.otherSources.push_back(each.path);
        // A source that was in this very place is a refilled one and not a namesake, so it is left
        // out here.
        if (!wasHere(each) && isNamesake(each, source)) found.namesakes.insert(each.path);
    }
    if (own) {
        // With copies of its own there, its user knows of the others.
        const bool isInItsPlace = source.places.empty() && wasHere(*own);
        const bool hasMoved = found.source.isSeen() && !isInItsPlace;
        // The path stays the one under which its copies were noted, even if the folder is now
        // elsewhere: noted as D:\Photos and found as E:\Photos, it goes on as D:\Photos with
        // today's place. An unseen source keeps its noted places as well.
        found.copiedAs = {own->path, hasMoved ? source.places : own->places};
        // otherSource and otherSchedules are still empty here, so meetsOthers() says no and
        // confirmSharing() agrees without a question.
        return found;
    }

    found.copiedAs = source;
    // A recorder keeps nothing for the next.
    if (found.destination.realPath.empty()) return found;
    found.otherSchedules = othersGoingTo(found.destination, source, among);
    KnownSources expected = known;
    for (Planned& each : found.otherSchedules) {
        // A schedule that has run before is taken as it was noted then; one that has not is
        // expected as planned. Both must be in the list before apartFrom() sets this source apart
        // from them.
        each.source = asKnown(known, each.source);
        if (isNamesake(each.source, source)) found.namesakes.insert(each.source.path);
        expected.push_back(each.source);
    }
    found.copiedAs = apartFrom(expected, source);
    // Another source is noted for this same place, so what is there now has taken its place.
    const bool isRefilled = std::ranges::any_of(others, wasHere);
    if (isRefilled && source.places.empty() && path == PathProves::itsSource)
        found.copiedAs.places = {fixedPlaceOf(source)};

    // What is remembered of that place may have been on another disk.
    const auto other = std::ranges::find_if(found.otherSources, [&](const std::u16string& source) {
        // Copies that cannot be read rule nothing out, so the first other source counts.
        return !copies.get() || copies.get()->mayShareFoldersWith(source);
    });
    if (other == found.otherSources.end()) return found;
    found.otherSource = *other;
    found.isRefilled = isRefilled;
    return found;
}

BackupEnd UsedFolders::Question::sourceNow(const FolderFacts& facts) const {
    BackupEnd source = ends_.source;
    // Of a disk that is unplugged, what was known before has to do, and of one that sleeps, what is
    // mounted there.
    const DiskPlace place = facts.isSeen() ? facts.place : MountedDisks().placeOf(facts.realPath);
    // What is seen now replaces the notes. A folder that is seen on a disk without an id thus ends
    // up with no places, while an unseen one on no mounted disk keeps its old ones.
    if (facts.isSeen()) source.places.clear();
    if (!place.disk.empty()) source.places = {place};
    return source;
}

std::vector<UsedFolders::Planned> UsedFolders::Question::othersGoingTo(
    const FolderFacts& destination, const BackupEnd& source, Among& among) const {
    std::vector<Planned> others;
    // Other schedules with the same source are no strangers to its copies and drop out before a
    // disk is asked.
    std::ranges::copy_if(schedules_, std::back_inserter(others),
                         [&](const Planned& each) { return !each.source.isSameAs(source); });
    std::set<std::u16string> places;
    // Several schedules may share a destination; the set has it asked once.
    for (const Planned& each : others) places.insert(each.destination);
    // The facts are captured by value, because amongOthers() may go on without an answer that is
    // still to come.
    const auto same = among(
        places, [destination](const auto& place) { return isSameFolder(place, destination); });
    std::erase_if(others, [&](const Planned& each) {
        // The same text is the same folder without asking its disk, so this also finds schedules
        // when noneKnown() stands in.
        return each.destination != record_.destination && !same.contains(each.destination);
    });
    return others;
}

std::set<std::u16string> UsedFolders::Question::formerAmong(const std::vector<BackupEnd>& sources,
                                                            const CopyOwners& copies,
                                                            Among& among) const {
    std::map<std::u16string, BackupEnd> known;
    std::set<std::u16string> paths;
    for (const BackupEnd& source : sources) {
        // Of two notes with the same path, emplace() keeps the first, and that one's places
        // decide.
        known.emplace(source.path, source);
        paths.insert(source.path);
    }
    auto gone = among(paths, [known](const auto& path) { return isGone(known.at(path)); });
    std::erase_if(gone, [&](const std::u16string& source) {
        // Of any other, these copies may be all that is left.
        return !copies.isSameSource(source, record_.source);
    });
    return gone;
}

// Gives the folder that was refused, or an empty text when both may be used. After a refused
// source the destination is not asked about.
std::u16string UsedFolders::askForOwnDisk(const BackupRecord& record, BackupFolders& ends) const {
    // An empty source would be no backup.
    if (!ends.source.isToBeMade() && !confirmDisk(record.source, ends.source)) return record.source;
    return confirmDisk(record.destination, ends.destination) ? u"" : record.destination;
}

bool UsedFolders::confirmDisk(const std::u16string& folder, FolderFacts& facts) const {
    // No question for a folder on its own disk that need not be made.
    if (!facts.isStandIn() && !facts.isToBeMade()) return true;
    const std::u16string shown = shownPath(folder);
    if (!usesAnyway(host_, facts.isOnNewDisk ? host_.ownText(text::kAskDifferentDisk, shown)
                                             : host_.hubText(hub_text::kAskOtherDisk, shown)))
        return false;
    // Where the disk takes its time, a run finds out before it writes.
    const auto isThere = askAwakeDisk([folder, isToBeMade = facts.isToBeMade()] {
        const std::string host = findHostPath(folder);
        std::error_code failed;
        if (isToBeMade) std::filesystem::create_directories(host, failed);
        // A folder that could not be made shows here as not there; with the error code given,
        // neither call throws for it.
        return std::filesystem::is_directory(host, failed);
    });
    // No answer in time counts as there, so the agreement stands.
    facts.isThere = facts.isThere || isThere.value_or(true);
    facts.state = facts.isThere ? FolderState::there : FolderState::gone;
    facts.isOnNewDisk = false;
    // noteDisks() goes by this to accept the disk, which is not done here: until then the
    // agreement exists in these facts alone.
    facts.agreedAt = folder;
    return true;
}

bool UsedFolders::meetsOthers(const BackupSchedule& backup, const Findings& found) {
    return !found.otherSource.empty() && !keepsWholePaths(backup);
}

bool UsedFolders::confirmSharing(const BackupSchedule& backup, std::u16string_view destination,
                                 Findings& found) const {
    std::u16string other = found.otherSource;
    // The one that is being saved anew leaves no place to its former source.
    const auto scheduled = std::ranges::find_if(
        found.otherSchedules, [&](const Planned& each) { return each.id != backup.id; });
    // Copies already there go before plans: a schedule is named just when no source with copies
    // was found.
    const bool isPlanned = other.empty() && scheduled != found.otherSchedules.end();
    if (isPlanned) other = scheduled->source.path;
    // These ways out leave found.sharing as it was, so noteSharing() stores nothing for them.
    if (other.empty() || keepsWholePaths(backup) || found.isDestinationInSource()) return true;
    const int question = found.isRefilled            ? text::kAskShareRefilled
                         : found.otherSource.empty() ? text::kAskShareDestination
                                                     : text::kAskShareWithCopies;
    // A refilled source is asked about under its own path, as the former one had the same place.
    const std::u16string name =
        found.isRefilled ? shownPath(backup.record.source) : nameOf(other, found);
    if (!usesAnyway(host_, host_.ownText(question, shownPath(destination), name))) return false;
    // Both sides are entered, so that noteSharing() makes them known for this destination and the
    // next Question finds them among its sources. The planned one is added because it may have
    // left no note there yet.
    found.sharing = {found.copiedAs};
    if (isPlanned) found.sharing.push_back(scheduled->source);
    return true;
}

std::u16string UsedFolders::objectionToSharing(const BackupRecord& record,
                                               const Findings& found) const {
    // Puts the matter into words without asking. It names found.otherSource, so it is meant for
    // Findings with which meetsOthers() agrees.
    const std::u16string destination = shownPath(record.destination);
    return found.isRefilled ? host_.ownText(text::kRefilled, destination, shownPath(record.source))
                            : host_.ownText(text::kHoldsOtherCopies, destination,
                                            nameOf(found.otherSource, found));
}

std::u16string UsedFolders::nameOf(const std::u16string& other, const Findings& found) const {
    return found.namesakes.contains(other) ? host_.ownText(text::kNamesake) : shownPath(other);
}

void UsedFolders::noteSharing(const Findings& found) const {
    for (const BackupEnd& source : found.sharing) noteSource(source, found.destination);
}

// Folders

BackupEnds UsedFolders::endsOf(const BackupSchedule& backup) const {
    const auto end = [&](const PairSetting& setting, const std::u16string& folder,
                         const std::optional<DiskPlace>& chosen) {
        // The key has the folder as the backup was saved with it, not where its disk is mounted
        // today.
        return BackupEnd{.path = folder,
                         .places = placesIn(loadDisks(host_, setting), keyOf(backup, folder)),
                         .chosen = chosen};
    };
    const auto& [source, destination] = backup.chosen;
    return {.source = end(kSourceDisks, backup.record.source, source),
            .destination = end(kDestinationDisks, backup.record.destination, destination)};
}

BackupRecord UsedFolders::today(const BackupSchedule& backup) const {
    const BackupEnds ends = endsOf(backup);
    BackupRecord record = backup.record;
    // The paths may differ from the saved ones when a disk is mounted elsewhere. endsOf() and
    // noteDisks() look up their notes by the saved paths, so they need the backup itself and not
    // one with this record.
    record.source = ends.source.today();
    record.destination = ends.destination.today();
    return record;
}

void UsedFolders::noteDisks(const BackupSchedule& backup, const BackupFolders& ends) const {
    for (const FolderFacts* const facts : {&ends.source, &ends.destination}) {
        // Where that cannot be stored, the next run asks again.
        if (!facts->agreedAt.empty())
            askAwakeDisk([folder = facts->agreedAt] { return acceptDiskOf(folder); });
    }
    const auto note = [&](const PairSetting& setting, const std::u16string& folder,
                          const FolderFacts& facts, const std::optional<DiskPlace>& chosen) {
        // A schedule belongs to what its user has chosen for it last, also while that sleeps.
        const bool isAnew = backup.id >= 0 && chosen;
        const bool isMeant = facts.state == FolderState::there || facts.isStandIn();
        const bool isSeen = facts.isThere && isMeant;
        if (!isSeen && !isAnew) return;
        const DiskPlace& place = isSeen ? facts.place : *chosen;
        Pairs disks = loadDisks(host_, setting);
        const std::u16string key = keyOf(backup, folder);
        // Run on disk A and later on B, a destination has both noted, but a source just B. A place
        // newly chosen for a schedule replaces all earlier ones, for the destination too.
        const bool takesTurns = setting.name == kDestinationDisks.name && !isAnew;
        // Of a disk that has no id, any may take the place.
        if (!takesTurns || place.disk.empty()) disks.erase(key);
        if (!place.disk.empty()) addOnce(disks, {key, toText(place)});
        store(host_, setting, disks);
    };
    note(kSourceDisks, backup.record.source, ends.source, backup.chosen.source);
    note(kDestinationDisks, backup.record.destination, ends.destination, backup.chosen.destination);
}

void UsedFolders::noteUnfinished(const BackupSchedule& backup, const DiskPlace& destination,
                                 bool isUnfinished) const {
    // Without an id this disk could not be told from others.
    if (destination.disk.empty()) return;
    Pairs copies = load(host_, kUnfinishedCopies);
    const Pairs::value_type copy(keyOf(backup, backup.record.destination), toText(destination));
    // Taken out first in either case: a finished copy is thereby forgotten, and an unfinished one
    // is noted once.
    std::erase_if(copies, [&](const auto& each) { return each == copy; });
    if (isUnfinished) copies.insert(copy);
    store(host_, kUnfinishedCopies, copies);
}

bool UsedFolders::isUnfinishedElsewhere(const BackupSchedule& backup,
                                        const DiskPlace& destination) const {
    const std::u16string key = keyOf(backup, backup.record.destination);
    const DiskPlaces unfinished = placesIn(load(host_, kUnfinishedCopies), key);
    // Goes through the disks the backup still has, so a note about one it has since given up does
    // not count.
    return std::ranges::any_of(endsOf(backup).destination.places, [&](const DiskPlace& each) {
        return each != destination && std::ranges::count(unfinished, each) > 0;
    });
}

void UsedFolders::takeOverDisks(const BackupSchedule& from, const BackupSchedule& to) const {
    const auto takeOver = [&](const PairSetting& setting, const std::u16string& folder,
                              const std::optional<DiskPlace>& chosen) {
        // A disk chosen for the new backup is not overruled by the old one's.
        if (chosen) return;
        Pairs disks = loadDisks(host_, setting);
        // Read before the erasing below, since both backups may have the same key. The folder is
        // that of the new one: if the old backup had another, nothing is found and the new key
        // ends up without places.
        const DiskPlaces places = placesIn(disks, keyOf(from, folder));
        disks.erase(keyOf(to, folder));
        // "3<E:\Backup" is copied to "5<E:\Backup"; the notes of 3 stay until forgetDisks(3).
        for (const DiskPlace& each : places) disks.emplace(keyOf(to, folder), toText(each));
        store(host_, setting, disks);
    };
    takeOver(kSourceDisks, to.record.source, to.chosen.source);
    takeOver(kDestinationDisks, to.record.destination, to.chosen.destination);
    takeOver(kUnfinishedCopies, to.record.destination, to.chosen.destination);
}

void UsedFolders::forgetDisks(LONG schedule) const {
    for (const PairSetting& setting : {kSourceDisks, kDestinationDisks, kUnfinishedCopies}) {
        // load() is enough here, as old keys with both folders begin with the schedule's number as
        // well.
        Pairs disks = load(host_, setting);
        std::erase_if(disks,
                      [&](const auto& each) { return each.first.starts_with(keyOf(schedule)); });
        store(host_, setting, disks);
    }
}

void UsedFolders::noteCopies(const BackupEnd& source, const FolderFacts& destination,
                             const FileKinds& kinds) const {
    noteSource(source, destination);
    Pairs folders = load(host_, kDestinationFolders);
    for (const FileKind& kind : kinds)
        addOnce(folders, {keyOf(destination), format(u"%u:%s", DWORD{kind.bit}, kind.name)});
    store(host_, kDestinationFolders, folders);
}

void UsedFolders::noteSource(const BackupEnd& source, const FolderFacts& destination) const {
    Pairs sources = load(host_, kDestinationSources);
    const std::u16string key = keyOf(destination);
    // One path is that of one source. What its place has held before keeps its own.
    std::erase_if(sources, [&](const auto& each) {
        // Replaces the note under today's key alone. An older one under the destination's bare
        // path stays, and sourcesIn() drops it once the same path is noted with a place.
        return each.first == key && BackupEnd::fromText(each.second).path == source.path;
    });
    sources.emplace(key, source.text());
    store(host_, kDestinationSources, sources);
}

// Images

std::vector<std::u16string> UsedFolders::images() const {
    const std::u16string stored = host_.get(kBackupImages);
    const auto paths = split(stored, u"|");
    // The parts are views into stored, so they are copied into strings before it goes.
    return {paths.begin(), paths.end()};
}

void UsedFolders::noteImage(const std::u16string& path) const {
    std::vector<std::u16string> all = images();
    // Compared as exact text: the same path in other letter case is added as another image.
    if (std::ranges::count(all, path)) return;
    all.push_back(path);
    keepImages(all);
}

void UsedFolders::keepImages(const std::vector<std::u16string>& images) const {
    // The list given replaces the stored one, so an image left out of it is forgotten, and an
    // empty list clears the setting.
    std::u16string stored;
    for (const std::u16string& path : images) stored += path + u'|';
    if (stored != host_.get(kBackupImages)) host_.set(kBackupImages, stored);
}

}  // namespace tovan::ferrow
