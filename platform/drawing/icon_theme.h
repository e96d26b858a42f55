#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "platform/drawing/icon.h"

namespace tovan {

/// A set of icons that the desktop has for files, folders and devices, by their common names, such
/// as "folder-open" or "audio-x-generic".
class IconTheme {
  public:
    /// The one that the user has chosen.
    static const IconTheme& ofDesktop();
    /// `places` hold a folder for each theme. What this theme lacks comes from those that it names.
    IconTheme(std::vector<std::filesystem::path> places, const std::string& name);

    /// The icon of the first of the names that the theme has a picture for, or else those behind
    /// it; none without any.
    Icon find(std::span<const std::string> names, LONG size) const;

  private:
    /// Pictures that look right from one size in pixels to another.
    struct Folder {
        std::filesystem::path path;
        int smallest;
        int largest;
    };
    using Folders = std::vector<Folder>;

    /// Adds the themes that this one names to the list of those to be read.
    void read(const std::string& theme, std::vector<std::string>& names);
    static std::filesystem::path fileFor(const Folders& theme, const std::string& name, int pixels);

    std::vector<std::filesystem::path> places_;
    /// What counts more comes first.
    std::vector<Folders> themes_;
};

}  // namespace tovan
