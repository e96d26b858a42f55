#include "launcher/frames/frame_base.h"

#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/shell.h"
#include "launcher/hubapi/hub_task_ui.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {

namespace {

Icon loadAppIcon(SystemMetric metric) {
    const SIZE size{GetSystemMetrics(metric), GetSystemMetrics(metric)};
    if (Icon own = Icon::load(Config::GetAppIconPath(), size)) return own;
    return Icon::decode(findIcon(GetSuite().languageLibrary(), menu::kWindowIcon), size);
}

}  // namespace

TovanMainFrame::TovanMainFrame(std::u16string_view className)
    : CFrameWindowImpl(className, GetSuite().languageLibrary(), menu::kMainFrame) {}

void TovanMainFrame::SetBusy(bool busy) {
    busyCount_ += busy ? 1 : -1;
    if (busy && busyCount_ == 1) {
        focusBeforeBusy_ = GetFocus();
        SetFrameCursor(SystemCursor::wait);
        disabledBeforeBusy_ = EnableWindow(hwnd(), false);
    } else if (busyCount_ == 0) {
        SetFrameCursor(SystemCursor::arrow);
        if (!disabledBeforeBusy_) EnableWindow(hwnd(), true);
        // A dialog that has ended meanwhile could not hand the keyboard back to a disabled frame.
        if (IsChild(hwnd(), focusBeforeBusy_) && !GetActiveWindow()) SetActiveWindow(hwnd());
        if (GetFocus() || !IsChild(hwnd(), focusBeforeBusy_) || GetActiveWindow() != hwnd()) return;
        const bool usable = IsWindowVisible(focusBeforeBusy_) && IsWindowEnabled(focusBeforeBusy_);
        SetFocus(usable ? focusBeforeBusy_ : hwnd());
    }
}

void TovanMainFrame::SetFrameCursor(SystemCursor shape) {
    if (!IsWindow(hwnd())) return;
    cursor_ = shape == SystemCursor::arrow ? Cursor() : Cursor(shape);
    SetCursor(Cursor(shape));
}

std::u16string TovanMainFrame::GetHelpFile() {
    return std::u16string(kMainHelpFile);
}

void TovanMainFrame::OnHelp() {
    const auto tasks = GetSuite().GetTaskMgr();
    const HubTaskUI* task = tasks->GetCurrentTaskUI();
    if (task && task->GetBool(TPBT_ShowHelpBtn, true)) {
        tasks->sendCommand(CT_Help);
    } else {
        ShowHelpTopic(GetHelpFile());
    }
}

void TovanMainFrame::OnTutorial() {
    const auto tasks = GetSuite().GetTaskMgr();
    const HubTaskUI* task = tasks->GetCurrentTaskUI();
    if (task && task->Get()->skin && task->GetBool(TPBT_ShowTutorialBtn)) {
        tasks->sendCommand(CT_Tutorial);
    } else {
        ShellOpen(Config::GetTutorialIntroPath());
    }
}

const MessageMap& FrameBase::messages() const {
    static const MessageMap map(
        {
            onMessage(RegisterWindowMessage(u"QueryCancelAutoPlay"),
                      &FrameBase::OnQueryCancelAutoPlay),
            on<WM_SETCURSOR>(&FrameBase::OnSetCursor),
        },
        TovanMainFrame::messages());
    return map;
}

void FrameBase::SetAppIcon() {
    smallIcon_ = loadAppIcon(SM_CXSMICON);
    largeIcon_ = loadAppIcon(SM_CXICON);
    if (smallIcon_) SendMessage(hwnd(), WM_SETICON, ICON_SMALL, smallIcon_.handle().lparam());
    if (largeIcon_) SendMessage(hwnd(), WM_SETICON, ICON_BIG, largeIcon_.handle().lparam());
}

LRESULT FrameBase::OnQueryCancelAutoPlay() {
    return isSet(GetSuite().GetEngine(), &Ostrel::IEngineQv::get_EnableCancelAutoPlay);
}

Answer FrameBase::OnSetCursor() {
    if (!frameCursor()) return passOn();
    SetCursor(frameCursor());
    return true;
}

}  // namespace tovan::launcher
