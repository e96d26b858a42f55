#include "plugins/audio/core/tracks/track_texts.h"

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

void applyTexts(const TrackEdit& edit, bool doubleByte, Track& track) {
    // The tags of a song that is missing may never have been read.
    const CdText tags =
        track.file.texts.shown(doubleByte).orElse({shownName(withExtension(track.path, u""))});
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

}  // namespace

Track edited(Track track, const TrackEdit& edit, bool doubleByte) {
    if (edit.typed) applyTexts(edit, doubleByte, track);
    track.isrc = edit.isrc.value_or(track.isrc);
    track.pregap = edit.pregap.value_or(track.pregap);
    return track;
}

void followTags(Track& track) {
    const CdTexts& tags = track.file.texts;
    if (!track.typed) {
        const bool isNew = track.texts == CdTexts();
        track.typed = isNew ? 0 : differencesOf(track.texts.shown(false), tags.shown(false));
    }
    copyFields(~*track.typed, tags, track.texts);
}

bool isOtherSong(const Track& track, std::u16string_view title) {
    const auto isOf = [&](const CdTexts& texts) {
        const std::u16string known = texts.shown(false).title;
        return known.empty() || isVersionOf(title, known) || isVersionOf(known, title);
    };
    return !title.empty() && !isOf(track.file.texts) && !isOf(track.texts);
}

void leaveOtherTexts(Track& track, std::u16string_view title) {
    const std::uint64_t song = track.file.mark.sample;
    const bool isOtherFile = track.file.songOfTexts != 0 && track.file.songOfTexts != song;
    if (isOtherFile && isOtherSong(track, title)) takeTexts({.typed = 0}, track);
    track.file.songOfTexts = song;
}

void takeTexts(const Track& other, Track& track) {
    track.texts = other.texts;
    track.typed = other.typed;
    track.isrc = other.isrc;
    track.file.texts = other.file.texts;
    track.file.album = other.file.album;
    track.file.songOfTexts = other.file.songOfTexts;
}

void rememberTags(Track& track) {
    if (track.typed) copyFields(~*track.typed, track.texts, track.file.texts);
}

}  // namespace tovan::brantor
