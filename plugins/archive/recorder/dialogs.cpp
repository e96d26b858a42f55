#include "plugins/archive/recorder/dialogs.h"

#include "engine/interfaces/engine_values.h"
#include "platform/controls/progress_bar.h"
#include "plugins/framework/engine_object.h"

namespace tovan::ferrow {
namespace {

constexpr UINT kEraseDialog = 100;
constexpr int kEraseBar = 1189;

}  // namespace

const MessageMap& DualLayerPromptDialog::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&DualLayerPromptDialog::OnInitDialog),
        onCommand(IDOK, &DualLayerPromptDialog::OnOK),
    };
    return map;
}

void DualLayerPromptDialog::OnInitDialog() {
    CheckDlgButton(hwnd(), kCloseDisc);
}

void DualLayerPromptDialog::OnOK() {
    closesDisc_ = IsDlgButtonChecked(hwnd(), kCloseDisc);
    EndDialog(hwnd(), IDOK);
}

EraseProgressDialog::EraseProgressDialog(const plugin::PluginHost& host,
                                         ComPtr<Quillet::IDriveQv> drive, ToolTaskType type)
    : CDialogImpl(host.library(), kEraseDialog),
      host_(host),
      drive_(std::move(drive)),
      type_(type),
      events_(this, onEvent(Events::OnInsertMedia, &EraseProgressDialog::OnInsertMedia),
              onEvent(Events::OnProgress, &EraseProgressDialog::OnProgress),
              onEvent(Events::OnComplete, &EraseProgressDialog::OnComplete),
              onEvent(Events::OnError, &EraseProgressDialog::OnError),
              onEvent(Events::OnCancelled, &EraseProgressDialog::OnCancelled)) {}

const MessageMap& EraseProgressDialog::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&EraseProgressDialog::OnInitDialog),
        onCommandRange(IDOK, IDNO, &EraseProgressDialog::OnEndCommand),
    };
    return map;
}

void EraseProgressDialog::OnInitDialog() {
    ModifyStyle(hwnd(), WS_SYSMENU, 0);
    if (FAILED(resultOf([this] { start(); }))) EndDialog(hwnd(), kFailed);
}

void EraseProgressDialog::start() {
    const auto tool =
        plugin::createEngineObject<Quillet::IDiscToolTaskQv>(Quillet::kDiscToolTaskQv);
    CheckError(tool->put_TaskType(type_));
    CheckError(events_.advise(tool.get()));
    const auto task = tool.query<Quillet::IDiscTaskQv>();
    task->put_UnlockWhenDone(false);
    task->put_EjectWhenDone(false);
    CheckError(task->put_Drive(drive_.get()));
    CheckError(task->Start(SDTT_Write));
}

void EraseProgressDialog::OnInsertMedia(Quillet::IDriveQv*, NeedMediaType, VARIANT_BOOL* cancel) {
    // The consent was for the disc that was in, not for the next one.
    *cancel = true;
}

void EraseProgressDialog::OnProgress(Quillet::ITaskProgressQv* progress) {
    const ComPtr status(progress);
    ProgressBar(GetDlgItem(hwnd(), kEraseBar))
        .setPos(valueOf(status, &Quillet::ITaskProgressQv::get_Percent));
    if (const LONG seconds = valueOf(status, &Quillet::ITaskProgressQv::get_TimeLeft);
        seconds > 0) {
        SetWindowText(hwnd(), host_.hubText(hub_text::kTimeLeft, host_.formatTime(seconds)));
    }
}

void EraseProgressDialog::OnComplete() {
    EndDialog(hwnd(), IDOK);
}

void EraseProgressDialog::OnError(Quillet::ITaskErrorQv* error) {
    error_ = error;
    drive_->put_Lock(false);
    drive_->put_LockTray(false);
    drive_->Eject(false);
    EndDialog(hwnd(), kFailed);
}

void EraseProgressDialog::OnCancelled() {
    EndDialog(hwnd(), kFailed);
}

}  // namespace tovan::ferrow
