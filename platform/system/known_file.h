#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/system/disk_places.h"

namespace tovan {

/// By what a disk knows a file or a folder, whatever its name is and wherever the disk is mounted.
/// FAT gives it another number once nobody has used it for a while.
struct FileIdentity {
    std::uint64_t number = 0;
    /// In nanoseconds.
    std::uint64_t born = 0;

    explicit operator bool() const { return number != 0; }
    friend bool operator==(const FileIdentity&, const FileIdentity&) = default;
};

/// Asks its disk. Empty when there is nothing of that kind (S_IFREG, S_IFDIR), when the disk does
/// not tell, and for a file with several names: any of them may be its backup.
FileIdentity identityOf(const std::string& hostPath, mode_t kind);

/// A file that somebody has chosen, which is more than the path at which they have found it: its
/// disk may be mounted elsewhere by now, and its folder have another name.
struct KnownFile {
    /// What is at the path, or would be. Asks its disk.
    static KnownFile at(std::u16string_view path);

    /// Where its disk is mounted now, for which no disk is asked; its path when that is nowhere.
    std::u16string onItsDisk() const;
    /// Whether another disk, or nothing, is in its place.
    bool isDiskAway() const;
    /// The same, and if nothing is there, in its renamed folder, or at the path `found` if the very
    /// file is there. Asks the disks.
    std::u16string today(std::u16string_view found = {}) const;
    bool isSameAs(const KnownFile& other) const;

    /// For the settings: "C:\media\ann\STICK\mix.zembo<0FA1-22D0/mix.zembo/<1234:5678".
    std::u16string text() const;
    /// A path alone is one as well.
    static KnownFile fromText(std::u16string_view text);

    friend bool operator==(const KnownFile&, const KnownFile&) = default;

    /// Without links.
    std::u16string path;
    /// If that disk can be unplugged.
    DiskPlace place{};
    FileIdentity itself{};
};

}  // namespace tovan
