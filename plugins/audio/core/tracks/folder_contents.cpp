/*
 * Turns folders and the playlists in them into the files that a disc gets, and what cannot go
 * along into problems. listContents() runs a ContentsWalk over each source folder and puts what it
 * finds under that folder's place on the disc. For a row's own folder it turns to the playlists
 * only when the walk has met no music. The walk already notes host path, size and device of its
 * files, so findForDisc() later looks only for entries that came another way, such as songs from
 * playlists.
 */
#include "plugins/audio/core/tracks/folder_contents.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "platform/formats/playlist.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "platform/system/unfinished_copies.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/silent_songs.h"

namespace tovan::brantor {
namespace {

FoundFile lookFor(std::u16string_view file) {
    const std::string path = findHostPath(file);
    struct stat facts {};
    struct stat folder {};
    if (stat(path.c_str(), &facts) != 0 || !S_ISREG(facts.st_mode) ||
        stat(path.substr(0, path.rfind('/') + 1).c_str(), &folder) != 0)
        return {};
    const auto size = static_cast<std::uint64_t>(facts.st_size);
    const timespec& time = facts.st_mtim;
    return {path, size, fromUnixTime(time.tv_sec, static_cast<std::uint32_t>(time.tv_nsec)),
            folder.st_dev};
}

bool isHidden(std::string_view name) {
    // A title may begin with an ellipsis.
    return name.starts_with('.') && !name.starts_with("..");
}

/// It may go at the last moment.
void look(std::u16string_view file, FoundFile& found, SongState& state) {
    // The state changes only on failure; a file that is found keeps the one it had.
    found = lookFor(file);
    if (found.path.empty()) state = SongState::gone;
}

// The whole walk runs within the constructor, so the public members are complete as soon as the
// object exists. It keeps references to the folder and the stop token, which must outlive it.
class ContentsWalk final : private TreeVisitor {
  public:
    ContentsWalk(const std::u16string& folder, const std::stop_token& stop)
        : folder_(folder), private_(findHostPath(folder)), stop_(stop) {
        walkAnsweringDisks(findHostPath(folder), *this);
        // With an image goes its cue sheet.
        std::erase_if(contents, [&](const Track::Content& entry) {
            // A problem that names a cue sheet has the sheet's path and so matches its entry. This
            // waits for the end of the walk, since a sheet may be met before its image.
            return std::ranges::count(problems, Problem{entry.source, kDiscImage}) > 0;
        });
    }

    std::vector<Track::Content> contents;
    Problems problems;
    bool hasMusic = false;

  private:
    std::u16string placeOf(const TreeEntry& entry) const {
        // The top folder gets the empty place, because nothing is above it yet. With "" and "Live"
        // on the stack, "01.mp3" gets its place inside "Live".
        return above_.empty() ? u"" : joinPath(above_.back(), fromHostName(entry.name()));
    }
    bool enter(const TreeEntry& entry) override {
        if (private_.has(entry)) return false;
        const std::u16string place = placeOf(entry);
        // Subfolders become entries of their own, even when nothing in them is taken; the top does
        // not.
        if (!place.empty())
            contents.push_back(
                {place, joinPath(folder_, place), true, {.lastWrite = entry.lastWrite}});
        // Both stacks grow together here and shrink together in leave(), so that disks_.back()
        // belongs to the folder above_.back().
        above_.push_back(place);
        disks_.push_back(entry.id.device);
        return true;
    }
    void leave() override {
        above_.pop_back();
        disks_.pop_back();
    }
    void meet(const TreeEntry& entry) override {
        // Comes first, so that debris and private files disappear without being reported as
        // problems.
        if (isDebris(entry) || private_.has(entry)) return;
        const std::u16string place = placeOf(entry);
        const std::u16string path = joinPath(folder_, place);
        if (entry.kind != TreeEntry::Kind::file) {
            problems.push_back(problemWith(entry));
            return;
        }
        // Several track files may share one cue sheet, which is then named only once.
        if (isDiscImage(place)) return addOnce(problems, problemWithImage(path));
        const bool isSong = typeOf(place) & file_type::kSound;
        // Only empty files are examined, which spares the walk a look into every song. One that is
        // refused here does not count as music either.
        if (isSong && entry.size == 0 && stateOf(path) == SongState::unplayable) {
            problems.push_back({path, task_error::noAudioFile});
            return;
        }
        hasMusic = hasMusic || isSong;
        contents.push_back({.place = place,
                            .source = path,
                            .stamp = {entry.size, entry.lastWrite},
                            .found = {entry.path, entry.size, entry.lastWrite, disks_.back()}});
    }
    bool isCancelled() const override { return stop_.stop_requested(); }

    const std::u16string& folder_;
    const PrivateFiles private_;
    const std::stop_token& stop_;
    /// The places of the folders that the walk is in.
    std::vector<std::u16string> above_;
    std::vector<std::uint64_t> disks_;
};

/// False when there are none.
bool addPlaylistSongs(Track& folder, Problems& problems) {
    // A list of its own, so the loop below can append to folder.contents while it runs.
    const auto songs = playlistSongs(folder.contents);
    std::vector<std::u16string> paths;
    for (const Track::Content& song : songs) paths.push_back(song.source);
    const SilentSongs silent(paths);
    for (const Track::Content& song : songs) {
        // Asked before isReadable(), which would go to the very disk that does not answer.
        if (silent.has(song.source)) {
            problems.push_back(problemWithSilent(song.source, silent.diskOf(song.source)));
        } else if (!isReadable(song.source)) {
            problems.push_back({song.source, problemWith(song.source)});
        } else if (typeOf(song.source) & file_type::kSound) {
            folder.contents.push_back(song);
            folder.contents.back().stamp = stampOf(song.source).value_or(FileStamp());
        }
    }
    return !songs.empty();
}

}  // namespace

bool isSong(const Track::Content& entry) {
    return !entry.isFolder && typeOf(entry.place) & file_type::kSound;
}

bool PrivateFiles::has(const TreeEntry& entry) const {
    // The top of the walk is exempt, but not what lies in it: a hidden folder that was asked for
    // is listed, while a hidden one inside it stays out.
    return entry.path != asked_ && (isHidden(entry.name()) || own_.isLeftOut(entry.path, asked_));
}

bool isReadable(std::u16string_view file) {
    return access(findHostPath(file).c_str(), R_OK) == 0;
}

bool isNoFile(std::u16string_view path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DEVICE;
}

bool isProject(std::u16string_view file) {
    return hasExtension(file, u"zembo") || hasExtension(file, u"tovan");
}

bool isDiscImage(std::u16string_view file) {
    static constexpr std::u16string_view kTypes[] = {u"bin", u"cdi", u"gi",  u"img",
                                                     u"iso", u"mdf", u"nrg", u"udi"};
    return std::ranges::any_of(kTypes, [&](auto type) { return hasExtension(file, type); });
}

Problem problemWithImage(const std::u16string& image) {
    if (hasExtension(image, u"gi")) return {image, kDiscImage};
    // One sheet may have a file for each track.
    const std::u16string stem = withExtension(image, u"");
    // "Album (Track 01).bin" leads to "Album.cue". Where " (Track " does not occur, rfind() gives
    // npos and substr() keeps the whole stem.
    const std::u16string sheet = stem.substr(0, stem.rfind(u" (Track ")) + u".cue";
    return isReadable(sheet) ? Problem{sheet, kDiscImage} : Problem{image, kOtherDiscImage};
}

void addOnce(Problems& problems, const Problem& problem) {
    if (std::ranges::count(problems, problem) == 0) problems.push_back(problem);
}

Problem problemWithSilent(const std::u16string& path, const std::u16string& disk) {
    return {path, problemOf(SongState::gone), disk};
}

Problem problemWith(const TreeEntry& entry) {
    const std::u16string path = fromHostPath(entry.path);
    if (entry.error == ERROR_NOT_READY) {
        const std::string disk = silentDiskOf(entry.path);
        // When no silent disk is found, the error is treated like any other below.
        if (!disk.empty()) return problemWithSilent(path, fromHostPath(disk));
    }
    if (entry.kind == TreeEntry::Kind::unreadable)
        return {path, problemOf(stateAfter(entry.error))};
    const bool leadsToFolder = entry.kind == TreeEntry::Kind::link &&
                               GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
    return {path, leadsToFolder ? kLinkedFolder : problemWith(path)};
}

bool isDebris(const TreeEntry& entry) {
    using enum TreeEntry::Kind;
    // The target is looked up only for links, and only after the tests that need no disk.
    return entry.name().starts_with("._") || isUnfinishedCopy(entry.name()) ||
           entry.kind == kernel || (entry.kind == link && isNoFile(fromHostPath(entry.path)));
}

bool listContents(Track& folder, Problems& problems, const std::stop_token& stop) {
    const auto addAllOf = [&](const std::u16string& source, const std::u16string& place) {
        ContentsWalk walk(source, stop);
        std::ranges::move(walk.problems, std::back_inserter(problems));
        for (Track::Content& entry : walk.contents) {
            entry.place = joinPath(place, entry.place);
            folder.contents.push_back(std::move(entry));
        }
        return walk.hasMusic;
    };
    // No contents but a path: the row is itself a folder of the computer. Otherwise the folders
    // among its contents are filled in, further down.
    if (folder.contents.empty() && !folder.path.empty()) {
        if (addAllOf(folder.path, {}) || addPlaylistSongs(folder, problems)) return true;
        // Drops the pictures and other files that the walk has found, since a folder without songs
        // does not become a row.
        folder.contents.clear();
        problems.push_back({folder.path, task_error::typeNotAccepted});
        return false;
    }
    // exchange() empties the list first, so each entry can go back in with its folder's files
    // right behind it. Folders without a source exist only on the disc and have nothing to walk.
    for (const Track::Content& entry : std::exchange(folder.contents, {})) {
        folder.contents.push_back(entry);
        if (entry.isFolder && !entry.source.empty()) addAllOf(entry.source, entry.place);
    }
    return true;
}

bool isNoLongerWanted(const Track::Content& unlisted) {
    // The disk is asked last, and a file that is gone gives false: that one is missed.
    return !unlisted.isFolder && !isSong(unlisted) &&
           lookAtEntry(findHostPath(unlisted.source)).kind == TreeEntry::Kind::file;
}

std::vector<Track::Content> playlistSongs(std::span<const Track::Content> contents) {
    std::vector<Track::Content> songs;
    for (const Track::Content& entry : contents) {
        if (entry.isFolder || !isPlaylist(entry.source)) continue;
        const auto named = readPlaylist(entry.source, RemoteEntries::keptAsWritten);
        // A playlist that cannot be read counts as one without songs. The place joins the
        // playlist's folder with the song's own name, wherever the song really lies.
        for (const std::u16string& song : named.value_or(std::vector<std::u16string>()))
            songs.push_back({joinPath(parentFolder(entry.place), fileName(song)), song});
    }
    return songs;
}

void findForDisc(Track::Content& file) {
    const bool isWanted = !file.isFolder && file.state == SongState::there;
    // A failed look sets the state to gone, so the next call does not search again.
    if (isWanted && file.found.path.empty()) look(file.source, file.found, file.state);
}

void findForDisc(Track& track) {
    if (track.hasFile() && track.found.path.empty()) look(track.path, track.found, track.state);
    for (Track::Content& file : track.contents) findForDisc(file);
}

// Goes up one parent at a time: from Music/A/1 with Music/B it passes Music/A and stops at Music.
std::u16string commonFolder(std::u16string folder, std::u16string_view other) {
    while (!joinPath(other, {}).starts_with(joinPath(folder, {}))) folder = parentFolder(folder);
    return folder;
}

}  // namespace tovan::brantor
