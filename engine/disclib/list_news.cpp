/*
 * Compares what a list knows of its sources with what the disks hold now, and carries the
 * differences into the list. The constructor goes through the followed folders and sorts what it
 * meets into lost, renamed, replaced, new, taken out or held back; lookAt() then does the same for
 * single files and relies on the losses found before. Up to there no FileList is changed.
 * followFolders() and applyTo() do that later from the collected results, while lost() merely
 * reports them. For new entries the verdict comes from decide(), whether they lie directly in a
 * followed folder or deeper in a newcomer.
 */
#include "engine/disclib/list_news.h"

#include <algorithm>
#include <climits>
#include <filesystem>
#include <list>
#include <ranges>

#include "engine/disclib/arrivals.h"
#include "engine/disclib/tree_adder.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/shell/own_files.h"
#include "platform/system/host_folders.h"
#include "platform/system/path_list.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::engine {
namespace {

using FollowedFolder = FileList::FollowedFolder;

/// What the folders of a list have lost, each by its path on the disc and its source. What lay
/// below such a one is no loss of its own.
class GoneEntries {
  public:
    void add(const FollowedFolder& folder, const std::set<std::u16string>& names) {
        for (const std::u16string& name : names)
            gone_.emplace(folder.path, folder.source + '/' + toHostName(name));
    }
    // Climbs from the folder on the disc and on the host in step. The disc path starts one level
    // higher, because add() stores the path of the containing folder with the source of the entry
    // itself. For C in B in A, taken from /s/B/C, the first pair is B's path with /s/B/C, the next
    // A's path with /s/B.
    bool hold(const FollowedFolder& folder) const {
        if (gone_.empty()) return false;
        std::filesystem::path source = folder.source;
        for (std::u16string above = parentFolder(folder.path); !above.empty();
             above = parentFolder(above), source = source.parent_path())
            if (gone_.contains({above, source.native()})) return true;
        return false;
    }

  private:
    std::set<std::pair<std::u16string, std::string>> gone_;
};

/// Nothing of a folder that cannot be listed to its end.
std::optional<std::set<std::u16string>> namesIn(const std::string& folder) {
    std::set<std::u16string> names;
    std::error_code failed;
    std::filesystem::directory_iterator entry(folder, failed);
    for (; !failed && entry != std::filesystem::directory_iterator(); entry.increment(failed)) {
        const std::string name = entry->path().filename();
        // Another task gives an unfinished copy its name once it is whole.
        if (!isUnfinishedCopy(name)) names.insert(fromHostName(name));
    }
    // Half a listing would make the names that it lacks look deleted to the caller, which
    // subtracts it from the known ones.
    return failed ? std::nullopt : std::optional(names);
}

std::set<std::u16string> without(const std::set<std::u16string>& names,
                                 const std::set<std::u16string>& others) {
    std::set<std::u16string> rest;
    std::ranges::set_difference(names, others, std::inserter(rest, rest.end()));
    return rest;
}

/// 0 for a file that cannot be read.
std::uint64_t sampleOf(const std::string& path, std::uint64_t size) {
    // Built by hand, so its identity starts at 0 and stays so unless tellApart() can fill it in.
    TreeEntry file{.kind = TreeEntry::Kind::file, .path = path, .size = size};
    tellApart(file);
    return file.identity;
}

}  // namespace

/// What lies in a new folder does not all come with it.
class ListNews::Newcomer final : public TreeVisitor {
  public:
    // The followed folder itself is the bottom level. It is not popped, so meets() and leave()
    // find a level to report to.
    Newcomer(ListNews& news, const FollowedFolder& folder) : news_(news), levels_{{{folder}}} {}

    bool enter(const TreeEntry& folder) override {
        // The folder is counted in the level above before its own level is pushed. One that is
        // refused gets no level, so leave() may follow only after true was returned.
        const Fate fate = meets(folder);
        if (fate != Fate::comes && fate != Fate::decidedByContent) return false;
        const FollowedFolder& above = levels_.back().around.folder;
        levels_.push_back(
            {{.folder = {.path = joinPath(above.path, fromHostName(folder.name())),
                         .source = folder.path,
                         .identity = folder.identity},
              .kind = fate == Fate::comes ? Surroundings::arrived : Surroundings::doubtful}});
        return true;
    }
    void leave() override {
        Level level = std::move(levels_.back());
        levels_.pop_back();
        Level& above = levels_.back();
        // Now that all its content is known, a folder can be judged. If it is held back, the one
        // above has to see something taken out in it, even if none of its files was.
        if (level.isTakenOut()) {
            news_.holdBack(level.around.folder, FET_TakenOut, level.all);
            level.below.hasTakenOut = true;
        }
        above.below.add(level.below);
        above.all.add(level.all);
    }
    void meet(const TreeEntry& entry) override { meets(entry); }

  private:
    struct Content {
        bool hasTakenOut = false;
        bool hasKept = false;
        bool hasNew = false;

        void add(const Content& other) {
            hasTakenOut |= other.hasTakenOut;
            hasKept |= other.hasKept;
            hasNew |= other.hasNew;
        }
    };
    // The tally of one folder that the walk is in. The doubtful kind is judged by everything below
    // it, the others by their direct entries.
    struct Level {
        Surroundings around;
        Content own{};
        /// With that of the folders in it.
        Content below{};
        TakenOut all{};

        bool isTakenOut() const {
            // One kept file lets a doubtful folder come. Without one, a single file that was taken
            // out outweighs ten new ones, and a folder with nothing new, such as an empty one, is
            // held back too. Ten new files alone let it come.
            if (around.kind == Surroundings::doubtful)
                return !below.hasKept && (below.hasTakenOut || !below.hasNew);
            // Where a disk does not tell which folder it is, its files do.
            return around.folder.identity == 0 && own.hasTakenOut && !own.hasKept;
        }
    };

    Fate meets(const TreeEntry& entry) {
        Level& level = levels_.back();
        const Fate fate = news_.decide(entry, level.around);
        const bool isKept = news_.known_.isKept(entry.identity);
        // A new folder does not count as new content, since it may be empty or hold nothing but
        // what was taken out. Its files speak for it.
        const Content met{
            .hasTakenOut = fate == Fate::staysOut || fate == Fate::heldBack,
            .hasKept = isKept,
            .hasNew = fate == Fate::comes && !isKept && entry.kind != TreeEntry::Kind::folder};
        level.own.add(met);
        level.below.add(met);
        level.all.add(entry.identity);
        // The place is noted beside the identity, so that the entry can be recognised by its
        // folder and name as well.
        level.all.add(identityOfPlace(level.around.folder.identity, entry.path));
        return fate;
    }

    ListNews& news_;
    std::vector<Level> levels_;
};

// Walks through a folder that was taken out and gathers the files that the list neither has nor
// has refused. What it finds is a reason to ask the user about that folder again.
class ListNews::NewsOfTakenOut final : public TreeVisitor {
  public:
    explicit NewsOfTakenOut(const ListNews& news) : news_(news) {}

    bool enter(const TreeEntry& folder) override {
        if (isOfPrograms(folder) || folder.path == images_) return false;
        folders_.push_back(folder.identity);
        return true;
    }
    void leave() override { folders_.pop_back(); }
    void meet(const TreeEntry& entry) override {
        const bool isFile =
            entry.kind == TreeEntry::Kind::file || entry.kind == TreeEntry::Kind::link;
        // Folders do not count by themselves, so a new empty one is no news.
        if (!isFile || !isNew(entry)) return;
        found_.add(entry.identity);
        found_.add(identityOfPlace(folders_.back(), entry.path));
    }
    bool isCancelled() const override { return news_.isStopped_(); }

    const TakenOut& found() const { return found_; }

  private:
    // A file is new if neither its place nor its identity is known. A project file of the list, a
    // lock or something that belongs to programs is no news either.
    bool isNew(const TreeEntry& entry) const {
        const Belongings& known = news_.known_;
        return !isOfPrograms(entry) && !isLock(fromHostName(entry.name())) &&
               !news_.projectFiles_.contains(entry.path) &&
               !known.isPlaceOfTakenOut(folders_.back(), entry.path) &&
               known.of(known.identified(entry)) == Belongings::Standing::unknown;
    }

    /// What is hidden there, nobody misses on a disc.
    bool isOfPrograms(const TreeEntry& entry) const {
        return entry.name().starts_with('.') || own_.has(entry.path);
    }

    const ListNews& news_;
    const OwnFiles own_;
    const std::string images_ = discImageFolder();
    /// Those that the walk is in.
    std::vector<std::uint64_t> folders_{0};
    TakenOut found_;
};

TakenOut ListNews::newsIn(const TreeEntry& folder) const {
    NewsOfTakenOut news(*this);
    walkDisk(folder.path, news);
    return news.found();
}

// Fills takenOutFiles_ with the files that still lie where something was taken out, sorted by
// size. That map has to exist before the walk begins.
class ListNews::TakenOutFiles final : public TreeVisitor {
  public:
    explicit TakenOutFiles(ListNews& news) : news_(news) {}

    bool enter(const TreeEntry&) override { return true; }
    void leave() override {}
    void meet(const TreeEntry& entry) override {
        if (entry.kind == TreeEntry::Kind::file &&
            news_.known_.isTakenOut(news_.known_.identified(entry)))
            news_.takenOutFiles_->emplace(entry.size, entry.path);
    }
    bool isCancelled() const override { return news_.isStopped_(); }

  private:
    ListNews& news_;
};

// Recognises a copy by content, which costs reading, so size comes first: a new file of 5000 bytes
// is sampled only if a file of 5000 bytes was taken out. The map of sizes is built when first
// needed and kept for later questions. Empty files are all alike and therefore prove nothing.
bool ListNews::isCopyOfTakenOut(const TreeEntry& file) {
    if (file.kind != TreeEntry::Kind::file || file.size == 0) return false;
    if (!takenOutFiles_) {
        takenOutFiles_.emplace();
        TakenOutFiles files(*this);
        for (const std::string& place : takenOutFrom_) walkTree(place, files, TopLink::kept);
    }
    const auto [first, last] = takenOutFiles_->equal_range(file.size);
    const std::uint64_t sample = first == last ? 0 : sampleOf(file.path, file.size);
    // A sample of 0 stands for an unreadable file. Without this check two unreadable files would
    // pass for copies of each other.
    return sample != 0 && std::any_of(first, last, [&](const auto& each) {
               return sampleOf(each.second, each.first) == sample;
           });
}

ListNews::ListNews(const FileList::Originals& known, const std::function<bool()>& isStopped)
    : known_(known.takenOut), isStopped_(isStopped), projectFiles_(known.projectFiles) {
    const std::vector<FollowedFolder>& folders = known.folders;
    for (const FollowedFolder& folder : folders)
        for (const std::u16string& name : folder.takenOut | std::views::keys)
            takenOutFrom_.push_back(folder.source + '/' + toHostName(name));
    std::vector<std::string> places;
    std::ranges::transform(folders, std::back_inserter(places), &FollowedFolder::source);
    std::vector<std::u16string> sources = fromHostPaths(places);
    // Everything that the list has must be in known_ before findReplaced() and decide() ask it, or
    // files of the list would pass for new ones.
    for (std::size_t i = 0; i < folders.size(); ++i)
        known_.keep(folders[i].identity, std::move(sources[i]));
    for (const auto* const files : {&known.files, &known.onDiscToo})
        for (const FileList::KnownFile& each : *files) {
            known_.keep(each.identity, each.entry.source);
            const auto ofCopies = identityOfCopies(each.entry.size, each.entry.lastWrite);
            // What is derived from size and time is weaker than an identity of the file's own, so
            // it is noted separately. Where the file has nothing better, keep() has taken it
            // already.
            if (each.identity != ofCopies) known_.keepApart(ofCopies);
        }
    // Comes before the folders are visited, because the loop below passes over what is in lost_
    // and treats a known name whose path is there as gone.
    if (known_.isAnyTakenOut()) findReplaced(known, isStopped);
    // Who adds their home does not want each disc image to hold the one before.
    const std::filesystem::path images = discImageFolder();
    const bool leavesOutImages =
        std::ranges::count(folders, images.parent_path().native(), &FollowedFolder::source) > 0;
    const OwnFiles own;
    FolderPlaces now(known);
    GoneEntries gone;
    for (const FollowedFolder& folder : folders) {
        if (isStopped()) return;
        // What lies in something lost or gone is covered by that. This works for a folder that
        // comes after the one above it in the list.
        const bool isTold = isInLost(folder.source) || gone.hold(folder);
        if ((folder.source == images && leavesOutImages) || isTold) continue;
        const auto [trouble, other] = now.lookAt(folder);
        const auto isMerged = [&] {
            return std::ranges::count(folders, folder.path, &FollowedFolder::path) > 1;
        };
        // Several sources share one folder on the disc here, and this one had no files of its own.
        // It can be unfollowed quietly, as the others still hold the folder. Its known names are
        // noted as gone, so that followed folders below it are not reported one by one.
        if (trouble == FET_MissingFile && !folder.hasFiles && isMerged()) {
            moved_.push_back(folder);
            gone.add(folder, folder.known);
            continue;
        }
        const auto names = trouble ? std::nullopt : namesIn(folder.source);
        // The same finding means two things: with trouble it is a stranger that needs consent,
        // without it a copy that applyTo() follows at once.
        if (other) (trouble ? others_ : copies_)[folder.source] = *other;
        if (!names) {
            const bool mayBeRenamed = trouble == FET_MissingFile;
            if (const auto renamed = mayBeRenamed ? now.findRenamed(folder) : std::nullopt)
                renamed_[folder.source] = *renamed;
            const std::u16string source = fromHostPath(folder.source);
            // A missing folder with another in its place is told as replaced. Other troubles keep
            // their reason, and a folder that is there but could not be listed counts as busy.
            lost_[folder.source] = {
                mayBeRenamed && other ? FET_Replaced : trouble.value_or(FET_BusyFile),
                folder.path,
                {.name = fileName(source), .source = source, .folder = true}};
            continue;
        }
        // If a, b and c were known and b, c and d are there now, a is gone and d goes on as a
        // possible newcomer.
        News news{folder, {}, without(folder.known, *names)};
        for (const std::u16string& name : *names) {
            const std::string path = folder.source + '/' + toHostName(name);
            const bool isKnown = folder.known.contains(name);
            if (isKnown && lost_.contains(path)) news.gone.insert(name);
            // A known name is normally no newcomer. If something that was taken out has got that
            // name, it is judged like a new entry, though the name counts as gone too.
            if ((isKnown && !isReplaced(path)) || own.isLeftOut(path, folder.source)) continue;
            const TreeEntry entry = lookAtEntry(path);
            if (entry.kind == TreeEntry::Kind::special) continue;
            // Decided before the tree is recorded, so that a large folder that stays out is not
            // read for its record.
            const Fate fate = decide(entry, {folder});
            if (fate == Fate::staysOut || fate == Fate::heldBack) continue;
            TreeRecord found(path, TopLink::kept, isStopped);
            if (isStopped()) return;
            // The entry can vanish between the listing and this reading.
            if (found.top().error == ERROR_FILE_NOT_FOUND) continue;
            Newcomer newcomer(*this, folder);
            // The record stays whole. The walk merely notes in takenOut_ and heldBack_ which parts
            // must not come, and applyTo() passes over those paths.
            found.follow(newcomer);
            news.newcomers.push_back(std::move(found));
        }
        // One that has nothing left of all that it had may be another: its user is asked.
        if (news.gone != folder.known) gone.add(folder, news.gone);
        if (!news.newcomers.empty() || !news.gone.empty()) news_.push_back(std::move(news));
    }
}

TreeEntry ListNews::lookAt(const std::u16string& source) const {
    return known_.identified(lookAtEntry(findHostPath(source)));
}

bool ListNews::isReplaced(const std::string& source) const {
    // The reason alone is not enough, for a folder with a stranger in its place is told as
    // replaced as well. So the entry is looked at once more.
    const auto lost = lost_.find(source);
    return lost != lost_.end() && lost->second.reason == FET_Replaced &&
           known_.isTakenOut(known_.identified(lookAtEntry(source)));
}

void ListNews::findReplaced(const FileList::Originals& known,
                            const std::function<bool()>& isStopped) {
    const auto isTakenOut = [&](const std::string& source) {
        // The order matters: after a stop the loops run on without touching a disk, and files in a
        // folder that was just found replaced are not looked at.
        return !isStopped() && !isInLost(source) &&
               known_.isTakenOut(known_.identified(lookAtEntry(source)));
    };
    for (const FollowedFolder& each : known.folders) {
        if (!isTakenOut(each.source)) continue;
        const std::u16string source = fromHostPath(each.source);
        lost_[each.source] = {
            FET_Replaced, each.path, {.name = fileName(source), .source = source, .folder = true}};
    }
    for (const auto* const files : {&known.files, &known.onDiscToo})
        for (const FileList::KnownFile& each : *files)
            if (const std::string source = toHostPath(each.entry.source); isTakenOut(source))
                lost_[source] = {FET_Replaced, each.path, each.entry};
}

// Gives the verdict on an entry and records what follows from it. Each identity met goes into
// seen_, which swapped() needs later.
ListNews::Fate ListNews::decide(const TreeEntry& found, const Surroundings& around) {
    const TreeEntry entry = known_.identified(found);
    seen_.insert(entry.identity);
    const Fate fate = fateOf(entry, around);
    const FollowedFolder place{.path = joinPath(around.folder.path, fromHostName(entry.name())),
                               .source = entry.path,
                               .identity = entry.identity};
    if (fate == Fate::heldBack) holdBack(place, FET_TakenOut, {});
    // What the list has from elsewhere may stay out here, but must not be noted as taken out.
    if (fate != Fate::staysOut || known_.isKept(entry.identity)) return fate;
    takenOut_[entry.path] = entry.identity;
    // Another disk may be asleep, or the reason why it was taken out.
    const bool isSearched = entry.kind == TreeEntry::Kind::folder &&
                            entry.id.device == lookAtEntry(around.folder.source).id.device;
    // The folder still stays out. It is held back in addition if it holds news, and then carries
    // just those files, so that the question is about them.
    if (TakenOut news = isSearched ? newsIn(entry) : TakenOut(); !news.isEmpty())
        holdBack(place, FET_TakenOutHasNews, std::move(news));
    return fate;
}

ListNews::Fate ListNews::fateOf(const TreeEntry& entry, const Surroundings& around) {
    using enum Belongings::Standing;
    using enum Fate;
    const auto& [folder, kind] = around;
    const Belongings::Standing standing = known_.of(entry);
    const bool isNameOut = folder.takenOut.contains(fromHostName(entry.name()));
    if (standing == kept) {
        // The list may have the folder twice, and lack it in one of them. What it has from
        // elsewhere gets the name of something that was taken out only once it has gone there.
        const bool isOutHere =
            std::ranges::count(folder.takenOut | std::views::values, entry.identity) > 0;
        // Say the list has x/a, and the name a was taken out of folder y. If that same file turns
        // up as y/a, it stays out while x/a is still there, and comes once it has really moved.
        const bool isStillElsewhere =
            isNameOut && lookAt(known_.sourceOf(entry.identity)).identity == entry.identity;
        return isOutHere || isStillElsewhere ? staysOut : comes;
    }
    const bool isPlaceOut = kind == Surroundings::followed
                                ? isNameOut
                                : known_.isPlaceOfTakenOut(folder.identity, entry.path);
    // A place that was taken out settles the matter, except in a doubtful folder. That may be a
    // copy, so there a file is held back for the user instead.
    if (isPlaceOut && kind != Surroundings::doubtful) return staysOut;
    const bool isFolder = entry.kind == TreeEntry::Kind::folder;
    // The identity was taken out, but at another place. For a file that is enough to ask, while a
    // folder waits for what its content shows.
    if (standing == takenOut) return isFolder ? decidedByContent : heldBack;
    return !isFolder && (isPlaceOut || isCopyOfTakenOut(entry)) ? heldBack : comes;
}

void ListNews::holdBack(const FollowedFolder& entry, FileErrorType reason, TakenOut all) {
    // It stands for all that lies in it.
    auto each = heldBack_.lower_bound(entry.source);
    // Sorting by characters puts /m/a-1 between /m/a and /m/a/x. Entries that merely begin alike
    // are therefore stepped over, and the loop does not end at them.
    while (each != heldBack_.end() && each->first.starts_with(entry.source))
        each = isWithin(each->first, entry.source) ? heldBack_.erase(each) : std::next(each);
    const std::u16string source = fromHostPath(entry.source);
    all.add(entry.identity);
    heldBack_[entry.source] = {{reason, entry.path, {.name = fileName(source), .source = source}},
                               {.identity = entry.identity, .all = std::move(all)}};
}

void ListNews::lookAt(const std::vector<FileList::KnownFile>& files,
                      const std::function<bool()>& isStopped) {
    for (const FileList::KnownFile& file : files) {
        if (isStopped()) return;
        // Asking for each file on a disk that is out would cost time and tell nothing new. Such
        // files are noted as lacking, without a change.
        if (!lost_.empty() && isInLost(toHostPath(file.entry.source))) {
            lacking_.insert(file.path);
            continue;
        }
        const TreeEntry now = lookAt(file.entry.source);
        const auto change = FileList::changeOf(file, now);
        if (change) changes_.push_back(*change);
        if (now.error == ERROR_FILE_NOT_FOUND) {
            missing_.push_back(file);
            lacking_.insert(file.path);
        }
        if (now.identity == 0) continue;
        identities_[file.path] = now.identity;
        seen_.insert(now.identity);
        const bool isAnother = file.identity != 0 && file.identity != now.identity;
        // A visible change is handled by renew(). What remains is a file with the same looks but
        // another identity, which swapped() has to judge.
        if (isAnother && !change) before_[file.path] = file.identity;
    }
}

/// A file that was restored, or written anew under the time that it had, is another one as well. It
/// only has other content if one of the two belongs elsewhere.
std::vector<std::u16string> ListNews::swapped() const {
    std::vector<std::u16string> files;
    // The lookup cannot fail, as lookAt() notes the new identity before the old one. If a and b of
    // equal size and time swap names, a now has the identity that the list keeps for b, so both
    // are told.
    for (const auto& [path, before] : before_)
        if (known_.isKept(identities_.at(path)) || seen_.contains(before)) files.push_back(path);
    return files;
}

std::vector<FileProblem> ListNews::lost(const FileList& files) const {
    std::vector<FileProblem> all;
    std::ranges::copy_if(
        lost_ | std::views::values, std::back_inserter(all),
        [&](const FileProblem& each) { return files.hasFrom(each.mediaPath, each.file.source); });
    // A loss is told once, at the highest place: files below a lost folder are left out. Held
    // entries come last, and only if their source has not been named yet.
    std::ranges::copy_if(files.gone(), std::back_inserter(all), [&](const FileProblem& each) {
        return !isInLost(toHostPath(each.file.source));
    });
    const auto isTold = [&](const std::u16string& source) {
        return std::ranges::any_of(
            all, [&](const FileProblem& each) { return each.file.source == source; });
    };
    for (const HeldBack& each : heldBack_ | std::views::values)
        if (!isTold(each.problem.file.source)) all.push_back(each.problem);
    return all;
}

bool ListNews::followFolders(FileList& files, const MayUse& mayUse) const {
    // Two of them may have swapped their names, so each goes by a place that no disk can have.
    const auto between = [](const std::string& folder) {
        return folder + '/' + std::string(NAME_MAX + 1, '-');
    };
    // If a and b have swapped names, moving a to b directly would put both at b, and moving b to a
    // would then take both along. With all of them parked first, the second loop moves each one
    // alone.
    for (const auto& [before, now] : renamed_) {
        TreeEntry there = now;
        there.path = between(before);
        files.moveSources(before, there);
    }
    for (const auto& [before, now] : renamed_) files.moveSources(between(before), now);
    bool isAny = !renamed_.empty();
    for (const auto& [folder, other] : others_) {
        // Without somebody to ask, no other folder is accepted. One that was found under its new
        // name needs no substitute.
        if (renamed_.contains(folder) || !mayUse ||
            !mayUse({fromHostPath(folder), other.isOnOtherDisk}))
            continue;
        files.choices().followInstead(folder, other.disk, other.identity);
        isAny = true;
    }
    return isAny;
}

void ListNews::applyTo(FileList& files) const {
    for (const FollowedFolder& folder : moved_) files.choices().unfollow(folder);
    for (const auto& [folder, copy] : copies_)
        files.choices().followInstead(folder, copy.disk, copy.identity);
    const std::string images = discImageFolder();
    // As projects of their own they come beside other files of the same name, and a loaded disc
    // does not get again what it has.
    std::list<FileList> found;
    Arrivals arrived(known_);
    // The records still hold everything that lay in the newcomers. These paths keep out what the
    // constructor has refused or held back.
    std::set<std::string> passedOver = files.projectFiles();
    std::ranges::copy(takenOut_ | std::views::keys, std::inserter(passedOver, passedOver.end()));
    std::ranges::copy(heldBack_ | std::views::keys, std::inserter(passedOver, passedOver.end()));
    for (const auto& [folder, newcomers, gone] : news_) {
        if (newcomers.empty()) continue;
        FileList& own = found.emplace_back();
        TreeAdder adder(own, TreeAdder::For::computers,
                        [](const auto&...) { return std::nullopt; });
        adder.passOver(passedOver);
        for (const TreeRecord& each : newcomers)
            adder.add(each, joinPath(folder.path, fromHostName(each.top().name())));
        for (const FollowedFolder& each : own.choices().followedFolders())
            if (each.source == images) own.remove(each.path);
        arrived.add(own);
    }
    // From here on the order counts. The arrivals have to be complete, as noteReplaced() and
    // dropGone() are given them to compare with.
    files.noteReplaced(changes_, arrived);
    files.renew(changes_);
    files.noteSwapped(swapped());
    files.choices().noteIdentities(identities_);
    files.noteMissing(missing_);
    for (const News& each : news_) files.dropGone(each.folder, each.gone, arrived);
    arrived.settleFolders();
    // Merged after dropGone(), since a replaced entry is in both sets under one name: the old one
    // has to leave before the new one comes.
    for (const FileList& each : found) files.merge(each);
    for (const auto& [path, identity] : takenOut_) files.choices().keepOut(path, identity);
    Choices::HeldBack heldBack;
    for (const auto& [path, each] : heldBack_) heldBack.emplace(path, each.what);
    files.choices().holdBack(std::move(heldBack));
}

}  // namespace tovan::engine
