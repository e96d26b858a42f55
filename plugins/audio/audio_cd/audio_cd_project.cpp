/*
 * Turns an audio CD into the entries of a project file and back. Both directions go through one
 * flat list of fields: fieldsOf lays the texts out and textsIn finds them by position, so the two
 * must change together, and projects already saved depend on that order as well. The album is
 * written first, under an empty path, and is known by exactly that when it is read. A track that
 * comes back also gets what its entry leaves open, such as a title from the name of its file.
 */
#include "plugins/audio/audio_cd/audio_cd_project.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/track_texts.h"
#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

using Fields = std::vector<std::u16string>;

// Behind the six of the CD-Text
constexpr std::size_t kCode = 6;
constexpr std::size_t kPregap = 7;

Fields fieldsOf(const CdTexts& texts) {
    const auto& [western, japanese] = texts;
    return {western.title,  western.performer,  western.composer,
            japanese.title, japanese.performer, japanese.composer};
}

Fields fieldsOf(const CdTexts& texts, const std::u16string& code) {
    Fields fields = fieldsOf(texts);
    fields.push_back(code);
    return fields;
}

// Indexes without a check, so callers ask splitFields for at least six fields.
CdTexts textsIn(const Fields& fields) {
    return {{fields[0], fields[1], fields[2]}, {fields[3], fields[4], fields[5]}};
}

void dropTitle(std::u16string_view title, CdTexts& texts) {
    for (CdText* const block : {&texts.western, &texts.japanese}) {
        if (block->title == title) block->title.clear();
    }
}

// isOfOlderProject looks at the entry and not at the track, whose typed may be set to 0 further
// down. A pregap of -5 would become 0, and one that is too long becomes the longest allowed.
Track trackIn(const AudioProjectFile::Entry& entry, const Fields& fields) {
    Track track{.path = entry.first,
                .file = {.length = entry.length, .album = entry.album, .mark = entry.mark},
                .chosenPath = entry.chosenPath,
                .followed = {entry.offeredPath},
                .isMoved = entry.isMoved,
                .texts = textsIn(fields),
                .typed = entry.typed,
                .songOfTexts = entry.songOfTexts,
                .isOfOlderProject = !entry.typed,
                .isrc = isValidIsrc(fields[kCode]) ? fields[kCode] : u"",
                .pregap = std::clamp(wcstol(fields[kPregap]), 0,
                                     plugin::SecondsToBlocks(TrackProperties::kLongestPregap))};
    const std::u16string name = shownName(withExtension(track.path, u""));
    const CdTexts usual = inFittingBlock({name});
    if (track.texts == CdTexts()) track.texts = usual;
    // Nobody types the name of a file.
    if (!track.typed && track.texts == usual) track.typed = 0;
    rememberTags(track);
    // Tags in the entry replace whatever file.texts holds by now, so this has to come after
    // rememberTags. Without hasOnlyTags, a title that equals the file's name is not taken for a
    // tag.
    if (!entry.tags.empty()) track.file.texts = textsIn(splitFields(entry.tags, kCode));
    if (!entry.hasOnlyTags) dropTitle(name, track.file.texts);
    return track;
}

}  // namespace

AudioProjectFile writeAudioCd(const Album& album, std::span<const Track> tracks) {
    AudioProjectFile file{AudioProjectFile::Signature::audioCd};
    file.AddEntry({}, joinFields(fieldsOf(album.texts, album.upc)));
    for (const Track& track : tracks) {
        Fields fields = fieldsOf(track.texts, track.isrc);
        fields.push_back(format(u"%d", track.pregap));
        // Tags are written only for a track whose typed has a value. hasOnlyTags tells the reader
        // which case it has.
        const bool areRead = track.typed.has_value();
        file.entries.push_back({.first = track.path,
                                .second = joinFields(fields),
                                .mark = track.file.mark,
                                .chosenPath = track.chosenPath,
                                .offeredPath = track.offeredPath(),
                                .typed = track.typed,
                                .tags = areRead ? joinFields(fieldsOf(track.file.texts)) : u"",
                                .album = track.file.album,
                                .isMoved = track.isMoved,
                                .hasOnlyTags = areRead,
                                .songOfTexts = track.songOfTexts,
                                .length = track.file.length});
    }
    return file;
}

CdTexts textsOfTrack(const AudioProjectFile::Entry& track) {
    return textsIn(splitFields(track.second, kPregap + 1));
}

AudioCdProject readAudioCd(const AudioProjectFile& file) {
    AudioCdProject project;
    for (const AudioProjectFile::Entry& entry : file.entries) {
        const Fields fields = splitFields(entry.second, kPregap + 1);
        if (!entry.first.empty()) {
            project.tracks.push_back(trackIn(entry, fields));
        } else if (&entry == &file.entries.front()) {
            // Only the first entry can be the album. A later one without a path is passed over.
            project.album = {textsIn(fields), isValidUpc(fields[kCode]) ? fields[kCode] : u""};
        }
    }
    return project;
}

}  // namespace tovan::brantor
