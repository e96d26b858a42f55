#include "launcher/foundation/timecode.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/seconds.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

// Video runs slower than its name says by 1000 to 1001.
constexpr double kPulledDown = 0.9990009990009991;
constexpr double kNtsc = 29.970029970029973;
constexpr double kNtscFilm = 23.976023976023978;

constexpr double kSubframe = 0.0125;
constexpr int kSubframes = 80;
/// The hours of earlier times have more than two digits.
constexpr double kEarliest = -360000;

enum class Form { none, seconds, samples, clock, dropFrame, disc, film };

/// How a mode counts.
struct Counting {
    Form form = Form::none;
    /// Frames a second, before the pull.
    double nominalRate = 0;
    /// Frames that the numbers of a second go through, or those of a foot.
    double base = 0;
    double pull = 1;

    constexpr double rate() const { return nominalRate * pull; }
    bool hasFields() const {
        return form == Form::clock || form == Form::dropFrame || form == Form::disc;
    }
};

constexpr std::array<Counting, 27> kModes = [] {
    using enum Form;
    constexpr double kFilmPull = 0.999000999000999;
    std::array<Counting, 27> modes;
    modes[TC_SECONDS] = {seconds};
    modes[TC_SAMPLES] = {samples};
    modes[TC_24] = {clock, 24, 24};
    modes[TC_25] = {clock, 25, 25};
    modes[TC_30] = {clock, 30, 30};
    modes[TC_2997_NONDROP] = {clock, 30, 30, kPulledDown};
    modes[TC_23976_PULLDOWN] = {clock, kNtscFilm, kNtscFilm * kFilmPull, kFilmPull};
    modes[TC_2997_DROP] = {dropFrame, kNtsc, 30};
    modes[TC_30_DROP] = {dropFrame, kNtsc, 30, 1.001};
    modes[TC_CD] = modes[TC_CD_VIDEO] = {disc, 75, 75};
    modes[TC_FEET40] = modes[TC_FEET40_24] = {film, 24, 40};
    modes[TC_FEET16] = modes[TC_FEET16_24] = {film, 24, 16};
    modes[TC_FEET40_25] = {film, 25, 40};
    modes[TC_FEET16_25] = {film, 25, 16};
    modes[TC_FEET40_30] = {film, 30, 40};
    modes[TC_FEET16_30] = {film, 30, 16};
    modes[TC_FEET40_23976] = {film, 24, 40, kPulledDown};
    modes[TC_FEET16_23976] = {film, 24, 16, kPulledDown};
    return modes;
}();

Counting countingOf(int mode) {
    const bool known = mode >= 0 && mode < static_cast<int>(kModes.size());
    return known ? kModes[mode] : Counting();
}

/// The same, with a stand-in for the modes that only refer to a setting.
Counting resolvedCountingOf(int mode) {
    if (mode != TC_GLOBAL && mode != TC_DEFAULT) return countingOf(mode);
    DebugPrintf(u"WARNING!!!: INVALID USE OF GLOBAL TIMECODE\n");
    return countingOf(TC_2997_NONDROP);
}

[[noreturn]] void refuse(TimecodeError why) {
    using Reason = std::pair<TimecodeError, std::u16string_view>;
    constexpr Reason kReasons[] = {
        {TimecodeError::mode, u"Invalid timecode mode"},
        {TimecodeError::skippedFrame, u"Invalid frame number for dropframe mode"},
        {TimecodeError::frame, u"Invalid frame number"},
        {TimecodeError::form, u"Invalid timecode string"},
        {TimecodeError::range, u"Timecode value out of range"},
        {TimecodeError::sampleRate, u"Invalid sampling rate"},
    };
    throw BR_X("TVer", static_cast<int>(why),
               std::ranges::find(kReasons, why, &Reason::first)->second);
}

// Drop-frame numbering: every tenth minute has all its frames, the others lack two.
constexpr int kFramesPerMinute = 1800;
constexpr int kFramesPerShortMinute = kFramesPerMinute - 2;
constexpr int kFramesPerTenMinutes = kFramesPerMinute + 9 * kFramesPerShortMinute;
constexpr int kFramesPerHour = 6 * kFramesPerTenMinutes;

int dropFrameNumber(const TimecodeFields& fields) {
    const int minute = fields.minutes % 10;
    const int tens = fields.hours * kFramesPerHour + fields.minutes / 10 * kFramesPerTenMinutes;
    return tens + minute * kFramesPerMinute + fields.seconds * 30 + fields.frames - 2 * minute;
}

// Writing

int subframesOf(double frames) {
    return static_cast<int>(kSubframes * (frames - std::trunc(frames)));
}

TimecodeFields dropFrameFields(double exactFrame) {
    const int frame = static_cast<int>(exactFrame);
    const int hours = frame / kFramesPerHour;
    int minutes = frame % kFramesPerHour / kFramesPerTenMinutes * 10;
    int rest = frame % kFramesPerTenMinutes;
    if (rest >= kFramesPerMinute) {
        minutes += 1 + (rest - kFramesPerMinute) / kFramesPerShortMinute;
        // As if the two that it lacks were there.
        rest = (rest - kFramesPerMinute) % kFramesPerShortMinute + 2;
    }
    return {hours, minutes, rest / 30, rest % 30, subframesOf(exactFrame)};
}

TimecodeFields clockFields(double frame, double base) {
    const double perMinute = base * 60;
    const int hours = static_cast<int>(frame / (perMinute * 60));
    double rest = frame - hours * perMinute * 60;
    const int minutes = static_cast<int>(rest / perMinute);
    rest -= minutes * perMinute;
    const int seconds = static_cast<int>(rest / base);
    rest -= seconds * base;
    return {hours, minutes, seconds, static_cast<int>(rest), subframesOf(rest)};
}

/// The frame that shows at a time, ready to be cut off after the last digit that is written.
double frameAt(double time, int mode, double rate, const TimecodeStyle& style) {
    constexpr double kVideoRate = 30;
    if (mode == TC_CD_VIDEO) {
        return rate * std::trunc(time * kVideoRate + 0.5) / kVideoRate + kSubframe / 4;
    }
    return time * rate + (style.withSubframes ? kSubframe / 2 : 0.5);
}

std::u16string writeFields(const TimecodeFields& at, Form form, std::u16string_view sign,
                           bool forceHours) {
    if (form == Form::disc && !forceHours) {
        return format(u"%3s%02d:%02d:%02d", sign, at.hours * 60 + at.minutes, at.seconds,
                      at.frames);
    }
    return format(form == Form::dropFrame ? u"%s%02d;%02d;%02d;%02d" : u"%s%02d:%02d:%02d:%02d",
                  sign, at.hours, at.minutes, at.seconds, at.frames);
}

std::u16string writeFrames(double seconds, int mode, const Counting& counting,
                           const TimecodeStyle& style) {
    const std::u16string_view sign = seconds < 0 ? u"-" : u"";
    const double frame = frameAt(std::abs(seconds), mode, counting.rate(), style);
    const auto finished = [&](const std::u16string& text, int subframes) {
        return style.withSubframes ? format(u"%s.%02d", text, subframes) : text;
    };
    if (counting.form == Form::film) {
        const auto [feet, frames] =
            std::div(static_cast<int>(frame), static_cast<int>(counting.base));
        return finished(format(u"%s%02d:%02d", sign, feet, frames), subframesOf(frame));
    }
    const TimecodeFields fields = counting.form == Form::dropFrame
                                      ? dropFrameFields(frame)
                                      : clockFields(frame, counting.base);
    return finished(writeFields(fields, counting.form, sign, style.forceHours), fields.subframes);
}

// Reading

/// Takes off all up to the first minus, if there is one.
bool takeSign(std::u16string_view& text) {
    const std::size_t minus = text.find(u'-');
    if (minus != text.npos) text.remove_prefix(minus + 1);
    return minus != text.npos;
}

double leadingNumber(std::u16string_view text) {
    const std::string narrow = toUtf8(trim(text));
    double number = 0;
    std::from_chars(narrow.data(), narrow.data() + narrow.size(), number);
    return number;
}

int readField(std::u16string_view text) {
    text = trim(text);
    const auto number = text.empty() ? 0 : parseNumber(text);
    if (!number) refuse(TimecodeError::form);
    return *number;
}

TimecodeFields readFields(std::u16string_view text) {
    const char16_t separator = text.find(u';') == text.npos ? u':' : u';';
    const std::u16string allowed = std::u16string(u" 0123456789.") + separator;
    if (text.find_first_not_of(allowed) != text.npos) refuse(TimecodeError::form);
    TimecodeFields fields;
    if (const std::size_t dot = text.find(u'.'); dot != text.npos) {
        fields.subframes = readField(text.substr(dot + 1));
        text = text.substr(0, dot);
    }
    for (int* const field : {&fields.frames, &fields.seconds, &fields.minutes, &fields.hours}) {
        const std::size_t start = text.rfind(separator);
        *field = readField(text.substr(start + 1));
        if (start == text.npos) return fields;
        text = text.substr(0, start);
    }
    refuse(TimecodeError::form);
}

void checkFields(const TimecodeFields& fields, const Counting& counting) {
    const bool isDisc = counting.form == Form::disc;
    const bool startsShortMinute = fields.minutes % 10 != 0 && fields.seconds == 0;
    if (counting.form == Form::dropFrame && startsShortMinute && fields.frames < 2) {
        refuse(TimecodeError::skippedFrame);
    }
    if (fields.hours > (isDisc ? 0 : 23) || fields.minutes >= (isDisc ? 100 : 60) ||
        fields.seconds >= 60 || fields.subframes >= (isDisc ? 1 : kSubframes)) {
        refuse(TimecodeError::form);
    }
    if (counting.hasFields() && fields.frames >= counting.base) refuse(TimecodeError::frame);
}

double timeOf(const TCStringParser& at, const Counting& counting) {
    const int seconds = (at.hours * 60 + at.minutes) * 60 + at.seconds;
    const double frame = counting.form == Form::dropFrame ? dropFrameNumber(at)
                                                          : seconds * counting.base + at.frames;
    return (frame + (at.hasHalfFrame ? 0.5 : at.subframes * kSubframe)) / counting.rate();
}

/// "12:05.40"; what is no number counts as 0.
double readFilmTime(std::u16string_view text, const Counting& counting) {
    const std::size_t colon = text.find(u':');
    const std::size_t dot = text.find(u'.', colon == text.npos ? 0 : colon);
    const auto after = [&](std::size_t place) {
        return place == text.npos ? 0 : wcstol(text.substr(place + 1));
    };
    return (wcstol(text) * counting.base + after(colon) + after(dot) * kSubframe) / counting.rate();
}

double readPositive(std::u16string_view text, int mode, double sampleRate) {
    const Counting counting = countingOf(mode);
    if (counting.hasFields()) return timeOf(TCStringParser(text, mode, true), counting);
    if (counting.form == Form::film) return readFilmTime(text, counting);
    if (counting.form == Form::seconds) return leadingNumber(text);
    if (counting.form != Form::samples) refuse(TimecodeError::mode);
    if (sampleRate <= 0) refuse(TimecodeError::sampleRate);
    return leadingNumber(text) / sampleRate;
}

}  // namespace

double TimecodePullFactor(int mode) {
    return resolvedCountingOf(mode).pull;
}

double TimecodeFrameRate(int mode) {
    return resolvedCountingOf(mode).rate();
}

int TimecodeFramesPerFoot(int mode) {
    const Counting counting = resolvedCountingOf(mode);
    return counting.form == Form::film ? static_cast<int>(counting.base) : 0;
}

double roundingRate(int mode) {
    return mode == TC_25 ? 25 : mode == TC_23976_PULLDOWN ? kNtscFilm : kNtsc;
}

TCStringParser::TCStringParser(std::u16string_view text, int mode, bool validate) {
    const Counting counting = countingOf(mode);
    if (!counting.hasFields() && mode != TC_GLOBAL) refuse(TimecodeError::mode);
    isNegative = takeSign(text);
    text = trim(text);
    hasHalfFrame = text.ends_with(u'*') && text.find(u'.') == text.npos;
    if (hasHalfFrame) text.remove_suffix(1);
    TimecodeFields::operator=(readFields(text));
    if (validate) checkFields(*this, counting);
}

double TCString2Seconds(std::u16string_view text, int mode, double sampleRate) {
    const bool isNegative = takeSign(text);
    const double time = readPositive(text, mode, sampleRate);
    if (!(time >= 0 && time < kTimecodeEnd)) refuse(TimecodeError::range);
    return isNegative ? -time : time;
}

std::optional<std::u16string> Seconds2TCString(double seconds, int mode,
                                               const TimecodeStyle& style) {
    if (!(seconds >= kEarliest && seconds < kTimecodeEnd)) return std::nullopt;
    const Counting counting = resolvedCountingOf(mode);
    switch (counting.form) {
        case Form::none:
            return std::nullopt;
        case Form::seconds:
            if (seconds == std::trunc(seconds)) return format(u"%.1f", seconds);
            return format(style.withSubframes ? u"%.6f" : u"%.4f", seconds);
        case Form::samples:
            return format(u"%d", std::llround(seconds * style.sampleRate));
        default:
            return writeFrames(seconds, mode, counting, style);
    }
}

}  // namespace tovan::launcher
