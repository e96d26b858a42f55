#include "plugins/audio/audio_cd/audio_cd_project.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

using Fields = std::vector<std::u16string>;

// Behind the six of the CD-Text
constexpr std::size_t kCode = 6;
constexpr std::size_t kPregap = 7;

Fields fieldsOf(const CdTexts& texts, const std::u16string& code) {
    const auto& [western, japanese] = texts;
    return {western.title,
            western.performer,
            western.composer,
            japanese.title,
            japanese.performer,
            japanese.composer,
            code};
}

CdTexts textsIn(const Fields& fields) {
    return {{fields[0], fields[1], fields[2]}, {fields[3], fields[4], fields[5]}};
}

Track trackIn(const std::u16string& path, const Fields& fields) {
    Track track{.path = path,
                .texts = textsIn(fields),
                .isrc = isValidIsrc(fields[kCode]) ? fields[kCode] : u"",
                .pregap = std::clamp(wcstol(fields[kPregap]), 0,
                                     plugin::SecondsToBlocks(TrackProperties::kLongestPregap))};
    if (track.texts == CdTexts())
        track.texts = inFittingBlock({shownName(withExtension(path, u""))});
    return track;
}

}  // namespace

AudioProjectFile writeAudioCd(const Album& album, std::span<const Track> tracks) {
    AudioProjectFile file{AudioProjectFile::Signature::audioCd};
    file.AddEntry({}, joinFields(fieldsOf(album.texts, album.upc)));
    for (const Track& track : tracks) {
        Fields fields = fieldsOf(track.texts, track.isrc);
        fields.push_back(format(u"%d", track.pregap));
        file.AddEntry(track.path, joinFields(fields), track.file.mark);
        file.entries.back().chosenPath = track.chosenPath;
    }
    return file;
}

CdTexts textsOfTrack(const AudioProjectFile::Entry& track) {
    return textsIn(splitFields(track.second, kPregap + 1));
}

AudioCdProject readAudioCd(const AudioProjectFile& file) {
    AudioCdProject project;
    for (const AudioProjectFile::Entry& entry : file.entries) {
        const std::u16string& path = entry.first;
        const Fields fields = splitFields(entry.second, kPregap + 1);
        if (!path.empty()) {
            project.tracks.push_back(trackIn(path, fields));
            project.tracks.back().file.mark = entry.mark;
            project.tracks.back().chosenPath = entry.chosenPath;
        } else if (&entry == &file.entries.front()) {
            project.album = {textsIn(fields), isValidUpc(fields[kCode]) ? fields[kCode] : u""};
        }
    }
    return project;
}

}  // namespace tovan::brantor
