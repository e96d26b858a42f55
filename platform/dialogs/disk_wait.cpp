/*
 * Waits for a save that runs apart from the caller, and shows a box that can cancel it once the
 * wait exceeds kUnnoticedWait.
 */
#include "platform/dialogs/disk_wait.h"

#include <atomic>

#include "platform/dialogs/message_box_buttons.h"
#include "platform/window/input.h"

namespace tovan {

void DiskWaitBox::showUntil(const std::function<bool()>& hasAnswered) const {
    // Who has gone on meanwhile expects no box.
    comesByItself();
    askWhile([&] { return !hasAnswered(); }, owner, text, caption, MB_OK | MB_ICONINFORMATION,
             {cancel});
}

std::optional<DWORD> awaitSaving(Saving save, const std::function<DiskWaitBox()>& box) {
    const auto isDecided = std::make_shared<std::atomic_flag>();
    // True for the first caller only, so either the save or the cancelling wins, never both. The
    // flag is shared because the save may outlast this function after a timeout.
    const auto comesFirst = [isDecided] { return !isDecided->test_and_set(); };
    const auto write = [save = std::move(save), comesFirst]() -> std::optional<DWORD> {
        if (save(comesFirst)) return std::nullopt;
        return GetLastError();
    };
    PendingAnswer<std::optional<DWORD>> answer(write, kUnnoticedWait);
    if (!answer.await()) box().showUntil([&] { return answer.isThere(); });
    if (!answer.isThere() && comesFirst()) return ERROR_CANCELLED;
    return answer.await(kStopTimeout) ? answer.take() : ERROR_TIMEOUT;
}

}  // namespace tovan
