#include "launcher/frames/full/handed_over_files.h"

#include <algorithm>

#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/project_files.h"
#include "platform/window/text_entry.h"

namespace tovan::launcher {

bool HandedOverFiles::open(std::u16string_view path) {
    waiting_ = path;
    return openWaiting();
}

bool HandedOverFiles::isBlocked() const {
    const bool isLoading = std::ranges::any_of(tasks_.catalog().records(), [](const auto& each) {
        return each.second->taskUI && each.second->taskUI->GetBool(TPBT_LockTaskUI);
    });
    return isLoading || projects_.isOpening() || GetSuite().IsMainWindowDisabled();
}

bool HandedOverFiles::openWaiting() {
    constexpr DWORD kPollMilliseconds = 200;
    if (isBlocked()) {
        later_.later(kPollMilliseconds, [this] { openWaiting(); });
        return false;
    }
    const std::u16string path = std::exchange(waiting_, {});
    TextEntry::endAll(TextEntry::Until::command);
    return projects_.openArgument(path);
}

}  // namespace tovan::launcher
