/*
 * Shows the categories as a stack in which one is open and the others are bare headers, split into
 * pages when the window is too low. A choice goes through SelectTask to the task manager; the mark
 * and the open category then follow from the news that comes back through OnNewsChange. layOut
 * works out page_ and animation_, which layOutTabs and placeCategories turn into window places,
 * the latter again at each timer step. CreateCategories has to come first, since it supplies the
 * task manager and the child windows.
 */
#include "launcher/frames/task_list/task_list_view.h"

#include <algorithm>

#include "launcher/controls/shown_window.h"
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/command_tasks.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/scoped_flag.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/frames/frame_base.h"
#include "launcher/frames/task_list/category_content.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/hubcontrols/hub_more_tab.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskListView> taskListViewFactory(u"taskListView");

constexpr std::u16string_view kHomeCategory = u"Home";
constexpr WPARAM kAnimationTimer = 1;
constexpr UINT kPlaceOnly = SWP_NOZORDER | SWP_NOACTIVATE;

}  // namespace

const MessageMap& TaskListView::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskListView::OnCreate),
            on<WM_SIZE>(&TaskListView::OnSize),
            on<WM_TIMER>(&TaskListView::OnTimer),
            onNotify(NM_CLICK, &TaskListView::OnClick),
            onCommand(command::kSwitchToCategoryList, &TaskListView::OnSwitchToCategoryList),
        },
        XMLWindowImpl::messages());
    return map;
}

void TaskListView::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindowImpl::ReadAttributes(attributes);
    // The tabs and categories are handed this style when they are made, so it has to be read
    // before CreateCategories runs.
    style_ = TaskListStyle::read(*GetSkin(), attributes);
}

LRESULT TaskListView::OnCreate() {
    joinTabOrder(hwnd());
    return XMLWindowImpl::OnCreate();
}

void TaskListView::CreateCategories(TaskMgr& tasks) {
    tasks_ = &tasks;
    entered_ = tasks.setTaskList(*this);
    const auto addTab = [this](HubMoreTab::Side side) {
        const auto tab = std::make_shared<HubMoreTab>(hwnd(), style_, side);
        // The child list shares ownership of the window; upTab_, downTab_ and categories_ hold
        // plain pointers that rely on it.
        addChildWindow(tab);
        return tab.get();
    };
    // In the order of the Tab key.
    upTab_ = addTab(HubMoreTab::kUp);
    for (const CategoryTasks& each : tasks.categories()) {
        const auto category = std::make_shared<HubCategory>(
            style_, contentOf(each), [this](const GUID& task) { SelectTask(task); });
        // The window id is the index in categories_, and OnClick uses it as such, so both have to
        // grow in step.
        category->create({.parent = hwnd(), .id = static_cast<int>(categories_.size())});
        categories_.push_back(category.get());
        addChildWindow(category);
    }
    downTab_ = addTab(HubMoreTab::kDown);
    // News can arrive from here on, and OnNewsChange needs the task manager, all categories and
    // both tabs.
    news_ = tasks.news().add(*this);
    layOut(false);
}

void TaskListView::Show(bool show) {
    presentWindow(hwnd(), show);
    const XMLWindow* button = FindChildWindow(u"switchToCategoryList.btn");
    if (button && IsWindowVisible(hwnd())) SetFocus(*button);
}

void TaskListView::OnSwitchToCategoryList() {
    SendMessage(GetTopLevelWindow(hwnd()), WM_COMMAND, menu::kToggleCategoryMode);
}

// Selecting

bool TaskListView::SelectTask(const GUID& task) {
    // Activation pumps messages, so a click or a key can lead back here before the first call is
    // done. The inner call is refused.
    if (selecting_ || !tasks_) return false;
    const ScopedFlag selecting(selecting_);
    const FullTaskElement* element = tasks_->GetFullTaskElement(task);
    if (!element) return false;
    if (element->isCommandTask) {
        runCommandTask(*tasks_, *element);
        // False here means that the task did not become current, not that its program failed to
        // start.
        return false;
    }
    // Nothing to activate, but the user may have opened another category meanwhile, so that of the
    // task is opened again. In mini mode the activation below is still needed.
    if (tasks_->IsCurrentTask(task) && !tasks_->isMiniMode()) {
        if (HubCategory* const category = categoryOf(task)) open(*category);
        return true;
    }
    if (!activate(task)) return false;
    // The focus may have been in the window of the task before.
    if (IsWindowVisible(hwnd()) && !IsWindowVisible(GetFocus())) FocusSelectedCategory();
    return true;
}

bool TaskListView::activate(const GUID& task) {
    {
        // Lasts to the end of the block, so it covers the activation and the messages already
        // waiting, but not the work put off below.
        const TovanMainFrame::Busy busy(hwnd());
        if (!tasks_->ActivateTask(task)) return false;
        PumpMessages(0);
    }
    // The task may go on to read a disc.
    runOnOwnStack([tasks = GetSuite().GetTaskMgr(), task] {
        // Another task may have become current by the time this runs, and the notification goes to
        // whichever is current.
        if (tasks->IsCurrentTask(task)) tasks->NotifyCurrentTask(prop::kPostActivate);
    });
    return true;
}

bool TaskListView::SelectTaskAndNotify(const GUID& task) {
    if (!SelectTask(task)) return false;
    tasks_->sendCommand(CT_SetInitialFocus);
    return true;
}

bool TaskListView::SelectTaskIfAllowed(const GUID& task) {
    // The question comes first: if it is refused, the current task stays untouched.
    return tasks_ && tasks_->SendNewCommand(task) && SelectTask(task);
}

bool TaskListView::SelectTaskInCategory(std::u16string_view name, int index) {
    const HubCategory* category = FindCategoryByName(name);
    const auto task = category ? category->GetItemTaskID(index) : std::nullopt;
    // A start at the category of last time would else start another program.
    return task && !tasks_->IsFullTaskKind1(*task) && SelectTask(*task);
}

std::optional<GUID> TaskListView::configuredStartTask() const {
    const std::u16string setting = GetSuite().GetConfig()->GetStartupTask();
    // The setting is either the word QuickStart or a GUID. The word stands for a task of Home that
    // is found by its window name; without such a task the result is empty and SelectStartTask
    // moves on.
    if (!equalIgnoringCase(setting, u"QuickStart")) return parseGuid(std::u16string_view(setting));
    std::optional<GUID> found;
    if (const CategoryTasks* home = tasks_->FindCategoryTasks(kHomeCategory)) {
        for (const FullTaskElement* task : home->tasks) {
            if (equalIgnoringCase(task->windowName, u"taskQuickStart")) found = task->guid;
        }
    }
    return found;
}

void TaskListView::SelectStartTask() {
    if (!tasks_) return;
    // A command task set here is run, but SelectTask returns false for it, so the search for a
    // task to show goes on with Home.
    if (const auto task = configuredStartTask(); task && SelectTask(*task)) return;
    if (SelectTaskInCategory(kHomeCategory, 0)) return;
    if (!categories_.empty() && SelectTaskInCategory(categories_.front()->GetName(), 0)) return;
    tasks_->CloseActiveTask();
}

void TaskListView::FocusSelectedCategory() {
    if (categories_.empty()) return;
    const auto selected = std::ranges::find_if(
        categories_, [](const HubCategory* each) { return each->GetSelectedTaskID().has_value(); });
    SetFocus(selected != categories_.end() ? **selected : *categories_.front());
}

void TaskListView::OnClick(NMHDR& click) {
    // A category sends its own index. A tab's id is no index, so it is replaced by the target on
    // its page: with only category 3 of seven in sight, the upper tab may lead to 0 and the lower
    // one to 4.
    std::optional<std::size_t> index = click.idFrom;
    if (click.hwndFrom == *upTab_) index = page_.upTarget;
    if (click.hwndFrom == *downTab_) index = page_.downTarget;
    if (!index || *index >= categories_.size()) return;
    HubCategory& category = *categories_[*index];
    // Who only opens a category wants no program started.
    const auto task = category.taskToResume();
    if (task && !tasks_->IsFullTaskKind1(*task)) SelectTask(*task);
    // Needed even after SelectTask, which may have been skipped or have failed; if the category is
    // open by now, this does nothing.
    open(category);
    SetFocus(category);
}

// What tasks report

HubCategory* TaskListView::FindCategoryByName(std::u16string_view name) const {
    const auto found = std::ranges::find_if(categories_, [&](const HubCategory* each) {
        return equalIgnoringCase(each->GetName(), name);
    });
    return found == categories_.end() ? nullptr : *found;
}

HubCategory* TaskListView::categoryOf(const GUID& task) const {
    const auto found = std::ranges::find_if(
        categories_, [&](const HubCategory* each) { return each->HasTask(task); });
    return found == categories_.end() ? nullptr : *found;
}

void TaskListView::markCurrentTask() {
    const TaskElement* const current = tasks_->GetCurrentTaskElement();
    // Old marks go first, so that at no time two categories both claim the current task.
    for (HubCategory* each : categories_) {
        const auto marked = each->GetSelectedTaskID();
        if (marked && !tasks_->IsCurrentTask(*marked)) each->SelectTaskItem(*marked, false);
    }
    HubCategory* const category = current ? categoryOf(current->guid) : nullptr;
    // A category that already has its mark is left alone. Otherwise any news would open it again
    // and shut the one that the user has just opened to look around.
    if (!category || category->GetSelectedTaskID()) return;
    GetSuite().SetStartTask(category->GetName());
    category->SelectTaskItem(current->guid, true);
    open(*category);
}

void TaskListView::OnNewsChange() {
    markCurrentTask();
    for (HubCategory* category : categories_) flashCallingTasks(*category, *tasks_);
    // Comes last because the tabs flash for hidden categories, whose flashing has only now been
    // brought up to date.
    layOutTabs();
}

void TaskListView::SetTaskMark(const GUID& task, bool mark) {
    // A task that belongs to no category has no row here, and its report is dropped.
    if (HubCategory* category = categoryOf(task)) category->SetTaskMark(task, mark);
}

void TaskListView::SetTaskValue(const GUID& task, int value) {
    if (HubCategory* category = categoryOf(task)) category->SetTaskValue(task, value);
}

void TaskListView::SetTaskOutcome(const GUID& task, Outcome outcome) {
    if (HubCategory* category = categoryOf(task)) category->SetTaskOutcome(task, outcome);
}

// Layout

void TaskListView::open(HubCategory& category) {
    if (category.isExpanded()) return;
    // Exactly one category is left expanded, and before layOut, which asks each for the height it
    // wants in its new state.
    for (HubCategory* each : categories_) each->SetExpanded(each == &category);
    layOut(IsWindowVisible(hwnd()) && GetSuite().GetConfig()->GetEnableAnimations());
}

LRESULT TaskListView::OnSize() {
    const LRESULT result = XMLWindowImpl::OnSize();
    layOut(false);
    return result;
}

void TaskListView::layOut(bool animated) {
    if (categories_.empty()) return;
    std::vector<LONG> heights;
    std::size_t expanded = 0;
    for (const HubCategory* category : categories_) {
        if (category->isExpanded()) expanded = heights.size();
        heights.push_back(category->wantedHeight());
    }
    page_ = layOutPage(heights, expanded, clientArea().size(), style_.headerHeight, {});
    // The growth is what the open category gains over its header: if it wants 100 and a header
    // takes 23, it grows by 77. A growth of 0 puts everything in place at once.
    animation_ = {expanded, animated ? heights[expanded] - style_.headerHeight : 0};
    // Setting the timer under the same id replaces that of a slide still under way, so two never
    // run side by side.
    if (animation_.running()) SetTimer(hwnd(), kAnimationTimer, CategorySlideAnimation::kStepTime);
    layOutTabs();
    placeCategories();
}

void TaskListView::layOutTabs() {
    if (categories_.empty()) return;
    const auto show = [](HubMoreTab& tab, const RECT& place, std::span<HubCategory*> beyond) {
        SetWindowPos(tab, {}, place,
                     kPlaceOnly | (beyond.empty() ? SWP_HIDEWINDOW : SWP_SHOWWINDOW));
        // With nothing beyond, this finds no flashing category, so a tab that is hidden also stops
        // flashing.
        if (std::ranges::any_of(beyond, &HubCategory::isFlashing)) return tab.StartFlash();
        tab.StopFlash();
    };
    // If the page holds only category 3 of seven, the upper tab speaks for 0 to 2 and the lower
    // one for 4 to 6.
    show(*upTab_, page_.upTab, std::span(categories_).first(page_.firstVisible));
    show(*downTab_, page_.downTab, std::span(categories_).subspan(page_.endVisible));
}

void TaskListView::placeCategories() {
    DeferredPositions positions;
    for (std::size_t i = 0; i < categories_.size(); ++i) {
        HubCategory& category = *categories_[i];
        if (i < page_.firstVisible || i >= page_.endVisible) {
            ShowWindow(category, Show::hide);
            continue;
        }
        category.setAlpha(animation_.alpha(i));
        // Places exist only for the page and count from its start, so on a page from 4 to 6
        // category 5 takes places[1]. The animation compares with the open category and needs the
        // full index.
        positions.place(category, {}, animation_.current(i, page_.places[i - page_.firstVisible]),
                        kPlaceOnly | SWP_SHOWWINDOW);
    }
}

Answer TaskListView::OnTimer(WPARAM timer) {
    if (timer != kAnimationTimer) return passOn();
    animation_.advance();
    if (!animation_.running()) KillTimer(hwnd(), kAnimationTimer);
    // Also done after the last step, which brings the categories to their final places.
    placeCategories();
    return 0;
}

}  // namespace tovan::launcher
