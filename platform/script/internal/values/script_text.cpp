/*
 * Builds a text by copying up to two runs of bytes into one block from the Budgeted allocator, so
 * that whole texts, joined ones and odd numbers of bytes all go the same way.
 */
#include "platform/script/internal/values/script_text.h"

#include <algorithm>

#include "platform/script/internal/budgeted.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {

Text::Text(std::string_view first, std::string_view second)
    : byteCount_(first.size() + second.size()) {
    if (byteCount_ == 0) return;
    // Rounds up, so 5 bytes get room for 3 characters; the limit is checked before memory is
    // taken.
    const std::size_t room = (byteCount_ + 1) / sizeof(char16_t);
    if (room > kLongestText) fail(Fault::textTooLong);
    const auto characters =
        std::allocate_shared_for_overwrite<char16_t[]>(Budgeted<char16_t>(), room);
    auto* const bytes = reinterpret_cast<char*>(characters.get());
    std::ranges::copy(second, std::ranges::copy(first, bytes).out);
    characters_ = characters;
}

Text::Text(std::u16string_view characters, std::nullptr_t)
    : Text({reinterpret_cast<const char*>(characters.data()), characters.size() * sizeof(char16_t)},
           {}) {}

Text Text::joined(const Text& a, const Text& b) {
    // Shares the other text's characters instead of copying them.
    if (a.empty() || b.empty()) return a.empty() ? b : a;
    return Text(a.bytes(), b.bytes());
}

Text Text::ofBytes(std::string_view bytes) {
    return Text(bytes, {});
}

}  // namespace tovan::script
