#pragma once

#include <functional>
#include <vector>

#include "launcher/core/plugins/plugin_skin.h"

/// From the elements of a plug-in's skin to its tasks. What fails is logged and left out.
namespace tovan::launcher {

/// Gives a task its id and whatever else its skin doesn't say; false leaves it out.
using CompleteTask = std::function<bool(FullTaskElement& task)>;

/// One task for every element with a "task" or a "cmdTask", each a copy of that definition.
std::vector<ref_ptr<FullTaskElement>> LoadTasks(PluginSkin& skin, const CompleteTask& complete);
/// One for every element with a "miniTask" that stands for one of these tasks.
std::vector<ref_ptr<MiniTaskElement>> LoadMiniTasks(
    PluginSkin& skin, const std::vector<ref_ptr<FullTaskElement>>& tasks);

/// Completes a task of a launcher plug-in with the program that the registry names for it.
bool CreateLauncherTask(std::u16string_view launcher, FullTaskElement& task);

}  // namespace tovan::launcher
