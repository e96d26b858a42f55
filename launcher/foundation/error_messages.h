#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace tovan::launcher {

/// What codes of errors mean to the user. The texts stand in files beside the program, where they
/// can be corrected without building it: in the folder "Error Strings" or "ErrorMessages", and
/// there in "ENU" or "ENU\Win".
class ErrorMessages {
  public:
    explicit ErrorMessages(std::u16string_view programFolder);

    /// What the files of a domain (errors.h) say about a code: the first text, with those of the
    /// other files in parentheses. Empty when none knows it.
    std::u16string find(std::string_view domain, int code) const;

    /// Of the texts that belong to no domain: how a message begins, and what is said of errors
    /// without a code.
    std::u16string findGeneral(int code, std::u16string_view fallback) const;

  private:
    std::u16string findIn(std::u16string_view file, int code) const;

    std::u16string folder_;
};

/// Reads a file of such texts, which is UTF-16. Every line is "<code> = <text>"; a code may be
/// hexadecimal, as in "x80004005". The first line with the code counts.
std::u16string findErrorMessage(std::span<const std::byte> file, int code);

}  // namespace tovan::launcher
