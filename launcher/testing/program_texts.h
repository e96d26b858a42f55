#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan::launcher {

using Texts = std::vector<std::u16string>;

/// What the launcher and its plug-ins can say in one language, without the names of what its user
/// has.
struct ProgramTexts {
    explicit ProgramTexts(std::u16string_view language);

    Texts all() const;

    /// Those for which disc images have words of their own.
    Texts ofRealDiscs;
    Texts others;
};

/// The words by which some texts are known, since no other has them.
class TellingWords {
  public:
    TellingWords(const Texts& texts, const Texts& others);

    /// The first of them in what a window shows; empty when there are none.
    std::u16string findIn(std::u16string_view shown) const;

  private:
    Texts words_;
};

}  // namespace tovan::launcher
