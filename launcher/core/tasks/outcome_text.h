#pragma once

#include <string>
#include <string_view>

namespace tovan::launcher {

/// How a task's run has ended, as its pane and the small window show it.
struct OutcomeText {
    /// One sentence.
    std::u16string headline;
    /// All else that was said, such as what was left out and where the result is.
    std::u16string details;

    friend bool operator==(const OutcomeText&, const OutcomeText&) = default;
};

/// Plug-ins tell it in one text, whose first sentence says what came of the run.
OutcomeText outcomeText(std::u16string_view text);

}  // namespace tovan::launcher
