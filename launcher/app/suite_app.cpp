/*
 * Decides whether this process is to be the launcher, and if so brings its parts up one after the
 * other. Start first offers the request to a running instance, then loads language, scheduler,
 * engine, plug-ins and skin, and creates the frames last. Failures leave it as exceptions, and
 * Shutdown clears whatever exists by then. Plug-ins and frames reach the parts through the
 * getters, several of which give null or a default while a part isn't there.
 */
#include "launcher/app/suite_app.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/app/disc_engine.h"
#include "launcher/app/spawned_application_tracker.h"
#include "launcher/app/splash_dlg.h"
#include "launcher/app/start_failure.h"
#include "launcher/app/start_texts.h"
#include "launcher/app/start_warnings.h"
#include "launcher/core/config/config.h"
#include "launcher/core/start_gate.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/hub_app.h"
#include "launcher/hubapi/hub_scheduler.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "launcher/media_library/media_library.h"
#include "launcher/skin/skin_errors.h"
#include "launcher/suite_skin/suite_skin.h"
#include "platform/base/locale.h"
#include "platform/display/program.h"
#include "platform/system/shown_path.h"
#include "platform/window/desktop.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

SuiteApp::SuiteApp(StartRequest request)
    : Suite(std::u16string(SingleInstance::kMutexName), u"Mavelin33 Instance",
            std::u16string(SingleInstance::kWriterMutexName), u"Mavelin33 Instance Share Memory"),
      request_(std::move(request)),
      config_(std::make_shared<Config>()) {
    setAppName(config_->GetFullProductName());
    eatActivationClick = true;
}

SuiteApp::~SuiteApp() {
    // Covers a start that threw half-way as well as a launcher that has run.
    Shutdown();
}

bool SuiteApp::Start(Splash splash) {
    // Comes before anything is loaded, so that a request handed to another launcher costs no more
    // than this.
    if (!IsFirstInstance()) return false;
    // A running launcher would have been given this request above, so here there is none.
    if (request_.scheduleId) {
        // Schedules run only in a launcher that somebody has opened; this leaves them suspended.
        if (startScheduler() && SUCCEEDED(scheduler_->ResumeTasks())) scheduler_->SuspendTasks();
        return false;
    }
    // Unseen, it would still be the one to which every later start hands over.
    if (!hasDesktop() && !isOffscreenWanted()) fail(text::kNoDisplay);
    const StartGate starting;
    InitLanguage();
    // A local object, so its destructor takes the splash down when a later step throws.
    SplashDlg picture(programFolder());
    if (splash == Splash::shown) picture.Start();

    if (config_->GetMediaLibImpl() == Config::kOutsideMediaLibrary) {
        mediaLibrary_ =
            std::make_unique<MediaLibrary>(config_->GetBuildLangLCID(), recentProjects_);
    }
    LogMessage(u"Starting scheduler");
    if (!startScheduler()) LogMessage(u"Failed to start scheduler");
    LogMessage(u"Done starting schdeduler");
    // Must exist before the plug-ins load, because GetEngine gives null until then.
    engine_ = std::make_unique<DiscEngine>(*config_);
    loadTasks(picture.hwnd());

    frames_.create();
    LogMessage(u"Done loading main application, Now selecting a task");
    // Opening a project may ask questions.
    picture.Close();
    frames_.selectStartTask();
    frames_.show();
    if (const std::u16string warnings = takeStartWarnings(); !warnings.empty())
        runOnOwnStack([warnings] { tellLate(warnings); });
    LogMessage(u"Done selecting a task");
    return true;
}

// The tracker goes before the frames, since its callback brings the main window to the front.
// Resetting an empty pointer does nothing, which lets this follow a start that came only part of
// the way, and run again from the destructor. language_ is left alone, so texts can still be
// loaded.
void SuiteApp::Shutdown() {
    MessageLoop::endWaits();
    tracker_.reset();
    mediaLibrary_.reset();
    recentProjects_.CloseMediaLibrary();
    frames_.destroy();
    tasks_.reset();
    scheduler_ = nullptr;
    engine_.reset();
    appSkin_.reset();
}

bool SuiteApp::IsFirstInstance() {
    using enum SingleInstance::Outcome;
    LogMessage(u"Checking for previous instance");
    // The three failures below leave by exception, with a message for the user. Of the rest, just
    // the first instance goes on.
    const auto outcome = instance_.claimOrHandOver(request_);
    if (outcome == noAnswer) fail(text::kOtherLauncherSilent);
    if (outcome == pathTooLong) fail(text::kPathTooLongToHandOver);
    if (outcome == onOtherDisplay) fail(text::kOpenOnOtherDisplay);
    if (outcome == first) LogMessage(u"No previous instance starting application");
    return outcome == first;
}

void SuiteApp::InitLanguage() {
    setLanguageIndex(language_.emplace(config_->GetBuildLang()).language().index);
}

void SuiteApp::fail(int textId) {
    // A failure can come before Start has loaded the language, as in IsFirstInstance;
    // LoadResString would then have no library to read from.
    if (!language_) InitLanguage();
    throw StartFailure{
        FormatMessage(LoadResString(textId), {GetAppName(), shownName(request_.file)})};
}

bool SuiteApp::startScheduler() {
    // GetScheduler fills scheduler_ or leaves it null, so it has to be called before the pointer
    // is used.
    return GetScheduler() && SUCCEEDED(scheduler_->RegisterAppScheduler());
}

void SuiteApp::loadTasks(HWND splash) {
    // Stored before the plug-ins load, so that GetTaskMgr already answers while they do.
    tasks_ = std::make_shared<TaskMgr>();
    tasks_->LoadPlugins(splash, SplashDlg::kProgressMessage);
    LogMessage(u"Done loading plug-ins, Now loading main application");
    // Thrown and not returned, so that Start ends here and its splash closes on the way out.
    if (!InitInstance()) throw TovanUIErr{skin_error::kSkinNotLoaded};
    tasks_->CreateBuiltInTasks();
    // After both plug-ins and built-in tasks, so that the order takes in the categories of either.
    tasks_->SortCategories();
}

bool SuiteApp::LoadSkin() {
    try {
        const auto skin = std::make_shared<SuiteSkin>(programFolder());
        skin->Load(u"Mavelin", u"Skin.XML");
        // Set after Load has succeeded; a skin that fails half-way is dropped and appSkin_ stays
        // as it was.
        appSkin_ = skin;
        return true;
    } catch (const TovanUIErr&) {
        // It is told once, when the splash is out of the way.
        return false;
    }
}

// Works without Start, as the scheduler is made on demand. The result tells of the schedules
// alone; that of the type library is not looked at.
bool SuiteApp::UnregisterTypeLibrary() {
    UnRegisterTypeLib(kPluginApiLibrary);
    return startScheduler() && SUCCEEDED(scheduler_->RemoveAllTasks());
}

ComPtr<IEngineQv> SuiteApp::GetEngine() const {
    return engine_ ? engine_->get() : nullptr;
}

ComPtr<PluginHub> SuiteApp::makeHub(Plugin& plugin) const {
    return makeObject<HubApp>(plugin);
}

// Makes the scheduler at the first call. A failure is logged and gives null, and the next call
// tries again.
ComPtr<HubScheduler> SuiteApp::GetScheduler() {
    try {
        if (!scheduler_) scheduler_ = makeObject<HubScheduler>();
    } catch (...) {
        LogMessage(u"There is no scheduler: %s", errorText(std::current_exception()));
    }
    return scheduler_;
}

HMODULE SuiteApp::languageLibrary() const {
    return language_ ? language_->module() : HMODULE();
}

int SuiteApp::GetFontLanguageId() const {
    return language_ ? language_->language().fontLanguage : 0;
}

// A window chosen in the base class comes first, then the mini frame if that mode is on and its
// window exists, and otherwise the full frame. tasks_ is still null early in a start.
HWND SuiteApp::GetMainWindow() const {
    if (const HWND chosen = Suite::GetMainWindow()) return chosen;
    const bool mini = tasks_ && tasks_->isMiniMode() && frames_.miniWindow();
    return mini ? frames_.miniWindow() : frames_.fullWindow();
}

bool SuiteApp::IsMainWindowDisabled() const {
    const HWND window = GetMainWindow();
    return window && !IsWindowEnabled(window);
}

// The choice is kept in the request, so a later change of the settings doesn't alter it.
// SetStartTask writes the same field and so overrides it.
std::u16string SuiteApp::GetStartTask() {
    if (request_.taskName.empty()) {
        request_.taskName =
            config_->GetHomeTabStartDefaultStartPage() ? u"Home" : config_->GetLastCategory();
    }
    return request_.taskName;
}

void SuiteApp::ApplyInternetSettings() {
    if (engine_) engine_->applyInternetSettings(*config_);
}

void SuiteApp::TrackSpawnedApplication(const Process& process) {
    // Made at first use, on the thread whose messages will drive its timer.
    if (!tracker_) {
        tracker_ = std::make_unique<CSpawnedApplicationTracker>([this] {
            // Whoever has closed that program is back at this one.
            const HWND frame = GetMainWindow();
            if (IsIconic(frame)) PostMessage(frame, WM_SYSCOMMAND, SC_RESTORE);
            SetForegroundWindow(frame);
        });
    }
    tracker_->Add(process);
}

// A tag from /HomePage takes precedence over the one built in.
std::u16string SuiteApp::GetLinkTag() const {
    return request_.linkTag.empty() ? config_->GetBuildOEM() : request_.linkTag;
}

// The identifier in decimal: US English, 0x0409, gives "1033".
std::u16string SuiteApp::GetUserLangIdString() const {
    return format(u"%d", GetUserDefaultLangID());
}

}  // namespace tovan::launcher
