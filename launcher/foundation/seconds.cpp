/*
 * Turns timecode text into seconds and back, rounded to the frame rate of the mode. Both
 * directions share withSeparatorsOf() and a final "*" for half a frame. A text that cannot be read
 * sets the caller's flag, or throws when there is none.
 */
#include "launcher/foundation/seconds.h"

#include <algorithm>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/timecode.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

std::u16string withSeparatorsOf(int mode, std::u16string_view text) {
    const bool semicolons = mode == TC_2997_DROP;
    std::u16string changed(text);
    std::ranges::replace(changed, semicolons ? u':' : u';', semicolons ? u';' : u':');
    return changed;
}

double readTime(std::u16string_view text, int mode, bool* ok) {
    std::u16string timecode = withSeparatorsOf(mode, trim(text));
    const bool hasHalfFrame = timecode.ends_with(u'*');
    if (hasHalfFrame) timecode.pop_back();
    try {
        const double rate = roundingRate(mode);
        const double frames = std::floor(TCString2Seconds(timecode, mode) * rate + 0.5);
        if (ok) *ok = true;
        // Added after the rounding, which would make a whole frame of it: at a rate of 25, ten
        // frames and a half give 0.4 + 0.02 = 0.42.
        return frames / rate + (hasHalfFrame ? 1 / (2 * rate) : 0);
    } catch (const BR_X& error) {
        DebugPrintf(u"TCString2Seconds: TC %s\n", timecode);
        if (!ok)
            ThrowDVDErrorText(error.GetCode(), u"TCString2Seconds:Error performing conversion");
        *ok = false;
        return 0;
    }
}

}  // namespace

Seconds::Seconds(std::u16string_view text, int mode, bool* ok)
    : Seconds(readTime(text, mode, ok)) {}

void Seconds::SetTimecode(std::u16string_view text, int mode, bool* ok) {
    *this = Seconds(text, mode, ok);
}

std::u16string Seconds::ToTimecode(int mode, bool markHalfFrame) const {
    const double halfRate = roundingRate(mode) * 2;
    // Counted in half frames: at a rate of 25, 0.42 seconds are 21 halves. The odd one is taken
    // off, leaving frame 10, and returns as "*" if the caller wants it.
    double halves = std::floor(GetSeconds() * halfRate + 0.5);
    const bool hasHalfFrame = std::fmod(halves, 2) == 1;
    if (hasHalfFrame) --halves;

    const auto text = Seconds2TCString(halves / halfRate, mode);
    // Rounding down must not bring the end back into the range.
    if (!text || GetSeconds() >= kTimecodeEnd) {
        DebugPrintf(u"Seconds2TCString:Error  performing conversion err = -1\n");
        return u"??:??:??:??";
    }
    return withSeparatorsOf(mode, *text) + (hasHalfFrame && markHalfFrame ? u"*" : u"");
}

}  // namespace tovan::launcher
