/*
 * Fills a record about one audio file or playlist from what the disk tells. ReadInfo() takes the
 * kind from the extension, then the stamp, then the tags, with cruder sources where the tag
 * library has no answer. It ends in setFrames(), which derives the seconds when only a length kept
 * from before is known. Tags lie in a shared block that equal neighbours can hold together.
 */
#include "launcher/finder/music/music_info.h"

#include <array>

#include "outside/tags/tags.h"
#include "platform/base/code_page.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/formats/playlist.h"
#include "platform/system/files.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

DWORD kindOf(std::u16string_view path) {
    static constexpr std::pair<std::u16string_view, CMusicInfo::Flag> kKinds[] = {
        {u"mp3", CMusicInfo::kMp3},
        {u"wav", CMusicInfo::kWave},
        {u"wma", CMusicInfo::kWma},
        {u"m4a", CMusicInfo::kM4a}};
    for (const auto& [extension, flag] : kKinds) {
        if (hasExtension(path, extension)) return flag;
    }
    return isPlaylist(path) ? DWORD{CMusicInfo::kPlaylist} : 0;
}

std::string readBytes(File& file, std::size_t count) {
    std::string bytes(count, '\0');
    bytes.resize(file.read(std::as_writable_bytes(std::span(bytes))).value_or(0));
    return bytes;
}

FileTags readId3v1(File& file) {
    constexpr int kSize = 128;
    constexpr std::size_t kMarkSize = 3;
    constexpr std::size_t kFieldSize = 30;
    if (!file.seek(-kSize, File::From::end)) return {};
    const std::string tag = readBytes(file, kSize);
    const std::string mark = tag.substr(0, kMarkSize);
    if (tag.size() != kSize || (mark != "TAG" && mark != "ID3" && mark != "MP3")) return {};
    const auto field = [&](std::size_t index) {
        // Fields 0, 1 and 2 begin at bytes 3, 33 and 63; c_str() ends each at its first zero byte.
        const std::string bytes = tag.substr(kMarkSize + index * kFieldSize, kFieldSize);
        return std::u16string(trim(fromAnsi(bytes.c_str())));
    };
    return {.title = field(0),
            .artist = field(1),
            .album = field(2),
            .genreNumber = static_cast<unsigned char>(tag.back())};
}

/// Programs write 0 when they have no genre, although it stands for one.
std::int16_t knownGenre(std::optional<int> number) {
    constexpr int kLastGenre = 127;
    // An empty optional is not greater than 0 and so gives -1. So does 255, while 17 stays 17.
    return static_cast<std::int16_t>(number > 0 && number <= kLastGenre ? *number : -1);
}

}  // namespace

// Everything but `frames` starts afresh, even when the file turns out to be gone. `source` may
// view this record's own path, since it is copied before the assignment.
bool CMusicInfo::ReadInfo(std::u16string_view source) {
    *this = {.path = std::u16string(source), .frames = frames, .flags = kindOf(source)};
    // Taken before the tags are read, so that a write during the reading shows as a different
    // stamp later.
    const auto now = stampOf(path);
    if (!now) return false;
    stamp = *now;

    std::optional<FileTags> tags = isPlaylist() ? std::nullopt : readFileTags(path);
    if (!tags) {
        File file(path, Access::read, Share::readWrite, Disposition::openExisting);
        if (!file) return false;
        tags = flags & kMp3 ? readId3v1(file) : FileTags{};
        if (!(flags & kMp3) && readBytes(file, 4) == "RIFF") flags |= kWave;
    }

    titled = !tags->title.empty();
    title = titled ? std::move(tags->title) : shownName(withExtension(path, u""));
    albumTags = std::make_shared<AlbumTags>(
        AlbumTags{std::move(tags->artist), std::move(tags->album), std::move(tags->genre)});
    genreNumber = knownGenre(tags->genreNumber);
    if (tags->milliseconds > 0) {
        seconds = tags->milliseconds / 1000;
        // 2500 ms become 2 seconds and 187 frames. The product needs 64 bits: from about eight
        // hours on it no longer fits into 32.
        frames = static_cast<LONG>(std::int64_t{tags->milliseconds} * kCdFramesPerSecond / 1000);
    }
    setFrames(frames);
    return true;
}

const AlbumTags& CMusicInfo::tags() const {
    // A record without a tag block refers to this empty one, so callers need no check for null.
    static const AlbumTags kNone;
    return albumTags ? *albumTags : kNone;
}

void CMusicInfo::shareTagsWith(const CMusicInfo& neighbour) {
    if (tags() == neighbour.tags()) albumTags = neighbour.albumTags;
}

void CMusicInfo::setFrames(LONG length) {
    frames = length;
    if (frames >= 0 && seconds < 0) seconds = frames / kCdFramesPerSecond;
}

}  // namespace tovan::launcher
