#include "launcher/hubapi/schedules/work_item_name.h"

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kTag = u"VoRidIdez";

DWORD unsignedOf(std::u16string_view digits) {
    DWORD number = 0;
    for (const char16_t digit : digits) {
        if (digit < u'0' || digit > u'9') break;
        number = number * 10 + (digit - u'0');
    }
    return number;
}

}  // namespace

std::u16string FormatWorkItemName(const WorkItemName& name) {
    return format(u"%s %d %d %s %u~%u", kTag, name.id, name.triggerOptions, name.componentId,
                  static_cast<DWORD>(name.recordedTime),
                  static_cast<DWORD>(name.recordedTime >> 32));
}

std::optional<WorkItemName> ParseWorkItemName(std::u16string_view text) {
    const std::size_t open = text.find(u'{');
    const std::size_t close = text.find(u'}', open);
    if (!startsWithIgnoringCase(text, kTag) || close == text.npos) return std::nullopt;
    const auto numbers = split(text.substr(kTag.size(), open - kTag.size()), u" ");
    if (numbers.size() < 2) return std::nullopt;

    WorkItemName name{wcstol(numbers[0]), wcstol(numbers[1]),
                      std::u16string(text.substr(open, close + 1 - open))};
    if (const auto time = split(text.substr(close + 1), u" ~"); time.size() >= 2) {
        name.recordedTime = FILETIME{unsignedOf(time[1])} << 32 | unsignedOf(time[0]);
    }
    return name;
}

}  // namespace tovan::launcher
