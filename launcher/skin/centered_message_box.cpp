/*
 * Fills in what a caller leaves out of a message box, the owner and the name from the running
 * application, and passes the answer back.
 */
#include "launcher/skin/centered_message_box.h"

#include "launcher/skin/skin_app.h"

namespace tovan::launcher {

int ShowCenteredMessageBox(std::u16string_view caption, std::u16string_view text, UINT type,
                           HWND owner, std::initializer_list<std::u16string_view> buttons) {
    if (!owner) owner = GetSkinApp().GetMainWindow();
    // Only the icon bits are tested: MB_YESNO gains the icon, MB_YESNO | MB_ICONWARNING stays.
    if (!(type & MB_ICONMASK)) type |= MB_ICONINFORMATION;
    return MessageBox(owner, text, caption, type, buttons);
}

int ShowAppMessageBox(std::u16string_view text, UINT type, HWND owner,
                      std::initializer_list<std::u16string_view> buttons) {
    return ShowCenteredMessageBox(GetSkinApp().GetAppName(), text, type, owner, buttons);
}

}  // namespace tovan::launcher
