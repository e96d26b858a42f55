#pragma once

#include <QKeyEvent>

#include "platform/window/desktop.h"

namespace tovan::display {

HeldKeys heldKeys(Qt::KeyboardModifiers modifiers);
/// The buttons and keys that are held, as mouse messages tell them (MouseKeys).
DWORD heldKeys(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers);

/// A stroke as the window system wants it; it has neither key nor text when nothing came of it.
KeyEvent toKeyEvent(const QKeyEvent& event, HWND window);

}  // namespace tovan::display
