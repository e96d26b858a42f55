#include "launcher/frames/full/handed_over_files.h"

#include "launcher/core/suite.h"
#include "launcher/frames/full/project_files.h"
#include "platform/window/text_entry.h"

namespace tovan::launcher {

bool HandedOverFiles::open(std::u16string_view path) {
    waiting_ = path;
    return openWaiting();
}

bool HandedOverFiles::isBlocked() const {
    return projects_.isOpening() || GetSuite().IsMainWindowDisabled();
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
