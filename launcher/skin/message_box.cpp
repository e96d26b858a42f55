/*
 * Fills in the icon, owner and caption that a caller leaves out, then hands the box to the
 * platform.
 */
#include "launcher/skin/message_box.h"

#include "launcher/skin/skin_app.h"
#include "platform/resources/standard_texts.h"

namespace tovan::launcher {

int ShowMessageBox(std::u16string_view text, UINT type, HWND owner, std::u16string_view caption,
                   std::initializer_list<std::u16string_view> buttons) {
    const UINT choice = type & MB_TYPEMASK;
    const bool plain =
        choice == MB_OK || choice == MB_OKCANCEL || choice == MB_YESNOCANCEL || choice == MB_YESNO;
    // MB_OK is 0, so a type of 0 becomes MB_ICONWARNING alone. MB_RETRYCANCEL is not plain and
    // passes unchanged.
    if (plain && !(type & MB_ICONMASK)) type |= MB_ICONWARNING;
    if (!owner) owner = GetActiveWindow();
    if (!owner) owner = GetSkinApp().GetMainWindow();
    const std::u16string title = standardText(StandardText::applicationTitle);
    return MessageBox(owner, text, caption.empty() ? title : caption, type, buttons);
}

}  // namespace tovan::launcher
