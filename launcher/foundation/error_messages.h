#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "launcher/foundation/errors.h"
#include "platform/base/com_error.h"

namespace tovan::launcher {

/// The domain of the texts that messages begin with, and of those for errors without a code.
inline constexpr ErrorDomain kHighLevelDomain = "HLer";
enum HighLevelText : int {
    kUnknownErrorText = -1,
    kOutOfMemoryText = -10,
    kLogicErrorText = -15,
    kMessageHeaderText = -900,
    kFurtherCausesText = -901,
};

/// What errors mean to the user. The texts stand in files beside the program, where they can be
/// corrected without building it: in the folder "Error Strings" or "ErrorMessages", and there in
/// the language's, such as "ENU" or "ENU\Win". Whatever is missing there has a built-in stand-in.
class CErrorMessageFinder {
  public:
    CErrorMessageFinder();
    explicit CErrorMessageFinder(std::u16string_view programFolder);

    // Whole messages
    std::u16string GetExceptionMessage(const BR_X& error) const;
    std::u16string GetStdExceptionMessage(const std::exception& error) const;
    std::u16string GetUnknownErrorMessage() const;
    std::u16string GetComErrorMessage(const _com_error& error) const;

    /// What the files say about a code, else the error's own text, else that it is unknown.
    std::u16string GetMessage(int code, ErrorDomain domain, std::u16string_view ownText = {}) const;
    /// What the first of the domain's files says, with the texts of the others in parentheses.
    std::optional<std::u16string> GetAllMessages(int code, ErrorDomain domain) const;
    std::u16string GetFirstMessage(int code, ErrorDomain domain,
                                   std::u16string_view fallback) const;
    std::u16string PrependHeader(std::u16string_view text) const;

    /// The full path; empty when there is no such file.
    std::u16string FindMessageFile(std::u16string_view name) const;
    static std::u16string FindInFile(int code, std::u16string_view path);

  private:
    std::u16string folder_;
};

using CWinErrorMessageFinder = CErrorMessageFinder;

}  // namespace tovan::launcher
