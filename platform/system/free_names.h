#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

namespace tovan {

/// The name with the insertion before its extension. What stands before both is cut off where
/// neither the host nor a disc would take the whole, or where it has too many letters.
std::u16string fittingName(std::u16string_view name, std::u16string_view insertion = {},
                           std::size_t mostLetters = 255);

/// Gives every file that goes into one folder a name of its own, so that none takes the place of
/// another on any system: neither case nor the way in which an accent is written makes a
/// difference.
class FreeNames {
  public:
    explicit FreeNames(std::size_t mostLetters = 255) : mostLetters_(mostLetters) {}
    /// The name itself or, when it was given before, one with a number: "read me (2).txt".
    std::u16string take(std::u16string_view name);
    /// False when it was given before.
    bool takeAsItIs(std::u16string_view name);

  private:
    std::size_t mostLetters_;
    /// Names that were given, and the last number that was tried for each.
    std::unordered_map<std::u16string, int> given_;
};

}  // namespace tovan
