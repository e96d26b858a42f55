#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace tovan {

/// Makes a zip archive of these files, by their names. Pictures are packed already and stand in it
/// as they are.
void writeZip(const std::filesystem::path& path, const std::map<std::string, std::string>& files);

}  // namespace tovan
