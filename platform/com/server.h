#pragma once

#include "platform/com/registration.h"
#include "platform/system/modules.h"

/// Makes a library a server: one source file of it includes this header and lists its classes. That
/// is all it takes to register the library and to create its objects.
///
///     const Server tovan::thisServer{
///         .name = u"Ostrel",
///         .appId = "{1F0A...}"_guid,
///         .library = kOstrelLibrary,
///         .classes = {{kEngineClass, u"EngineQv", createSingleton<EngineObject>},
///                     {kTrackClass, u"TrackQv", createObject<TrackObject>}},
///     };
namespace tovan {

/// Defined by the library itself.
[[gnu::visibility("hidden")]] extern const Server thisServer;

// The entries by which others find the classes. They are defined here, so a second source file that
// includes this header makes the library fail to link.
MODULE_ENTRY HRESULT DllGetClassObject(const GUID& classId, const GUID& id, void** factory) {
    if (!factory) return E_POINTER;
    *factory = nullptr;
    for (const ServerClass& each : thisServer.classes) {
        if (each.id != classId || !each.create) continue;
        return resultOf(
            [&] { return makeObject<ClassFactory>(each.create)->QueryInterface(id, factory); });
    }
    return CLASS_E_CLASSNOTAVAILABLE;
}

/// S_OK when nothing of the library is in use.
MODULE_ENTRY HRESULT DllCanUnloadNow() {
    return libraryUses == 0 ? S_OK : S_FALSE;
}

MODULE_ENTRY HRESULT DllRegisterServer() {
    return registerServer(thisServer, GetModuleFileName(moduleOf(&thisServer)));
}

MODULE_ENTRY HRESULT DllUnregisterServer() {
    return unregisterServer(thisServer);
}

}  // namespace tovan
