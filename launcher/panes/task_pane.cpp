/*
 * Gives the panes their shared behaviour: entry into the tab order, a full repaint on resizing,
 * and access to the task manager, the task's category and the skin's child windows. The create and
 * size handlers run those of XMLWindowImpl first and keep their result, so that a derived pane can
 * call them from its own in the same way. Background and page buttons are set on request, and
 * skipped when the category or the task's UI is missing.
 */
#include "launcher/panes/task_pane.h"

#include "launcher/controls/shown_window.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/skin/skin_bitmap.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

const MessageMap& TaskPane::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskPane::OnCreate),
            on<WM_SIZE>(&TaskPane::OnSize),
            reflectNotifications(),
        },
        XMLWindowImpl::messages());
    return map;
}

LRESULT TaskPane::OnCreate() {
    const LRESULT result = XMLWindowImpl::OnCreate();
    joinTabOrder(hwnd());
    return result;
}

LRESULT TaskPane::OnSize() {
    const LRESULT result = XMLWindowImpl::OnSize();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    return result;
}

TaskMgr& TaskPane::tasks() {
    return *GetSuite().GetTaskMgr();
}

const CategoryElement* TaskPane::category() const {
    // The cast gives null for no task and for another kind of task alike, so one test covers both.
    const auto* const task = dynamic_cast<const FullTaskElement*>(Get());
    return task ? task->category.get() : nullptr;
}

HWND TaskPane::part(std::u16string_view id) const {
    return childWindow(*this, id);
}

void TaskPane::offer(std::initializer_list<std::u16string_view> ids, bool offered) const {
    for (const auto id : ids) {
        // Hiding alone would leave the window enabled.
        ShowWindow(part(id), offered ? Show::show : Show::hide);
        EnableWindow(part(id), offered);
    }
}

void TaskPane::showCategoryBackground() {
    if (!category()) return;
    if (const auto image = category()->CreateBackgroundImage(*this, Get()->windowName)) {
        setImage(image->zorder(), image);
    }
}

void TaskPane::showPageButtons(const GUID& task, bool help) {
    HubTaskUI* const ui = tasks().GetTaskUI(task);
    if (!ui) return;
    ui->SetBool(TPBT_ShowActionBtn, false);
    ui->SetBool(TPBT_ShowHelpBtn, help);
    ui->SetBool(TPBT_ShowTutorialBtn, help);
}

}  // namespace tovan::launcher
