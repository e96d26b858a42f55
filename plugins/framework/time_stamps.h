#pragma once

#include <string>
#include <string_view>

/// The present moment in names and texts, by the local clock.
namespace tovan::plugin {

/// "070315_1432".
std::u16string GetTimeStamp();
std::u16string GetShortDateString();
/// "<prefix>_031507_143205.zembo".
std::u16string MakeProjectFileName(std::u16string_view prefix);

}  // namespace tovan::plugin
