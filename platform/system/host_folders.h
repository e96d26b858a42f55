#pragma once

#include <filesystem>

/// Where the suite keeps its own files on the host.
namespace tovan {

/// The folder in which the suite is installed, with its programs and libraries.
std::filesystem::path programFolder();
std::filesystem::path homeFolder();
/// A folder that the user may have moved by a variable such as "XDG_CONFIG_HOME"; else the one of
/// that name in the home folder.
std::filesystem::path movableFolder(const char* variable, const char* nameAtHome);
/// The user's settings and data of the suite. Not made here.
std::filesystem::path userDataFolder();
/// Where the simulated recorder keeps its discs. Not made here.
std::filesystem::path discImageFolder();
/// For what all processes of the user share and what is worth nothing after the session. Nobody
/// else can change what stands there; the programs of other makers may use it too.
std::filesystem::path runtimeFolder();
/// Makes a folder in a place where everybody may, and sees to it that it is the user's alone.
std::filesystem::path privateFolder(const std::filesystem::path& folder);

}  // namespace tovan
