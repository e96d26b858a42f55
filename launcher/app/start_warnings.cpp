/*
 * Gathers what did not load into one text, with a blank line between two warnings. It compares the
 * configured plug-ins with those the task manager has, so it must run after they are loaded;
 * earlier, they would seem to be missing. What has been told is recorded, which makes a second
 * call come back empty.
 */
#include "launcher/app/start_warnings.h"

#include "launcher/app/start_texts.h"
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/scheduler/work_items.h"

namespace tovan::launcher {
namespace {

/// Those that the user has heard of. A plug-in may decline for good, and must not nag.
constexpr TextSetting kMissingPlugins{setting::kUser, u"MissingPlugins"};

/// Skin-only launchers don't count: they stand for programs that need not be there.
std::u16string missingPlugins() {
    const auto config = GetSuite().GetConfig();
    const auto tasks = GetSuite().GetTaskMgr();
    std::u16string names;
    for (int index = 0; index < config->GetPluginCount(); ++index) {
        const std::u16string name = config->GetPluginName(index);
        if (!tasks->plugins().FindByRegistryName(name) && !config->IsLauncher(name)) {
            names += (names.empty() ? u"" : u", ") + name;
        }
    }
    return names;
}

}  // namespace

std::u16string takeStartWarnings() {
    std::u16string warnings;
    const auto warn = [&](int id, std::u16string_view about = {}) {
        if (!warnings.empty()) warnings += u"\n\n";
        warnings += FormatMessage(LoadResString(id), {GetSuite().GetAppName(), about});
    };
    // The whole list is compared, so any change counts: after "A, B", a start that misses just A
    // warns again. An empty list is stored silently, and a later loss is then news.
    if (const std::u16string missing = missingPlugins(); missing != readSetting(kMissingPlugins)) {
        writeSetting(kMissingPlugins, missing);
        if (!missing.empty()) warn(text::kPluginsMissing, missing);
    }
    const auto lost = WorkItems().setAsideDamaged();
    for (const std::u16string& name : lost) LogMessage(u"The schedule %s cannot be read.", name);
    if (!lost.empty()) warn(text::kSchedulesUnreadable);
    return warnings;
}

}  // namespace tovan::launcher
