/*
 * Turns the state and the error codes of a run into the texts and stop rules that a plug-in shows.
 * The functions keep no state and work from what is passed in, chiefly the phase, the form of the
 * disc and its fate. commonFailure() takes the error codes and sends those that may strike in the
 * middle of a recording through endOfRecording(), which picks the wording by what has become of
 * the disc. Where a text depends on the form, it comes from host.about(form), so an image file can
 * have its own wording.
 */
#include "plugins/framework/run_texts.h"

#include <span>

#include "engine/interfaces/changed_texts.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "launcher/hubapi/interfaces/image_texts.h"
#include "launcher/hubapi/interfaces/medium_texts.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"

namespace tovan::plugin {
namespace {

// A reason that is missing here gets kFileUnreadable from fileErrorText(), so a new one needs a
// line only if it is to have its own text.
constexpr std::pair<FileErrorType, int> kFileErrors[] = {
    {FET_BusyFile, hub_text::kFileBusy},
    {FET_MissingFile, hub_text::kFileMissing},
    {FET_InvalidFileName, hub_text::kFileNameInvalid},
    {FET_FileNameTooLong, hub_text::kFileNameTooLongForDisc},
    {FET_FileTooLarge, hub_text::kFileTooLarge},
    {FET_ChangedFile, hub_text::kFileChanged},
    {FET_FileTooLargeForDisc, hub_text::kFileLargerThanDisc},
    {FET_DiskNotConnected, hub_text::kDiskNotConnected},
    {FET_BadAudioFile, hub_text::kAudioUnreadable},
    {FET_ProtectedAudioFile, hub_text::kAudioProtected},
    {FET_NoAudioFile, hub_text::kFileIsNoAudio},
    {FET_DamagedAudioFile, hub_text::kAudioDamaged},
};

/// What is said of a disc that was begun, and of one that was not.
constexpr std::pair<int, int> kBeforeFirstBlock[] = {
    {hub_text::kRecordingStopped, hub_text::kStoppedBefore},
    {hub_text::kRecordingFailed, hub_text::kFailedBefore},
    {hub_text::kWriteFailed, hub_text::kWriteFailedBefore},
    {hub_text::kDiscRemoved, hub_text::kDiscRemovedBefore},
    {hub_text::kDriveGone, hub_text::kDriveGoneBefore},
};

/// What is said of a disc that nobody writes to.
constexpr std::pair<int, int> kWhileRead[] = {
    {hub_text::kDiscRemoved, hub_text::kDiscRemovedWhileRead},
    {hub_text::kDriveGone, hub_text::kDriveGoneWhileRead},
};

// 0 means that no other text replaces this one, so no replacement in these tables may have the
// number 0.
int textInstead(std::span<const std::pair<int, int>> texts, int text) {
    const auto found = std::ranges::find(texts, text, &std::pair<int, int>::first);
    return found == texts.end() ? 0 : found->second;
}

// Drops a final zero but keeps at least one decimal. With a point as separator, 1600 gives 16.0,
// 240 gives 2.4, 1385 gives 13.85 and 205 gives 2.05, where %02d keeps the zero in front of the 5.
std::u16string speedText(LONG hundredths) {
    const LONG fraction = hundredths % 100;
    return format(fraction % 10 ? u"%d%s%02d" : u"%d%s%d", hundredths / 100, decimalSeparator(),
                  fraction % 10 ? fraction : fraction / 10);
}

std::u16string busyDriveText(const PluginHost& host, const DriveFacts& drive) {
    // The text that names the program needs both inserts; when either is empty, the general one is
    // used.
    if (drive.busyProgram.empty() || drive.description.empty()) {
        return host.hubText(hub_text::kDriveUnavailable);
    }
    return host.hubText(hub_text::kDriveInUseBy, drive.description, drive.busyProgram);
}

}  // namespace

void tellWorkBesideWriting(const PluginHost& host, const Progress& progress, DiscFate fate,
                           ProgressText& step) {
    const PluginHost texts = host.about(progress.form);
    // The first case that fits wins. When none does, step keeps what the caller put in it, as
    // during writing once currentKB is above 0.
    if (progress.phase == JobPhase::waiting)
        step = {host.hubText(hub_text::kWaitingForOtherDrive),
                host.hubText(hub_text::kOneDriveAtATime)};
    else if (progress.phase == JobPhase::erasing)
        step = {texts.hubText(hub_text::kPreparingDisc), texts.hubText(hub_text::kLeaveDiscIn)};
    else if (progress.phase == JobPhase::withdrawing)
        step = {host.hubText(hub_text::kBlankingAgain), host.hubText(hub_text::kLeaveInUntilBlank)};
    else if (progress.isWriting() && progress.currentKB == 0 && !isWrittenTo(fate) &&
             progress.form == DiscForm::real)
        step = {texts.hubText(hub_text::kPreparingDisc)};
    else if (progress.phase == JobPhase::leadOut)
        step = {host.hubText(hub_text::kFinishing),
                progress.form == DiscForm::image ? u"" : host.hubText(hub_text::kLeaveDiscIn)};
}

ProgressScreenFlagType stopRule(const Progress& progress, DiscFate fate) {
    // Comes before the phases, so that a complete disc gets this rule even while the phase still
    // is leadOut.
    if (fate == DiscFate::complete) return PSFT_OnlyVerifies;
    if (progress.phase == JobPhase::erasing || progress.phase == JobPhase::withdrawing)
        return PSFT_DisableCancel;
    // Must stay between the two phase checks: an image in its lead-out gets PSFT_MakesImage, while
    // erasing or withdrawing disables Cancel for an image as well.
    if (progress.form == DiscForm::image) return PSFT_MakesImage;
    // A drive that has everything finishes the disc, whatever is asked of it.
    if (progress.phase == JobPhase::leadOut) return PSFT_DisableCancel;
    // A real disc in phase writing gives PSFT_Default while its fate is blank; any fate but these
    // two gives PSFT_WritesDisc.
    const bool isUsable = fate == DiscFate::unchanged || fate == DiscFate::blank;
    return isUsable ? PSFT_Default : PSFT_WritesDisc;
}

std::u16string endOfRecording(const PluginHost& host, int text, DiscForm form,
                              std::optional<DiscFate> fate) {
    // A fate means a recording, none means reading, and each has its own table. For kDriveGone on
    // a real disc, a fate that isWrittenTo() denies leads to kDriveGoneBefore, and no fate to
    // kDriveGoneWhileRead. kWriteFailed without a fate has no entry and keeps its own text.
    const int instead = fate ? textInstead(kBeforeFirstBlock, text) : textInstead(kWhileRead, text);
    if (form == DiscForm::image || (fate && isWrittenTo(*fate)) || !instead)
        return host.about(form).hubText(text, host.appName());
    // A run that only reads leaves its disc as it was, so a missing fate counts as unchanged.
    const int left = hub_text::whatIsLeft(fate.value_or(DiscFate::unchanged));
    return host.hubText(instead, host.hubText(left));
}

std::u16string speedLines(const PluginHost& host, const Progress& progress) {
    // Only the exact value 0 hides the lines; any other answer, an empty one included, shows them.
    if (progress.form == DiscForm::image || host.product(u"DisplayActualWriteSpeed") == u"0")
        return {};
    std::u16string lines;
    // An unknown target speed drops its line, whereas an unknown actual speed is said to be
    // unknown: targetSpeed 1600 with currentSpeed 0 still gives two lines.
    if (progress.targetSpeed > 0) {
        lines = u'\n' + host.hubText(hub_text::kTargetSpeed, speedText(progress.targetSpeed));
    }
    return lines + u'\n' +
           (progress.currentSpeed > 0
                ? host.hubText(hub_text::kActualSpeed, speedText(progress.currentSpeed))
                : host.hubText(hub_text::kActualSpeedUnknown));
}

std::u16string changedTextsNote(const PluginHost& host, IUnknown& task,
                                std::u16string_view unwritable) {
    IChangedTextsQv::Texts changed;
    // For a task without this interface changed stays empty, and only the client's own text can
    // still appear.
    if (const auto texts = ComPtr(&task).query<IChangedTextsQv>()) texts->GetChangedTexts(&changed);
    // The client's text replaces the task's instead of being added to it.
    if (!unwritable.empty()) changed.unwritable = unwritable;
    const auto about = [&](int note, const std::u16string& text, const std::u16string& spelling) {
        return text.empty() ? u"" : host.hubText(note, text, spelling);
    };
    return joined({about(hub_text::kTextUnwritable, changed.unwritable, {}),
                   about(hub_text::kTextShortened, changed.shortened, {}),
                   about(hub_text::kTextRespelled, changed.respelled, changed.spelling)},
                  u" ");
}

std::u16string fileErrorText(const PluginHost& host, FileErrorType reason) {
    for (const auto& [known, text] : kFileErrors) {
        if (known == reason) return host.hubText(text);
    }
    return host.hubText(hub_text::kFileUnreadable);
}

std::u16string folderTrouble(const PluginHost& host, IUnknown* task) {
    const UnusableFile folder = unusableFileOf(task);
    const auto* const known = std::ranges::find(hub_text::kFolderTroubles, folder.why,
                                                &std::pair<FileTrouble, int>::first);
    // A trouble that the table does not list gives an empty text, so the caller needs another
    // explanation for it.
    return known == std::end(hub_text::kFolderTroubles)
               ? u""
               : host.hubText(known->second, shownPath(folder.path));
}

bool isCancellation(HRESULT code) {
    return code == task_error::discRefused || code == task_error::noMedia ||
           code == task_error::replaceRefused;
}

std::optional<Failure> commonFailure(const PluginHost& host, HRESULT code, const DriveFacts& drive,
                                     std::optional<DiscFate> fate) {
    const PluginHost texts = host.about(drive.form);
    // Used for the three codes whose text depends on the fate: driveGone, discGone and
    // writeFailed. The fate has no influence on the others.
    const auto end = [&](int text) { return endOfRecording(host, text, drive.form, fate); };
    switch (code) {
        case task_error::noDrive:
        case task_error::placeholderDrive:
            return Failure{host.hubText(hub_text::kNoDriveChosen), Failure::kMessageBox};
        case task_error::driveBusy:
            return Failure{busyDriveText(texts, drive), Failure::kMayRetry};
        case task_error::noPermission:
            return Failure{host.hubText(hub_text::kDriveForbidden) + u". " +
                               host.hubText(hub_text::kDriveForbiddenAdvice),
                           Failure::kMayRetry};
        case task_error::mounted:
            return Failure{host.hubText(hub_text::kDiscInUse), Failure::kMayRetry};
        case task_error::sourceGone:
            return Failure{texts.hubText(hub_text::kSourceGone), Failure::kMayRetryWithDetails};
        case task_error::imageChanged:
            return Failure{texts.hubText(hub_text::kImageChanged), Failure::kMayRetry};
        case task_error::driveGone:
            return Failure{end(hub_text::kDriveGone), Failure::kMayRetry};
        case task_error::writeProtected:
            return Failure{host.hubText(hub_text::kDiscProtected), Failure::kMayRetry};
        case task_error::discUnusable:
            return Failure{host.hubText(hub_text::kDiscUnusable), Failure::kMayRetryWithDetails};
        // The engine has begun with one that was blank, or was to be continued.
        case task_error::notBlank:
            return Failure{host.hubText(hub_text::kDiscSwapped), Failure::kMayRetry};
        case task_error::discGone:
            // Names no kind, unlike the other cases, and so gets the default of Failure.
            return Failure{end(hub_text::kDiscRemoved)};
        case task_error::eraseFailed:
            return Failure{host.hubText(hub_text::kEraseFailed), Failure::kMayRetryWithDetails};
        case task_error::eraseInterrupted:
            return Failure{host.hubText(hub_text::kEraseInterrupted), Failure::kMayRetry};
        case task_error::eraseOtherDisc:
            return Failure{host.hubText(hub_text::kEraseOtherDisc), Failure::kMayRetry};
        case task_error::writeFailed:
            return Failure{end(hub_text::kWriteFailed), Failure::kMayRetryWithDetails};
    }
    // A code without a case here is left to the caller, who has to find the words for it.
    return std::nullopt;
}

}  // namespace tovan::plugin
