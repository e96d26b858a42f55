#pragma once

#include <string>

#include "platform/drawing/dc.h"
#include "platform/window/message_arguments.h"

/// What the default procedure does with each message; its table names them all. Arguments arrive
/// as for message maps, after the window.
namespace tovan::defaults {

// default_procedure.cpp
LRESULT closeWindow(HWND window);

// default_painting.cpp
LRESULT erase(HWND window, DC& dc);
LRESULT paint(HWND window, DC* dc);
LRESULT paintBorders(HWND window);
LRESULT print(HWND window, DC& dc, LPARAM parts);
LRESULT printClient(HWND window, DC& dc, LPARAM parts);
LRESULT setRedraw(HWND window, bool redraw);
LRESULT colorField(HWND window, DC& dc, HWND control);
LRESULT colorFace(HWND window, DC& dc, HWND control);

// default_input.cpp
LRESULT hitTest(HWND window, POINT screen);
LRESULT setCursor(const MSG& message);
LRESULT mouseActivate(const MSG& message);
LRESULT pressBorder(HWND window, int part, POINT screen);
LRESULT doubleClickBorder(HWND window, int part, POINT screen);
LRESULT releaseRight(HWND window, unsigned keys, POINT client);
LRESULT contextMenu(HWND window, HWND clicked, POINT screen);
LRESULT passToParent(const MSG& message);
LRESULT keyDown(HWND window, int key, LPARAM details);
LRESULT systemKeyDown(HWND window, int key, LPARAM details);
LRESULT keyUp(HWND window, int key, LPARAM details);
LRESULT cancelMode(HWND window);

// dialog_keys.cpp
LRESULT nextControl(HWND window, WPARAM which, LPARAM isHandle);

// frame_commands.cpp
LRESULT systemCommand(HWND window, UINT command, POINT screen);

}  // namespace tovan::defaults
