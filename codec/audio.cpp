/*
 * Finds codecs through the manager, and reads and writes audio files with them. Each step on a
 * file runs inside CoderInUse::use(), which skips it once an earlier one has failed, so a
 * constructor that fails shows in operator bool and in all later calls. Samples go from read() to
 * write(), tags from tags() to the writer's constructor, and finish() comes last.
 */
#include "codec/audio.h"

#include "codec/loader.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

// Reader and writer share this table: a tag without a row here is neither read nor written.
constexpr std::pair<DWORD, std::u16string AudioTags::*> kTags[] = {
    {codec_property::kTitle, &AudioTags::title}, {codec_property::kArtist, &AudioTags::artist},
    {codec_property::kAlbum, &AudioTags::album}, {codec_property::kGenre, &AudioTags::genre},
    {codec_property::kYear, &AudioTags::year},   {codec_property::kComment, &AudioTags::comment},
    {codec_property::kTrack, &AudioTags::track}, {codec_property::kComposer, &AudioTags::composer}};

/// The first object of a kind whose formats include the word, in upper case.
template <class Object>
ComPtr<Object> findFor(ICodecManager* manager, std::u16string_view word,
                       CodecResult (ICodecManager::*count)(DWORD*),
                       CodecResult (ICodecManager::*create)(DWORD, ComPtr<Object>*)) {
    DWORD objects = 0;
    if (manager) (manager->*count)(&objects);
    for (DWORD index = 0; index < objects; ++index) {
        ComPtr<Object> object;
        // Only the formats are turned to upper case here, so the caller brings the word in upper
        // case. It may stand anywhere in them.
        if ((manager->*create)(index, &object) == CodecResult::ok &&
            toUpper(textProperty(*object, codec_property::kFormats)).find(word) != word.npos) {
            return object;
        }
    }
    return {};
}

ComPtr<ICodecEncoder> findEncoder(ICodecManager* manager, EncoderType type) {
    // What to look for in an encoder's formats. A type without a row finds no encoder.
    static constexpr std::pair<EncoderType, std::u16string_view> words[] = {
        {ENCODER_MP3, u"MP3"},   {ENCODER_WAV, u"WAV"},      {ENCODER_WMA, u"WINDOWS"},
        {ENCODER_OGG, u"OGG"},   {ENCODER_ACC, u"AAC"},      {ENCODER_AC3, u"AC3"},
        {ENCODER_FLAC, u"FLAC"}, {ENCODER_MP3PRO, u"MP3PRO"}};
    for (const auto& [known, word] : words) {
        if (known == type) {
            return findFor(manager, word, &ICodecManager::GetEncoderCount,
                           &ICodecManager::CreateEncoder);
        }
    }
    return {};
}

}  // namespace

AudioCodecs::AudioCodecs() {
    ZmCreateInstance(kCodecManagerClass, &manager_);
}

bool AudioCodecs::canDecode(std::u16string_view type) const {
    // An empty word would be found in any formats, so it is refused before the search.
    return !type.empty() && findFor(manager(), toUpper(type), &ICodecManager::GetDecoderCount,
                                    &ICodecManager::CreateDecoder);
}

bool AudioCodecs::canEncode(EncoderType type) const {
    return static_cast<bool>(findEncoder(manager(), type));
}

AudioReader::AudioReader(const AudioCodecs& codecs, std::u16string_view path, For use) {
    const DWORD flags = use == For::information ? kOpenForInfo
                        : use == For::part      ? kOpenAtOwnRate
                                                : 0;
    decoder_.use([&](auto& decoder) {
        // Comes first, since manager() is null in this case and the next line calls through it.
        if (!codecs) return CodecResult::notInstalled;
        CodecResult result = codecs.manager()->CreateDecoderForFile(path, &decoder);
        if (result != CodecResult::ok) return result;
        result = decoder->Open(path, flags);
        return result == CodecResult::ok ? decoder->GetAudioProperties(&properties_) : result;
    });
}

AudioTags AudioReader::tags() {
    AudioTags tags;
    decoder_.use([&](auto& decoder) {
        ComPtr<ICodecProperties> found;
        decoder->SetBool(codec_property::kWantsTags, true);
        const CodecResult result = decoder->GetTags(&found);
        // The failure stays in decoder_, so a reader that couldn't get its tags gives no sound
        // afterwards either.
        if (result != CodecResult::ok) return result;
        for (const auto& [id, tag] : kTags) tags.*tag = textProperty(*found, id);
        return result;
    });
    return tags;
}

std::optional<std::size_t> AudioReader::read(std::span<StereoSample> into, bool* isDamaged) {
    return readBy([&](auto& decoder, auto* count) { return decoder->Read(into, count); },
                  isDamaged);
}

std::optional<std::size_t> AudioReader::read(std::span<ExactSample> into) {
    return readBy([&](auto& decoder, auto* count) { return decoder->ReadExactly(into, count); },
                  nullptr);
}

template <class Read>
std::optional<std::size_t> AudioReader::readBy(Read read, bool* isDamaged) {
    std::size_t count = 0;
    bool isSilent = false;
    const bool isRead = decoder_.use([&](auto& decoder) {
        const CodecResult result = read(decoder, &count);
        // Damage comes as ERROR_INVALID_DATA together with a count, and is turned into ok so that
        // use() keeps the decoder for the next read. With a count of 0 the error is final.
        isSilent = result == fileFailure(ERROR_INVALID_DATA) && count > 0;
        return isSilent ? CodecResult::ok : result;
    });
    if (isDamaged) *isDamaged = isSilent;
    // Say 500 samples come with damage: who passed isDamaged gets 500 and true, others get nothing
    // and ERROR_INVALID_DATA, but can read on. After other failures use() has already set the
    // error.
    if (isRead && (isDamaged || !isSilent)) return count;
    if (isRead) SetLastError(ERROR_INVALID_DATA);
    return std::nullopt;
}

bool AudioReader::seek(std::uint64_t sample) {
    // A codec that can't seek answers with a failure, and that ends the reader for good.
    return decoder_.use([&](auto& decoder) { return decoder->Seek(sample); });
}

bool AudioReader::join(PlaceInRecording place) {
    return decoder_.use([&](auto& decoder) {
        const CodecResult result = decoder->Join(std::move(place));
        // Asked for again, because joining can change the rate and the length.
        return result == CodecResult::ok ? decoder->GetAudioProperties(&properties_) : result;
    });
}

AudioWriter::AudioWriter(const AudioCodecs& codecs, std::u16string_view path, EncoderChoice choice,
                         const AudioTags& tags) {
    encoder_.use([&](auto& encoder) {
        encoder = findEncoder(codecs.manager(), choice.type);
        // Also the way out without a manager, as findFor() then counts no objects.
        if (!encoder) return fileFailure(ERROR_NOT_SUPPORTED);
        encoder->SetLong(codec_property::kQuality, static_cast<LONG>(choice.quality));
        for (const auto& [id, tag] : kTags) encoder->SetString(id, tags.*tag);
        return encoder->Open(path, 0);
    });
}

bool AudioWriter::write(std::span<const StereoSample> samples) {
    return encoder_.use([&](auto& encoder) { return encoder->Write(samples); });
}

bool AudioWriter::finish() {
    // After a failed write() the encoder isn't called any more, so a file that lacks samples can't
    // be finished.
    return encoder_.use([](auto& encoder) { return encoder->Finish(); });
}

}  // namespace tovan
