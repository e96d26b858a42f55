#pragma once

#include "platform/base/types.h"

namespace tovan {

/// Whether the values of an enumeration are bits that go together: `NMT_DISC | NMT_BLANK`.
template <class Enum>
inline constexpr bool isFlags = false;
template <class Enum>
concept Flags = isFlags<Enum>;

template <Flags Enum>
constexpr Enum operator|(Enum a, Enum b) {
    return static_cast<Enum>(static_cast<DWORD>(a) | static_cast<DWORD>(b));
}
template <Flags Enum>
constexpr Enum operator&(Enum a, Enum b) {
    return static_cast<Enum>(static_cast<DWORD>(a) & static_cast<DWORD>(b));
}
template <Flags Enum>
constexpr Enum operator~(Enum a) {
    return static_cast<Enum>(~static_cast<DWORD>(a));
}
template <Flags Enum>
constexpr Enum& operator|=(Enum& a, Enum b) {
    return a = a | b;
}

}  // namespace tovan
