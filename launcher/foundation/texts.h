#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/base/time.h"

/// Texts, numbers, sizes and times as people read them.
namespace tovan::launcher {

/// A text of the language library; empty when it has none.
std::u16string LoadResString(int id);

/// "3:05", or "1:00:05" from one hour on.
std::u16string FormatDuration(int seconds);
/// "-1234.5" as the user writes it, with that many decimals: "(1,234.50)". Empty for what is no
/// number.
std::u16string FormatNumber(std::u16string_view digits, int decimals);
/// With its thousands in groups.
std::u16string FormatNumberForLocale(std::uint32_t number);
/// "1,023 KB", "1.0 GB". From gigabytes on there is one decimal at least.
std::u16string FormatByteSize(std::int64_t kilobytes, int decimals = 0);
/// Of a file, a folder or a disk; only of nothing it is "0 KB".
std::u16string formatBytes(std::uint64_t bytes);
/// Date and time by the local clock; empty for 0.
std::u16string formatFileTime(FILETIME utc);

/// A menu's text where it is no menu: without the mark of its key, and without what stands in
/// parentheses behind it.
std::u16string StripMenuAccelerator(std::u16string_view text);

}  // namespace tovan::launcher
