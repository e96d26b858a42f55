#pragma once

#include <string_view>

#include "platform/base/guid.h"
#include "platform/base/hresult.h"

namespace tovan {

/// Names the interfaces that belong together. As long as it is registered, their members can be
/// called by number and name.
///
///     inline constexpr TypeLibrary kEngineLibrary{"{26F55AA0-...}"_guid, u"Engine 1.0 Type
///     Library"};
struct TypeLibrary {
    GUID id;
    std::u16string_view name;
};

/// `path` is the file that holds what the library describes. Its help lies beside it.
HRESULT RegisterTypeLib(const TypeLibrary& library, std::u16string_view path);
HRESULT UnRegisterTypeLib(const TypeLibrary& library);
bool isRegistered(const TypeLibrary& library);

}  // namespace tovan
