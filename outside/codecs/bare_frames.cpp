/*
 * Turns bare MP3, AAC or AC-3 frames into packets with times, and allows seeking among them. The
 * constructor finds the first frame and what the file's header tells. The first call of read, seek
 * or length then scans the whole file in findFrames, which lists frames, gaps and joined parts. It
 * has leaveOutSilence trim the frames before setTimes places them, since a frame's duration
 * depends on the trimming. After that the list stays as it is, and read and seek share the
 * position next_. toldLength needs no such scan.
 */
#include "outside/codecs/bare_frames.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numeric>
#include <ranges>
#include <span>
#include <string_view>

#include "outside/codecs/missing_end.h"

namespace tovan::codecs {

// The names must be those that FFmpeg gives its demuxers. The last value is the tolerance: a
// twentieth of a second for the first two, a hundredth for the third.
const BareFrames::Format BareFrames::kFormats[] = {{"mp3", mpegHeader, kTicksPerSecond / 20},
                                                   {"aac", adtsHeader, kTicksPerSecond / 20},
                                                   {"ac3", ac3Header, kTicksPerSecond / 100}};

std::unique_ptr<BareFrames> BareFrames::in(const AVFormatContext& demuxer, const MediaFile& media) {
    const auto* const format =
        std::ranges::find(kFormats, std::string_view(demuxer.iformat->name), &Format::name);
    if (format == std::end(kFormats)) return nullptr;
    // The reader keeps a reference to media, which must therefore outlive it.
    return std::unique_ptr<BareFrames>(new BareFrames(*format, media));
}

BareFrames::BareFrames(const Format& format, const MediaFile& media)
    : format_(format), file_(media), size_(avio_size(media.context())) {
    // A tag is skipped as a whole, anything else byte by byte. Since findNext stops at tags too,
    // several in a row are passed one after another. If there is no frame at all, firstFrame_ ends
    // up at size_.
    while (firstFrame_ < size_ && !isFrame(firstFrame_))
        firstFrame_ = findNext(firstFrame_ + std::max<std::int64_t>(tagAt(firstFrame_), 1));
    told_ = toldAt(firstFrame_).value_or(XingHeader());
}

std::vector<std::uint8_t> BareFrames::bytesAt(std::int64_t at, int count) const {
    std::vector<std::uint8_t> bytes(count);
    // Callers may get fewer bytes than they asked for, and get none beyond the end.
    bytes.resize(at < size_ ? file_.readAt(at, bytes) : 0);
    return bytes;
}

FrameHeader BareFrames::headerAt(std::int64_t at) const {
    std::array<std::uint8_t, FrameHeader::kBytes> bytes{};
    // A header that the end of the file cuts off counts as none.
    const bool isThere = at + std::ssize(bytes) <= size_ && file_.readAt(at, bytes) == bytes.size();
    return isThere ? format_.headerIn(bytes) : FrameHeader();
}

std::optional<XingHeader> BareFrames::toldAt(std::int64_t at) const {
    if (format_.headerIn != mpegHeader) return std::nullopt;
    return xingHeaderIn(bytesAt(at, XingHeader::kBytes));
}

std::int64_t BareFrames::tagAt(std::int64_t at) const {
    return sizeOfTag(bytesAt(at, kTagMark));
}

bool BareFrames::isFrame(std::int64_t at) const {
    const FrameHeader header = headerAt(at);
    const std::int64_t end = at + header.size;
    if (header.size == 0) return false;
    // Other data may look like a header by chance, so what follows must bear it out. A last frame
    // that is broken off fails this test; findFrames still takes it if its form is that of the
    // frame before.
    if (end == size_ || tagAt(end) > 0) return true;
    const FrameHeader next = headerAt(end);
    // Files of different make may be joined without a tag between them.
    return next.size > 0 &&
           (next.form == header.form || headerAt(end + next.size).form == next.form);
}

std::int64_t BareFrames::findNext(std::int64_t at) const {
    while (at < size_ && !isFrame(at) && tagAt(at) == 0) ++at;
    // The start may already lie beyond the end, as behind a tag that is broken off.
    return std::min(at, size_);
}

void BareFrames::findFrames() {
    constexpr std::int64_t kLongestPadding = 32;
    std::vector<Part> parts;
    std::vector<Gap> gaps;
    std::uint32_t form = 0;
    // Where something else may begin: even in the last frame, if that is broken off.
    std::int64_t unsure = firstFrame_;
    for (std::int64_t at = firstFrame_; at < size_;) {
        const FrameHeader header = headerAt(at);
        // Within a run of one form the header alone is enough, without a look at what follows the
        // frame.
        const bool goesOn = header.size > 0 && header.form == form;
        // A frame that holds such a header begins a part but isn't listed, so it is never played.
        if (const auto told = goesOn ? std::nullopt : toldAt(at); told && isFrame(at)) {
            parts.push_back({frames_.size(), *told});
            unsure = at += header.size;
            form = header.form;
        } else if (goesOn || isFrame(at)) {
            frames_.push_back({.at = at,
                               .size = header.size,
                               .ticksPerSample = kTicksPerSecond / header.rate,
                               .samples = header.samples});
            // This frame may be cut short by the beginning of another file, so a later search
            // starts right behind its header and not at its supposed end.
            unsure = at + FrameHeader::kBytes;
            at += header.size;
            form = header.form;
        } else if (const std::int64_t tag = tagAt(at); tag > 0) {
            // Another file may begin behind a tag, so a frame there no longer passes just for
            // having the earlier form.
            unsure = at += tag;
            form = 0;
        } else {
            // This may step back into the last frame, but never to its beginning, so the scan
            // still moves forward.
            const std::int64_t next = findNext(unsure);
            // Files were joined, and the first ends within its last frame.
            if (next < at) frames_.pop_back();
            // After a step back this is negative and makes no gap.
            const std::int64_t lost = next - sizeBeforeMark(bytesAt(next, kTagMark)) - at;
            // There must be a frame in front of a gap: framesIn measures by the frames before it,
            // and setTimes changes the last of them.
            if (lost > kLongestPadding && !frames_.empty()) {
                // A tag may lie in the middle of one.
                if (gaps.empty() || gaps.back().nextFrame != frames_.size())
                    gaps.push_back({frames_.size()});
                gaps.back().bytes += lost;
                gaps.back().frames += framesIn(lost);
            }
            unsure = at = next;
            form = 0;
        }
    }
    // A gap at the very end would lengthen the file, so it stays only if sound was lost there.
    if (!gaps.empty() && gaps.back().nextFrame == frames_.size() && !isEndLost(gaps.back()))
        gaps.pop_back();
    leaveOutSilence(parts);
    setTimes(gaps);
}

bool BareFrames::isEndLost(const Gap& end) const {
    const bool areAllThere = std::abs(told_.frames - std::ssize(frames_)) <= 1;
    return areLostSound(end.bytes) && !areAllThere;
}

double BareFrames::framesIn(std::int64_t room) const {
    constexpr std::size_t kEnough = 64;
    // The nearest frames show the local bit rate best. If the last 64 take 26688 bytes, 417 each,
    // a room of 4170 bytes held 10 frames. There must be at least one frame, or this would divide
    // by zero.
    const auto last = std::span(frames_).last(std::min(frames_.size(), kEnough));
    const std::int64_t bytes = std::transform_reduce(last.begin(), last.end(), std::int64_t{0},
                                                     std::plus(), std::mem_fn(&Frame::size));
    return static_cast<double>(room * std::ssize(last)) / static_cast<double>(bytes);
}

void BareFrames::leaveOutSilence(const std::vector<Part>& parts) {
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const bool isLast = i + 1 == parts.size();
        const std::size_t end = isLast ? frames_.size() : parts[i + 1].firstFrame;
        const auto part =
            std::span(frames_).subspan(parts[i].firstFrame, end - parts[i].firstFrame);
        // Silence may be longer than a frame: with 1152 samples in each, 1200 take all of the
        // first and 48 of the second, and nothing from those behind.
        std::int64_t silence = parts[i].told.silenceInFront;
        for (Frame& frame : part)
            silence -= frame.inFront =
                static_cast<int>(std::min<std::int64_t>(silence, frame.samples));
        // More may have been joined without a header of its own.
        if (std::ssize(part) > parts[i].told.frames) continue;
        silence = parts[i].told.silenceBehind;
        // From the last frame backwards. Samples already left out in front can't be taken again,
        // which keeps durations from falling below 0.
        for (Frame& frame : part | std::views::reverse)
            silence -= frame.behind =
                static_cast<int>(std::min<std::int64_t>(silence, frame.samples - frame.inFront));
    }
}

std::int64_t BareFrames::toldTime() const {
    const FrameHeader frame = headerAt(firstFrame_);
    return frame.timeOf(told_.frames * frame.samples - told_.silenceInFront - told_.silenceBehind);
}

/// With a variable bit rate the room is a rough measure. Where the file tells how many frames it
/// has, those that are missing are spread over the gaps.
void BareFrames::setTimes(const std::vector<Gap>& gaps) {
    const double room = std::transform_reduce(gaps.begin(), gaps.end(), 0.0, std::plus(),
                                              std::mem_fn(&Gap::frames));
    const std::int64_t missing = told_.frames - std::ssize(frames_);
    const bool isToldOfAll = told_.frames > 0 && missing >= -1;
    // In a file that was cut, many of the missing frames lie behind its end and not in the gaps.
    const bool isCut = firstFrame_ + told_.bytes > size_;
    const double share =
        isToldOfAll && !isCut && room > 0 ? std::max(static_cast<double>(missing), 0.0) / room : 1;
    double lost = 0;
    std::size_t next = 0;
    const auto setTimesUpTo = [&](std::size_t end) {
        for (; next < end; ++next) {
            frames_[next].time = length_;
            length_ += frames_[next].duration();
        }
    };
    for (const Gap& gap : gaps) {
        setTimesUpTo(gap.nextFrame);
        Frame& before = frames_[gap.nextFrame - 1];
        // The running sum is rounded, not each gap, so that the fractions don't add up to an
        // error. With room for 6 and 4 frames and 8 missing, share is 0.8; the sums 4.8 and 8
        // round to 5 and 8, which gives the gaps 5 and 3 frames.
        const long lostBefore = std::lround(lost);
        lost += gap.frames * share;
        length_ += (std::lround(lost) - lostBefore) * before.samples * before.ticksPerSample;
        // What follows it may reach into it, and would be heard as noise.
        before.size = 0;
    }
    setTimesUpTo(frames_.size());
    // Only now, since gaps refer to frames by index. The time of an erased frame stays part of
    // length_.
    std::erase_if(frames_, [](const Frame& frame) { return frame.size == 0; });
    // Some encoders count a frame too many.
    if (isToldOfAll && toldTime() > length_ + kTicksPerSecond / 10) length_ = toldTime();
}

std::optional<std::int64_t> BareFrames::toldLength() const {
    constexpr std::int64_t kLongestUsualTag = 16 << 10;
    if (told_.frames == 0) return std::nullopt;
    std::int64_t end = firstFrame_ + told_.bytes;
    while (const std::int64_t tag = tagAt(end)) end += tag;
    // The header tells only of a part if another frame follows the bytes it counts, or more than a
    // tag would usually take.
    const bool isJoined = told_.bytes > 0 && (isFrame(end) || size_ - end > kLongestUsualTag);
    return isJoined ? std::nullopt : std::optional(toldTime());
}

std::int64_t BareFrames::length() {
    if (frames_.empty()) findFrames();
    return length_;
}

bool BareFrames::read(AVPacket& packet) {
    // An empty list stands for a file that hasn't been scanned.
    if (frames_.empty()) findFrames();
    if (next_ == frames_.size()) return false;
    const Frame& frame = frames_[next_];
    const auto bytes = bytesAt(frame.at, frame.size);
    // This sets the packet's fields to their defaults, so times and flags must come after it.
    checkMedia(av_new_packet(&packet, static_cast<int>(bytes.size())));
    std::ranges::copy(bytes, packet.data);
    // The frame's time is that of its first audible sample, while the packet begins with the
    // silence before it. In the first frame the result can be below 0.
    packet.pts = frame.time - std::int64_t{frame.inFront} * frame.ticksPerSample;
    packet.duration = std::int64_t{frame.samples} * frame.ticksPerSample;
    if (frame.inFront + frame.behind > 0) {
        constexpr std::size_t kBytes = 10;
        std::uint8_t* const skipped =
            made(av_packet_new_side_data(&packet, AV_PKT_DATA_SKIP_SAMPLES, kBytes));
        // FFmpeg expects two little-endian counts, the samples to drop in front and behind, then
        // two bytes for the reasons, which stay 0.
        std::fill_n(skipped, kBytes, 0);
        AV_WL32(skipped, frame.inFront);
        AV_WL32(skipped + 4, frame.behind);
    }
    const Frame* const before = next_ > 0 ? &frames_[next_ - 1] : nullptr;
    // Times follow each other without a break except where setTimes put in lost frames.
    if (before && before->time + before->duration() < frame.time)
        packet.flags |= AV_PKT_FLAG_CORRUPT;
    ++next_;
    return true;
}

void BareFrames::seek(std::int64_t time) {
    if (frames_.empty()) findFrames();
    // Silence that is left out takes no time, but the decoder needs it.
    const auto next = std::ranges::lower_bound(frames_, time, {}, &Frame::time);
    // Between two beginnings the earlier frame is the one that sounds: with frames at 0, 100 and
    // 200, a time of 150 leads to the one at 100. Frames that are all silence share the time of
    // the next one, and the search finds the first of them.
    const bool isExact = next != frames_.end() && next->time == time;
    next_ = std::max<std::ptrdiff_t>(next - frames_.begin() - !isExact, 0);
}

}  // namespace tovan::codecs
