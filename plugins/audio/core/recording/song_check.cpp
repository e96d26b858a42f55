#include "plugins/audio/core/recording/song_check.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/text.h"
#include "platform/system/file_details.h"
#include "platform/system/paths.h"
#include "platform/system/share_out.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/framework/files.h"

namespace tovan::brantor {
namespace {

constexpr std::size_t kSongsInAJob = 16;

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

FileErrorType reasonOf(const Problem& problem) {
    if (problem.code == task_error::noAudioFile) return FET_NoAudioFile;
    if (problem.code != task_error::missingAudioFile) return FET_InvalidFileName;
    // Without a reason it is told as one that cannot be read.
    return plugin::FileExists(problem.path) ? FileErrorType{} : FET_MissingFile;
}

void check(const AudioCodecs& codecs, const std::u16string& path, SongCheck::Flawed& flawed) {
    AudioReader song(codecs, path, AudioReader::For::information);
    if (playsToItsEnd(song)) return;
    if (GetLastError() == ERROR_INVALID_DATA) flawed.damaged.push_back(path);
    if (GetLastError() == ERROR_IO_DEVICE) flawed.unreadable.push_back(path);
}

/// In their order.
SongCheck::Flawed flawedAmong(const std::vector<std::u16string>& songs,
                              const std::function<bool(int percent)>& goesOn) {
    const std::size_t jobs = (songs.size() + kSongsInAJob - 1) / kSongsInAJob;
    std::vector<SongCheck::Flawed> found(jobs);
    const auto look = [&](std::size_t job) {
        const AudioCodecs codecs;
        const std::size_t end = std::min((job + 1) * kSongsInAJob, songs.size());
        for (std::size_t song = job * kSongsInAJob; song < end; ++song)
            check(codecs, songs[song], found[job]);
    };
    shareOut(jobs, 1, look, [&](std::size_t begun) {
        return goesOn(static_cast<int>(100 * std::min(begun, jobs) / jobs));
    });
    SongCheck::Flawed all;
    for (const SongCheck::Flawed& part : found) {
        std::ranges::copy(part.damaged, std::back_inserter(all.damaged));
        std::ranges::copy(part.unreadable, std::back_inserter(all.unreadable));
    }
    return all;
}

std::u16string namesOf(const std::vector<std::u16string>& songs) {
    constexpr std::size_t kMostNamed = 8;
    std::vector<std::u16string> names;
    for (const std::u16string& song : songs) {
        names.push_back(names.size() < kMostNamed ? shownName(song) : u"…");
        if (names.size() > kMostNamed) break;
    }
    return joined(names, u"\n");
}

}  // namespace

SongCheck::SongCheck(const plugin::TaskHost& host, Compilation& disc,
                     const std::vector<Track>& tracks, LeftOutSongs& leftOut,
                     std::function<bool(int percent)> goesOn, std::function<void(HRESULT)> done)
    : host_(host),
      disc_(disc),
      tracks_(tracks),
      leftOut_(leftOut),
      goesOn_(std::move(goesOn)),
      done_(std::move(done)),
      work_([this, folders = foldersAmong(tracks)](
                BackgroundWork::Owner& owner) { look(owner, folders); },
            [this](const BackgroundWork::Outcome& outcome) { finish(outcome); }) {}

void SongCheck::look(BackgroundWork::Owner& owner, const std::vector<Track>& folders) {
    for (Track folder : folders) {
        Problems problems;
        // Where all music has gone, each song is missed by itself.
        if (!listContents(folder, problems, owner.stopToken())) continue;
        // The list has just found out why the disc lacks these.
        std::erase_if(folder.contents, [&](const Track::Content& entry) {
            return std::ranges::count(folder.missing, entry.source, &Track::Content::source) > 0;
        });
        std::erase_if(problems, [&](const Problem& each) {
            return each.code == kLinkedFolder && leadsToOneOf(folders, each);
        });
        owner.tell([this, folder = std::move(folder), problems = std::move(problems)] {
            complete(folder, problems);
        });
    }
    const auto songs = owner.ask([this] {
        disc_.UpdateUsedSize();
        return disc_.uncheckedSongs(tracks_);
    });
    if (!songs) return;
    const auto goesOn = [&](int percent) {
        owner.progress([this, percent] { percent_ = percent; });
        return !owner.cancelled();
    };
    owner.tell([this, flawed = flawedAmong(*songs, goesOn)] { flawed_ = flawed; });
}

void SongCheck::complete(const Track& folder, Problems problems) {
    disc_.fillGaps(folder, problems);
    for (const Problem& problem : problems) {
        if (folder.refused.contains(problem.path)) continue;
        problem.code == kLinkedFolder ? leftOut_.addLinkedFolder(problem.path)
                                      : leftOut_.add(problem.path, reasonOf(problem));
    }
}

void SongCheck::finish(const BackgroundWork::Outcome& outcome) {
    bool records = false;
    const HRESULT result = resultOf([&] { records = outcome.completed() && confirm(); });
    // The owner may end this object.
    const auto done = done_;
    done(FAILED(result) || records ? result : task_error::discRefused);
}

bool SongCheck::confirm() const {
    if (!flawed_.unreadable.empty()) {
        host_.messageBox(host_.skinText(u"jukeboxCDTask.message.unreadableSongs.estr",
                                        namesOf(flawed_.unreadable)));
        return false;
    }
    if (flawed_.damaged.empty()) return true;
    return host_.messageBox(
               host_.skinText(u"jukeboxCDTask.message.damagedSongs.estr", namesOf(flawed_.damaged)),
               MB_OKCANCEL | MB_ICONWARNING, {host_.hubText(hub_text::kVerbRecord)}) == IDOK;
}

}  // namespace tovan::brantor
