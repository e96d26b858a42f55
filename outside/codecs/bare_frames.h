#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "outside/codecs/frame_header.h"
#include "outside/codecs/media.h"

namespace tovan::codecs {

/// The sound of a file without a container, such as MP3: nothing but frames, which have no times.
/// Where some are destroyed, the room that they took tells how long they lasted. The silence that
/// encoders put around the music is left out, also between joined files. All times are in ticks.
class BareFrames {
  public:
    /// None for a file with a container.
    static std::unique_ptr<BareFrames> in(const AVFormatContext& demuxer, const MediaFile& media);

    /// By the file's header; nothing if there is none, or it tells only of a part, as in joined
    /// files.
    std::optional<std::int64_t> toldLength() const;
    /// How long it is or, in a damaged file, should be. Reads it from end to end.
    std::int64_t length();
    /// How much an intact file may lack at the end, since many break off within a frame.
    std::int64_t tolerance() const { return format_.tolerance; }

    /// False at the end. A packet is marked as corrupt when frames before it are missing.
    bool read(AVPacket& packet);
    /// Goes to the frame at a time.
    void seek(std::int64_t time);

  private:
    struct Format {
        std::string_view name;
        FrameHeader (*headerIn)(FrameBytes);
        std::int64_t tolerance;
    };
    struct Frame {
        std::int64_t at = 0;
        /// Of what is heard of it.
        std::int64_t time = 0;
        int size = 0;
        int ticksPerSample = 0;
        int samples = 0;
        /// Samples that are left out.
        int inFront = 0;
        int behind = 0;

        std::int64_t duration() const {
            return std::int64_t{samples - inFront - behind} * ticksPerSample;
        }
    };
    /// One of the files that were joined, or all of it.
    struct Part {
        std::size_t firstFrame = 0;
        XingHeader told;
    };
    /// Room behind a frame that holds neither frames nor tags.
    struct Gap {
        std::size_t nextFrame = 0;
        std::int64_t bytes = 0;
        /// As many as fit.
        double frames = 0;
    };
    static const Format kFormats[];

    BareFrames(const Format& format, const MediaFile& media);

    std::vector<std::uint8_t> bytesAt(std::int64_t at, int count) const;
    FrameHeader headerAt(std::int64_t at) const;
    std::optional<XingHeader> toldAt(std::int64_t at) const;
    std::int64_t tagAt(std::int64_t at) const;
    /// Whether a frame begins there, with another one, a tag or the end behind it.
    bool isFrame(std::int64_t at) const;
    /// The first frame or tag from there on, or the end.
    std::int64_t findNext(std::int64_t at) const;

    void findFrames();
    /// Whether there was sound in what lies behind the last frame.
    bool isEndLost(const Gap& end) const;
    double framesIn(std::int64_t room) const;
    std::int64_t toldTime() const;
    void leaveOutSilence(const std::vector<Part>& parts);
    void setTimes(const std::vector<Gap>& gaps);

    const Format& format_;
    const MediaFile& file_;
    const std::int64_t size_;
    std::int64_t firstFrame_ = 0;
    XingHeader told_;

    std::vector<Frame> frames_;
    std::int64_t length_ = 0;
    std::size_t next_ = 0;
};

}  // namespace tovan::codecs
