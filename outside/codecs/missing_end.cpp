#include "outside/codecs/missing_end.h"

extern "C" {
#include <libavutil/crc.h>
}

#include <algorithm>
#include <numeric>
#include <string_view>
#include <vector>

namespace tovan::codecs {
namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes bytesAt(const MediaFile& file, std::int64_t position, std::int64_t count) {
    const std::int64_t before = avio_tell(file.context());
    Bytes bytes(static_cast<std::size_t>(count));
    bytes.resize(file.readAt(position, bytes));
    avio_seek(file.context(), before, SEEK_SET);
    return bytes;
}

bool beginsWith(const Bytes& bytes, std::string_view mark) {
    return bytes.size() >= mark.size() && std::equal(mark.begin(), mark.end(), bytes.begin());
}

constexpr std::int64_t kOggHeader = 27;

/// With all that follows it.
Bytes lastOggPage(const MediaFile& file, std::int64_t size) {
    constexpr std::int64_t kLongestPage = kOggHeader + 255 + 255 * 255;
    constexpr std::string_view kPage = "OggS";
    const std::int64_t start = std::max<std::int64_t>(0, size - kLongestPage - kMostBehindSound);
    const Bytes end = bytesAt(file, start, size - start);
    return {std::find_end(end.begin(), end.end(), kPage.begin(), kPage.end()), end.end()};
}

/// What a page says of itself, as far as its bytes are there.
std::int64_t sizeOfOggPage(const Bytes& page) {
    if (std::ssize(page) < kOggHeader) return kOggHeader;
    const std::int64_t header = kOggHeader + page[kOggHeader - 1];
    if (std::ssize(page) < header) return header;
    return std::accumulate(page.begin() + kOggHeader, page.begin() + header, header);
}

enum class OggFlag { beginsStream = 2, endsStream = 4 };

bool has(const Bytes& page, OggFlag flag) {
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

/// Only the page that ends a stream may have anything behind it.
bool isOggCut(const MediaFile& file, std::int64_t size) {
    Bytes page = lastOggPage(file, size);
    const std::int64_t behind = std::ssize(page) - sizeOfOggPage(page);
    if (behind < 0) return true;
    page.resize(page.size() - behind);
    return !isIntactOggPage(page) || areLostSound(behind) ||
           (behind > 0 && !has(page, OggFlag::endsStream));
}

/// Whether a stream begins behind pages of sound. Serial numbers do not tell: some encoders always
/// take the same.
bool hasLaterOggStream(const MediaFile& file) {
    const std::int64_t before = avio_tell(file.context());
    bool found = false;
    bool isPastBeginning = false;
    Bytes page(kOggHeader + 255);
    for (std::int64_t at = 0; !found; at += sizeOfOggPage(page)) {
        if (file.readAt(at, page) < kOggHeader || !beginsWith(page, "OggS")) break;
        const bool begins = has(page, OggFlag::beginsStream);
        found = begins && isPastBeginning;
        isPastBeginning |= !begins;
    }
    avio_seek(file.context(), before, SEEK_SET);
    return found;
}

/// By the pages that begin up to byte `last`.
OggChain kindOfOggChain(const MediaFile& file, std::int64_t last) {
    // Of Vorbis the whole header, with channels, rate and quality.
    constexpr std::int64_t kCodecHeader = 30;
    Bytes first;
    OggChain kind = OggChain::ofOneKind;
    for (std::int64_t at = 0; at <= last;) {
        Bytes page = bytesAt(file, at, sizeOfOggPage(bytesAt(file, at, kOggHeader + 255)));
        if (!isIntactOggPage(page)) throw fileFailure(ERROR_INVALID_DATA);
        at += std::ssize(page);
        if (!has(page, OggFlag::beginsStream)) continue;
        const std::int64_t header = kOggHeader + page[kOggHeader - 1];
        page.resize(std::min(std::ssize(page), header + kCodecHeader));
        page.erase(page.begin(), page.begin() + std::min(std::ssize(page), header));
        if (first.empty()) first = page;
        if (page != first) kind = OggChain::ofSeveral;
    }
    return kind;
}

/// The first bytes tell the size of all that follows them, unless it wasn't known yet.
bool isWaveCut(const MediaFile& file, std::int64_t size) {
    constexpr std::uint32_t kUnknownFrom = 0x7FFF0000;
    const Bytes start = bytesAt(file, 0, 8);
    const bool isBig = beginsWith(start, "RIFX");
    if (start.size() < 8 || !(isBig || beginsWith(start, "RIFF"))) return false;
    const std::uint32_t told = isBig ? AV_RB32(&start[4]) : AV_RL32(&start[4]);
    return told < kUnknownFrom && told > size;
}

/// The header tells how many packets follow it, all of one size, unless that wasn't known yet.
bool isWindowsMediaCut(const MediaFile& file, std::int64_t size) {
    constexpr std::uint8_t kFileProperties[] = {0xA1, 0xDC, 0xAB, 0x8C, 0x47, 0xA9, 0xCF, 0x11,
                                                0x8E, 0xE4, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65};
    constexpr std::uint32_t kUnknown = 1;
    const std::int64_t firstPacket = avio_tell(file.context());
    const Bytes header = bytesAt(file, 0, std::min<std::int64_t>(firstPacket, 1 << 20));
    const auto found = std::ranges::search(header, kFileProperties);
    if (header.end() - found.begin() < 104) return false;
    const std::uint8_t* properties = &*found.begin();
    const std::uint64_t packets = AV_RL64(properties + 56);
    const std::uint32_t flags = AV_RL32(properties + 88);
    const std::uint32_t packetSize = AV_RL32(properties + 92);
    return !(flags & kUnknown) &&
           packets > static_cast<std::uint64_t>(size - firstPacket) / std::max(packetSize, 1u);
}

}  // namespace

bool isEndMissing(const AVFormatContext& demuxer, const MediaFile& file) {
    static constexpr struct {
        std::string_view format;
        bool (*isCut)(const MediaFile&, std::int64_t size);
    } checks[] = {{"ogg", isOggCut}, {"wav", isWaveCut}, {"asf", isWindowsMediaCut}};
    const std::int64_t size = avio_size(file.context());
    return std::ranges::any_of(checks, [&](const auto& check) {
        return check.format == demuxer.iformat->name && check.isCut(file, size);
    });
}

OggChain oggChainOf(const AVFormatContext& demuxer, const MediaFile& file) {
    constexpr std::size_t kSerialAt = 14;
    if (demuxer.iformat->name != std::string_view("ogg")) return OggChain::none;
    const std::int64_t size = avio_size(file.context());
    const Bytes first = bytesAt(file, 0, kOggHeader);
    const Bytes last = lastOggPage(file, size);
    if (std::ssize(first) < kOggHeader || std::ssize(last) < kOggHeader ||
        (AV_RL32(&first[kSerialAt]) == AV_RL32(&last[kSerialAt]) && !hasLaterOggStream(file)))
        return OggChain::none;
    return kindOfOggChain(file, size - std::ssize(last));
}

bool isBigEndianWave(const AVFormatContext& demuxer, const MediaFile& file) {
    return demuxer.iformat->name == std::string_view("wav") &&
           beginsWith(bytesAt(file, 0, 4), "RIFX");
}

}  // namespace tovan::codecs
