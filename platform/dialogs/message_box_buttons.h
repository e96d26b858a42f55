#pragma once

#include <functional>

#include "platform/dialogs/message_box.h"

/// The rarer buttons and kinds of message boxes.
namespace tovan {

inline constexpr UINT MB_ABORTRETRYIGNORE = 0x2;
/// Adds a button that sends WM_HELP to the owner; the box stays open.
inline constexpr UINT MB_HELP = 0x4000;
/// Esc and the close button answer a question of two verbs with the second, which must be the
/// harmless one. This is for a question whose first verb is.
inline constexpr UINT kEscapeIsFirstButton = 0x8000;
/// Enter answers a question of two verbs as Esc does. This is for one whose first verb replaces,
/// erases and leaves out nothing, so that agreeing in haste costs nobody anything.
inline constexpr UINT kEnterAgrees = 0x10000;

inline constexpr int IDABORT = 3;
inline constexpr int IDRETRY = 4;
inline constexpr int IDIGNORE = 5;
inline constexpr int IDHELP = 9;

/// A MessageBox() that closes by itself, with IDCANCEL, once its question no longer matters.
int askWhile(const std::function<bool()>& matters, HWND owner, std::u16string_view text,
             std::u16string_view caption, UINT type,
             std::initializer_list<std::u16string_view> buttons);

}  // namespace tovan
