#pragma once

#include <cstdint>
#include <string_view>

#include "platform/base/geometry.h"
#include "platform/drawing/icon.h"
#include "platform/window/keys.h"
#include "platform/window/message_record.h"
#include "platform/window/message_values.h"

/// Keyboard and mouse: who gets their messages, and what state they are in. All of it is the
/// calling thread's own and stands as of the last message that it took.
namespace tovan {

// Keyboard
/// The window that key messages go to; returns the one before. The window's frame becomes active.
/// Nothing changes when the window or one around it is disabled.
HWND SetFocus(HWND window);
HWND GetFocus();
/// Leads the keyboard to something that has appeared by itself in the active window, so that keys
/// reach it only when the user has had time to notice. Who is writing a text keeps the focus.
void offerFocus(HWND window);
/// Negative while the key is down; odd while it is switched on, as Caps Lock can be.
std::int16_t GetKeyState(int key);
inline bool isKeyDown(int key) {
    return GetKeyState(key) < 0;
}
/// What WM_MOUSEWHEEL counts for one notch.
inline constexpr int WHEEL_DELTA = 120;
/// Half a blink of a caret, in milliseconds.
DWORD GetCaretBlinkTime();

// Mouse
/// Sends all mouse messages of the thread to this window, wherever the mouse is; returns the one
/// before, which hears of it by WM_CAPTURECHANGED.
HWND SetCapture(HWND window);
HWND GetCapture();
void ReleaseCapture();
/// Asks for one WM_MOUSELEAVE, once the mouse is no longer over the window.
void TrackMouseEvent(HWND window);
POINT GetCursorPos();
/// Where the mouse was when the last message came.
POINT GetMessagePos();
/// Milliseconds that two clicks may lie apart to be a double click.
DWORD GetDoubleClickTime();

enum class Beep { plain, warning };
void MessageBeep(Beep kind = Beep::plain);

/// Whether the user is writing a text, has a menu or a list open, or holds something with the
/// mouse. A window that comes up now would cut that short.
bool isUserOccupied();
/// What appears next was not brought about by its user, however lately they have clicked or pressed
/// a key. So it hears keys only when they have had time to notice it.
void comesByItself();
/// The button is the answer to a question that costs nobody anything, such as "Keep". Who has just
/// clicked it may give it to the next question in the same place at once. All other buttons wait
/// until that can have been read, also those that Enter presses.
void markHarmless(HWND answer);

// Moving among the controls of a dialog, or of any window that is used like one
/// The control that the Tab key leads to from `from`, or the first one (last, going back) from
/// none. Goes by z-order, through windows with WS_EX_CONTROLPARENT, and round at the end.
HWND GetNextDlgTabItem(HWND dialog, HWND from, bool previous);
/// The control that the arrow keys lead to, within the group that begins with a WS_GROUP.
HWND GetNextDlgGroupItem(HWND dialog, HWND from, bool previous);
/// Gives the focus to a control as the Tab key does: the text of a text field is selected.
void focusDialogControl(HWND control);
/// Whether the letter is the one that a text has behind its "&", which the keyboard takes for it.
bool hasMnemonic(std::u16string_view text, char16_t letter);
/// Takes the keys that move among the controls and press buttons: Tab, arrows, Enter, Escape,
/// underlined letters with Alt. True when the message was one of them and is dealt with. False for
/// a message of another window, which the caller treats as usual.
bool IsDialogMessage(HWND dialog, MSG& message);

}  // namespace tovan
