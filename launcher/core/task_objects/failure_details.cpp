/*
 * Turns a FailureReport into the lines that a user can read or send on. detailsOf() goes from the
 * step and the reason to drive, file, folder, blocks and technical data, and leaves out each part
 * that the report does not fill. Two tables link the report's values to string resources.
 */
#include "launcher/core/task_objects/failure_details.h"

#include <algorithm>
#include <iterator>

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using recorder::Result;
using Step = FailureReport::Step;

// A step without a row here gets no line.
constexpr std::pair<Step, int> kSteps[] = {
    {Step::preparing, text::kFailedPreparing}, {Step::erasing, text::kFailedErasing},
    {Step::reading, text::kFailedReading},     {Step::writing, text::kFailedWriting},
    {Step::closing, text::kFailedClosing},     {Step::verifying, text::kFailedVerifying},
};

/// In the order of their words, from text::kFailureReasons on.
constexpr Result kReasons[] = {
    Result::busy,          Result::mounted,          Result::noPermission,
    Result::notReady,      Result::nothingToWrite,   Result::noImage,
    Result::damagedImage,  Result::unsupportedImage, Result::imageCut,
    Result::fileForbidden, Result::imageChanged,     Result::doesNotFit,
    Result::notPossible,   Result::diskFull,         Result::writeFailed,
    Result::readFailed,    Result::different,        Result::fileFailed,
    Result::discGone,      Result::notBlank,         Result::importFailed,
    Result::folderGone,    Result::folderForbidden,  Result::folderFailed,
    Result::exists,        Result::nameTooLong,      Result::nameInvalid,
    Result::fileMissing,   Result::fileProtected,    Result::fileNotAudio,
    Result::fileDamaged,   Result::diskGone,         Result::sheetMismatch};

// The position in kReasons is the offset of the text: Result::noPermission stands at index 2, so
// its text is kFailureReasons + 2. A new reason therefore needs its string at the same place in
// the resources. A result that is not listed gives an empty text, which addPart() skips.
std::u16string reasonFor(Result why) {
    const auto* const known = std::ranges::find(kReasons, why);
    if (known == std::end(kReasons)) return {};
    return LoadResString(text::kFailureReasons + static_cast<int>(known - kReasons));
}

}  // namespace

std::u16string detailsOf(const FailureReport& report) {
    std::u16string details;
    const auto add = [&](const std::u16string& line) { details += line + u"\r\n"; };
    const auto addPart = [&](int text, const std::u16string& part) {
        if (!part.empty()) add(FormatMessage(LoadResString(text), {part}));
    };
    const auto* const step = std::ranges::find(kSteps, report.step, &std::pair<Step, int>::first);
    if (step != std::end(kSteps)) add(LoadResString(step->second));
    addPart(text::kFailureReason, reasonFor(report.why));
    addPart(text::kFailureDrive, report.drive);
    addPart(text::kFailureFile, shownPath(report.file));
    addPart(text::kFailureFolder, shownPath(report.folder));
    // The count decides, not the block, so a failure at block 0 still gets its line.
    if (report.blocks > 0)
        add(FormatMessage(
            LoadResString(text::kFailureBlock),
            {FormatNumberForLocale(report.block), FormatNumberForLocale(report.blocks)}));
    addPart(text::kFailureTechnical, report.technical);
    // With a sense of 0 the line is left out, whatever the other bytes hold. Sense 5, ASC 33, ASCQ
    // 0 and command 42 read "Sense: 05  ASC: 21  ASCQ: 00 (Command 2A)".
    if (report.sense != 0)
        add(format(u"Sense: %.2X  ASC: %.2X  ASCQ: %.2X (Command %.2X)", report.sense, report.asc,
                   report.ascq, report.command));
    // A number alone tells nobody anything.
    if (FAILED(report.code) && !details.empty())
        add(format(u"0x%08X", static_cast<DWORD>(report.code)));
    // Each line has ended in a line break, so more can be appended directly. An empty result makes
    // HubErrorPane::put_Task() refuse the report.
    return details;
}

}  // namespace tovan::launcher
