#include <algorithm>
#include <functional>

#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/controls/edit.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/internal/default_answers.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"

/// Moving among controls by keyboard.
namespace tovan {

namespace {

struct Place {
    HWND window;
    bool stops = false;
};

/// All controls in the order of the Tab key, those too that it passes by.
void addPlaces(const WindowData& outer, std::vector<Place>& places) {
    for (const WindowData& child : outer.children) {
        const bool open = child.visible() && child.enabled();
        const bool holdsControls = child.exStyle & WS_EX_CONTROLPARENT;
        // Tabs hold the controls of their pages, and are worked by the arrow keys themselves.
        const auto takesKeys = [&] {
            return SendMessage(child.handle, WM_GETDLGCODE) & DLGC_WANTARROWS;
        };
        places.push_back(
            {child.handle, open && child.style & WS_TABSTOP && (!holdsControls || takesKeys())});
        if (open && holdsControls) addPlaces(child, places);
    }
}

std::vector<Place> placesIn(HWND dialog) {
    return with(dialog, [](WindowData& data) {
        std::vector<Place> places;
        addPlaces(data, places);
        return places;
    });
}

/// The first place after `from`, going round, that is wanted; `from` itself comes last.
template <class Wanted>
HWND next(const std::vector<Place>& places, HWND from, bool previous, Wanted wanted) {
    const auto count = static_cast<int>(places.size());
    const int step = previous ? count - 1 : 1;
    auto start = std::ranges::find(places, from, &Place::window);
    if (start == places.end()) {
        // A control may consist of several windows.
        start = std::ranges::find_if(
            places, [&](const Place& place) { return place.stops && IsChild(place.window, from); });
    }
    int at = start != places.end() ? static_cast<int>(start - places.begin()) : previous ? 0 : -1;
    for (int i = 0; i < count; ++i) {
        at = (at + step) % count;
        if (std::invoke(wanted, places[static_cast<std::size_t>(at)])) {
            return places[static_cast<std::size_t>(at)].window;
        }
    }
    return {};
}

LRESULT codeOf(HWND control, MSG* message = nullptr) {
    const WPARAM key = message ? message->wparam : 0;
    return SendMessage(control, WM_GETDLGCODE, key, reinterpret_cast<LPARAM>(message));
}

bool isPushButton(LRESULT code) {
    return code & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

/// From now on the user needs to see where the focus is, and the letters that lead elsewhere.
void showMarks(HWND window, WORD hidden = UISF_HIDEFOCUS | UISF_HIDEACCEL) {
    SendMessage(window, WM_CHANGEUISTATE, MAKELONG(UIS_CLEAR, hidden));
}

void command(HWND dialog, int id) {
    const HWND button = GetDlgItem(dialog, id);
    if (button && !IsWindowEnabled(button)) {
        MessageBeep();
        return;
    }
    SendMessage(dialog, WM_COMMAND, static_cast<WPARAM>(id), button.lparam());
}

void pressDefault(HWND dialog, HWND focus) {
    if (isPushButton(codeOf(focus))) {
        SendMessage(focus, BM_CLICK);
        return;
    }
    const auto answer = static_cast<std::uintptr_t>(SendMessage(dialog, DM_GETDEFID));
    command(dialog, HIWORD(answer) == DC_HASDEFID ? LOWORD(answer) : WORD{IDOK});
}

void moveInGroup(HWND dialog, HWND focus, bool previous) {
    const HWND control = GetNextDlgGroupItem(dialog, focus, previous);
    focusDialogControl(control);
    if (codeOf(control) & DLGC_RADIOBUTTON) SendMessage(control, BM_CLICK);
}

/// A key that is held presses one button, and not those of the next dialog as well.
bool handleKey(HWND dialog, MSG& message) {
    const HWND control = message.window;
    const LRESULT code = codeOf(control, &message);
    if (code & DLGC_WANTALLKEYS) return false;
    const bool shift = isKeyDown(VK_SHIFT);
    switch (const auto key = static_cast<int>(message.wparam)) {
        case VK_TAB:
            if (code & DLGC_WANTTAB || isKeyDown(VK_CONTROL)) return false;
            showMarks(control);
            focusDialogControl(GetNextDlgTabItem(dialog, control, shift));
            return true;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            if (code & DLGC_WANTARROWS || control == dialog) return false;
            showMarks(control);
            moveInGroup(dialog, control, key == VK_LEFT || key == VK_UP);
            return true;
        case VK_RETURN:
            if (!isRepeated(message)) pressDefault(dialog, control);
            return true;
        case VK_ESCAPE:
            if (!isRepeated(message)) command(dialog, IDCANCEL);
            return true;
        default:
            return false;
    }
}

/// Goes to the control whose text has the letter underlined. A label stands for what follows it.
bool goToMnemonic(HWND dialog, HWND focus, char16_t letter) {
    const std::vector<Place> places = placesIn(dialog);
    const HWND named = next(places, focus, false, [&](const Place& place) {
        return IsWindowVisible(place.window) && IsWindowEnabled(place.window) &&
               hasMnemonic(GetWindowText(place.window), letter);
    });
    if (!named) return false;
    const LRESULT code = codeOf(named);
    showMarks(named);
    if (code & DLGC_STATIC) {
        focusDialogControl(GetNextDlgTabItem(dialog, named, false));
    } else {
        focusDialogControl(named);
        if (code & DLGC_BUTTON) SendMessage(named, BM_CLICK);
    }
    return true;
}

}  // namespace

bool hasMnemonic(std::u16string_view text, char16_t letter) {
    for (; text.size() > 1; text.remove_prefix(1)) {
        if (text[0] != u'&') continue;
        if (text[1] != u'&') return equalIgnoringCase(text.substr(1, 1), {&letter, 1});
        text.remove_prefix(1);
    }
    return false;
}

HWND GetNextDlgTabItem(HWND dialog, HWND from, bool previous) {
    return next(placesIn(dialog), from, previous, &Place::stops);
}

HWND GetNextDlgGroupItem(HWND dialog, HWND from, bool previous) {
    return with(from, [&](WindowData& data) {
        if (!data.parent || data.handle == dialog) return from;
        const WindowList& siblings = data.parent->children;
        std::vector<Place> group;
        bool found = false;
        for (const WindowData& each : siblings) {
            if (each.style & WS_GROUP) {
                if (found) break;
                group.clear();
            }
            found |= &each == &data;
            group.push_back({each.handle, each.visible() && each.enabled()});
        }
        return next(group, from, previous, &Place::stops);
    });
}

void focusDialogControl(HWND control) {
    if (!control) return;
    SetFocus(control);
    if (codeOf(control) & DLGC_HASSETSEL) SendMessage(control, EM_SETSEL, 0, -1);
}

bool IsDialogMessage(HWND dialog, MSG& message) {
    if (message.window != dialog && !IsChild(dialog, message.window)) return false;
    switch (message.message) {
        case WM_KEYDOWN:
            return handleKey(dialog, message);
        case WM_SYSKEYDOWN:
            // Alt is held to press a letter: now it matters which ones there are.
            if (message.wparam == VK_MENU) showMarks(message.window, UISF_HIDEACCEL);
            return false;
        // A letter alone presses nothing: it may have been meant for a text.
        case WM_SYSCHAR:
            return isRepeated(message) ||
                   goToMnemonic(dialog, message.window, static_cast<char16_t>(message.wparam));
        default:
            return false;
    }
}

LRESULT defaults::nextControl(HWND window, WPARAM which, LPARAM isHandle) {
    focusDialogControl(LOWORD(static_cast<std::uintptr_t>(isHandle))
                           ? HWND::from(which)
                           : GetNextDlgTabItem(window, GetFocus(), which != 0));
    return 0;
}

}  // namespace tovan
