#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/geometry.h"

namespace tovan::launcher {

/// Another program that the launcher offers to start.
struct ExternalAppRecord {
    std::u16string name;
    /// Or a document, unless `createProcess`.
    std::u16string program;
    std::u16string iconSource;
    /// Parted by "|", with or without "*." or ".".
    std::u16string projectFileExts;
    std::u16string parameters;
    std::u16string workingDirectory;
    /// The group of the applications pane.
    int launchArea = 0;
    /// In ImageList::system().
    int iconIndex = 0;
    SIZE iconSize;
    bool createProcess = false;
    bool restoreAtClose = true;
    bool minimizeAtLaunch = true;
};

/// The programs that setup has entered under the key "Applications" and that can really be started,
/// by launch area and name.
class ExternalApps {
  public:
    ExternalApps() { Load(); }

    int GetCount() const { return static_cast<int>(apps_.size()); }
    ExternalAppRecord GetApp(int index) const { return apps_.at(index); }
    const std::vector<ExternalAppRecord>& all() const { return apps_; }

  private:
    void Load();

    std::vector<ExternalAppRecord> apps_;
};

/// What the key "App Paths" says of a program's name; empty texts for an unknown one.
struct AppPath {
    std::u16string program;
    std::u16string folder;
};
AppPath findAppPath(std::u16string_view name);

}  // namespace tovan::launcher
