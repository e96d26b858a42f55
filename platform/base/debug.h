#pragma once

#include <string_view>

/// For those who look into trouble: the terminal that the program was started from, and logs.
namespace tovan {

/// Writes the text to stderr as it is.
void OutputDebugString(std::u16string_view text);
/// Where reportTrouble() goes. It may be called on any thread, until it is taken away again.
using TroubleLog = void (*)(std::u16string_view line);
void addTroubleLog(TroubleLog log);
void removeTroubleLog(TroubleLog log);
/// Tells all logs why something went wrong where no caller or user learns more than that it did.
void reportTrouble(std::string_view reason) noexcept;

/// From here on standard output shows every text at once.
void AllocConsole();

}  // namespace tovan
