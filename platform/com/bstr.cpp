/*
 * Allocates, reads and frees strings whose pointer leads to the characters, while the heap block
 * begins kPrefix bytes earlier with the length in bytes. Allocation and destruction must agree on
 * that offset and on malloc and free.
 */
#include "platform/com/bstr.h"

#include <cstdlib>
#include <cstring>
#include <limits>

#include "platform/base/com_error.h"

namespace tovan {
namespace {

using Length = std::uint32_t;
// Keeps the characters aligned, whatever the length's own size.
constexpr std::size_t kPrefix = sizeof(Length);

}  // namespace

BSTR::~BSTR() {
    if (raw_) std::free(reinterpret_cast<std::byte*>(raw_) - kPrefix);
}

std::u16string_view BSTR::read(const char16_t* raw) {
    if (!raw) return {};
    Length bytes;
    std::memcpy(&bytes, reinterpret_cast<const std::byte*>(raw) - kPrefix, sizeof bytes);
    // The stored length decides, not the first NUL: 6 bytes give 3 characters.
    return {raw, bytes / sizeof(char16_t)};
}

char16_t* BSTR::allocate(std::u16string_view text) {
    if (text.empty()) return nullptr;
    // Keeps the byte count within Length: 2147483647 characters at most, 4294967294 bytes.
    if (text.size() > std::numeric_limits<Length>::max() / sizeof(char16_t))
        throw _com_error(E_OUTOFMEMORY);
    const auto bytes = static_cast<Length>(text.size() * sizeof(char16_t));
    auto* block = static_cast<std::byte*>(std::malloc(kPrefix + bytes + sizeof(char16_t)));
    if (!block) throw _com_error(E_OUTOFMEMORY);
    std::memcpy(block, &bytes, sizeof bytes);
    auto* raw = reinterpret_cast<char16_t*>(block + kPrefix);
    std::memcpy(raw, text.data(), bytes);
    raw[text.size()] = u'\0';
    return raw;
}

}  // namespace tovan
