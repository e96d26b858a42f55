#pragma once

#include <string>
#include <vector>

namespace tovan::brantor {

struct AlbumProperties {
    std::u16string title;
    std::u16string performer;
    std::u16string composer;
    std::u16string upc;

    friend bool operator==(const AlbumProperties&, const AlbumProperties&) = default;
};

struct TrackProperties {
    static constexpr int kLongestPregap = 20;
    /// The Red Book fixes the pause before the first track.
    static constexpr int kFirstPregap = 2;

    /// In the list, from 0.
    int row = 0;
    std::u16string name;
    std::u16string performer;
    std::u16string composer;
    std::u16string isrc;
    /// In seconds.
    int pregap = kFirstPregap;

    friend bool operator==(const TrackProperties&, const TrackProperties&) = default;
};

struct CDProperties {
    AlbumProperties album;
    /// Those that are selected, in the order of the list. There may be none.
    std::vector<TrackProperties> tracks;

    friend bool operator==(const CDProperties&, const CDProperties&) = default;
};

/// None, or 13 digits.
bool isValidUpc(std::u16string_view upc);
/// None, or as ISO 3901 has it: two letters, three letters or digits, and seven digits.
bool isValidIsrc(std::u16string_view isrc);

}  // namespace tovan::brantor
