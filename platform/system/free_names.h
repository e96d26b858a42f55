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
/// another. Case makes no difference.
class FreeNames {
  public:
    /// The name itself or, when it was given before, one with a number: "read me (2).txt".
    std::u16string take(std::u16string_view name);

  private:
    /// Names that were given, and the last number that was tried for each.
    std::unordered_map<std::u16string, int> given_;
};

}  // namespace tovan
