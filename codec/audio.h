#pragma once

#include <memory>
#include <optional>

#include "codec/codecs.h"
#include "codec/encoder_choice.h"

/// Audio files, read and written through the installed codecs:
///
///     AudioCodecs codecs;
///     AudioReader reader(codecs, u"C:\\Music\\a.flac");
///     AudioWriter writer(codecs, u"C:\\Music\\a.mp3", {ENCODER_MP3, QUALITY_BEST}, reader.tags());
///     std::vector<StereoSample> samples(kSamplesPerSecond);
///     while (const auto count = reader.read(samples)) {
///         if (*count == 0) return writer.finish();
///         if (!writer.write(std::span(samples).first(*count))) break;
///     }
///     return false;
///
/// What fails says why in GetLastError(): ERROR_INVALID_DATA for damaged files and such that aren't
/// audio, ERROR_FILE_ENCRYPTED for protected ones, ERROR_NOT_SUPPORTED where no codec is installed,
/// ERROR_DISK_FULL and so on. Objects may be used on any thread, one at a time.
namespace tovan {

/// The installed codecs. They are loaded at their first use, which takes some 60 ms.
class AudioCodecs {
  public:
    AudioCodecs();

    /// Whether there is a codec manager at all.
    explicit operator bool() const { return static_cast<bool>(manager_); }
    ICodecManager* manager() const { return manager_.get(); }

    /// By extension: "OGG", "M4A".
    bool canDecode(std::u16string_view type) const;
    bool canEncode(EncoderType type) const;

  private:
    ComPtr<ICodecManager> manager_;
};

/// A decoder or encoder until something fails. All that follows then fails for the same reason.
template <class Coder>
class CoderInUse {
  public:
    explicit operator bool() const { return result_ == CodecResult::ok; }

    template <class Call>
    bool use(Call call) {
        if (result_ == CodecResult::ok) result_ = call(coder_);
        if (result_ == CodecResult::ok) return true;
        coder_ = nullptr;
        SetLastError(lastErrorOf(result_));
        return false;
    }

  private:
    ComPtr<Coder> coder_;
    CodecResult result_ = CodecResult::ok;
};

struct AudioTags {
    std::u16string title;
    std::u16string artist;
    std::u16string album;
    std::u16string genre;
    std::u16string year;
    std::u16string composer;
    std::u16string comment;
    /// Its number on the disc.
    std::u16string track;
};

class AudioReader {
  public:
    enum class For {
        sound,
        /// Its samples have the file's own rate until it is joined to others.
        part,
        information
    };
    /// Opens the file, or none. Its length is exact; only for information, it may be some
    /// hundredths of a second more in MP3 and WMA files.
    AudioReader(const AudioCodecs& codecs, std::u16string_view path, For use = For::sound);

    explicit operator bool() const { return static_cast<bool>(decoder_); }
    const AudioProperties& properties() const { return properties_; }
    /// In CD frames, the last one filled up.
    std::uint32_t cdFrames() const { return properties_.cdFrames(); }
    AudioTags tags();

    /// Fewer samples than there is room for only at the end, nothing when reading failed. In all
    /// there are as many as the properties tell. Damage fails with ERROR_INVALID_DATA each time
    /// that some is read, and reading goes on behind it. Who asks for `isDamaged` gets silence in
    /// its place.
    std::optional<std::size_t> read(std::span<StereoSample> into, bool* isDamaged = nullptr);
    /// The same for who changes its level.
    std::optional<std::size_t> read(std::span<ExactSample> into);
    /// Reading goes on at that sample, or at the end.
    bool seek(std::uint64_t sample);
    /// A part takes its place: from its beginning on, its samples now have the rate of a CD,
    /// without seams to the files around it. Its length may differ by one sample from that of the
    /// file alone.
    bool join(PlaceInRecording place);

  private:
    template <class Read>
    std::optional<std::size_t> readBy(Read read, bool* isDamaged);

    CoderInUse<ICodecDecoder> decoder_;
    AudioProperties properties_;
};

struct EncoderChoice {
    EncoderType type = ENCODER_MP3;
    /// Of EncoderQuality.
    DWORD quality = QUALITY_BETTER;
};

class AudioWriter {
  public:
    AudioWriter(const AudioCodecs& codecs, std::u16string_view path, EncoderChoice choice,
                const AudioTags& tags);

    explicit operator bool() const { return static_cast<bool>(encoder_); }
    bool write(std::span<const StereoSample> samples);
    /// The file appears under its name now, whole and safely on the disk. Without this nothing
    /// remains of it, and one that it was to replace stays.
    bool finish();

  private:
    CoderInUse<ICodecEncoder> encoder_;
};

}  // namespace tovan
