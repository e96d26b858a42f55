/*
 * Holds the table of languages and searches it by code or by the user's default language.
 * findLanguage() does not ask whether a language is installed, whereas languageOfUser() passes
 * over those whose library is not in the program folder.
 */
#include "launcher/core/config/languages.h"

#include "launcher/foundation/places.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

constexpr Language kEnglish{u"ENU", 2, 1033};
constexpr Language kLanguages[] = {
    {u"CHS", 0, 2052, 0x04},
    {u"CHT", 1, 1028},
    kEnglish,
    {u"FRA", 3, 1036},
    {u"DEU", 4, 1031},
    {u"ITA", 5, 1040},
    {u"JPN", 6, 1041, 0x11},
    {u"ESN", 7, 3082},
    {u"KOR", 8, 1042},
    {u"PTB", 9, 1046},
    {u"NLD", 10, 1043},
    {u"SVE", 11, 1053},
    {u"THA", 12},
    {u"PTG", 13, 2070, 0x16},
    {u"DAN", 14, 1030},
    {u"FIN", 15, 1035},
    {u"NOR", 16, 1044},
    {u"TRK", 17, 1055},
    {u"ARA", 18, 5121},
    {u"CSY", 19, 1029},
    {u"HEB", 20, 1037},
    {u"HUN", 21, 1038},
    {u"PLK", 22, 1045},
    {u"RUS", 23, 1049},
    {u"ELL", 24, 1032},
};

}  // namespace

std::optional<Language> findLanguage(std::u16string_view code) {
    for (const Language& language : kLanguages) {
        if (equalIgnoringCase(language.code, code)) return language;
    }
    return std::nullopt;
}

Language languageOfUser() {
    const WORD user = GetUserDefaultLangID();
    // Stays the answer when nothing matches, even if the English library itself is not there.
    Language nearest = kEnglish;
    for (const Language& language : kLanguages) {
        if (PRIMARYLANGID(language.lcid) != PRIMARYLANGID(user)) continue;
        if (!FileExists(GetProgramFolder() + language.libraryName())) continue;
        if (language.lcid == user) return language;
        // Only an exact match ends the search, so the last installed relative wins. For a user
        // with 3076 (0x0C04), both CHS (0x0804) and CHT (0x0404) share the primary language 0x04,
        // and CHT is returned if both are installed.
        nearest = language;
    }
    return nearest;
}

}  // namespace tovan::launcher
