#include "launcher/core/plugins/skin_tasks.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/foundation/log.h"
#include "platform/shell/execute.h"

namespace tovan::launcher {
namespace {

/// A copy of the definition that the attribute names, for the element's window.
ref_ptr<FullTaskElement> taskNamedBy(PluginSkin& skin, const XMLNode& node,
                                     std::u16string_view attribute) {
    const std::u16string name = node.attribute(attribute).value_or(u"");
    if (name.empty()) return nullptr;
    ref_ptr<FullTaskElement> definition;
    resultOf([&] { definition = skin.GetTask(name); });
    if (!definition || !definition->loaded) {
        LogMessage(u"Error in skin file for %s task!", name);
        return nullptr;
    }
    auto task = std::make_shared<FullTaskElement>(*definition);
    task->definitionName = name;
    task->windowName = node.name();
    task->includeTask = node.attribute(u"includeTask").value_or(u"");
    task->categoryBackground = !task->dontDrawBackground && !node.selectSingleNode(u"image");
    return task;
}

ref_ptr<FullTaskElement> CreateTask(PluginSkin& skin, const XMLNode& node) {
    if (auto task = taskNamedBy(skin, node, u"task")) return task;
    auto command = taskNamedBy(skin, node, u"cmdTask");
    if (command) command->isCommandTask = true;
    return command;
}

/// The mini form of one of the tasks.
ref_ptr<MiniTaskElement> CreateMiniTask(PluginSkin& skin, const XMLNode& node,
                                        const std::vector<ref_ptr<FullTaskElement>>& tasks) {
    const auto definition = skin.GetMiniTask(node.attribute(u"miniTask").value_or(u""));
    if (!definition || !definition->loaded) return nullptr;
    const auto full = std::ranges::find(tasks, definition->fullTask, &TaskElement::windowName);
    if (full == tasks.end()) return nullptr;
    auto task = std::make_shared<MiniTaskElement>(*definition);
    task->guid = (*full)->guid;
    task->windowName = node.name();
    return task;
}

TaskLaunch readLaunch(const Config& config, std::u16string_view launcher,
                      std::u16string_view task) {
    TaskLaunch launch{.target = config.GetLauncherShellExecute(launcher, task),
                      .parameters = config.GetLauncherCommandLine(launcher, task),
                      .minimizeAtLaunch = config.GetLauncherMinimizeAtLaunch(launcher, task),
                      .tovanLauncher = config.IsTovanLauncher(launcher)};
    if (!launch.target.empty()) return launch;

    launch.target = config.GetLauncherProcess(launcher, task);
    launch.createProcess = !launch.target.empty();
    if (launch.createProcess) {
        launch.restoreAtClose = config.GetLauncherRestoreAtClose(launcher, task);
        launch.workingDirectory = config.GetLauncherWorkingFolder(launcher, task);
    } else if (auto type = config.GetLauncherLaunchByExtension(launcher, task); !type.empty()) {
        launch.target = GetAssociatedProgram(type);
    }
    return launch;
}

}  // namespace

std::vector<ref_ptr<FullTaskElement>> LoadTasks(PluginSkin& skin, const CompleteTask& complete) {
    std::vector<ref_ptr<FullTaskElement>> tasks;
    for (const XMLNode& node : skin.topElements()) {
        auto task = CreateTask(skin, node);
        if (task && complete(*task)) tasks.push_back(std::move(task));
    }
    if (tasks.empty()) LogMessage(u"All tasks failed to load.");
    return tasks;
}

std::vector<ref_ptr<MiniTaskElement>> LoadMiniTasks(
    PluginSkin& skin, const std::vector<ref_ptr<FullTaskElement>>& tasks) {
    std::vector<ref_ptr<MiniTaskElement>> miniTasks;
    for (const XMLNode& node : skin.topElements()) {
        if (auto task = CreateMiniTask(skin, node, tasks)) miniTasks.push_back(std::move(task));
    }
    return miniTasks;
}

bool CreateLauncherTask(std::u16string_view launcher, FullTaskElement& task) {
    const auto config = GetSuite().GetConfig();
    if (config->GetLauncherHideTask(launcher, task.windowName)) return false;
    task.guid = CoCreateGuid();
    const TaskLaunch& launch = task.launch = readLaunch(*config, launcher, task.windowName);
    if (launch.target.empty()) {
        LogMessage(u"Could not resolve command line target. Unloading task %s.\n", task.windowName);
        return false;
    }
    LogMessage(u"Command line = %s, parameters = %s, working directory = %s, with %s",
               launch.target, launch.parameters, launch.workingDirectory,
               launch.createProcess ? u"CreateProcess" : u"ShellExecute");
    return true;
}

}  // namespace tovan::launcher
