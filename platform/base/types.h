#pragma once

#include <cstdint>

/// The numbers that the platform's calls, messages and stored data are made of.
namespace tovan {

using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using DWORD = std::uint32_t;
using LONG = std::int32_t;
using UINT = std::uint32_t;

/// Wide enough for a pointer: messages carry objects, texts and item data.
using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;

constexpr WORD LOWORD(std::uintptr_t value) {
    return static_cast<WORD>(value);
}
constexpr WORD HIWORD(std::uintptr_t value) {
    return static_cast<WORD>(value >> 16);
}
constexpr DWORD MAKELONG(WORD low, WORD high) {
    return low | static_cast<DWORD>(high) << 16;
}

}  // namespace tovan
