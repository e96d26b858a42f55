#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <string_view>

namespace tovan::launcher {

/// A product configuration file such as "pconfig.dcf": INI text with CR LF line ends, stored
/// scrambled (formats/scrambling.h). An empty line ends a section, and ";" begins a comment.
class PConfigFile {
  public:
    static constexpr std::size_t kLargestSize = 32768;

    /// A file that does not exist leaves what was loaded; after other failures nothing is.
    bool Load(std::u16string_view path);
    void Close() { sections_.clear(); }

    /// Names are found in any case. Empty for what is not there.
    std::u16string GetValue(std::u16string_view section, std::u16string_view key) const;

  private:
    void parse(std::u16string_view text);

    /// By names in lower case.
    std::map<std::u16string, std::map<std::u16string, std::u16string>> sections_;
};

}  // namespace tovan::launcher
