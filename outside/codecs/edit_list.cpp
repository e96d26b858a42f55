#include "outside/codecs/edit_list.h"

#include <algorithm>
#include <cstdio>
#include <initializer_list>
#include <iterator>
#include <string_view>

namespace tovan::codecs {
namespace {

using Bytes = std::span<std::uint8_t>;

/// A box has its size in front, then its name.
constexpr std::size_t kBoxHeader = 8;

std::string_view textOf(Bytes bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// What the boxes of a name hold.
std::vector<Bytes> boxes(Bytes in, std::string_view name) {
    std::vector<Bytes> found;
    while (in.size() >= kBoxHeader) {
        const std::size_t size = AV_RB32(in.data());
        if (size < kBoxHeader || size > in.size()) break;
        if (textOf(in.subspan(4, 4)) == name)
            found.push_back(in.subspan(kBoxHeader, size - kBoxHeader));
        in = in.subspan(size);
    }
    return found;
}

/// Empty if there is none.
Bytes box(Bytes in, std::initializer_list<std::string_view> path) {
    for (const std::string_view name : path) {
        const auto found = boxes(in, name);
        in = found.empty() ? Bytes() : found.front();
    }
    return in;
}

std::vector<std::uint8_t> bytesAt(File& file, std::int64_t at, std::int64_t count) {
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(count));
    if (!file.seek(at)) return {};
    const auto read = file.read(std::as_writable_bytes(std::span(bytes)));
    if (!read) throw fileFailure(GetLastError());
    bytes.resize(*read);
    return bytes;
}

/// The box that describes the film and its tracks.
std::optional<CorrectedBytes> readMovieBox(File& file) {
    constexpr std::int64_t kLongHeader = 16;
    constexpr std::int64_t kLargest = 64 << 20;
    const auto end = static_cast<std::int64_t>(file.size().value_or(0));
    for (std::int64_t at = 0; at < end;) {
        auto header = bytesAt(file, at, kLongHeader);
        if (std::ssize(header) < kLongHeader) break;
        std::int64_t size = AV_RB32(header.data());
        if (size == 1) size = static_cast<std::int64_t>(AV_RB64(&header[kBoxHeader]));
        if (size < std::ssize(header) / 2 || size > end - at) break;
        if (textOf(Bytes(header).subspan(4, 4)) == "moov") {
            if (size > kLargest) break;
            return CorrectedBytes{at, bytesAt(file, at, size)};
        }
        at += size;
    }
    return std::nullopt;
}

/// That of the film or of one track.
struct Clock {
    int ticksPerSecond = 0;
    std::uint64_t duration = 0;
    /// Where the ticks stand.
    std::uint8_t* place = nullptr;

    AVRational tick() const { return {1, ticksPerSecond}; }
};

std::optional<Clock> clockIn(Bytes header) {
    const bool isLong = !header.empty() && header[0] == 1;
    const std::size_t place = isLong ? 20 : 12;
    if (header.size() < place + 12) return std::nullopt;
    std::uint8_t* const ticks = &header[place];
    const Clock clock{static_cast<int>(AV_RB32(ticks)),
                      isLong ? AV_RB64(ticks + 4) : AV_RB32(ticks + 4), ticks};
    return clock.ticksPerSecond > 0 ? std::optional(clock) : std::nullopt;
}

std::uint64_t durationOfPackets(Bytes track) {
    const Bytes runs = box(track, {"mdia", "minf", "stbl", "stts"});
    std::uint64_t sum = 0;
    for (std::size_t at = 8; at + 8 <= runs.size(); at += 8)
        sum += std::uint64_t{AV_RB32(&runs[at])} * AV_RB32(&runs[at + 4]);
    return sum;
}

/// How much an edit plays, in the ticks of its track. It was told in coarser units: an exact length
/// that is less than one of them off is what was meant. Nothing is played beyond the end.
std::int64_t exactLength(std::int64_t told, AVRational unit, AVRational tick, std::int64_t music,
                         std::int64_t untilEnd) {
    const auto compare = [&](std::int64_t ticks, std::int64_t units) {
        return av_compare_ts(ticks, tick, units, unit);
    };
    const bool isMusic = compare(music, told - 1) > 0 && compare(music, told + 1) < 0;
    if (isMusic && music <= untilEnd) return music;
    return compare(untilEnd, told + 1) < 0 ? untilEnd : av_rescale_q(told, unit, tick);
}

/// A part of a track that is played.
class Edit {
  public:
    Edit(std::uint8_t* place, bool isLong) : place_(place), isLong_(isLong) {}

    std::uint64_t length() const { return isLong_ ? AV_RB64(place_) : AV_RB32(place_); }
    /// False if there is no room for so much.
    bool setLength(std::int64_t length) const {
        if (length < 0 || (!isLong_ && length > UINT32_MAX)) return false;
        if (isLong_) {
            AV_WB64(place_, length);
        } else {
            AV_WB32(place_, length);
        }
        return true;
    }
    /// Below 0 for a pause.
    std::int64_t start() const {
        return isLong_ ? static_cast<std::int64_t>(AV_RB64(place_ + 8))
                       : static_cast<std::int32_t>(AV_RB32(place_ + 4));
    }

  private:
    std::uint8_t* place_;
    bool isLong_;
};

std::vector<Edit> editsOf(Bytes track) {
    const Bytes list = box(track, {"edts", "elst"});
    const bool isLong = !list.empty() && list[0] == 1;
    const std::size_t size = isLong ? 20 : 12;
    std::vector<Edit> edits;
    for (std::size_t at = 8; at + size <= list.size(); at += size)
        edits.emplace_back(&list[at], isLong);
    return edits;
}

/// False if that can't be told.
bool makeExact(Bytes track, AVRational unit, AVRational finer, std::int64_t music) {
    const auto edits = editsOf(track);
    if (edits.empty()) return true;
    const auto clock = clockIn(box(track, {"mdia", "mdhd"}));
    // What comes in fragments has no length yet.
    if (!clock || clock->duration == 0) return false;
    constexpr std::uint64_t kLongest = INT64_MAX - 1;
    const std::int64_t end = std::min({clock->duration, durationOfPackets(track), kLongest});
    return std::ranges::all_of(edits, [&](const Edit& edit) {
        // Sound that comes late in a film is music from its beginning here.
        if (edit.start() < 0) return edit.setLength(0);
        const std::int64_t told = std::min(edit.length(), kLongest);
        const std::int64_t exact =
            exactLength(told, unit, clock->tick(), music, end - edit.start());
        return edit.setLength(av_rescale_q(exact, clock->tick(), finer));
    });
}

bool isSoundWithEdits(Bytes track) {
    const Bytes handler = box(track, {"mdia", "hdlr"});
    return handler.size() >= 12 && textOf(handler.subspan(8, 4)) == "soun" &&
           !editsOf(track).empty();
}

std::int64_t musicToldIn(std::string_view movie) {
    // The text has a box of its own, which begins with its kind and language.
    constexpr std::size_t kTextHeader = kBoxHeader + 8;
    constexpr std::size_t kLongestText = 200;
    const std::size_t name = movie.find(kMusicTag);
    if (name == movie.npos) return 0;
    movie.remove_prefix(name + std::string_view(kMusicTag).size());
    movie.remove_prefix(std::min(kTextHeader, movie.size()));
    return musicToldBy(std::string(movie.substr(0, kLongestText)));
}

}  // namespace

std::optional<CorrectedBytes> exactEdits(File& file) {
    const auto before = static_cast<std::int64_t>(file.position().value_or(0));
    auto found = readMovieBox(file);
    file.seek(before);
    if (!found) return std::nullopt;
    const Bytes movie = box(found->bytes, {"moov"});
    const auto clock = clockIn(box(movie, {"mvhd"}));
    const auto tracks = boxes(movie, "trak");
    const auto sound = std::ranges::find_if(tracks, isSoundWithEdits);
    if (!clock || sound == tracks.end()) return std::nullopt;
    const auto finer = clockIn(box(*sound, {"mdia", "mdhd"}));
    if (!finer) return std::nullopt;
    const std::int64_t music = musicToldIn(textOf(movie));
    for (const Bytes track : tracks)
        if (!makeExact(track, clock->tick(), finer->tick(), music)) return std::nullopt;
    AV_WB32(clock->place, finer->ticksPerSecond);
    return found;
}

std::int64_t musicToldBy(const std::string& tag) {
    unsigned long long music = 0;
    std::sscanf(tag.c_str(), " %*x %*x %*x %llx", &music);
    return static_cast<std::int64_t>(std::min<unsigned long long>(music, INT64_MAX));
}

}  // namespace tovan::codecs
