#pragma once

#include <string>

/// MP3 files of silence (MPEG-1 layer III, 128 kbit/s), made quickly enough for thousands.
namespace tovan::launcher {

struct SongTags {
    std::string title;
    std::string artist;
    std::string album;
    std::string genre;
};

inline std::string mp3Frames(double seconds) {
    constexpr std::size_t kFrameBytes = 417;
    constexpr double kFramesPerSecond = 16000.0 / kFrameBytes;
    std::string frame = "\xFF\xFB\x90";
    frame.resize(kFrameBytes);
    std::string frames;
    for (int i = 0; i < seconds * kFramesPerSecond; ++i) frames += frame;
    return frames;
}

enum class Id3Encoding : char { latin1 = 0, utf8 = 3 };

/// ID3v2.4, which stands before the sound. The encoding is only what it says.
inline std::string id3v2(const SongTags& tags, Id3Encoding encoding = Id3Encoding::utf8) {
    const auto sizeOf = [](const std::string& bytes) {
        return std::string{0, 0, char(bytes.size() >> 7), char(bytes.size() & 0x7F)};
    };
    std::string frames;
    for (const auto& [id, text] : {std::pair{"TIT2", tags.title},
                                   {"TPE1", tags.artist},
                                   {"TALB", tags.album},
                                   {"TCON", tags.genre}}) {
        const std::string content = static_cast<char>(encoding) + text;
        if (!text.empty()) frames += id + sizeOf(content) + std::string(2, '\0') + content;
    }
    return std::string("ID3\4\0\0", 6) + sizeOf(frames) + frames;
}

/// ID3v1, which stands behind it; in Latin-1.
inline std::string id3v1(const SongTags& tags, int genre) {
    std::string tag = "TAG";
    for (std::string text : {tags.title, tags.artist, tags.album}) {
        text.resize(30, ' ');
        tag += text;
    }
    tag.resize(127);
    return tag + char(genre);
}

}  // namespace tovan::launcher
