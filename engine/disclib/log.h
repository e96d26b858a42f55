#pragma once

#include <string>
#include <string_view>

namespace tovan::engine {

/// The log, a file in the engine's name, is for those who have to find out why a disc failed. It
/// goes on from one run of the program to the next, so that a user can still send it then.
///
/// Lines before this go nowhere.
void openLog(std::u16string_view folder);
/// In the suite's folder for data, unless it is open already.
void openLog();
/// Any thread may write.
void writeLog(std::u16string_view text);

}  // namespace tovan::engine
