#pragma once

#include <string>
#include <string_view>

namespace tovan {

/// How a library is entered into the registry: by its path from the program's folder if it stands
/// in or below that, where LoadLibrary() looks for it, so that the folder can be moved and copied.
std::u16string registeredPath(std::u16string_view path);

/// Has a library enter its classes, by its DllRegisterServer(); false when it cannot.
[[nodiscard]] bool registerLibrary(std::u16string_view name);

}  // namespace tovan
