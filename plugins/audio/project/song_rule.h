#pragma once

#include <string>

/// Which file the song of a row is today. This alone decides it, whether a project is opened,
/// looked at again or recorded, and whatever the program has seen of the disks meanwhile. It looks
/// at none.
namespace tovan::brantor {

/// What the disks have of one song.
struct SongFacts {
    enum Holds {
        nothing,
        /// Whatever its tags and its length are by now.
        theSong,
        another,
    };
    /// Where its person has chosen it.
    std::u16string place{};
    Holds holds = nothing;
    /// Where that place is by now, whatever it holds: its folder has another path, or its disk.
    std::u16string movedPlace{};
    /// The very file, elsewhere.
    std::u16string itself{};
    /// Another file elsewhere, with its size, its time and its sound.
    std::u16string copy{};
};

struct SongToday {
    std::u16string path;
    /// What its person may mean instead. Nobody else takes it.
    std::u16string foundAt{};

    friend bool operator==(const SongToday&, const SongToday&) = default;
};

/// A song is what lies at its place, changed or not, as soon as anything does: whoever keeps the
/// old one gives that another name, or makes a copy. Only a place with nothing in it lets a row
/// follow the very file. A copy may be as old as any backup, so it never becomes the song by
/// itself.
inline SongToday songToday(const SongFacts& song) {
    if (song.holds == SongFacts::theSong) return {song.place};
    if (song.holds == SongFacts::another) return {song.place, song.itself};
    if (!song.movedPlace.empty()) return {song.movedPlace};
    if (!song.itself.empty()) return {song.itself};
    return {song.place, song.copy};
}

}  // namespace tovan::brantor
