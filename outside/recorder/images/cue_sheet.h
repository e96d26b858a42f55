#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "outside/recorder/images/image_file.h"

/// Cue sheets, the .cue files beside a .bin (not MMC's SEND CUE SHEET): text that tells
/// which tracks of a CD lie where in which files. Multi-session discs use the common extension
/// REM SESSION and REM LEAD-OUT.
namespace tovan::recorder {

struct CueSheet {
    Disc disc;
    /// One for each track.
    std::vector<TrackForm> forms;
    std::vector<ImagePiece> pieces;
    /// It has one file, which was found to reach the lead-out.
    bool tellsItsEnd = false;
};

/// Nothing when the bytes are no cue sheet or a malformed one. Throws a Failure with the name of a
/// file that is not in `folder`, cannot be opened or ends before its last mark. What only adds to a
/// disc, such as its CD-Text, never keeps it from being read.
std::optional<CueSheet> readCueSheet(std::string_view bytes, const std::filesystem::path& folder);

/// The sheet for a disc whose raw blocks all lie in one file. `packs` names a file with its
/// CD-Text; it is left out when empty, and else named like `blocks`.
std::string writeCueSheet(const Disc& disc, std::span<const TrackForm> forms,
                          const std::string& blocks, const std::string& packs);

}  // namespace tovan::recorder
