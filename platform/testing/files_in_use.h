#pragma once

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "platform/system/tree_walk.h"

namespace tovan {

/// What this process has open, mapped or stands in, from that folder on. Until it lets go of them,
/// their disk cannot be ejected.
inline std::vector<std::string> filesInUse(const std::filesystem::path& folder) {
    std::vector<std::string> found;
    const auto add = [&](const std::string& path) {
        if (isWithin(path, folder.native())) found.push_back(path);
    };
    std::error_code closed;
    add(std::filesystem::current_path(closed));
    for (const auto& each : std::filesystem::directory_iterator("/proc/self/fd"))
        add(read_symlink(each.path(), closed));
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);)
        add(line.substr(std::min(line.find('/'), line.size())));
    return found;
}

}  // namespace tovan
