#include "launcher/foundation/kept_text.h"

#include <cstring>

#include "platform/system/files.h"

namespace tovan::launcher {

std::optional<std::u16string> readKeptText(std::u16string_view path) {
    const auto bytes = readFile(path);
    if (!bytes) return std::nullopt;
    std::u16string text(bytes->size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), bytes->data(), text.size() * sizeof(char16_t));
    return text;
}

bool keepText(std::u16string_view path, std::u16string_view text) {
    return replaceFile(path, std::as_bytes(std::span(text)));
}

}  // namespace tovan::launcher
