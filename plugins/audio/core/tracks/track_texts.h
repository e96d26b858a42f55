#pragma once

#include "plugins/audio/core/tracks/track.h"

/// Whose a track's texts are: each is what somebody has typed, or what the tags of its file say by
/// now, or its name where these have no title. Nobody else writes them into a track.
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
/// Whether a file that gets a track's place brings its own texts, for whoever asks, names or
/// records it: only if it holds another song, and its user has not typed them for that very file.
/// What was merely made louder or encoded anew is as long as before, whatever that program calls
/// it. A new take of the same song has its title, or says more: "Swan (live)". Where no titles
/// tell, it is another one if the track's own is elsewhere, or has quite another length.
bool bringsItsTexts(const SongMark& mark, const SongThere& song, const Track& track);
/// For a track whose user takes what has its place by now, and has been told if that is another
/// song. What was typed belongs to the song for which it was typed, and so do the tags that a new
/// take may lack: another song has only its own. Nothing else takes away what was typed.
void takeFile(const SongMark& mark, const SongThere& song, Track& track);
/// It is the song of that other track from now on.
void takeTexts(const Track& other, Track& track);
/// For one from a project, whose file nobody has looked at: its texts stand for the tags until
/// then.
void rememberTags(Track& track);

}  // namespace tovan::brantor
