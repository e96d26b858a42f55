#pragma once

#include <concepts>
#include <utility>

#include "platform/base/com_error.h"

namespace tovan::launcher {

/// The body of a getter that a plug-in calls.
template <class Out, class Value>
HRESULT give(Out* out, Value&& value) noexcept {
    if (!out) return E_POINTER;
    return resultOf([&] {
        if constexpr (std::invocable<Value>) {
            *out = value();
        } else {
            *out = std::forward<Value>(value);
        }
    });
}

}  // namespace tovan::launcher
