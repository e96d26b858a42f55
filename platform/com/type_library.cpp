#include "platform/com/type_library.h"

#include <mutex>
#include <set>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/installed_files.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

/// Libraries that are known to be registered: every call by number asks.
struct Known {
    std::mutex changing;
    std::set<GUID> libraries;
};
Known known;

std::u16string keyOf(const TypeLibrary& library) {
    return u"TypeLib\\" + StringFromGUID2(library.id);
}

}  // namespace

HRESULT RegisterTypeLib(const TypeLibrary& library, std::u16string_view path) {
    const auto version = RegistryKey::create(Hive::classesRoot, keyOf(library) + u"\\1.0");
    const auto file = version ? version.create(u"0\\win32") : RegistryKey();
    const std::u16string place = registeredPath(path);
    const bool written = file && version.set(u"", library.name) && file.set(u"", place) &&
                         version.create(u"HELPDIR").set(u"", parentFolder(place));
    return written ? S_OK : HRESULT_FROM_WIN32(GetLastError());
}

HRESULT UnRegisterTypeLib(const TypeLibrary& library) {
    std::scoped_lock lock(known.changing);
    known.libraries.erase(library.id);
    const bool deleted = RegistryKey::open(Hive::classesRoot, u"").deleteTree(keyOf(library));
    return deleted ? S_OK : TYPE_E_LIBNOTREGISTERED;
}

bool isRegistered(const TypeLibrary& library) {
    std::scoped_lock lock(known.changing);
    if (known.libraries.contains(library.id)) return true;
    if (!RegistryKey::open(Hive::classesRoot, keyOf(library))) return false;
    known.libraries.insert(library.id);
    return true;
}

}  // namespace tovan
