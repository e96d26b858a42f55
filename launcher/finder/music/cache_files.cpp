/*
 * Saves the music cache as three files and restores it from them through a MusicReader. Writing
 * gathers records in memory and puts a file in place only when no step before has failed; reading
 * loads a whole file and stops taking records from it once its structure is broken. The files of
 * songs and of tags are parallel: both are written from the same list in the same order and read
 * in step, one record from each. A checksum shows whether a pair belongs together, and a song that
 * fails it is handed back as unread.
 */
#include "launcher/finder/music/cache_files.h"

#include <cstring>
#include <ranges>
#include <utility>

#include "launcher/finder/music/music_reader.h"
#include "platform/base/byte_reader.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/files.h"

namespace tovan::launcher {
namespace {

struct Header {
    std::u16string_view magic;
    /// Nobody checks it.
    std::uint32_t version;
};
constexpr Header kFilesHeader{u"SNFD", 0x6000};
constexpr Header kPlaylistsHeader{u"PLAY", 0x7000};
constexpr Header kTagsHeader{u"TAGS", 1};
constexpr std::u16string_view kRecordMark = u"MIFO";

/// The files take the first half of the progress, the playlists the second.
constexpr int kHalf = 50;

std::u16string tagsPath(const CachePaths& paths) {
    return withExtension(paths.files, u"tags");
}

/// FNV-1a. It ties tags to their path, and tells damage that would else show as a wrong title.
std::uint64_t checksum(std::u16string_view path, std::span<const std::byte> tags) {
    std::uint64_t sum = 0xCBF29CE484222325;
    for (const auto bytes : {std::as_bytes(std::span(path)), tags}) {
        // Unsigned overflow is part of the sum: each product keeps its low 64 bits.
        for (const std::byte byte : bytes) sum = (sum ^ std::uint64_t(byte)) * 0x100000001B3;
    }
    return sum;
}

// Writing

class Output {
  public:
    Output(std::u16string_view path, const Header& header) : target_(path) {
        if (!target_) error_ = GetLastError();
        mark(header.magic);
        number(header.version);
    }

    void mark(std::u16string_view units) { append(std::as_bytes(std::span(units))); }
    void text(std::u16string_view units) {
        // A zero inside the text would end it for the reader too, so only what stands before it is
        // written.
        mark(units.substr(0, units.find(u'\0')));
        number(u'\0');
    }
    // The argument's type sets the width in the file, so a member that changes its type changes
    // the format; the reader has to name the same widths.
    void number(std::integral auto value) { append(std::as_bytes(std::span(&value, 1))); }

    /// All since beginRecord().
    std::span<const std::byte> record() const { return std::span(waiting_).subspan(record_); }
    void beginRecord() {
        constexpr std::size_t kChunk = 64 << 10;
        // The buffer is emptied between records only. In the midst of one, record() would lose
        // bytes that the checksum has to cover.
        if (waiting_.size() > kChunk) flush();
        record_ = waiting_.size();
    }
    DWORD commit() {
        flush();
        if (!error_ && !target_.commit()) error_ = GetLastError();
        return error_;
    }

  private:
    void append(std::span<const std::byte> bytes) {
        waiting_.insert(waiting_.end(), bytes.begin(), bytes.end());
    }
    void flush() {
        // After the first error nothing more is written, but the buffer is still emptied and the
        // first code is kept for commit().
        if (!error_ && !target_.file().write(waiting_)) error_ = GetLastError();
        waiting_.clear();
    }

    ReplacementFile target_;
    std::vector<std::byte> waiting_;
    std::size_t record_ = 0;
    DWORD error_ = ERROR_SUCCESS;
};

void WriteRecord(Output& out, const CMusicInfo& file) {
    out.mark(kRecordMark);
    out.text(file.path);
    out.number(file.frames);
}

void writeTags(Output& out, const CMusicInfo& file) {
    out.number(file.stamp.bytes);
    out.number(file.stamp.lastWrite);
    out.number(file.seconds);
    // The mark of a change is not saved, so no file gets it back from here.
    out.number(file.flags & ~CMusicInfo::kChanged);
    out.number(file.genreNumber);
    out.number(std::uint16_t{file.titled});
    const auto& [artist, album, genre] = file.tags();
    for (const auto* text : {&file.title, &artist, &album, &genre}) out.text(*text);
    // The sum is worked out before it is appended, so the record ends with the genre here, as it
    // does when withTags() checks it.
    out.number(checksum(file.path, out.record()));
}

void writePlaylist(Output& out, const Playlist& playlist) {
    out.text(playlist.file->path);
    out.text(playlist.file->title);
    out.number(playlist.file->stamp.lastWrite);
    out.number(static_cast<std::uint32_t>(playlist.items.size()));
    for (const MusicPtr& item : playlist.items) out.text(item->path);
}

template <class Records, class Write>
DWORD writeAll(std::u16string_view path, const Header& header, const Records& records,
               Write write) {
    Output out(path, header);
    for (const auto& record : records) {
        out.beginRecord();
        write(out, record);
    }
    return out.commit();
}

// Reading

/// False from where something is missing or wrong.
class Input {
  public:
    Input(std::u16string_view path, const Header& header)
        : bytes_(readFile(path).value_or(std::vector<std::byte>())), reader_(bytes_) {
        expect(header.magic);
        number<std::uint32_t>();
    }

    explicit operator bool() const { return static_cast<bool>(reader_); }
    bool hasMore() const { return reader_ && position_ < bytes_.size(); }
    // To be called only after hasMore() was true, since an empty file would mean a division by
    // zero. With 300 of 1200 bytes read, a whole of 50 gives 12.
    int progress(int whole) const { return static_cast<int>(position_ * whole / bytes_.size()); }
    std::size_t position() const { return position_; }
    std::span<const std::byte> since(std::size_t start) const {
        return std::span(bytes_).subspan(start, position_ - start);
    }

    template <class Number>
    Number number() {
        const auto value = reader_.read<Number>();
        if (reader_) position_ += sizeof value;
        return value;
    }
    void expect(std::u16string_view mark) {
        for (const char16_t unit : mark) {
            if (number<char16_t>() != unit) reader_.fail();
        }
    }
    std::u16string text() {
        const std::size_t start = position_;
        while (number<char16_t>() != u'\0') {
        }
        if (!reader_) return {};
        // The zero was read as well: "ab" moves the position by 6 bytes, and 6 / 2 - 1 leaves 2
        // units.
        std::u16string units((position_ - start) / sizeof(char16_t) - 1, u'\0');
        std::memcpy(units.data(), &bytes_[start], units.size() * sizeof(char16_t));
        return units;
    }

  private:
    const std::vector<std::byte> bytes_;
    ByteReader reader_;
    std::size_t position_ = 0;
};

std::optional<CMusicInfo> ReadRecord(Input& in) {
    in.expect(kRecordMark);
    CMusicInfo file{.path = in.text(), .frames = in.number<LONG>()};
    return in ? std::optional(std::move(file)) : std::nullopt;
}

/// Only path and length when the tags are not its own.
CMusicInfo withTags(CMusicInfo file, Input& in) {
    const std::size_t start = in.position();
    // Braces evaluate their parts from left to right, so the reads follow the order in
    // writeTags(). The three texts of the album below rely on the same rule.
    CMusicInfo tagged{.stamp = {in.number<std::uint64_t>(), in.number<FILETIME>()},
                      .frames = file.frames,
                      .seconds = in.number<LONG>(),
                      .flags = in.number<DWORD>(),
                      .genreNumber = in.number<std::int16_t>(),
                      .titled = in.number<std::uint16_t>() != 0};
    tagged.title = in.text();
    tagged.albumTags = std::make_shared<AlbumTags>(AlbumTags{in.text(), in.text(), in.text()});
    // Taken before the stored sum is read, which would else be counted in. The record has no mark,
    // so damage that shifts its end can make later ones fail too.
    const std::uint64_t sum = checksum(file.path, in.since(start));
    if (in.number<std::uint64_t>() != sum) {
        return {.path = std::move(file.path), .frames = file.frames};
    }
    tagged.path = std::move(file.path);
    return tagged;
}

bool readFiles(const CachePaths& paths, MusicReader& reader, std::vector<MusicPtr>& unread) {
    Input files(paths.files, kFilesHeader);
    Input tags(tagsPath(paths), kTagsHeader);
    while (files.hasMore() && !reader.cancelled()) {
        std::vector<MusicPtr> batch;
        while (files.hasMore() && batch.size() < MusicReader::kBatch) {
            auto record = ReadRecord(files);
            // The failed record also ends the outer loop; what the batch has so far is still
            // restored.
            if (!record) break;
            CMusicInfo file = withTags(std::move(*record), tags);
            if (!batch.empty()) file.shareTagsWith(*batch.back());
            // Refused tags leave the title empty, which sends the file to the unread ones. Those
            // do not count toward the size of the batch.
            auto& place = file.title.empty() ? unread : batch;
            place.push_back(std::make_shared<CMusicInfo>(std::move(file)));
        }
        reader.restore(std::move(batch));
        reader.report({.value = files.progress(kHalf)});
    }
    // Damage in the tags does not count here, nor does a cancelled reading.
    return static_cast<bool>(files);
}

bool readPlaylists(std::u16string_view path, MusicReader& reader, std::vector<Playlist>& unread) {
    Input in(path, kPlaylistsHeader);
    while (in.hasMore() && !reader.cancelled()) {
        CMusicInfo file{.path = in.text(), .title = in.text()};
        file.stamp.lastWrite = in.number<FILETIME>();
        Playlist playlist;
        // A damaged count may be huge; the loop ends as soon as the data does.
        for (auto count = in.number<std::uint32_t>(); count > 0 && in; --count) {
            playlist.items.push_back(missingSong(in.text()));
        }
        if (!in) break;
        playlist.file = std::make_shared<CMusicInfo>(std::move(file));
        // Passed without a move, as a refused playlist is still needed here.
        if (!reader.restore(playlist)) unread.push_back(std::move(playlist));
        reader.report({.value = kHalf + in.progress(kHalf)});
    }
    return static_cast<bool>(in);
}

}  // namespace

DWORD writeCacheFiles(std::span<const MusicPtr> files, const MusicCache::Playlists& playlists,
                      const CachePaths& paths) {
    // All three are written even if one fails, then the first error in this order is returned: {0,
    // 5, 32} gives 5.
    const DWORD errors[] = {
        writeAll(paths.files, kFilesHeader, files,
                 [](Output& out, const MusicPtr& file) { WriteRecord(out, *file); }),
        writeAll(paths.playlists, kPlaylistsHeader, std::views::values(playlists), writePlaylist),
        writeAll(tagsPath(paths), kTagsHeader, files,
                 [](Output& out, const MusicPtr& file) { writeTags(out, *file); })};
    for (const DWORD error : errors) {
        if (error) return error;
    }
    return ERROR_SUCCESS;
}

StoredMusic readCacheFiles(const CachePaths& paths, MusicReader& reader) {
    StoredMusic stored;
    const bool files = readFiles(paths, reader, stored.unread.songs);
    // The call stands before `files`, else && would skip the playlists when the songs are damaged.
    stored.isWhole = readPlaylists(paths.playlists, reader, stored.unread.playlists) && files;
    return stored;
}

}  // namespace tovan::launcher
