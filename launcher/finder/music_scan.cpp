/*
 * Splits a music scan into parts, each with its own thread once begun, and lets at most four run
 * at once, not counting late ones. Parts hand what they find back through owner.tell, and that may
 * queue further parts. goOn() drives it all: it begins queued parts, turns gathered playlists into
 * parts once only late ones remain, and reports the end when parts_ is empty. It is called after
 * parts are queued, when one ends, and by a clock.
 */
#include "launcher/finder/music_scan.h"

#include <algorithm>
#include <utility>

#include "launcher/core/start_gate.h"
#include "platform/base/path_text.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

using Owner = BackgroundWork::Owner;

/// More would only keep the heads of a hard disk moving.
constexpr int kAtOnce = 4;

}  // namespace

/// What one thread does. Its reader reports here.
class MusicScan::Part final : public SndFindListener {
  public:
    Part(MusicScan& scan, std::u16string folder, Known known, Work work)
        : folder(std::move(folder)), known(std::move(known)), work(std::move(work)), scan_(scan) {}

    // The larger numbers stay: after 80 percent and 300 files, a report of 5 and 20 changes
    // nothing but lastSign.
    void OnProgress(FindProgress& now) override {
        // Who confirms after a search begins anew.
        progress = {.value = std::max(progress.value, now.value),
                    .files = std::max(progress.files, now.files)};
        lastSign = GetTickCount();
        scan_.show();
    }
    /// Its disk sleeps, or it has much to read. Nobody else waits for it.
    bool isLate() const {
        constexpr DWORD kTimeout = 1'000;
        // A part without a thread still waits its turn and is not late. The unsigned subtraction
        // stays right when the tick count wraps to zero.
        return thread && GetTickCount() - lastSign > kTimeout;
    }

    const std::u16string folder;
    Known known;
    const Work work;
    std::optional<BackgroundWork> thread;
    FindProgress progress;
    DWORD lastSign = 0;

  private:
    MusicScan& scan_;
};

MusicScan::MusicScan(std::shared_ptr<MusicCache> cache, SndFindListener& listener,
                     const ScanRequest& request, MusicFilter filter, Ended ended)
    : cache_(std::move(cache)),
      listener_(listener),
      filter_(std::move(filter)),
      known_(cache_->snapshot()),
      ended_(std::move(ended)) {
    add({}, {}, [this, request](Owner& owner, MusicReader&, const Known&) {
        owner.tell([this, tops = topsOf(request)] {
            for (const ScanPlace& top : tops) addPlace(top);
            addRest(tops);
        });
    });
    // Must follow add(): with parts_ empty, goOn() would report the end at once.
    goOn();
    watch();
}

MusicScan::MusicScan(std::shared_ptr<MusicCache> cache, SndFindListener& listener, UnreadMusic rest,
                     Ended ended)
    : cache_(std::move(cache)),
      listener_(listener),
      known_(cache_->snapshot()),
      ended_(std::move(ended)),
      playlistsToConfirm_(std::move(rest.playlists)) {
    for (const auto& [key, playlist] : cache_->playlists()) playlistsToConfirm_.push_back(playlist);
    Known files = known_;
    files.insert(files.end(), rest.songs.begin(), rest.songs.end());
    confirmEachDisk(std::move(files));
    goOn();
    watch();
}

MusicScan::~MusicScan() {
    // All get the same moment to end.
    for (Part& each : parts_) {
        if (each.thread) each.thread->cancel();
    }
}

void MusicScan::cancel() {
    isCancelled_ = true;
    // Parts not begun have no thread to end, so they go right away. The others stay until end()
    // removes them, and the last one leads to ended_ with nullopt.
    parts_.remove_if([](const Part& each) { return !each.thread; });
    for (Part& each : parts_) each.thread->cancel();
}

// What there is to do

void MusicScan::add(std::u16string folder, Known known, Work work) {
    // Only queues; goOn() begins it. Running threads hold a reference to their part, so parts_
    // must be a container that leaves its elements in place as it grows.
    parts_.emplace_back(*this, std::move(folder), std::move(known), std::move(work));
}

void MusicScan::addPlace(const ScanPlace& place) {
    add(place.folder, filesIn(place, known_),
        [this, place, filter = filter_](Owner& owner, MusicReader& reader, const Known& known) {
            const auto leaveToOthers = [&](const ScanPlace& other) {
                owner.tell([this, other] {
                    addPlace(other);
                    // The part that found this place is still at work, so its end() would begin
                    // the new one late.
                    goOn();
                });
            };
            const auto playlists = searchPlace(place, filter, known, reader, leaveToOthers);
            // Without a result searched_ is left as it was; if no place gives one, ended_ receives
            // false.
            if (!playlists) return;
            owner.tell([this, found = *playlists] {
                searched_ = true;
                playlists_.insert(playlists_.end(), found.begin(), found.end());
            });
        });
}

void MusicScan::addRest(const std::vector<ScanPlace>& tops) {
    Known rest = known_;
    for (const ScanPlace& top : tops) removeFilesIn(top, rest);
    if (!rest.empty()) confirmEachDisk(std::move(rest));
}

void MusicScan::confirmEachDisk(Known files) {
    add({}, std::move(files), [this](Owner& owner, MusicReader&, const Known& all) {
        std::map<std::u16string, Known> disks;
        const DiskFolders folders;
        for (const MusicPtr& file : all) disks[folders.folderOf(file->path)].push_back(file);
        owner.tell([this, disks = std::move(disks)] {
            for (const auto& [folder, own] : disks) {
                add(folder, own, [](Owner&, MusicReader& reader, const Known& known) {
                    confirmAll(known, reader);
                });
            }
        });
    });
}

void MusicScan::addPostponed(const MusicReader::PostponedFiles& files) {
    for (const auto& [disk, own] : files) {
        const auto [awaited, isNew] = postponed_.try_emplace(disk);
        awaited->second.insert(own.files.begin(), own.files.end());
        // One part per disk does the waiting. Files postponed later for the same disk just join
        // its set and are handed over with the rest.
        if (!isNew) continue;
        add(disk, {}, [this, disk = disk, file = own.awaited](Owner& owner, MusicReader&, auto&) {
            (void)stampOf(file);
            // The stamp is of no interest, only that the call has returned. Extracting the entry
            // lets a later postponement on this disk start a new wait.
            owner.tell([this, disk] {
                const auto answered = postponed_.extract(disk);
                playlists_.insert(playlists_.end(), answered.mapped().begin(),
                                  answered.mapped().end());
            });
        });
    }
}

void MusicScan::addPlaylists() {
    const std::u16string folder = parentFolder(playlists_.front());
    // A fresh snapshot, since known_ dates from the constructor. The exchange empties playlists_,
    // so the next goOn() does not queue them again; front() above needs it still filled.
    add(folder, cache_->snapshot(),
        [playlists = std::exchange(playlists_, {})](Owner&, MusicReader& reader, const Known&) {
            reader.report({.files = reader.add(playlists)});
        });
}

void MusicScan::confirmPlaylists() {
    std::map<std::u16string, std::vector<Playlist>> disks;
    const DiskFolders folders;
    for (Playlist& each : std::exchange(playlistsToConfirm_, {}))
        disks[folders.folderOf(each.file->path)].push_back(std::move(each));
    for (const auto& [folder, own] : disks) {
        add(folder, cache_->snapshot(), [own](Owner&, MusicReader& reader, const Known&) {
            for (const Playlist& each : own) {
                if (!reader.cancelled()) reader.confirm(each);
            }
        });
    }
}

// One after the other, but for those that wait for a disk

void MusicScan::begin(Part& part) {
    // Left at 0, the part would count as late from the start, and goOn() would begin more than
    // kAtOnce.
    part.lastSign = GetTickCount();
    part.thread.emplace(
        [this, cache = cache_, &part, judge = listener_.fileJudge(), known = std::move(part.known),
         work = part.work](Owner& owner) {
            StartGate::wait(owner.stopToken());
            MusicReader reader(*cache, part, judge, known, &owner);
            work(owner, reader, known);
            owner.tell([this, postponed = reader.takePostponed()] { addPostponed(postponed); });
        },
        [this, &part](const BackgroundWork::Outcome& outcome) {
            // A part that has failed holds up nobody.
            guarded([&] { return outcome.completed(); }, false);
            end(part);
        });
}

void MusicScan::end(const Part& part) {
    ++partsDone_;
    // Taken over before the part is removed, so the total in show() does not drop.
    filesDone_ += part.progress.files;
    parts_.remove_if([&](const Part& each) { return &each == &part; });
    goOn();
}

void MusicScan::goOn() {
    // With four begun and one of them late this gives 3, so a fifth may begin. A late part that
    // wakes up can push the count past kAtOnce.
    auto atWork = std::ranges::count_if(
        parts_, [](const Part& each) { return each.thread && !each.isLate(); });
    // Last, so that their songs are known by then.
    if (atWork == 0 && !isCancelled_ &&
        std::ranges::all_of(parts_, [](const Part& each) { return each.thread.has_value(); })) {
        // This also holds when parts_ is empty, so waiting playlists keep the scan from ending
        // below.
        if (!playlists_.empty()) addPlaylists();
        if (!playlistsToConfirm_.empty()) confirmPlaylists();
    }
    for (Part& each : parts_) {
        if (each.thread || atWork >= kAtOnce) continue;
        begin(each);
        ++atWork;
    }
    if (!parts_.empty()) return show();
    // Whoever hears it may begin the next scan in the place of this one.
    const Ended ended = std::exchange(ended_, nullptr);
    ended(isCancelled_ ? std::nullopt : std::optional(searched_));
}

void MusicScan::watch() {
    constexpr DWORD kLook = 250;
    clock_.later(kLook, [this] {
        if (!running()) return;
        // Set again before goOn(), which may call ended_ and so cost this object its life. The
        // clock is needed because a silent part calls nobody: its place is filled about 1.25
        // seconds after its last sign at the latest.
        watch();
        goOn();
    });
}

void MusicScan::show() {
    FindProgress all{.files = filesDone_};
    double done = partsDone_;
    for (const Part& each : parts_) {
        all.files += each.progress.files;
        done += each.progress.value / 100.0;
    }
    // One part done and two at 50 and 0 percent give 1.5 / 3, so 50. Newly queued parts lower the
    // value. parts_ must not be empty here, nor for front() below.
    done /= partsDone_ + static_cast<double>(parts_.size());
    all.value = static_cast<int>(done * 100);
    all.secondsLeft = timeLeft_.seconds(GetTickCount() - start_, done);
    if (std::ranges::all_of(parts_, &Part::isLate)) all.waitsFor = parts_.front().folder;
    listener_.OnProgress(all);
}

}  // namespace tovan::launcher
