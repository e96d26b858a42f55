/*
 * Shows a message box over an owner that is sure to be visible. ShowAppMessageBox() only adds the
 * caption and passes on to ShowCenteredMessageBox(), which settles the owner first, since the test
 * for a minimised window needs it, then restores it, completes the type and returns the button
 * pressed.
 */
#include "launcher/dialogs/centered_message_box.h"

#include "launcher/skin/skin_app.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

int ShowCenteredMessageBox(std::u16string_view caption, std::u16string_view text, UINT type,
                           HWND owner, std::initializer_list<std::u16string_view> buttons) {
    if (!owner) owner = GetSkinApp().GetMainWindow();
    if (IsIconic(owner)) {
        // Sent, since the box takes its place from where the owner is.
        SendMessage(owner, WM_SYSCOMMAND, SC_RESTORE);
        SetForegroundWindow(owner);
    }
    if (!(type & MB_ICONMASK)) type |= MB_ICONINFORMATION;
    return MessageBox(owner, text, caption, type, buttons);
}

int ShowAppMessageBox(std::u16string_view text, UINT type, HWND owner,
                      std::initializer_list<std::u16string_view> buttons) {
    return ShowCenteredMessageBox(GetSkinApp().GetAppName(), text, type, owner, buttons);
}

}  // namespace tovan::launcher
