#pragma once

#include <filesystem>

namespace tovan::monkey {

/// Random clicks overwrite files and erase discs. From now on the calling thread, and those that it
/// starts, write only below `home`, read only what a program needs to run, and open no drive and no
/// other program. False where the kernel has no Landlock.
[[nodiscard]] bool lockIn(const std::filesystem::path& home);

}  // namespace tovan::monkey
