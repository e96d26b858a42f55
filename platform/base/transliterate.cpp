#include "platform/base/transliterate.h"

#include <unicode/translit.h>

#include <algorithm>
#include <memory>

namespace tovan {

std::u16string transliterateToLatin1(std::u16string_view text) {
    if (std::ranges::all_of(text, [](char16_t c) { return c <= 0xFF; })) {
        return std::u16string(text);
    }
    // Han characters would be read as Chinese, whatever their language.
    const icu::UnicodeString steps(
        u"NFC; [[^\\u0000-\\u00FF]-[:Han:]] Any-Latin; NFC; [^\\u0000-\\u00FF] Latin-ASCII");
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::Transliterator> transliterator(
        icu::Transliterator::createInstance(steps, UTRANS_FORWARD, status));
    icu::UnicodeString result(text.data(), static_cast<std::int32_t>(text.size()));
    if (U_SUCCESS(status)) transliterator->transliterate(result);
    return {result.getBuffer(), static_cast<std::size_t>(result.length())};
}

}  // namespace tovan
