#pragma once

#include <algorithm>
#include <bit>
#include <optional>
#include <string_view>

#include "platform/system/file_version.h"

/// Facts about the machine and what is installed on it.
namespace tovan::launcher {

// The platform layer behaves as the NT family does, on every host.
constexpr bool IsWindowsNT() {
    return true;
}
constexpr bool IsWin2000OrLater() {
    return true;
}
constexpr bool IsWinXPOrLater() {
    return true;
}

bool IsInternetConnected();

/// The first drive of a mask in which bit 0 stands for "A:"; '[' when it has none.
constexpr char16_t DriveLetterFromMask(DWORD mask) {
    constexpr int kLetters = 26;
    return static_cast<char16_t>(u'A' + std::min(std::countr_zero(mask), kLetters));
}

/// Nothing for a file without a version.
std::optional<FileVersion> GetFileVersion(std::u16string_view path);

}  // namespace tovan::launcher
