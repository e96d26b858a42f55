#pragma once

#include <array>
#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

#include "platform/base/types.h"

/// What the launcher's code throws. Whatever leaves a message handler ends in the one guard
/// (platform/window/error_guard.h); error_report.h makes of it what the user reads.
namespace tovan::launcher {

/// Where the codes of errors come from. Every domain counts its codes for itself.
struct ErrorDomain {
    /// Four characters.
    std::string_view id;
    std::u16string_view name;
    /// Stands before the code in what the user reads.
    std::u16string_view tag;
    /// The files that may know what a code means, the likeliest first; see error_messages.h.
    std::array<std::u16string_view, 5> files;
};

/// One without a name of its own for an id that nobody knows.
const ErrorDomain& errorDomain(std::string_view id);

/// A code that only says that the user has cancelled. Nobody is told of that.
inline constexpr int kCancelled = -19012;

/// A failure with a code: `throw BR_X("OSer", GetLastError())`.
class BR_X : public std::exception {
  public:
    BR_X(std::string_view domain, int code, std::u16string text = {});

    const ErrorDomain& domain() const { return domain_; }
    int code() const { return code_; }
    /// What went wrong; without a text of its own the domain's name.
    std::u16string text() const { return text_.empty() ? std::u16string(domain_.name) : text_; }
    /// The same in UTF-8.
    const char* what() const noexcept override { return narrow_.c_str(); }

    /// Puts in front what the failure means to the user. He then reads the text alone, without a
    /// code.
    void PrependText(std::u16string_view text);
    bool isForUser() const { return isForUser_; }

  private:
    const ErrorDomain& domain_;
    int code_;
    std::u16string text_;
    std::string narrow_;
    bool isForUser_ = false;
};

/// A failure with a file, and the place in it where that matters.
class FileError : public BR_X {
  public:
    FileError(int code, std::u16string path, std::uint64_t position = 0);

    const std::u16string& path() const { return path_; }
    std::uint64_t position() const { return position_; }

  private:
    std::u16string path_;
    std::uint64_t position_;
};

/// One of the codes of last_error.h.
struct TovanWin32Err {
    DWORD code = 0;

    std::u16string GetErrorText() const;
};

/// A message out of the language library.
struct TovanUIErr {
    /// -1 when the text is the whole message.
    int id = -1;
    /// Stands where the message says "%1".
    std::u16string text;

    std::u16string GetErrorText() const;
};

/// The user has cancelled.
struct CancelException {};

}  // namespace tovan::launcher
