#pragma once

#include <string>

#include "outside/recorder/disc.h"

namespace tovan::recorder {

/// The texts of a disc and its tracks as they lie in its lead-in; empty when it has none. One set
/// is for players with western letters, the other for Japanese ones.
std::string writeTextPacks(const Disc& disc);
void readTextPacks(const std::string& packs, Disc& disc);

}  // namespace tovan::recorder
