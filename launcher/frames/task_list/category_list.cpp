/*
 * Runs a column of buttons, one per category, each opening a pop-up with that category's tasks; a
 * chosen task is handed to the task list view under the same parent. OnCreate builds the buttons
 * in the task manager's order, and from then on a position in buttons_ doubles as the category
 * index for news dots, work values and command ids. A pointer image marks the button whose pop-up
 * is open, or otherwise the one of the current task.
 */
#include "launcher/frames/task_list/category_list.h"

#include <algorithm>
#include <utility>

#include "launcher/controls/shown_window.h"
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/task_list/category_content.h"
#include "launcher/frames/task_list/category_popup.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/frames/task_list/task_marks.h"
#include "launcher/hubcontrols/hub_button.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/format.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<CategoryList> categoryListFactory(u"categoryList");

constexpr std::u16string_view kPointer = u"categoryList.simg";
constexpr int kFirstButton = 1;
/// Between a button and the pointer, and from the pop-up's top down to the button's.
constexpr LONG kGap = 2;

std::u16string buttonName(int index) {
    return format(u"button%i._categorybtn_", index);
}

}  // namespace

CategoryList::CategoryList() = default;
CategoryList::~CategoryList() = default;

const MessageMap& CategoryList::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&CategoryList::OnCreate),
            onCommand(command::kSwitchToTaskList, &CategoryList::OnSwitchToTaskList),
            on<WM_COMMAND>(&CategoryList::OnCategoryButton),
        },
        XMLWindowImpl::messages());
    return map;
}

void CategoryList::addButtonElements(int count) {
    for (int i = 0; i < count; ++i) {
        // Each button's top is bound to the button before it, so only the first is placed
        // vertically against the parent.
        HubTovanButton::addElement(GetXMLNode(),
                                   {{u"id", buttonName(i)},
                                    {u"boundTop", i == 0 ? u"parent" : buttonName(i - 1)},
                                    {u"offsetTop", i == 0 ? u"30" : u"10"},
                                    {u"boundLeft", u"parent"},
                                    {u"offsetLeft", u"10"},
                                    {u"width", u"22"},
                                    {u"height", u"22"},
                                    {u"tabstop", u"1"}});
    }
}

LRESULT CategoryList::OnCreate() {
    const auto tasks = GetSuite().GetTaskMgr();
    // The elements must be in the XML node before the base class creates the window, because the
    // loop below looks the buttons up by these names.
    addButtonElements(tasks->GetCategoryCount());
    const LRESULT result = XMLWindowImpl::OnCreate();
    joinTabOrder(hwnd());
    if (const XMLWindow* pointer = FindChildWindow(kPointer)) presentWindow(*pointer, false);

    for (int i = 0; i < tasks->GetCategoryCount(); ++i) {
        const CategoryElement& category = *tasks->GetCategory(i);
        auto* button = buttons_.emplace_back(child<HubTovanButton>(buttonName(i)));
        if (const auto look = category.GetButton()) button->SetButtonElement(look);
        button->SetToolTipText(category.GetToolTip());
        SetDlgCtrlID(*button, kFirstButton + i);
        ModifyStyle(*button, 0, WS_TABSTOP);
    }
    // Subscribed last, when buttons_ is complete, since OnNewsChange walks through it.
    news_ = tasks->news().add(*this);
    return result;
}

void CategoryList::OnNewsChange() {
    const auto tasks = GetSuite().GetTaskMgr();
    for (std::size_t i = 0; i < buttons_.size(); ++i) {
        // Tells newsDot whether a task belongs to this button's category, by looking for its guid
        // there.
        const auto leadsTo = [&](const GUID& task) {
            return std::ranges::count(tasks->categories()[i].tasks, task, &FullTaskElement::guid) >
                   0;
        };
        buttons_[i]->SetOverlayImage(newsDot(*tasks, leadsTo));
    }
    if (popup_ && popup_->isOpen()) flashCallingTasks(*popup_, *tasks);
}

void CategoryList::showWork() {
    std::vector<std::optional<int>> work;
    for (std::size_t i = 0; i < buttons_.size(); ++i) {
        const std::u16string name = GetSuite().GetTaskMgr()->GetCategoryName(static_cast<int>(i));
        const HubCategory* const category = taskList()->FindCategoryByName(name);
        const CategoryTaskItem* const chief = category ? category->chiefMark() : nullptr;
        // A button gets a value only while its category has a chief mark without an outcome;
        // otherwise its entry stays empty and nothing is painted for it.
        work.push_back(chief && !chief->outcome ? std::optional(chief->value) : std::nullopt);
    }
    // Stores the new values while comparing the old ones with them, so the window is repainted
    // only when something changed.
    if (std::exchange(work_, work) != work) InvalidateRect(hwnd());
}

void CategoryList::PaintDoubleBuffered(DC& dc, const RECT& area) {
    XMLWindowImpl::PaintDoubleBuffered(dc, area);
    // work_ is empty until showWork first runs and then has one entry per button, which keeps the
    // index into buttons_ valid. The work is drawn after the base class has painted, just below
    // the button.
    for (std::size_t i = 0; i < work_.size(); ++i) {
        const RECT button = GetPlace(*buttons_[i]);
        if (work_[i])
            taskList()->style().paintWork(dc, {button.left, button.bottom + kGap}, button.width(),
                                          *work_[i]);
    }
}

void CategoryList::Show(bool show) {
    if (!show) ClosePopup();
    presentWindow(hwnd(), show);
    const XMLWindow* button = FindChildWindow(u"switchToTaskList.btn");
    // IsWindowVisible also takes the parents into account, so the focus is not pulled into a list
    // whose parent is hidden.
    if (button && IsWindowVisible(hwnd())) SetFocus(*button);
}

void CategoryList::OnSwitchToTaskList() {
    SendMessage(GetTopLevelWindow(hwnd()), WM_COMMAND, menu::kToggleCategoryMode);
}

HWND CategoryList::currentButton() const {
    const auto tasks = GetSuite().GetTaskMgr();
    const auto* task = dynamic_cast<const FullTaskElement*>(tasks->GetCurrentTaskElement());
    // Without a full task or a category there is no button to name, and callers get a null handle.
    if (!task || !task->category) return {};
    for (int i = 0; i < std::ssize(buttons_); ++i) {
        if (tasks->GetCategoryName(i) == task->category->GetName())
            return *buttons_[static_cast<std::size_t>(i)];
    }
    return {};
}

void CategoryList::FocusCurrentCategoryButton() {
    if (const HWND button = currentButton()) SetFocus(button);
}

void CategoryList::pointAtCurrent() {
    // While a pop-up is open the pointer belongs to its button, which need not be that of the
    // current task.
    if (popup_ && popup_->isOpen()) return;
    if (const HWND button = currentButton()) return showPointerAt(button);
    if (const XMLWindow* pointer = FindChildWindow(kPointer)) ShowWindow(*pointer, Show::hide);
}

// The pop-up

TaskListView* CategoryList::taskList() const {
    return parent()->child<TaskListView>(u"taskListView");
}

Answer CategoryList::OnCategoryButton(int id) {
    // Undoes the numbering from OnCreate: id 3 gives index 2. Id 0 gives -1, which wraps to a huge
    // unsigned value and is passed on by the range check like any other foreign id.
    const auto index = static_cast<std::size_t>(id - kFirstButton);
    if (index >= buttons_.size() || !taskList()) return passOn();
    // A click while a pop-up is open counts as handled but does not switch to another category.
    if (popup_ && popup_->isOpen()) return 0;

    const auto tasks = GetSuite().GetTaskMgr();
    // ClosePopup keeps the object, so both callbacks can close the pop-up that is calling them; a
    // closed one is replaced only here.
    popup_ = std::make_unique<CategoryPopup>(
        taskList()->style(), contentOf(tasks->categories()[index]),
        [this](const GUID& task) { choose(task); }, [this] { ClosePopup(); });
    if (const TaskElement* current = tasks->GetCurrentTaskElement()) {
        popup_->SelectTaskItem(current->guid, true);
    }
    flashCallingTasks(*popup_, *tasks);
    const HWND button = *buttons_[index];
    // Opens at the list's right edge, slightly above the button: a button top at 300 gives 298.
    // The last argument is true unless the window's UI state hides focus cues.
    popup_->open(GetTopLevelWindow(hwnd()),
                 {GetWindowRect(hwnd()).right, GetWindowRect(button).top - kGap},
                 !(SendMessage(hwnd(), WM_QUERYUISTATE) & UISF_HIDEFOCUS));
    showPointerAt(button);
    return 0;
}

void CategoryList::showPointerAt(HWND button) {
    XMLWindow* pointer = FindChildWindow(kPointer);
    if (!pointer) return;
    const RECT beside = GetPlace(button);
    pointer->bind(kLeft, u"parent", beside.right + kGap);
    // Centres the pointer on the button: top 62, height 22 and a pointer 10 high give 62 + 11 - 5
    // = 68.
    pointer->bind(kTop, u"parent",
                  beside.top + beside.height() / 2 - GetPlace(*pointer).height() / 2);
    RepositionChildren();
    ShowWindow(*pointer, Show::noActivate);
}

void CategoryList::ClosePopup() {
    if (!popup_ || !popup_->isOpen()) return;
    popup_->close(GetSuite().GetConfig()->GetEnableAnimations());
    // Must follow close, because pointAtCurrent does nothing while the pop-up is open.
    pointAtCurrent();
}

void CategoryList::choose(const GUID& task) {
    ClosePopup();
    taskList()->SelectTask(task);
    // Comes after SelectTask, since the button to focus is looked up from the task that is current
    // by then.
    FocusCurrentCategoryButton();
}

}  // namespace tovan::launcher
