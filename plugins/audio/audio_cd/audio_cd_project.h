#pragma once

#include <span>

#include "plugins/audio/core/tracks/track.h"
#include "plugins/audio/project/audio_project_file.h"

/// An audio CD as a project. The first entry has no path and the album's fields: both blocks of
/// CD-Text, and the UPC. Each other one has a track's path and its fields: both blocks, the ISRC,
/// and the pregap in frames.
namespace tovan::brantor {

struct Album {
    CdTexts texts;
    std::u16string upc;

    friend bool operator==(const Album&, const Album&) = default;
};

struct AudioCdProject {
    Album album;
    std::vector<Track> tracks;
};

AudioProjectFile writeAudioCd(const Album& album, std::span<const Track> tracks);
/// As the project has them: empty where the song has only its name.
CdTexts textsOfTrack(const AudioProjectFile::Entry& track);
/// Codes and pregaps that no disc may have are put right.
AudioCdProject readAudioCd(const AudioProjectFile& file);

}  // namespace tovan::brantor
