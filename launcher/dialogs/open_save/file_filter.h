#pragma once

#include <span>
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
    /// With its dot, in lower case: what a file is saved as that has no type yet. Empty for a
    /// filter without types, as for all files.
    std::u16string extension() const;
    /// Whether a name has one of its types.
    bool isTypeOf(std::u16string_view name) const;

  private:
    std::u16string description_;
    std::vector<std::u16string> patterns_;
};

/// The type that a name to save under has among these: ".iso" for "data.iso", if any of them names
/// that. "Tour vol. 2" has none, though it looks so.
std::u16string savedType(std::u16string_view name, std::span<const FileFilter> filters);

}  // namespace tovan::launcher
