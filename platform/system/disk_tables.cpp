/*
 * Reads the kernel's mount table and holds the set of paths where such tables are found. The set
 * is replaced as a whole through an atomic shared pointer, so a reader gets either the old one or
 * the new one. currentMounts() asks for it at each call and follows a change at once.
 */
#include "platform/system/disk_tables.h"

#include <sys/sysmacros.h>

#include <atomic>
#include <fstream>
#include <memory>
#include <sstream>

namespace tovan {
namespace {

/// As the kernel's tables have it: "\\040" for a space.
std::string unescaped(std::string_view name) {
    constexpr std::size_t kDigits = 3;
    std::string plain;
    for (std::size_t at = 0; at < name.size(); ++at) {
        // A backslash with fewer than three characters behind it is copied as it stands. Octal 040
        // is 32, the space.
        if (name[at] == '\\' && at + kDigits < name.size()) {
            plain += static_cast<char>(std::stoi(std::string(name.substr(at + 1, kDigits)), {}, 8));
            at += kDigits;
        } else {
            plain += name[at];
        }
    }
    return plain;
}

std::atomic<std::shared_ptr<const DiskTables>>& tablesInUse() {
    static std::atomic tables(std::make_shared<const DiskTables>());
    return tables;
}

}  // namespace

DiskTables DiskTables::current() {
    return *tablesInUse().load();
}

DiskTables DiskTables::exchange(DiskTables next) {
    return *tablesInUse().exchange(std::make_shared<const DiskTables>(std::move(next)));
}

std::vector<MountedFileSystem> currentMounts() {
    std::vector<MountedFileSystem> all;
    std::ifstream table(DiskTables::current().mounts);
    for (std::string line; std::getline(table, line);) {
        std::istringstream fields(line);
        std::string number, parent, shown, folder, field, type, source;
        unsigned major = 0, minor = 0;
        char colon = 0;
        // A line may read "40 25 8:17 / /media/x rw shared:9 - ext4 /dev/sdb1 rw". The number of
        // fields before the "-" varies, so the loop skips to that mark, and type and source follow
        // it.
        fields >> number >> parent >> major >> colon >> minor >> shown >> folder;
        while (fields >> field && field != "-") {
        }
        if (!(fields >> type >> source)) continue;
        all.push_back({makedev(major, minor), unescaped(shown), unescaped(folder), std::move(type),
                       unescaped(source)});
    }
    return all;
}

}  // namespace tovan
