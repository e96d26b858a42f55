#include "launcher/finder/music/folder_scan.h"

#include <algorithm>
#include <utility>

#include "launcher/finder/music/music_reader.h"
#include "platform/base/text.h"
#include "platform/formats/playlist.h"
#include "platform/shell/special_folders.h"
#include "platform/system/file_details.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "platform/system/unfinished_copies.h"
#include "platform/system/volumes.h"

namespace tovan::launcher {
namespace {

bool isLocalDisk(std::string_view mount) {
    constexpr std::string_view kPlaces[] = {"/media", "/run/media", "/mnt"};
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

void confirmAll(std::span<const MusicPtr> files, MusicReader& reader) {
    // A playlist keeps the time at which its items were read, which tells whether it has changed.
    std::vector<MusicPtr> batch;
    for (const MusicPtr& file : files) {
        if (reader.cancelled()) return;
        if (!file->isPlaylist() || !stampOf(file->path)) batch.push_back(file);
        if (batch.size() == MusicReader::kBatch) reader.confirm(std::exchange(batch, {}));
    }
    reader.confirm(batch);
}

ScanRequest withFixedDrives(ScanRequest request) {
    const auto drives = request.extract(std::u16string(kFixedDrives));
    if (!drives) return request;
    for (const std::u16string& folder : foldersOfFixedDrives())
        request[folder].insert(drives.mapped().begin(), drives.mapped().end());
    return request;
}

class FolderScan final : private TreeVisitor {
  public:
    FolderScan(const MusicFilter& filter, MusicReader& reader) : filter_(filter), reader_(reader) {}

    /// `weight` is this folder's part of the whole scan.
    void search(std::u16string_view folder, const std::set<std::u16string>& extensions,
                double weight) {
        extensions_ = &extensions;
        weight_ = weight;
        top_ = findHostPath(folder);
        if (!top_.empty()) walkTree(top_, *this);
    }

    void finish() {
        readBatch();
        // Last, so that their items are known by then.
        files_ += reader_.add(playlists_);
        reader_.report({.value = 100, .files = files_});
    }

  private:
    bool enter(const TreeEntry& folder) override {
        return folder.path == top_ || !folder.name().starts_with('.');
    }
    void leave() override {}
    bool wantsFile(const TreeEntry&, std::string_view name) const override { return isMusic(name); }
    bool isMusic(std::string_view name) const {
        const std::size_t dot = name.rfind('.');
        return dot != name.npos && !isUnfinishedCopy(name) &&
               extensions_->contains(toLower(fromUtf8(name.substr(dot + 1))));
    }
    void meet(const TreeEntry& entry) override {
        if (entry.kind != TreeEntry::Kind::file || !isMusic(entry.name())) return;
        std::u16string path = fromHostPath(entry.path);
        if (filter_.hidesType(path)) return;
        (isPlaylist(path) ? playlists_ : batch_).push_back(std::move(path));
        if (batch_.size() == MusicReader::kBatch) readBatch();
    }
    void advance(double share) override {
        done_ += share * weight_;
        report();
    }
    bool isCancelled() const override { return reader_.cancelled(); }

    void readBatch() {
        files_ += reader_.add(std::exchange(batch_, {}));
        report();
    }
    void report() {
        reader_.report({.value = std::clamp(static_cast<int>(done_ * 100), 0, 100),
                        .files = files_,
                        .secondsLeft = timeLeft_.seconds(GetTickCount() - start_, done_)});
    }

    const MusicFilter& filter_;
    MusicReader& reader_;
    const std::set<std::u16string>* extensions_ = nullptr;
    std::string top_;
    std::vector<std::u16string> batch_;
    std::vector<std::u16string> playlists_;

    int files_ = 0;
    double weight_ = 0;
    double done_ = 0;
    const DWORD start_ = GetTickCount();
    TimeLeft timeLeft_;
};

}  // namespace

std::vector<std::u16string> foldersOfFixedDrives() {
    std::set<std::string> places{toHostPath(SHGetFolderPath(CSIDL_PROFILE)), musicElsewhere()};
    for (const std::string& mount : mountedDisks()) {
        if (isLocalDisk(mount)) places.insert(mount);
    }
    for (const Volume& volume : volumes()) {
        if (volume.type == DRIVE_FIXED && volume.letter != u'C') places.insert(volume.folder);
    }
    places.erase("");

    std::vector<std::u16string> folders;
    for (const std::string& place : places) {
        const auto holdsIt = [&](const std::string& other) {
            return other != place && isWithin(place, other);
        };
        if (std::ranges::none_of(places, holdsIt)) folders.push_back(fromHostPath(place));
    }
    return folders;
}

std::uint64_t GetUsedBytes(std::u16string_view folder) {
    const DiskSpace space = GetDiskFreeSpaceEx(folder).value_or(DiskSpace{});
    return space.total - std::min(space.available, space.total);
}

int TimeLeft::seconds(DWORD elapsedMilliseconds, double done) {
    constexpr int kSampleSeconds = 15;
    constexpr double kLongest = 100 * 3600;
    if (elapsedMilliseconds <= kSampleSeconds * 1000) return 0;
    if (doneInSample_ < 0) doneInSample_ = done;
    if (doneInSample_ <= 0) return 0;
    return static_cast<int>(std::clamp((1 - done) / doneInSample_ * kSampleSeconds, 0.0, kLongest));
}

bool scanFolders(const ScanRequest& wanted, const MusicFilter& filter,
                 std::span<const MusicPtr> known, MusicReader& reader) {
    const ScanRequest request = withFixedDrives(wanted);
    const auto isThere = [](const auto& each) { return GetFileAttributes(each.first).has_value(); };
    if (std::ranges::none_of(request, isThere)) return false;
    confirmAll(known, reader);

    std::map<std::u16string_view, double> sizes;
    double total = 0;
    for (const auto& [folder, extensions] : request) {
        total += sizes[folder] = static_cast<double>(GetUsedBytes(folder) + 1);
    }
    FolderScan scan(filter, reader);
    for (const auto& [folder, extensions] : request) {
        scan.search(folder, extensions, sizes[folder] / total);
    }
    scan.finish();
    return true;
}

}  // namespace tovan::launcher
