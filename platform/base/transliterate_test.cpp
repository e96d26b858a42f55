#include "platform/base/transliterate.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan {
namespace {

TEST(Latin1Spelling, IsReadOutLikeTheOriginal) {
    const std::pair<std::u16string_view, std::u16string_view> cases[] = {
        {u"Café “Łódź”", u"Café \"Lódz\""},
        {u"Щука, Чиж и шёлк", u"Shchuka, Chizh i shëlk"},
        {u"Любовь", u"Lyubov"},
        {u"Їжак: Київ", u"Yizhak: Kyyiv"},
        {u"Љубав", u"Ljubav"},
        {u"Μίκης Θεοδωράκης", u"Míkis Theodorákis"},
        {u"שלום ירושלים", u"shlom yroshlim"},
        {u"أم كلثوم، حبيبي", u"am klthum, hbibi"},
        {u"日本 live", u"日本 live"},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(transliterateToLatin1(text), expected) << toUtf8(text);
    }
}

}  // namespace
}  // namespace tovan
