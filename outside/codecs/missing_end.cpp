/*
 * Compares what a file's own header or pages promise with the size at hand, to tell whether its
 * end is missing. isEndMissing() picks the check by the demuxer's format name, and a format
 * without one counts as complete. The checks reread the start or end of the file, and the one for
 * "asf" also needs the reading position that opening left behind.
 */
#include "outside/codecs/missing_end.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "outside/codecs/ogg_pages.h"

namespace tovan::codecs {
namespace {

using Bytes = std::vector<std::uint8_t>;

bool beginsWith(const Bytes& bytes, std::string_view mark) {
    return bytes.size() >= mark.size() && std::equal(mark.begin(), mark.end(), bytes.begin());
}

/// The first bytes tell the size of all that follows them, unless it wasn't known yet.
bool isWaveCut(const MediaFile& file, std::int64_t size) {
    constexpr std::uint32_t kUnknownFrom = 0x7FFF0000;
    const Bytes start = file.bytesAt(0, 8);
    const bool isBig = beginsWith(start, "RIFX");
    if (start.size() < 8 || !(isBig || beginsWith(start, "RIFF"))) return false;
    const std::uint32_t told = isBig ? AV_RB32(&start[4]) : AV_RL32(&start[4]);
    // The told size leaves out the 8 bytes read here, so a whole file of 1000 bytes tells 992 and
    // is called cut only below 992 bytes.
    return told < kUnknownFrom && told > size;
}

/// The header tells how many packets follow it, all of one size, unless that wasn't known yet.
bool isWindowsMediaCut(const MediaFile& file, std::int64_t size) {
    constexpr std::uint8_t kFileProperties[] = {0xA1, 0xDC, 0xAB, 0x8C, 0x47, 0xA9, 0xCF, 0x11,
                                                0x8E, 0xE4, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65};
    constexpr std::uint32_t kUnknown = 1;
    // Holds only until a packet is read, since the position moves on with each.
    const std::int64_t firstPacket = avio_tell(file.context());
    const Bytes header = file.bytesAt(0, std::min<std::int64_t>(firstPacket, 1 << 20));
    const auto found = std::ranges::search(header, kFileProperties);
    // Also covers a failed search, which gives the end and thus a distance of 0.
    if (header.end() - found.begin() < 104) return false;
    const std::uint8_t* properties = &*found.begin();
    const std::uint64_t packets = AV_RL64(properties + 56);
    const std::uint32_t flags = AV_RL32(properties + 88);
    const std::uint32_t packetSize = AV_RL32(properties + 92);
    // The division rounds down, so a partial packet counts as missing: of 10 packets of 1000
    // bytes, 9500 bytes hold 9. A packet size of 0 must not divide.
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

bool isBigEndianWave(const AVFormatContext& demuxer, const MediaFile& file) {
    // The string_view makes this compare text, not pointers.
    return demuxer.iformat->name == std::string_view("wav") &&
           beginsWith(file.bytesAt(0, 4), "RIFX");
}

}  // namespace tovan::codecs
