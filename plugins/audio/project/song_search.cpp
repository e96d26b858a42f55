#include "plugins/audio/project/song_search.h"

#include <algorithm>
#include <map>
#include <set>

#include "codec/audio.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "plugins/audio/audio_cd/audio_cd_project.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/song_state.h"

namespace tovan::brantor {
namespace {

using Entry = AudioProjectFile::Entry;
using Paths = std::vector<std::u16string>;

bool exists(std::u16string_view path) {
    return GetFileAttributes(path).has_value();
}

bool isFolder(std::u16string_view path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

// Where to look

/// "C:\Live\a.mp3" ends with "Live\a.mp3" and with "a.mp3".
Paths endingsOf(const std::u16string& path) {
    Paths endings{fileName(path)};
    for (std::u16string above = parentFolder(path); !fileName(above).empty();
         above = parentFolder(above)) {
        endings.push_back(joinPath(fileName(above), endings.back()));
    }
    std::ranges::reverse(endings);
    return endings;
}

/// What follows a home in a path: one beside today's, or one of the same name elsewhere. Empty when
/// the path leads through none.
std::u16string placeInHome(std::u16string_view path, std::u16string_view today) {
    const std::u16string beside = joinPath(parentFolder(today), {});
    const std::u16string sameName = u'\\' + fileName(today) + u'\\';
    std::size_t end = path.npos;
    if (path.starts_with(beside)) {
        end = path.find(u'\\', beside.size());
    } else if (const std::size_t found = path.find(sameName); found != path.npos) {
        end = found + sameName.size() - 1;
    }
    return end == path.npos ? u"" : std::u16string(path.substr(end + 1));
}

Paths placesFor(const std::u16string& path, const SongPlaces& today) {
    Paths places;
    const Paths endings = endingsOf(path);
    for (std::u16string folder = today.project; !fileName(folder).empty();
         folder = parentFolder(folder)) {
        for (const std::u16string& ending : endings) places.push_back(joinPath(folder, ending));
    }
    const std::u16string place = placeInHome(path, today.home);
    if (place.empty()) return places;
    places.push_back(joinPath(today.home, place));
    // The music folder may have had another name.
    const std::size_t end = place.find(u'\\');
    if (end != place.npos) places.push_back(joinPath(today.music, place.substr(end + 1)));
    return places;
}

// Whether it is the song

bool isInPlace(const Entry& song) {
    if (isFolder(song.first)) return true;
    SongMark mark = song.mark;
    const SongState state = stateOf(song.first, mark);
    return state != SongState::gone && state != SongState::replaced;
}

/// For projects without marks: the texts that a song came with are those of its tags.
bool hasTagsOf(const Entry& song, const std::u16string& file) {
    const AudioCodecs codecs;
    AudioReader reader(codecs, file, AudioReader::For::information);
    if (!reader) return false;
    const AudioTags tags = reader.tags();
    return !tags.title.empty() && !tags.artist.empty() &&
           textsOfTrack(song) == inFittingBlock({tags.title, tags.artist, tags.composer});
}

class SongSearch {
  public:
    SongSearch(const AudioProjectFile& project, const SongPlaces& today)
        : isAudioCd_(project.signature == AudioProjectFile::Signature::audioCd), today_(today) {
        for (const Entry& entry : project.entries) named_.insert(entry.first);
    }

    void findSong(Entry& song) {
        if (song.first.empty()) return;
        if (isInPlace(song)) {
            if (typeOf(song.first) & file_type::kSound) inPlace_.insert(song.first);
            return;
        }
        findAmong(movedWithOthers(song.first), song) ||
            findAmong(placesFor(song.first, today_), song) || findAmong(besides(song.first), song);
    }

    /// It goes with its songs, since by itself it could be any of that name.
    void findFolder(Entry& folder) const {
        if (folder.first.empty()) return;
        const std::u16string inside = joinPath(folder.first, {});
        // Without any, it is another folder that has its name now.
        const auto song = inPlace_.lower_bound(inside);
        if (song != inPlace_.end() && song->starts_with(inside)) return;
        for (const auto& [from, to] : moves_) {
            if (!inside.starts_with(from)) continue;
            std::u16string place = joinPath(to, inside.substr(from.size()));
            place.pop_back();
            if (!isFolder(place)) continue;
            folder.first = place;
            return;
        }
    }

  private:
    bool findAmong(const Paths& places, Entry& song) {
        const auto found = std::ranges::find_if(
            places, [&](const std::u16string& place) { return isSame(song, place); });
        if (found == places.end()) return false;
        noteMove(song.first, *found);
        song.first = *found;
        return true;
    }

    Paths movedWithOthers(const std::u16string& path) const {
        Paths places;
        for (const auto& [from, to] : moves_) {
            if (path.starts_with(from)) places.push_back(joinPath(to, path.substr(from.size())));
        }
        return places;
    }

    /// Its album or its artist may have another name.
    Paths besides(const std::u16string& path) {
        Paths places;
        const std::u16string album = parentFolder(path);
        const std::u16string artist = parentFolder(album);
        for (const std::u16string& folder : {album, artist}) {
            if (fileName(folder).empty()) break;
            const std::u16string inside = path.substr(joinPath(folder, {}).size());
            for (const std::u16string& other : foldersIn(parentFolder(folder)))
                places.push_back(joinPath(other, inside));
        }
        return places;
    }

    const Paths& foldersIn(const std::u16string& folder) {
        const auto [known, isNew] = folders_.try_emplace(folder);
        if (!isNew) return known->second;
        for (const FileEntry& entry : readFolder(folder).value_or(std::vector<FileEntry>())) {
            if (entry.isFolder()) known->second.push_back(joinPath(folder, entry.name));
        }
        return known->second;
    }

    struct Move {
        /// With a separator at its end.
        std::u16string from;
        std::u16string to;
    };

    bool isSame(const Entry& song, const std::u16string& place) const {
        if (named_.contains(place) || !exists(place) || isFolder(place)) return false;
        return song.mark ? isFileOf(song.mark, place) : isAudioCd_ && hasTagsOf(song, place);
    }

    /// Of the uppermost folder that has another name or place now.
    void noteMove(std::u16string from, std::u16string to) {
        do {
            from = parentFolder(from);
            to = parentFolder(to);
        } while (!fileName(from).empty() && fileName(from) == fileName(to));
        from = joinPath(from, {});
        if (!std::ranges::count(moves_, from, &Move::from)) moves_.push_back({from, to});
    }

    const bool isAudioCd_;
    /// What the project has already is another of its songs, even if both are alike.
    std::set<std::u16string> named_;
    const SongPlaces& today_;
    std::vector<Move> moves_;
    std::set<std::u16string> inPlace_;
    /// Those in each folder that was searched.
    std::map<std::u16string, Paths> folders_;
};

}  // namespace

AudioProjectFile withPresentPaths(AudioProjectFile project, const SongPlaces& today) {
    SongSearch search(project, today);
    for (Entry& entry : project.entries) search.findSong(entry);
    for (Entry& entry : project.entries) search.findFolder(entry);
    return project;
}

}  // namespace tovan::brantor
