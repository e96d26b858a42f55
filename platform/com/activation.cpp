#include "platform/com/activation.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/system/modules.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

using GetClassObject = HRESULT(const GUID& classId, const GUID& id, void** factory);
using CanUnloadNow = HRESULT();

/// The libraries that have been loaded for their classes, each counted once. Loading one may create
/// objects of others.
struct Servers {
    std::recursive_mutex loading;
    std::map<GUID, CreateObject> builtIn;
    std::vector<HMODULE> loaded;

    /// Classes may be built in before main() begins.
    static Servers& known() {
        static Servers servers;
        return servers;
    }
};

GetClassObject* loadServer(std::u16string_view path) {
    const HMODULE module = LoadLibrary(path);
    if (!module) throw HRESULT_FROM_WIN32(GetLastError());
    auto* const getClassObject = entry<GetClassObject>(module, "DllGetClassObject");
    auto& loaded = Servers::known().loaded;
    if (getClassObject && std::ranges::find(loaded, module) == loaded.end()) {
        loaded.push_back(module);
    } else {
        FreeLibrary(module);
    }
    if (!getClassObject) throw HRESULT_FROM_WIN32(ERROR_PROC_NOT_FOUND);
    return getClassObject;
}

ComPtr<IClassFactory> findFactory(const GUID& classId) {
    Servers& servers = Servers::known();
    std::scoped_lock lock(servers.loading);
    if (const auto known = servers.builtIn.find(classId); known != servers.builtIn.end()) {
        return makeObject<ClassFactory>(known->second);
    }
    const auto entered = RegistryKey::open(
        Hive::classesRoot, u"CLSID\\" + StringFromGUID2(classId) + u"\\InprocServer32");
    const auto path = entered ? entered.text(u"") : std::nullopt;
    if (!path) throw REGDB_E_CLASSNOTREG;

    auto* const getClassObject = loadServer(*path);
    ComPtr<IClassFactory> factory;
    const HRESULT found = receive(
        &factory, [&](const GUID& id, void** to) { return getClassObject(classId, id, to); });
    CheckError(found == CLASS_E_CLASSNOTAVAILABLE ? REGDB_E_CLASSNOTREG : found);
    return factory;
}

std::atomic<int> threads{0};
thread_local int timesBegun = 0;

}  // namespace

HRESULT CoCreateInstance(const GUID& classId, const GUID& id, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    return resultOf([&] { return findFactory(classId)->CreateInstance(nullptr, id, object); });
}

HRESULT CLSIDFromProgID(std::u16string_view progId, GUID* classId) {
    if (!classId) return E_POINTER;
    const auto key = RegistryKey::open(Hive::classesRoot, std::u16string(progId) + u"\\CLSID");
    const auto text = key ? key.text(u"") : std::nullopt;
    const auto found = text ? parseGuid<char16_t>(*text) : std::nullopt;
    if (!found) return CO_E_CLASSSTRING;
    *classId = *found;
    return S_OK;
}

void registerBuiltInClass(const GUID& classId, CreateObject create) {
    Servers& servers = Servers::known();
    std::scoped_lock lock(servers.loading);
    servers.builtIn[classId] = create;
}

void CoFreeUnusedLibraries() {
    Servers& servers = Servers::known();
    std::scoped_lock lock(servers.loading);
    std::erase_if(servers.loaded, [](HMODULE module) {
        auto* const canUnloadNow = entry<CanUnloadNow>(module, "DllCanUnloadNow");
        return canUnloadNow && canUnloadNow() == S_OK && FreeLibrary(module);
    });
}

HRESULT CoInitialize() {
    if (timesBegun++ > 0) return S_FALSE;
    ++threads;
    return S_OK;
}

void CoUninitialize() {
    if (timesBegun == 0 || --timesBegun > 0) return;
    if (--threads == 0) CoFreeUnusedLibraries();
}

}  // namespace tovan
