#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/time.h"

/// What a file has beside its content. Paths are those of files.h; what fails says why in
/// GetLastError().
namespace tovan {

/// A time that is left out stays. The host lets nobody change when a file was made.
[[nodiscard]] bool SetFileTime(std::u16string_view path, std::optional<FILETIME> lastAccess,
                               std::optional<FILETIME> lastWrite);
bool SetCurrentDirectory(std::u16string_view path);
/// Tells the disk that holds a path from the others.
std::optional<std::uint64_t> volumeSerialNumber(std::u16string_view path);

[[nodiscard]] bool CreateSymbolicLink(std::u16string_view link, std::u16string_view target);
/// A new link with the very same text, be that relative.
[[nodiscard]] bool copyLink(std::u16string_view link, std::u16string_view copy);
/// Where a path ends when all links are followed; nothing when that is nowhere.
std::optional<std::u16string> finalPath(std::u16string_view path);
/// Whether a path, which need not exist, is `top` under any of its names, or leads through it.
bool liesWithin(std::u16string_view path, std::u16string_view top);

// Named streams are extended attributes, so they hold a few kilobytes on most file systems.
bool keepsStreams(std::u16string_view path);
/// Empty when the file has no such stream.
std::optional<std::vector<std::byte>> readStream(std::u16string_view path, std::string_view name);
/// No content removes it.
[[nodiscard]] bool writeStream(std::u16string_view path, std::string_view name,
                               std::span<const std::byte> content);

}  // namespace tovan
