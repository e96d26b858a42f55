/*
 * Checks dates, times, language numbers and grouped numbers against the locale in force, chosen by
 * name or through environment variables. That locale belongs to the whole process, so each test
 * sets it before it asks for a text, and the fixture goes back to the environment when a test
 * ends.
 */
#include "platform/base/locale.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace tovan {
namespace {

class Locale : public testing::Test {
  protected:
    // Without this, the locale that one test chose would still hold for whatever runs next in the
    // process.
    ~Locale() override { setUserLocale(""); }
};

TEST_F(Locale, WritesDatesAndTimesAsTheUserDoes) {
    struct Case {
        const char* locale;
        WORD language;
        std::u16string_view date;
        std::u16string_view time;
    };
    // Day and month differ, so that their order shows: 3/7 in one locale, 07/03 in another.
    const SYSTEMTIME time{.year = 2009, .month = 3, .day = 7, .hour = 14, .minute = 5};
    for (const Case& c : {
             Case{"en_US.UTF-8", 0x0409, u"3/7/2009", u"2:05 PM"},
             Case{"en_GB", 0x0809, u"07/03/2009", u"14:05"},
             Case{"de", 0x0407, u"07.03.2009", u"14:05"},
             Case{"ja_JP", 0x0411, u"2009/03/07", u"14:05"},
             Case{"C.UTF-8", 0x0409, u"3/7/2009", u"2:05 PM"},
         }) {
        SCOPED_TRACE(c.locale);
        setUserLocale(c.locale);
        EXPECT_EQ(GetUserDefaultLangID(), c.language);
        EXPECT_EQ(GetUserDefaultLCID(), c.language);
        EXPECT_EQ(GetDateFormat(time), c.date);
        EXPECT_EQ(GetTimeFormat(time), c.time);
        // All fields are 0 here, and there is no month 0.
        EXPECT_EQ(GetDateFormat({}), u"");
    }
}

TEST_F(Locale, ComesFromTheEnvironmentKindByKind) {
    const char* all = std::getenv("LC_ALL");
    const std::string before = all ? all : "";
    // LC_ALL has to go first, since it would win over the LC_NUMERIC set next.
    unsetenv("LC_ALL");
    setenv("LC_NUMERIC", "de_DE.UTF-8", 1);
    setUserLocale("");
    EXPECT_EQ(GetNumberFormat(u"1234.5", 1), u"1.234,5");
    setenv("LC_ALL", "en_US.UTF-8", 1);
    setUserLocale("");
    EXPECT_EQ(GetNumberFormat(u"1234.5", 1), u"1,234.5");
    unsetenv("LC_NUMERIC");
    // Put back before the fixture's destructor reads the environment again.
    all ? setenv("LC_ALL", before.c_str(), 1) : unsetenv("LC_ALL");
}

TEST_F(Locale, GroupsNumbers) {
    struct Case {
        std::u16string_view number;
        std::size_t decimals;
        std::u16string_view text;
    };
    setUserLocale("en_US");
    // Rounding comes before grouping and sign: 999.96 with one decimal grows to 1,000.0, and -0.04
    // becomes .0 without parentheses.
    for (const Case& c : {
             Case{u"0.5", 1, u".5"},
             Case{u"0", 0, u"0"},
             Case{u"999", 0, u"999"},
             Case{u"18446744073709551615", 0, u"18,446,744,073,709,551,615"},
             Case{u"-1234", 2, u"(1,234.00)"},
             Case{u"999.96", 1, u"1,000.0"},
             Case{u"-0.04", 1, u".0"},
             Case{u"1 000", 0, u""},
             Case{u"", 0, u""},
         }) {
        EXPECT_EQ(GetNumberFormat(c.number, c.decimals), c.text);
    }
}

}  // namespace
}  // namespace tovan
