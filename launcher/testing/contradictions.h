#pragma once

#include <string>
#include <vector>

namespace tovan::launcher {

/// What the windows on the screen say that is not so: against each other, and against what the
/// program is doing. Empty as long as all of it is true.
std::vector<std::string> contradictions();

}  // namespace tovan::launcher
