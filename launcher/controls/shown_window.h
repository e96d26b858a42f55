#pragma once

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// Shows and enables a child of a view, or hides and disables it. The focus does not stay in a
/// window that cannot take keys: it goes to the parent.
void presentWindow(HWND window, bool shown, bool enabled = true);
/// For buttons that take each other's place, such as Record and Cancel: nobody presses the one that
/// comes up when they meant the one before.
void presentCommand(HWND button, bool shown, bool enabled = true);

/// Lets the Tab key stop at a window and go on into its children.
void joinTabOrder(HWND window);
/// Leaves a window alone that has the text already.
void changeText(HWND window, std::u16string_view text);
/// A label in the colour of what is wrong, or again in its own.
void showAsWarning(const XMLWindow& view, std::u16string_view id, bool warns);
/// None when the skin has left it out.
HWND childWindow(const XMLWindow& view, std::u16string_view id);

}  // namespace tovan::launcher
