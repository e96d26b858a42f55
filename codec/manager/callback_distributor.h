#pragma once

#include "codec/callback.h"
#include "codec/property_object.h"

namespace tovan::pelagor {

/// Passes what the codecs report on to every sink, one event at a time. It belongs to its manager
/// and lives as long; counting does nothing.
class CAC3CallbackDistribute final
    : public WithProperties<PropertyOperations<ComponentObjectBase<ICodecCallback>>> {
  public:
    DWORD AddRef() override { return 0; }
    DWORD Release() override { return 0; }
    void destroy() override {}
    CodecResult CallbackFirst(DWORD event, ICodecProperties* details) override;
    CodecResult CallbackSecond(DWORD event, ICodecProperties* details) override;
    std::u16string_view GetClassName() const override { return u"CAC3CallbackDistribute"; }

    /// Sinks hear events in the order in which they came; one that came twice hears them twice. Not
    /// to be called from within a callback (re-entrant).
    CodecResult AddSink(const GUID& id, ICodecObject* sink);
    CodecResult RemoveSink(const ICodecCallback* sink);

  private:
    using Callback = CodecResult (ICodecCallback::*)(DWORD, ICodecProperties*);
    CodecResult distribute(Callback callback, DWORD event, ICodecProperties* details);

    std::recursive_mutex mutex_;
    std::vector<ComPtr<ICodecCallback>> sinks_;
};

}  // namespace tovan::pelagor
