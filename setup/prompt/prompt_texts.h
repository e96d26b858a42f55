#pragma once

#include <string_view>

#include "platform/base/types.h"

namespace tovan::tennow {

struct PromptTexts {
    WORD language;
    /// Only tells apart the forms of a language that are written differently.
    UINT codePage;
    std::u16string_view caption;
    /// Holds "[ProductName]" and "[ProductVersion]".
    std::u16string_view question;
    std::u16string_view yes = u"&Yes";
    std::u16string_view no = u"&No";
};

/// For a code of three letters, such as "FRB"; for any other text, in the system's language.
/// English when there are none that fit.
const PromptTexts& SetPromptLanguage(std::u16string_view code);

}  // namespace tovan::tennow
