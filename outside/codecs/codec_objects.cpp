/*
 * Offers a sound format to the program as a codec object, which creates decoders and encoders for
 * it. Both hold their file in an optional that Open fills and Close empties; in between, their
 * calls go through withSound or a check of their own, which answers invalidArgument when nothing
 * is open. A decoder reads straight from the file until Join puts a JoinedSound in between, and
 * from then on samples, positions and properties are those of the joined sound. An encoder takes
 * its tags and quality from its own properties when it opens.
 */
#include "outside/codecs/codec_objects.h"

#include <optional>

#include "codec/property_object.h"
#include "outside/codecs/joined_sound.h"
#include "outside/codecs/sound_encoder.h"

namespace tovan::codecs {
namespace {

// The year has two names. An encoder passes its text on under both; a decoder looks at both in
// this order and sets the property from each that isn't empty.
constexpr std::pair<DWORD, const char*> kTags[] = {
    {codec_property::kTitle, "title"},      {codec_property::kArtist, "artist"},
    {codec_property::kAlbum, "album"},      {codec_property::kGenre, "genre"},
    {codec_property::kYear, "date"},        {codec_property::kYear, "WM/Year"},
    {codec_property::kComment, "comment"},  {codec_property::kTrack, "track"},
    {codec_property::kComposer, "composer"}};

class Decoder final : public PropertyObject<ICodecDecoder> {
  public:
    explicit Decoder(const Format& format) { SetString(codec_property::kFormats, format.names); }
    // The object deletes itself, so it must have been made with new.
    void destroy() override { delete this; }

    CodecResult Open(std::u16string_view path, DWORD flags) override {
        return guarded([&] {
            Close();
            using enum SoundFile::Use;
            // Information goes before the other uses if several flags are set. If opening throws,
            // sound_ stays empty and later calls are refused.
            sound_.emplace(path, flags & kOpenForInfo     ? information
                                 : flags & kOpenAtOwnRate ? soundAtOwnRate
                                                          : sound);
            // Sound of another rate is joined with an empty place, since joined sound comes at
            // kSamplesPerSecond. A caller who asked for the file's own rate gets it unchanged.
            const bool isAsWanted = flags & kOpenAtOwnRate || sound_->rate() == kSamplesPerSecond;
            return isAsWanted ? CodecResult::ok : Join({});
        });
    }

    CodecResult Read(std::span<StereoSample> into, std::size_t* count) override {
        // The count is set to 0 at once, because ReadExactly leaves it alone when it fails before
        // reading, and the conversion below relies on it.
        if (!count) return CodecResult::invalidArgument;
        *count = 0;
        exact_.resize(into.size());
        const CodecResult result = ReadExactly(exact_, count);
        // Converted whatever the result is, since damaged sound comes with a failure and still has
        // samples to play.
        std::ranges::transform(std::span(exact_).first(*count), into.begin(),
                               [](ExactSample sample) { return rounded(sample); });
        return result;
    }
    CodecResult ReadExactly(std::span<ExactSample> into, std::size_t* count) override {
        // Carried out of the call so that the count is stored first: the caller gets both the
        // samples and the news that the file is damaged.
        bool isDamaged = false;
        const CodecResult result = withSound(count, [&] {
            const SoundDecoder::Sound sound = joined_ ? joined_->read(into) : sound_->read(into);
            isDamaged = sound.isDamaged;
            return sound.samples;
        });
        return isDamaged ? fileFailure(ERROR_INVALID_DATA) : result;
    }

    CodecResult Seek(std::uint64_t sample) override {
        if (!sound_) return CodecResult::invalidArgument;
        return guarded([&] {
            // In joined sound the position counts joined samples; its seek answers with the one in
            // the file to which sound_ must go.
            sound_->seek(joined_ ? joined_->seek(sample) : sample);
            return CodecResult::ok;
        });
    }

    CodecResult Join(PlaceInRecording place) override {
        // A file can be joined only once after it is opened, and that includes the join that Open
        // makes for another rate.
        if (!sound_ || joined_) return CodecResult::invalidArgument;
        return guarded([&] {
            joined_.emplace(*sound_, std::move(place));
            // Brings the file and the joined sound to their common beginning.
            return Seek(0);
        });
    }

    CodecResult GetInfo(std::int64_t* cdFrames) override {
        return withSound(cdFrames, [&] { return properties().cdFrames(); });
    }

    CodecResult GetAudioProperties(AudioProperties* properties) override {
        // The parameter hides the method of the same name, hence this.
        return withSound(properties, [&] { return this->properties(); });
    }

    CodecResult GetTags(ComPtr<ICodecProperties>* tags) override {
        return withSound(tags, [&] {
            ComPtr<ICodecProperties> bag(new CodecPropertyBag);
            for (const auto& [id, name] : kTags) {
                // Tags that the file lacks stay unset in the bag instead of being set to empty
                // text.
                if (const auto text = sound_->tag(name); !text.empty()) bag->SetString(id, text);
            }
            return bag;
        });
    }

    CodecResult Close() override {
        // The joined sound was made from sound_, so it has to go first.
        joined_.reset();
        sound_.reset();
        return CodecResult::ok;
    }

  private:
    /// Answers with a value of the open file.
    template <class Value, class Get>
    CodecResult withSound(Value* answer, Get get) {
        // Also refuses a null answer. If get throws, the answer keeps its old value.
        if (!answer || !sound_) return CodecResult::invalidArgument;
        return guarded([&] {
            *answer = get();
            return CodecResult::ok;
        });
    }

    // What Join changes is replaced, the length in samples and the decoded rate; the rest still
    // describes the file.
    AudioProperties properties() const {
        AudioProperties found = sound_->properties();
        if (!joined_) return found;
        found.samples = joined_->samples();
        found.decodedRate = kSamplesPerSecond;
        return found;
    }

    // Stands before joined_ so that it is destroyed after it, in the same order as in Close.
    std::optional<SoundFile> sound_;
    /// Once it has a place in a recording.
    std::optional<JoinedSound> joined_;
    // Kept between calls of Read, which can then mostly do without a new allocation.
    std::vector<ExactSample> exact_;
};

class Encoder final : public PropertyObject<ICodecEncoder> {
  public:
    // The format must have an encoding, which CreateEncoderObject checks beforehand. It is copied,
    // so the encoder doesn't depend on the format later.
    explicit Encoder(const Format& format) : encoding_(*format.encoding) {
        SetString(codec_property::kFormats, format.names);
    }
    void destroy() override { delete this; }

    CodecResult Open(std::u16string_view path, DWORD) override {
        return guarded([&] {
            Tags tags;
            // Read once here, so tags and quality must be set before Open; later changes don't
            // reach this file.
            for (const auto& [id, name] : kTags) tags.emplace_back(name, textProperty(*this, id));
            sound_.reset();
            sound_.emplace(path, encoding_, static_cast<DWORD>(GetLong(codec_property::kQuality)),
                           tags);
            return CodecResult::ok;
        });
    }

    CodecResult Write(std::span<const StereoSample> samples) override {
        return withSound([&] { sound_->write(samples); });
    }

    CodecResult Finish() override {
        // The result is kept while the encoder is closed, which happens even if finishing fails. A
        // second call is therefore refused.
        const CodecResult result = withSound([&] { sound_->finish(); });
        Close();
        return result;
    }

    // Lets go of the encoder without calling finish, so a file that is to be completed needs
    // Finish instead.
    CodecResult Close() override {
        sound_.reset();
        return CodecResult::ok;
    }

  private:
    template <class Use>
    CodecResult withSound(Use use) {
        if (!sound_) return CodecResult::invalidArgument;
        return guarded([&] {
            use();
            return CodecResult::ok;
        });
    }

    const Encoding encoding_;
    std::optional<SoundEncoder> sound_;
};

class Codec final : public PropertyObject<ICodecComponent> {
  public:
    explicit Codec(const Format& format) : format_(format) {
        SetString(codec_property::kKey, format.extension);
        SetBool(codec_property::kOffersDecoders, true);
        // Agrees with CreateEncoderObject, which fails for a format without an encoding.
        SetBool(codec_property::kOffersEncoders, format.encoding.has_value());
    }
    void destroy() override { delete this; }

    CodecResult CreateDecoderObject(ComPtr<ICodecDecoder>* decoder) override {
        return guarded([&] {
            *decoder = new Decoder(format_);
            return CodecResult::ok;
        });
    }
    CodecResult CreateEncoderObject(ComPtr<ICodecEncoder>* encoder) override {
        if (!format_.encoding) return CodecResult::failed;
        return guarded([&] {
            *encoder = new Encoder(format_);
            return CodecResult::ok;
        });
    }
    CodecResult CreateHandlerObject(std::u16string_view, ComPtr<ICodecObject>*) override {
        return CodecResult::failed;
    }
    CodecResult CreateNamedCodecObject(ComPtr<ICodecProperties>*) override {
        return CodecResult::failed;
    }
    /// All there is to tell is in the results.
    CodecResult SetCallback(ICodecCallback*) override { return CodecResult::ok; }

  private:
    const Format& format_;
};

}  // namespace

// The codec keeps a reference to the format and uses it for each object it creates, so the format
// must outlive it.
ComPtr<ICodecComponent> makeCodec(const Format& format) {
    return new Codec(format);
}

}  // namespace tovan::codecs
