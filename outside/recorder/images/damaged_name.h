#pragma once

#include <filesystem>
#include <string>

/// An image whose disc has failed its verification says so in its name, wherever somebody takes it:
/// "Photos (damaged).iso", and the next one "Photos (damaged 2).iso".
namespace tovan::recorder {

bool isNamedDamaged(const std::filesystem::path& image);
/// Without the extension. A mark that the name has already gives way.
std::string damagedName(const std::string& stem, int number);

}  // namespace tovan::recorder
