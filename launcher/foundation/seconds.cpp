#include "launcher/foundation/seconds.h"

#include "launcher/foundation/errors.h"
#include "launcher/foundation/timecode.h"
#include "platform/base/text.h"

namespace tovan::launcher {

Seconds Seconds::fromTimecode(std::u16string_view text, int mode) {
    text = trim(text);
    const bool hasHalfFrame = text.ends_with(u'*');
    if (hasHalfFrame) text.remove_suffix(1);
    const double rate = roundingRate(mode);
    const double frames = std::floor(readTimecode(text, mode) * rate + 0.5);
    return Seconds(frames / rate + (hasHalfFrame ? 1 / (2 * rate) : 0));
}

std::optional<Seconds> Seconds::parse(std::u16string_view text, int mode) {
    try {
        return fromTimecode(text, mode);
    } catch (const BR_X&) {
        return std::nullopt;
    }
}

std::u16string Seconds::ToTimecode(int mode, bool markHalfFrame) const {
    constexpr std::u16string_view kUnknown = u"??:??:??:??";
    if (!(std::abs(value_) < kTimecodeEnd)) return std::u16string(kUnknown);
    const double halfRate = roundingRate(mode) * 2;
    double halves = std::floor(value_ * halfRate + 0.5);
    const bool hasHalfFrame = std::fmod(halves, 2) == 1;
    if (hasHalfFrame) --halves;
    const std::u16string text = writeTimecode(halves / halfRate, mode);
    if (text.empty()) return std::u16string(kUnknown);
    return hasHalfFrame && markHalfFrame ? text + u'*' : text;
}

}  // namespace tovan::launcher
