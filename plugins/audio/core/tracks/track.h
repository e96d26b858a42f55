#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "platform/base/hresult.h"
#include "platform/base/time.h"

namespace tovan::brantor {

struct CdText {
    std::u16string title;
    std::u16string performer;
    std::u16string composer;

    bool empty() const { return *this == CdText(); }
    /// With the other's fields in place of its empty ones.
    CdText orElse(const CdText& other) const {
        return {title.empty() ? other.title : title,
                performer.empty() ? other.performer : performer,
                composer.empty() ? other.composer : composer};
    }
    friend bool operator==(const CdText&, const CdText&) = default;
};

/// The two blocks of CD-Text that a disc or a track has.
struct CdTexts {
    CdText western;
    CdText japanese;

    CdText shown(bool preferDoubleByte) const {
        return preferDoubleByte ? japanese.orElse(western) : western.orElse(japanese);
    }
    friend bool operator==(const CdTexts&, const CdTexts&) = default;
};

struct AudioTrackItem;

/// A row of the list: a track of an audio CD, or a file or folder at the top of a jukebox disc.
struct Track {
    /// Something inside a folder of a jukebox disc.
    struct Content {
        /// Below the row's folder: "Live\a.mp3".
        std::u16string place;
        std::u16string source;
        bool isFolder = false;
        /// Of a folder; 0 for now.
        FILETIME lastWrite = 0;
    };

    /// Empty for a folder that exists only on the disc.
    std::u16string path;
    bool isFolder = false;
    /// The disc cannot have it: its project names it, or it was there, and its drive may not be
    /// plugged in.
    bool isMissing = false;
    /// For a track from a CD. Its file lives as long as a row uses it.
    std::shared_ptr<const AudioTrackItem> staged;

    // On an audio CD; lengths are frames
    CdTexts texts;
    /// From the tags of its file.
    std::u16string album;
    std::u16string isrc;
    LONG pregap = 150;
    LONG length = 0;

    // On a jukebox disc
    std::u16string name;
    LONG kilobytes = 0;
    /// What goes into the folder when it is added. Without any, all that `path` holds does.
    std::vector<Content> contents;
    /// What the folder holds and the disc lacks, as the user was told when it was added.
    std::set<std::u16string> refused;
    /// What its project holds in it, or it held itself, and the disc lacks.
    std::vector<Content> missing;
    /// Whether the disc has any song of the folder.
    bool hasSongs = false;

    /// Also for a folder of which nothing is left.
    bool isNotFound() const { return isMissing || (!missing.empty() && !hasSongs); }
    bool hasFile() const { return !path.empty() && !isFolder && !isMissing; }
};

/// Why a file is not in the list.
struct Problem {
    std::u16string path;
    HRESULT code;

    friend bool operator==(const Problem&, const Problem&) = default;
};
using Problems = std::vector<Problem>;

}  // namespace tovan::brantor
