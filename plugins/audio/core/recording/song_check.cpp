#include "plugins/audio/core/recording/song_check.h"

#include <algorithm>
#include <atomic>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/system/file_details.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/share_out.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/song_search.h"

namespace tovan::brantor {
namespace {

constexpr std::size_t kFilesInAJob = 16;

std::vector<Track> foldersAmong(const std::vector<Track>& tracks) {
    std::vector<Track> folders;
    std::ranges::copy_if(tracks, std::back_inserter(folders),
                         [](const Track& track) { return track.isFolder && !track.path.empty(); });
    return folders;
}

/// Whether the disc has what the link leads to, because that was added itself.
bool leadsToOneOf(const std::vector<Track>& folders, const Problem& link) {
    const auto hostPlace = [](const std::u16string& path) {
        return findHostPath(finalPath(path).value_or(path));
    };
    const std::string target = hostPlace(link.path);
    return std::ranges::any_of(
        folders, [&](const Track& folder) { return isWithin(target, hostPlace(folder.path)); });
}

/// For some files. Each of its threads has its own.
class FileCheck {
  public:
    using GoesOn = std::function<bool(std::size_t bytes)>;

    FileCheck(const DiskLooks& looks, const GoesOn& goesOn) : looks_(looks), goesOn_(goesOn) {}

    void look(const Track::Content& file) {
        const SongState state = readToEnd(file.source);
        if (state != SongState::there) {
            found.unreadable.emplace(file.source, state);
        } else if (typeOf(file.place) & file_type::kSound && isDamaged(file.source)) {
            found.damaged.push_back(file.source);
        }
    }

    SongCheck::Flawed found;

  private:
    SongState readToEnd(const std::u16string& path) {
        const std::string hostPath = toHostPath(path);
        File file = [&] {
            const DiskLook look(looks_, hostPath);
            return File(path, Access::read, Share::readWrite, Disposition::openExisting);
        }();
        std::optional<std::size_t> count;
        const auto read = [&] {
            const DiskLook look(looks_, hostPath);
            return file.read(buffer_);
        };
        while (file && (count = read()) && *count > 0) {
            if (!goesOn_(*count)) break;
        }
        if (count) return SongState::there;
        const SongState state = stateAfter(GetLastError());
        // Whatever else it is, the disk is not to blame.
        return state == SongState::unplayable ? SongState::there : state;
    }

    bool isDamaged(const std::u16string& path) {
        AudioReader song(codecs_, path);
        std::optional<std::size_t> count;
        while (song && (count = song.read(sound_)) && *count > 0) {
            if (!goesOn_(0)) break;
        }
        return !count && GetLastError() == ERROR_INVALID_DATA;
    }

    const DiskLooks& looks_;
    const GoesOn& goesOn_;
    const AudioCodecs codecs_;
    std::vector<std::byte> buffer_ = std::vector<std::byte>(256 << 10);
    std::vector<StereoSample> sound_ = std::vector<StereoSample>(kSamplesPerSecond);
};

/// In their order.
SongCheck::Flawed flawedAmong(const std::vector<Track::Content>& files, const DiskLooks& looks,
                              const std::function<bool(int percent)>& goesOn) {
    std::uint64_t total = 1;
    for (const Track::Content& file : files) total += file.stamp.bytes;
    std::atomic<std::uint64_t> read = 0;
    const FileCheck::GoesOn hasRead = [&](std::size_t bytes) {
        const std::uint64_t done = std::min(read += bytes, total);
        return goesOn(static_cast<int>(done * 100 / total));
    };
    const std::size_t jobs = (files.size() + kFilesInAJob - 1) / kFilesInAJob;
    std::vector<SongCheck::Flawed> found(jobs);
    const auto look = [&](std::size_t job) {
        FileCheck check(looks, hasRead);
        const std::size_t end = std::min((job + 1) * kFilesInAJob, files.size());
        for (std::size_t file = job * kFilesInAJob; file < end && hasRead(0); ++file)
            check.look(files[file]);
        found[job] = std::move(check.found);
    };
    shareOut(jobs, 1, look, [&](std::size_t) { return hasRead(0); });
    SongCheck::Flawed all;
    for (SongCheck::Flawed& part : found) {
        std::ranges::copy(part.damaged, std::back_inserter(all.damaged));
        all.unreadable.merge(part.unreadable);
    }
    return all;
}

}  // namespace

SongCheck::SongCheck(const plugin::TaskHost& host, Compilation& disc,
                     const std::vector<Track>& tracks, LeftOutSongs& leftOut,
                     Unreadable& unreadable, GoesOn goesOn, std::function<void(HRESULT)> done)
    : host_(host),
      disc_(disc),
      tracks_(tracks),
      leftOut_(leftOut),
      unreadable_(unreadable),
      goesOn_(std::move(goesOn)),
      done_(std::move(done)),
      work_([this, folders = foldersAmong(tracks),
             looks = looks_](BackgroundWork::Owner& owner) { look(owner, folders, looks); },
            [this](const BackgroundWork::Outcome& outcome) { finish(outcome); }) {}

void SongCheck::look(BackgroundWork::Owner& owner, const std::vector<Track>& folders,
                     const DiskLooks& looks) {
    for (Track folder : folders) {
        Problems problems;
        // Where all music has gone, each song is missed by itself.
        if (isOthersFolder(folder) || !listContents(folder, problems, owner.stopToken())) continue;
        // The list has just found out why the disc lacks these.
        std::set<std::u16string_view> missing;
        for (const Track::Content& file : folder.missing) missing.insert(file.source);
        std::erase_if(folder.contents, [&](const Track::Content& entry) {
            return missing.contains(entry.source) || folder.leavesOut(entry);
        });
        std::erase_if(problems, [&](const Problem& each) {
            // Who has added the folder knows that no disc images go along.
            return missing.contains(each.path) || each.code == kDiscImage ||
                   each.code == kOtherDiscImage ||
                   (each.code == kLinkedFolder && leadsToOneOf(folders, each));
        });
        owner.tell([this, folder = std::move(folder), problems = std::move(problems)] {
            complete(folder, problems);
        });
    }
    const auto files = owner.ask([this] {
        disc_.UpdateUsedSize();
        // The engine is about to refuse what does not fit, so nobody waits for its files.
        return host_.get(kIsOverfull) ? std::vector<Track::Content>()
                                      : disc_.uncheckedFiles(tracks_);
    });
    if (!files) return;
    const auto goesOn = [&](int percent) {
        owner.progress([this, percent] { percent_ = percent; });
        return !owner.cancelled();
    };
    owner.tell([this, flawed = flawedAmong(*files, looks, goesOn)] {
        unreadable_ = flawed.unreadable;
        damaged_ = flawed.damaged;
    });
}

void SongCheck::complete(const Track& folder, Problems problems) {
    disc_.fillGaps(folder, problems);
    for (const Problem& problem : problems) {
        if (folder.leftOut.contains(problem.path)) continue;
        if (folder.refused.contains(problem.path)) leftOut_.addKnown(problem.path);
        const SongState state = stateIn(problem.code);
        if (problem.code == kLinkedFolder) {
            leftOut_.addLinkedFolder(problem.path);
        } else if (state == SongState::there) {
            leftOut_.add(problem.path, FET_InvalidFileName);
        } else {
            leftOut_.addMissing({problem.path, state});
        }
    }
}

void SongCheck::finish(const BackgroundWork::Outcome& outcome) {
    bool records = false;
    const HRESULT result =
        resultOf([&] { records = outcome.completed() && leftOut_.mayBeDamaged(damaged_); });
    // The owner may end this object.
    const auto done = done_;
    done(FAILED(result) || records ? result : task_error::discRefused);
}

}  // namespace tovan::brantor
