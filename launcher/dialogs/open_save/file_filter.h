#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan::launcher {

/// One entry of the list of file types.
class FileFilter {
  public:
    /// Lets every file through.
    FileFilter() = default;
    /// `patterns` reads "*.mp3;*.flac".
    FileFilter(std::u16string_view description, std::u16string_view patterns);
    /// From "description|patterns|description|patterns|".
    static std::vector<FileFilter> parse(std::u16string_view filters);

    const std::u16string& description() const { return description_; }
    bool accepts(std::u16string_view lowerCaseName) const;
    /// With its dot. Empty unless the filter stands for exactly one.
    const std::u16string& extension() const { return extension_; }

  private:
    std::u16string description_;
    std::vector<std::u16string> patterns_;
    std::u16string extension_;
};

}  // namespace tovan::launcher
