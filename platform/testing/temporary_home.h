#pragma once

#include <cstdlib>
#include <filesystem>
#include <optional>

#include "platform/testing/plugged_disks.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {

/// A home of its own for every run, without any disk or disc unit: no test sees the user's settings
/// and music, or those of another test.
class TemporaryHome {
  public:
    TemporaryHome() {
        std::string pattern = std::filesystem::temp_directory_path() / "suite-test-XXXXXX";
        folder_ = mkdtemp(pattern.data());
        setenv("HOME", folder_.c_str(), 1);
        for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME",
                                 "XDG_RUNTIME_DIR", "SUITE_MACHINE_FOLDER", "TMPDIR"}) {
            const auto folder = folder_ / name;
            std::filesystem::create_directory(folder);
            std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
            setenv(name, folder.c_str(), 1);
        }
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        // What tests change beside other threads is there from the start: a new variable may move
        // the environment, and whoever reads it meanwhile crashes.
        setenv("LIBMOUNT_FSTAB", (folder_ / "fstab").c_str(), 1);
        setenv("TZ", ":/etc/localtime", 0);
        disks_.emplace();
    }
    ~TemporaryHome() {
        disks_.reset();
        removeTree(folder_);
    }

  private:
    std::filesystem::path folder_;
    /// They lie there.
    std::optional<PluggedDisks> disks_;
};

}  // namespace tovan
