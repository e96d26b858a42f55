#pragma once

#include <cstdint>
#include <exception>
#include <optional>
#include <string>
#include <string_view>

#include "platform/base/com_error.h"
#include "platform/base/types.h"

/// What the launcher's code throws. Whatever leaves a message handler ends in the one guard
/// (platform/window/error_guard.h); error_report.h makes of it what the user reads.
namespace tovan::launcher {

/// Where the codes of errors come from, as a four-character code: "MFer" is 0x4D466572. Every
/// domain counts its codes for itself.
struct ErrorDomain {
    consteval ErrorDomain(const char (&letters)[5])
        : fourCC(letters[0] << 24 | letters[1] << 16 | letters[2] << 8 | letters[3]) {}

    friend bool operator==(ErrorDomain, ErrorDomain) = default;

    std::uint32_t fourCC;
};

/// "File error"
std::u16string_view DomainName(ErrorDomain domain);
/// "FileErr", which stands before the code in what the user reads.
std::u16string_view DomainTag(ErrorDomain domain);

/// A code that only says that the user has cancelled. Nobody is told of that.
inline constexpr int kCancelled = -19012;

/// A failure with a code: `throw BR_X("OSer", GetLastError())`.
class BR_X : public std::exception, public ResultError {
  public:
    BR_X(ErrorDomain domain, int code);
    BR_X(ErrorDomain domain, int code, std::u16string_view text);

    ErrorDomain GetDomain() const { return domain_; }
    void SetDomain(ErrorDomain domain);
    int GetCode() const { return code_; }
    void SetCode(int code) { code_ = code; }
    /// Named at the end of the message.
    const std::u16string& GetFileName() const { return fileName_; }
    void SetFileName(std::u16string_view name) { fileName_ = name; }

    /// What went wrong; the domain's name until a text is set.
    std::u16string GetText() const;
    /// The same in UTF-8.
    const char* what() const noexcept override { return narrow_.c_str(); }
    /// E_ABORT for kCancelled, the system's reason where the code is one of its own, else E_FAIL.
    HRESULT result() const noexcept override;

    void SetText(std::u16string_view text);
    /// Puts in front what the failure means to the user, which makes the text a whole message.
    void PrependText(std::u16string_view text);

    /// Whether the text is a whole message, to be shown without header and code.
    bool HasText() const { return hasText_; }
    void SetHasText(bool hasText) { hasText_ = hasText; }

  private:
    ErrorDomain domain_;
    int code_;
    std::optional<std::u16string> text_;
    std::string narrow_;
    std::u16string fileName_;
    bool hasText_ = false;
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
struct TovanWin32Err : ResultError {
    explicit TovanWin32Err(DWORD error) : code(error) {}

    DWORD code;

    HRESULT result() const noexcept override { return HRESULT_FROM_WIN32(code); }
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
struct CancelException : ResultError {
    HRESULT result() const noexcept override { return E_ABORT; }
};

[[noreturn]] void ThrowOSError(int code);
[[noreturn]] void ThrowBRError(int code);
[[noreturn]] void ThrowDVDError(int code);
[[noreturn]] void ThrowDVDErrorText(int code, std::u16string_view text);
[[noreturn]] void ThrowFileError(int code, std::u16string_view path, std::uint64_t position = 0);
/// Passes the code 0 on and throws any other.
int ThrowFileErrorIf(int code, std::u16string_view text);

}  // namespace tovan::launcher
