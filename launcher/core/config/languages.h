#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/types.h"

namespace tovan::launcher {

/// A language into which the suite may be translated.
struct Language {
    /// Such as "ENU".
    std::u16string_view code;
    /// As the skins count.
    int index = 0;
    /// 0 for one that the media library does not know.
    WORD lcid = 0;
    /// The primary language id for which the skin has fonts of their own, else 0.
    int fontLanguage = 0;

    std::u16string libraryName() const { return u"Mainr" + std::u16string(code) + u".dll"; }
};

/// In any case.
std::optional<Language> findLanguage(std::u16string_view code);
/// The installed language that is nearest to the user's; English when none is.
Language languageOfUser();

}  // namespace tovan::launcher
