#pragma once

#include <functional>

#include "platform/com/com_ptr.h"

namespace tovan::launcher {

/// Calls a method of a plug-in, which may lack the interface (E_NOINTERFACE) and may even throw.
template <class Interface, class Method, class... Arguments>
HRESULT callPlugin(const ComPtr<Interface>& object, Method method, Arguments&&... arguments) {
    if (!object) return E_NOINTERFACE;
    return resultOf(
        [&] { return std::invoke(method, *object, std::forward<Arguments>(arguments)...); });
}

}  // namespace tovan::launcher
