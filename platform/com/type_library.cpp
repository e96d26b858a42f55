#include "platform/com/type_library.h"

#include <mutex>
#include <set>

namespace tovan {
namespace {

std::mutex registering;
std::set<GUID> registered;

}  // namespace

HRESULT RegisterTypeLib(const TypeLibrary& library, std::u16string_view) {
    std::scoped_lock lock(registering);
    registered.insert(library.id);
    return S_OK;
}

HRESULT UnRegisterTypeLib(const TypeLibrary& library) {
    std::scoped_lock lock(registering);
    return registered.erase(library.id) ? S_OK : TYPE_E_LIBNOTREGISTERED;
}

bool isRegistered(const TypeLibrary& library) {
    std::scoped_lock lock(registering);
    return registered.contains(library.id);
}

}  // namespace tovan
