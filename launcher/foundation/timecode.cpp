#include "launcher/foundation/timecode.h"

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
constexpr double kPulled = 0.9990009990009991;
constexpr double kNtsc = 29.970029970029973;
constexpr double kNtscFilm = 23.976023976023978;
constexpr double kSampleRate = 47952.04795204796;

constexpr double kSubframe = 0.0125;
constexpr int kSubframes = 80;

enum class Form { none, seconds, samples, clock, dropFrame, disc, film };

/// How a mode counts.
struct Counting {
    Form form = Form::none;
    /// Frames a second.
    double rate = 0;
    /// Frames that the numbers of a second go through, or those of a foot.
    double base = 0;
    /// The first frame number that is too high.
    int frames = 0;
};

constexpr Counting clockMode(double rate, double base, int frames) {
    return {Form::clock, rate, base, frames};
}
constexpr Counting filmMode(double rate, double framesPerFoot) {
    return {Form::film, rate, framesPerFoot};
}

constexpr std::array<Counting, 27> kModes = [] {
    std::array<Counting, 27> modes;
    modes[TC_SECONDS] = {Form::seconds};
    modes[TC_SAMPLES] = {Form::samples};
    modes[TC_24] = clockMode(24, 24, 24);
    modes[TC_25] = clockMode(25, 25, 25);
    modes[TC_30] = clockMode(30, 30, 30);
    modes[TC_2997_NONDROP] = clockMode(30 * kPulled, 30, 30);
    modes[TC_23976_PULLDOWN] =
        clockMode(kNtscFilm * 0.999000999000999, kNtscFilm * 0.999000999000999, 24);
    modes[TC_2997_DROP] = {Form::dropFrame, kNtsc, 30, 30};
    modes[TC_30_DROP] = {Form::dropFrame, kNtsc * 1.001, 30, 30};
    modes[TC_CD] = {Form::disc, 75, 75, 75};
    modes[TC_CD_VIDEO] = {Form::disc, 75, 75, 75};
    modes[TC_FEET40] = modes[TC_FEET40_24] = filmMode(24, 40);
    modes[TC_FEET16] = modes[TC_FEET16_24] = filmMode(24, 16);
    modes[TC_FEET40_25] = filmMode(25, 40);
    modes[TC_FEET16_25] = filmMode(25, 16);
    modes[TC_FEET40_30] = filmMode(30, 40);
    modes[TC_FEET16_30] = filmMode(30, 16);
    modes[TC_FEET40_23976] = filmMode(24 * kPulled, 40);
    modes[TC_FEET16_23976] = filmMode(24 * kPulled, 16);
    return modes;
}();

Counting countingOf(int mode) {
    const bool known = mode >= 0 && mode < static_cast<int>(kModes.size());
    return known ? kModes[mode] : Counting();
}

[[noreturn]] void refuse(TimecodeError why) {
    throw BR_X("DVer", static_cast<int>(why), u"TCString2Seconds:Error performing conversion");
}

// Drop-frame numbering: every tenth minute has all its frames, the others lack two.
constexpr int kFramesPerMinute = 1800;
constexpr int kFramesPerShortMinute = kFramesPerMinute - 2;
constexpr int kFramesPerTenMinutes = kFramesPerMinute + 9 * kFramesPerShortMinute;
constexpr int kFramesPerHour = 6 * kFramesPerTenMinutes;

struct Clock {
    int hours = 0;
    int minutes = 0;
    int seconds = 0;
    int frames = 0;
    int subframes = 0;
};

Clock dropFrameClock(int frame) {
    Clock clock;
    clock.hours = frame / kFramesPerHour;
    clock.minutes = frame % kFramesPerHour / kFramesPerTenMinutes * 10;
    int rest = frame % kFramesPerTenMinutes;
    if (rest >= kFramesPerMinute) {
        clock.minutes += 1 + (rest - kFramesPerMinute) / kFramesPerShortMinute;
        // As if the two that it lacks were there.
        rest = (rest - kFramesPerMinute) % kFramesPerShortMinute + 2;
    }
    clock.seconds = rest / 30;
    clock.frames = rest % 30;
    return clock;
}

int dropFrameNumber(const Clock& clock) {
    const int minute = clock.minutes % 10;
    const int tens = clock.hours * kFramesPerHour + clock.minutes / 10 * kFramesPerTenMinutes;
    return tens + minute * kFramesPerMinute + clock.seconds * 30 + clock.frames - 2 * minute;
}

/// The number of the frame that shows at a time.
double frameAt(double seconds, double rate) {
    return seconds == 0 ? 0 : seconds * rate + 0.5;
}

Clock clockAt(double time, const Counting& counting) {
    const double frame = frameAt(time, counting.rate);
    const double perMinute = counting.base * 60;
    const int hours = static_cast<int>(frame / (perMinute * 60));
    double rest = frame - hours * perMinute * 60;
    const int minutes = static_cast<int>(rest / perMinute);
    rest -= minutes * perMinute;
    const int seconds = static_cast<int>(rest / counting.base);
    const int frames = static_cast<int>(rest - seconds * counting.base);
    return {hours, minutes, seconds, frames};
}

std::u16string writeClock(const Clock& clock, std::u16string_view sign, char16_t separator) {
    return format(u"%s%02d%c%02d%c%02d%c%02d", sign, clock.hours, separator, clock.minutes,
                  separator, clock.seconds, separator, clock.frames);
}

/// Minutes go on after 59.
std::u16string writeDisc(double time, int mode, std::u16string_view sign) {
    constexpr double kVideoRate = 30;
    double frame = frameAt(time, 75);
    if (mode == TC_CD_VIDEO) {
        frame = 75 * std::trunc(frameAt(time, kVideoRate)) / kVideoRate + kSubframe / 4;
    }
    const int whole = static_cast<int>(frame);
    return format(u"%3s%02d:%02d:%02d", sign, whole / (75 * 60), whole / 75 % 60, whole % 75);
}

std::u16string writeFilm(double time, const Counting& counting, std::u16string_view sign) {
    const double length = counting.rate / counting.base * time;
    int feet = static_cast<int>(length);
    int frames = static_cast<int>(frameAt(length - feet, counting.base));
    if (frames >= counting.base) {
        frames = 0;
        ++feet;
    }
    return format(u"%s%02d:%02d", sign, feet, frames);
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

/// The fields from the right: "5:12" is five seconds and twelve frames. Subframes follow a dot.
Clock readClock(std::u16string_view text) {
    if (text.find_first_not_of(u" 0123456789:;.") != text.npos) refuse(TimecodeError::form);
    Clock clock;
    if (const std::size_t dot = text.find(u'.'); dot != text.npos) {
        clock.subframes = readField(text.substr(dot + 1));
        text = text.substr(0, dot);
    }
    int* const fields[] = {&clock.frames, &clock.seconds, &clock.minutes, &clock.hours};
    for (int* const field : fields) {
        const std::size_t separator = text.find_last_of(u":;");
        *field = readField(text.substr(separator + 1));
        if (separator == text.npos) return clock;
        text = text.substr(0, separator);
    }
    refuse(TimecodeError::form);
}

double readClockTime(std::u16string_view text, const Counting& counting) {
    const Clock clock = readClock(text);
    const bool isDisc = counting.form == Form::disc;
    const bool isDropFrame = counting.form == Form::dropFrame;
    if (isDropFrame && clock.minutes % 10 != 0 && clock.seconds == 0 && clock.frames < 2) {
        refuse(TimecodeError::skippedFrame);
    }
    if (clock.hours > (isDisc ? 0 : 23) || clock.minutes >= (isDisc ? 100 : 60) ||
        clock.seconds >= 60 || clock.subframes >= (isDisc ? 1 : kSubframes)) {
        refuse(TimecodeError::form);
    }
    if (clock.frames >= counting.frames) refuse(TimecodeError::frame);

    const int seconds = (clock.hours * 60 + clock.minutes) * 60 + clock.seconds;
    const double frame =
        isDropFrame ? dropFrameNumber(clock) : seconds * counting.base + clock.frames;
    return (frame + clock.subframes * kSubframe) / counting.rate;
}

/// "12:05.40"; what is no number counts as 0.
double readFilmTime(std::u16string_view text, const Counting& counting) {
    const std::size_t colon = std::min(text.find(u':'), text.size());
    const std::size_t dot = std::min(text.find(u'.', colon), text.size());
    const auto after = [&](std::size_t place) {
        return wcstol(text.substr(std::min(place + 1, text.size())));
    };
    return (wcstol(text) * counting.base + after(colon) + after(dot) * kSubframe) / counting.rate;
}

double readPositive(std::u16string_view text, const Counting& counting) {
    switch (counting.form) {
        case Form::seconds:
            return leadingNumber(text);
        case Form::samples:
            return leadingNumber(text) / kSampleRate;
        case Form::clock:
        case Form::dropFrame:
        case Form::disc:
            return readClockTime(text, counting);
        case Form::film:
            return readFilmTime(text, counting);
        case Form::none:
            break;
    }
    refuse(TimecodeError::mode);
}

}  // namespace

double roundingRate(int mode) {
    return mode == TC_25 ? 25 : mode == TC_23976_PULLDOWN ? kNtscFilm : kNtsc;
}

std::u16string writeTimecode(double seconds, int mode) {
    if (mode == TC_GLOBAL || mode == TC_DEFAULT) {
        DebugPrintf(u"WARNING!!!: INVALID USE OF GLOBAL TIMECODE\n");
        mode = TC_2997_NONDROP;
    }
    const double time = std::abs(seconds);
    const std::u16string_view sign = seconds < 0 ? u"-" : u"";
    const Counting counting = countingOf(mode);
    switch (counting.form) {
        case Form::seconds:
            return format(seconds == std::trunc(seconds) ? u"%.1f" : u"%.4f", seconds);
        case Form::samples:
            return format(u"%s%lu", sign, static_cast<std::uint64_t>(time * kSampleRate + 0.5));
        case Form::clock:
            return writeClock(clockAt(time, counting), sign, u':');
        case Form::dropFrame:
            return writeClock(dropFrameClock(static_cast<int>(frameAt(time, counting.rate))), sign,
                              mode == TC_2997_DROP ? u';' : u':');
        case Form::disc:
            return writeDisc(time, mode, sign);
        case Form::film:
            return writeFilm(time, counting, sign);
        case Form::none:
            break;
    }
    return {};
}

double readTimecode(std::u16string_view text, int mode) {
    const std::size_t minus = text.find(u'-');
    const bool isNegative = minus != text.npos;
    const double time = readPositive(isNegative ? text.substr(minus + 1) : text, countingOf(mode));
    if (!(time >= 0 && time < kTimecodeEnd)) refuse(TimecodeError::range);
    return isNegative ? -time : time;
}

}  // namespace tovan::launcher
