#pragma once

#include "platform/window/desktop.h"
#include "platform/window/internal/window_data.h"

/// Who has the keyboard, for the parts of the window system that decide it.
namespace tovan {

struct InputState;

/// Makes a top-level window the one that the user works with, or the dialog that it waits for.
/// While they work with another program or have minimised this one, only they can do that
/// (WA_CLICKACTIVE).
bool activate(HWND window, Activation how);
/// Restores the window first if it is minimised, or asks for attention if it may not be active.
bool bringForward(HWND window, Activation how);
/// The user or the desktop has given the keyboard to this window, or to another program. One that
/// was hidden meanwhile has it no longer.
void followActivation(WindowThread& thread, HWND window);
/// The window is no longer there for the user: its focus and activation go elsewhere.
void withdrawInput(WindowData& window);
/// The window takes input again. What has left or was disabled meanwhile could not hand the
/// keyboard back to it.
void regainInput(WindowData& window);
/// The window is no longer there at all.
void forgetInput(const WindowData& window);

/// What is about to have the keyboard has appeared by itself. Keys reach it only when the user has
/// had time to notice. A button hears those that also write only when it can have been read.
void expectBlindKeys(InputState& input);
/// Whether the key does nothing alone, but changes what others do.
bool isModifier(int key);
/// Whether the key was pressed too early for that.
bool isBlind(InputState& input, const KeyEvent& event);
/// Whether a button was pressed on what has come up under the mouse, or on a control that does
/// something else by now (expectNewAim()), before the user can have meant that: they have neither
/// gone there with the mouse since, nor had the time to read. Who has given a question a harmless
/// answer (markHarmless()) may give it to the next ones without either.
bool isBlind(const InputState& input, HWND window, const MouseEvent& event);
/// A button of the mouse was pressed there, and not blindly.
void noteAnswer(InputState& input, HWND pressed);
/// The mouse may have gone to what has come up.
void noteAim(InputState& input, const MouseEvent& event);
/// The user has clicked, or pressed a key that is no text: what opens next is their own doing.
void noteAct(InputState& input);

}  // namespace tovan
