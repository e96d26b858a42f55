/*
 * Reads the small text file beside a program and turns its four numbers, parted by dots, into a
 * FileVersion, or gives nothing if the count or the range of the numbers is wrong.
 */
#include "platform/system/file_version.h"

#include <limits>

#include "platform/base/text.h"
#include "platform/system/files.h"

namespace tovan {

std::optional<FileVersion> GetFileVersionInfo(std::u16string_view path) {
    // Four times 65535 with three dots take 23 bytes, which leaves room for a line end.
    constexpr std::uint64_t kLongest = 64;
    const auto content = readFile(std::u16string(path).append(u".version"), kLongest);
    if (!content) return std::nullopt;
    const std::u16string text =
        fromUtf8({reinterpret_cast<const char*>(content->data()), content->size()});

    FileVersion version;
    WORD* const parts[] = {&version.major, &version.minor, &version.build, &version.revision};
    const auto numbers = split(trim(text), u".");
    if (numbers.size() != std::size(parts)) return std::nullopt;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const auto number = parseNumber(numbers[i]);
        // Checked before the cast, which would turn 65536 into 0.
        if (!number || *number < 0 || *number > std::numeric_limits<WORD>::max())
            return std::nullopt;
        *parts[i] = static_cast<WORD>(*number);
    }
    return version;
}

}  // namespace tovan
