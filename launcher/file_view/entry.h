#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/time.h"

/// The parts of the file view; view_manager.h puts them together.
namespace tovan::launcher::file_view {

inline constexpr std::u16string_view kRoot = u"\\";

/// A row of the list, as it was when its folder was read.
struct Entry {
    enum class Kind { folder, file, bootImage };

    Kind kind = Kind::file;
    std::u16string name;
    std::u16string mediaPath;
    /// Empty for what has no file on the computer.
    std::u16string sourcePath;
    std::uint64_t size = 0;
    FILETIME lastWrite = 0;
    /// An earlier session has recorded it.
    bool onDisc = false;
    /// There is no such file on the computer any more, as far as is known.
    bool isMissing = false;

    bool isFolder() const { return kind == Kind::folder; }
    bool isBootImage() const { return kind == Kind::bootImage; }
    /// Without which nothing opens the file; empty where the name has no other part.
    std::u16string ending() const;
};

/// Nothing when there is no such file.
std::optional<Entry> bootImageEntry(std::u16string_view path);

enum class Column { name, size, type, path, modified };

std::u16string GetTypeText(const Entry& entry);
std::u16string cellText(const Entry& entry, Column column);

/// Where an entry stands in ascending order; folders come first.
struct SortKey {
    bool isFile = false;
    std::uint64_t number = 0;
    std::string text;

    friend auto operator<=>(const SortKey&, const SortKey&) = default;
};
std::vector<SortKey> sortKeys(std::span<const Entry> entries, Column column);

/// Without blanks in front, and without blanks and dots behind.
std::u16string trimmedName(std::u16string_view typed);

}  // namespace tovan::launcher::file_view
