#pragma once

#include <cstdlib>

#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan {

/// Stands in for the desktop's program that opens files and web addresses, and only notes them.
class DesktopOpener {
  public:
    DesktopOpener() : path_(std::getenv("PATH")) {
        folder_.write("xdg-open", "#!/bin/sh\necho \"$@\" >> \"$(dirname \"$0\")/opened\"\n");
        std::filesystem::permissions(folder_.host() / "xdg-open", std::filesystem::perms(0755));
        folder_.write("opened", "");
        setenv("PATH", (folder_.host().native() + ":" + path_).c_str(), 1);
    }
    ~DesktopOpener() { setenv("PATH", path_.c_str(), 1); }

    /// From now on the desktop has no such program.
    void remove() { setenv("PATH", (folder_.host() / "nothing").c_str(), 1); }
    /// From now on it finds no program, but says so only after giveUp().
    void searchInVain() {
        folder_.write(
            "xdg-open",
            "#!/bin/sh\nwhile [ -e \"$(dirname \"$0\")/opened\" ]; do sleep 0.05; done\nexit 3\n");
    }
    void giveUp() { std::filesystem::remove(folder_.host() / "opened"); }
    /// A line for each.
    std::string opened() const { return folder_.read("opened"); }
    /// Waits for it.
    bool opens(std::string_view part) const {
        return waitUntil([&] { return opened().find(part) != std::string::npos; });
    }

  private:
    TemporaryFolder folder_;
    const std::string path_;
};

}  // namespace tovan
