#include "platform/dialogs/disk_wait.h"

#include "platform/dialogs/message_box_buttons.h"
#include "platform/window/input.h"

namespace tovan {

void DiskWaitBox::showUntil(const std::function<bool()>& hasAnswered) const {
    // Who has gone on meanwhile expects no box.
    comesByItself();
    askWhile([&] { return !hasAnswered(); }, owner, text, caption, MB_OK | MB_ICONINFORMATION,
             {cancel});
}

}  // namespace tovan
