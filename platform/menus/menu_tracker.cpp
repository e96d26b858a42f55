/*
 * Runs the message loop of an open menu and of those that open out of it. run() captures the mouse
 * for the owner and installs see() as a filter, which turns mouse, keys and a timer into
 * selecting, opening and choosing. The open menus form a stack, levels_, innermost last: keys go
 * to that one, the mouse to the one it is over. Handlers do not leave the loop themselves; they
 * set ended_ and chosen_, and done() notices this as well as a lost capture or a change of the
 * foreground window.
 */
#include "platform/menus/menu_tracker.h"

#include <cstdlib>
#include <ranges>

#include "platform/menus/system_menu.h"
#include "platform/window/input.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"

namespace tovan {

namespace {

// In milliseconds: how long the mouse rests on an item before its menu opens, or before the menu
// of another item closes.
constexpr DWORD kOpeningTime = 200;

/// Has a press handled as if no menu had been open.
void pressAgain(const MSG& message) {
    const auto button = [&] {
        switch (message.message) {
            case WM_RBUTTONDOWN:
            case WM_RBUTTONDBLCLK:
                return MouseButton::right;
            case WM_MBUTTONDOWN:
            case WM_MBUTTONDBLCLK:
                return MouseButton::middle;
            default:
                return MouseButton::left;
        }
    }();
    // The press goes back as an event, not as a message, to be delivered anew. Its window is
    // looked up by the point, because the message had gone by the capture. A double click returns
    // as a plain press.
    WindowThread& thread = WindowThread::current();
    thread.input.lastPress = {};
    thread.queue().putBack(
        MouseEvent{.kind = MouseEvent::press,
                   .window = TopLevels::all().at(message.point),
                   .screen = message.point,
                   .button = button,
                   .held = {isKeyDown(VK_SHIFT), isKeyDown(VK_CONTROL), isKeyDown(VK_MENU)}});
}

}  // namespace

// The foreground window and the mouse's place are noted here and compared with later, so a tracker
// is to be made right before run().
MenuTracker::MenuTracker(HWND owner, bool tellsOwner, Outside outside)
    : owner_(owner),
      tellsOwner_(tellsOwner),
      outside_(std::move(outside)),
      foreground_(GetForegroundWindow()),
      begun_(GetCursorPos()) {}

int MenuTracker::run(const Menu& menu, const RECT& anchor, int index, bool byKeyboard, UINT flags) {
    const MessageFilter filter([this](MSG& message) { return see(message); });
    SetCapture(owner_);
    SetCursor(Cursor(SystemCursor::arrow));
    open(menu, anchor, PopupSide::below, index, flags);
    // A menu without items has ended the tracker and left no window, so at(0) would reach past the
    // end of levels_.
    if (byKeyboard && !ended_) select(0, at(0).next(MenuWindow::kNone, 1));
    MessageLoop::runUntil([this] { return done(); });
    closeFrom(0);
    // Whoever has captured the mouse in the meantime keeps it.
    if (GetCapture() == owner_) ReleaseCapture();
    if (tellsOwner_) SendMessage(owner_, WM_MENUSELECT, MAKELONG(0, MF_CLOSED));
    return chosen_;
}

bool MenuTracker::done() const {
    // Whoever takes the mouse or the user away has closed the menu.
    return ended_ || GetCapture() != owner_ || GetForegroundWindow() != foreground_;
}

bool MenuTracker::see(MSG& message) {
    // The owner may run messages while it answers the first WM_INITMENUPOPUP, when there is no
    // window yet for at(last()) to refer to.
    if (levels_.empty()) return false;
    if (done()) {
        // A dialog that has closed the menu may run inside of this loop, which ends only after it.
        // Wayland ends programs that take a menu from under another.
        for (const auto& level : std::views::reverse(levels_)) ShowWindow(*level, Show::hide);
        return false;
    }
    switch (message.message) {
        case WM_MOUSEMOVE:
            move(message);
            return true;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
        case WM_RBUTTONDBLCLK:
        case WM_MBUTTONDOWN:
        case WM_MBUTTONDBLCLK:
            press(message);
            return true;
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
            release(message.point);
            return true;
        case WM_MOUSEWHEEL:
            // The high word is signed: a notch of 120 away from the user gives -60, two rows up.
            // Without the cast, -120 would be read as 65416.
            at(last()).scroll(-static_cast<std::int16_t>(HIWORD(message.wparam)) / 2);
            return true;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            pressKey(message);
            return true;
        case WM_CHAR:
        case WM_SYSCHAR:
            type(static_cast<char16_t>(message.wparam));
            return true;
        case WM_KEYUP:
        case WM_SYSKEYUP:
            // Kept from the owner, which has not seen the presses either.
            return true;
        case WM_TIMER:
            // Timers of windows, and others of the thread, go on while a menu is open.
            if (message.window || message.wparam != timer_) return false;
            openSelected(waiting_, false);
            return true;
        default:
            return false;
    }
}

// Mouse

int MenuTracker::levelAt(POINT mouse) const {
    // From the innermost outwards, because a menu may cover part of the one that opened it; -1
    // when the mouse is over none.
    int level = last();
    while (level >= 0 && !GetWindowRect(at(level)).contains(mouse)) --level;
    return level;
}

void MenuTracker::move(const MSG& message) {
    const POINT distance = message.point - begun_;
    // Stays set once the mouse has gone far enough, even if it comes back.
    moved_ |= std::abs(distance.x) > GetSystemMetrics(SM_CXDRAG) ||
              std::abs(distance.y) > GetSystemMetrics(SM_CYDRAG);
    const int level = levelAt(message.point);
    if (level < 0) {
        select(last(), MenuWindow::kNone);
        leave(message);
        return;
    }
    const int item = at(level).itemAt(message.point);
    // Compared before select() below makes the two equal.
    const bool changes = item != at(level).selected();
    // On the way into an open menu the mouse may cross other items.
    if (changes || level > waiting_) KillTimer({}, timer_);
    select(level, item);
    if (!changes) return;
    // The wait begins for items without a menu too: at its end openSelected() closes what another
    // item had opened. With the menu of item 3 open, crossing item 4 begins it for level 0;
    // reaching the inner menu, level 1, stops it above.
    waiting_ = level;
    timer_ = SetTimer({}, 0, kOpeningTime);
}

void MenuTracker::press(const MSG& message) {
    const int level = levelAt(message.point);
    if (level < 0) {
        // The callback is asked first, and if it closes the menus the press is used up. Otherwise
        // the menus end and the press goes to what lies there, with the capture given up
        // beforehand.
        leave(message);
        if (ended_) return;
        ended_ = true;
        ReleaseCapture();
        pressAgain(message);
        return;
    }
    // After a press inside, letting go chooses even if the mouse has not moved.
    moved_ = true;
    const int item = at(level).itemAt(message.point);
    select(level, item);
    // Menus open at the press, commands wait for the release. The release calls choose() once
    // more, which finds the menu open and leaves it.
    if (item != MenuWindow::kNone && at(level).item(item).popup) choose(level, item, false);
}

void MenuTracker::release(POINT mouse) {
    const int level = levelAt(mouse);
    if (level < 0 || !moved_) return;
    const int item = at(level).itemAt(mouse);
    if (item != MenuWindow::kNone) choose(level, item, false);
}

void MenuTracker::leave(const MSG& message) {
    if (outside_ && outside_(message)) ended_ = true;
}

// Keyboard

void MenuTracker::pressKey(MSG& message) {
    MenuWindow& menu = at(last());
    const int selected = menu.selected();
    switch (static_cast<int>(message.wparam)) {
        case VK_DOWN:
            return select(last(), menu.next(selected, 1));
        case VK_UP:
            return select(last(), menu.next(selected, -1));
        case VK_HOME:
            return select(last(), menu.next(MenuWindow::kNone, 1));
        case VK_END:
            return select(last(), menu.next(MenuWindow::kNone, -1));
        case VK_RIGHT:
            // With nothing to open, the key is offered to the callback, as is the left arrow in
            // the first menu.
            if (selected == MenuWindow::kNone || !menu.item(selected).popup) return leave(message);
            return openSelected(last(), true);
        case VK_LEFT:
            if (last() == 0) return leave(message);
            return closeFrom(last());
        case VK_RETURN:
            if (selected != MenuWindow::kNone) choose(last(), selected, true);
            return;
        case VK_ESCAPE:
            // Settled before closeFrom() changes last(). Afterwards `menu` refers to a window that
            // is gone, so nothing may use it.
            ended_ = last() == 0;
            return closeFrom(last());
        case VK_MENU:
        case VK_F10:
            ended_ = true;
            return;
        default:
            // Gives the WM_CHAR or WM_SYSCHAR that see() hands to type().
            TranslateMessage(message);
    }
}

void MenuTracker::type(char16_t letter) {
    MenuWindow& menu = at(last());
    const int item = menu.next(menu.selected(), letter);
    if (item == MenuWindow::kNone) return MessageBeep();
    // Searching on from the match leads back to it when no other item has the letter, and then it
    // is chosen at once. Where two share a letter, each press moves to the other and Return
    // chooses.
    const bool alone = menu.next(item, letter) == item;
    select(last(), item);
    if (alone) choose(last(), item, true);
}

// Menus

void MenuTracker::open(const Menu& menu, const RECT& anchor, PopupSide side, int opener,
                       UINT flags) {
    // The owner hears of the menu before its items are read, so it can still fill or change it.
    if (tellsOwner_) {
        const bool system = isSystemMenu(owner_, menu);
        SendMessage(owner_, WM_INITMENUPOPUP, menu.handle().wparam(),
                    static_cast<LPARAM>(MAKELONG(static_cast<WORD>(opener), system)));
    }
    // The answer may have emptied the menu or taken the mouse away. Without a first menu the
    // tracker ends; an empty inner one leaves the outer ones open.
    if (menu.items().empty() || done()) {
        ended_ |= levels_.empty();
        return;
    }
    // Held by pointer, so that references to a window stay valid while the vector grows.
    levels_.push_back(std::make_unique<MenuWindow>(menu, opener, owner_));
    levels_.back()->open(anchor, side, flags);
}

// Innermost first, so that no menu goes from under another. 0 closes all, and a level past the
// last closes none.
void MenuTracker::closeFrom(int level) {
    while (last() >= level) levels_.pop_back();
}

void MenuTracker::select(int level, int item) {
    // The items on the way to this menu stay chosen.
    for (int inner = level; inner > 0; --inner) at(inner - 1).select(at(inner).opener());
    MenuWindow& menu = at(level);
    if (menu.selected() == item) return;
    menu.select(item);
    if (!tellsOwner_ || item == MenuWindow::kNone) return;
    const MenuItem& selected = menu.item(item);
    // An item that opens a menu is told by its position, any other by its number.
    const UINT number = selected.popup ? static_cast<UINT>(item) : selected.id;
    UINT flags = MF_HILITE;
    if (selected.popup) flags |= MF_POPUP;
    if (isSystemMenu(owner_, menu.menu())) flags |= MF_SYSMENU;
    SendMessage(owner_, WM_MENUSELECT,
                MAKELONG(static_cast<WORD>(number), static_cast<WORD>(flags)),
                menu.menu().handle().lparam());
}

void MenuTracker::choose(int level, int item, bool byKeyboard) {
    // A copy, since select() sends a message and so lets the owner's code run in between.
    const MenuItem chosen = at(level).item(item);
    select(level, item);
    if (chosen.popup) return openSelected(level, byKeyboard);
    chosen_ = static_cast<int>(chosen.id);
    ended_ = true;
}

void MenuTracker::openSelected(int level, bool byKeyboard) {
    KillTimer({}, timer_);
    // The wait may have been for a menu that a key has closed since.
    if (level > last()) return;
    const MenuWindow& menu = at(level);
    const int selected = menu.selected();
    const bool isOpen = level < last() && at(level + 1).opener() == selected;
    if (!isOpen) {
        closeFrom(level + 1);
        if (selected == MenuWindow::kNone || !menu.item(selected).popup) return;
        open(menu.item(selected).popup, menu.anchorOf(selected), PopupSide::beside, selected);
    }
    // The inner menu may have had nothing to show, so the level is checked again before its first
    // item is selected.
    if (byKeyboard && level < last()) select(level + 1, at(level + 1).next(MenuWindow::kNone, 1));
}

int TrackPopupMenu(const Menu& menu, UINT flags, POINT at, HWND owner) {
    MenuTracker tracker(owner, !(flags & TPM_NONOTIFY));
    // The rectangle is empty, so below it means at the point itself.
    const int chosen = tracker.run(menu, RECT::at(at, {}), 0, false, flags);
    if (!(flags & TPM_RETURNCMD) && chosen) {
        // Posted, so that it arrives after the menus are closed and the last WM_MENUSELECT is
        // sent.
        PostMessage(owner, WM_COMMAND, static_cast<WPARAM>(chosen));
    }
    return chosen;
}

}  // namespace tovan
