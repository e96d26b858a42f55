#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "outside/recorder/images/image_file.h"

namespace tovan::recorder {

/// A sheet that tells what lies where in the files of a CD.
struct CueSheet {
    Disc disc;
    std::vector<ImagePiece> pieces;
};

/// Nothing when the text is no sheet, or names files in `folder` that are missing or too short.
std::optional<CueSheet> readCueSheet(std::string_view text, const std::filesystem::path& folder);

/// The sheet for a disc whose raw blocks all lie in one file. `texts` names a file with the texts
/// for players; it is left out when empty.
std::string writeCueSheet(const Disc& disc, const std::string& blocks, const std::string& texts);

}  // namespace tovan::recorder
