/*
 * Holds what both top-level windows share: the busy state, help and tutorial, icons, and the
 * handling of focus keys and the cursor. Nested Busy scopes move one count, and only the outermost
 * scope changes the cursor and the input pause. The shape goes into cursor_, from which
 * OnSetCursor restores it until the arrow empties it again.
 */
#include "launcher/frames/frame_base.h"

#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/help.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/view_base.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {

namespace {

Icon loadAppIcon(SystemMetric metric) {
    const SIZE size{GetSystemMetrics(metric), GetSystemMetrics(metric)};
    // The configured icon comes first; the one in the language library is the fallback.
    if (Icon own = Icon::load(Config::GetAppIconPath(), size)) return own;
    return Icon::decode(findIcon(GetSuite().languageLibrary(), menu::kWindowIcon), size);
}

}  // namespace

TovanMainFrame::TovanMainFrame(std::u16string_view className)
    : CFrameWindowImpl(className, GetSuite().languageLibrary(), menu::kMainFrame) {}

// A window outside such a frame leaves frame_ null, and both ends of the scope then do nothing.
TovanMainFrame::Busy::Busy(HWND window) : frame_(of<TovanMainFrame>(GetTopLevelWindow(window))) {
    if (frame_) frame_->SetBusy(true);
}

TovanMainFrame::Busy::~Busy() {
    if (frame_) frame_->SetBusy(false);
}

// With two nested scopes the count runs 1, 2, 1, 0, and only the first and last step have an
// effect. Calls must come in pairs, which Busy ensures.
void TovanMainFrame::SetBusy(bool busy) {
    busyCount_ += busy ? 1 : -1;
    if (busy && busyCount_ == 1) {
        SetFrameCursor(SystemCursor::wait);
        pause_.emplace(hwnd());
    } else if (busyCount_ == 0) {
        SetFrameCursor(SystemCursor::arrow);
        pause_.reset();
    }
}

void TovanMainFrame::SetFrameCursor(SystemCursor shape) {
    if (!IsWindow(hwnd())) return;
    // The arrow is stored as an empty Cursor, so that OnSetCursor passes the message on. SetCursor
    // shows the new shape at once, without waiting for the mouse to move.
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
    // The tutorial also needs the task to have a skin, which help does not.
    if (task && task->Get()->skin && task->GetBool(TPBT_ShowTutorialBtn)) {
        tasks->sendCommand(CT_Tutorial);
    } else {
        ShowTutorial(Config::GetTutorialIntroPath());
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
    // Built once, at the first call, since the number of a registered message is known only at run
    // time.
    return map;
}

std::optional<POINT> FrameBase::storedCorner(POINT stored) {
    if (stored.x == kPositionNotSet || stored.y == kPositionNotSet) return std::nullopt;
    return stored;
}

SIZE FrameBase::screenSize() {
    return {GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
}

bool FrameBase::isOwnMessage(const MSG& message) const {
    return IsWindow(hwnd()) && GetTopLevelWindow(message.window) == hwnd();
}

bool FrameBase::moveFocusByKey(MSG& message) const {
    const auto key = static_cast<int>(message.wparam);
    // The codes from VK_LEFT to VK_DOWN are the four arrows in a row. IsDialogMessage has to stay
    // last in the condition below, because it acts on the message.
    const bool movesFocus = key == VK_TAB || (key >= VK_LEFT && key <= VK_DOWN);
    return message.message == WM_KEYDOWN && movesFocus && IsDialogMessage(hwnd(), message);
}

void FrameBase::destroyOtherFrame(HWND other) {
    const auto* frame = of<FrameBase>(other);
    // Without this check two frames would go on destroying each other in turn.
    if (frame && !frame->destroying_) DestroyWindow(other);
}

void FrameBase::showProductNameAndIcon() {
    SetWindowText(hwnd(), GetSuite().GetConfig()->GetFullProductName());
    SetAppIcon();
}

void FrameBase::SetAppIcon() {
    // WM_SETICON does not take ownership, so the members must keep the icons alive as long as the
    // window shows them.
    smallIcon_ = loadAppIcon(SM_CXSMICON);
    largeIcon_ = loadAppIcon(SM_CXICON);
    if (smallIcon_) SendMessage(hwnd(), WM_SETICON, ICON_SMALL, smallIcon_.handle().lparam());
    if (largeIcon_) SendMessage(hwnd(), WM_SETICON, ICON_BIG, largeIcon_.handle().lparam());
}

LRESULT FrameBase::OnQueryCancelAutoPlay() {
    return isSet(GetSuite().GetEngine(), &Ostrel::IEngineQv::get_EnableCancelAutoPlay);
}

Answer FrameBase::OnSetCursor(HWND, int part) {
    // A task's question need not be answered before its user sees to something else.
    const auto* const shown = of<ViewBase>(view());
    // HTERROR is the hit code over a disabled window, such as a frame under a modal dialog.
    if (part == HTERROR && shown && shown->leadsAway(GetCursorPos())) putOffDialog();
    if (!frameCursor()) return passOn();
    SetCursor(frameCursor());
    return true;
}

}  // namespace tovan::launcher
