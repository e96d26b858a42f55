#include "platform/dialogs/disk_wait.h"

#include "platform/dialogs/message_box_buttons.h"

namespace tovan {

void DiskWaitBox::showUntil(const std::function<bool()>& hasAnswered) const {
    askWhile([&] { return !hasAnswered(); }, owner, text, caption, MB_OK | MB_ICONINFORMATION,
             {cancel});
}

}  // namespace tovan
