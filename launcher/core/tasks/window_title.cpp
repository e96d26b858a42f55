/*
 * Composes the names by which sentences and the main window's title call a project. windowTitle()
 * starts from the product name, adds nameOfProject() if the task has its save menu enabled, and
 * wraps both in another text while there is unsaved work.
 */
#include "launcher/core/tasks/window_title.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_element.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

constexpr int kTitleOfUnsaved = 41103;

}  // namespace

// If both files are shown as "Holiday", the first is returned with its path; beside any other name
// the short one is enough.
std::u16string nameBeside(std::u16string_view file, std::u16string_view other) {
    const std::u16string name = shownName(file);
    return name == shownName(other) ? shownPath(file) : name;
}

std::u16string nameOfProject(const HubTaskUI& task, std::u16string_view other) {
    const std::u16string& file = task.project().file();
    if (!file.empty()) return nameBeside(file, other);
    // The task may have no element yet, or one that is not a full task's; the cast then gives null
    // and the name stays empty.
    const auto* const element = dynamic_cast<const FullTaskElement*>(task.Get());
    return FormatMessage(LoadResString(text::kUnnamedProject),
                         {element ? element->displayName : u""});
}

std::u16string windowTitle(const HubTaskUI* taskUI) {
    std::u16string title = GetSuite().GetConfig()->GetFullProductName();
    if (taskUI && taskUI->GetBool(TPBT_EnableSaveMenu)) {
        title += u" - " + nameOfProject(*taskUI);
        if (taskUI->hasUnsavedProject()) {
            title = FormatMessage(LoadResString(kTitleOfUnsaved), {title});
        }
    }
    VARIANT_BOOL fake;
    if (const auto engine = GetSuite().GetEngine()) engine->get_FakeTaskOperation(&fake);
    return fake ? title + u" [Fake Operation Enabled]" : title;
}

}  // namespace tovan::launcher
