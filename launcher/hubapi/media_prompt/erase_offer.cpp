/*
 * Asks whether the disc in a drive may be erased and, after a yes, sees to it that this happens.
 * offerErase finds the engine the drive belongs to; from there one set of templates serves both
 * engines. The tray is locked before the disc is read, so that the disc described, agreed to and
 * erased is the same one. After a yes the caller may want only the answer; otherwise the waiting
 * task is offered the erasing, and only if it does not take it is the disc erased here, with
 * retries while the drive or disc is in use.
 */
#include "launcher/hubapi/media_prompt/erase_offer.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/core/services.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/erase_dlg.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "launcher/hubapi/interfaces/medium_texts.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/modal_run.h"
#include "platform/resources/standard_texts.h"

namespace tovan::launcher {
namespace {

template <class Engine>
DiscContents contentsOf(const ComPtr<typename Engine::IDiscQv>& disc) {
    using Disc = typename Engine::IDiscQv;
    using Track = typename Engine::ITrackQv;
    // Music is named by what it is, anything else by the kind of medium.
    const bool isMusic = valueOf(disc, &Disc::get_LogicalType) == MLT_Audio;
    DiscContents contents{
        .name = valueOf(disc, &Disc::get_VolumeLabel).str(),
        .medium =
            LoadResString(isMusic ? hub_text::kAudioDisc
                                  : hub_text::mediumName(valueOf(disc, &Disc::get_PhysicalType))),
        .kilobytes = isIncomplete(disc.get()) ? 0 : valueOf(disc, &Disc::get_UsedKB),
        .isBlank = isSet(disc, &Disc::get_Blank)};
    // Discs without a volume label may still carry a title as CD text. If neither exists the name
    // stays empty, and describe() falls back on the medium.
    if (contents.name.empty()) {
        BSTR title;
        BSTR unused;
        disc->GetCDText(&title, &unused, &unused);
        contents.name = title.str();
    }
    // The session of the last track serves as the number of sessions.
    ComPtr<Track> last;
    disc->get_Track(valueOf(disc, &Disc::get_TrackCount), &last);
    contents.sessions = valueOf(last, &Track::get_Session);
    return contents;
}

template <class Drive>
DriveUse useOf(const ComPtr<Drive>& drive) {
    BSTR program;
    // Starts as available, so a call that fails without writing anything blames no program.
    VARIANT_BOOL isAvailable = true;
    drive->IsAvailable(&program, &isAvailable);
    return {.drive = valueOf(drive, &Drive::get_Description).str(),
            .program = isAvailable ? u"" : program.str()};
}

// Each part is put in front of what is there already, so the finished text reads: the task that
// waits, the note, the question, and last the disc's contents.
std::u16string questionAbout(const DiscContents& contents, const EraseOffer& offer,
                             const std::u16string& reader) {
    std::u16string question = LoadResString(offer.fully ? text::kAskFullErase : text::kAskErase);
    if (!offer.note.empty()) question = offer.note + u"\n\n" + question;
    if (!reader.empty())
        question = FormatMessage(LoadResString(text::kDiscAwaited), {reader}) + u"\n\n" + question;
    return question + u"\n\n" + describe(contents);
}

/// `readerNow` names the task that waits to read the disc. One that begins to wait while the
/// question is open changes what it is about, so its user is asked anew. It may also follow the OK
/// of "Insert a disc", and a second Enter must not erase.
bool agrees(const DiscContents& contents, const EraseOffer& offer,
            const std::function<std::u16string()>& readerNow) {
    while (true) {
        const std::u16string reader = readerNow();
        const auto holds = [&] { return readerNow() == reader; };
        const int answer =
            askWhile(holds, GetSkinApp().GetMainWindow(), questionAbout(contents, offer, reader),
                     GetSkinApp().GetAppName(), MB_YESNO | MB_ICONQUESTION,
                     {LoadResString(hub_text::kVerbErase), LoadResString(hub_text::kVerbKeep)});
        // A no counts whatever has changed. A yes counts only if the reader is still the one the
        // question named; otherwise the loop asks again with the new name.
        if (answer == IDNO || holds()) return answer == IDYES;
    }
}

/// As long as this exists, the run that has the drive offers no Cancel: a disc is erased to its
/// end.
class CancelPause {
  public:
    // Does nothing when no task owns the drive; task_ then stays null, which the destructor
    // checks.
    explicit CancelPause(std::u16string_view drive) {
        const PluginTaskInfo* const owner = requireTaskMgr()->FindPathOwner(drive);
        if (!owner) return;
        // Holds its own reference, so the interface outlives the task manager's entry if that goes
        // first.
        task_ = owner->taskUI;
        before_ = task_->progressPane().GetLong(progress_prop::kFlags);
        task_->progressPane().put_Flags(ProgressScreenFlagType{before_ | PSFT_DisableCancel});
    }
    CancelPause(const CancelPause&) = delete;
    ~CancelPause() {
        // Puts back the flags as they were found, so a run that had already disabled Cancel keeps
        // it disabled.
        if (task_) task_->progressPane().put_Flags(ProgressScreenFlagType{before_});
    }

  private:
    ComPtr<HubTaskUI> task_;
    LONG before_ = 0;
};

// Returns true only when the dialog reports a finished erase. Each other outcome is explained to
// the user first, and some can be tried again.
template <class Engine>
bool erase(const ComPtr<typename Engine::IDriveQv>& drive,
           const ComPtr<typename Engine::IDiscQv>& disc, bool fully) {
    const std::u16string tryAgain = standardText(StandardText::retry);
    // Lives across all attempts, so Cancel does not come back while the user reads a message
    // between two of them.
    const CancelPause pause(valueOf(drive, &Engine::IDriveQv::get_Path).str());
    const PostponableDialogs none(nullptr);
    while (true) {
        drive->put_LockTray(true);
        // A new dialog for each attempt, so no result or fate is carried over from the last one.
        EraseDlg<Engine> dialog;
        dialog.SetDrive(drive);
        dialog.SetDisc(disc);
        if (fully) dialog.SetEraseType(TTT_FullErase);
        if (dialog.DoModal(GetSkinApp().GetMainWindow()) == IDOK) return true;
        const std::u16string why = eraseFailure(dialog.result(), dialog.fate(), useOf(drive));
        // What another program is doing with the disc may be over soon.
        const bool isPassing =
            dialog.result() == task_error::mounted || dialog.result() == task_error::driveBusy;
        if (!isPassing) {
            CenteredMsgBox(why, MB_ICONWARNING);
            return false;
        }
        // OK is labelled as a retry here and leads back to the top of the loop; any other answer
        // gives up.
        if (ShowAppMessageBox(why, MB_OKCANCEL | MB_ICONWARNING, {}, {tryAgain}) != IDOK)
            return false;
    }
}

/// Names the disc and asks, unless something speaks against erasing it.
template <class Engine>
bool mayErase(const ComPtr<typename Engine::IDriveQv>& drive,
              const ComPtr<typename Engine::IDiscQv>& disc, const EraseOffer& offer) {
    // Read once, before any question; asking anew because of another reader shows the same
    // contents.
    const DiscContents contents = contentsOf<Engine>(disc);
    // Zero means that nothing speaks against it. Whether the disc can be erased at all is tested
    // first, and only then what the drive's requirements have to say.
    const int obstacle = isSet(disc, &Engine::IDiscQv::get_Erasable)
                             ? hub_text::textFor(objectionOf(drive.get()))
                             : hub_text::kDiscNotErasable;
    // Looks the reader up afresh at each call, which is how agrees() notices a change while the
    // question is open.
    const auto reader = [&, path = valueOf(drive, &Engine::IDriveQv::get_Path).str()] {
        return requireTaskMgr()->readerOf(disc.get(), path);
    };
    if (!obstacle) return agrees(contents, offer, reader);
    // Each obstacle's text is given the medium and the least size needed, whether or not it uses
    // both.
    CenteredMsgBox(FormatMessage(LoadResString(obstacle),
                                 {contents.medium, FormatByteSize(leastKBFor(drive.get()))}),
                   MB_ICONWARNING);
    return false;
}

// False if the drive object does not take such requests or the request fails; the caller then
// erases the disc itself.
bool leaveToTask(IUnknown* drive, IUnknown* disc, bool fully) {
    const auto request = ComPtr(drive).query<IDiscRequestQv>();
    return request && SUCCEEDED(request->LetErase(disc, fully));
}

/// Keeps the disc in its drive while its user decides.
template <class Drive>
class TrayLock {
  public:
    // Notes first whether the tray was locked already. Such a lock belongs to someone else and is
    // left alone, even after a no.
    explicit TrayLock(const ComPtr<Drive>& drive)
        : drive_(drive), isOurs_(!isSet(drive, &Drive::get_LockTray)) {
        if (isOurs_) drive_->put_LockTray(true);
    }
    TrayLock(const TrayLock&) = delete;
    ~TrayLock() {
        // Also runs when an exception leaves the scope, so a failed offer does not keep the user's
        // disc locked in.
        if (isOurs_) drive_->put_LockTray(false);
    }
    /// For who erases it.
    void leaveLocked() { isOurs_ = false; }

  private:
    const ComPtr<Drive> drive_;
    bool isOurs_;
};

template <class Engine>
bool offerEraseIn(const ComPtr<typename Engine::IDriveQv>& drive, const EraseOffer& offer) {
    // Must come before the disc is fetched; otherwise it could be exchanged between the reading
    // and the question.
    TrayLock lock(drive);
    ComPtr<typename Engine::IDiscQv> disc;
    drive->get_Disc(DIT_ReadNow, &disc);
    showDiscIn(valueOf(drive, &Engine::IDriveQv::get_Path).str());
    // The order matters: nothing is handed on or erased before the user agrees, and with onlyAsks
    // the yes alone is enough. The task is asked before erase() runs, so the disc is not erased
    // twice.
    const bool isAgreed = mayErase<Engine>(drive, disc, offer) &&
                          (offer.onlyAsks || leaveToTask(drive.get(), disc.get(), offer.fully) ||
                           erase<Engine>(drive, disc, offer.fully));
    if (isAgreed) lock.leaveLocked();
    return isAgreed;
}

}  // namespace

void showDiscIn(std::u16string_view drive) {
    if (const PluginTaskInfo* const owner = requireTaskMgr()->FindPathOwner(drive))
        owner->taskUI->NotifyPropChange(ui_prop::kDrivesChanged);
}

bool offerErase(IUnknown* object, const EraseOffer& offer) {
    const ComPtr<IUnknown> unknown(object);
    // A drive of this engine is done with here; only one of the other engine goes on to the pane
    // below.
    if (const auto drive = unknown.query<Quillet::IDriveQv>())
        return offerEraseIn<Quillet>(drive, offer);
    const auto drive = unknown.query<Ostrel::IDriveQv>();
    if (!drive) throw E_INVALIDARG;
    if (!offerEraseIn<Ostrel>(drive, offer)) return false;
    // Reached only after a yes; the pane need not exist.
    if (QuickFindPane* pane = findQuickFindPane()) pane->SetCDDrive(*drive);
    return true;
}

std::u16string describe(const DiscContents& contents) {
    std::u16string text = contents.name.empty()
                              ? contents.medium
                              : FormatMessage(LoadResString(text::kDiscNamed), {contents.name});
    // Returns before sessions and size, since a size of 0 says nothing here. A blank disc also has
    // 0 but goes on, and its size is given as such.
    if (contents.kilobytes == 0 && !contents.isBlank)
        return text + u'\n' + LoadResString(hub_text::kDiscUnfinished);
    // A single session is not mentioned: one session named "Holiday" gives just the name and the
    // size.
    if (contents.sessions > 1)
        text += u", " + FormatMessage(LoadResString(text::kSessionCount), {contents.sessions});
    return text + u", " + FormatByteSize(contents.kilobytes);
}

std::u16string eraseFailure(HRESULT result, DiscFate fate, const DriveUse& use) {
    // The same error reads differently once the disc has been touched: a disc that is gone was
    // interrupted if erasing had begun, and is a different disc if it had not.
    const bool hasBegun = fate != DiscFate::unchanged;
    const std::u16string left = LoadResString(hub_text::whatIsLeft(fate));
    switch (result) {
        case task_error::discGone:
        case task_error::discRefused:
        case task_error::noMedia:
            return LoadResString(hasBegun ? hub_text::kEraseInterrupted
                                          : hub_text::kEraseOtherDisc);
        case task_error::mounted:
            return LoadResString(hub_text::kDiscInUse);
        case task_error::writeProtected:
            return LoadResString(hub_text::kDiscProtected);
        case task_error::driveGone:
            return FormatMessage(LoadResString(hub_text::kDriveGoneBefore), {left});
        case task_error::noPermission:
            return LoadResString(hub_text::kDriveForbidden) + u". " +
                   LoadResString(hub_text::kDriveForbiddenAdvice);
        case task_error::noAnswer:
            return LoadResString(hub_text::kDriveSilent) + u' ' + left;
        case task_error::driveBusy:
            // The program's name comes from useOf() and may be unknown; the text then says only
            // that the drive cannot be used.
            return use.program.empty() ? LoadResString(text::kDriveUnavailable)
                                       : FormatMessage(LoadResString(text::kDriveInUseBy),
                                                       {use.drive, use.program});
        case task_error::writeFailed:
            // Before the disc has changed, a failed write is no proof against it, so this falls
            // through to the general refusal at the end.
            if (hasBegun) return LoadResString(hub_text::kEraseFailed);
            break;
        case task_error::discUnusable:
            return LoadResString(hasBegun ? hub_text::kEraseFailed : hub_text::kDiscUnusable);
    }
    // Errors without a text of their own end here, still with word of what is left on the disc.
    return LoadResString(text::kEraseRefused) + u' ' + left;
}

}  // namespace tovan::launcher
