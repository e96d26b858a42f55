/*
 * Opens a path that was handed to the program once no dialog and no other opening file is in the
 * way. open() puts it into waiting_, and openWaiting() tries again every 200 ms until it can pass
 * it on.
 */
#include "launcher/frames/full/handed_over_files.h"

#include "launcher/core/suite.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/full/project_files.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/dialogs/modal_run.h"
#include "platform/system/shown_path.h"
#include "platform/window/text_entry.h"

namespace tovan::launcher {
namespace {

/// %1: the file.
constexpr int kAskOpenNow = 41130;

}  // namespace

bool HandedOverFiles::mayCome() {
    if (waiting_.empty() && !isBlocked()) return true;
    // Only a dialog leaves this mark; a file that is just being opened does not lead to a question
    // later.
    if (ModalRun::openDialog()) isKeptBack_ = true;
    return false;
}

bool HandedOverFiles::isStillWanted(std::u16string_view path) {
    const bool wasKeptBack = std::exchange(isKeptBack_, false);
    if (!wasKeptBack || path.empty()) return true;
    return ShowAppMessageBox(FormatMessage(LoadResString(kAskOpenNow), {shownName(path)}),
                             MB_OKCANCEL | MB_ICONQUESTION, {},
                             {LoadResString(text::kButtonOpen)}) == IDOK;
}

bool HandedOverFiles::open(std::u16string_view path) {
    // There is room for one path, and a second would replace it. mayCome() therefore refuses while
    // one waits.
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
    // Emptied before the opening starts, so that the path is passed on only once.
    const std::u16string path = std::exchange(waiting_, {});
    TextEntry::endAll(TextEntry::Until::command);
    return projects_.openArgument(path);
}

}  // namespace tovan::launcher
