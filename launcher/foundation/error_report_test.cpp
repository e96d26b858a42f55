/*
 * Runs errors of many types through userMessage() and compares the full wording. A temporary
 * folder plays the program's folder, and the tests write message files into it in several
 * encodings; without files the built-in words are expected. Other tests use the texts that come
 * with the program, check that open messages don't repeat, and check which result code an
 * exception becomes at a component's border.
 */
#include "launcher/foundation/error_report.h"

#include <gmock/gmock.h>

#include <new>
#include <stdexcept>

#include "launcher/foundation/errors.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/com_error.h"
#include "platform/base/last_error.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

class Errors : public testing::Test {
  protected:
    enum class Encoding { lowFirst, highFirst, narrow };

    void writeMessages(const std::string& name, std::u16string_view text,
                       Encoding encoding = Encoding::lowFirst) {
        // Only lowFirst has a byte-order mark. The other two begin with the text at once and are
        // read as big-endian.
        std::string bytes = encoding == Encoding::lowFirst ? "\xFF\xFE" : "";
        for (const char16_t c : text) {
            const char low = static_cast<char>(c), high = static_cast<char>(c >> 8);
            if (encoding == Encoding::highFirst) bytes += high;
            bytes += low;
            if (encoding == Encoding::lowFirst) bytes += high;
        }
        program_.write("Error Strings/ENU/" + name, bytes);
    }

    template <class Error>
    std::optional<std::u16string> message(const Error& error) const {
        // A new finder each time, because the constructor looks for the folder only once and the
        // first call in a test may come before any file is written.
        const CErrorMessageFinder messages(program_.path(u""));
        return userMessage(std::make_exception_ptr(error), messages);
    }

    TemporaryFolder program_;
};

TEST_F(Errors, AreExplainedByTheFilesBesideTheProgram) {
    const BR_X denied("OSer", 5);
    const std::u16string start = u"Could not complete the last command because:  ";
    // There are no files yet, so the name of the domain is the text.
    EXPECT_EQ(message(denied), start + u"OS error (OSErr, 5)");

    // Codes are compared as whole numbers, so 15 is passed over, and of the two lines for 5 the
    // first one counts.
    writeMessages("OSErrMessages.txt", u"15 = No.\r\n5 = Access denied.\r\n5 = Later.\r\n");
    EXPECT_EQ(message(denied), start + u"Access denied. (OSErr, 5)");
    // This file lies only in "Win". Its name comes after that of the system's file in the row for
    // "OSer", which puts its text in parentheses.
    writeMessages("Win/TovanCommonErrMessages.txt", u"5 = Drive in use.");
    EXPECT_EQ(message(denied),
              start + u"Access denied. (possible other causes are \"Drive in use.\") (OSErr, 5)");

    // Single bytes are read in pairs: "5" and the space after it become U+3520, so no line has the
    // code 5. The other file's text moves up to the front.
    writeMessages("OSErrMessages.txt", u"5 = Access denied.\n", Encoding::narrow);
    EXPECT_EQ(message(denied), start + u"Drive in use. (OSErr, 5)");
    // Has no mark and ends its line with U+2028, which must not show up in the message.
    writeMessages("OSErrMessages.txt", u"5 = Non acc\u00E8s \u2126\u2028", Encoding::highFirst);
    writeMessages("HighLevelErrMessages.txt", u"-900 = Sorry: ");
    // Leaves a file with nothing but its mark, which adds no other cause.
    writeMessages("Win/TovanCommonErrMessages.txt", u"");
    EXPECT_EQ(message(denied), u"Sorry: Non acc\u00E8s \u2126 (OSErr, 5)");
}

TEST_F(Errors, HaveCodesInManyForms) {
    writeMessages(
        "OSErrMessages.txt",
        u"Codes of the system\r\n  -19013\t=  a = b \r\nx80004005 = failed\r\n12=glued\r\n");
    const auto find = [&](int code) {
        return CErrorMessageFinder(program_.path(u"")).GetFirstMessage(code, "OSer", u"");
    };
    // Only the first "=" is taken away. The second one and the space at the end belong to the
    // text.
    EXPECT_EQ(find(-19013), u"a = b ");
    // E_FAIL is 0x80004005, a negative int, and must match the hexadecimal form in the file.
    EXPECT_EQ(find(E_FAIL), u"failed");
    // With no space around the "=", the text is swallowed together with the code.
    EXPECT_EQ(find(12), u"");
    EXPECT_EQ(find(13), u"");
}

TEST_F(Errors, OfEveryKindHaveWords) {
    const SuiteTexts texts;
    const std::u16string start = u"Could not complete the last command because:  ";

    // A file error puts path and position after the code; the next case has neither and ends with
    // the code.
    EXPECT_EQ(message(FileError(-16019, u"C:\\a.txt", 4096)),
              start + u"File error (FileErr, -16019), File: C:\\a.txt, Position:4096");
    EXPECT_EQ(message(FileError(-16019, u"")), start + u"File error (FileErr, -16019)");
    EXPECT_EQ(message(BR_X("DVer", 7, u"Too late")), start + u"Too late (DVDErr, 7)");
    // A domain that is in no table still gets a name and a tag.
    EXPECT_EQ(message(BR_X("none", 7)), start + u"Unknown error (UnknownErr, 7)");
    BR_X named("OSer", 5);
    // No text was set, so both the message and what() follow the new domain.
    named.SetDomain("BRer");
    named.SetFileName(u"list.txt");
    EXPECT_STREQ(named.what(), "BR error");
    EXPECT_EQ(message(named), start + u"BR error (BRErr, 5) (list.txt)");
    // An empty text that was set is not the same as none: the domain's name no longer stands in
    // for it, and the message falls back to the unknown error.
    named.SetText(u"");
    EXPECT_STREQ(named.what(), "");
    EXPECT_EQ(message(named), start + u"Unknown error (BRErr, 5) (list.txt)");
    BR_X explained("OSer", 5);
    // There is no cause yet, so this text stands alone. The next call puts its own before it with
    // " : ", and the result is shown without header and code.
    explained.PrependText(u"The list is gone");
    explained.PrependText(u"Not saved");
    EXPECT_EQ(message(explained), u"Not saved : The list is gone");
    EXPECT_STREQ(explained.what(), "Not saved : The list is gone");

    EXPECT_EQ(message(BR_X("MFer", kCancelled)), std::nullopt);
    EXPECT_EQ(message(CancelException()), std::nullopt);

    EXPECT_EQ(message(TovanWin32Err{ERROR_DISK_FULL}),
              u"There is not enough space on the disk.\r\n");
    EXPECT_EQ(message(TovanUIErr{1077, u"12"}), u"12\u00A0KB");
    // With the id -1 the text is used as it is, and its "%1" is not replaced.
    EXPECT_EQ(message(TovanUIErr{-1, u"100%1"}), u"100%1");
    // The message comes out empty here, so userMessage() puts the one for unknown errors in its
    // place.
    EXPECT_EQ(message(TovanUIErr{1}), start + u"Unknown error");

    EXPECT_EQ(message(_com_error(E_FAIL)), u"The operation failed. (comError, 80004005)");
    // A bare HRESULT is caught by its type and reads like the _com_error with the same code.
    EXPECT_EQ(message(E_FAIL), u"The operation failed. (comError, 80004005)");
    EXPECT_EQ(message(_com_error(makeResult(0x80041234))), u"Unknown error (comError, 80041234)");
    EXPECT_EQ(message(std::runtime_error("\xC3\xA9")), start + u"\u00E9");
    // A thrown number of another type reaches the last handler, which takes anything.
    EXPECT_EQ(message(3.5), start + u"Unknown error");
    writeMessages("HighLevelErrMessages.txt", u"-10 = No memory.\r\n-15 = A mistake:\r\n");
    EXPECT_EQ(message(std::bad_alloc()), u"No memory.");
    // out_of_range is a logic_error, so its own words follow the text for -15 after a space.
    EXPECT_EQ(message(std::out_of_range("at 5")), u"A mistake: at 5");
}

TEST_F(Errors, AreExplainedThroughAShortcutToo) {
    writeMessages("OSErrMessages.txt", u"5 = Access denied.");
    // Takes away the folder that would be preferred. The link bears the last name in the list, so
    // the three before it must be passed over.
    std::filesystem::rename(program_.host() / "Error Strings", program_.host() / "elsewhere");
    std::filesystem::create_directory_symlink("elsewhere", program_.host() / "ErrorMessages.lnk");
    EXPECT_EQ(CErrorMessageFinder(program_.path(u"")).GetMessage(5, "OSer"), u"Access denied.");
}

TEST(ErrorMessages, ComeWithTheProgram) {
    const std::pair<void (*)(), std::u16string_view> cases[] = {
        {[] { ThrowDVDError(-4802); }, u"The number of the frame is too high. (DVDErr, -4802)"},
        {[] { ThrowOSError(ERROR_WRITE_PROTECT); }, u"The disk is write-protected. (OSErr, 19)"},
        {[] { ThrowFileErrorIf(-16016, u"File locked"); },
         u"The file is locked. (FileErr, -16016)"},
        {[] { ThrowFileError(-19027, u"C:\\a"); },
         u"another place. (FileErr, -19027), File: C:\\a"},
        {[] { ThrowBRError(1); }, u"try again. (BRErr, 1)"},
    };
    for (const auto& [fail, end] : cases) {
        try {
            fail();
            ADD_FAILURE();
        } catch (const BR_X& error) {
            // Only the end is compared, which leaves the header open. The handler's reference to
            // BR_X doesn't cut the error down: current_exception() still holds the FileError with
            // its path.
            EXPECT_TRUE(userMessage(std::current_exception())->ends_with(end)) << error.GetCode();
        }
    }
    EXPECT_EQ(ThrowFileErrorIf(0, u"No error"), 0);
}

// The first "paint" is open while its box reports "paint" again, which is refused, and "other",
// which is shown. Inside that one both are open and refused. Afterwards the list is empty, so the
// last "paint" is shown once more.
TEST(ShowingErrors, ShowsAMessageOnceAtATime) {
    std::vector<std::u16string> shown;
    ErrorReporter report = showingErrors([&](const std::u16string& message) {
        shown.push_back(message);
        // The window behind the box fails to paint, and something else fails as well.
        report(std::make_exception_ptr(TovanUIErr{-1, u"paint"}));
        // The third box reports only "paint", which keeps a second "other" out of the expected
        // list.
        if (shown.size() < 3) report(std::make_exception_ptr(TovanUIErr{-1, u"other"}));
    });
    report(std::make_exception_ptr(BR_X("OSer", kCancelled)));
    report(std::make_exception_ptr(TovanUIErr{-1, u"paint"}));
    EXPECT_THAT(shown, ElementsAre(u"paint", u"other"));
    report(std::make_exception_ptr(TovanUIErr{-1, u"paint"}));
    EXPECT_THAT(shown, ElementsAre(u"paint", u"other", u"paint"));
}

TEST_F(Errors, KeepTheirReasonAtTheBorderOfAComponent) {
    const auto arriving = [](const auto& error) { return resultOf([&] { throw error; }); };
    // ERROR_DISK_FULL is 112, or 0x70, which HRESULT_FROM_WIN32 puts into the low half of
    // 0x80070000.
    constexpr HRESULT kDiskFull = makeResult(0x80070070);
    EXPECT_EQ(arriving(TovanWin32Err{ERROR_DISK_FULL}), kDiskFull);
    EXPECT_EQ(arriving(FileError(ERROR_DISK_FULL, u"C:\\a")), kDiskFull);
    EXPECT_EQ(arriving(CancelException()), E_ABORT);
    // The code for cancelling outweighs the type: even a file error with it counts as an abort.
    EXPECT_EQ(arriving(FileError(kCancelled, u"C:\\a")), E_ABORT);
    EXPECT_EQ(arriving(FileError(-16019, u"C:\\a")), E_FAIL);
    EXPECT_EQ(arriving(BR_X("BRer", 1)), E_FAIL);
    // A failure whose code was lost is still no success.
    EXPECT_EQ(arriving(TovanWin32Err{0}), E_FAIL);
}

}  // namespace
}  // namespace tovan::launcher
