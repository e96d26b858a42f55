#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// How a library is entered into the registry: by its bare name if it stands in the program's
/// folder, where LoadLibrary() looks for it, so that the folder can be moved and copied.
std::u16string registeredPath(std::u16string_view path);

/// Has a library enter its classes, by its DllRegisterServer(); false when it cannot.
[[nodiscard]] bool registerLibrary(std::u16string_view name);

}  // namespace tovan
