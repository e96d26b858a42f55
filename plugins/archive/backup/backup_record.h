#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/time.h"
#include "plugins/archive/categories.h"

namespace tovan::ferrow {

/// What a backup takes and where it puts it. Schedules and "VnDataLastRun.dat" hold it in 560
/// bytes, little-endian: 1, the types, two SYSTEMTIMEs, and two narrow paths of 260 bytes.
struct BackupRecord {
    static constexpr std::size_t kSize = 560;

    /// Nothing for bytes of another number, or with a filter whose date does not exist.
    static std::optional<BackupRecord> fromBytes(std::span<const std::byte> bytes);
    /// Throws for a path that does not fit.
    std::vector<std::byte> toBytes() const;
    /// Whether a path would come back as it is. One that is cut short names another folder.
    static bool holds(std::u16string_view path);

    /// Whether both take the same from the same place to the same place, whatever their dates.
    bool isLike(const BackupRecord& other) const;

    /// Nothing can have changed since its date.
    bool hasFutureDate() const;

    FileTypes types = kAllFiles;
    /// Both in local time; the second counts only with kChangedSince.
    SYSTEMTIME savedAt;
    SYSTEMTIME changedSince;
    std::u16string source;
    std::u16string destination;
};

/// The selection of the last backup that was started by hand; nothing when none can be read.
std::optional<BackupRecord> readLastRun();
void writeLastRun(const BackupRecord& record);
/// The backup that was begun last, so that it can be made again after a crash.
std::optional<BackupRecord> readBegunRun();
void writeBegunRun(const BackupRecord& record);

}  // namespace tovan::ferrow
