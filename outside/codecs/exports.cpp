/*
 * Serves as the library's entry points, through which codecs are installed, removed and created.
 * All of them work from the table of codecs::formats(): registering and unregistering walk through
 * it, and a request for a class object looks up the class id in it. No state is kept between the
 * calls, apart from FFmpeg's log level.
 */
#include <algorithm>

#include "codec/registration.h"
#include "outside/codecs/codec_objects.h"
#include "outside/codecs/media.h"
#include "platform/system/modules.h"

using namespace tovan;

/// FFmpeg would report on stderr what the results tell already.
MODULE_ENTRY void DllZmInitialize(int) {
    av_log_set_level(AV_LOG_QUIET);
}

MODULE_ENTRY CodecResult DllZmGetClassObject(const GUID& classId, const GUID& interfaceId,
                                             void** object) {
    if (!object) return CodecResult::invalidArgument;
    *object = nullptr;
    const auto formats = codecs::formats();
    // `formats` refers to a static table, so the found entry outlives this call.
    const auto format = std::ranges::find(formats, classId, &codecs::Format::classId);
    if (format == formats.end()) return CodecResult::unknown;
    return guarded([&] { return codecs::makeCodec(*format)->QueryInterface(interfaceId, object); });
}

/// Installs the codecs for everybody.
MODULE_ENTRY HRESULT DllRegisterServer() {
    const std::u16string library = ownLibrary();
    const bool installed = std::ranges::all_of(codecs::formats(), [&](const auto& format) {
        return installCodec(format.classId, library);
    });
    // all_of stops at the first codec that fails, so the last error is still that one's; codecs
    // installed before it stay installed.
    return installed ? S_OK : HRESULT_FROM_WIN32(GetLastError());
}

MODULE_ENTRY HRESULT DllUnregisterServer() {
    for (const auto& format : codecs::formats()) uninstallCodec(format.classId);
    return S_OK;
}
