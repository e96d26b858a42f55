#include "launcher/core/task_window/xml_plugin_task_window.h"

#include "launcher/core/config/config.h"
#include "launcher/core/plugins/call_plugin.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/plugins/plugin_skin.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/log.h"
#include "launcher/skin/skin_bitmap.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

/// The welcome page links to the tasks that are used most.
void countUse(const FullTaskElement& task, const Plugin& owner) {
    const auto& all = owner.tasks();
    const auto other = std::ranges::find(all, task.quickLinkTask, &FullTaskElement::definitionName);
    const GUID& counted = other == all.end() ? task.guid : (*other)->guid;
    GetSuite().GetConfig()->IncrementTaskUseCount(StringFromGUID2(counted));
}

}  // namespace

XMLPluginTaskWindow* FindPluginTaskWindow(XMLWindow* window) {
    for (; window; window = window->parent()) {
        if (auto* const found = dynamic_cast<XMLPluginTaskWindow*>(window)) return found;
    }
    return nullptr;
}

XMLPluginTaskWindow::XMLPluginTaskWindow(const ComPtr<IUnknown>& object, PluginSkin& skin,
                                         FullTaskElement& task, TaskMgr& tasks)
    : XMLPluginWindow(object, &skin, task.windowName),
      tasks_(tasks),
      task_(task),
      skin_(skin),
      wrapped_(object.query<IPluginCreatedWindow>()),
      plugin_(object),
      project_(plugin_, tasks, task.guid),
      panes_(*this, tasks, task) {
    if (!wrapped_) AddPluginWindow(pluginWindow());
}

XMLPluginTaskWindow::~XMLPluginTaskWindow() {
    // The plug-in's own window is not ours to end. Ours ends while the plug-in can still be told.
    if (wrapped_) window_ = {};
    if (hwnd()) DestroyWindow(hwnd());
}

const MessageMap& XMLPluginTaskWindow::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&XMLPluginTaskWindow::OnCreate),
            on<WM_DESTROY>(&XMLPluginTaskWindow::OnDestroy),
            on<WM_SETCURSOR>(&XMLPluginTaskWindow::OnSetCursor),
            on<WM_LBUTTONDOWN>(&XMLPluginTaskWindow::OnLButtonDown),
            pluginFirst(),
            reflectNotifications(),
        },
        XMLWindowImpl::messages());
    return map;
}

// Creation and end

bool XMLPluginTaskWindow::Create(XMLWindow& parent) {
    parent_ = &parent;
    if (!wrapped_) return bool(create({.exStyle = WS_EX_CONTROLPARENT, .parent = parent}));
    HWND own;
    if (FAILED(callPlugin(wrapped_, &IPluginCreatedWindow::GetHWND, &own)) || !IsWindow(own)) {
        return false;
    }
    window_ = own;
    SetParent(own, parent);
    return true;
}

LRESULT XMLPluginTaskWindow::OnCreate() {
    if (const Answer taken = offerToPlugin(currentMessage())) return *taken;
    if (FAILED(resultOf([&] { return build() ? S_OK : E_FAIL; }))) {
        LogMessage(u"Task window %s failed to create", windowName());
        return -1;
    }
    announce();
    countUse(task_, *tasks_.plugins().FindByTask(task_.guid));
    LogMessage(u"Task window %s was created.", windowName());
    return 0;
}

bool XMLPluginTaskWindow::build() {
    const XMLNode node =
        skin_.windowElement(task_.includeTask.empty() ? windowName() : task_.includeTask);
    if (!node) return false;
    SetXMLNode(node);
    if (task_.categoryBackground) {
        const auto image = task_.category->CreateBackgroundImage(*this, windowName());
        if (image) setImage(image->zorder(), image);
    }
    if (XMLWindowImpl::OnCreate() < 0) return false;
    fullLayout_.adopt(children());
    if (movesToMiniView()) createMiniChildren();
    RegisterToolTips();
    ModifyStyle(hwnd(), 0, WS_TABSTOP);
    return true;
}

void XMLPluginTaskWindow::createMiniChildren() {
    const XMLNode full = GetXMLNode();
    const XMLNode mini = skin_.windowElement(task_.miniTask->windowName);
    const std::size_t fullChildren = children().size();
    SetXMLNode(mini);
    CreateChildWindows();
    SetXMLNode(full);
    miniLayout_.adopt(std::span(children()).subspan(fullChildren));
    miniLayout_.putAway();
}

void XMLPluginTaskWindow::RegisterToolTips() {
    for (const auto& [id, text] : skin_.toolTips()) {
        if (XMLWindow* const control = FindChildWindow(id, true)) control->SetToolTipText(text);
    }
}

void XMLPluginTaskWindow::AddPluginWindow(const ComPtr<IPluginXMLWindow>& window) {
    callPlugin(window, &IPluginXMLWindow::SetTaskNodeName, windowName());
    awaitingPostCreate_.push_back(window);
}

void XMLPluginTaskWindow::announce() {
    plugin_.load(task_.guid);
    for (const auto& window : std::exchange(awaitingPostCreate_, {})) {
        callPlugin(window, &IPluginXMLWindow::NotifyPostCreate);
    }
}

Answer XMLPluginTaskWindow::OnDestroy() {
    plugin_.NotifyTask(TNT_UnloadTask);
    return passOn();
}

// Look

void XMLPluginTaskWindow::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLPluginWindow::ReadAttributes(attributes);
    if (const auto color = skin_.findColor(u"plugin.back.eclr")) bkgndColor_ = withoutAlpha(*color);
}

void XMLPluginTaskWindow::PaintBackground(DC& dc) {
    if (!isInMiniView()) return XMLPluginWindow::PaintBackground(dc);
    parent()->DrawBackgroundForChild(hwnd(), dc, GetClientRect(hwnd()));
}

void XMLPluginTaskWindow::SetTaskCursor(LONG cursorType) {
    const bool busy = cursorType == CT_Busy;
    cursor_ = Cursor(busy ? SystemCursor::wait : SystemCursor::arrow);
    SetCursor(cursor_);
    if (const auto& view = tasks_.shell().taskView) view->SetWaitCursor(!busy);
}

Answer XMLPluginTaskWindow::OnSetCursor() {
    if (!cursor_) return passOn();
    SetCursor(cursor_);
    return true;
}

// Mini mode

bool XMLPluginTaskWindow::movesToMiniView() const {
    return task_.miniTask && !task_.miniTask->isDiscTask;
}

bool XMLPluginTaskWindow::isInMiniView() const {
    const auto& view = tasks_.shell().miniView;
    return view && parent() == &view->areaWindow();
}

void XMLPluginTaskWindow::Activate() {
    if (!task_.miniTask) return;
    const Shell& shell = tasks_.shell();
    if (movesToMiniView() && shell.taskView && shell.miniView && !isInMiniView()) {
        fullLayout_.putAway();
        const auto self = shell.taskView->RemovePane(this);
        SetParent(hwnd(), shell.miniView->areaWindow());
        shell.miniView->AddPane(self);
        miniLayout_.bringBack();
    }
    plugin_.NotifyTask(TNT_MiniModeActivate);
}

void XMLPluginTaskWindow::Deactivate() {
    if (!task_.miniTask) return;
    const Shell& shell = tasks_.shell();
    if (isInMiniView() && shell.taskView) {
        miniLayout_.putAway();
        const auto self = shell.miniView->RemovePane(this);
        SetParent(hwnd(), shell.taskView->areaWindow());
        shell.taskView->AddPane(self, task_.noBackground);
        fullLayout_.bringBack();
    }
    plugin_.NotifyTask(TNT_MiniModeDeactivate);
}

Answer XMLPluginTaskWindow::OnLButtonDown() {
    // The mini frame has no title bar, and is dragged by whatever is no control.
    if (isInMiniView()) {
        PostMessage(GetTopLevelWindow(hwnd()), WM_NCLBUTTONDOWN, HTCAPTION,
                    toParam(GetCursorPos()));
    }
    return passOn();
}

// From the shell to the plug-in

void XMLPluginTaskWindow::OnTaskNotify(const GUID&, PropBag& properties, PropertyId id) {
    const bool activated = properties.GetBool(prop::kActive);
    plugin_.forward(properties, id);
    // The plug-in may have gone on to another task.
    const bool active = activated && tasks_.IsCurrentTask(task_.guid);
    if (id == prop::kActive && active) {
        panes_.activate();
        SetTaskCursor(tasks_.GetTaskUI(task_.guid)->GetLong(TPLT_Cursor, CT_Normal));
    } else if (id == prop::kActive) {
        panes_.deactivate();
    } else if (plugin_.takesCommands()) {
        OnCommandNotify(properties, id);
    }
}

void XMLPluginTaskWindow::OnCommandNotify(PropBag& properties, PropertyId id) {
    using namespace prop;
    if (id == kCommand) {
        const VARIANT data = properties.GetVariant(kCommandData).value_or(VARIANT());
        const LONG preset = properties.GetLong(kCommandAnswer);
        properties.SetLong(kCommandAnswer, execute(properties.GetLong(kCommand), data, preset));
    } else if (id == kLoadProject) {
        properties.SetLong(kCommandAnswer, project_.open(properties.GetString(kLoadProject),
                                                         properties.GetString(kProjectData)));
    } else if (id == kSaveProject) {
        properties.SetVariant(kSaveResult, project_.save(properties.GetString(kSaveProject)));
    }
}

LONG XMLPluginTaskWindow::execute(LONG command, const VARIANT& data, LONG preset) {
    if (command == kCancelRequest) {
        const std::optional<bool> abort = panes_.requestCancel();
        return abort ? LONG(*abort) : preset;
    }
    if (command < 0) return preset;
    panes_.navigate(command);
    return plugin_.ExecCmd(command, data, preset);
}

// From the plug-in to the shell

void XMLPluginTaskWindow::OnPropChange(NotifierType kind, const GUID&, PropBag& bag,
                                       PropertyId id) {
    if (kind == NotifierType::taskUI) OnTaskUIChange(bag, id);
    panes_.follow(kind, bag, id);
}

void XMLPluginTaskWindow::OnTaskUIChange(const PropBag& bag, PropertyId id) {
    if (id == TPLT_Cursor) SetTaskCursor(bag.GetLong(TPLT_Cursor, CT_Normal));
    if (id == TPBT_LockTaskUI) EnableWindow(hwnd(), tasks_.GetTaskUI(task_.guid)->takesInput());
}

}  // namespace tovan::launcher
