#include "plugins/audio/core/tracks/track_texts.h"

#include "platform/base/path_text.h"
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

std::u16string otherSongAt(const Track& track) {
    const std::u16string title = track.file.texts.shown(false).title;
    const bool isKnown = title.empty() || track.titleThere == title ||
                         track.titleThere == track.texts.shown(false).title;
    return isKnown ? u"" : track.titleThere;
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
