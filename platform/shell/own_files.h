#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan {

/// In the user's documents.
inline constexpr std::u16string_view kSessionLogName = u"Mavelin33.log";
// In the folder for data of programs
inline constexpr std::u16string_view kLastBackupName = u"VnDataLastRun.dat";
inline constexpr std::u16string_view kBegunBackupName = u"VnDataBegunRun.dat";

/// What the suite keeps for itself: settings, schedules, logs and what it has found. It may write
/// there at any moment, so who copies or records folders passes over it. Whoever puts such a file
/// anywhere else adds it here.
///
/// Projects that were never saved stand among it and belong to the user.
class OwnFiles {
  public:
    OwnFiles();
    /// For a path of the host.
    bool has(std::string_view path) const;
    /// Whether it is passed over in a folder that somebody has asked for. Who asks for the suite's
    /// own means it.
    bool isLeftOut(std::string_view path, std::string_view asked) const {
        return has(path) && !has(asked);
    }

  private:
    std::vector<std::string> places_;
    /// That of the launcher.
    std::string withProjects_;
};

}  // namespace tovan
