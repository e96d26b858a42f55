#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/file_stamp.h"
#include "plugins/audio/project/project_places.h"
#include "plugins/audio/project/song_marks.h"

namespace tovan {
struct IHubTaskFile;
}

namespace tovan::brantor {

/// The project data of the audio tasks: signature, version and count, then pairs of texts, each
/// behind its length in bytes. Numbers are 32 bits, little-endian. Texts are UTF-16 from version 2
/// on, and in the ANSI code page before. Older versions do not read what follows, each behind a
/// signature of its own: the marks of the songs, what was chosen, the very files, what was
/// typed, when the songs were written, the very folders that they were in, the folders by which the
/// project knows where all that is, what it has offered instead, the tags, the albums, what else is
/// known of the rows, for which songs texts were typed, and how long the songs are.
struct AudioProjectFile {
    enum class Signature : std::uint32_t { audioCd = 0xFAFAFAFA, jukebox = 0xFFAAFFAA };
    struct Entry {
        std::u16string first;
        std::u16string second;
        SongMark mark{};
        /// Where its user has chosen a song or a folder that is elsewhere by now; else empty.
        std::u16string chosenPath{};
        /// Where it may be since the project came to another folder, which its user has not decided
        /// yet; else empty.
        std::u16string offeredPath{};
        /// What they have removed from a folder, as these files were then.
        std::map<std::u16string, FileStamp> leftOut{};
        /// Which texts of a track its user has typed. Older projects don't tell.
        std::optional<std::uint32_t> typed{};
        /// What the song's tags say. They tell it from another one, and its title from the name of
        /// its file.
        std::u16string tags{};
        /// By the tags that the song has, or had.
        std::u16string album{};
        /// Its user has chosen its place in the list.
        bool isMoved = false;
        /// Another folder has its place, and nobody has found this one.
        bool isLost = false;
        /// The title in `tags` is none but theirs. Older projects have the name of the file there,
        /// or no tags where nothing was typed.
        bool hasOnlyTags = false;
        /// For which song the texts were typed, if something else has its place by then. Some
        /// earlier versions name the song itself, which says no more than 0.
        std::uint64_t songOfTexts = 0;
        /// Of the song, in CD frames. Older projects don't tell.
        LONG length = 0;

        friend bool operator==(const Entry&, const Entry&) = default;
    };

    /// Nothing for a file of the other task, and for one that has lost a part.
    static std::optional<AudioProjectFile> Load(std::u16string_view path, Signature signature);
    /// Whether it is a job of an older recording program, which import() reads.
    static bool isOlderJob(std::u16string_view path);
    static std::optional<AudioProjectFile> import(IHubTaskFile& job, std::u16string_view path,
                                                  Signature signature);

    void AddEntry(std::u16string first, std::u16string second, const SongMark& mark = {}) {
        entries.push_back({std::move(first), std::move(second), mark});
    }
    /// Whole or not at all. Of a text, there is room for 2047 characters.
    [[nodiscard]] bool Save(std::u16string_view path) const;

    Signature signature;
    std::vector<Entry> entries;
    /// When it was saved. Older projects don't tell.
    SongPlaces places{};
};

/// Each followed by "|". One of their own becomes a broken bar, which older versions show, with an
/// invisible mark that tells it from a real one. The longest are cut until a file can store them.
std::u16string joinFields(std::vector<std::u16string> fields);
/// Exactly `count` of them. A record without any "|" is its first field.
std::vector<std::u16string> splitFields(std::u16string_view record, std::size_t count);

}  // namespace tovan::brantor
