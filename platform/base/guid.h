#pragma once

#include <array>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

#include "platform/base/types.h"

namespace tovan {

/// Names an interface, a class or anything else that must stay unique without being agreed on.
/// Ordered by its fields from left to right, all of them unsigned.
struct GUID {
    std::uint32_t data1 = 0;
    std::uint16_t data2 = 0;
    std::uint16_t data3 = 0;
    std::array<std::uint8_t, 8> data4{};

    friend constexpr auto operator<=>(const GUID&, const GUID&) = default;
};

/// "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}" in either case; nothing for any other text.
template <class Char>
constexpr std::optional<GUID> parseGuid(std::basic_string_view<Char> text) {
    constexpr std::string_view shape = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";
    if (text.size() != shape.size()) return std::nullopt;
    std::array<std::uint8_t, 32> digits{};
    std::size_t count = 0;
    for (std::size_t i = 0; i < shape.size(); ++i) {
        const auto c = static_cast<std::uint32_t>(text[i]);
        if (shape[i] != 'x') {
            if (c != static_cast<std::uint32_t>(shape[i])) return std::nullopt;
        } else if (c >= '0' && c <= '9') {
            digits[count++] = static_cast<std::uint8_t>(c - '0');
        } else if ((c | 0x20) >= 'a' && (c | 0x20) <= 'f') {
            digits[count++] = static_cast<std::uint8_t>((c | 0x20) - 'a' + 10);
        } else {
            return std::nullopt;
        }
    }
    const auto number = [&](std::size_t first, std::size_t length) {
        std::uint32_t value = 0;
        for (std::size_t i = first; i < first + length; ++i) value = value << 4 | digits[i];
        return value;
    };
    GUID guid{number(0, 8),
              static_cast<std::uint16_t>(number(8, 4)),
              static_cast<std::uint16_t>(number(12, 4)),
              {}};
    for (std::size_t i = 0; i < 8; ++i) {
        guid.data4[i] = static_cast<std::uint8_t>(number(16 + 2 * i, 2));
    }
    return guid;
}

/// A GUID written in the code, checked by the compiler: "{45BB636B-...}"_guid.
consteval GUID operator""_guid(const char* text, std::size_t length) {
    return parseGuid(std::string_view(text, length)).value();
}

GUID CoCreateGuid();
/// The form with braces and upper-case digits, 38 characters.
std::u16string StringFromGUID2(const GUID& guid);

}  // namespace tovan
