#include "codec/loader.h"
#include "codec/manager/codec_manager.h"
#include "platform/system/modules.h"

using namespace tovan;
using namespace tovan::pelagor;

/// There are no factories: every call makes a manager of its own.
MODULE_ENTRY CodecResult DllZmGetClassObject(const GUID& classId, const GUID& interfaceId,
                                             void** object) {
    if (!object) return CodecResult::invalidArgument;
    *object = nullptr;
    if (classId != kCodecManagerClass) return CodecResult::unknown;
    return guarded(
        [&] { return ComPtr<ICodecManager>(new CCodecMain)->QueryInterface(interfaceId, object); });
}

// Both answer 1 whatever happens; that the manager is there shows when it is made.

MODULE_ENTRY HRESULT DllRegisterServer() {
    registerCodecClass(kCodecManagerClass, ownLibrary());
    return S_FALSE;
}

MODULE_ENTRY HRESULT DllUnregisterServer() {
    unregisterCodecClass(kCodecManagerClass);
    return S_FALSE;
}

MODULE_ENTRY void moduleDetached(HMODULE) {
    ComponentLoaderShutdown();
}
