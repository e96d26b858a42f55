/*
 * Connects the controls of a frame with the current task. Messages of the frame arrive through
 * filter_, which looks for Escape and feeds the tooltip; commands go out through the task manager.
 * The destination runs both ways: ApplyDestinationSelection() fills the box from the task's
 * properties, and OnDestinationChanged() writes the box's choice back to the task. Changes of
 * those properties come in through OnPropChange(), which fills the box again. Views may lack the
 * box or the gauge, so code that uses them checks for null.
 */
#include "launcher/frames/view_base.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/player.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_base.h"
#include "launcher/frames/frame_dialogs.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/media/task_media.h"
#include "launcher/frames/run_status.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/hubcontrols/drive_combo_box.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "launcher/suite_skin/suite_skin.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/window/input.h"

namespace tovan::launcher {

namespace {

constexpr LONG kUsualDestinations = DSST_Optical | DSST_RecordOnly;
// The bits that the box itself understands. DSST_Hide and DSST_Disable are left to
// ApplyDestinationSelection(), which applies them to the window.
constexpr LONG kListedDestinations =
    DSST_Optical | DSST_Browse | DSST_DVDOnly | DSST_RecordOnly | DSST_ShowHDDPaths;

/// How full the disc gets, before, during and after a run.
LONG fullness(const HubTaskUI& task, std::u16string_view destination) {
    // Only the bits under BBST_ModeMask name the mode; others may be set beside it. In the custom
    // mode the task supplies the percentage itself, and the destination plays no part.
    const LONG style = task.GetLong(TPLT_BitbudgetStyle, BBST_Default);
    return (style & BBST_ModeMask) == BBST_Custom ? task.GetLong(TPLT_CustomBitbudgetPercent)
                                                  : task.capacityAt(destination).percent;
}

/// A list with nothing there is no part to click.
bool isOn(HWND part, POINT screen) {
    if (!IsWindowVisible(part) || !IsWindowEnabled(part) || !GetWindowRect(part).contains(screen))
        return false;
    // A part without children counts as a whole. One with children counts only where a visible,
    // enabled child lies under the point, checked down through all levels, so the gaps between
    // them don't count.
    HWND inner = GetFirstChild(part);
    if (!inner) return true;
    while (inner && !isOn(inner, screen)) inner = GetNextSibling(inner);
    return static_cast<bool>(inner);
}

}  // namespace

// The members are set up in the order of their declaration: trays_ needs taskManager_, and the
// subscriptions come last. They are also the first to go, so no notification arrives while the
// rest is taken down.
ViewBase::ViewBase(std::vector<std::u16string_view> waysOut)
    : taskManager_(GetSuite().GetTaskMgr()),
      waysOut_(std::move(waysOut)),
      filter_([this](const MSG& message) {
          // A disabled frame is behind a dialog, or belongs to the other mode.
          const HWND frame = GetParent(hwnd());
          if (IsWindowVisible(frame) && IsWindowEnabled(frame)) PreTranslateMessage(message);
          return false;
      }),
      propChanges_(taskManager_->AddPropChangeListener(*this)),
      taskNotifications_(taskManager_->AddTaskWindowNotify(*this)) {}

bool ViewBase::CreateInFrame(HWND frame, std::u16string_view name) {
    SetSkin(mainSkin());
    // For "SuiteView" the node is /TovanSkinDefinition/SuiteView. Skin and node are set before
    // create().
    SetXMLNode(mainSkin()->SelectSingleNode(u"/TovanSkinDefinition/" + std::u16string(name)));
    const SIZE size = GetClientRect(frame).size();
    return bool(create({.style = WS_TABSTOP,
                        .exStyle = WS_EX_CONTROLPARENT,
                        .cx = size.cx,
                        .cy = size.cy,
                        .parent = frame}));
}

WNDCLASSEX& ViewBase::windowClass() const {
    static WNDCLASSEX kind{
        .className = u"MavelinView", .style = CS_DBLCLKS, .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& ViewBase::messages() const {
    static const MessageMap map({reflectNotifications()}, XMLWindowImpl::messages());
    return map;
}

// Keys and mouse

void ViewBase::PreTranslateMessage(const MSG& message) {
    // The filter is handed messages of other top-level windows too. Without this test, Escape in
    // one of those would cancel the task.
    if (GetTopLevelWindow(message.window) != GetParent(hwnd())) return;
    if (message.message == WM_KEYDOWN && message.wparam == VK_ESCAPE) CancelCurrentTask();
    relayToToolTip(message);
}

bool ViewBase::leadsAway(POINT screen) const {
    return std::ranges::any_of(
        waysOut_, [&](std::u16string_view id) { return isOn(childWindow(*this, id), screen); });
}

void ViewBase::relayToToolTip(const MSG& message) {
    switch (message.message) {
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            buttonDown_ = true;
            break;
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
        case WM_MBUTTONUP:
            buttonDown_ = false;
            break;
        case WM_MOUSEMOVE:
            // The button came up over another program, or a menu took that message.
            if (buttonDown_ && !(message.wparam & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON))) {
                buttonDown_ = false;
                // The tooltip is told of the release that never came here, before it gets the move
                // itself. Otherwise it would go on taking the button for pressed.
                GetToolTipWindow().relay({.message = WM_LBUTTONUP});
            }
            break;
        default:
            // Other messages, such as keys and timers, are not for the tooltip.
            return;
    }
    GetToolTipWindow().relay(message);
}

// Running

void ViewBase::StartCurrentTask() {
    // Checked before anything else, so that a refused start leaves the playback alone. The message
    // gives the limit and names the running tasks, one to a line.
    if (!taskManager_->mayStartAnother()) {
        ShowAppMessageBox(
            FormatMessage(LoadResString(text::kTooManyTasks),
                          {FormatNumberForLocale(Config::GetMaxRunningTasks())}) +
                u"\n\n" + joined(taskManager_->namesOf(taskManager_->news().runningTasks()), u"\n"),
            MB_ICONINFORMATION);
        return;
    }
    if (const HubTaskUI* const task = taskManager_->GetCurrentTaskUI()) {
        stopPlayingFrom(task->GetString(TPST_CurrentPath));
    }
    // Only the task knows which drive it reads from.
    if (thePlayer && thePlayer->isBusy()) stopPlayingFrom(thePlayer->GetCurrentMedia());
    taskManager_->beginCommand(CT_Go);
}

void ViewBase::CancelCurrentTask() {
    // Another task may be the current one by the time the user has answered.
    HubTaskUI* task = taskManager_->GetCurrentTaskUI();
    if (!task) return;
    // Escape comes here while the button is disabled, too.
    if (task->progressPane().isShown() && !mayCancel(task->progressPane())) return;
    // If the request isn't granted, the progress pane and the view stay as they are.
    if (!taskManager_->sendCommand(kCancelRequest)) return;
    task->progressPane().abort();
    UpdateForCurrentTask();
}

bool ViewBase::IsAnyPaneShowing(const HubTaskUI* task) {
    return task && (task->progressPane().isShown() || task->completePane().isShown() ||
                    task->errorPane().isShown());
}

// Other commands

void ViewBase::ShowOptions() {
    if (!editOptions(GetSuite().GetMainWindow())) return;
    GetSuite().fullFrame()->view().rereadDiscs();
    UpdateForCurrentTask();
}

void ViewBase::OpenWebHome() {
    openWebLink(BuildRedirectURL(u"Zembo"));
}

void ViewBase::EjectDestination() {
    // The destination may also be a folder on a hard disk, which has no tray to open.
    if (const std::u16string path = destinationPath(); IsCdRomPath(path)) EjectDrive(path);
}

// The destination

std::u16string ViewBase::destinationPath() const {
    return destinationBox_ ? destinationBox_->GetSelectedPath() : u"";
}

void ViewBase::OnDestinationChanged(bool fromUser) {
    HubTaskUI* task = taskManager_->GetCurrentTaskUI();
    if (!task) return;
    const std::u16string before = task->GetString(TPST_CurrentPath);
    const std::u16string path = destinationPath();
    // The task learns of an empty choice too, but the task manager's property below keeps the last
    // path that wasn't empty.
    task->SetString(TPST_CurrentPath, path);
    if (path.empty()) return;
    taskManager_->SetString(prop::kDestination, path);
    // A choice made by the program ends here. That also keeps SetDestinationPaths(), which calls
    // this with false, from being called again in turn.
    if (!fromUser) return;

    // Either entry has the task ask for a folder. Where none is chosen, all stays as it was.
    const bool listsDisks =
        task->GetLong(TPLT_DestSelStyle, kUsualDestinations) & DSST_ShowHDDPaths;
    // Worked out before the task is notified, since its answer may change what the box lists and
    // has selected.
    const bool asks = path == drive_box::kBrowsePath ||
                      (listsDisks && destinationBox_->items().selected() > 0 && isOnHardDisk(path));
    taskManager_->NotifyCurrentTask(prop::kDestination);
    // The task's own properties show whether a folder was chosen. If the current path is still the
    // entry that was clicked, and the fixed path isn't the same, nothing came of the question:
    // with D: selected before, D: is selected again.
    if (asks && task->GetString(TPST_CurrentPath) == path &&
        task->GetString(TPST_FixedPath) != path) {
        task->SetString(TPST_CurrentPath, before);
        SetDestinationPaths(task->GetString(TPST_FixedPath), before);
    }
}

void ViewBase::ApplyDestinationSelection(HubTaskUI& task, bool showBox) {
    if (!destinationBox_) return;
    const LONG style = task.GetLong(TPLT_DestSelStyle, kUsualDestinations);
    // Style, excluded devices and extra entries all determine the list, so they are set before
    // FillItems(). The paths come at the very end, because only a filled list has something to
    // select.
    destinationBox_->SetDestSelStyle(style & kListedDestinations);
    destinationBox_->SetDeviceExcludes(task.GetString(TPST_DeviceExcludes));
    destinationBox_->SetExtraDestinations(&task);
    destinationBox_->FillItems();
    // Shown without activation, so that a change in the task doesn't take the focus from where the
    // user is.
    if (showBox) ShowWindow(*destinationBox_, style & DSST_Hide ? Show::hide : Show::noActivate);
    EnableDestination(!(style & DSST_Disable));
    SetDestinationPaths(task.GetString(TPST_FixedPath), task.GetString(TPST_CurrentPath));
}

void ViewBase::SetDestinationPaths(std::u16string_view fixedPath, std::u16string_view currentPath) {
    if (!destinationBox_) return;
    // Without one, the folder in the box is another task's.
    destinationBox_->SetBrowsedPath(fixedPath);
    // When the path isn't in the list, the box's own selection becomes the task's destination, so
    // that the two don't differ.
    if (!destinationBox_->SelectPath(currentPath)) OnDestinationChanged(false);
}

void ViewBase::EnableDestination(bool enable) {
    if (destinationBox_) EnableWindow(*destinationBox_, enable);
}

void ViewBase::UpdateBitBudget(HubTaskUI& task) {
    if (!bitBudget_) return;
    // Beside a run's bar or result, a number would be taken for how far that has come.
    bitBudget_->setNumberShown(!IsAnyPaneShowing(&task));
    // A negative percentage is raised to 0 before the cast, which would turn -1 into 4294967295.
    const LONG percent = std::max<LONG>(fullness(task, destinationPath()), 0);
    bitBudget_->showNeed(static_cast<unsigned>(percent));
}

void ViewBase::OnPropChange(NotifierType kind, const GUID& task, PropBag&, PropertyId id) {
    // The box shows the current task alone. This test also ensures that there is a task to
    // dereference below.
    if (kind != NotifierType::taskUI || !taskManager_->IsCurrentTask(task)) return;
    if (id == TPLT_DestSelStyle || id == TPST_DeviceExcludes ||
        id == ui_prop::kDestinationsChanged) {
        HubTaskUI* current = taskManager_->GetCurrentTaskUI();
        // While a pane is shown, the list is still refreshed but the box isn't made visible or
        // hidden.
        ApplyDestinationSelection(*current, !IsAnyPaneShowing(current));
    }
}

}  // namespace tovan::launcher
