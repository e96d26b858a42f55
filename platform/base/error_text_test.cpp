/*
 * Checks the error texts, their choice of language, and that each thread has its own last error.
 */
#include <gtest/gtest.h>

#include <thread>

#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/locale.h"

namespace tovan {
namespace {

TEST(ErrorText, EndsItsLineOnlyWhereTheSystemDoes) {
    const std::u16string text = AMGetErrorText(HRESULT_FROM_WIN32(ERROR_DISK_FULL));
    EXPECT_FALSE(text.empty());
    EXPECT_EQ(systemMessage(ERROR_DISK_FULL), text + u"\r\n");
    EXPECT_FALSE(AMGetErrorText(E_ACCESSDENIED).empty());
    EXPECT_EQ(systemMessage(4711), u"");
}

TEST(ErrorText, IsInTheUsersLanguageOrThatOfTheProgramsTexts) {
    setUserLocale("de_AT");
    EXPECT_EQ(AMGetErrorText(E_ACCESSDENIED), u"Dazu fehlt Ihnen die Berechtigung.");
    // There is no Greek text, so the English one is used.
    setUserLocale("el_GR");
    EXPECT_EQ(AMGetErrorText(E_ACCESSDENIED), u"You have no permission to do this.");

    constexpr WORD kGerman = 0x0407;
    // The language of the program's texts outweighs the user's, which is still Greek here.
    setTextLanguage(kGerman);
    EXPECT_EQ(AMGetErrorText(E_ACCESSDENIED), u"Dazu fehlt Ihnen die Berechtigung.");
    setTextLanguage(0);
    setUserLocale("");
}

TEST(LastError, BelongsToItsThread) {
    SetLastError(ERROR_DISK_FULL);
    // The new thread starts without an error. join() lets it set its own before this thread looks
    // at the old one again.
    std::thread([] {
        EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
        SetLastError(ERROR_ACCESS_DENIED);
    }).join();
    EXPECT_EQ(GetLastError(), ERROR_DISK_FULL);
}

}  // namespace
}  // namespace tovan
