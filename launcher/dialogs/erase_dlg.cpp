/*
 * Runs an engine task that erases a disc, behind a modal dialog that only a failed start or the
 * end of that task closes. OnInitDialog() posts kShown, OnShown() starts the task, and from then
 * on the engine's events take over: they may veto a disc, move the bar or end the dialog. result_
 * and task_ outlive the window, so result() and fate() can be asked after DoModal() has returned.
 * A failure after the start goes through giveDiscBack(), a success does not.
 */
#include "launcher/dialogs/erase_dlg.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/engine_values.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/com/activation.h"
#include "platform/controls/progress_bar.h"

namespace tovan::launcher {
namespace {

enum EraseControl { kProgress = 131, kTimeLeft = 134 };

constexpr UINT kShown = WM_APP;

}  // namespace

template <class Engine>
EraseDlg<Engine>::EraseDlg()
    : CDialogImpl(languageLibrary(), dialog::kErase),
      events_(this, onEvent(Events::OnInsertMedia, &EraseDlg::OnInsertMedia),
              onEvent(Events::OnCheckMedia, &EraseDlg::OnCheckMedia),
              onEvent(Events::OnProgress, &EraseDlg::OnProgress),
              onEvent(Events::OnComplete, &EraseDlg::OnComplete),
              onEvent(Events::OnError, &EraseDlg::OnError),
              onEvent(Events::OnCancelled, &EraseDlg::OnCancelled)) {}

template <class Engine>
const MessageMap& EraseDlg<Engine>::messages() const {
    // IDCANCEL lies between IDOK and IDNO, and OnEndCommand() does nothing, so Enter, Escape and
    // WM_CLOSE leave the dialog open.
    static const MessageMap map{
        on<WM_INITDIALOG>(&EraseDlg::OnInitDialog),
        on<kShown>(&EraseDlg::OnShown),
        onCommandRange(IDOK, IDNO, &EraseDlg::OnEndCommand),
    };
    return map;
}

template <class Engine>
void EraseDlg<Engine>::OnInitDialog() {
    ModifyStyle(hwnd(), WS_SYSMENU, 0);
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setRange(0, 100);
    // A drive may take its time for an answer, and the frame is disabled by now.
    PostMessage(hwnd(), kShown);
}

template <class Engine>
void EraseDlg<Engine>::OnShown() {
    result_ = resultOf([this] { startTask(); });
    // No event follows a failed start, and nothing else would end the dialog.
    if (FAILED(result_)) EndDialog(hwnd(), kFailed);
}

template <class Engine>
void EraseDlg<Engine>::startTask() {
    ComPtr<typename Engine::IDiscToolTaskQv> tool;
    CheckError(CoCreateInstance(Engine::kDiscToolTaskQv, &tool));
    // Stored before the steps below can fail: fate() asks the task from here on, and without one
    // it reports the disc as unchanged.
    task_ = tool;
    // The sink has to be connected before Start(), or early events would be lost.
    CheckError(events_.advise(tool.get()));
    CheckError(tool->put_TaskType(type_));

    const auto task = tool.template query<typename Engine::IDiscTaskQv>();
    CheckError(task->put_Drive(drive_.get()));
    // Whoever wanted the disc erased records on it next.
    CheckError(task->put_UnlockWhenDone(false));
    CheckError(task->put_EjectWhenDone(false));
    CheckError(task->Start(SDTT_Write));
}

template <class Engine>
void EraseDlg<Engine>::OnInsertMedia(Drive*, NeedMediaType, VARIANT_BOOL* cancel) {
    // The user has agreed to lose what is on one disc, not on the next that comes in.
    *cancel = true;
}

template <class Engine>
void EraseDlg<Engine>::OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel) {
    // The disc is read from the drive again, since another may have come in after SetDisc().
    ComPtr<typename Engine::IDiscQv> now;
    drive->get_Disc(DIT_Normal, &now);
    *cancel = !isSameDisc(disc_.get(), now.get());
}

template <class Engine>
void EraseDlg<Engine>::OnProgress(typename Engine::ITaskProgressQv* progress) {
    LONG percent = 0;
    LONG seconds = 0;
    progress->get_Percent(&percent);
    progress->get_TimeLeft(&seconds);
    const auto details = ComPtr(progress).template query<typename Engine::TaskProgressQv>();
    const JobPhase phase{valueOf(details, &Engine::TaskProgressQv::get_Phase)};
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setPos(percent);
    // The engine only guesses where a drive does not tell how far it is.
    constexpr LONG kOverdue = 99;
    // Waiting goes before any time. With 0 seconds left, 99 percent shows the overdue text, while
    // 40 percent leaves the line as it was.
    if (phase == JobPhase::waiting)
        SetDlgItemText(hwnd(), kTimeLeft, LoadResString(hub_text::kWaitingForOtherDrive));
    else if (seconds > 0)
        SetDlgItemText(hwnd(), kTimeLeft,
                       FormatMessage(LoadResString(text::kTimeLeft), {FormatDuration(seconds)}));
    else if (percent >= kOverdue)
        SetDlgItemText(hwnd(), kTimeLeft, LoadResString(text::kEraseOverdue));
}

template <class Engine>
void EraseDlg<Engine>::OnComplete() {
    // result_ still has the success code from the start.
    EndDialog(hwnd(), IDOK);
}

template <class Engine>
void EraseDlg<Engine>::OnError(typename Engine::ITaskErrorQv* error) {
    result_ = valueOf(ComPtr(error), &Engine::ITaskErrorQv::get_Error);
    giveDiscBack();
}

template <class Engine>
void EraseDlg<Engine>::OnCancelled() {
    result_ = E_ABORT;
    giveDiscBack();
}

template <class Engine>
void EraseDlg<Engine>::giveDiscBack() {
    // Both locks are released first, so that they do not hold the tray when Eject() comes.
    drive_->put_Lock(false);
    drive_->put_LockTray(false);
    // A disc that the task has not changed may stay in the drive.
    if (fate() != DiscFate::unchanged) drive_->Eject(false);
    EndDialog(hwnd(), kFailed);
}

// The members are defined here and not in the header, so each engine that is used needs its own
// line.
template class EraseDlg<Ostrel>;
template class EraseDlg<Quillet>;

}  // namespace tovan::launcher
