#pragma once

#include <string_view>

#include "platform/base/locale.h"

namespace tovan {

/// What the platform says by itself, in the languages that it has.
struct SystemText {
    std::u16string_view english;
    std::u16string_view german;

    /// In the desktop's language.
    std::u16string_view get() const {
        constexpr WORD kGerman = 0x07;
        return PRIMARYLANGID(GetUserDefaultLangID()) == kGerman ? german : english;
    }
};

}  // namespace tovan
