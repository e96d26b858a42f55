#pragma once

#include <vector>

#include "platform/system/disk_places.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {

/// USB disks for the system's tables, as long as it lives: no test may mount anything. Their files
/// are up to the test.
class PluggedDisks {
  public:
    struct Mount {
        std::string disk;
        std::string folder;
        /// The folder of the disk that is shown there.
        std::string shown = "/";
    };

    explicit PluggedDisks(const std::vector<Mount>& mounts = {})
        : before_(DiskTables::exchange(
              {tables_.host(), tables_.host() / "ids", tables_.host() / "mounts"})) {
        plugIn(mounts);
    }
    PluggedDisks(const PluggedDisks&) = delete;
    ~PluggedDisks() { DiskTables::exchange(before_); }

    /// All others are unplugged.
    void plugIn(const std::vector<Mount>& mounts) const {
        namespace fs = std::filesystem;
        std::string table;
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
    const TemporaryFolder tables_;
    const DiskTables before_;
};

}  // namespace tovan
