/*
 * Turns the local time into text for display and for file names, and recognises names in the form
 * of GetTimeStamp().
 */
#include "plugins/framework/time_stamps.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/locale.h"

namespace tovan::plugin {

std::u16string formatMoment(const SYSTEMTIME& local) {
    return GetDateFormat(local) + u' ' + GetTimeFormat(local);
}

std::u16string GetTimeStamp() {
    const SYSTEMTIME now = GetLocalTime();
    // Year 2024, month 3, day 5, 14:07 gives 240305_1407, so within a century names sort by time.
    return format(u"%02d%02d%02d_%02d%02d", now.year % 100, now.month, now.day, now.hour,
                  now.minute);
}

// Checks length and shape, not the calendar: 240305_140 fails, 999999_9999 passes.
bool isTimeStamp(std::u16string_view name) {
    constexpr std::u16string_view kModel = u"000000_0000";
    const auto isAlike = [](char16_t c, char16_t model) {
        return model == u'_' ? c == model : c >= u'0' && c <= u'9';
    };
    return std::ranges::equal(name, kModel, isAlike);
}

std::u16string GetShortDateString() {
    return GetDateFormat(GetLocalTime());
}

std::u16string MakeProjectFileName(std::u16string_view prefix) {
    const SYSTEMTIME now = GetLocalTime();
    // Unlike GetTimeStamp(), this puts the month first and adds seconds: 030524_140709 for the
    // same day at 14:07:09.
    return format(u"%s_%02d%02d%02d_%02d%02d%02d.zembo", prefix, now.month, now.day, now.year % 100,
                  now.hour, now.minute, now.second);
}

}  // namespace tovan::plugin
