/*
 * Answers questions about the product from a configuration file that is loaded once, in the
 * constructor. flag() and number() both go through text(), so an empty value counts as missing for
 * them too.
 */
#include "launcher/core/config/product.h"

#include "platform/base/path_text.h"
#include "platform/base/text.h"

namespace tovan::launcher {

Product::Product(std::u16string_view folder) {
    file_.Load(joinPath(folder, u"pconfig.dcf"));
}

std::u16string Product::text(std::u16string_view key, std::u16string_view fallback) const {
    const std::u16string value = file_.GetValue(u"All", key);
    return value.empty() ? std::u16string(fallback) : value;
}

bool Product::flag(std::u16string_view key, bool fallback) const {
    const std::u16string value = text(key);
    // Any other text, such as "yes", gives the fallback just as a missing value does.
    return value == u"1" || (value != u"0" && fallback);
}

int Product::number(std::u16string_view key, int fallback) const {
    const std::u16string value = text(key);
    return value.empty() ? fallback : wcstol(value);
}

}  // namespace tovan::launcher
