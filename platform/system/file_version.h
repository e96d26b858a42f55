#pragma once

#include <compare>
#include <optional>
#include <string_view>

#include "platform/base/types.h"

namespace tovan {

struct FileVersion {
    WORD major = 0;
    WORD minor = 0;
    WORD build = 0;
    WORD revision = 0;

    friend constexpr auto operator<=>(const FileVersion&, const FileVersion&) = default;
};

/// The version of a program or a library, which stands as "7.1.2.500" in a text file beside it:
/// that of "qv.dll" in "qv.dll.version". Nothing without such a file.
std::optional<FileVersion> GetFileVersionInfo(std::u16string_view path);

}  // namespace tovan
