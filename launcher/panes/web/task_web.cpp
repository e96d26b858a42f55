/*
 * Hosts a browser control in a pane and links it with the task, its UI and an optional plug-in.
 * Commands and activation come in through OnTaskNotify(), addresses through OnPropChange(), and
 * the browser's own events through events_. A loading label lies over the place of the page until
 * the first navigation completes. A failed navigation posts a message to the pane, which then
 * loads the offline page, with a counter that breaks a chain of failures. SetPluginTask() needs
 * the window created and a task attached, since it uses both.
 */
#include "launcher/panes/web/task_web.h"

#include "launcher/core/config/config.h"
#include "launcher/core/help.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/system_info.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "platform/controls/object_host.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskWeb> taskWebFactory(u"taskWeb");

/// The pane posts this to itself: a browser that is failing cannot be sent elsewhere.
constexpr int kNavigationFailed = 578;
/// The offline page may fail too, so this many tries of it are followed by none.
constexpr int kMostOfflinePages = 3;

}  // namespace

// The window

const MessageMap& TaskWeb::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskWeb::OnCreate),
            on<WM_DESTROY>(&TaskWeb::OnDestroy),
            on<WM_SIZE>(&TaskWeb::OnSize),
            on<WM_SETFOCUS>(&TaskWeb::OnSetFocus),
            on<WM_TIMER>(&TaskWeb::OnTimer),
            on<WM_CTLCOLORSTATIC>(&TaskWeb::OnCtlColorStatic),
            onPress(kNavigationFailed, &TaskWeb::OnNavigateError),
        },
        TaskPane::messages());
    return map;
}

LRESULT TaskWeb::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    if (bkgndColor_) ground_ = Brush(*bkgndColor_);
    // AtlAxWin71 creates the control that its window text names, here by class id. The style lacks
    // WS_VISIBLE, so the label is seen until OnNavigateComplete() shows the host.
    host_ = CreateWindowEx({.className = u"AtlAxWin71",
                            .text = StringFromGUID2(CLSID_WebBrowser),
                            .style = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | WS_TABSTOP,
                            .parent = hwnd()});
    browser_ = AtlAxGetControl(host_).query<IWebBrowser2>();
    // A host without a browser is reported as E_NOINTERFACE.
    CheckError(browser_ ? events_.advise(browser_.get()) : E_NOINTERFACE);
    browser_->put_Silent(GetSuite().GetConfig()->GetWebDebug());
    const auto font = GetSkin()->findFont(u"progress.efont");
    label_.begin(hwnd(), font ? font->GetHFont() : Font());
    return result;
}

TaskWeb::~TaskWeb() {
    // While it can still answer WM_DESTROY.
    DestroyWindow(hwnd());
}

void TaskWeb::OnDestroy() {
    NotifyPluginTask(TNT_UnloadTask);
    events_.unadvise();
}

LRESULT TaskWeb::OnSize() {
    RECT page = clientArea();
    // Only the top edge moves: with an offset of 40, a client area from 0 to 600 gives a page from
    // 40 to 600. The label gets the same place as the host.
    page.top += topOffset_;
    MoveWindow(host_, page);
    MoveWindow(label_, page);
    return TaskPane::OnSize();
}

void TaskWeb::OnSetFocus() {
    // A hidden window is no place for the focus, so while the page loads the pane keeps it.
    // OnNavigateComplete() sets the focus to the pane again and so gets it passed on from here.
    if (IsWindowVisible(host_)) SetFocus(host_);
}

Answer TaskWeb::OnCtlColorStatic(DC& dc) {
    if (!bkgndColor_) return passOn();
    if (const auto ink = GetSkin()->findColor(u"text.eclr")) dc.SetTextColor(withoutAlpha(*ink));
    dc.SetBkColor(*bkgndColor_);
    // Windows paints with this brush after the handler has returned, so it has to be a member and
    // not a local. OnCreate() makes it under the same condition, a set bkgndColor_.
    return ground_.handle().lparam();
}

// The task

void TaskWeb::SetPluginTask(IUnknown* windowObject) {
    // The object may offer any of the three interfaces or none. It gets the browser and the task's
    // id before TNT_LoadTask, so it can use both while it loads.
    const ComPtr<IUnknown> object(windowObject);
    pluginTask_ = object.query<IPluginTask>();
    commandTarget_ = object.query<IPluginCmdTarget>();
    if (const auto web = object.query<IPluginWebWindow>()) web->SetTaskWebBrowser(browser_.get());
    if (!pluginTask_) return;
    pluginTask_->SetTaskID(Get()->guid);
    NotifyPluginTask(TNT_LoadTask);
    LogMessage(u"Task window %s was created.", Get()->windowName);
}

void TaskWeb::NotifyPluginTask(TaskNotifyType type) {
    LONG answer = 0;
    if (pluginTask_) pluginTask_->NotifyTask(type, {}, &answer);
}

void TaskWeb::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    if (id == prop::kActive) setActive(task, properties.GetBool(prop::kActive));
    if (id == prop::kCommand) execute(properties);
}

void TaskWeb::setActive(const GUID& task, bool active) {
    if (active) {
        OnActivate();
        // Only now: the page that has just come would have the view make room for buttons that the
        // welcome pane takes away again.
        if (HubTaskUI* ui = tasks().GetTaskUI(task)) ui->SetBool(ui_prop::kShowNavigation, true);
    }
    NotifyPluginTask(active ? TNT_Activate : TNT_Deactivate);
    // Set last: a navigation that completes inside OnActivate() still finds the pane inactive and
    // does not take the focus.
    active_ = active;
}

void TaskWeb::OnActivate() {
    // The flag is cleared before GoHome() runs, so a second activation finds it false and keeps
    // the page.
    if (std::exchange(homeOnActivation_, false)) GoHome();
}

void TaskWeb::execute(PropBag& properties) {
    const auto command = static_cast<CmdType>(properties.GetLong(prop::kCommand));
    if (command == CT_Help) Help();
    if (command == CT_Back) GoBack();
    if (command == CT_Forward) GoForward();
    if (command == CT_Home) GoHome();
    // The plug-in gets every command, including the four handled above. Its answer starts from the
    // value already in the bag; without a command target that value stays as it was.
    if (!commandTarget_) return;
    LONG answer = properties.GetLong(prop::kCommandAnswer);
    commandTarget_->ExecCmd(command, {}, &answer);
    properties.SetLong(prop::kCommandAnswer, answer);
}

void TaskWeb::OnPropChange(NotifierType kind, const GUID&, PropBag& bag, PropertyId id) {
    if (kind == NotifierType::taskUI && id == TPST_NavigateToURL) {
        Navigate(bag.GetString(TPST_NavigateToURL));
    }
}

void TaskWeb::Help() {
    ShowHelpTopic(kMainHelpFile);
}

// Navigation

void TaskWeb::Navigate(std::u16string_view address) {
    // After a retry request the left side is false, so the browser goes online and the connection
    // is not even asked for. The exchange uses the request up: the next navigation goes by the
    // connection again.
    browser_->put_Offline(!std::exchange(retryRequested_, false) && !IsInternetConnected());
    browser_->Navigate(address);
}

void TaskWeb::NavigateOfflinePage() {
    Navigate(GetSuite().GetConfig()->GetOfflineErrorPagePath());
}

void TaskWeb::RequestHome() {
    if (const auto& view = tasks().shell().taskView) {
        // Posted, not sent: OnBeforeNavigate() calls this while the browser is still busy with the
        // navigation being cancelled.
        PostMessage(view->areaWindow(), WM_COMMAND, command::kHome);
    }
}

void TaskWeb::OnCommandStateChange(LONG command, VARIANT_BOOL enable) {
    HubTaskUI* const ui = Get() ? tasks().GetTaskUI(Get()->guid) : nullptr;
    if (ui && command == CSC_NAVIGATEBACK) ui->change(ui_prop::kCanGoBack, bool(enable));
    if (ui && command == CSC_NAVIGATEFORWARD) ui->change(ui_prop::kCanGoForward, bool(enable));
}

void TaskWeb::OnBeforeNavigate(std::u16string_view address, VARIANT_BOOL* cancel) {
    // The retry address is a signal and not a page. Its navigation is cancelled, and the flag is
    // set before home is requested so that the navigation home finds it.
    if (address != retryOnlineAddress()) return;
    *cancel = true;
    retryRequested_ = true;
    RequestHome();
}

void TaskWeb::OnNavigateComplete() {
    label_.end();
    ShowWindow(host_, Show::show);
    if (active_) SetFocus(hwnd());
}

void TaskWeb::HandleNavigateError(std::u16string_view, LONG status, VARIANT_BOOL* cancel) {
    // For a missing page the browser may go on to its own error page; other failures are
    // cancelled.
    if (status != HTTP_STATUS_NOT_FOUND) *cancel = true;
    // The first three failures find 0, 1 and 2 here and ask for the offline page. The fourth finds
    // 3, sets the count back and shows what the browser has, so the fifth counts as a first again.
    // A page that loads in between does not reset the count.
    if (errors_++ < kMostOfflinePages) {
        // The high word of this number is 0, so onPress() takes it for a click and lets it
        // through.
        PostMessage(hwnd(), WM_COMMAND, kNavigationFailed);
    } else {
        errors_ = 0;
        OnNavigateComplete();
    }
}

void TaskWeb::OnNavigateError() {
    if (!GetSuite().GetConfig()->GetDisableOfflinePage()) NavigateOfflinePage();
}

}  // namespace tovan::launcher
