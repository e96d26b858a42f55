/*
 * Brings the folders of a disc up to date before a recording and reads its files to the end, in
 * the background. look() does the slow part and reaches the disc through the owner: ask() fetches
 * what it needs, tell() hands over results and progress() the percentage. For each folder
 * complete() fills the disc and reports what is lacking, then take() stores the findings, and
 * finish() asks about damaged songs and calls done_. Findings are kept by path with a stamp, so a
 * file that was read and has kept its stamp is not read again.
 */
#include "plugins/audio/core/recording/song_check.h"

#include <algorithm>
#include <atomic>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/system/file_details.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/share_out.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/core/tracks/song_news.h"
#include "plugins/audio/project/song_search.h"

namespace tovan::brantor {
namespace {

// Each job makes one FileCheck with its own codecs and buffers, which its files then share.
constexpr std::size_t kFilesInAJob = 16;

/// Whether it has become another song since the list looked at it.
bool isReplaced(Track song) {
    // An equal stamp spares opening the file with the codecs. The track is a copy because
    // lookAtSong() changes it, and the list must not notice.
    if (!song.hasFile() || stampOf(song.path) == song.file.stamp) return false;
    lookAtSong(AudioCodecs(), song);
    return song.state == SongState::replaced;
}

std::vector<Track> foldersAmong(const std::vector<Track>& tracks) {
    std::vector<Track> folders;
    std::ranges::copy_if(tracks, std::back_inserter(folders),
                         [](const Track& track) { return track.isFolder && !track.path.empty(); });
    return folders;
}

/// Whether the disc has what the link leads to, because that was added itself.
bool leadsToOneOf(const std::vector<Track>& folders, const Problem& link) {
    // Both sides go through the same steps, so a folder that was itself added by way of a link
    // still matches. A path that cannot be resolved is compared as it stands.
    const auto hostPlace = [](const std::u16string& path) {
        return findHostPath(finalPath(path).value_or(path));
    };
    const std::string target = hostPlace(link.path);
    return std::ranges::any_of(
        folders, [&](const Track& folder) { return isWithin(target, hostPlace(folder.path)); });
}

/// Also of a folder, whose time tells that something has come or gone there.
FileStamp stampNow(const std::u16string& path) {
    // No match, or more than one, gives the default stamp. So a file that has gone since it was
    // noted differs from its old stamp.
    const std::vector<FileEntry> found = FindFiles(path);
    return found.size() == 1 ? FileStamp{found[0].size, found[0].lastWrite} : FileStamp();
}

FileStamp stampNow(const std::u16string& path, const DiskLooks& looks) {
    // It has to live while the disk is asked: looks is where the watch learns which file keeps the
    // check waiting.
    const DiskLook look(looks, toHostPath(path));
    return stampNow(path);
}

/// For some files. Each of its threads has its own.
class FileCheck {
  public:
    using GoesOn = std::function<bool(std::size_t bytes)>;

    FileCheck(const SongFindings& known, const DiskLooks& looks, const GoesOn& goesOn)
        : known_(known), looks_(looks), goesOn_(goesOn) {}

    SongFinding look(const Track::Content& file) {
        // Not after it was read, or what changes meanwhile would pass for read.
        SongFinding found{.stamp = stampNow(file.source, looks_), .wasRead = true};
        const auto known = known_.find(file.source);
        // wasRead is needed as well as the stamp, since findings for folders and for what the
        // engine decodes hold nothing but a stamp. Bad results are taken over like good ones.
        if (known != known_.end() && known->second.wasRead && known->second.stamp == found.stamp)
            return known->second;
        found.state = readToEnd(file.source);
        // A file that could not be read is not decoded too, so it never counts as damaged besides.
        // The type goes by the place on the disc, not by the source.
        found.isDamaged = found.state == SongState::there &&
                          typeOf(file.place) & file_type::kSound && isDamaged(file.source);
        return found;
    }

  private:
    SongState readToEnd(const std::u16string& path) {
        const std::string hostPath = toHostPath(path);
        File file = [&] {
            const DiskLook look(looks_, hostPath);
            return File(path, Access::read, Share::readWrite, Disposition::openExisting);
        }();
        // Stays empty when the file did not open or a read failed, and is 0 at the end of the
        // file. With full reads, a file of 600 KiB gives 262144, 262144, 90112 and then 0.
        std::optional<std::size_t> count;
        const auto read = [&] {
            const DiskLook look(looks_, hostPath);
            return file.read(buffer_);
        };
        while (file && (count = read()) && *count > 0) {
            // A stop leaves the count set, so the file is taken for readable. That does no harm to
            // the loop's result, as a stop means that the work has been cancelled.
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
            // The bytes were counted when the file was read to its end. Here 0 asks whether to go
            // on without moving the percentage.
            if (!goesOn_(0)) break;
        }
        // Just this error means damage. A file that no codec here opens fails with another one and
        // passes, as another player may know it.
        return !count && GetLastError() == ERROR_INVALID_DATA;
    }

    const SongFindings& known_;
    const DiskLooks& looks_;
    const GoesOn& goesOn_;
    const AudioCodecs codecs_;
    std::vector<std::byte> buffer_ = std::vector<std::byte>(256 << 10);
    std::vector<StereoSample> sound_ = std::vector<StereoSample>(kSamplesPerSecond);
};

/// Songs that seemed to be unreadable may have gone with their disk.
void blameNoUnpluggedDisk(SongFindings& findings) {
    // Pointers into the map stay valid, because nothing is inserted or erased while they are used.
    std::vector<std::pair<const std::u16string, SongFinding>*> unreadable;
    for (auto& each : findings)
        if (each.second.state == SongState::unreadable) unreadable.push_back(&each);
    if (unreadable.empty()) return;
    awaitUnplugging([&] {
        // One pass goes through all of them, so songs from the same disk change together. Those
        // that can still be reached stay unreadable.
        bool isAnyGone = false;
        for (auto* const each : unreadable) {
            if (reachOf(each->first) != SongState::gone) continue;
            each->second.state = SongState::gone;
            isAnyGone = true;
        }
        return isAnyGone;
    });
}

SongFindings findingsOf(const std::vector<Track::Content>& files, const SongFindings& known,
                        const DiskLooks& looks, const std::function<bool(int percent)>& goesOn) {
    // Starts at 1 so that no files, or only empty ones, do not divide by zero. Files of 300 and
    // 700 bytes give 1001: after 500 bytes that is 49 percent, and 99 at the end.
    std::uint64_t total = 1;
    for (const Track::Content& file : files) total += file.stamp.bytes;
    std::atomic<std::uint64_t> read = 0;
    const FileCheck::GoesOn hasRead = [&](std::size_t bytes) {
        // The jobs add to the same counter, hence the atomic. A file that has grown since it was
        // listed could bring it above the total, so the result is held at 100.
        const std::uint64_t done = std::min(read += bytes, total);
        return goesOn(static_cast<int>(done * 100 / total));
    };
    // Rounds up: 33 files make 3 jobs, the last with a single file, and no files make none.
    const std::size_t jobs = (files.size() + kFilesInAJob - 1) / kFilesInAJob;
    // Each job writes to its own part, so the maps need no lock. They are joined when the jobs
    // have ended.
    std::vector<SongFindings> found(jobs);
    const auto look = [&](std::size_t job) {
        FileCheck check(known, looks, hasRead);
        const std::size_t end = std::min((job + 1) * kFilesInAJob, files.size());
        for (std::size_t file = job * kFilesInAJob; file < end && hasRead(0); ++file)
            found[job].emplace(files[file].source, check.look(files[file]));
    };
    shareOut(jobs, 1, look, [&](std::size_t) { return hasRead(0); });
    SongFindings all;
    // merge() keeps what is there already, so a path that occurs in several jobs has the finding
    // of the first.
    for (SongFindings& part : found) all.merge(part);
    blameNoUnpluggedDisk(all);
    return all;
}

}  // namespace

// This covers folders as well, and what has disappeared, whose stamp is now the default one.
bool areOutdated(const SongFindings& findings) {
    return std::ranges::any_of(
        findings, [](const auto& each) { return stampNow(each.first) != each.second.stamp; });
}

// The captures copy the tracks and the earlier findings, because the work may outlast this object
// and take() replaces findings_. looks_ must stay declared before work_, since members are
// initialised in that order and the capture reads it.
SongCheck::SongCheck(const plugin::TaskHost& host, Compilation& disc,
                     const std::vector<Track>& tracks, LeftOutSongs& leftOut,
                     SongFindings& findings, Unreadable& unreadable, GoesOn goesOn,
                     std::function<void(HRESULT)> done)
    : host_(host),
      disc_(disc),
      tracks_(tracks),
      leftOut_(leftOut),
      findings_(findings),
      unreadable_(unreadable),
      goesOn_(std::move(goesOn)),
      done_(std::move(done)),
      work_([this, tracks, known = findings,
             looks = looks_](BackgroundWork::Owner& owner) { look(owner, tracks, known, looks); },
            [this](const BackgroundWork::Outcome& outcome) { finish(outcome); }) {}

void SongCheck::look(BackgroundWork::Owner& owner, const std::vector<Track>& tracks,
                     const SongFindings& known, const DiskLooks& looks) {
    // Stamps without a reading, for the tracks and for the folders within folders. They let
    // areOutdated() notice changes in what is not read here.
    SongFindings places;
    const auto notePlace = [&](const std::u16string& path) {
        if (!path.empty()) places.emplace(path, SongFinding{stampNow(path, looks)});
    };
    std::vector<std::u16string> replaced;
    for (const Track& track : tracks) {
        notePlace(track.path);
        if (isReplaced(track)) replaced.push_back(track.path);
    }
    const std::vector<Track> folders = foldersAmong(tracks);
    // Each folder is a copy, since its contents are replaced below, while leadsToOneOf() still
    // needs the whole list as it was.
    for (Track folder : folders) {
        Problems problems;
        // Where all music has gone, each song is missed by itself.
        if (isOthersFolder(folder) || !listContents(folder, problems, owner.stopToken())) continue;
        for (const Track::Content& entry : folder.contents) {
            if (entry.isFolder) notePlace(entry.source);
        }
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
        // The disc belongs to the owner, so the question goes there and the work waits for it.
        // Without an answer there is nobody left to work for.
        auto gaps = owner.ask([this, folder] { return disc_.gapsIn(folder); });
        if (!gaps) return;
        // From here on the contents are no longer the whole folder but what the disc lacks of it
        // and can have. Gaps that cannot be filled join the problems.
        folder.contents.clear();
        for (Track::Content& entry : *gaps) {
            if (!entry.isFolder) entry.state = reachOf(entry.source);
            findForDisc(entry);
            if (entry.state == SongState::there) {
                folder.contents.push_back(std::move(entry));
            } else {
                problems.push_back({entry.source, problemOf(entry.state)});
            }
        }
        // A folder without songs gets nothing new unless one of the additions is a song. Its
        // problems are still told.
        if (!folder.hasSongs && std::ranges::none_of(folder.contents, isSong))
            folder.contents.clear();
        // Has to come before the files are asked for below, or the additions would not be among
        // those to be read.
        owner.tell([this, folder = std::move(folder), problems = std::move(problems)] {
            complete(folder, problems);
        });
    }
    const auto files = owner.ask([this] {
        // complete() may have added files, so the size is brought up to date before the overfull
        // property is read.
        disc_.UpdateUsedSize();
        // The engine is about to refuse what does not fit, so nobody waits for its files.
        return host_.get(kIsOverfull) ? std::vector<Track::Content>()
                                      : disc_.uncheckedFiles(tracks_);
    });
    if (!files) return;
    const auto goesOn = [&](int percent) {
        // percent_ is set in the callback and not by the jobs, as the watch reads it.
        owner.progress([this, percent] { percent_ = percent; });
        return !owner.cancelled();
    };
    SongFindings found = findingsOf(*files, known, looks, goesOn);
    // Where a path is in both, the finding from reading stays and the mere stamp is dropped.
    found.merge(places);
    // The replaced songs come after take(), which drops refusals of another kind than unreadable.
    // They also take the place of what it has just entered for the same path.
    owner.tell([=, this, files = *files, found = std::move(found)] {
        take(files, found);
        for (const std::u16string& song : replaced)
            unreadable_.insert_or_assign(song, SongState::replaced);
    });
}

void SongCheck::take(const std::vector<Track::Content>& files, const SongFindings& found) {
    const auto isSame = [&](const std::u16string& path) {
        const auto before = findings_.find(path);
        const auto now = found.find(path);
        return before != findings_.end() && now != found.end() &&
               before->second.stamp == now->second.stamp;
    };
    // What the engine has refused after an earlier check may be whole by now, and is quickly looked
    // at again, unless its disk fails.
    std::erase_if(unreadable_, [&](const auto& refused) {
        return refused.second != SongState::unreadable || !isSame(refused.first);
    });
    findings_ = found;
    for (const Track::Content& file : files) {
        const SongFinding& finding = findings_[file.source];
        if (finding.state != SongState::there) unreadable_.emplace(file.source, finding.state);
        if (finding.isDamaged) damaged_.push_back(file.source);
    }
}

void SongCheck::complete(const Track& folder, Problems problems) {
    // The disc gets its files first. The loop below just sorts the problems for the user.
    disc_.fill(folder, folder.contents, problems);
    for (const Problem& problem : problems) {
        // What the user took out of the folder themselves is not reported at all. What they have
        // already agreed to do without goes into the account, but as known, so ask() does not
        // bring it up again.
        if (folder.leftOut.contains(problem.path)) continue;
        if (folder.refused.contains(problem.path)) leftOut_.addKnown(problem.path);
        const SongState state = stateIn(problem.code);
        if (problem.code == kLinkedFolder) {
            // The order of the cases counts: a link is told in its own words whatever its state. A
            // problem that leaves the file in reach is told as one of its name, and the others by
            // their state.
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
    // The question about damaged songs is asked only when the work has completed. If it has not,
    // or the user declines, records stays false.
    const HRESULT result =
        resultOf([&] { records = outcome.completed() && leftOut_.mayBeDamaged(damaged_); });
    // The owner may end this object.
    const auto done = done_;
    // A failure is passed on as it is. Success without consent becomes discRefused, so that
    // nothing is recorded.
    done(FAILED(result) || records ? result : task_error::discRefused);
}

}  // namespace tovan::brantor
