/*
 * Mirrors the audio CDs in the engine's drives into the finder's list, and asks for a disc when
 * the drive that is shown holds no music. A new disc is listed at once with numbered tracks, and
 * again with its own titles when the engine has retrieved them. A request for a disc goes from
 * requestShownDrive() through queue_ to bringAudioCd(), and the question itself is put in
 * OnInsertMedia(). mayAsk_, askedAt_, pendingDrive_ and chosenFor_ carry what one of these steps
 * must know of another.
 */
#include "launcher/panes/quick_find/quick_find_drives.h"

#include <utility>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/simulated_drive.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/finder/snd_find.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/media_prompt/simulated_tray.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using Drive = Ostrel::IDriveQv;
using Disc = Ostrel::IDiscQv;
using Track = Ostrel::ITrackQv;
using Events = Ostrel::IEngineQvEvents;

// Takes the first character of the path, so "D:\" gives D.
char16_t letterOf(const ComPtr<Drive>& drive) {
    return valueOf(drive, &Drive::get_Path).str().c_str()[0];
}

std::u16string rootOf(char16_t letter) {
    return format(u"%c:\\", letter);
}

// Falls back to kLauncherItself, so that askedAt_ names something even while no task is current.
GUID currentTask() {
    const TaskElement* const task = GetSuite().GetTaskMgr()->GetCurrentTaskElement();
    return task ? task->guid : kLauncherItself;
}

}  // namespace

QuickFindDrives::QuickFindDrives(ComPtr<Ostrel::IEngineQv> engine, SndFind& finder,
                                 Listener& listener)
    : engine_(std::move(engine)),
      finder_(finder),
      listener_(listener),
      engineEvents_(this, onEvent(Events::OnNewMedia, &QuickFindDrives::OnNewMedia),
                    onEvent(Events::OnNoMedia, &QuickFindDrives::OnNoMedia),
                    onEvent(Events::OnDriveNotAvailable, &QuickFindDrives::OnDriveNotAvailable),
                    onEvent(Events::OnRescannedForDrives, &QuickFindDrives::refreshLocations),
                    onEvent(Events::OnCDInfoRetrieved, &QuickFindDrives::queue)),
      taskEvents_(this, onEvent(Ostrel::IDiscTaskQvEvents::OnInsertMedia,
                                &QuickFindDrives::OnInsertMedia)) {
    engineEvents_.advise(engine_.get());
    // If this fails, insertMedia_ stays null, and requestShownDrive() lists what is there without
    // asking.
    if (SUCCEEDED(CoCreateInstance(Ostrel::kInsertMediaTaskQv, &insertMedia_))) {
        taskEvents_.advise(insertMedia_.get());
    }
}

ComPtr<Drive> QuickFindDrives::driveOf(char16_t letter) const {
    return findDrive(*engine_, rootOf(letter));
}

// Listing

void QuickFindDrives::queue(Drive* drive) {
    // The posted call holds a reference of its own, since it runs after the event that passed the
    // raw pointer has returned. A null drive, as requestShownDrive() passes for a letter that has
    // none, lists nothing.
    queue_.post([this, drive = ComPtr<Drive>(drive)] {
        if (drive) listTracks(drive, Titles::ofDisc);
    });
}

bool QuickFindDrives::listTracks(const ComPtr<Drive>& drive, Titles titles) {
    const char16_t letter = letterOf(drive);
    // The old rows go first, so that listing a drive again leaves no duplicates, and a disc
    // without audio leaves no rows.
    finder_.list().RemoveDriveItems(letter);
    const auto disc = discIn(drive);
    // Without an audio disc the count is 0, so the loop below never touches disc.
    const LONG count = hasAudio(disc) ? valueOf(disc, &Disc::get_TrackCount) : 0;
    for (LONG number = 1; number <= count; ++number) {
        ComPtr<Track> track;
        // A track that is skipped keeps its number: if track 1 holds data, the first row is track
        // 2.
        if (FAILED(disc->get_Track(number, &track))) continue;
        if (valueOf(track, &Track::get_TrackType) != TT_Audio) continue;
        std::u16string title;
        if (titles == Titles::ofDisc) title = trim(valueOf(track, &Track::get_title).str());
        // The number stands in both when only numbers are wanted and when the disc's title is
        // blank.
        if (title.empty()) {
            title = FormatMessage(LoadResString(text::kTrackNumber), {format(u"%i", number)});
        }
        // Track 3 in drive D becomes D:\Track03.cda.
        finder_.list().AddDriveItem(format(u"%c:\\Track%02d.cda", letter, number), title,
                                    valueOf(track, &Track::get_Length));
    }
    finder_.refreshStatusText();
    return count > 0;
}

void QuickFindDrives::forget(Drive* drive) {
    finder_.list().RemoveDriveItems(letterOf(drive));
    finder_.refreshStatusText();
}

// The engine's news

void QuickFindDrives::OnNewMedia(Drive* drive) {
    // This runs inside the engine's event, so it does not ask for the titles. They follow through
    // queue() on OnCDInfoRetrieved.
    const bool hasTracks = listTracks(drive, Titles::numbered);
    refreshLocations();
    if (chosenFor_.get() == drive) {
        // Cleared before either outcome, so that one choice of an image is answered once.
        chosenFor_ = nullptr;
        if (!hasTracks) return tellOfImageWithoutMusic(drive);
        finder_.SetLocation(CAudioListCtrl::LocationFromDrive(letterOf(drive)));
    }
    if (!hasTracks) return;
    // The disc may be on its way out again, and asking for it would close the tray.
    const bool mayAsk = std::exchange(mayAsk_, false);
    // The listener may switch the finder to this drive, which can lead back to
    // requestShownDrive(). With mayAsk_ down, that call only lists the tracks.
    listener_.audioCdInserted(letterOf(drive));
    // Put back to what it was rather than to true, as this event may arrive while bringAudioCd()
    // still has its question open.
    mayAsk_ = mayAsk;
}

void QuickFindDrives::OnNoMedia(Drive* drive) {
    forget(drive);
    refreshLocations();
    // Drives are compared by letter, so another object for the same drive counts as well.
    if (!pendingDrive_ || letterOf(pendingDrive_) != letterOf(drive)) return;
    pendingDrive_ = nullptr;
    listener_.requestedDriveGone();
}

void QuickFindDrives::refreshLocations() {
    const char16_t shown = finder_.list().GetDriveLetter();
    if (finder_.GetLocation() == Location::drive && !SndFind::offersDrive(rootOf(shown))) {
        // Nothing in there can be played until it is back.
        finder_.list().RemoveDriveItems(shown);
        finder_.SetLocation(Location::artists);
    }
    finder_.FillLocationCombo();
}

// Asking for a disc

void QuickFindDrives::requestShownDrive() {
    // A request for a drive that was shown earlier ends here, even if the finder now shows
    // something else.
    pendingDrive_ = nullptr;
    if (finder_.GetLocation() != Location::drive) return;
    const char16_t letter = finder_.list().GetDriveLetter();
    const auto drive = driveOf(letter);
    pendingDrive_ = drive;
    // While a task runs, the drive may be the one that it needs.
    const bool isIdle = !isSet(engine_, &Ostrel::IEngineQv::get_TaskBusy) &&
                        !GetSuite().GetTaskMgr()->FindPathOwner(rootOf(letter));
    // If one of these conditions fails, the drive is listed as it is, through the queue.
    const bool needsDisc = drive && insertMedia_ && mayAsk_ && isIdle && !hasAudio(discIn(drive));
    needsDisc ? queue_.post([=, this] { bringAudioCd(drive); }) : queue(drive.get());
}

void QuickFindDrives::bringAudioCd(const ComPtr<Drive>& drive) {
    // Two clicks are one question.
    if (!std::exchange(mayAsk_, false)) return;
    // Set before InsertMedia(), because OnInsertMedia() ties its question to this task.
    askedAt_ = currentTask();
    insertMedia_->InsertMedia(drive.get(), NMT_AUDIO);
    // Until here further calls return at the top, so none can open a second question over the
    // first.
    mayAsk_ = true;
    listTracks(drive, Titles::ofDisc);
}

void QuickFindDrives::chooseImage(char16_t letter) {
    const auto drive = driveOf(letter);
    askedAt_ = currentTask();
    // The result is not known yet. OnNewMedia() finds the drive in chosenFor_ and then shows its
    // tracks or tells that it has none.
    if (promptForDiscImage(drive) == PMR_Retry) chosenFor_ = drive;
}

void QuickFindDrives::tellOfImageWithoutMusic(Drive* drive) {
    const auto image =
        valueOf(ComPtr(drive).query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_ImagePath);
    const std::u16string news =
        FormatMessage(LoadResString(text::kImageWithoutMusic), {shownName(image.str())});
    // The engine's other listeners need not wait for the answer.
    queue_.post([task = askedAt_, news] { tellLate({.task = task, .text = news}); });
}

void QuickFindDrives::OnInsertMedia(Drive* drive, NeedMediaType, VARIANT_BOOL* cancel) {
    // A disc is in the drive but was not accepted, so the question begins by saying that it holds
    // no music.
    const bool holdsOther = valueOf(discIn(ComPtr(drive)), &Disc::get_LogicalType) != MLT_NoMedia;
    const std::u16string wrong =
        holdsOther ? LoadResString(text::kDiscWithoutMusic) + u"\n\n" : u"";
    // Who has gone on looks for music elsewhere.
    const auto isShown = [this, letter = letterOf(drive), task = askedAt_] {
        // The question matters only while the same task is current and the finder still shows this
        // very drive. askLate() gets the same test.
        return GetSuite().GetTaskMgr()->IsCurrentTask(task) &&
               finder_.GetLocation() == Location::drive &&
               finder_.list().GetDriveLetter() == letter;
    };
    if (isShown()) drive->Eject(VARIANT_FALSE);
    *cancel = askLate({.task = askedAt_,
                       .kind = TaskNews::Kind::question,
                       .text = wrong + LoadResString(text::kInsertAudioCd),
                       .matters = isShown},
                      MB_ICONINFORMATION | MB_OKCANCEL) != IDOK;
}

}  // namespace tovan::launcher
