#include "plugins/audio/project/songs_by_sound.h"

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "platform/base/path_text.h"
#include "platform/system/file_stamp.h"
#include "platform/system/paths.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

using FilesBySize = std::multimap<std::uint64_t, std::u16string>;

FilesBySize songsIn(const std::u16string& folder) {
    plugin::lookAt(folder);
    FilesBySize songs;
    std::error_code failure;
    for (std::filesystem::directory_iterator file(findHostPath(folder), failure), end;
         !failure && file != end; file.increment(failure)) {
        const std::u16string path =
            joinPath(folder, fromHostName(file->path().filename().native()));
        const auto stamp = typeOf(path) & file_type::kSound ? stampOf(path) : std::nullopt;
        if (stamp) songs.emplace(stamp->bytes, path);
    }
    return songs;
}

SongInFolder lookFor(const SongMark& mark, const std::u16string& place, const FilesBySize& files) {
    SongInFolder song{.place = place, .hasFile = stampOf(place).has_value()};
    std::set<std::u16string> later;
    const auto [first, last] = files.equal_range(mark.bytes);
    for (const auto& [bytes, path] : std::ranges::subrange(first, last)) {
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

}  // namespace

std::vector<FileOfSong> filesBySound(std::span<const SongInFolder> songs) {
    std::set<std::u16string> names;
    std::set<std::u16string> known;
    std::set<std::u16string> taken;
    for (const SongInFolder& song : songs) {
        names.insert(song.place);
        known.insert(song.copies.begin(), song.copies.end());
        if (song.copies.contains(song.place)) taken.insert(song.place);
    }
    const auto fileOf = [&](const SongInFolder& song) -> FileOfSong {
        if (song.copies.contains(song.place)) return {song.place};
        // Of two songs that sound the same, each has its own.
        const auto free = std::ranges::find_if(
            song.copies, [&](const std::u16string& copy) { return !taken.contains(copy); });
        const bool hasFree = free != song.copies.end();
        const bool isOthers = known.contains(song.place);
        if (song.hasFile && !isOthers && !(hasFree && names.contains(*free)))
            return {song.place, hasFree ? *free : u""};
        if (hasFree) return {*taken.insert(*free).first};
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
        const FilesBySize present = songsIn(folder);
        std::vector<SongInFolder> known;
        for (const LostFile& song : songs)
            known.push_back(lookFor(song.mark, places.at(song), present));
        const std::vector<FileOfSong> files = filesBySound(known);
        for (std::size_t song = 0; song < songs.size(); ++song) found[songs[song]] = files[song];
    }
    return found;
}

}  // namespace tovan::brantor
