#include "launcher/core/tasks/window_title.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

constexpr int kTitleOfUnsaved = 41103;

}  // namespace

std::u16string windowTitle(const HubTaskUI* taskUI) {
    std::u16string title = GetSuite().GetConfig()->GetFullProductName();
    if (taskUI && taskUI->GetBool(TPBT_EnableSaveMenu)) {
        const std::u16string& path = taskUI->project().file();
        title += u" - ";
        title += path.empty() ? LoadResString(text::kUntitled) : shownName(path);
        if (taskUI->hasUnsavedProject()) {
            title = FormatMessage(LoadResString(kTitleOfUnsaved), {title});
        }
    }
    VARIANT_BOOL fake;
    if (const auto engine = GetSuite().GetEngine()) engine->get_FakeTaskOperation(&fake);
    return fake ? title + u" [Fake Operation Enabled]" : title;
}

}  // namespace tovan::launcher
