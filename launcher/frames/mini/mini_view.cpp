/*
 * Runs the window of mini mode, which shows the task selector, a task, its progress or its result.
 * UpdateState derives state_ from the panes of the current task, and ShowTaskSelector sets it when
 * there is no such task or the user wants to choose. Both go through UpdateForCurrentTask to
 * apply, which asks miniDisplay what belongs to that state and brings the controls into line.
 * Reports from tasks enter through OnTaskNotify, OnPropChange and OnNewsChange. The parts live
 * from OnCreate to OnDestroy, and apply, painting and property changes do nothing without them.
 */
#include "launcher/frames/mini/mini_view.h"

#include "launcher/controls/shown_window.h"
#include "launcher/core/help.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_base.h"
#include "launcher/frames/mini/mini_drop_area.h"
#include "launcher/frames/mini/mini_panes.h"
#include "launcher/frames/mini/mini_task_selector.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/frames/task_list/task_marks.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/hubcontrols/drive_combo_box.h"
#include "launcher/hubcontrols/hub_button.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kActionButton = u"miniAction.btn";
constexpr std::u16string_view kTitle = u"miniTitle.stxt";
constexpr std::u16string_view kOpenFileButton = u"miniOpenFile.btn";
constexpr std::u16string_view kTaskSelectButton = u"taskSelect.btn";

// The task area
constexpr LONG kAreaLeft = 100;
constexpr LONG kAreaTop = 16;
constexpr LONG kAreaBottom = 5;
constexpr LONG kDropAreaTop = kAreaTop + 4;
/// Between what a task shows and the action button.
constexpr LONG kActionGap = 4;

MiniTaskFacts factsOf(const MiniTaskElement* element, const HubTaskUI* task) {
    // Both default to being shown for a real task, so they are turned off explicitly when there is
    // none.
    if (!element || !task) return {.showAction = false, .showOpenFile = false};
    const LONG gauge = task->GetLong(TPLT_BitbudgetStyle, BBST_Default);
    // The style value holds more than the mode, hence the mask before the comparison.
    return {.discTask = element->isDiscTask,
            .spanning = (gauge & BBST_ModeMask) == BBST_Spanning,
            .showAction = task->GetBool(TPBT_ShowActionBtn, true),
            .canStart = task->canStart(),
            .showOpenFile = task->GetBool(TPBT_ShowMiniOpenFile, true)};
}

int rightOffsetOf(const XMLWindow* window) {
    return window ? window->offset(XMLWindow::kRight) : 0;
}

}  // namespace

// Made in OnCreate and not with the view, because the constructors of MiniProgress and
// MiniCompletion search for child windows.
struct MiniView::Parts {
    explicit Parts(MiniView& view) : dropArea(view), progress(view), completion(view) {}

    MiniDropArea dropArea;
    MiniProgress progress;
    MiniCompletion completion;
};

MiniView::MiniView()
    : ViewBase({kTaskSelectButton, u"miniSwitchToFull.btn", u"miniCancelAction.btn",
                u"miniMinimize.btn", u"miniClose.btn"}) {}
// Defined here, where Parts is complete, as a unique_ptr needs that to delete it.
MiniView::~MiniView() = default;

const MessageMap& MiniView::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&MiniView::OnCreate),
            on<WM_DESTROY>(&MiniView::OnDestroy),
            on<WM_LBUTTONDOWN>(&MiniView::OnLButtonDown),
            onCommand(command::kMiniSwitchToFull, &MiniView::OnSwitchToFull),
            onCommand(command::kMiniClose, &MiniView::OnClose),
            onCommand(command::kMiniMinimize, &MiniView::OnMinimize),
            onCommand(command::kMiniHelp, &MiniView::OnHelp),
            onCommand(command::kMiniOpenFile, &MiniView::OnOpenFile),
            onCommand(command::kMiniAction, &MiniView::StartCurrentTask),
            onCommand(command::kMiniCancelAction, &MiniView::CancelCurrentTask),
            onCommand(command::kTaskSelect, &MiniView::ShowTaskSelector),
            onCommand(command::kMiniCompleteDone, &MiniView::OnCompleteButton),
            onCommand(command::kMiniCompleteLabeler, &MiniView::OnCompleteButton),
            onCommand(command::kMiniCompleteMakeAnother, &MiniView::OnCompleteButton),
            on<WM_COMMAND>(&MiniView::OnDestinationChosen),
        },
        ViewBase::messages());
    return map;
}

// Beginning and end

LRESULT MiniView::OnCreate() {
    // Comes first, since the lookups below need the child windows.
    const LRESULT result = XMLWindowImpl::OnCreate();
    entered_ = taskManager_->SetMiniView(*this);
    actionButton_ = FindChildWindow(kActionButton);
    destinationBox_ = child<DriveComboBox>(u"miniSel.cmb");
    bitBudget_ = child<BitBudget>(u"miniBitbudget.ctl");
    parts_ = std::make_unique<Parts>(*this);

    if (destinationBox_) destinationBox_->SetToolTipText(LoadResString(text::kTipDrive));
    // No task need be chosen yet, so the buttons start out with the look of the first one.
    if (const MiniTaskElement* first = taskManager_->GetMiniTask(0)) wearButtonsOf(*first);
    createSelector();
    news_ = taskManager_->news().add(*this);
    // Called once by hand, so that dots and tooltips are there before the first report.
    OnNewsChange();
    apply();
    return result;
}

void MiniView::createSelector() {
    const auto window = GetSkin()->CreateWindowByPath(*this, u"miniTaskSelector", 0);
    selector_ = dynamic_cast<MiniTaskSelector*>(window.get());
    // Without a selector in the skin the view goes on, and the other methods test selector_ before
    // they use it.
    if (!selector_) return;
    AddPane(window);
    // Replaces the left edge that AddPane has just set, so the selector starts at the view's edge
    // and not at kAreaLeft. The order of the two calls matters.
    window->bind(kLeft, u"parent");
}

Answer MiniView::OnDestroy() {
    // From here on a late call of apply or OnPropChange finds no parts and returns.
    parts_.reset();
    entered_ = {};
    news_ = {};
    return passOn();
}

// Tasks

void MiniView::AddPane(ref_ptr<XMLWindow> pane) {
    pane->bind(kLeft, u"parent", kAreaLeft);
    pane->bind(kTop, u"parent", kAreaTop);
    // The pane ends where the action button ends. placeTaskWindow moves a task's window further in
    // when that button is shown.
    pane->bind(kRight, u"parent", rightOffsetOf(actionButton_));
    pane->bind(kBottom, u"parent", kAreaBottom);
    // The view's own buttons may lie in the task area.
    SetWindowPos(*pane, HWND_BOTTOM, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    addChildWindow(std::move(pane));
}

ref_ptr<XMLWindow> MiniView::RemovePane(const XMLWindow* pane) {
    return removeChildWindow(pane);
}

// Null both when no task is current and when the current one has no mini form.
const MiniTaskElement* MiniView::currentMiniTask() const {
    const TaskElement* current = taskManager_->GetCurrentTaskElement();
    return current ? taskManager_->GetMiniTaskElement(current->guid) : nullptr;
}

// False if the task has no mini form or can't be activated; the state then stays as it was.
bool MiniView::SelectTask(const GUID& task) {
    if (!taskManager_->GetMiniTaskElement(task)) return false;
    {
        const TovanMainFrame::Busy busy(hwnd());
        // A task that is already current in mini mode isn't activated again. This is the way back
        // from the selector: UpdateState below is then enough to show the task.
        const bool isShown = taskManager_->isMiniMode() && taskManager_->IsCurrentTask(task);
        if (!isShown && !taskManager_->ActivateMiniTask(task)) return false;
    }
    UpdateState();
    return true;
}

void MiniView::wearButtonsOf(const MiniTaskElement& task) {
    auto* select = child<HubTovanButton>(kTaskSelectButton);
    if (const auto look = task.GetButton(); look && select) select->SetButtonElement(look);
    if (XMLWindow* open = FindChildWindow(kOpenFileButton)) {
        open->SetToolTipText(task.openFileToolTip);
    }
    // Title and action text come from the task's full form. If it has none, the previous texts
    // stay.
    if (const FullTaskElement* full = taskManager_->GetFullTaskElement(task.guid)) {
        changeText(childWindow(*this, kTitle), full->displayName);
        changeText(childWindow(*this, kActionButton), full->actionText());
    }
}

// States

void MiniView::ShowMiniMode() {
    const TaskElement* current = taskManager_->GetCurrentTaskElement();
    // Must be noted before the next call, which leaves mini mode without a chosen task.
    // OnSwitchToFull falls back on it.
    leftInFullMode_ = current ? std::optional(current->guid) : std::nullopt;
    taskManager_->ActivateMiniTask(std::nullopt);
    ShowTaskSelector();
}

void MiniView::ShowTaskSelector() {
    state_ = MiniState::selector;
    if (selector_) selector_->SetSelectedTask(currentMiniTask());
    // From here it goes on to the first task.
    SetFocus(hwnd());
    // This ends in keepFocusInSight, which finds the focus on the view itself and moves it into
    // the selector. The focus therefore has to be set before.
    UpdateForCurrentTask();
}

void MiniView::UpdateState() {
    const HubTaskUI* task = taskManager_->GetCurrentTaskUI();
    const MiniTaskElement* element = currentMiniTask();
    if (!task || !element) return ShowTaskSelector();
    const MiniState last = state_;
    // Progress goes before a result if both panes are shown.
    state_ = task->progressPane().isShown()   ? MiniState::progress
             : task->completePane().isShown() ? MiniState::complete
                                              : MiniState::task;
    wearButtonsOf(*element);
    // The Done button has to be visible before it can be given the focus below.
    UpdateForCurrentTask();
    // The focus may still be on the task's own button, and Enter would press that.
    const bool isNewOutcome = state_ == MiniState::complete && state_ != last;
    // If another window is active, the focus is left alone. A repeated update of the same result
    // doesn't move it either.
    if (isNewOutcome && GetActiveWindow() == GetParent(hwnd()))
        SetFocus(childWindow(*this, u"miniCompleteDone.btn"));
}

void MiniView::UpdateForCurrentTask() {
    HubTaskUI* task = taskManager_->GetCurrentTaskUI();
    // Here and in placeDropArea the task is used without a test, so miniDisplay must not grant a
    // drop area when the facts come from no task.
    if (miniDisplay(state_, factsOf(currentMiniTask(), task)).dropArea) {
        ApplyDestinationSelection(*task, true);
    }
    if (task) UpdateBitBudget(*task);
    apply();
}

// Sets everything anew from state_ and the current task, so it can be called after any change,
// however small.
void MiniView::apply() {
    if (!parts_) return;
    taskManager_->setOffersChoice(state_ == MiniState::selector);
    // In MiniState::none a current task is disregarded, and factsOf then gives its answer for no
    // task.
    const HubTaskUI* task = state_ == MiniState::none ? nullptr : taskManager_->GetCurrentTaskUI();
    const MiniDisplay display = miniDisplay(state_, factsOf(currentMiniTask(), task));
    const auto present = [this](std::u16string_view id, bool shown, bool enabled = true) {
        presentWindow(childWindow(*this, id), shown, enabled);
    };
    present(kTaskSelectButton, display.taskSelectButton);
    presentCommand(childWindow(*this, kActionButton), display.actionButton, display.actionEnabled);
    present(kOpenFileButton, display.openFileButton);
    present(kTitle, display.dropArea);
    present(u"miniBitbudget.ctl", display.gauge);
    present(u"spanning.simg", display.spanningImage);
    // Else the task's style for it has been applied.
    if (!display.dropArea) present(u"miniSel.cmb", false);
    if (selector_) presentWindow(*selector_, state_ == MiniState::selector);
    // At most one of the two gets a pane; null makes the other hide its controls.
    parts_->progress.show(task && state_ == MiniState::progress ? &task->progressPane() : nullptr);
    parts_->completion.show(task && state_ == MiniState::complete ? &task->completePane()
                                                                  : nullptr);
    // The order counts. This changes what the task's window is bound to, RepositionChildren
    // carries that out along with the headline's new height, and placeDropArea then reads where
    // the action button has come to stand.
    placeTaskWindow(display);
    RepositionChildren();
    placeDropArea(display);

    InvalidateBackground();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    // Comes last, when it is settled which controls are visible.
    keepFocusInSight();
}

void MiniView::placeTaskWindow(const MiniDisplay& display) {
    const TaskElement* current = taskManager_->GetCurrentTaskElement();
    XMLWindow* window = current ? taskManager_->GetTaskWindow(current->guid) : nullptr;
    // A task window that has another parent is not this view's to place.
    if (!window || window->parent() != this) return;
    // With the action button shown, the window stops kActionGap before it; without it, the window
    // also takes up the button's room.
    if (display.actionButton && actionButton_) {
        window->bind(kRight, kActionButton, kActionGap);
    } else {
        window->bind(kRight, u"parent", rightOffsetOf(actionButton_));
    }
    ShowWindow(*window, display.taskWindow ? Show::noActivate : Show::hide);
}

// Needs a current task. The room left is added once the project holds something by size or by
// time, and if it is known for the chosen drive: texts A and B become "A / B".
std::u16string MiniView::dropAreaText() const {
    const HubTaskUI& task = *taskManager_->GetCurrentTaskUI();
    std::u16string text = task.GetString(TPST_MiniFileDropAreaText);
    const bool isEmpty = task.GetLong(TPLT_UsedKB) == 0 && task.GetLong(TPLT_UsedTime) == 0;
    const std::u16string room = task.capacityAt(destinationPath()).room;
    return isEmpty || room.empty() ? text : text + u" / " + room;
}

void MiniView::placeDropArea(const MiniDisplay& display) {
    if (!display.dropArea) return parts_->dropArea.hide();
    // Stays empty without an action button, so that the drop area has no limit from it. With a
    // button whose left edge is at 300, the limit is 296.
    std::optional<LONG> right;
    if (display.actionButton && actionButton_) right = GetPlace(*actionButton_).left - kActionGap;
    const auto plugin = taskManager_->GetPluginTaskObject(currentMiniTask()->guid);
    parts_->dropArea.show({kAreaLeft, kDropAreaTop}, right, dropAreaText(),
                          plugin.query<IDropTarget>());
}

void MiniView::keepFocusInSight() {
    const HWND focus = GetFocus();
    // Steps in if the frame is active and the focus is on the view itself or on something
    // invisible, such as a button that apply has just hidden. A visible control keeps the focus.
    if (GetActiveWindow() != GetParent(hwnd()) || (focus != hwnd() && IsWindowVisible(focus)))
        return;
    // While choosing, the search is confined to the selector, so the focus lands on a task rather
    // than on one of the view's own buttons.
    const HWND within = state_ == MiniState::selector && selector_ ? selector_->hwnd() : hwnd();
    if (const HWND first = GetNextDlgTabItem(within, {}, false)) SetFocus(first);
}

void MiniView::PaintBackground(DC& dc) {
    ViewBase::PaintBackground(dc);
    if (!parts_ || state_ != MiniState::task) return;
    const auto arrow = GetSkin()->findBitmap(u"miniProjectArrow.ebmp");
    if (const HWND button = childWindow(*this, kTaskSelectButton); button && arrow) {
        // The arrow's right edge meets that of the button: with the button ending at 90 and an
        // arrow 12 wide, it is drawn from 78.
        const RECT place = GetPlace(button);
        arrow->Draw(dc,
                    arrow->GetRect().movedBy(place.right - arrow->GetRect().width(), place.top));
    }
    parts_->dropArea.paint(dc);
}

// What tasks report

void MiniView::OnTaskNotify(const GUID&, PropBag& properties, PropertyId id) {
    // The task's id isn't needed, since UpdateState asks the manager which task is current.
    if (id == prop::kActive && properties.GetBool(prop::kActive) && taskManager_->isMiniMode()) {
        UpdateState();
    }
}

void MiniView::OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) {
    // Leaving the selector brings all of it up to date.
    if (!parts_ || !taskManager_->isMiniMode() || state_ == MiniState::selector) return;
    if (!taskManager_->IsCurrentTask(task)) return;
    HubTaskUI& current = *taskManager_->GetCurrentTaskUI();
    const bool ofProgress = kind == NotifierType::progressPane;
    // A pane that appears or vanishes can change the state, so it takes the long way through
    // UpdateState. Other progress changes come often and refresh just the progress controls and
    // the gauge.
    if ((ofProgress && id == progress_prop::kShown) ||
        (kind == NotifierType::completePane && id == complete_prop::kShown)) {
        UpdateState();
    } else if (ofProgress && state_ == MiniState::progress) {
        parts_->progress.show(&current.progressPane());
        UpdateBitBudget(current);
    } else if (kind == NotifierType::taskUI) {
        onTaskUIChange(current, id);
    }
    // Asked after the update above, so it goes by the new state. The base class deals with the
    // change only while the drop area is shown.
    if (miniDisplay(state_, factsOf(currentMiniTask(), &current)).dropArea) {
        ViewBase::OnPropChange(kind, task, bag, id);
    }
}

void MiniView::OnNewsChange() {
    // The two buttons divide the news between them: tasks with a mini form are reported on the
    // select button, those without on the switch to full mode, as that is where they can be
    // reached.
    const auto show = [&](std::u16string_view id, bool hasMiniForm, int tip) {
        const auto leadsTo = [&](const GUID& task) {
            return hasMiniForm == (taskManager_->GetMiniTaskElement(task) != nullptr);
        };
        auto* const button = child<HubTovanButton>(id);
        if (!button) return;
        button->SetOverlayImage(newsDot(*taskManager_, leadsTo));
        const std::u16string news = joined(headlines(*taskManager_, leadsTo), u"\n");
        button->SetToolTipText(news.empty() ? LoadResString(tip) : news);
    };
    show(kTaskSelectButton, true, text::kTipChooseTask);
    show(u"miniSwitchToFull.btn", false, text::kTipSwitchToFull);
}

void MiniView::onTaskUIChange(HubTaskUI& task, PropertyId id) {
    switch (id) {
        case TPST_CurrentPath:
        case TPST_FixedPath:
            // A task with a window here has no use for the box.
            if (!factsOf(currentMiniTask(), &task).discTask) return;
            // Both paths are passed on whichever has changed, but only a new current path counts
            // as a change of destination.
            SetDestinationPaths(task.GetString(TPST_FixedPath), task.GetString(TPST_CurrentPath));
            if (id == TPST_CurrentPath) OnDestinationChanged(true);
            break;
        case TPST_MiniFileDropAreaText:
        case ui_prop::kCapacity:
        case TPLT_BitbudgetStyle:
        case TPBT_ShowActionBtn:
        case TPBT_EnableActionBtn:
        case TPBT_Running:
        case TPBT_ShowMiniOpenFile:
            // None of these alters state_, but they feed factsOf or the drop area's text.
            apply();
            break;
        default:
            break;
    }
    UpdateBitBudget(task);
}

// What the user does

void MiniView::PreTranslateMessage(const MSG& message) {
    // The comparison of top-level windows leaves Escape to a dialog that has a window of its own.
    const bool escapes = message.message == WM_KEYDOWN && message.wparam == VK_ESCAPE &&
                         GetTopLevelWindow(message.window) == GetParent(hwnd());
    // The key is used up here even if no task is selected and goBack does nothing.
    if (escapes && state_ == MiniState::selector && selector_) return selector_->goBack();
    ViewBase::PreTranslateMessage(message);
}

void MiniView::OnLButtonDown() {
    // Makes the frame take the click for one on its caption, so it can be dragged by any free
    // spot. The selector lets such clicks through to here.
    PostMessage(GetParent(hwnd()), WM_NCLBUTTONDOWN, HTCAPTION, toParam(GetCursorPos()));
}

void MiniView::OnSwitchToFull() {
    auto* list = dynamic_cast<TaskListView*>(taskManager_->shell().taskList.get());
    if (!list) return;
    const TaskElement* current = taskManager_->GetCurrentTaskElement();
    // The current task goes first, then the one noted by ShowMiniMode. If there is neither, or the
    // list refuses it, the start task is selected.
    const auto task = current ? current->guid : leftInFullMode_;
    if (!task || !list->SelectTask(*task)) list->SelectStartTask();
}

void MiniView::OnClose() {
    // Posted and not sent, so this handler is done before the frame closes.
    PostMessage(GetParent(hwnd()), WM_CLOSE);
}

void MiniView::OnMinimize() {
    SendMessage(GetParent(hwnd()), WM_SYSCOMMAND, SC_MINIMIZE);
}

void MiniView::OnHelp() {
    // While choosing, no task is in view, so the help file is opened without going by the task.
    if (state_ != MiniState::selector) return TovanMainFrame::OnHelp();
    ShowHelpTopic(TovanMainFrame::GetHelpFile());
}

void MiniView::OnOpenFile() {
    taskManager_->sendCommand(CT_OpenAddFiles,
                              static_cast<LONG>(childWindow(*this, kOpenFileButton).lparam()));
}

void MiniView::OnCompleteButton(int id) {
    // The last case needs no test, as messages() binds just three commands to this method.
    taskManager_->beginCommand(id == command::kMiniCompleteDone      ? CT_Complete_Done
                               : id == command::kMiniCompleteLabeler ? CT_Complete_DiscLabel
                                                                     : CT_Complete_MakeAnother);
}

Answer MiniView::OnDestinationChosen(int, int code, HWND control) {
    // Sees WM_COMMAND messages from other controls too, and passes on what isn't a new selection
    // in the drive box.
    if (code != CBN_SELCHANGE || !destinationBox_ || control != *destinationBox_) return passOn();
    OnDestinationChanged(true);
    // The gauge is brought up to date as well, since the capacity depends on the destination.
    if (HubTaskUI* task = taskManager_->GetCurrentTaskUI()) UpdateBitBudget(*task);
    return 0;
}

}  // namespace tovan::launcher
