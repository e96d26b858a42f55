#include "codec/manager/callback_distributor.h"

namespace tovan::pelagor {

CodecResult CAC3CallbackDistribute::CallbackFirst(DWORD event, ICodecProperties* details) {
    return distribute(&ICodecCallback::CallbackFirst, event, details);
}

CodecResult CAC3CallbackDistribute::CallbackSecond(DWORD event, ICodecProperties* details) {
    return distribute(&ICodecCallback::CallbackSecond, event, details);
}

CodecResult CAC3CallbackDistribute::distribute(Callback callback, DWORD event,
                                               ICodecProperties* details) {
    const std::lock_guard locked(mutex_);
    CodecResult overall = CodecResult::notHandled;
    for (const auto& sink : sinks_) {
        const CodecResult result = (sink.get()->*callback)(event, details);
        if (result == CodecResult::notHandled) continue;
        details->SetLong(kSinksThatHandled, details->GetLong(kSinksThatHandled) + 1);
        details->SetLong(kLastSinkResult, static_cast<LONG>(result));
        // The first failure stays.
        if (overall == CodecResult::notHandled || overall == CodecResult::ok) overall = result;
    }
    return overall;
}

CodecResult CAC3CallbackDistribute::AddSink(const GUID& id, ICodecObject* sink) {
    const std::lock_guard locked(mutex_);
    ComPtr<ICodecCallback> found;
    const CodecResult result = receiveCodec(&found, id, [&](const GUID& wanted, void** object) {
        return sink->QueryInterface(wanted, object);
    });
    if (result == CodecResult::ok) sinks_.push_back(std::move(found));
    return result;
}

CodecResult CAC3CallbackDistribute::RemoveSink(const ICodecCallback* sink) {
    const std::lock_guard locked(mutex_);
    const auto place = std::ranges::find(sinks_, sink, &ComPtr<ICodecCallback>::get);
    if (place == sinks_.end()) return CodecResult::failed;
    sinks_.erase(place);
    return CodecResult::ok;
}

}  // namespace tovan::pelagor
