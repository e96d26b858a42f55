#pragma once

#include <QRegion>
#include <bitset>
#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

/// What only the X display itself can tell. On displays of another kind all of this is there.
namespace tovan::display {

/// Whether the display that the environment names can be reached.
bool isXDisplayThere();

/// Programs may grab the mouse, make windows fade, and size them in any state. Elsewhere the
/// compositor decides on that alone.
bool isXDisplay();

/// Somebody draws title bars, and minimises and maximises windows.
bool hasWindowManager();
/// Windows may be partly transparent.
bool hasCompositor();

/// Sets or clears a state of EWMH, such as "_NET_WM_STATE_MODAL", of a window that is shown.
void markState(std::uint32_t window, std::string_view state, bool on);
/// How the window manager shows the window when it is mapped next: WM_HINTS (ICCCM).
void setInitialState(std::uint32_t window, bool minimized);
/// Whether an event of the X server tells of a new state of its window (WM_STATE, ICCCM), and that
/// is not minimised by now.
bool tellsOfReturn(const void* event);

/// Whether an event of the X server tells its window that a drag has come over it (XDND).
bool tellsOfDrag(const void* event);

/// Calls `map`, which shows the window without activating it, and keeps it behind the one that the
/// user works with. The time is that of the X server when they have last used this program.
void mapBehind(std::uint32_t window, bool isDialog, std::uint32_t lastUse,
               const std::function<void()>& map);

/// The mouse reaches what lies below the window outside of the area, which counts in units of
/// `scale` pixels; an empty one means the whole window.
void limitInput(std::uint32_t window, const QRegion& area, double scale);

/// Has the window manager activate the window as if its user had clicked on it in a task bar.
void activateForUser(std::uint32_t window);

/// Whether the window manager names a window of another program as the active one, and that program
/// has the keyboard.
bool isOtherProgramActive();

/// How many milliseconds ago somebody has pressed or let go of a key, in whatever program.
std::optional<std::uint32_t> sinceLastKey();

/// The keys that are down, by their codes.
std::bitset<256> pressedKeys();

/// Displays of another kind have no bell.
void ringBell();

}  // namespace tovan::display
