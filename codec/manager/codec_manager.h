#pragma once

#include <mutex>
#include "codec/codecs.h"
#include "codec/manager/callback_distributor.h"
#include "codec/registration.h"

namespace tovan::pelagor {

class CCodecMain final
    : public ComponentObjectBase<ICodecManager, "{D8E9A85D-B06F-4AB7-81CF-CC2051B3CB5A}"_guid> {
  public:
    /// Notes what is installed. The codecs are loaded at the first question about them, for that
    /// takes longer than a program's start can spare; one that cannot be loaded is left out.
    CCodecMain() = default;
    ~CCodecMain();

    CodecResult AdviseCallback(const GUID& id, ICodecObject* sink) override;
    CodecResult UnadviseCallback(const GUID& id, ICodecCallback* sink) override;
    CodecResult GetDecoderCount(DWORD* count) override;
    CodecResult CreateDecodersForFile(std::u16string_view path,
                                      std::vector<ComPtr<ICodecDecoder>>* decoders) override;
    CodecResult CreateDecoderForFile(std::u16string_view path,
                                     ComPtr<ICodecDecoder>* decoder) override;
    CodecResult CreateDecoder(DWORD index, ComPtr<ICodecDecoder>* decoder) override;
    CodecResult GetEncoderCount(DWORD* count) override;
    CodecResult CreateEncoder(DWORD index, ComPtr<ICodecEncoder>* encoder) override;
    CodecResult CreateHandlerForFile(std::u16string_view path,
                                     ComPtr<ICodecObject>* handler) override;
    CodecResult GetFileInfo(std::u16string_view path, ComPtr<ICodecProperties>* info,
                            AudioProperties* properties) override;
    CodecResult GetNamedCodecCount(DWORD* count) override;
    CodecResult CreateNamedCodec(std::u16string_view name,
                                 ComPtr<ICodecProperties>* codec) override;

    void destroy() override { delete this; }
    std::u16string_view GetClassName() const override { return u"CCodecMain"; }

  private:
    struct CodecEntry {
        std::u16string key;
        CodecLoading loading;
        ComPtr<ICodecComponent> component;
    };
    using Codecs = std::vector<CodecEntry>;

    struct Lists {
        Codecs decoders;
        Codecs encoders;
        Codecs namedCodecs;
        Codecs handlers;
    };

    const Lists& lists();
    void load(const InstalledCodec& installed);

    const std::vector<InstalledCodec> installed_ = installedCodecs();
    std::once_flag loaded_;
    Lists lists_;
    // Ends before the codecs that report to it.
    CAC3CallbackDistribute callbacks_;
};

}  // namespace tovan::pelagor
