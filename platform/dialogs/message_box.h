#pragma once

#include <exception>
#include <initializer_list>
#include <string>
#include <string_view>

#include "platform/dialogs/dialog.h"

namespace tovan {

/// What a message box has: a set of buttons, an icon, and the button that Enter presses.
enum MessageBoxType : UINT {
    MB_OK = 0x0,
    MB_OKCANCEL = 0x1,
    MB_YESNOCANCEL = 0x3,
    MB_YESNO = 0x4,
    MB_TYPEMASK = 0xF,

    MB_ICONERROR = 0x10,
    MB_ICONQUESTION = 0x20,
    MB_ICONWARNING = 0x30,
    MB_ICONINFORMATION = 0x40,
    MB_ICONMASK = 0xF0,

    MB_DEFBUTTON2 = 0x100,
    MB_DEFBUTTON3 = 0x200,
    MB_DEFMASK = 0xF00,
};

/// Something to tick below the text, such as "Do the same for all others". Holds what the user made
/// of it.
struct MessageBoxOption {
    std::u16string text;
    bool checked = false;
};

/// Tells or asks the user something, and waits for the answer: IDOK, IDCANCEL, IDYES or IDNO. May
/// be called on any thread, with an owner or without.
///
/// A question is best answered by what its buttons say, so they can have names of their own, from
/// left to right. Of two names the second is that of the harmless answer, which Enter and Esc give:
///
///     MessageBox(frame, text, title, MB_YESNO | MB_ICONQUESTION, {u"&Replace", u"&Keep"}) == IDYES
int MessageBox(HWND owner, std::u16string_view text, std::u16string_view caption = {},
               UINT type = MB_OK, std::initializer_list<std::u16string_view> buttons = {},
               MessageBoxOption* option = nullptr);

/// Shows what an error says. While one error is shown, others are only written to the debug output,
/// where all of them go; so are all when there is no screen.
void showError(const std::exception_ptr& error);

}  // namespace tovan
