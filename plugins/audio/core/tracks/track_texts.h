#pragma once

#include "plugins/audio/core/tracks/track.h"

/// Whose a track's texts are: each is what somebody has typed, or what the tags of its file say by
/// now. Nobody else writes them into a track.
namespace tovan::brantor {

/// What somebody has typed for a track. All else stays as it is by then.
struct TrackEdit {
    /// Only the `typed` ones count.
    CdText texts;
    TextFields typed = 0;
    std::optional<std::u16string> isrc{};
    std::optional<LONG> pregap{};

    friend bool operator==(const TrackEdit&, const TrackEdit&) = default;
};

/// An emptied title is that of the song again.
Track edited(Track track, const TrackEdit& edit, bool doubleByte);
/// For a track whose file has been looked at.
void followTags(Track& track);
/// Which other song has the place of one that is replaced, by the tags of both. Empty where it may
/// be the same, edited.
std::u16string otherSongAt(const Track& track);
/// It is the song of that other track from now on: what was typed belongs to the song for which it
/// was typed.
void takeTexts(const Track& other, Track& track);
/// For one from a project, whose file nobody has looked at: its texts stand for the tags until
/// then.
void rememberTags(Track& track);

}  // namespace tovan::brantor
