#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace tovan::launcher {

/// What the program was started with: files, and switches with their values, as in
/// `"C:\My Disc\a.zembo" /Launch Home`. Names of switches count with their case.
class CCmdParser {
  public:
    using Values = std::vector<std::u16string>;

    /// Takes the line without the program itself.
    void Parse(std::u16string_view commandLine);

    bool HasSwitch(std::u16string_view name) const;
    /// "FileList" has all files, folders and discs of the line, up to the first whose disk sleeps.
    /// A switch that was not given has no values.
    const Values& FindSwitch(std::u16string_view name) const;

  private:
    std::map<std::u16string, Values, std::less<>> switches_;
};

}  // namespace tovan::launcher
