/*
 * Turns an error code, together with what is known of the drive, the disc and the file at fault,
 * into the text and buttons shown to the user. One function serves runs that never got going, the
 * other those that broke off while recording or verifying. Both test the most specific causes
 * first, then try the framework's common failures, and end with a general text, so the order of
 * the tests decides what is said.
 */
#include "plugins/archive/recorder/failures.h"

#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/medium_texts.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

using plugin::Failure;

constexpr HRESULT kCannotAppend = makeResult(0xE0002611);

/// Why files could not be recorded, since they were unplugged with their disk.
std::u16string unpluggedText(const plugin::PluginHost& texts, DiscFate fate, bool isDiscLoaded,
                             bool isImage) {
    // For a loaded disc the text is the same whatever its fate, so this comes first. Otherwise an
    // image or a begun disc gets the plain loss text, and just the remaining case adds what is
    // left of the disc.
    if (isDiscLoaded) return texts.ownText(text::kAddedLost);
    if (isImage || fate == DiscFate::begun) return texts.ownText(text::kSourceLost);
    return texts.ownText(text::kAddedLost) + u' ' + texts.hubText(hub_text::whatIsLeft(fate));
}

}  // namespace

std::optional<Failure> startFailure(const plugin::PluginHost& host, HRESULT code,
                                    const ComPtr<Quillet::IDriveQv>& drive,
                                    std::u16string_view destination, LONG neededKB, DiscFate fate) {
    // An empty result tells the caller that there is nothing to show, since the user ended the
    // run.
    if (plugin::isCancellation(code) || code == run_error::declined) return {};
    const plugin::PluginHost texts = plugin::aboutDiscIn(host, drive.get());
    switch (code) {
        case run_error::noFileTypes:
            return Failure{host.ownText(text::kNoFileTypes)};
        case task_error::noAnswer:
            return plugin::silentDrive(host, drive.get());
        case task_error::noDrive:
        case task_error::placeholderDrive:
            return Failure{host.hubText(hub_text::kNoDriveChosen)};
        case task_error::doesNotFit:
            return Failure{texts.ownText(text::kDoesNotFit, host.formatKB(neededKB))};
        case task_error::targetInTheWay:
            return Failure{host.ownText(text::kDestinationInTheWay, host.appName(), destination),
                           Failure::kMayRetry};
        case kCannotAppend:
            return Failure{host.hubText(hub_text::kInsertAppendable)};
        case run_error::noDiscs:
            return Failure{
                host.hubText(hub_text::kNothingToRecord, host.ownText(text::kDataProject))};
    }
    // Reached by codes without a case above. What the framework does not know either gets the
    // general text, which names the destination and offers another try with details.
    return plugin::commonFailure(host, code, plugin::factsOf<Quillet>(drive, host.language()), fate)
        .value_or(Failure{host.ownText(text::kFailed, destination), Failure::kMayRetryWithDetails});
}

Failure recordingFailure(const plugin::PluginHost& host, IUnknown* drive, HRESULT code,
                         StartDiscTaskType phase, DiscFate fate, bool isDiscLoaded,
                         const UnusableFile& culprit) {
    // Tested before the phase and the culprit, so a drive that has stopped answering is reported
    // as such even while verifying.
    if (code == task_error::noAnswer) return plugin::silentDrive(host, drive);
    constexpr ErrorFlagType kFinal = EFT_ShowCancel | EFT_ShowAdvanced;
    const plugin::PluginHost texts = plugin::aboutDiscIn(host, drive);
    // Verifying never offers Retry. An image gets its own text if there is one for this code,
    // otherwise the general one.
    if (phase == SDTT_VerifyDataOnly) {
        const std::u16string ofImage = plugin::imageNotVerified(host, drive, code);
        return {ofImage.empty() ? host.ownText(text::kVerifyFailed) : ofImage, kFinal};
    }
    const ErrorFlagType buttons = isDiscLoaded ? kFinal : kFinal | EFT_ShowRetry;
    const auto facts =
        plugin::factsOf<Quillet>(ComPtr(drive).query<Quillet::IDriveQv>(), host.language());
    const bool isImage = facts.form == DiscForm::image;
    const bool isUnplugged = culprit.why == FileTrouble::diskGone;
    // Empty without a path, so that it can be appended to a text unconditionally. Otherwise it
    // begins with its own line break.
    const std::u16string file =
        culprit.path.empty()
            ? u""
            : u'\n' + host.ownText(isUnplugged ? text::kLostFile : text::kFailedFile,
                                   shownPath(culprit.path));
    // Goes before the common failures, because the lost disk explains more than the code that the
    // engine gave for it.
    if (isUnplugged) return {unpluggedText(texts, fate, isDiscLoaded, isImage) + file, buttons};
    if (auto common = plugin::commonFailure(host, code, facts, fate)) {
        if (code == task_error::sourceGone) common->text += file;
        // commonFailure is not told that the disc was loaded, so the Retry it may offer is taken
        // out here.
        if (isDiscLoaded) common->buttons = common->buttons & ~EFT_ShowRetry;
        return *common;
    }
    // A missing culprit counts as unreadable whatever the code is. For a real disc that is not in
    // the begun state, the test below fails and the closing text is used, which takes the disc's
    // fate into account and still names the file.
    const bool isUnreadable = code == task_error::readFailed || culprit.why == FileTrouble::missing;
    if (isUnreadable && (isImage || fate == DiscFate::begun)) {
        const int told = isDiscLoaded ? text::kAddedUnreadable : text::kSourceUnreadable;
        return {texts.ownText(told) + file, buttons};
    }
    if (const std::u16string ofImage = plugin::imageFailure(host, drive, code); !ofImage.empty())
        return {ofImage, buttons};
    return {plugin::endOfRecording(host, hub_text::kRecordingFailed, facts.form, fate) + file,
            buttons | EFT_ShowExplain};
}

}  // namespace tovan::ferrow
