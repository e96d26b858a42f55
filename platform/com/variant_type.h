#pragma once

#include <concepts>

#include "platform/base/types.h"

namespace tovan {

/// What a VARIANT holds. VT_ARRAY and VT_BYREF are added to the type of the elements or of the
/// value referred to.
using VARTYPE = WORD;
enum : VARTYPE {
    VT_EMPTY = 0,
    VT_I2 = 2,
    VT_I4 = 3,
    VT_BSTR = 8,
    VT_DISPATCH = 9,
    VT_ERROR = 10,
    VT_BOOL = 11,
    VT_VARIANT = 12,
    VT_UNKNOWN = 13,
    VT_UI1 = 17,
    VT_ARRAY = 0x2000,
    VT_BYREF = 0x4000,
};

/// A truth value as components exchange it: -1 is true, and everything else is false, 1 included.
class VARIANT_BOOL {
  public:
    constexpr VARIANT_BOOL() = default;
    template <std::same_as<bool> Bool>
    constexpr VARIANT_BOOL(Bool value) : value_(value ? -1 : 0) {}
    constexpr explicit VARIANT_BOOL(std::int16_t raw) : value_(raw) {}

    constexpr operator bool() const { return value_ == -1; }
    constexpr std::int16_t raw() const { return value_; }

  private:
    std::int16_t value_ = 0;
};
inline constexpr VARIANT_BOOL VARIANT_TRUE = true;
inline constexpr VARIANT_BOOL VARIANT_FALSE = false;

}  // namespace tovan
