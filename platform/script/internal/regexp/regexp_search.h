#pragma once

#include <unicode/uregex.h>

#include "platform/script/internal/regexp/regexp_pattern.h"
#include "platform/script/internal/values/script_text.h"

namespace tovan::script {

/// Goes from one match to the next, over ICU. An interrupt ends it, since a pattern can have it try
/// ways without end. What it takes up meanwhile has a limit of its own.
class RegExpSearch {
  public:
    RegExpSearch(std::u16string_view pattern, const RegExpOptions& options, const Text& text);

    /// Whether there is one more.
    bool next();

    std::size_t begin() const { return static_cast<std::size_t>(beginOf(0)); }
    std::size_t end() const { return begin() + group(0).size(); }
    int groupCount() const;
    /// The whole is group 0. One that took no part is empty.
    std::u16string_view group(int number) const;

  private:
    std::int32_t beginOf(int group) const;

    const Text text_;
    icu::LocalURegularExpressionPointer expression_;
};

}  // namespace tovan::script
