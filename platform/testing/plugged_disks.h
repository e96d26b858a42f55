#pragma once

#include <fstream>
#include <sstream>
#include <vector>

#include "platform/system/disk_tables.h"
#include "platform/system/mounts.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {

/// The disks and disc units of the test, as long as it lives, in the place of those that this
/// machine's user has plugged in. These are USB disks for the system's tables, since no test may
/// mount anything. Their files are up to the test.
class PluggedDisks {
  public:
    struct Mount {
        std::string disk;
        std::string folder;
        /// The folder of the disk that is shown there.
        std::string shown = "/";
    };

    explicit PluggedDisks(const std::vector<Mount>& mounts = {}) {
        plugIn(mounts);
        before_ = DiskTables::exchange({.sysfs = tables_.host(),
                                        .ids = tables_.host() / "ids",
                                        .mounts = tables_.host() / "mounts",
                                        .discUnits = tables_.host() / "sr"});
    }
    PluggedDisks(const PluggedDisks&) = delete;
    ~PluggedDisks() { DiskTables::exchange(before_); }

    /// All others are unplugged.
    void plugIn(const std::vector<Mount>& mounts) const {
        namespace fs = std::filesystem;
        std::string table = mountsOfSystem();
        for (const auto& [disk, folder, shown] : mounts) {
            const fs::path device = tables_.host() / "devices/usb1/block" / ("sd-" + disk);
            const fs::path id = tables_.host() / "ids" / disk;
            // By the names of the disks, so that each keeps its number.
            const std::string number = "8:" + std::to_string(static_cast<int>(disk.front()));
            const fs::path known = tables_.host() / "dev/block" / number;
            for (const fs::path& folderOf : {device, id.parent_path(), known.parent_path()})
                fs::create_directories(folderOf);
            for (const fs::path& link : {id, known}) {
                fs::remove(link);
                fs::create_symlink(device, link);
            }
            table += "40 22 " + number + ' ' + shown + ' ' + folder + " rw shared:1 - vfat x rw\n";
        }
        tables_.write("mounts", table);
    }

  private:
    /// What is there on any machine, such as /dev/shm.
    static std::string mountsOfSystem() {
        constexpr int kFolder = 5;
        std::ifstream all("/proc/self/mountinfo");
        std::string kept;
        for (std::string line; std::getline(all, line);) {
            std::istringstream fields(line);
            std::string field;
            for (int number = 1; number <= kFolder; ++number) fields >> field;
            if (!isPlaceOfDisks(field)) kept += line + '\n';
        }
        return kept;
    }

    const TemporaryFolder tables_;
    DiskTables before_;
};

}  // namespace tovan
