#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/system/file_stamp.h"

namespace tovan::launcher {

inline constexpr int kCdFramesPerSecond = 75;

/// What the songs of an album have in common.
struct AlbumTags {
    std::u16string artist;
    std::u16string album;
    std::u16string genre;

    friend bool operator==(const AlbumTags&, const AlbumTags&) = default;
};

/// What the finder knows of one audio file, playlist or track of a CD. Unknown numbers are -1.
struct CMusicInfo {
    enum Flag : DWORD {
        kWave = 0x1,
        kMp3 = 0x2,
        kWma = 0x4,
        kM4a = 0x8,
        kPlaylist = 0x10000,
        /// The playlist's file is no longer the one that its items were read from.
        kChanged = 0x80000000,
    };

    /// False when the file cannot be opened. `frames` stays unless the file tells its length. Where
    /// the tag library cannot read a file, an ID3v1 tag, a RIFF header and the file's name tell
    /// what they can.
    bool ReadInfo(std::u16string_view source);
    /// The seconds follow, unless the file has told them.
    void setFrames(LONG length);
    /// Saves their memory where they are the same.
    void shareTagsWith(const CMusicInfo& neighbour);
    void SetPlaylistChanged(bool changed) {
        flags = changed ? flags | kChanged : flags & ~kChanged;
    }

    bool isPlaylist() const { return flags & kPlaylist; }
    /// False for a song that its playlist names, but that was not there.
    bool exists() const { return stamp != FileStamp(); }
    bool hasFullTags() const { return titled && !tags().album.empty() && !tags().artist.empty(); }
    const AlbumTags& tags() const;
    std::int64_t kilobytes() const { return isPlaylist() ? 0 : std::int64_t(stamp.bytes / 1024); }

    std::u16string path;
    /// The file's name, unless it is `titled`.
    std::u16string title;
    std::shared_ptr<const AlbumTags> albumTags;
    FileStamp stamp;
    /// In CD frames.
    LONG frames = -1;
    LONG seconds = -1;
    DWORD flags = 0;
    /// Of ID3v1.
    std::int16_t genreNumber = -1;
    bool titled = false;
};

/// Never changed once it is shared, so that workers, groups and rows may all hold it.
using MusicPtr = std::shared_ptr<const CMusicInfo>;

}  // namespace tovan::launcher
