#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Timecodes (SMPTE 12M, audio CD, film) before they are rounded to frames; seconds.h has the modes
/// and is what controls use.
namespace tovan::launcher {

/// Why a text is no time: the codes of the BR_X that says so.
enum class TimecodeError : int {
    mode = -4800,
    /// Drop-frame numbering leaves this one out.
    skippedFrame = -4801,
    frame = -4802,
    form = -4804,
    range = -4805,
    sampleRate = -4807,
};

/// Times from here on, 25 hours, can be neither written nor read.
inline constexpr double kTimecodeEnd = 90000;
/// 48 kHz, pulled down with the video.
inline constexpr double kTimecodeSampleRate = 47952.04795204796;

/// How much faster a mode runs than its name says.
double TimecodePullFactor(int mode);
/// 0 for a mode without frames.
double TimecodeFrameRate(int mode);
/// 0 for a mode that is not one of film.
int TimecodeFramesPerFoot(int mode);
/// How many frames a second times are rounded to.
double roundingRate(int mode);

struct TimecodeFields {
    int hours = 0;
    int minutes = 0;
    int seconds = 0;
    int frames = 0;
    /// Eightieths of a frame.
    int subframes = 0;
};

/// Splits a text into its fields, from the right: "5:12" is five seconds and twelve frames.
/// Subframes follow a dot, and "*" is half a frame. Throws a BR_X of the domain "TVer".
struct TCStringParser : TimecodeFields {
    /// `validate` also refuses numbers that the mode does not have.
    TCStringParser(std::u16string_view text, int mode, bool validate);

    bool hasHalfFrame = false;
    bool isNegative = false;
};

/// Throws a BR_X of the domain "TVer".
double TCString2Seconds(std::u16string_view text, int mode,
                        double sampleRate = kTimecodeSampleRate);

struct TimecodeStyle {
    bool withSubframes = false;
    double sampleRate = kTimecodeSampleRate;
    /// For the modes of CDs, whose minutes otherwise go on after 59.
    bool forceHours = false;
};

/// Nothing for a time out of range or a mode that means nothing.
std::optional<std::u16string> Seconds2TCString(double seconds, int mode,
                                               const TimecodeStyle& style = {});

}  // namespace tovan::launcher
