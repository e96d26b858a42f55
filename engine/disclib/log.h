#pragma once

#include <string_view>

namespace tovan::engine {

/// Begins the engine's log anew, as a file in this folder. Before, lines go nowhere.
void openLog(std::u16string_view folder);
/// For those who have to find out why a disc failed. Any thread may write.
void writeLog(std::u16string_view text);

}  // namespace tovan::engine
