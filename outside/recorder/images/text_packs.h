#pragma once

#include <string>

#include "outside/recorder/disc.h"

/// CD-Text packs, as they lie in a disc's lead-in (IEC 60908; MMC-3, annex J).
namespace tovan::recorder {

/// Empty for a disc without CD-Text. One block is in ISO 8859-1, the other, for Japanese, in
/// MS-JIS.
std::string writeTextPacks(const Disc& disc);
ChangedTexts changedTexts(const Disc& disc);
/// Has each block tell what only the other does. The Japanese one stays empty unless a text needs
/// it.
void fillBothBlocks(Disc& disc);
void readTextPacks(const std::string& packs, Disc& disc);

}  // namespace tovan::recorder
