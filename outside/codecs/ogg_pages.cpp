#include "outside/codecs/ogg_pages.h"

extern "C" {
#include <libavutil/crc.h>
}

#include <algorithm>
#include <numeric>
#include <set>

#include "outside/codecs/frame_header.h"
#include "outside/codecs/missing_end.h"

namespace tovan::codecs {
namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr std::string_view kPage = "OggS";
constexpr std::int64_t kOggHeader = 27;
constexpr std::int64_t kLongestHeader = kOggHeader + 255;

/// With all that follows it.
Bytes lastOggPage(const MediaFile& file, std::int64_t size) {
    constexpr std::int64_t kLongestPage = kLongestHeader + 255 * 255;
    const std::int64_t start = std::max<std::int64_t>(0, size - kLongestPage - kMostBehindSound);
    const Bytes end = file.bytesAt(start, size - start);
    return {std::find_end(end.begin(), end.end(), kPage.begin(), kPage.end()), end.end()};
}

/// What a page says of itself, as far as its bytes are there.
std::int64_t sizeOfOggPage(std::span<const std::uint8_t> page) {
    if (std::ssize(page) < kOggHeader) return kOggHeader;
    const std::int64_t header = kOggHeader + page[kOggHeader - 1];
    if (std::ssize(page) < header) return header;
    return std::accumulate(page.begin() + kOggHeader, page.begin() + header, header);
}

enum class OggFlag { beginsStream = 2, endsStream = 4 };

bool has(std::span<const std::uint8_t> page, OggFlag flag) {
    constexpr std::size_t kFlagsAt = 5;
    return page[kFlagsAt] & static_cast<int>(flag);
}

/// By its checksum.
bool isIntactOggPage(Bytes page) {
    constexpr std::size_t kChecksumAt = 22;
    if (std::ssize(page) < kOggHeader) return false;
    const std::uint32_t told = AV_RB32(&page[kChecksumAt]);
    std::fill_n(&page[kChecksumAt], sizeof told, 0);
    return av_crc(av_crc_get_table(AV_CRC_32_IEEE), 0, page.data(), page.size()) == told;
}

std::uint32_t streamOf(std::span<const std::uint8_t> page) {
    constexpr std::size_t kSerialAt = 14;
    return AV_RL32(&page[kSerialAt]);
}

/// Of those of its stream.
std::uint32_t numberOf(std::span<const std::uint8_t> page) {
    constexpr std::size_t kNumberAt = 18;
    return AV_RL32(&page[kNumberAt]);
}

/// In the clock of its stream; 0 for headers.
std::uint64_t timeOf(std::span<const std::uint8_t> page) {
    constexpr std::size_t kTimeAt = 6;
    return AV_RL64(&page[kTimeAt]);
}

/// Behind tags.
std::int64_t findBeginning(const MediaFile& file) {
    std::int64_t at = 0;
    while (const std::int64_t tag = sizeOfTag(file.bytesAt(at, kTagMark))) at += tag;
    return at;
}

/// The header of a page, if one begins there.
Bytes oggHeaderAt(const MediaFile& file, std::int64_t at) {
    Bytes header(kLongestHeader);
    header.resize(file.readAt(at, header));
    const bool isPage =
        std::ssize(header) >= kOggHeader && std::equal(kPage.begin(), kPage.end(), header.begin());
    return isPage ? header : Bytes();
}

/// The first page from there on, or the end.
std::int64_t findOggPage(const MediaFile& file, std::int64_t at, std::int64_t size) {
    constexpr std::int64_t kStep = 32 << 10;
    Bytes bytes(kStep + kPage.size());
    for (; at < size; at += kStep) {
        const auto read = std::span(bytes).first(file.readAt(at, bytes));
        const auto found = std::ranges::search(read, kPage);
        if (!found.empty()) return at + (found.begin() - read.begin());
    }
    return size;
}

/// Whoever tunes in to a broadcast gets the headers, and then what is just being sent.
bool beginsWithinMusic(const MediaFile& file) {
    std::int64_t at = findBeginning(file);
    for (std::uint32_t headers = 0;; ++headers) {
        const Bytes page = oggHeaderAt(file, at);
        if (page.empty()) return false;
        if (timeOf(page) != 0) return numberOf(page) > headers;
        at += sizeOfOggPage(page);
    }
}

/// Where the file ends. The recording of a broadcast may do so within any page, and nothing is
/// missing from it.
std::int64_t findEnd(const MediaFile& file) {
    const std::int64_t size = avio_size(file.context());
    if (!beginsWithinMusic(file)) return size;
    const Bytes last = lastOggPage(file, size);
    const bool isWhole = sizeOfOggPage(last) <= std::ssize(last);
    return isWhole ? size : size - std::ssize(last);
}

/// The streams that are heard or seen at the same time.
struct OggLink {
    ByteRange bytes;
    std::set<std::uint32_t> streams;
    bool isPastBeginning = false;
    bool holdsSound = false;

    /// Serial numbers alone don't tell where the next link begins: some encoders always take the
    /// same.
    bool goesOnWith(std::span<const std::uint8_t> page) const {
        if (has(page, OggFlag::beginsStream)) return !isPastBeginning;
        return streams.empty() || streams.contains(streamOf(page));
    }
    void add(std::span<const std::uint8_t> page) {
        streams.insert(streamOf(page));
        isPastBeginning |= !has(page, OggFlag::beginsStream);
        holdsSound |= timeOf(page) != 0;
    }
};

/// None in another file.
std::vector<OggLink> findOggLinks(const MediaFile& file) {
    std::vector<OggLink> links;
    const std::int64_t size = findEnd(file);
    std::int64_t at = findBeginning(file);
    while (at < size) {
        const Bytes page = oggHeaderAt(file, at);
        if (page.empty()) break;
        if (links.empty()) links.push_back({{0, size}});
        const std::int64_t end = at + sizeOfOggPage(page);
        bool belongs = links.back().goesOnWith(page);
        if (!belongs && isIntactOggPage(file.bytesAt(at, end - at))) {
            links.back().bytes.end = at;
            links.push_back({{at, size}});
            belongs = true;
        }
        if (belongs) links.back().add(page);
        if (end == size || !oggHeaderAt(file, end).empty()) {
            at = end;
        } else {
            // Where this one is damaged or broken off, the next may begin within it.
            at = findOggPage(file, at + 1, size);
            links.back().holdsSound = true;
        }
    }
    return links;
}

}  // namespace

std::vector<ByteRange> linksOf(std::u16string_view path) {
    File opened(path, Access::read, Share::read, Disposition::openExisting);
    std::vector<ByteRange> links;
    for (const OggLink& link : findOggLinks(MediaFile(opened, MediaFile::For::reading))) {
        // Broadcasts may announce sound that never comes.
        if (link.holdsSound) links.push_back(link.bytes);
    }
    return links.empty() ? std::vector<ByteRange>(1) : links;
}

bool isOggCut(const MediaFile& file, std::int64_t size) {
    Bytes page = lastOggPage(file, size);
    const std::int64_t behind = std::ssize(page) - sizeOfOggPage(page);
    if (behind < 0) return true;
    page.resize(page.size() - behind);
    // Only the page that ends a stream may have anything behind it.
    return !isIntactOggPage(page) || areLostSound(behind) ||
           (behind > 0 && !has(page, OggFlag::endsStream));
}

}  // namespace tovan::codecs
