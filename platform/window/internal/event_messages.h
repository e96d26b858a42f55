#pragma once

#include <optional>
#include <string>

#include "platform/window/internal/window_thread.h"

/// Turning what the desktop tells into the messages that windows get.
namespace tovan {

/// The next message that comes of an event; none when it brings none. An event that brings more is
/// put back into the queue.
std::optional<MSG> messageFor(WindowThread& thread, const DesktopEvent& event);
std::optional<MSG> mouseMessage(WindowThread& thread, const MouseEvent& event);
std::optional<MSG> keyMessage(WindowThread& thread, const KeyEvent& event);

/// Brings the state of Shift, Ctrl and Alt up to date.
void noteHeldKeys(InputState& input, const HeldKeys& held);

/// How often anybody has pressed a key or a button in the program's windows, or asked one to close.
/// Counts at once, while a busy window has not heard of it yet.
unsigned countOfActs();

/// Whether the message only comes because the key is still held.
bool isRepeated(const MSG& keyMessage);
/// What a key message writes.
std::u16string charactersOf(const MSG& keyMessage);

/// The buttons and keys that are held, as mouse messages tell them.
UINT heldKeys(const InputState& input);

struct Hit {
    HWND window;
    int part = 0;
};
/// The innermost window at a point of the screen that takes the mouse there.
Hit hitTest(WindowData& window, POINT screen);

}  // namespace tovan
