#include "launcher/dialogs/erase_dlg.h"

#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/com/activation.h"
#include "platform/controls/progress_bar.h"

namespace tovan::launcher {
namespace {

enum EraseControl { kProgress = 131, kTimeLeft = 134 };

}  // namespace

EraseDlg::EraseDlg()
    : CDialogImpl(languageLibrary(), dialog::kErase),
      events_(this, onEvent(Events::OnInsertMedia, &EraseDlg::OnInsertMedia),
              onEvent(Events::OnProgress, &EraseDlg::OnProgress),
              onEvent(Events::OnComplete, &EraseDlg::OnComplete),
              onEvent(Events::OnError, &EraseDlg::OnError),
              onEvent(Events::OnCancelled, &EraseDlg::OnCancelled)) {}

const MessageMap& EraseDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&EraseDlg::OnInitDialog),
        onCommandRange(IDOK, IDNO, &EraseDlg::OnEndCommand),
    };
    return map;
}

void EraseDlg::OnInitDialog() {
    ModifyStyle(hwnd(), WS_SYSMENU, 0);
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setRange(0, 100);
    // No event follows a failed start, and nothing else would end the dialog.
    if (FAILED(resultOf([this] { startTask(); }))) EndDialog(hwnd(), kFailed);
}

void EraseDlg::startTask() {
    ComPtr<Ostrel::IDiscToolTaskQv> tool;
    CheckError(CoCreateInstance(Ostrel::kDiscToolTaskQv, &tool));
    CheckError(events_.advise(tool.get()));
    CheckError(tool->put_TaskType(type_));

    const auto task = tool.query<Ostrel::IDiscTaskQv>();
    CheckError(task->put_Drive(drive_.get()));
    // Whoever wanted the disc erased records on it next.
    CheckError(task->put_UnlockWhenDone(false));
    CheckError(task->put_EjectWhenDone(false));
    CheckError(task->Start(SDTT_Write));
}

void EraseDlg::OnInsertMedia(Ostrel::IDriveQv*, NeedMediaType, VARIANT_BOOL* cancel) {
    // The user has agreed to lose what is on one disc, not on the next that comes in.
    *cancel = true;
}

void EraseDlg::OnProgress(Ostrel::ITaskProgressQv* progress) {
    LONG percent = 0;
    LONG seconds = 0;
    progress->get_Percent(&percent);
    progress->get_TimeLeft(&seconds);
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setPos(percent);
    if (seconds <= 0) return;
    SetDlgItemText(hwnd(), kTimeLeft,
                   FormatMessage(LoadResString(text::kTimeLeft), {FormatDuration(seconds)}));
}

void EraseDlg::OnComplete() {
    EndDialog(hwnd(), IDOK);
}

void EraseDlg::OnError(Ostrel::ITaskErrorQv* error) {
    error_ = error;
    giveDiscBack();
}

void EraseDlg::OnCancelled() {
    giveDiscBack();
}

void EraseDlg::giveDiscBack() {
    drive_->put_Lock(false);
    drive_->put_LockTray(false);
    drive_->Eject(false);
    EndDialog(hwnd(), kFailed);
}

}  // namespace tovan::launcher
