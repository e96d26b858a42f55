#pragma once

#include <string>
#include <string_view>

namespace tovan::launcher {

/// A file of error messages, in UTF-16. Every line is "<code> = <text>"; a code may be hexadecimal,
/// as in "x80004005".
class CErrorMapFile {
  public:
    /// A file that cannot be read counts as empty.
    explicit CErrorMapFile(std::u16string_view path);

    /// The text of the first line with the code; empty when there is none.
    std::u16string FindMessage(int code) const;

  private:
    std::u16string content_;
};

}  // namespace tovan::launcher
