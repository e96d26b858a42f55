#include "codec/manager/testing/test_codecs.h"

#include <stdexcept>

#include "codec/codecs.h"
#include "codec/property_object.h"
#include "platform/system/modules.h"

namespace tovan::test_codecs {
namespace {

using enum CodecResult;

class Decoder final : public PropertyObject<ICodecDecoder> {
  public:
    explicit Decoder(std::u16string_view name) { SetString(codec_property::kFormats, name); }
    void destroy() override { delete this; }
    CodecResult Open(std::u16string_view path, DWORD flags) override {
        return path.starts_with(u"C:\\") && flags == kOpenForInfo ? ok : failed;
    }
    CodecResult Read(std::span<StereoSample>, std::size_t*) override { return failed; }
    CodecResult GetInfo(std::int64_t* cdFrames) override {
        *cdFrames = 0x100000002;
        return ok;
    }
    CodecResult Close() override { return ok; }
    CodecResult GetTags(ComPtr<ICodecProperties>*) override { return failed; }
    CodecResult GetAudioProperties(AudioProperties* properties) override {
        properties->channels = 2;
        return ok;
    }
};

struct Codec {
    GUID id;
    std::u16string_view name;
    std::u16string_view key;
    DWORD offers;
};
constexpr Codec kCodecs[] = {
    {kFirst, u"first", u"mp3", codec_property::kOffersDecoders},
    {kSecond, u"second", u"MP3", codec_property::kOffersDecoders},
    {kNamed, u"named", u"windows", codec_property::kOffersNamedCodecs},
    {kHandler, u"handler", u"mp2", codec_property::kOffersHandlers},
    {kThrowsWhenUsed, u"throws", u"bad", codec_property::kOffersDecoders},
};

class Component final : public PropertyObject<ICodecComponent> {
  public:
    explicit Component(const Codec& codec) : codec_(codec) {
        SetString(codec_property::kKey, codec.key);
        SetBool(codec.offers, true);
    }
    void destroy() override { delete this; }

    CodecResult CreateDecoderObject(ComPtr<ICodecDecoder>* decoder) override {
        if (codec_.id == kThrowsWhenUsed) throw std::runtime_error("no decoder");
        *decoder = new Decoder(codec_.name);
        if (callback_) callback_->CallbackFirst(kDecoderMade, decoder->get());
        return ok;
    }
    CodecResult CreateEncoderObject(ComPtr<ICodecEncoder>*) override { return failed; }
    CodecResult CreateHandlerObject(std::u16string_view, ComPtr<ICodecObject>* handler) override {
        *handler = new Decoder(codec_.name);
        return ok;
    }
    CodecResult SetCallback(ICodecCallback* callback) override {
        callback_ = callback;
        return ok;
    }
    CodecResult CreateNamedCodecObject(ComPtr<ICodecProperties>* codec) override {
        *codec = new Decoder(codec_.name);
        return ok;
    }

  private:
    const Codec& codec_;
    ICodecCallback* callback_ = nullptr;
};

}  // namespace

MODULE_ENTRY CodecResult DllZmGetClassObject(const GUID& classId, const GUID& id, void** object) {
    const auto codec = std::ranges::find(kCodecs, classId, &Codec::id);
    if (codec == std::end(kCodecs)) throw std::runtime_error("no codec");
    return ComPtr<ICodecComponent>(new Component(*codec))->QueryInterface(id, object);
}

}  // namespace tovan::test_codecs
