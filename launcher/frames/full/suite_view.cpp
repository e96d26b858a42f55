/*
 * Runs the launcher's full-size view, which shows the current task and also stands in for the
 * frame's caption and sizing border. Window messages, task property changes, drive events and
 * player events arrive as separate callbacks, and most of them end in one of two refreshes.
 * UpdateForCurrentTask() rebuilds the control area list, title and navigation, while the lighter
 * apply() takes a snapshot of the task and derives buttons, menu items and media lines from it.
 * The helpers that do the showing live in parts_, which exists only between OnCreate() and
 * OnDestroy(), so many entry points test it first.
 */
#include "launcher/frames/full/suite_view.h"

#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/player.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_control_area.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_dialogs.h"
#include "launcher/frames/frame_placement.h"
#include "launcher/frames/full/action_area.h"
#include "launcher/frames/full/control_area_selector.h"
#include "launcher/frames/full/main_menu.h"
#include "launcher/frames/full/media_area.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/title_band.h"
#include "launcher/frames/media/disk_watch.h"
#include "launcher/frames/media/drive_media.h"
#include "launcher/frames/media/folder_space.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/frames/run_status.h"
#include "launcher/frames/task_list/category_list.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/frames/task_list/task_marks.h"
#include "launcher/frames/task_view.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubcontrols/bit_budget.h"
#include "launcher/hubcontrols/drive_combo_box.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/window/input.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {

namespace {

// The timer is set in scanPostponed() and handled in OnTimer(). The delay is in milliseconds, so a
// postponed scan is tried again after about a second.
constexpr WPARAM kRescanTimer = 1;
constexpr DWORD kRescanDelay = 1000;
constexpr int kToolTipWidth = 512;
constexpr int kNavigationBarHeight = 20;

// dynamic_cast gives null both for a missing id and for a child of another class, so either
// mistake in the skin throws here. Pointers stored from this function are therefore never null,
// and the rest of the view uses them unchecked.
template <class Window>
Window* requireChild(const XMLWindow& view, std::u16string_view id) {
    if (auto* found = dynamic_cast<Window*>(view.FindChildWindow(id))) return found;
    throw XMLElementNotFoundException(id, u"SuiteView");
}

bool canSave(const HubTaskUI& task) {
    return task.GetBool(TPBT_EnableSaveMenu) && !task.GetBool(kIsEmptyProject);
}

// Copies what the display code needs out of the live task, and yields a value exactly when the
// task is non-null. The default-built TaskState supplies the second argument of some getters,
// which keeps those defaults in one place. isOverfull is not filled in here, because apply()
// learns it only from the media lines.
std::optional<TaskState> stateOf(const HubTaskUI* task) {
    if (!task) return std::nullopt;
    const TaskState usual;
    const auto* element = dynamic_cast<const FullTaskElement*>(task->Get());
    return TaskState{.name = element ? element->displayName : u"",
                     .actionText = element ? element->actionText() : u"",
                     .actionTitle = task->GetString(TPST_ActionTitle),
                     .actionStatus = task->GetString(TPST_ActionStatus),
                     .overfullStatus = task->GetString(kOverfullStatus),
                     .showsAction = task->GetBool(TPBT_ShowActionBtn, usual.showsAction),
                     .canStart = task->canStart(),
                     .showsHelp = task->GetBool(TPBT_ShowHelpBtn, usual.showsHelp),
                     .showsTutorial = task->GetBool(TPBT_ShowTutorialBtn),
                     .canSave = canSave(*task),
                     .progress = task->progressPane().isShown(),
                     .complete = task->completePane().isShown(),
                     .error = task->errorPane().isShown(),
                     .progressFlags = task->progressPane().GetLong(progress_prop::kFlags),
                     .mayCancel = mayCancel(task->progressPane()),
                     .isStopping = task->progressPane().GetBool(progress_prop::kAborted),
                     .destinationStyle = task->GetLong(TPLT_DestSelStyle, usual.destinationStyle),
                     .budgetStyle = task->GetLong(TPLT_BitbudgetStyle, usual.budgetStyle),
                     .customIcon = task->GetLong(TPLT_CustomBitbudgetIcon, usual.customIcon)};
}

// The order of the tests matters: a hard disk is recognised before the CD-ROM test, and hasTray()
// is asked only about CD-ROM paths. A CD-ROM path without a tray therefore counts as newImage,
// while a path that is neither hard disk nor CD-ROM is other.
DestinationKind kindOf(std::u16string_view path) {
    if (path.empty()) return DestinationKind::none;
    if (isOnHardDisk(path)) return DestinationKind::hardDisk;
    if (!IsCdRomPath(path)) return DestinationKind::other;
    return hasTray(path) ? DestinationKind::disc : DestinationKind::newImage;
}

// OnPropChange() uses this to decide whether a task's media must be worked out again. A new
// property that affects the size has to be added to this list, or the media would not be refreshed
// when it changes.
bool changesProjectSize(PropertyId id) {
    constexpr PropertyId kSizes[] = {TPLT_UsedKB,       TPLT_UsedTime,      TPLT_SpanCountCD,
                                     TPLT_SpanCountDVD, TPLT_SpanCountDVD9, TPLT_SpanCountBD,
                                     TPLT_SpanCountHD,  TPLT_BitbudgetStyle};
    return std::ranges::find(kSizes, id) != std::end(kSizes);
}

}  // namespace

// Passes drive events on to the view. It holds a plain reference and is owned by Parts, which the
// view owns, so it does not outlive the view.
class SuiteView::DriveListener final : public DriveMedia::Listener {
  public:
    explicit DriveListener(SuiteView& view) : view_(view) {}

    void driveChanged() override;
    void drivesRescanned() override { view_.drivesRescanned(); }
    // Setting a timer with the same window and id replaces the running one, so repeated
    // postponements push the scan back instead of queuing several. With calls at 0 ms and 600 ms,
    // the timer fires once, at about 1600 ms. An empty newDrive means there is nothing to
    // announce, but the scan is still put off.
    void scanPostponed(std::u16string_view newDrive) override {
        if (!newDrive.empty()) GetSuite().fullFrame()->announceDrive(newDrive);
        SetTimer(view_, kRescanTimer, kRescanDelay);
    }
    bool isUsedByTask(std::u16string_view path) const override;
    void chooseMatch(Ostrel::IMatchedDiscs& matches) override { chooseMatchedDisc(matches); }
    void offerSubmission(Ostrel::ISubmitDiscQv& disc) override { offerDiscSubmission(disc); }

  private:
    SuiteView& view_;
};

// The order of the fields is part of the design. The listener is declared before drives because
// drives receives it when constructed, and the subscriptions come last, so they are destroyed
// before the objects their callbacks reach. The lambdas and the player subscription use this
// object's address, so it must stay where it was allocated.
struct SuiteView::Parts final : PlayerListener {
    explicit Parts(SuiteView& view)
        : view(view),
          titleBand(view),
          actionArea(view),
          mediaArea(view),
          selector(view),
          listener(view),
          drives(GetSuite().GetEngine(), GetSuite().GetConfig()->GetBuildLang(), listener) {}

    void OnPlayerChange() override { view.followPlayer(); }

    SuiteView& view;
    TitleBand titleBand;
    ActionArea actionArea;
    MediaArea mediaArea;
    ControlAreaSelector selector;
    DriveListener listener;
    DriveMedia drives;
    // The callback leads back to apply(), which passes this same object to mediaLines(), so the
    // lines are drawn up again with what it has by then.
    FolderSpace disk{[this] { view.apply(); }};
    DiskWatch disks{[this] { view.disksChanged(); }};
    Subscription taskArea;
    // Subscribing happens during construction, so thePlayer has to be set before the view's window
    // is created.
    Subscription player = thePlayer->addListener(*this);
};

SuiteView::SuiteView(MainMenu& menu)
    : ViewBase({u"taskListView", u"categoryList", u"actionCancel.btn", u"fullMinimize.btn",
                u"fullClose.btn"}),
      menu_(menu) {}

// Destroying the window here sends WM_DESTROY while the members are still alive, so OnDestroy()
// can release parts_ in the usual way. The test covers a window that has already gone, for
// instance together with its parent.
SuiteView::~SuiteView() {
    if (IsWindow(hwnd())) DestroyWindow(hwnd());
}

// The map is built once, on first use, and shared by all instances. It is chained to the base
// class's map. The two combo boxes are listed with CBN_SELCHANGE, so their other notifications do
// not reach these handlers.
const MessageMap& SuiteView::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&SuiteView::OnCreate),
            on<WM_DESTROY>(&SuiteView::OnDestroy),
            on<WM_SETFOCUS>(&SuiteView::OnSetFocus),
            on<WM_TIMER>(&SuiteView::OnTimer),
            onNotify(TTN_GETDISPINFO, &SuiteView::OnGetDispInfo),

            on<WM_NCHITTEST>(&SuiteView::OnNcHitTest),
            on<WM_NCLBUTTONDOWN>(&SuiteView::OnNcLButtonDown),
            on<WM_LBUTTONDOWN>(&SuiteView::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&SuiteView::OnLButtonDblClk),
            on<WM_RBUTTONDOWN>(&SuiteView::OnRButtonDown),

            onCommand(command::kAction, &SuiteView::StartCurrentTask),
            onCommand(command::kActionCancel, &SuiteView::CancelCurrentTask),
            onCommand(command::kOptions, &SuiteView::ShowOptions),
            onCommand(command::kEject, &SuiteView::EjectDestination),
            onCommand(command::kLogo, &SuiteView::OpenWebHome),
            onCommand(command::kSwitchToMiniMode, &SuiteView::SwitchToMiniMode),
            onCommandRange(command::kHelp, command::kTutorial, &SuiteView::OnHelpButton),
            onCommandRange(command::kFullClose, command::kFullRestoreDown,
                           &SuiteView::OnWindowButton),
            onCommand(command::kMainSelector, CBN_SELCHANGE, &SuiteView::OnDestinationChosen),
            onCommand(command::kMidControl, CBN_SELCHANGE, &SuiteView::OnControlAreaChosen),
        },
        ViewBase::messages());
    return map;
}

// Creation

LRESULT SuiteView::OnCreate() {
    // The order of these steps matters. The base class goes first so that the children can be
    // found, and the child pointers must be set before Parts is built and the task list filled.
    // setTitle() has to follow the creation of parts_, because without it the title would be
    // dropped.
    const LRESULT result = ViewBase::OnCreate();
    findChildren();
    addToolTips();
    parts_ = std::make_unique<Parts>(*this);
    parts_->taskArea = taskManager_->SetTaskView(*taskView_);
    taskList_->CreateCategories(*taskManager_);
    SetCategoryMode(false);
    setTitle(GetSuite().GetConfig()->GetFullProductName());

    // Each task in the catalogue starts with the path now in the destination box. This is done
    // before the first UpdateForCurrentTask(), which shows the state of the current task.
    for (const auto& [id, record] : taskManager_->catalog().records()) {
        taskManager_->GetTaskUI(id)->SetString(TPST_CurrentPath, destinationPath());
    }
    UpdateForCurrentTask();
    return result;
}

void SuiteView::findChildren() {
    taskList_ = requireChild<TaskListView>(*this, u"taskListView");
    categoryList_ = requireChild<CategoryList>(*this, u"categoryList");
    taskView_ = requireChild<TaskView>(*this, u"taskView");
    actionButton_ = requireChild<XMLWindow>(*this, u"action.btn");
    destinationBox_ = requireChild<DriveComboBox>(*this, u"mainSel.cmb");
    bitBudget_ = requireChild<BitBudget>(*this, u"bitbudget.ctl");
    // These buttons get WS_TABSTOP so that the Tab key can reach them. Eject also gets WS_GROUP,
    // which starts a new group for movement with the arrow keys.
    for (const int id :
         {command::kAction, command::kActionCancel, command::kOptions, command::kEject}) {
        ModifyStyle(GetDlgItem(hwnd(), id), 0, WS_TABSTOP | (id == command::kEject ? WS_GROUP : 0));
    }
}

void SuiteView::addToolTips() {
    const ToolTip tips = GetToolTipWindow();
    tips.setMaxWidth(kToolTipWidth);
    if (XMLWindow* options = GetDlgItemObject(hwnd(), command::kOptions)) {
        options->SetToolTipText(optionsToolTip());
    }
    destinationBox_->SetToolTipText(LoadResString(text::kTipDrive));
    // The text callback makes the tip ask for its text through TTN_GETDISPINFO when it is needed.
    // A fixed text would not do, since OnGetDispInfo() words it by the tray's state and by who is
    // using the drive.
    tips.addTool(TOOLINFO::of(GetDlgItem(hwnd(), command::kEject), LPSTR_TEXTCALLBACK, hwnd()));
}

// Releases the helpers while the window handle still exists. Later calls to the guarded methods
// find parts_ null and do nothing.
Answer SuiteView::OnDestroy() {
    parts_.reset();
    return passOn();
}

// The view as the frame's caption and border

void SuiteView::setTitle(std::u16string_view title) {
    // A title set before OnCreate() has built Parts is dropped, not remembered. The same holds for
    // the activation and maximized states below.
    if (parts_) parts_->titleBand.setTitle(title);
}

void SuiteView::OnFrameActivation(bool active) {
    if (parts_) parts_->titleBand.setActive(active);
}

void SuiteView::setMaximized(bool maximized) {
    if (parts_) parts_->titleBand.setMaximized(maximized);
}

void SuiteView::PaintBackground(DC& dc) {
    ViewBase::PaintBackground(dc);
    if (parts_) parts_->titleBand.paint(dc);
}

// A maximized frame has no border to drag, so the point goes to the default handling. Otherwise
// the grip is twice the system frame size: with SM_CXFRAME at 4, it is 8 pixels wide at the left
// and right.
Answer SuiteView::OnNcHitTest(POINT at) {
    if (IsZoomed(GetParent(hwnd()))) return passOn();
    const SIZE border{2 * GetSystemMetrics(SM_CXFRAME), 2 * GetSystemMetrics(SM_CYFRAME)};
    const auto part = sizingBorderAt(GetWindowRect(hwnd()), border, at);
    return part ? Answer(*part) : passOn();
}

void SuiteView::OnNcLButtonDown(int part, POINT at) {
    if (part < HTLEFT || part > HTBOTTOMRIGHT) return;
    // SC_SIZE expects the edge as a number from 1 to 8 in its low bits, in the same order as the
    // hit-test codes from HTLEFT (10) to HTBOTTOMRIGHT (17). The bottom right corner thus gives 17
    // - 10 + 1 = 8. The command goes to the parent, since that is the window to be resized.
    const auto border = static_cast<WPARAM>(part - HTLEFT + 1);
    SendMessage(GetParent(hwnd()), WM_SYSCOMMAND, SC_SIZE + border, toParam(at));
}

// The caption is painted inside the view's client area, so its clicks arrive as ordinary mouse
// messages and have to be handed to the title band by hand.
void SuiteView::OnLButtonDown(unsigned, POINT at) {
    parts_->titleBand.press(at);
}

void SuiteView::OnLButtonDblClk(unsigned, POINT at) {
    parts_->titleBand.doubleClick(at);
}

void SuiteView::OnRButtonDown(unsigned, POINT at) {
    parts_->titleBand.pressRight(at);
}

// The id serves as an index, so the four command ids from kFullClose to kFullRestoreDown must stay
// consecutive and in the order close, minimize, maximize, restore. The command is posted, not
// sent, so this handler has returned before the frame acts on it, which matters most for closing.
void SuiteView::OnWindowButton(int id) {
    constexpr SystemCommand kInOrderOfIds[] = {SC_CLOSE, SC_MINIMIZE, SC_MAXIMIZE, SC_RESTORE};
    PostMessage(GetParent(hwnd()), WM_SYSCOMMAND, kInOrderOfIds[id - command::kFullClose]);
}

// Commands, keys and tips

void SuiteView::OnHelpButton(int id) {
    id == command::kHelp ? TovanMainFrame::OnHelp() : TovanMainFrame::OnTutorial();
}

// Only one of the two lists is visible, and the task view's left edge is bound to that one at an
// unchanged offset. The bindings take effect with RepositionChildren(), so it has to come after
// them. OnSetFocus() later reads categoryMode_ to choose which list gets the focus.
void SuiteView::SetCategoryMode(bool showCategories) {
    categoryMode_ = showCategories;
    taskView_->bind(kLeft, showCategories ? u"categoryList" : u"taskListView",
                    taskView_->offset(kLeft));
    categoryList_->Show(showCategories);
    taskList_->Show(!showCategories);
    RepositionChildren();
    menu_.setCategoryMode(showCategories);
}

void SuiteView::SwitchToMiniMode() {
    auto* mini = dynamic_cast<MiniView*>(taskManager_->shell().miniView.get());
    if (!mini || !isCommandEnabled(menu::kMiniMode, stateOf(taskManager_->GetCurrentTaskUI())))
        return;
    const TaskElement* current = taskManager_->GetCurrentTaskElement();
    // Mini mode opens on the current task if it can be selected there. With no current task, or
    // when SelectTask() returns false, the mini view is shown without a selection from here.
    if (!current || !mini->SelectTask(current->guid)) mini->ShowMiniMode();
}

void SuiteView::PreTranslateMessage(const MSG& message) {
    if (!parts_) return;
    // Escape closes the category popup but is not swallowed: the message still goes on to the base
    // class.
    if (message.message == WM_KEYDOWN && message.wparam == VK_ESCAPE) categoryList_->ClosePopup();
    ViewBase::PreTranslateMessage(message);
}

void SuiteView::OnSetFocus() {
    if (!parts_) return;
    categoryMode_ ? categoryList_->FocusCurrentCategoryButton()
                  : taskList_->FocusSelectedCategory();
}

// If the destination is not a known drive, the tip's text is left as it is. Another user of the
// drive takes precedence over the tray's state, so the tip then names that user instead of
// offering to open or close the tray.
void SuiteView::OnGetDispInfo(NMTTDISPINFO& tip) {
    if (const auto drive = findDrive(*GetSuite().GetEngine(), destinationPath())) {
        const bool open = valueOf(drive, &Ostrel::IDriveQv::get_TrayState) == TST_Open;
        const HubTaskUI* const task = taskManager_->GetCurrentTaskUI();
        const auto user = task ? task->otherUserOf(destinationPath()) : std::nullopt;
        tip.text = user ? FormatMessage(LoadResString(text::kDriveHeldBy), {*user})
                        : LoadResString(open ? text::kTipCloseTray : text::kTipEjectTray);
    }
}

// Drives

void SuiteView::DriveListener::driveChanged() {
    // The tasks' media must be refreshed before apply(), which builds the media lines shown for
    // the current task. All tasks are refreshed, since others may use the same drive.
    RefreshAllTaskMedia(*view_.taskManager_, view_.parts_->drives);
    view_.apply();
}

bool SuiteView::DriveListener::isUsedByTask(std::u16string_view path) const {
    return view_.taskManager_->FindPathOwner(path) != nullptr;
}

void SuiteView::rereadDiscs() {
    parts_->drives.reread();
}

void SuiteView::OnTimer(WPARAM id) {
    // A window timer repeats until it is killed, so this makes it fire once. It is killed before
    // the scan starts, so that a timer set by a new postponement is not removed again.
    KillTimer(hwnd(), id);
    if (id == kRescanTimer) parts_->drives.ScanDrivesWhenIdle();
}

void SuiteView::drivesRescanned() {
    // Each task keeps its destination, unless that has gone: see SetDestinationPaths(). Told that
    // it was chosen, a task would ask for its folder again.
    const std::u16string before = destinationPath();
    DriveComboBox::RefreshAll();
    // The old path has to be taken before RefreshAll(), which can move the selection. If the box
    // held E: and still does, the argument is false; if E: has gone and the box now shows D:, it
    // is true and counts as a choice.
    OnDestinationChanged(destinationPath() != before);
    taskManager_->BroadcastProperty(prop::kDrivesChanged);
    GetSuite().fullFrame()->BuildEjectMenu();
}

void SuiteView::disksChanged() {
    // Free space is asked for again only when the destination is on a hard disk, but the tasks are
    // told of the change in either case.
    if (isOnHardDisk(destinationPath())) parts_->disk.askAgain();
    taskManager_->BroadcastProperty(prop::kDrivesChanged);
}

Answer SuiteView::OnDestinationChosen() {
    OnDestinationChanged(true);
    return passOn();
}

void SuiteView::OnDestinationChanged(bool fromUser) {
    ViewBase::OnDestinationChanged(fromUser);
    UpdateForCurrentTask();
}

// The current task

Answer SuiteView::OnControlAreaChosen() {
    // apply() is enough here. UpdateForCurrentTask() would rebuild the very list from which the
    // user has just chosen.
    parts_->selector.followBox();
    apply();
    return passOn();
}

// The full refresh, for when the task itself, its panes or its set of control areas may have
// changed. The selector is rebuilt before apply(), which reads the selected kind from it. Without
// a current task both still run, to clear the display, and only the navigation buttons are hidden
// after that.
void SuiteView::UpdateForCurrentTask() {
    if (!parts_) return;
    HubTaskUI* task = taskManager_->GetCurrentTaskUI();
    parts_->selector.RebuildControlAreaList(task, taskManager_->GetCurrentPlayControl());
    apply();
    categoryList_->pointAtCurrent();
    if (!task) return taskView_->ShowNavButtons(false);
    if (const auto* element = dynamic_cast<const FullTaskElement*>(task->Get())) {
        taskView_->SetTitle(element->longName.empty() ? element->displayName : element->longName);
        // A title of the task's own is hidden with its window while a pane stands there.
        taskView_->SetDontDrawBackground(true, element->noBackground && task->IsNoPaneShowing());
    }
    showNavigation(*task);
    taskList_->SetTaskMark(task->Get()->guid, isAtWork(*task));
}

// Brings the controls into line with the current task without rebuilding the control area list.
// The work is done from one snapshot, so title band, action area and menu agree with each other.
// It is called from many callbacks and must not rely on the task being present.
void SuiteView::apply() {
    HubTaskUI* task = taskManager_->GetCurrentTaskUI();
    std::optional<TaskState> state = stateOf(task);
    parts_->titleBand.show(state);
    // Its page names folders as well, such as those of a backup to a disc.
    parts_->disks.follow(state && state->takesFolders());
    const std::u16string path = destinationPath();
    const MediaLines lines =
        task ? mediaLines(*task, path, parts_->drives, parts_->disk) : MediaLines();
    // This has to be set before actionDisplay() and isCommandEnabled() read the state, since the
    // snapshot was taken before the media lines were known.
    if (state) state->isOverfull = lines.isOverfull;
    parts_->actionArea.show(actionDisplay(state));
    for (const int command : {menu::kSave, menu::kSaveAs, menu::kMiniMode}) {
        menu_.enable(command, isCommandEnabled(command, state));
    }
    // Past this line state can be dereferenced, because stateOf() returns a value for a non-null
    // task.
    if (!task) return parts_->mediaArea.show({}, {});
    parts_->mediaArea.show(mediaDisplay(*state, parts_->selector.kind(), kindOf(path)), lines);
    showProgress(*task);
}

// The cheapest refresh: it touches the bit budget, percentage and remaining time only, so
// onProgressChange() can use it for frequent progress steps without a full apply().
void SuiteView::showProgress(HubTaskUI& task) {
    UpdateBitBudget(task);
    const HubProgressPane& pane = task.progressPane();
    parts_->mediaArea.setProgress(pane.GetLong(progress_prop::kPercent));
    parts_->mediaArea.SetProgressTimeLeft(remark(pane), pane.secondsLeft());
}

void SuiteView::showNavigation(const HubTaskUI& task) {
    const bool shown = task.GetBool(ui_prop::kShowNavigation);
    taskView_->ShowNavButtons(shown);
    // Back and Forward are enabled only while the buttons are shown, so a task that hides its
    // navigation cannot leave them active.
    taskView_->EnableBack(shown && task.GetBool(ui_prop::kCanGoBack));
    taskView_->EnableForward(shown && task.GetBool(ui_prop::kCanGoForward));
    XMLWindow* window = taskManager_->GetTaskWindow(task.Get()->guid);
    // Makes room for the buttons above a task window placed directly in the task view. A top
    // offset of 5 becomes 20, while 30 is left alone; on the next call 20 is no longer below the
    // limit, so nothing moves again. The binding's name is copied first, so it stays valid
    // whatever bind() does with the old one.
    if (shown && window && window->parent() == taskView_ &&
        window->offset(kTop) < kNavigationBarHeight) {
        window->bind(kTop, std::u16string(window->binding(kTop)), kNavigationBarHeight);
        taskView_->RepositionChildren();
    }
}

// Reacts to two transitions only: a task becoming active and mini mode being left. The task's
// destination is applied first, because the refresh after it reads destinationPath().
void SuiteView::OnTaskNotify(const GUID&, PropBag& properties, PropertyId id) {
    const bool activated = id == prop::kActive && properties.GetBool(prop::kActive);
    const bool leftMiniMode = id == prop::kMiniMode && !properties.GetBool(prop::kMiniMode);
    if (!parts_ || !(activated || leftMiniMode)) return;
    if (HubTaskUI* task = taskManager_->GetCurrentTaskUI()) ApplyDestinationSelection(*task, false);
    UpdateForCurrentTask();
}

// Receives changes from all tasks, not just the current one. If a background task's TPLT_UsedKB
// changes, its media and its mark in the list are updated, but the main display is not. Media are
// refreshed before followCurrentTask(), whose apply() shows them.
void SuiteView::OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) {
    if (!parts_) return;
    ViewBase::OnPropChange(kind, task, bag, id);
    HubTaskUI* const ui = taskManager_->GetTaskUI(task);
    if (!ui) return;
    const bool hasFailed = kind == NotifierType::errorPane && id == error_prop::kShown;
    if (hasFailed || (kind == NotifierType::taskUI && changesProjectSize(id)))
        RefreshTaskMedia(*ui, parts_->drives);
    if (kind == NotifierType::taskUI && id == ui_prop::kDrivesChanged)
        parts_->drives.usersChanged();
    if (taskManager_->IsCurrentTask(task)) followCurrentTask(*ui, kind, id);
    markInTaskList(*taskList_, *ui, kind, id);
    categoryList_->showWork();
}

// Sends a change to the smallest refresh that covers it. Showing or hiding an error or completion
// pane affects the title and the control areas too, so it needs the full update; other changes to
// those two panes are ignored.
void SuiteView::followCurrentTask(HubTaskUI& task, NotifierType kind, PropertyId id) {
    switch (kind) {
        case NotifierType::taskUI:
            return onTaskUIChange(task, id);
        case NotifierType::playControl:
            return onPlayControlChange(task, id);
        case NotifierType::progressPane:
            return onProgressChange(task, id);
        case NotifierType::errorPane:
            if (id == error_prop::kShown) UpdateForCurrentTask();
            return;
        case NotifierType::completePane:
            if (id == complete_prop::kShown) UpdateForCurrentTask();
            return;
        case NotifierType::controlArea:
            return onControlAreaChange(task.controlArea(), id);
    }
}

void SuiteView::onTaskUIChange(HubTaskUI& ui, PropertyId id) {
    if (id == TPBT_Modified) taskManager_->UpdateWindowTitle();
    if (id == TPST_CurrentPath || id == TPST_FixedPath) {
        // Both paths are passed whichever of them changed, since the choice depends on the pair.
        // The base class's method is named explicitly to bypass this class's override, which would
        // run UpdateForCurrentTask(); the apply() below is sufficient.
        SetDestinationPaths(ui.GetString(TPST_FixedPath), ui.GetString(TPST_CurrentPath));
        ViewBase::OnDestinationChanged(false);
    }
    if (id == ui_prop::kShowNavigation || id == ui_prop::kCanGoBack ||
        id == ui_prop::kCanGoForward) {
        showNavigation(ui);
    }
    apply();
}

void SuiteView::onPlayControlChange(const HubTaskUI& task, PropertyId id) {
    const bool plays = id == play_prop::kFile || id == play_prop::kTitledFile ||
                       id == play_prop::kQuickFindFile || id == play_prop::kQuickFindCDTrack;
    // A newly chosen file or track brings up the playback controls, but not while a pane is
    // showing, so that playback does not displace it.
    if (!plays || IsAnyPaneShowing(&task)) return;
    parts_->selector.selectPlayback();
    apply();
}

void SuiteView::followPlayer() {
    // A task without music of its own has the player's controls only while something plays.
    const HubPlayControl* const control = taskManager_->GetCurrentPlayControl();
    if (taskManager_->isMiniMode() || taskManager_->isSwitching() || !control) return;
    if (control->GetBool(play_prop::kShowControls)) return;
    // Rebuilds only when the offer and the player disagree. If playback starts while the controls
    // are not offered, the list is rebuilt; at the next player event both are true and nothing
    // happens.
    if (parts_->selector.offersPlayback() != thePlayer->isBusy()) UpdateForCurrentTask();
}

void SuiteView::onProgressChange(HubTaskUI& task, PropertyId id) {
    if (id == progress_prop::kShown) return UpdateForCurrentTask();
    // Flags, abort state and title influence the buttons and texts, so they need apply(). Other
    // properties, such as the percentage, go to showProgress().
    const bool saysWhatIsDone =
        id == progress_prop::kFlags || id == progress_prop::kAborted || id == progress_prop::kTitle;
    saysWhatIsDone ? apply() : showProgress(task);
}

void SuiteView::onControlAreaChange(const HubControlArea& areas, PropertyId id) {
    // A change other than the selection may alter the list itself, so it is rebuilt. For a
    // selection, an id with no matching entry is ignored and the present area stays.
    if (id != area_prop::kSelected) return UpdateForCurrentTask();
    if (const auto* entry = areas.FindEntry(areas.GetString(area_prop::kSelected))) {
        parts_->selector.SelectControlAreaById(entry->guid);
        apply();
    }
}

}  // namespace tovan::launcher
