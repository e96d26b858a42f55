/*
 * Turns the window messages of the quick scan control into calls on its QuickScanPanel. Commands
 * come from the panel's own controls, while the quick_scan messages come from the data disc task.
 * Both can arrive while a scan is still running inside OnCommand. Without a panel, before creation
 * or after destruction, each handler passes its message on.
 */
#include "plugins/archive/quick_scan/quick_scan_ctrl.h"

#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "platform/controls/combo_box.h"
#include "platform/window/input.h"
#include "plugins/archive/commands.h"
#include "plugins/archive/quick_scan/quick_scan_messages.h"

namespace tovan::ferrow {

const MessageMap& QuickScanCtrl::messages() const {
    static const MessageMap map{
        on<WM_COMMAND>(&QuickScanCtrl::OnCommand),
        onMessages(quick_scan::kReset, quick_scan::kGetSource, &QuickScanCtrl::OnTaskMessage),
        on<WM_SETCURSOR>(&QuickScanCtrl::OnSetCursor),
        reflectNotifications(),
    };
    return map;
}

void QuickScanCtrl::OnPostCreate() {
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    panel_ = std::make_shared<QuickScanPanel>(taskNodeName());
}

Answer QuickScanCtrl::OnCommand(int id, int code) {
    // This copy keeps the panel alive until Scan returns, even if OnDestroy resets panel_
    // meanwhile.
    const auto panel = panel_;
    if (!panel) return passOn();
    switch (id) {
        case command::kScan:
            panel->Scan();
            break;
        case command::kExpandScan:
            panel->Expand();
            break;
        case command::kCondenseScan:
            panel->Condense();
            break;
        case command::kCancelScan:
            panel->Cancel();
            break;
        case command::kScanSource:
            // The box also reports opening, closing and focus; only a new selection may lead to
            // the folder question.
            if (code != CBN_SELCHANGE) return passOn();
            panel->BrowseSource();
            break;
        default:
            panel->ShowIdleLayout();
    }
    return 0;
}

Answer QuickScanCtrl::OnTaskMessage(const MSG& message) {
    if (!panel_) return passOn();
    switch (message.message) {
        case quick_scan::kReset:
            panel_->Reset();
            break;
        case quick_scan::kRecorded:
            panel_->restartDate();
            break;
        case quick_scan::kProgress:
            // The failure code is how a press of Cancel reaches the running scan.
            return panel_->showProgress(static_cast<int>(message.wparam)) ? S_OK : E_FAIL;
        case quick_scan::kSetSource:
            return SendMessage(panel_->sourceBox(), drive_box::kSetBrowsedPath, message.wparam,
                               message.lparam);
        case quick_scan::kGetSource:
            return SendMessage(panel_->sourceBox(), drive_box::kGetBrowsedPath, message.wparam,
                               message.lparam);
    }
    return 0;
}

Answer QuickScanCtrl::OnSetCursor() {
    // The task is busy, but Cancel can be pressed.
    if (!panel_ || !panel_->isScanning()) return passOn();
    SetCursor(Cursor(SystemCursor::arrow));
    return true;
}

}  // namespace tovan::ferrow
