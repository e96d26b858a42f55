#pragma once

#include <string>
#include <string_view>

#include "platform/base/time.h"

/// Moments in names and texts, by the local clock.
namespace tovan::plugin {

/// "3/15/2007 2:32 PM", as the user writes it.
std::u16string formatMoment(const SYSTEMTIME& local);

// The present

/// "070315_1432".
std::u16string GetTimeStamp();
/// Whether it tells any moment that way.
bool isTimeStamp(std::u16string_view name);
std::u16string GetShortDateString();
/// "<prefix>_031507_143205.zembo".
std::u16string MakeProjectFileName(std::u16string_view prefix);

}  // namespace tovan::plugin
