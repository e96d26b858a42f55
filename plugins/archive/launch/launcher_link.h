#pragma once

#include <cstdlib>
#include <filesystem>

/// "Launch.exe" lies on a backup's drive, far from the suite and its libraries. It finds the
/// launcher by a link that the plug-in leaves in the user's data folder.
namespace tovan::ferrow {

inline constexpr char kLauncherName[] = "Mavelin";

inline std::filesystem::path launcherLink() {
    const char* const data = std::getenv("XDG_DATA_HOME");
    const char* const home = std::getenv("HOME");
    const std::filesystem::path folder =
        data && *data == '/' ? data : std::filesystem::path(home ? home : "/") / ".local/share";
    return folder / "Tovan" / "launcher";
}

}  // namespace tovan::ferrow
