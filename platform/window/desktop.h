#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "platform/base/time.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/icon.h"
#include "platform/drawing/region.h"
#include "platform/window/message_values.h"
#include "platform/window/procedure.h"

/// What shows the program's windows and hears its user: the one door between the window system and
/// the display.
///
/// The window system tells the desktop how its top-level windows stand and hands over their
/// finished pictures. The desktop answers with events, which wait until the window's thread asks
/// for messages. Neither side ever waits for the other, so every call here returns at once.
namespace tovan {

/// Counted in units, as all places and sizes are; a finer screen has more pixels to a unit, see
/// drawing/scale.h.
struct Screen {
    SIZE size;
    /// What task bars and panels leave free.
    RECT workArea;

    friend bool operator==(const Screen&, const Screen&) = default;
};

/// In the coordinates of the main screen.
struct Monitor {
    RECT bounds;
    RECT workArea;

    friend bool operator==(const Monitor&, const Monitor&) = default;
};

/// How a top-level window stands on the desktop.
struct TopLevel {
    /// On the screen, without the title bar that the desktop may add.
    RECT place;
    SizeKind extent = SizeKind::restored;
    /// How often the program has placed the window. While this stays the same, the window remains
    /// where the user or the desktop have put it since.
    unsigned placings = 0;
    bool visible = false;
    /// A disabled window takes no input; its owner waits behind a dialog.
    bool enabled = true;
    bool topmost = false;
    /// Wants a title bar of the desktop's.
    bool captioned = false;
    bool resizable = false;
    /// Has no entry of its own in the list of running programs.
    bool auxiliary = false;
    /// Never gets the keyboard, and the desktop leaves it alone: a menu, an open list, a tip.
    bool passive = false;
    /// The mouse goes through it: a tip, the picture of what is dragged.
    bool untouchable = false;
    BYTE alpha = 255;
    /// Milliseconds that the window may take to appear or to go.
    DWORD fade = 0;
    /// Nothing outside of it is shown or clicked.
    std::optional<Region> outline;
    /// Stays behind this window and is minimised together with it.
    HWND owner;
    std::u16string title;
    Icon icon;

    friend bool operator==(const TopLevel&, const TopLevel&) = default;
};

/// The keys that change what others mean, as the desktop knows them: their strokes may have gone to
/// another program.
struct HeldKeys {
    bool shift = false;
    bool control = false;
    bool alt = false;
};

enum class MouseButton { none, left, right, middle };

/// What the mouse did, at a place on the screen.
struct MouseEvent {
    enum Kind { move, press, release, wheel, leave };
    Kind kind = move;
    /// The top-level window that it happened in: the one under the mouse or, while a button is held
    /// or the mouse is grabbed, the one that holds it.
    HWND window;
    POINT screen;
    MouseButton button = MouseButton::none;
    /// The wheel: 120 for each notch, positive away from the user.
    int turned = 0;
    HeldKeys held;
    /// When it happened, which may be long before a busy program reads it.
    DWORD time = GetTickCount();
};

/// A key of the keyboard (see keys.h), or text that came without one, as from an input method.
struct KeyEvent {
    /// The top-level window that has the keyboard.
    HWND window;
    int key = 0;
    bool down = true;
    /// Pressed before, and only sent again because it is still held.
    bool repeats = false;
    /// What the key writes; empty when it writes nothing, and while Ctrl or Alt are held.
    std::u16string text;
    HeldKeys held;
    /// When it happened: what has appeared since was not what the user meant.
    DWORD time = GetTickCount();
};

/// The keyboard has come to this window, or has left all windows of the program. As more may have
/// happened until the event is read, Desktop::activeWindow() has the last word.
struct ActivationEvent {
    HWND window;
};

/// The user or the desktop has moved, sized, minimised or restored the window.
struct PlacementEvent {
    HWND window;
    RECT place;
    SizeKind extent = SizeKind::restored;
    /// TopLevel::placings at that time. When the program has placed the window since, that holds.
    unsigned placings = 0;
};

/// The user asks the window to close.
struct CloseEvent {
    HWND window;
};

/// The screen has other colours or a finer grid than before, so the window is painted anew.
struct AppearanceEvent {
    HWND window;
};

using DesktopEvent = std::variant<MouseEvent, KeyEvent, ActivationEvent, PlacementEvent, CloseEvent,
                                  AppearanceEvent>;

/// Leaves an event to the window that it is for. May be called on every thread.
void deliver(DesktopEvent event);

class Desktop {
  public:
    virtual ~Desktop() = default;

    virtual Screen screen() const = 0;
    /// None when there is only the main screen.
    virtual std::vector<Monitor> monitors() const { return {}; }

    /// The window is new, or something about it has changed. It appears together with its first
    /// picture.
    virtual void show(HWND window, const TopLevel& how) = 0;
    virtual void remove(HWND window) = 0;
    /// The user cannot make the window smaller than this.
    virtual void setLeastSize(HWND, SIZE) {}
    /// The window goes above all others of its kind: topmost ones stay above the rest.
    virtual void raise(HWND window) = 0;
    /// New contents inside `changed`. The picture may only be read during the call: the window goes
    /// on painting in it.
    virtual void paint(HWND window, const Bitmap& picture, const Region& changed) = 0;

    /// Asks for the keyboard. An event follows if the window does not get it, as while the user is
    /// elsewhere.
    virtual void activate(HWND window) = 0;
    /// Comes before that for a window that the user has asked another program for. Window managers
    /// doubt that, since its own program has seen no click.
    virtual void activateForUser(HWND /*window*/) {}
    /// The user has left all windows of the program for another one, and is not back yet.
    virtual bool isUserElsewhere() const { return false; }
    /// Marks the window, or the one that owns it, in the list of running programs until the user
    /// comes.
    virtual void callAttention(HWND) {}
    /// Who has the keyboard: the window that has last asked for it, or what the user or the desktop
    /// have decided since; none while it is another program's.
    virtual HWND activeWindow() const = 0;
    /// Sends all mouse events to this window until called with none.
    virtual void grabMouse(HWND window) = 0;
    /// Drags the window itself, as the desktop's own title bars do, by the part (HTCAPTION or a
    /// border) that is held. False leaves it to the window system.
    virtual bool drag(HWND, int /*part*/, SIZE /*least*/, SIZE /*most*/) { return false; }
    virtual void setCursor(const Cursor& cursor) = 0;
    /// What was copied last, in any program; empty when that is no text.
    virtual std::u16string clipboardText() const = 0;
    virtual void setClipboardText(std::u16string_view text) = 0;
    /// The files and folders that were copied last; none when that is something else.
    virtual std::vector<std::u16string> clipboardFiles() const = 0;
    /// The text that was selected last in any program, which the middle button pastes.
    virtual std::u16string primarySelection() const { return {}; }
    virtual void setPrimarySelection(std::u16string_view) {}
    virtual void beep() {}

    /// Where on the screen text is being written, so that input methods can help there; none while
    /// keys do something else.
    virtual void setCaret(const std::optional<RECT>& /*caret*/) {}

    /// Called by a thread that has nothing to do before `until`. True when it should look again
    /// instead of waiting, because a clock or a user that tests control has moved on.
    virtual bool idle(std::optional<DWORD> /*until*/) { return false; }
};

/// Where windows are shown: the desktop that was set last or, without one, a screen in memory.
Desktop& desktop();
/// Whether one was set. Without it nobody sees a window or can answer.
bool hasDesktop();
/// To be called while there are no windows; null for none. Returns the one before.
Desktop* setDesktop(Desktop* desktop);

}  // namespace tovan
