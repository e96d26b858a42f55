/*
 * Runs the launcher's main window from its creation to the end of the message loop. Messages come
 * in through one map and go on to the view, the open projects, the tasks or the busy guard, which
 * OnCreate() makes in the order of their dependence on each other. A request to close passes
 * through close(), then mayClose() with its questions, and then endProgram(), which posts the quit
 * message; the window itself is destroyed later. Three flags, `closing_`, `ending_` and
 * `destroying_`, tell the other handlers how far that has come, and files or schedules handed over
 * from outside are refused accordingly.
 */
#include "launcher/frames/full/suite_frame.h"

#include "launcher/core/config/config.h"
#include "launcher/core/config/mru_config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/hand_over_messages.h"
#include "launcher/core/help.h"
#include "launcher/core/session_display.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/scoped_flag.h"
#include "launcher/foundation/texts.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/frames/frame_dialogs.h"
#include "launcher/frames/full/about_text.h"
#include "launcher/frames/full/stop_work.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/category_list.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/frames/task_view.h"
#include "launcher/hubapi/hub_scheduler.h"
#include "launcher/player/player_session.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/suite_skin/suite_skin.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "platform/window/input_pause.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"
#include "platform/window/session_change.h"

namespace tovan::launcher {

namespace {

// Posted to itself by PostUpdateRecentMenu(), so the list is rebuilt from the message loop and not
// inside the code that has just changed it.
constexpr UINT kUpdateRecentMenu = WM_USER + 501;
constexpr POINT kCommandBarCorner{5, 34};
constexpr LONG kCommandBarHeight = 25;

// Of the language library. %1: the task, %2: the product.
constexpr int kReadFirst = 41996;
// Chosen by tellWhyOpen() when the task has a question; without one, kReadFirst asks the user just
// to read.
constexpr int kAnswerFirst = 42115;

/// Roomy, as far as the screen allows with a margin for the desktop's panels.
SIZE firstSize(SIZE least, SIZE screen) {
    // On a screen of 1920 x 1080 this gives the full 1120 x 740. On 1024 x 768 it gives 924 x 668,
    // and `least` wins over that where it is larger.
    constexpr SIZE kRoomy{1120, 740};
    constexpr LONG kMargin = 100;
    return {std::max(least.cx, std::min(kRoomy.cx, screen.cx - kMargin)),
            std::max(least.cy, std::min(kRoomy.cy, screen.cy - kMargin))};
}

// The menu keeps the order in which the task manager lists categories and tasks. Each entry
// carries the GUID of its task, by which OnCommandRange() finds the task again.
std::vector<MainMenu::Category> menuCategories(const TaskMgr& tasks) {
    std::vector<MainMenu::Category> categories;
    for (const CategoryTasks& each : tasks.categories()) {
        auto& category =
            categories.emplace_back(MainMenu::Category{each.category->GetMenuString()});
        for (const FullTaskElement* task : each.tasks) {
            category.tasks.push_back({task->guid, task->menuText, task->menuToolText});
        }
    }
    return categories;
}

/// What that task shows or asks speaks only of its work.
void tellWhyOpen(TaskMgr& tasks, const GUID& task) {
    // Blocks until the box is closed. Whatever the task reports may have changed by then, so
    // hasToSee() looks again after each call.
    ShowAppMessageBox(FormatMessage(
        LoadResString(tasks.news().asks(task) ? kAnswerFirst : kReadFirst),
        {joined(tasks.namesOf({task}), u""), GetSuite().GetConfig()->GetProductName()}));
}

void startMediaLibrary() {
    const std::u16string program = GetCompanionProgramPath(kMediaLibraryProgram);
    if (!program.empty()) ShellOpen(program);
}

}  // namespace

// The skin's limits are read here because the system can ask for them before WM_CREATE arrives.
// `filter_` is declared last in the class, so it is destroyed first and no message is filtered
// through members that are gone.
SuiteFrame::SuiteFrame()
    : FrameBase(kFullFrameClass),
      tasks_(GetSuite().GetTaskMgr()),
      limits_(GetSkinMinMax()),
      filter_([this](MSG& message) { return PreTranslateMessage(message); }) {}

// The window has to go while the members still exist, since OnDestroy() uses the tasks, the player
// and the projects. It may be gone already if the system or a failed creation has destroyed it.
SuiteFrame::~SuiteFrame() {
    if (IsWindow(hwnd())) DestroyWindow(hwnd());
}

// Built once, at the first message, and shared by later ones. What is not listed here is left to
// the map of FrameBase.
const MessageMap& SuiteFrame::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&SuiteFrame::OnCreate),
            on<WM_CLOSE>(&SuiteFrame::OnClose),
            onMessage(BusyGuard::kCloseForLogOff, &SuiteFrame::OnCloseForLogOff),
            on<WM_ENDSESSION>(&SuiteFrame::OnEndSession),
            on<WM_DESTROY>(&SuiteFrame::OnDestroy),

            on<WM_SIZE>(&SuiteFrame::OnSize),
            on<WM_GETMINMAXINFO>(&SuiteFrame::OnGetMinMaxInfo),
            on<WM_CTLCOLORBTN>(&SuiteFrame::OnCtlColor),
            on<WM_SETTEXT>(&SuiteFrame::OnSetText),
            on<WM_NCACTIVATE>(&SuiteFrame::OnNcActivate),
            onMessage(WM_LBUTTONDOWN, &SuiteFrame::OnButtonDown),
            onMessage(WM_MBUTTONDOWN, &SuiteFrame::OnButtonDown),
            onMessage(WM_RBUTTONDOWN, &SuiteFrame::OnButtonDown),

            on<WM_MENUSELECT>(&SuiteFrame::OnMenuSelect),
            on<WM_COMMAND>(&SuiteFrame::OnCommand),
            on<WM_HELP>(&SuiteFrame::OnHelpKey),
            on<kUpdateRecentMenu>(&SuiteFrame::BuildRecentMenu),

            on<WM_QUERYENDSESSION>(&SuiteFrame::OnQueryEndSession),
            on<WM_POWERBROADCAST>(&SuiteFrame::OnPowerBroadcast),
            on<WM_WTSSESSION_CHANGE>(&SuiteFrame::OnSessionChange),
            on<WM_DEVICECHANGE>(&SuiteFrame::OnDeviceChange),
            on<kOpenHandedOverFile>(&SuiteFrame::OnHandedOverFile),
            on<kRunSchedule>(&SuiteFrame::OnRunSchedule),
            on<kAskWhetherElsewhere>(&SuiteFrame::OnAskWhetherElsewhere),
            on<kAskWhetherStaying>(&SuiteFrame::isStaying),
        },
        FrameBase::messages());
    return map;
}

// Start

SizeLimits SuiteFrame::GetSkinMinMax() {
    // An attribute that the skin leaves out keeps the default of SizeLimits, and so do all four if
    // the node is missing.
    SizeLimits skin;
    if (const XMLNode node =
            mainSkin()->SelectSingleNode(u"//TovanSkinDefinition/MainWinInfo/MinMaxInfo")) {
        const XMLAttributeParser given(node);
        skin.least = {given.getCoordinate(u"minWidth", skin.least.cx),
                      given.getCoordinate(u"minHeight", skin.least.cy)};
        skin.most = {given.getCoordinate(u"maxWidth", skin.most.cx),
                     given.getCoordinate(u"maxHeight", skin.most.cy)};
    }
    const auto config = GetSuite().GetConfig();
    const RECT area = GetWorkArea();
    SizeLimits limits = adaptLimits(skin, IsLargeFontDpi() ? GetDpiScale() : 1,
                                    config->GetBuildLang(), {area.width(), area.height()});
    // Set after the adaptation, so that neither the scale nor the language brings a least size
    // back.
    if (config->GetNoMinWindowSize()) limits.least = {};
    return limits;
}

// A stored width or height of zero or less counts as no size. Then the roomy first size takes the
// place of the skin's least size in the placement; otherwise the stored size is used within the
// skin's limit.
HWND SuiteFrame::Create() {
    const Config::Placement stored = GetSuite().GetConfig()->GetAppPlacement();
    const auto corner = storedCorner({stored.x, stored.y});
    const SIZE screen = screenSize();
    const bool sizeless = stored.width <= 0 || stored.height <= 0;
    const SIZE least = sizeless ? firstSize(limits_.least, screen) : limits_.least;
    const RECT place = placeFrame(corner, {stored.width, stored.height}, least, screen);
    // WS_VISIBLE is left out, so the window stays hidden until it is shown. WS_EX_CONTROLPARENT
    // lets the Tab key go into the child windows.
    return create({.style = WS_POPUP | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX,
                   .exStyle = WS_EX_CONTROLPARENT,
                   .x = place.left,
                   .y = place.top,
                   .cx = place.width(),
                   .cy = place.height()});
}

// The order matters: the view takes the main menu, the projects take the view's task list, and the
// handed over files take the projects. `projects_` also serves as the sign that creation got past
// the view, which OnDestroy() and OnNcActivate() check.
LRESULT SuiteFrame::OnCreate() {
    BuildMenus();
    player_ = std::make_unique<PlayerSession>(*tasks_);
    // An answer of -1 to WM_CREATE makes the system destroy the window again, and OnDestroy() then
    // runs without projects.
    if (!CreateSuiteView()) return -1;
    createCommandBar();
    projects_.emplace(*tasks_, view_->taskList());
    handedOver_.emplace(*projects_);
    busyGuard_.emplace(hwnd(), [this] { return IsIdle(); });
    subscription_ = tasks_->setProjectFrame(*this);
    showProductNameAndIcon();
    return 0;
}

// The view becomes the frame's own only after its window exists. On failure `view_` still holds
// the object, but OnCreate() gives up.
bool SuiteFrame::CreateSuiteView() {
    view_ = std::make_unique<SuiteView>(*mainMenu_);
    if (!view_->CreateInFrame(hwnd(), u"SuiteView")) return false;
    setView(*view_);
    return true;
}

void SuiteFrame::createCommandBar() {
    commandBar_.create({.parent = hwnd()});
    commandBar_.attachMenu(menu());
    const Toolbar bar(commandBar_);
    bar.setButtonSize({bar.buttonSize().cx, kCommandBarHeight});
    // The bar ends at the right edge of its last button, so it covers no more of the view than it
    // needs. HWND_TOP puts it above the view, which fills the whole frame.
    const SIZE size{bar.itemRect(bar.buttonCount() - 1).right, kCommandBarHeight};
    SetWindowPos(commandBar_, HWND_TOP, RECT::at(kCommandBarCorner, size), SWP_NOACTIVATE);
}

// The frame is created at its normal place first and maximised afterwards, so that restoring it
// later has a place to go back to.
void SuiteFrame::RestoreMaximizedState() {
    if (GetSuite().GetConfig()->GetAppMaxed()) SendMessage(hwnd(), WM_SYSCOMMAND, SC_MAXIMIZE);
}

// Recovered work comes back before the file argument is opened. A file that opens decides which
// task is shown; without one, or if it fails, selectStartTask() does. `hasStarted_` is set last,
// and until then OnHandedOverFile() turns files away.
void SuiteFrame::ShowStartTask() {
    const std::optional<GUID> recovered = recoverProjects(*tasks_);
    const std::u16string file = GetSuite().GetFileArgument();
    // Its disk may take its time.
    if (!file.empty()) ShowWindow(hwnd(), Show::show);
    if (file.empty() || !handedOver_->open(file)) selectStartTask(recovered);
    view_->taskList().FocusSelectedCategory();
    // Schedules wait until a task has been selected, so that none of them starts in the middle of
    // the steps above.
    if (const auto scheduler = GetSuite().GetScheduler()) scheduler->ResumeTasks();
    hasStarted_ = true;
}

// The task named at launch goes before the recovered one. If neither is known to the task manager,
// the first task of the start category is tried, and when the selection fails, the list picks its
// own start task.
void SuiteFrame::selectStartTask(std::optional<GUID> recovered) {
    TaskListView& list = view_->taskList();
    const std::optional<GUID> named =
        GetSuite().GetLaunchTaskId() ? GetSuite().GetLaunchTaskId() : recovered;
    const bool selected = named && tasks_->GetFullTaskElement(*named)
                              ? list.SelectTask(*named)
                              : list.SelectTaskInCategory(GetSuite().GetStartTask(), 0);
    if (!selected) list.SelectStartTask();
}

// Close

bool SuiteFrame::IsIdle() const {
    return tasks_->activity() < TaskNews::Activity::works;
}

// Both the user's close and a log-off end up here. The user's choice may first have to wait for a
// notice to go, and it alone drops the news that they have passed over.
void SuiteFrame::close(bool isChosen) {
    // A second request would end the program under the questions of the first, and one that was
    // clicked right before a dialog came up would end it under that.
    const HWND shown = GetSuite().GetMainWindow();
    if (closing_ || ending_ || !IsWindowEnabled(shown)) return;
    if (isChosen && !IsIconic(shown) && tasks_->news().takeNotice()) return closeAfterNotice();
    {
        // Holds only while the questions are asked. If mayClose() refuses, the flag falls back and
        // isStaying() is true again.
        const ScopedFlag closing(closing_);
        tasks_->noteClosing();
        if (!mayClose()) return;
    }
    // Who logs off may not even have seen the marks.
    if (isChosen) tasks_->news().dropPassedOver();
    // Nothing resets this flag. From here on a further request returns at the top, and isEnding()
    // tells everybody else.
    ending_ = true;
    // What ends now may have begun below this call.
    runOnOwnStack([this] { endProgram(); });
}

void SuiteFrame::closeAfterNotice() {
    // Its task may wait for the OK, and this call may have begun below that wait.
    runOnOwnStack([this] {
        // close() starts from its first check again, since the window may have been disabled or
        // another closing begun during the wait. If the message loop ends first, nothing more is
        // done.
        if (MessageLoop::runUntil([this] { return !tasks_->news().isTakingNotice(); })) close(true);
    });
}

// The checks go from those that only forbid to those that cost something. A step that says no
// keeps the later ones from running, so nobody is asked about a project when a task cannot be
// stopped anyway.
bool SuiteFrame::mayClose() {
    ClosingStops stops(*tasks_);
    const bool isForbidden = !stops.arePossible() || hasToSee({}) || !tasks_->mayClose();
    if (isForbidden || !agreesOnProjects()) return false;
    // Last, so that nothing is stopped for a closing that is called off over a project.
    return stops.areAgreed() && !hasToSee(stops.stopped());
}

// Keeps telling until the same task comes up twice. If A is named, goes away during the box, and B
// then stays, the user reads about A and B once each and is led to B. If nothing holds up the end,
// the loop does not run at all.
bool SuiteFrame::hasToSee(const std::set<GUID>& stopped) {
    const auto first = [&] { return tasks_->news().holdsUpTheEnd(stopped); };
    std::optional<GUID> task;
    // A question may be over before its person has read why it keeps the program open, as when the
    // disc comes that it asks for.
    for (auto now = first(); now != task; now = first()) {
        task = now;
        // Before a dialog of that task can come up.
        if (task) tellWhyOpen(*tasks_, *task);
    }
    return tasks_->leadTo(task) || tasks_->leadToDialog();
}

// Choices from an earlier closing that was called off are cleared first. Without the prompt the
// answer is yes at once, and endProgram() then keeps projects by another rule. An empty result of
// the offer means that the user would rather stay.
bool SuiteFrame::agreesOnProjects() {
    givenUp_.clear();
    if (!GetSuite().GetConfig()->GetPromptToSave()) return true;
    const auto givenUp = projects_->offerToSaveAll();
    if (givenUp) givenUp_ = *givenUp;
    return givenUp.has_value();
}

// Schedules are suspended before the tasks are stopped, so that none starts a new one. If
// endWork() returns false, the message loop is already ending, and the rest is left out.
void SuiteFrame::endProgram() {
    if (const auto scheduler = GetSuite().GetScheduler()) scheduler->SuspendTasks();
    {
        // Nothing new begins that nobody would be asked about.
        const InputPause full(hwnd());
        // The window that is shown may be another one than this frame, so both are closed to
        // input. The pauses end with the block, before the window is hidden.
        const InputPause shown(GetSuite().GetMainWindow());
        if (!endWork(*tasks_)) return;
    }
    tasks_->untoldNews().close();
    // With the prompt on, `givenUp_` names the projects whose changes the user did not want; the
    // others that are undecided are kept. With it off nobody was asked, so no such choice exists.
    GetSuite().GetConfig()->GetPromptToSave() ? keepUndecidedProjects(*tasks_, givenUp_)
                                              : keepRecoveredProjects(*tasks_);
    // What still waits comes to its end with the loop, and may use its window and its task until
    // then. These are taken down afterwards.
    player_->stop();
    ShowWindow(GetSuite().GetMainWindow(), Show::hide);
    PostQuitMessage(kExitCode);
}

// WM_ENDSESSION with zero means that the session goes on after all, so the mark is taken back.
// Otherwise the unsaved work is kept first, because the process may be ended soon after this
// handler returns.
void SuiteFrame::OnEndSession(WPARAM ends) {
    if (!ends) return tasks_->news().setSessionEnding(false);
    keepUnsavedProjects(*tasks_);
    tasks_->untoldNews().close();
    tasks_->news().setSessionEnding(true);
}

void SuiteFrame::OnDestroy() {
    // Set before anything else, since the steps below can cause messages that come back to this
    // frame.
    destroying_ = true;
    // Its creation has failed.
    if (!projects_) return;
    if (const auto scheduler = GetSuite().GetScheduler()) scheduler->SuspendTasks();
    // What is stored here needs the window: its place can still be read during WM_DESTROY, but not
    // afterwards. The subscription goes after that, so that the task manager no longer calls into
    // this frame.
    GetSuite().recentProjects().Disconnect();
    storePlacement();
    // GetStartTask() holds a category here, as in selectStartTask(), which looks for the first
    // task in it.
    GetSuite().GetConfig()->SetLastCategory(GetSuite().GetStartTask());
    subscription_ = {};
    player_->host().Destroy();
    if (const auto& mini = tasks_->shell().miniView) {
        destroyOtherFrame(GetTopLevelWindow(mini->areaWindow()));
    }
}

// A minimised window stores nothing, so the values from before stay. A maximised one stores only
// that it is maximised, and its last normal place survives for the next start.
void SuiteFrame::storePlacement() const {
    if (IsIconic(hwnd())) return;
    const auto config = GetSuite().GetConfig();
    config->SetAppMaxed(IsZoomed(hwnd()));
    if (IsZoomed(hwnd())) return;
    const RECT place = GetWindowRect(hwnd());
    config->SetAppPlacement({place.left, place.top, place.width(), place.height()});
}

// The machine

LRESULT SuiteFrame::OnPowerBroadcast(WPARAM event) {
    constexpr WPARAM PBT_APMSTANDBY = 5;
    if (event == PBT_APMSUSPEND || event == PBT_APMSTANDBY) player_->stop();
    return busyGuard_->answerPowerEvent(event);
}

// Another user may be at the console now, and should not hear this one's music.
void SuiteFrame::OnSessionChange(WPARAM event) {
    if (event == WTS_CONSOLE_DISCONNECT) player_->stop();
}

// Size and look

LRESULT SuiteFrame::OnSize(SizeKind kind, SIZE client) {
    if (kind == SizeKind::minimized || !view_) return 0;
    // A maximised frame reaches into the corners of the screen.
    const auto shape =
        kind == SizeKind::maximized ? nullptr : mainSkin()->findBitmap(u"appBack.ebmp");
    SetWindowRgn(hwnd(), shape ? std::optional(shape->outline(true, client)) : std::nullopt, true);
    view_->setMaximized(kind == SizeKind::maximized);
    MoveWindow(*view_, RECT::at({}, client));
    return 0;
}

void SuiteFrame::OnGetMinMaxInfo(MINMAXINFO& info) {
    info.minTrackSize = {limits_.least.cx, limits_.least.cy};
    info.maxTrackSize = {limits_.most.cx, limits_.most.cy};
}

// The brush lives in a member because the system uses the returned handle after this call. It is
// made at the first request and then reused.
LRESULT SuiteFrame::OnCtlColor(DC& dc) {
    // The command bar looks like a part of the view.
    const COLORREF ground = view_->GetBackgroundColor().value_or(GetSysColor(SysColor::buttonFace));
    const auto text =
        mainSkin()->readColor(XMLAttributeParser(view_->GetXMLNode()), u"menuTextColor");
    dc.SetTextColor(text.value_or(GetSysColor(SysColor::buttonText)));
    dc.SetBkColor(ground);
    if (!menuGround_) menuGround_ = Brush(ground);
    return menuGround_.handle().lparam();
}

Answer SuiteFrame::OnSetText(std::u16string_view text) {
    if (view_) view_->setTitle(text);
    return passOn();
}

// Switching this on shows the active look at once. Switching it off changes nothing visible until
// the next WM_NCACTIVATE.
void SuiteFrame::SetKeepActiveLook(bool keep) {
    keepActiveLook_ = keep;
    if (keep) view_->OnFrameActivation(true);
}

// Activation messages also come before the view is ready and while the window is being destroyed;
// those go straight to the default handling.
Answer SuiteFrame::OnNcActivate(bool active) {
    if (!projects_ || destroying_) return passOn();
    view_->OnFrameActivation(active || keepActiveLook_);
    if (!active && !keepActiveLook_) view_->categoryList().ClosePopup();
    return passOn();
}

Answer SuiteFrame::OnButtonDown(const MSG& message) {
    // The view covers the frame, so this comes only while the pop-up has the mouse held here.
    view_->categoryList().ClosePopup();
    const POINT at = ClientToScreen(hwnd(), pointFromParam(message.lparam));
    // The point goes from this window's coordinates to the screen's and then to those of the
    // window below. The frame itself is excluded, or it would send itself the same click without
    // end.
    if (const HWND below = WindowFromPoint(at); below && below != hwnd()) {
        SendMessage(below, message.message, message.wparam, toParam(ScreenToClient(below, at)));
    }
    return passOn();
}

// Menu

void SuiteFrame::BuildMenus() {
    const auto config = GetSuite().GetConfig();
    const auto lookup = GetSuite().GetEngine().query<Ostrel::IEngineQv3>();
    mainMenu_.emplace(
        menu(), menuCategories(*tasks_),
        MainMenu::Features{
            .webLinks = !config->GetDisableWebLinks(),
            .discLookup = config->GetShowCDLookupOptions() &&
                          (!lookup || isSet(lookup, &Ostrel::IEngineQv3::get_LookupAvailable)),
            .mediaLibrary = !GetCompanionProgramPath(kMediaLibraryProgram).empty()});
    BuildEjectMenu();
}

// A drive without a tray stays in the list with an empty path, so that the numbers of the drives
// behind it do not shift.
void SuiteFrame::BuildEjectMenu() {
    const auto engine = GetSuite().GetEngine();
    std::vector<MainMenu::Drive> drives;
    for (const std::u16string& path : drivePaths(engine)) {
        drives.push_back({hasTray(path) ? path : u"", driveName(engine, path)});
    }
    mainMenu_->setDrives(drives);
}

void SuiteFrame::PostUpdateRecentMenu() {
    PostMessage(hwnd(), kUpdateRecentMenu);
}

bool SuiteFrame::BuildRecentMenu() {
    MRUConfig& recent = GetSuite().recentProjects();
    recent.EnsureConnected();
    mainMenu_->setRecentProjects(recent.GetList());
    return true;
}

// For an item of the menu bar, WM_MENUSELECT gives the position and the bar's handle. The two
// lists are thus rebuilt just before their pop-up is shown.
Answer SuiteFrame::OnMenuSelect(int item, UINT, HMENU opened) {
    view_->categoryList().ClosePopup();
    if (opened == menu().handle()) {
        if (item == menu::kFilePosition) BuildRecentMenu();
        if (item == menu::kToolsPosition) BuildEjectMenu();
    }
    return passOn();
}

// Commands with a fixed number are looked up in the table; the rest belong to lists whose length
// varies. Exit sends WM_CLOSE, so it takes the same way as the close button.
void SuiteFrame::OnCommand(int id) {
    using Action = void (*)(SuiteFrame&);
    static const std::map<int, Action> kCommands{
        {menu::kOpen, [](SuiteFrame& frame) { frame.projects_->OnFileOpen(); }},
        {menu::kSave, [](SuiteFrame& frame) { frame.projects_->OnFileSave(); }},
        {menu::kSaveAs, [](SuiteFrame& frame) { frame.projects_->OnFileSaveAs(); }},
        {menu::kExit, [](SuiteFrame& frame) { SendMessage(frame, WM_CLOSE); }},
        {menu::kOptions, [](SuiteFrame& frame) { frame.view_->ShowOptions(); }},
        {menu::kMiniMode, [](SuiteFrame& frame) { frame.view_->SwitchToMiniMode(); }},
        {menu::kToggleCategoryMode, [](SuiteFrame& frame) { frame.OnToggleCategoryMode(); }},
        {menu::kMediaLibrary, [](SuiteFrame&) { startMediaLibrary(); }},
        {menu::kHelp, [](SuiteFrame&) { OnHelp(); }},
        {menu::kTutorial, [](SuiteFrame&) { OnTutorial(); }},
        {menu::kSupportFolder, [](SuiteFrame&) { openWebLink(Config::GetSupportFolder()); }},
        {menu::kLabelsPage, [](SuiteFrame&) { openWebLink(BuildRedirectURL(u"Labels")); }},
        {menu::kDiscLookupSite, [](SuiteFrame&) { openWebLink(BuildRedirectURL(u"DiscLookup")); }},
        {menu::kMediaGuide, [](SuiteFrame&) { ShowTutorial(Config::GetMediaGuidePath()); }},
        {menu::kAbout, [](SuiteFrame&) { showAbout(aboutText()); }},
    };
    const auto found = kCommands.find(id);
    found == kCommands.end() ? OnCommandRange(id) : found->second(*this);
}

// Each lookup is empty if the number is not in its range, so the first match decides and an
// unknown number does nothing.
void SuiteFrame::OnCommandRange(int id) {
    if (const auto project = mainMenu_->recentProject(id)) {
        projects_->openRecent(*project);
    } else if (const auto drive = mainMenu_->drive(id)) {
        view_->EjectDrive(*drive);
    } else if (const auto task = mainMenu_->task(id)) {
        SwitchToTask(*tasks_->GetFullTaskElement(*task));
    }
}

void SuiteFrame::OnToggleCategoryMode() {
    view_->SetCategoryMode(!view_->isCategoryMode());
}

// Keys

bool SuiteFrame::PreTranslateMessage(MSG& message) {
    if (!isOwnMessage(message)) return false;
    if (TranslateAccelerator(message)) return true;
    if (message.message != WM_KEYDOWN) return IsDialogMessage(hwnd(), message);
    const auto key = static_cast<int>(message.wparam);
    // Under X the host keeps Ctrl+Alt+F3 to itself.
    if (key == VK_F3 && isKeyDown(VK_CONTROL) && (isKeyDown(VK_MENU) || isKeyDown(VK_SHIFT)))
        toggleFakeOperation();
    return moveFocusByKey(message);
}

// Refused with a beep while a task works, so that the setting does not change under it. The title
// is written anew after the switch.
void SuiteFrame::toggleFakeOperation() {
    if (!GetSuite().GetConfig()->GetEnableFakeOperation()) return;
    if (!IsIdle()) return MessageBeep();
    const auto engine = GetSuite().GetEngine();
    engine->put_FakeTaskOperation(!isSet(engine, &Ostrel::IEngineQv::get_FakeTaskOperation));
    tasks_->UpdateWindowTitle();
}

// WM_CANCELMODE ends an open menu or a held mouse before the help comes up.
bool SuiteFrame::OnHelpKey() {
    SendMessage(hwnd(), WM_CANCELMODE);
    OnHelp();
    return true;
}

// What a second start hands over

bool SuiteFrame::isEnding() const {
    return ending_ || destroying_ || tasks_->news().isSessionEnding();
}

bool SuiteFrame::isStaying() const {
    return !closing_ && !isEnding();
}

// False leaves the file where it is, so that the second start can try again. The file is taken
// only after the checks, because a file once taken is no longer waiting. An empty name stands for
// a start without a file, which leads to the most pressing news instead.
bool SuiteFrame::OnHandedOverFile() {
    if (!hasStarted_ || !isStaying() || !handedOver_->mayCome()) return false;
    const std::u16string file = GetSuite().takeHandedOverFile();
    if (!handedOver_->isStillWanted(file)) return false;
    // Who starts the program again may have missed what it has to say.
    return file.empty() ? tasks_->leadTo(tasks_->news().mostPressing()) : handedOver_->open(file);
}

bool SuiteFrame::OnAskWhetherElsewhere(WPARAM x11, LPARAM wayland) {
    return SessionDisplay::own().isApartFrom({x11, wayland});
}

// False means that the schedule was not run. Besides the end of the session, that happens when
// there is no scheduler, when it does not know the number, and when the task of the schedule is
// not there.
bool SuiteFrame::OnRunSchedule(WPARAM which) {
    // It would be cut off. This way it is still owed at the next start.
    if (tasks_->news().isSessionEnding()) return false;
    const auto id = static_cast<LONG>(which);
    const auto scheduler = GetSuite().GetScheduler();
    ComPtr<IHubScheduledTask> schedule;
    if (!scheduler || FAILED(scheduler->Get(id, &schedule))) return false;
    if (tasks_->RunScheduledTask(valueOf(schedule, &IHubScheduledTask::get_ComponentID), id))
        return true;
    // The schedule stays: its plug-in may load next time.
    LogMessage(u"Schedule %d is due, but its task is not there.", id);
    return false;
}

}  // namespace tovan::launcher
