/*
 * Searches folders for music, hands what it finds to a MusicReader in batches, and confirms the
 * files already known there. topsOf() turns a request into places; searchPlace() walks one of
 * them, reports folders that may lie on another disk through a callback, and leaves them out of
 * both search and confirmation. The whole search runs in the constructor of PlaceSearch.
 * Confirmation has to wait for its end, since only then is it settled which files are left to
 * others.
 */
#include "launcher/finder/music/folder_scan.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "launcher/finder/music/music_reader.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/formats/playlist.h"
#include "platform/shell/special_folders.h"
#include "platform/system/file_details.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/pending_answer.h"
#include "platform/system/tree_walk.h"
#include "platform/system/unfinished_copies.h"
#include "platform/system/volumes.h"

namespace tovan::launcher {
namespace {

bool isLocalDisk(std::string_view mount) {
    constexpr std::string_view kPlaces[] = {"/media", "/run/media", "/mnt"};
    // The path is tested first, so the drive type is asked only for mounts in these places.
    return std::ranges::any_of(kPlaces, [&](auto place) { return isWithin(mount, place); }) &&
           GetDriveType(fromHostPath(mount)) == DRIVE_FIXED;
}

/// The user's own music where it is not below the home folder, as behind a link to another disk.
std::string musicElsewhere() {
    const std::u16string music = finalPath(SHGetFolderPath(CSIDL_MYMUSIC)).value_or(u"");
    const bool isElsewhere =
        GetDriveType(music) == DRIVE_FIXED && !liesWithin(music, SHGetFolderPath(CSIDL_PROFILE));
    return isElsewhere ? toHostPath(music) : "";
}

auto liesIn(const ScanPlace& place) {
    // A prefix without a separator at its end would let D:\Music claim D:\Music2\a.mp3 as well,
    // hence the joined empty name.
    return [inside = joinPath(place.folder, u"")](const MusicPtr& file) {
        return file->path.starts_with(inside);
    };
}

ScanRequest withFixedDrives(ScanRequest request) {
    // Taken out, since the placeholder is no folder. Its extensions are added to those a folder
    // already has: one asked for with ogg and found here for mp3 is searched for both.
    const auto drives = request.extract(std::u16string(kFixedDrives));
    if (!drives) return request;
    for (const std::u16string& folder : foldersOfFixedDrives())
        request[folder].insert(drives.mapped().begin(), drives.mapped().end());
    return request;
}

class PlaceSearch final : private TreeVisitor {
  public:
    PlaceSearch(const ScanPlace& place, const MusicFilter& filter, MusicReader& reader,
                const std::function<void(const ScanPlace&)>& leaveToOthers)
        : place_(place), filter_(filter), reader_(reader), leaveToOthers_(leaveToOthers) {
        if (!top_.empty()) walkDisk(top_, *this);
        // Found files go in before the links are tried, as a link may lead to a disk that is slow
        // to answer.
        readBatch();
        const std::set<std::u16string> silent = reader_.postponeSilent(linked_);
        for (const std::u16string& path : linked_) {
            // The test for silence comes first, since stampOf() needs an answer from the disk
            // behind the link.
            if (!silent.contains(path) && stampOf(path)) take(path);
        }
        readBatch();
    }

    std::vector<std::u16string> takePlaylists() { return std::move(playlists_); }

  private:
    bool enter(const TreeEntry& folder) override {
        return folder.path == top_ || !folder.name().starts_with('.');
    }
    void leave() override {}
    bool wantsFolder(const TreeEntry& above, std::string_view name) const override {
        if (name.starts_with('.')) return false;
        const std::string path = std::filesystem::path(above.path) / name;
        // In a top place each visible folder directly inside is handed on, mount point or not: for
        // /home/user that includes /home/user/Music. The place made from it is no top, so its
        // search walks on into Music/Jazz and hands on only mount points.
        if (!(place_.isTop && above.path == top_) && !mounts_.contains(path)) return true;
        leaveToOthers_({fromHostPath(path), place_.extensions});
        return false;
    }
    bool wantsFile(const TreeEntry&, std::string_view name) const override { return isMusic(name); }
    bool isMusic(std::string_view name) const {
        const std::size_t dot = name.rfind('.');
        return dot != name.npos && !isUnfinishedCopy(name) &&
               place_.extensions.contains(toLower(fromUtf8(name.substr(dot + 1))));
    }
    void meet(const TreeEntry& entry) override {
        const std::u16string path = fromHostPath(entry.path);
        if (entry.kind == TreeEntry::Kind::mountPoint) {
            leaveToOthers_({path, place_.extensions});
        } else if (entry.kind == TreeEntry::Kind::link && isMusic(entry.name())) {
            linked_.push_back(path);
        } else if (entry.kind == TreeEntry::Kind::file && isMusic(entry.name())) {
            take(path);
        }
    }
    void take(const std::u16string& path) {
        if (filter_.hidesType(path)) return;
        (isPlaylist(path) ? playlists_ : batch_).push_back(path);
        // Playlists do not fill the batch; they wait for takePlaylists().
        if (batch_.size() == MusicReader::kBatch) readBatch();
    }
    void advance(double share) override {
        // What was found is shown soon, whatever the next folder brings.
        constexpr DWORD kSoon = 250;
        done_ += share;
        // The unsigned difference stays right when the tick count wraps past zero.
        GetTickCount() - lastRead_ > kSoon ? readBatch() : report();
    }
    bool isCancelled() const override { return reader_.cancelled(); }

    void readBatch() {
        files_ += reader_.add(std::exchange(batch_, {}));
        lastRead_ = GetTickCount();
        report();
    }
    void report() {
        reader_.report(
            {.value = std::clamp(static_cast<int>(done_ * 100), 0, 100), .files = files_});
    }

    const ScanPlace& place_;
    const MusicFilter& filter_;
    MusicReader& reader_;
    // Used only while the constructor runs: the function that searchPlace() makes from its lambda
    // is gone after that.
    const std::function<void(const ScanPlace&)>& leaveToOthers_;
    const std::string top_ = findHostPath(place_.folder);
    const std::set<std::string> mounts_ = mountPoints();

    std::vector<std::u16string> batch_;
    /// Links to what may be music.
    std::vector<std::u16string> linked_;
    std::vector<std::u16string> playlists_;
    int files_ = 0;
    double done_ = 0;
    DWORD lastRead_ = GetTickCount();
};

}  // namespace

std::vector<std::u16string> foldersOfFixedDrives() {
    // A local disk tells at once whether it has the music.
    std::set<std::string> places{toHostPath(SHGetFolderPath(CSIDL_PROFILE)),
                                 askAwakeDisk(musicElsewhere).value_or("")};
    for (const std::string& mount : mountedDisks()) {
        if (isLocalDisk(mount)) places.insert(mount);
    }
    for (const Volume& volume : volumes()) {
        // C: is left out, as it would take in the whole machine.
        if (volume.type == DRIVE_FIXED && volume.letter != u'C') places.insert(volume.folder);
    }
    // Left by a music folder that is within the home folder, or whose disk gave no answer.
    places.erase("");

    std::vector<std::u16string> folders;
    for (const std::string& place : places) {
        const auto holdsIt = [&](const std::string& other) {
            return other != place && isWithin(place, other);
        };
        // A place inside another would be searched twice: of /mnt/a and /mnt/a/b only /mnt/a
        // stays.
        if (std::ranges::none_of(places, holdsIt)) folders.push_back(fromHostPath(place));
    }
    return folders;
}

int TimeLeft::seconds(DWORD elapsedMilliseconds, double done) {
    constexpr int kSampleSeconds = 15;
    constexpr double kLongest = 100 * 3600;
    if (elapsedMilliseconds <= kSampleSeconds * 1000) return 0;
    // Sampled once, at the first call after 15 seconds. With 0.1 done then and 0.25 now, 0.75 /
    // 0.1 * 15 gives 112 seconds. A sample of 0 stays, and with it the answer 0; each scan needs
    // an object of its own.
    if (doneInSample_ < 0) doneInSample_ = done;
    if (doneInSample_ <= 0) return 0;
    return static_cast<int>(std::clamp((1 - done) / doneInSample_ * kSampleSeconds, 0.0, kLongest));
}

std::vector<ScanPlace> topsOf(const ScanRequest& request) {
    std::vector<ScanPlace> tops;
    for (const auto& [folder, extensions] : withFixedDrives(request))
        tops.push_back({folder, extensions, true});
    return tops;
}

std::vector<MusicPtr> filesIn(const ScanPlace& place, std::span<const MusicPtr> files) {
    std::vector<MusicPtr> found;
    std::ranges::copy_if(files, std::back_inserter(found), liesIn(place));
    return found;
}

void removeFilesIn(const ScanPlace& place, std::vector<MusicPtr>& files) {
    std::erase_if(files, liesIn(place));
}

DiskFolders::DiskFolders() : tops_(mountPoints()) {
    tops_.insert(toHostPath(SHGetFolderPath(CSIDL_PROFILE)));
}

std::u16string DiskFolders::folderOf(std::u16string_view file) const {
    const std::string folder = std::filesystem::path(toHostPath(file)).parent_path();
    std::string below = folder;
    // Climbs until `top` is one of the tops, so `below` ends as the folder right under it:
    // /home/user/Music/Jazz/a.mp3 gives /home/user/Music when /home/user is the home folder. A
    // file directly in a top gives that top. The root is its own parent, which ends the climb when
    // no top is met.
    for (std::string top = folder; !tops_.contains(top);) {
        std::string above = std::filesystem::path(top).parent_path();
        if (above == top) break;
        below = std::exchange(top, std::move(above));
    }
    return fromHostPath(below);
}

void confirmAll(std::span<const MusicPtr> files, MusicReader& reader) {
    // A playlist keeps the time at which its items were read, which tells whether it has changed.
    std::vector<MusicPtr> batch;
    for (std::size_t done = 0; done < files.size(); ++done) {
        if (reader.cancelled()) return;
        const MusicPtr& file = files[done];
        if (!file->isPlaylist() || !stampOf(file->path)) batch.push_back(file);
        // Progress is reported with full batches only; the rest, which may be empty, goes in
        // behind the loop.
        if (batch.size() < MusicReader::kBatch) continue;
        reader.confirm(std::exchange(batch, {}));
        reader.report({.value = static_cast<int>(done * 100 / files.size())});
    }
    reader.confirm(batch);
}

std::optional<std::vector<std::u16string>> searchPlace(
    const ScanPlace& place, const MusicFilter& filter, std::span<const MusicPtr> known,
    MusicReader& reader, const std::function<void(const ScanPlace&)>& leaveToOthers) {
    // Without the folder nothing is confirmed, so known files are not dropped here just because
    // their disk is away.
    if (!GetFileAttributes(place.folder)) return std::nullopt;
    std::vector<MusicPtr> own(known.begin(), known.end());
    PlaceSearch search(place, filter, reader, [&](const ScanPlace& other) {
        // Runs during the search, so that confirmAll() below is not given files from a folder that
        // was left to others.
        removeFilesIn(other, own);
        leaveToOthers(other);
    });
    confirmAll(own, reader);
    return search.takePlaylists();
}

}  // namespace tovan::launcher
