/*
 * Hosts a SchedulePanel in a plugin window and passes on to it what the task, the buttons and the
 * list send. Init makes the panel for whichever comes first, a message, a command or the window's
 * completion, and it is dropped when the window is destroyed. Saving and the report are handed to
 * the parent window as commands. Selections and clicks in the list are put off by timers, so that
 * the panel asks its questions only after the list has dealt with the mouse.
 */
#include "plugins/archive/backup/schedules/scheduler_ctrl.h"

#include "platform/window/keys.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/archive/commands.h"

namespace tovan::ferrow {
namespace {

constexpr WPARAM kSelectionTimer = 1;
constexpr WPARAM kReopenTimer = 2;

}  // namespace

const MessageMap& SchedulerCtrl::messages() const {
    static const MessageMap map{
        onMessages(SchedMsgGetType, SchedMsgIsOpen, &SchedulerCtrl::OnTaskMessage),
        onCommand(command::kCondenseSchedules, &SchedulerCtrl::OnCondense),
        onCommand(command::kSave, &SchedulerCtrl::OnSave),
        onCommand(command::kDeleteSchedule, &SchedulerCtrl::OnDelete),
        onCommand(command::kShowReport, &SchedulerCtrl::OnShowReport),
        onCommand(command::kScheduleOption, CBN_SELCHANGE, &SchedulerCtrl::OnOptionChanged),
        onNotify(LVN_ITEMCHANGED, &SchedulerCtrl::OnItemChanged),
        onNotify(LVN_CLICK, &SchedulerCtrl::OnClick),
        onNotify(LVN_DBLCLK, &SchedulerCtrl::OnShowReport),
        onNotify(LVN_KEYDOWN, &SchedulerCtrl::OnListKeyDown),
        on<WM_TIMER>(&SchedulerCtrl::OnTimer),
        reflectNotifications(),
    };
    return map;
}

SchedulePanel& SchedulerCtrl::Init() {
    if (!panel_) {
        ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
        panel_.emplace(taskNodeName());
    }
    return *panel_;
}

LRESULT SchedulerCtrl::OnTaskMessage(const MSG& message) {
    SchedulePanel& panel = Init();
    // The same lparam is a number for some messages and an address for others, so each case may
    // use only the reading that fits its message.
    const auto value = static_cast<LONG>(message.lparam);
    auto* const answer = reinterpret_cast<LONG*>(message.lparam);
    switch (message.message) {
        case SchedMsgGetType:
            *answer = panel.type();
            break;
        case SchedMsgSetType:
            panel.setType(ScheduleType{value});
            break;
        case SchedMsgGetInterval:
            *answer = panel.minutes();
            break;
        case SchedMsgSetInterval:
            panel.setMinutes(value);
            break;
        case SchedMsgAdded:
        case SchedMsgUpdated:
            panel.showStored(value);
            break;
        case SchedMsgReset:
            panel.reset();
            break;
        case SchedMsgSelect:
            return panel.open(value) ? S_OK : E_FAIL;
        case SchedMsgRefresh:
            panel.refresh(*reinterpret_cast<const std::vector<BackupAtWork>*>(message.lparam));
            break;
        case SchedMsgExpand:
            panel.Expand();
            break;
        case SchedMsgFormChanged:
            panel.showMeaning();
            break;
        case SchedMsgIsOpen:
            // Answers 1 or 0 and not an HRESULT, where S_OK would be 0 and mean closed.
            return panel.isOpen();
    }
    return S_OK;
}

void SchedulerCtrl::OnSave() {
    // The task has what is to be saved.
    SendMessage(GetParent(hwnd()), WM_COMMAND, command::kSave);
}

void SchedulerCtrl::OnClick(const NMLISTVIEW& click) {
    // A click beside the rows has a negative item. One on a row that is not current is left to
    // LVN_ITEMCHANGED.
    if (click.item >= 0 && Init().isCurrent(click.param)) SetTimer(hwnd(), kReopenTimer, 0);
}

void SchedulerCtrl::OnShowReport() {
    // The list has room for how the last backup went, but not for why.
    SendMessage(GetParent(hwnd()), WM_COMMAND, command::kShowReport);
}

void SchedulerCtrl::OnItemChanged() {
    // No question and no other selection while the list is in the middle of a click.
    SetTimer(hwnd(), kSelectionTimer, 0);
}

void SchedulerCtrl::OnTimer(WPARAM timer) {
    // A window timer repeats until it is killed, and each of these is meant to act once.
    KillTimer(hwnd(), timer);
    // Init is not used here: a timer that comes after OnDestroy must not build the panel again.
    if (!panel_) return;
    timer == kReopenTimer ? panel_->reopen() : panel_->followSelection();
}

void SchedulerCtrl::OnListKeyDown(const NMLVKEYDOWN& key) {
    if (key.key == VK_DELETE) OnDelete();
    if (key.key == VK_RETURN) OnShowReport();
}

}  // namespace tovan::ferrow
