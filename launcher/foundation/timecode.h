#pragma once

#include <string>
#include <string_view>

/// The texts of times, before they are rounded to frames; see seconds.h.
namespace tovan::launcher {

/// Why a text is no time: the codes of the BR_X that says so.
enum class TimecodeError : int {
    mode = -4800,
    /// Drop-frame numbering leaves this one out.
    skippedFrame = -4801,
    frame = -4802,
    form = -4804,
    range = -4805,
};

/// Times from here on, 25 hours, can be neither written nor read.
inline constexpr double kTimecodeEnd = 90000;

/// How many frames a second times are rounded to.
double roundingRate(int mode);

/// Of a time before the end. Empty for a mode that means nothing.
std::u16string writeTimecode(double seconds, int mode);
/// Throws a BR_X of the domain "DVer".
double readTimecode(std::u16string_view text, int mode);

}  // namespace tovan::launcher
