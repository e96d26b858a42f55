/*
 * Walks several disks at once for lost songs and folders, and gathers what they have until nothing
 * is missing, no disk is expected to answer or the caller stops it. findFiles copies the request
 * into one constant Wanted. Each AskedDisk has a DiskSearch run over its folders in a task and
 * hands over DiskFinds, which AllFinds merges and judges. While it runs, a walk shares with its
 * waiter just Wanted, a stop token and the atomic time of its last answer, so a disk that hangs
 * can be left behind.
 */
#include "plugins/audio/project/file_search.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <optional>
#include <ranges>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/pending_answer.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

using Clock = std::chrono::steady_clock;

/// As in "Music\Jazz\Ella\Live\CD 1", seen from the home.
constexpr int kDeepestFolder = 5;

struct Sought {
    LostFile file;
    /// The folder in which it was, if that is to be found as well.
    std::uint64_t folder;
};

// In lower case, so that "A.MP3" is of the same type as a lost "a.mp3".
std::u16string typeOfName(std::u16string_view name) {
    return toLower(typeExtension(name));
}

/// What all disks are searched for. One that does not answer may keep it for longer than anybody
/// waits.
struct Wanted {
    // Copies all that it is given, because a walk that hangs may still read it after findFiles has
    // returned.
    Wanted(const LostFiles& files, const LostFolders& folders,
           const std::set<std::u16string>& known)
        : lostFrom(folders), known(known) {
        for (const LostFile& file : files) {
            types.insert(typeOfName(file.path));
            // With 0 only the file itself is looked for. Otherwise its folder's number is sought
            // too, as whatever has the song's name in there is a find as well.
            lost.push_back({file, isInVeryFolder(file.mark, file.path) ? 0 : file.mark.folder});
        }
        for (const auto& [folder, songs] : lostFrom) {
            for (const auto& [place, mark] : songs) {
                types.insert(typeOfName(place));
                // Points into the member lostFrom, whose map nodes stay where they are, and not
                // into the caller's map.
                songsBySize.emplace(mark.bytes, Song{&folder, &place, &mark});
            }
        }
    }
    // The pointers in songsBySize of a copy would lead into the lostFrom of the object that it was
    // copied from.
    Wanted(const Wanted&) = delete;

    std::vector<Sought> lost;
    const LostFolders lostFrom;
    /// What the project has already is another of its files, even if both are alike.
    const std::set<std::u16string> known;
    std::set<std::u16string> types;
    struct Song {
        const LostFolder* folder;
        const std::u16string* place;
        const SongMark* mark;
    };
    /// What is missing from folders.
    std::multimap<std::uint64_t, Song> songsBySize;
};

/// The places of songs, and whether those are exact copies.
using Copies = std::map<std::u16string, bool>;

struct DiskFinds {
    MovedFiles moved;
    MovedFiles places;
    /// By folders from which something is missing: others, with what they have of it.
    std::map<LostFolder, std::map<std::u16string, Copies>> songsIn;
    /// Neither their files nor their folders have been met.
    LostFiles lost;
    bool isComplete = false;
};

/// When a disk has last answered.
using LastAnswer = std::atomic<Clock::time_point>;

class DiskSearch final : private TreeVisitor {
  public:
    DiskSearch(const Wanted& wanted, std::chrono::seconds longest, LastAnswer& answered,
               const std::stop_token& stop)
        : wanted_(wanted),
          lost_(wanted.lost),
          longest_(longest),
          answered_(answered),
          stop_(stop) {}

    // Folders that lie in one searched before are passed over: after "/m", "/m/a" is not walked
    // again. The other way round "/m" is walked, and isSearched leaves out "/m/a".
    void lookBelow(const std::string& folder) {
        const auto holdsIt = [&](const std::string& other) { return isWithin(folder, other); };
        if (folder.empty() || isCancelled() || std::ranges::any_of(searched_, holdsIt)) return;
        if (lost_.empty()) return;
        top_ = folder;
        walkDisk(folder, *this);
        searched_.insert(folder);
    }

    // To be called once, after the last lookBelow, since it moves the finds out. A song in lost_
    // may have been found already and merely wait for its folder, so only those without an entry
    // in moved are reported as lost.
    DiskFinds takeFound() {
        found_.isComplete = lost_.empty() || !isCancelled();
        for (const Sought& each : lost_) {
            if (!found_.moved.contains(each.file)) found_.lost.insert(each.file);
        }
        return std::move(found_);
    }

  private:
    // The top is taken whatever its name or device; below it, hidden folders and other devices are
    // left out. depth_ is 1 for the folders right in the top. Seen from the home, "Music" is asked
    // for at 1 and "CD 1" in "Music\Jazz\Ella\Live" at 5, which is still entered, while a folder
    // in "CD 1" comes at 6 and is not.
    bool isSearched(const TreeEntry& folder) const {
        return folder.path == top_ ||
               (depth_ <= kDeepestFolder && folder.id.device == disk_ &&
                !folder.name().starts_with('.') && !searched_.contains(folder.path));
    }
    bool enter(const TreeEntry& folder) override {
        // The time limit starts here, so what a disk needs to wake up is not taken from its
        // search.
        if (!begun_) begun_ = Clock::now();
        if (!isSearched(folder)) return false;
        findFolder(fromHostPath(folder.path));
        // Grows only for folders that are entered, so leave has to come once for each of those and
        // for no other.
        if (depth_++ == 0) enterDisk(folder);
        return true;
    }
    void leave() override { --depth_; }
    void enterDisk(const TreeEntry& top) {
        disk_ = top.id.device;
        const auto hasIdentity = [](const Sought& each) { return each.file.mark.file != 0; };
        // Asked once for each top. Where no lost file has a number, or the disk gives none, meet
        // spares itself the question for each file.
        tellsFiles_ = std::ranges::any_of(lost_, hasIdentity) && tellsFiles(top.path);
    }
    // Compares one folder with all that is lost. A lost folder is known by the number in its
    // mark's sample. A song is settled if this is the folder it was in and something there has its
    // name: with "M\Old" renamed to "M\New", "M\New\a.mp3" becomes the place of "M\Old\a.mp3". If
    // nothing there has that name, the song stays in lost_ and its file may still be met.
    void findFolder(const std::u16string& path) {
        const auto isFound = [](const Sought& each) {
            return each.file.mark.isOfFolder() || each.folder != 0;
        };
        if (std::ranges::none_of(lost_, isFound)) return;
        const FolderNumber number = numberOfFolder(path);
        if (!number) return;
        std::erase_if(lost_, [&](const Sought& each) {
            const auto& [file, folder] = each;
            const bool isPlace = number.is(folder);
            if (file.mark.isOfFolder() && number.is(file.mark.sample) &&
                !wanted_.known.contains(path)) {
                // A whole disk is its own place.
                (isPlace ? found_.places : found_.moved)[file] = path;
                return true;
            }
            const std::u16string place = joinPath(path, fileName(file.path));
            if (!isPlace || !GetFileAttributes(place)) return false;
            found_.places[file] = place;
            return true;
        });
    }
    bool mayReadAhead(const TreeEntry& folder) const override { return isSearched(folder); }
    bool wantsFile(const TreeEntry&, std::string_view name) const override {
        return wanted_.types.contains(typeOfName(fromHostName(name)));
    }
    void meet(const TreeEntry& entry) override {
        if (entry.kind != TreeEntry::Kind::file || isDebris(entry)) return;
        const std::u16string path = fromHostPath(entry.path);
        if (wanted_.known.contains(path)) return;
        noteCopies(path, entry.size);
        const std::uint64_t itself = tellsFiles_ ? identityOfFile(entry.path) : 0;
        // Marks without a number hold 0 too, so looking up a 0 would take this file for any of
        // those songs.
        if (itself == 0) return;
        const auto song = std::ranges::find(lost_, itself,
                                            [](const Sought& each) { return each.file.mark.file; });
        if (song == lost_.end()) return;
        found_.moved[song->file] = path;
        // Its folder may still be met, and have another one of its name.
        if (song->folder == 0) lost_.erase(song);
    }
    // Size and place are compared before isCopyOf is asked. If "CD 1\x.mp3" is missing from "M\A"
    // and "N\A\CD 1\x.mp3" is met, the path has 14 characters and the place 10; less one for the
    // separator, 3 remain, which is "N\A". The folder from which the song is missing is no copy of
    // itself.
    void noteCopies(const std::u16string& path, std::uint64_t bytes) {
        const auto [first, last] = wanted_.songsBySize.equal_range(bytes);
        for (const auto& [size, song] : std::ranges::subrange(first, last)) {
            if (!path.ends_with(u'\\' + *song.place)) continue;
            const std::u16string other = path.substr(0, path.size() - song.place->size() - 1);
            if (other != song.folder->path && isCopyOf(*song.mark, path))
                found_.songsIn[*song.folder][other][*song.place] = isFileOf(*song.mark, path);
        }
    }
    // Being asked shows that the walk gets on, so each call also notes the time, which
    // AskedDisk::isExpected compares with the longest silence.
    bool isCancelled() const override {
        const auto now = Clock::now();
        answered_ = now;
        return stop_.stop_requested() || (begun_ && now - *begun_ > longest_);
    }

    // This and the other references belong to the task that runs the search, which holds them
    // until it is over.
    const Wanted& wanted_;
    /// Those without a place.
    std::vector<Sought> lost_;
    const std::chrono::seconds longest_;
    LastAnswer& answered_;
    const std::stop_token& stop_;
    /// Since then it is awake.
    std::optional<Clock::time_point> begun_;
    DiskFinds found_;
    std::set<std::string> searched_;
    std::string top_;
    std::uint64_t disk_ = 0;
    /// Whether that disk has what tells a very file, and a lost one is known by it.
    bool tellsFiles_ = false;
    int depth_ = 0;
};

/// The search on one disk, as seen by who waits for it.
class AskedDisk {
  public:
    // The task gets copies of everything, and not this object: the vector in findFiles moves its
    // elements when it grows, and they may be gone while the task still hangs.
    AskedDisk(const SearchedDisk& disk, const std::shared_ptr<const Wanted>& wanted,
              std::chrono::seconds longest, const std::stop_token& stop)
        : mountPoint_(fromHostPath(disk.mountPoint)),
          longestSilence_(disk.longestSilence),
          finds_(
              [=, folders = disk.folders, answered = answered_] {
                  // Listing the folders may hang as well, so it is done in the task and not by
                  // whoever waits.
                  const std::vector<std::string> places = folders();
                  DiskSearch search(*wanted, longest, *answered, stop);
                  for (const std::string& folder : places) search.lookBelow(folder);
                  return search.takeFound();
              },
              kOwnerTimeout) {}

    const std::u16string& mountPoint() const { return mountPoint_; }
    Clock::time_point lastAnswer() const { return *answered_; }
    // False once the finds were taken, or when the last sign of life is older than the disk may
    // keep silent.
    bool isExpected() const {
        return finds_.isExpected() && Clock::now() - lastAnswer() <= longestSilence_;
    }
    /// Once, when it has them.
    std::optional<DiskFinds> await(std::chrono::milliseconds time) {
        return finds_.isExpected() && finds_.await(time) ? std::optional(finds_.take())
                                                         : std::nullopt;
    }
    // Does not regard the silence: a disk that was given up has not ended, and is therefore named
    // among the silent ones.
    bool hasEnded() const { return !finds_.isExpected(); }

  private:
    std::u16string mountPoint_;
    std::chrono::seconds longestSilence_;
    // Has to stand before finds_, whose task copies this pointer while the object is made. It
    // begins with the present, so a disk has its full time from when it is asked.
    std::shared_ptr<LastAnswer> answered_ = std::make_shared<LastAnswer>(Clock::now());
    PendingAnswer<DiskFinds> finds_;
};

/// What all disks together have.
class AllFinds {
  public:
    explicit AllFinds(const Wanted& wanted) : wanted_(wanted) {
        for (const Sought& each : wanted.lost) lost_.insert(each.file);
    }

    // A file stays lost only while each disk that has answered reports it so: if one lacks songs 1
    // and 2 and the next only 2, then 2 remains. If several have the same song, merge keeps the
    // place from the disk that was added first.
    void add(DiskFinds disk) {
        isComplete_ = isComplete_ && disk.isComplete;
        std::erase_if(lost_, [&](const LostFile& file) { return !disk.lost.contains(file); });
        found_.moved.merge(disk.moved);
        found_.places.merge(disk.places);
        for (auto& [folder, others] : disk.songsIn) songsIn_[folder].merge(others);
    }
    // True from the beginning if no file was lost, and then no disk is asked, whatever lostFrom
    // has.
    bool hasAll() const { return lost_.empty(); }

    FoundFiles take(std::vector<std::u16string> silentDisks) {
        // A silent disk matters only while something is missing.
        if (!hasAll()) found_.silentDisks = std::move(silentDisks);
        found_.isComplete = hasAll() || (isComplete_ && found_.silentDisks.empty());
        if (!found_.isComplete) return std::move(found_);
        for (const auto& [folder, others] : songsIn_) {
            // Exact copies come first. Only if no folder has all of them are those taken whose
            // songs have another time, and the result says so.
            FolderCopies copies{foldersWithAll(folder, others, true)};
            if (copies.folders.empty()) copies = {foldersWithAll(folder, others, false), false};
            found_.copies[folder] = std::move(copies);
        }
        return std::move(found_);
    }

  private:
    // A missing song counts as found if the other folder has a copy of it, or if the very file was
    // met anywhere. With 1.mp3 and 2.mp3 missing from "M\A", "N\A" qualifies with a copy of 1.mp3
    // alone if 2.mp3 was moved to "O".
    std::vector<std::u16string> foldersWithAll(const LostFolder& folder,
                                               const std::map<std::u16string, Copies>& others,
                                               bool areExact) const {
        std::vector<std::u16string> folders;
        for (const auto& [other, songs] : others) {
            const auto isFound = [&](const auto& lost) {
                const auto& [place, mark] = lost;
                const auto song = songs.find(place);
                return (song != songs.end() && (song->second || !areExact)) ||
                       found_.moved.contains({joinPath(folder.path, place), mark});
            };
            if (std::ranges::all_of(wanted_.lostFrom.at(folder), isFound)) folders.push_back(other);
        }
        return folders;
    }

    const Wanted& wanted_;
    FoundFiles found_;
    std::map<LostFolder, std::map<std::u16string, Copies>> songsIn_;
    LostFiles lost_;
    bool isComplete_ = true;
};

}  // namespace

FoundFiles findFiles(const std::vector<SearchedDisk>& disks, const LostFiles& lost,
                     const LostFolders& lostFrom, const std::set<std::u16string>& known,
                     std::chrono::seconds longest, const std::stop_token& stop) {
    constexpr std::chrono::milliseconds kPollInterval(10);
    const auto wanted = std::make_shared<const Wanted>(lost, lostFrom, known);
    AllFinds all(*wanted);
    // Those that nobody waits for any more.
    std::stop_source others;
    // Passes the caller's stop on to all walks, which otherwise listen only to others.
    const std::stop_callback stopAll(stop, [&] { others.request_stop(); });
    std::vector<AskedDisk> asked;
    for (const SearchedDisk& disk : disks) {
        if (!all.hasAll()) asked.emplace_back(disk, wanted, longest, others.get_token());
    }
    while (!all.hasAll() && !stop.stop_requested()) {
        // Picks the expected disk that has been silent longest. As false sorts before true, one
        // that is not expected comes first only when none is, and then there is nothing left to
        // wait for.
        const auto next = std::ranges::min_element(asked, {}, [](const AskedDisk& disk) {
            return std::pair(!disk.isExpected(), disk.lastAnswer());
        });
        if (next == asked.end() || !next->isExpected()) break;
        plugin::lookAt(next->mountPoint());
        // Those given up for their silence are asked too, so a late answer still counts as long as
        // another disk is waited for.
        for (AskedDisk& disk : asked) {
            if (auto finds = disk.await(kPollInterval)) all.add(std::move(*finds));
        }
    }
    // Walks that still run end when they next ask isCancelled; one that hangs does so once its
    // disk answers.
    others.request_stop();
    std::vector<std::u16string> silent;
    for (const AskedDisk& disk : asked) {
        if (!disk.hasEnded()) silent.push_back(disk.mountPoint());
    }
    return all.take(std::move(silent));
}

}  // namespace tovan::brantor
