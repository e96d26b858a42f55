#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "codec/callback.h"

/// What installed codecs offer, and the manager that finds them.
namespace tovan {

/// What CDs are made of: 44,100 pairs of 16-bit samples a second, in frames of 1/75 second.
/// Decoders give this form and encoders take it, whatever the file's own.
struct StereoSample {
    std::int16_t left = 0;
    std::int16_t right = 0;

    friend constexpr bool operator==(StereoSample, StereoSample) = default;
};
/// The same before it is rounded and limited to that, 1 being full scale: the files of lossy
/// codecs, and those with floating-point numbers, may be louder than a CD can be.
struct ExactSample {
    float left = 0;
    float right = 0;
};
/// All sound becomes 16 bits here. What has come from 16 bits stays as it was, and broken numbers
/// are silent.
inline std::int16_t rounded(double level) {
    if (std::isnan(level)) return 0;
    return static_cast<std::int16_t>(std::lrint(std::clamp(level * 32768, -32768.0, 32767.0)));
}
inline StereoSample rounded(ExactSample sample) {
    return {rounded(sample.left), rounded(sample.right)};
}
inline constexpr int kSamplesPerSecond = 44100;
inline constexpr int kSamplesPerCdFrame = kSamplesPerSecond / 75;
/// What becomes of so many samples at the rate of a CD, a last one that isn't full counted.
inline constexpr std::uint64_t atRateOfCd(std::uint64_t samples, std::uint64_t rate) {
    return (samples * kSamplesPerSecond + rate - 1) / rate;
}

struct AudioProperties {
    /// The length as it is decoded.
    std::uint64_t samples = 0;
    /// That of a CD, unless the file was opened at its own.
    DWORD decodedRate = kSamplesPerSecond;
    // The file's own form.
    DWORD sampleRate = 0;
    DWORD channels = 0;
    /// It has the floating-point samples of its recording, without loss.
    bool isFloat = false;
    /// It has more of its recording than a CD can hold: a higher sampling rate, or longer samples.
    bool isFinerThanCd = false;

    /// The length in CD frames, the last one filled up.
    std::uint32_t cdFrames() const {
        return static_cast<std::uint32_t>(
            (atRateOfCd(samples, decodedRate) + kSamplesPerCdFrame - 1) / kSamplesPerCdFrame);
    }
};

/// Where a file belongs in a recording that was cut into several, at their own sampling rate.
struct PlaceInRecording {
    /// Samples of all files before it.
    std::uint64_t start = 0;
    /// The last of them, and the first that follow. Some hundredths of a second are enough.
    std::vector<ExactSample> before;
    std::vector<ExactSample> after;
};

/// Opens a file for a look at its tags and its length, which may be slightly less exact.
inline constexpr DWORD kOpenForInfo = 256;
/// Opens a file for its sound at its own sampling rate.
inline constexpr DWORD kOpenAtOwnRate = 512;

struct ICodecDecoder : ICodecProperties {
    virtual CodecResult Open(std::u16string_view path, DWORD flags) = 0;
    /// Fewer samples than there is room for only at the end. In all there are as many as
    /// GetAudioProperties() tells. Damaged sound fails, but counts: there is silence in its place,
    /// and reading goes on behind it.
    virtual CodecResult Read(std::span<StereoSample> into, std::size_t* count) = 0;
    /// Reading goes on at that sample. Not every codec can do this.
    virtual CodecResult Seek(std::uint64_t /*sample*/) { return CodecResult::failed; }
    /// The length in CD frames, a last one that isn't full counted.
    virtual CodecResult GetInfo(std::int64_t* cdFrames) = 0;
    virtual CodecResult Close() = 0;
    virtual CodecResult unused38() { return CodecResult::failed; }
    virtual CodecResult unused39() { return CodecResult::failed; }
    virtual CodecResult GetTags(ComPtr<ICodecProperties>* tags) = 0;
    virtual CodecResult GetAudioProperties(AudioProperties* properties) = 0;
    /// A codec that knows nothing of this gives the rounded sound.
    virtual CodecResult ReadExactly(std::span<ExactSample> into, std::size_t* count) {
        std::vector<StereoSample> samples(into.size());
        const CodecResult result = Read(samples, count);
        std::ranges::transform(samples, into.begin(), [](StereoSample sample) {
            return ExactSample{sample.left / 32768.f, sample.right / 32768.f};
        });
        return result;
    }
    /// Of a file that was opened at its own rate: Read() then gives the rate of a CD from the
    /// beginning on, as it would if the recording were one file.
    virtual CodecResult Join(PlaceInRecording) { return CodecResult::ok; }
};
template <>
inline constexpr GUID idOf<ICodecDecoder> = "{55A23C0B-6B53-4C52-8E3B-0F1E6B4D5A11}"_guid;

/// Its quality and the file's tags are properties, set before it is opened.
struct ICodecEncoder : ICodecProperties {
    /// Under its name the file appears with Finish(), and replaces one that is there.
    virtual CodecResult Open(std::u16string_view path, DWORD flags) = 0;
    virtual CodecResult Write(std::span<const StereoSample> samples) = 0;
    virtual CodecResult Finish() = 0;
    /// Leaves nothing behind of a file that isn't finished.
    virtual CodecResult Close() = 0;
};
template <>
inline constexpr GUID idOf<ICodecEncoder> = "{2D7B1E0A-93C5-4E0F-8B66-5B0C8E1F7C27}"_guid;

/// An installed codec. What it offers, and for which files, stands in its properties.
struct ICodecComponent : ICodecProperties {
    virtual CodecResult CreateDecoderObject(ComPtr<ICodecDecoder>* decoder) = 0;
    virtual CodecResult CreateEncoderObject(ComPtr<ICodecEncoder>* encoder) = 0;
    virtual CodecResult CreateHandlerObject(std::u16string_view path,
                                            ComPtr<ICodecObject>* handler) = 0;
    /// Null once there is nobody left to report to.
    virtual CodecResult SetCallback(ICodecCallback* callback) = 0;
    virtual CodecResult CreateNamedCodecObject(ComPtr<ICodecProperties>* codec) = 0;
};
template <>
inline constexpr GUID idOf<ICodecComponent> = "{276672DE-F293-42EC-9FB2-1629766C8357}"_guid;

/// The codecs that were installed when it was made. Lookups take the first that fits, in the order
/// of installation.
struct ICodecManager : ICodecObject {
    virtual CodecResult AdviseCallback(const GUID& id, ICodecObject* sink) = 0;
    /// Goes by an id of its own, kRemovedCallback.
    virtual CodecResult UnadviseCallback(const GUID& id, ICodecCallback* sink) = 0;
    virtual CodecResult GetDecoderCount(DWORD* count) = 0;
    virtual CodecResult CreateDecodersForFile(std::u16string_view path,
                                              std::vector<ComPtr<ICodecDecoder>>* decoders) = 0;
    virtual CodecResult CreateDecoderForFile(std::u16string_view path,
                                             ComPtr<ICodecDecoder>* decoder) = 0;
    virtual CodecResult CreateDecoder(DWORD index, ComPtr<ICodecDecoder>* decoder) = 0;
    virtual CodecResult GetEncoderCount(DWORD* count) = 0;
    virtual CodecResult CreateEncoder(DWORD index, ComPtr<ICodecEncoder>* encoder) = 0;
    virtual CodecResult CreateHandlerForFile(std::u16string_view path,
                                             ComPtr<ICodecObject>* handler) = 0;
    /// `info` and `properties` may be null.
    virtual CodecResult GetFileInfo(std::u16string_view path, ComPtr<ICodecProperties>* info,
                                    AudioProperties* properties) = 0;
    virtual CodecResult GetNamedCodecCount(DWORD* count) = 0;
    /// By the codec's name, or by that of a file.
    virtual CodecResult CreateNamedCodec(std::u16string_view name,
                                         ComPtr<ICodecProperties>* codec) = 0;
};
template <>
inline constexpr GUID idOf<ICodecManager> = "{A861CAD1-4E21-4823-A4DD-73F360816F76}"_guid;

inline constexpr GUID kCodecManagerClass = "{4C0ACA4C-72F8-4AB0-8101-8F5D32E6857C}"_guid;
inline constexpr GUID kRemovedCallback = "{081FBC10-F522-4241-9FDB-498E36ABAE26}"_guid;

namespace codec_property {

// Of a component.
inline constexpr DWORD kOffersDecoders = 0x30000001;
inline constexpr DWORD kOffersEncoders = 0x30000002;
inline constexpr DWORD kOffersNamedCodecs = 0x30000003;
inline constexpr DWORD kOffersHandlers = 0x30000004;
/// The extension of its files, or its name.
inline constexpr DWORD kKey = 0x34000004;
/// Handed on to its encoders.
inline constexpr DWORD kEncoderFlag = 0x30000005;

// Of an object that a component made.
/// The names of its formats.
inline constexpr DWORD kFormats = 0x34000001;
inline constexpr DWORD kFilterPath = 0x34050006;
inline constexpr DWORD kForceLocalLoading = 0x30050002;
/// Set before a decoder is asked for tags.
inline constexpr DWORD kWantsTags = 0x30100001;
/// Of an encoder: EncoderQuality.
inline constexpr DWORD kQuality = 0x32100002;

// Tags, in a decoder's bag or of an encoder.
inline constexpr DWORD kTitle = 0x04000008;
inline constexpr DWORD kArtist = 0x04000009;
inline constexpr DWORD kComposer = 0x0400000B;
inline constexpr DWORD kGenre = 0x0400000C;
inline constexpr DWORD kYear = 0x0400000D;
inline constexpr DWORD kComment = 0x0400000E;
inline constexpr DWORD kTrack = 0x0400000F;
inline constexpr DWORD kAlbum = 0x14900001;

/// Of the bag that GetFileInfo() makes: the length in CD frames.
inline constexpr DWORD kLength = 0x32000001;

}  // namespace codec_property

}  // namespace tovan
