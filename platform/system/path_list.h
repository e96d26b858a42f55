#pragma once

#include <span>
#include <string>
#include <vector>

namespace tovan {

/// fromHostPath() for many paths: it asks for the volumes only once.
std::vector<std::u16string> fromHostPaths(std::span<const std::string> paths);

}  // namespace tovan
