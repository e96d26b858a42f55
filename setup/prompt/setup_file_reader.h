#pragma once

#include <map>
#include <string>
#include <string_view>

namespace tovan::tennow {

/// A setup file such as "SETUP.DCF": INI text with CR LF line ends, stored scrambled. Unlike in a
/// product configuration, case matters, only whole lines are comments, and an empty line ends
/// nothing.
class SetupFileReader {
  public:
    static constexpr std::size_t kLargestSize = 1 << 20;

    bool Open(std::u16string_view path);
    /// Empty for what is not there.
    std::u16string GetValue(std::u16string_view section, std::u16string_view key) const;

  private:
    void parse(std::u16string_view text);

    /// By section and key.
    std::map<std::pair<std::u16string, std::u16string>, std::u16string> values_;
};

}  // namespace tovan::tennow
