#pragma once

#include <filesystem>

/// Where the suite keeps its own files on the host.
namespace tovan {

/// The folder of the running program.
std::filesystem::path programFolder();
/// The user's settings and data of the suite. Not made here.
std::filesystem::path userDataFolder();

}  // namespace tovan
