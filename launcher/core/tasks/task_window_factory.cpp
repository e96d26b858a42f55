/*
 * Builds a task's window by the kind of task. create() sends one without a full element to the
 * mini view; createFullWindow() divides the others into panes of the main skin, the web pane and a
 * host around the plug-in's object. Without the matching view, nothing is made.
 */
#include "launcher/core/tasks/task_window_factory.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/task_window/xml_plugin_task_window.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/log.h"
#include "launcher/suite_skin/suite_skin.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {

TaskWindowFactory::TaskWindowFactory(TaskMgr& tasks, PluginTaskInfo& task)
    : tasks_(tasks), shell_(tasks.shell()), task_(task) {}

void TaskWindowFactory::create() {
    if (!task_.GetFullTask()) return createMiniPane();
    if (!shell_.taskView) return;
    // A null result and the fallback given to guarded() end alike: a line in the log, and no pane
    // in the view.
    if (auto window = guarded([&] { return createFullWindow(); }, ref_ptr<XMLWindow>())) {
        shell_.taskView->AddPane(std::move(window), task_.noBackground());
    } else {
        LogMessage(u"The window of the task %s could not be made.", task_.element.windowName);
    }
}

void TaskWindowFactory::createMiniPane() {
    MiniTaskArea* const view = shell_.miniView.get();
    if (!view) return;
    if (auto pane = createFromMainSkin(*view, task_.element.windowName)) view->AddPane(pane);
}

ref_ptr<XMLWindow> TaskWindowFactory::createFullWindow() {
    if (!tasks_.plugins().FindByTask(task_.id())) {
        return createFromMainSkin(*shell_.taskView.get(), task_.element.windowName);
    }
    const ComPtr<IUnknown> object = tasks_.plugins().SetupTaskWindow(task_.id());
    // The web interface is asked for first, so an object that offers others as well still becomes
    // a web pane. One with none of the three gets null, which create() logs.
    if (object.query<IPluginWebWindow>()) return createWebPane(object.get());
    const bool hasWindow = object.query<IPluginXMLWindow>() || object.query<IPluginCreatedWindow>();
    return hasWindow ? createHost(object) : nullptr;
}

ref_ptr<XMLWindow> TaskWindowFactory::createFromMainSkin(TaskArea& area, std::u16string_view name) {
    auto pane = mainSkin()->CreateWindowByPath(area.areaWindow(), name, 0);
    // The cast gives null for a missing pane and for one that serves no task, so neither is
    // attached.
    if (auto* const bound = dynamic_cast<TaskObject*>(pane.get())) bound->Attach(&task_.element);
    task_.window = pane;
    return pane;
}

ref_ptr<XMLWindow> TaskWindowFactory::createWebPane(IUnknown* object) {
    auto pane = createFromMainSkin(*shell_.taskView.get(), u"taskWeb");
    auto* const web = dynamic_cast<WebPane*>(pane.get());
    if (!web) return nullptr;
    // Set before the pane gets its object, so whatever that sets off already finds the task marked
    // as a web task.
    tasks_.GetTaskUI(task_.id())->SetBool(ui_prop::kWebTask, true);
    web->SetPluginTask(object);
    return pane;
}

ref_ptr<XMLWindow> TaskWindowFactory::createHost(const ComPtr<IUnknown>& object) {
    const auto host = std::make_shared<XMLPluginTaskWindow>(
        object, *tasks_.plugins().GetSkinByTask(task_.id()), *task_.GetFullTask(), tasks_);
    // The plug-in looks for its window while that is being made.
    task_.window = host;
    return host->Create(shell_.taskView->areaWindow()) ? host : nullptr;
}

}  // namespace tovan::launcher
