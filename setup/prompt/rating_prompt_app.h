#pragma once

#include "setup/prompt/switches.h"

namespace tovan::tennow {

/// Tennow: asks whether to install over an earlier version, or compares the rating of the installed
/// module with that of a setup file.
class RatingPromptApp {
  public:
    static constexpr int kRatedHighEnough = 0;
    static constexpr int kNoSetupFile = 2;
    /// An exit status has 8 bits, so the caller sees 144.
    static constexpr int kRatedLower = 1168;

    explicit RatingPromptApp(Switches switches) : switches_(std::move(switches)) {}

    /// The exit code: one of the above, or for the prompt IDYES or IDNO.
    int InitInstance() const;
    std::u16string question() const;

  private:
    int ShowPreviousVersionPrompt() const;
    int CheckModuleRating() const;

    const Switches switches_;
};

}  // namespace tovan::tennow
