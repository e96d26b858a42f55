#include "plugins/audio/core/tracks/track_texts.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/cd_text.h"

namespace tovan::brantor {
namespace {

TextFields differencesOf(const CdText& text, const CdText& other) {
    TextFields fields = 0;
    for (const auto& [field, bit] : kTextFields) {
        if (text.*field != other.*field) fields |= bit;
    }
    return fields;
}

void copyFields(TextFields fields, const CdTexts& from, CdTexts& to) {
    for (const auto& [field, bit] : kTextFields) {
        if (!(fields & bit)) continue;
        for (const auto block : {&CdTexts::western, &CdTexts::japanese})
            to.*block.*field = from.*block.*field;
    }
}

/// What the file itself says of its song.
CdTexts textsOfFile(const Track& track) {
    const CdText tags = track.file.texts.shown(false);
    // The file of a track from a CD has a name of our own.
    if (!tags.title.empty() || track.staged) return track.file.texts;
    return inFittingBlock(tags.orElse({shownName(withExtension(track.path, u""))}));
}

/// The same for what is at the track's place, though that may be another song by now.
CdTexts textsAtPlace(const Track& track) {
    if (track.state != SongState::replaced) return textsOfFile(track);
    const CdTexts tags = inFittingBlock({track.songThere.title});
    return textsOfFile({.path = track.path, .file = {.texts = tags}});
}

void applyTexts(const TrackEdit& edit, bool doubleByte, Track& track) {
    const CdText tags = textsAtPlace(track).shown(doubleByte);
    CdText texts = track.texts.shown(doubleByte);
    for (const auto& [field, bit] : kTextFields) {
        if (edit.typed & bit) texts.*field = edit.texts.*field;
    }
    if (texts.title.empty()) texts.title = tags.title;
    const TextFields before = track.typed.value_or(kAllTexts) & ~edit.typed;
    track.typed = before | (edit.typed & differencesOf(texts, tags));
    track.texts = inFittingBlock(texts);
}

/// "Swan (live)" of "Swan". Movements of a symphony are none of each other.
bool isVersionOf(std::u16string_view title, std::u16string_view song) {
    if (!startsWithIgnoringCase(title, song)) return false;
    const std::u16string_view rest = title.substr(song.size());
    return rest.empty() || rest.starts_with(u" (") || rest.starts_with(u" [") ||
           rest.starts_with(u" - ");
}

/// Longer or shorter than an editor makes a song that somebody tidies up. 0 is not known.
bool areFarApart(LONG length, LONG other) {
    constexpr LONG kPartThatIsCut = 10;
    const auto [shorter, longer] = std::minmax(length, other);
    return shorter > 0 && longer - shorter > longer / kPartThatIsCut;
}

/// As long as before, but for what encoders add at the ends.
bool areAsLong(LONG length, LONG other) {
    constexpr LONG kMostAdded = 15;
    return length > 0 && other > 0 && std::abs(length - other) <= kMostAdded;
}

bool isOtherSong(const Track& track, const SongThere& there) {
    const bool isElsewhere = track.file.mark.isElsewhere;
    if (there.soundsTheSame) return false;
    if (!isElsewhere && areAsLong(track.file.length, there.length)) return false;
    if (!there.title.empty()) {
        const auto isOf = [&](const CdTexts& texts) {
            const std::u16string known = texts.shown(false).title;
            return !known.empty() &&
                   (isVersionOf(there.title, known) || isVersionOf(known, there.title));
        };
        if (isOf(track.file.texts) || isOf(track.texts)) return false;
        // What the tags have said, an older project does not tell.
        if (track.typed) return true;
    }
    return isElsewhere || areFarApart(track.file.length, there.length);
}

}  // namespace

Track edited(Track track, const TrackEdit& edit, bool doubleByte) {
    if (edit.typed) applyTexts(edit, doubleByte, track);
    track.isrc = edit.isrc.value_or(track.isrc);
    if (edit.typed || edit.isrc)
        track.songOfTexts = track.state == SongState::replaced ? track.markThere.sample : 0;
    track.pregap = edit.pregap.value_or(track.pregap);
    return track;
}

void followTags(Track& track) {
    const CdTexts tags = textsOfFile(track);
    if (!track.typed) {
        const bool isNew = track.texts == CdTexts();
        track.typed = isNew ? 0 : differencesOf(track.texts.shown(false), tags.shown(false));
    }
    copyFields(~*track.typed, tags, track.texts);
}

bool bringsItsTexts(const SongMark& mark, const SongThere& song, const Track& track) {
    const bool isKnown = !track.file.mark || track.file.mark.sample == mark.sample;
    // A file of a jukebox disc has none.
    const bool hasTexts = track.texts != CdTexts();
    return hasTexts && !isKnown && !track.hasTextsOf(mark) && isOtherSong(track, song);
}

void takeFile(const SongMark& mark, const SongThere& song, Track& track) {
    if (bringsItsTexts(mark, song, track)) {
        takeTexts({.file = {.texts = inFittingBlock({song.title})}, .typed = 0}, track);
        followTags(track);
    }
    track.file.mark = mark;
    track.songOfTexts = 0;
}

void takeTexts(const Track& other, Track& track) {
    track.texts = other.texts;
    track.typed = other.typed;
    track.isrc = other.isrc;
    track.file.texts = other.file.texts;
    track.file.album = other.file.album;
}

void rememberTags(Track& track) {
    if (track.typed) copyFields(~*track.typed, track.texts, track.file.texts);
}

}  // namespace tovan::brantor
