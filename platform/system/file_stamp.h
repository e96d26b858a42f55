#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/base/time.h"

namespace tovan {

/// What tells that a file is still the one that somebody has looked at.
struct FileStamp {
    std::uint64_t bytes = 0;
    FILETIME lastWrite = 0;

    friend bool operator==(const FileStamp&, const FileStamp&) = default;
};

/// By how much a disk may have moved all times of its files since they were noted: FAT keeps local
/// time, which summer time moves.
inline constexpr std::chrono::seconds kTimeMoves[] = {
    std::chrono::seconds(0), std::chrono::hours(1), -std::chrono::hours(1)};

/// Whether a copy of the file with the stamp `original` can have this one: disks and programs keep
/// times as exactly as they can, FAT in steps of two seconds, and moved by kTimeMoves.
bool isStampOfCopy(const FileStamp& copy, const FileStamp& original);

/// Nothing where there is no file; GetLastError() says why. Far quicker than opening it.
std::optional<FileStamp> stampOf(std::u16string_view path);

}  // namespace tovan
