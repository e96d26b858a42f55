#pragma once

#include <string_view>

#include "platform/base/locale.h"

namespace tovan {

/// What the platform says by itself, in the languages that it has.
struct SystemText {
    std::u16string_view english;
    std::u16string_view german;

    /// In the language of the program's texts.
    std::u16string_view get() const {
        constexpr WORD kGerman = 0x07;
        return PRIMARYLANGID(textLanguage()) == kGerman ? german : english;
    }
};

}  // namespace tovan
