#include "plugins/audio/dialogs/cd_properties.h"

#include <algorithm>

namespace tovan::brantor {
namespace {

/// In a pattern "9" stands for a digit, "A" for a letter and "X" for either.
bool isEmptyOrFits(std::u16string_view code, std::string_view pattern) {
    return code.empty() || std::ranges::equal(code, pattern, [](char16_t given, char wanted) {
               const bool isDigit = given >= u'0' && given <= u'9';
               const bool isLetter =
                   (given >= u'A' && given <= u'Z') || (given >= u'a' && given <= u'z');
               return (isDigit && wanted != 'A') || (isLetter && wanted != '9');
           });
}

}  // namespace

bool isValidUpc(std::u16string_view upc) {
    return isEmptyOrFits(upc, "9999999999999");
}

bool isValidIsrc(std::u16string_view isrc) {
    return isEmptyOrFits(isrc, "AAXXX9999999");
}

}  // namespace tovan::brantor
