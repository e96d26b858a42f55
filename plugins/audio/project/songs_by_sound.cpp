/*
 * Works out which file in a folder each song is by its sound, with its name as the second witness.
 * findBySound groups the songs by folder and lists the sound files of each folder once. lookFor
 * then collects the files that match a song's mark without reading their sound, findRetagged reads
 * files for songs that are still without one, and filesBySound makes the choice. The vectors for
 * one folder run in parallel: index n is the same song in each, so none may be sorted or filtered
 * alone.
 */
#include "plugins/audio/project/songs_by_sound.h"

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/system/file_stamp.h"
#include "platform/system/paths.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

struct SoundFile {
    std::u16string path;
    FileStamp stamp;
};

/// In the order of their names.
std::vector<SoundFile> soundFilesIn(const std::u16string& folder) {
    plugin::lookAt(folder);
    std::vector<SoundFile> files;
    std::error_code failure;
    // A folder that can't be read gives an empty list, and an error on the way keeps what was
    // found until then.
    for (std::filesystem::directory_iterator file(findHostPath(folder), failure), end;
         !failure && file != end; file.increment(failure)) {
        const std::u16string path =
            joinPath(folder, fromHostName(file->path().filename().native()));
        const auto stamp = typeOf(path) & file_type::kSound ? stampOf(path) : std::nullopt;
        if (stamp) files.push_back({path, *stamp});
    }
    // nearestFirst runs a binary search over the sort keys of these paths, so it depends on this
    // order.
    sortByPath(files, &SoundFile::path);
    return files;
}

SongInFolder lookFor(const SongMark& mark, const std::u16string& place,
                     const std::vector<SoundFile>& files) {
    SongInFolder song{.place = place, .hasFile = stampOf(place).has_value()};
    // Files that match but for their time. They count if no file passes isFileOf().
    std::set<std::u16string> later;
    for (const auto& [path, stamp] : files) {
        if (stamp.bytes != mark.bytes) continue;
        if (isFileOf(mark, path)) {
            song.copies.insert(path);
        } else if (isCopyOf(mark, path)) {
            later.insert(path);
        }
    }
    // Many programs give copies no time of their originals.
    if (song.copies.empty()) song.copies = std::move(later);
    return song;
}

/// Those first that are next to one of these places by their names.
std::vector<SoundFile> nearestFirst(const std::vector<SoundFile>& files,
                                    const std::vector<std::u16string>& places) {
    // `places` must not be empty, since the least of no distances is undefined; findRetagged
    // returns before that.
    std::vector<std::string> names;
    for (const SoundFile& file : files) names.push_back(pathSortKey(file.path));
    std::vector<std::ptrdiff_t> ranks;
    // The rank is where a place is or would be. With files 1, 2 and 4 and the place 3, the rank is
    // 2, the distances are 2, 1 and 0, and the order becomes 4, 2, 1.
    for (const std::u16string& place : places)
        ranks.push_back(std::ranges::lower_bound(names, pathSortKey(place)) - names.begin());
    // Equal distances keep the order in which they were put in, which is that of the names.
    std::multimap<std::ptrdiff_t, SoundFile> byDistance;
    for (std::ptrdiff_t file = 0; file < std::ssize(files); ++file) {
        const auto distance = [&](std::ptrdiff_t rank) { return std::abs(rank - file); };
        byDistance.emplace(std::ranges::min(ranks | std::views::transform(distance)), files[file]);
    }
    const auto nearest = byDistance | std::views::values;
    return {nearest.begin(), nearest.end()};
}

/// Tags that were written since have given a song another size, and only reading all of a file
/// tells whether it has the song. Who puts in another one renumbers those behind it, so the next
/// files come first, and the rest is left alone: a folder may hold thousands.
void findRetagged(const std::vector<LostFile>& songs, const std::vector<SoundFile>& files,
                  std::vector<SongInFolder>& found) {
    /// For each song, as a multiple of its size.
    constexpr std::uint64_t kMostRead = 4;
    std::uint64_t readable = 0;
    std::vector<std::size_t> lost;
    std::vector<std::u16string> places;
    // Files that already are some song's. It is complete before the second loop starts, so none of
    // them is read there.
    std::set<std::u16string> known;
    for (std::size_t song = 0; song < songs.size(); ++song) {
        auto& [place, hasFile, copies] = found[song];
        const SongMark& mark = songs[song].mark;
        // The file with the song's own name is tried first, and doesn't count against `readable`.
        if (copies.empty() && hasSoundOf(mark, place)) copies.insert(place);
        known.insert(copies.begin(), copies.end());
        if (!copies.empty() || !mark) continue;
        lost.push_back(song);
        places.push_back(place);
        // One allowance for all lost songs together: with two of 5 and 3 MB, up to 32 MB of files
        // are read.
        readable += kMostRead * mark.bytes;
    }
    if (lost.empty()) return;
    for (const auto& [path, stamp] : nearestFirst(files, places)) {
        // A file that is too big is passed over without ending the search, as a smaller one behind
        // it may still fit.
        if (known.contains(path) || stamp.bytes > readable) continue;
        // What is older than a song may be another version of it.
        Samples samples;
        // Collected anew for each file, because songs that were found meanwhile drop out.
        for (const std::size_t song : lost) {
            const SongMark& mark = songs[song].mark;
            if (found[song].copies.empty() && stamp.lastWrite >= mark.lastWrite)
                samples.insert(mark.sample);
        }
        if (samples.empty()) continue;
        // Can't go below zero, as larger files were skipped above.
        readable -= stamp.bytes;
        // One call looks for all the samples, so a file is paid for once however many songs are
        // sought in it.
        const Samples held = songsIn(path, samples);
        for (const std::size_t song : lost) {
            if (held.contains(songs[song].mark.sample)) found[song].copies.insert(path);
        }
    }
}

}  // namespace

std::vector<FileOfSong> filesBySound(std::span<const SongInFolder> songs) {
    std::set<std::u16string> names;
    std::set<std::u16string> known;
    std::set<std::u16string> taken;
    for (const SongInFolder& song : songs) {
        names.insert(song.place);
        known.insert(song.copies.begin(), song.copies.end());
        // Done for every song before the first choice, so that an earlier song can't take the file
        // that a later one still has under its own name.
        if (song.copies.contains(song.place)) taken.insert(song.place);
    }
    const auto fileOf = [&](const SongInFolder& song) -> FileOfSong {
        if (song.copies.contains(song.place)) return {song.place};
        // Of two songs that sound the same, each has its own.
        const auto free = std::ranges::find_if(
            song.copies, [&](const std::u16string& copy) { return !taken.contains(copy); });
        const bool hasFree = free != song.copies.end();
        // Its own copies don't include the place here, so the sound there belongs to another song
        // of the list.
        const bool isOthers = known.contains(song.place);
        if (song.hasFile && !isOthers && !(hasFree && names.contains(*free)))
            return {song.place, hasFree ? *free : u""};
        // Marks the copy as taken and returns it in one step, so the next song with the same sound
        // gets another.
        if (hasFree) return {*taken.insert(*free).first};
        // More songs than copies: they share the first one.
        if (!song.copies.empty()) return {*song.copies.begin()};
        return {isOthers ? u"" : song.place};
    };
    std::vector<FileOfSong> files;
    for (const SongInFolder& song : songs) files.push_back(fileOf(song));
    return files;
}

FilesOfSongs findBySound(const MovedFiles& places) {
    std::map<std::u16string, std::vector<LostFile>> folders;
    for (const auto& [song, place] : places) folders[parentFolder(place)].push_back(song);
    FilesOfSongs found;
    for (const auto& [folder, songs] : folders) {
        const std::vector<SoundFile> present = soundFilesIn(folder);
        std::vector<SongInFolder> known;
        for (const LostFile& song : songs)
            known.push_back(lookFor(song.mark, places.at(song), present));
        // Needs the entries of the whole folder, as it leaves out files that belong to any of its
        // songs.
        findRetagged(songs, present, known);
        const std::vector<FileOfSong> files = filesBySound(known);
        for (std::size_t song = 0; song < songs.size(); ++song) found[songs[song]] = files[song];
    }
    return found;
}

}  // namespace tovan::brantor
