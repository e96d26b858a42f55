#include "launcher/core/task_objects/failure_details.h"

#include <algorithm>
#include <iterator>

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using Step = FailureReport::Step;

constexpr std::pair<Step, int> kSteps[] = {
    {Step::preparing, text::kFailedPreparing}, {Step::erasing, text::kFailedErasing},
    {Step::reading, text::kFailedReading},     {Step::writing, text::kFailedWriting},
    {Step::closing, text::kFailedClosing},     {Step::verifying, text::kFailedVerifying},
};

}  // namespace

std::u16string detailsOf(const FailureReport& report) {
    std::u16string details;
    const auto add = [&](const std::u16string& line) { details += line + u"\r\n"; };
    const auto addPart = [&](int text, const std::u16string& part) {
        if (!part.empty()) add(FormatMessage(LoadResString(text), {part}));
    };
    const auto* const step = std::ranges::find(kSteps, report.step, &std::pair<Step, int>::first);
    if (step != std::end(kSteps)) add(LoadResString(step->second));
    addPart(text::kFailureReason, report.reason);
    addPart(text::kFailureDrive, report.drive);
    addPart(text::kFailureFile, shownPath(report.file));
    if (report.blocks > 0)
        add(FormatMessage(
            LoadResString(text::kFailureBlock),
            {FormatNumberForLocale(report.block), FormatNumberForLocale(report.blocks)}));
    if (report.sense != 0)
        add(format(u"Sense: %.2X  ASC: %.2X  ASCQ: %.2X (Command %.2X)", report.sense, report.asc,
                   report.ascq, report.command));
    if (FAILED(report.code)) add(format(u"0x%08X", static_cast<DWORD>(report.code)));
    return details;
}

}  // namespace tovan::launcher
