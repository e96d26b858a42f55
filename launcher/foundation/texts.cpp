#include "launcher/foundation/texts.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/resources/resources.h"

namespace tovan::launcher {
namespace {

constexpr int kDateAndTime = 1157;  ///< %1: the date, %2: the time

struct SizeUnit {
    std::int64_t kilobytes;
    int leastDecimals;
    /// The text that holds the number.
    int text;
};

constexpr SizeUnit kSizeUnits[] = {
    {1, 0, 1077},
    {1 << 10, 0, 1078},
    {1 << 20, 1, 1091},
    {1 << 30, 1, 1109},
};

/// The largest that fits in at least once.
const SizeUnit& unitFor(std::int64_t kilobytes) {
    const SizeUnit* unit = kSizeUnits;
    while (unit + 1 != std::end(kSizeUnits) && kilobytes >= unit[1].kilobytes) ++unit;
    return *unit;
}

}  // namespace

std::u16string LoadResString(int id) {
    return LoadString(static_cast<UINT>(id));
}

std::u16string FormatDuration(int seconds) {
    const int minutes = seconds / 60;
    if (minutes < 60) return format(u"%d:%02d", minutes, seconds % 60);
    return format(u"%d:%02d:%02d", minutes / 60, minutes % 60, seconds % 60);
}

std::u16string FormatNumber(std::u16string_view digits, int decimals) {
    return GetNumberFormat(digits, static_cast<std::size_t>(std::max(decimals, 0)));
}

std::u16string FormatNumberForLocale(std::uint32_t number) {
    return FormatNumber(format(u"%u", number), 0);
}

std::u16string FormatByteSize(std::int64_t kilobytes, int decimals) {
    const SizeUnit& unit = unitFor(kilobytes);
    const int shown = std::max(decimals, unit.leastDecimals);
    const double size = static_cast<double>(kilobytes) / static_cast<double>(unit.kilobytes);
    const std::u16string number = format(u"%." + format(u"%d", shown) + u"f", size);
    return FormatMessage(LoadResString(unit.text), {FormatNumber(number, shown)});
}

std::u16string formatBytes(std::uint64_t bytes) {
    constexpr std::uint64_t kKilobyte = 1024;
    const std::uint64_t least = bytes > 0 ? 1 : 0;
    return FormatByteSize(static_cast<std::int64_t>(std::max(bytes / kKilobyte, least)));
}

std::u16string formatFileTime(FILETIME utc) {
    const auto time = FileTimeToSystemTime(FileTimeToLocalFileTime(utc));
    if (utc == 0 || !time) return {};
    return FormatMessage(LoadResString(kDateAndTime), {GetDateFormat(*time), GetTimeFormat(*time)});
}

std::u16string StripMenuAccelerator(std::u16string_view text) {
    std::size_t mark = text.find(u'&');
    while (mark != text.npos && text.substr(mark + 1).starts_with(u'&')) {
        mark = text.find(u'&', mark + 2);
    }
    std::u16string stripped(text);
    if (mark != text.npos) stripped.erase(mark, 1);
    const std::size_t key = stripped.find(u'(');
    if (key == stripped.npos) return stripped;
    stripped.erase(key);
    while (!stripped.empty() && isSpace(stripped.back())) stripped.pop_back();
    return stripped;
}

}  // namespace tovan::launcher
