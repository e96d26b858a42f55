#include "launcher/core/tasks/command_tasks.h"

#include "launcher/core/config/config.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/shell/execute.h"
#include "platform/window/window.h"

namespace tovan::launcher {
namespace {

std::u16string_view orNull(std::u16string_view text) {
    return text.empty() ? u"NULL" : text;
}

bool startProcess(const TaskLaunch& launch) {
    LogMessage(u"Launching via CreateProcess, app name = %s, command line = %s, working dir = %s",
               launch.target, orNull(launch.parameters), orNull(launch.workingDirectory));
    // Without parameters the target is a command line, and may bring its own.
    Process process =
        launch.parameters.empty()
            ? CreateProcess({}, launch.target, launch.workingDirectory)
            : CreateProcess(launch.target, launch.parameters, launch.workingDirectory);
    if (process) {
        LogMessage(u"Launched succeeded");
    } else if (!shellSucceeded(
                   ShellExecute(u"runas", launch.target, launch.parameters, {}, &process))) {
        tellNoProgram();
        return false;
    }
    if (process && launch.restoreAtClose) GetSuite().TrackSpawnedApplication(process);
    return true;
}

bool openWithShell(const TaskLaunch& launch) {
    LogMessage(u"Launching via ShellExecute, file = %s, parameters = %s", launch.target,
               launch.parameters);
    return openOrTell(GetSuite().fullFrameWindow(), {}, launch.target, launch.parameters,
                      tellNoProgram);
}

}  // namespace

void launchProgram(const TaskLaunch& launch) {
    const bool started = launch.createProcess ? startProcess(launch) : openWithShell(launch);
    if (started && launch.minimizeAtLaunch) {
        ShowWindow(GetSuite().fullFrameWindow(), Show::minimize);
    }
}

void runCommandTask(TaskMgr& tasks, const FullTaskElement& task) {
    if (task.skin && task.category) {
        GetSuite().GetConfig()->IncrementTaskUseCount(task.category->GetName() + task.windowName);
    }
    if (!task.launch.target.empty()) return launchProgram(task.launch);
    if (const Plugin* plugin = tasks.plugins().FindByTask(task.guid)) {
        tasks.SetString(prop::kCommandTask, task.windowName);
        tasks.NotifyPlugin(plugin->GetRegistryName(), PluginRequest::executeCommandTask);
    }
}

}  // namespace tovan::launcher
