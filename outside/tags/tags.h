#pragma once

#include <optional>
#include <string>
#include <string_view>

/// What audio files say of themselves in ID3v1, ID3v2, RIFF INFO, ASF and MP4 tags, read without
/// decoding any sound. From any thread.
namespace tovan {

struct FileTags {
    std::u16string title;
    std::u16string artist;
    std::u16string album;
    /// ID3v1 has only a number for it.
    std::u16string genre;
    std::optional<int> genreNumber;
    /// 0 when the file doesn't tell, or only of a part.
    int milliseconds = 0;
};

/// Nothing for a file that is damaged or of an unknown kind.
std::optional<FileTags> readFileTags(std::u16string_view path);

}  // namespace tovan
