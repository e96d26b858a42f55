#include "platform/controls/command_bar.h"

#include <algorithm>
#include <utility>

#include "platform/menus/menu_tracker.h"
#include "platform/window/input.h"

namespace tovan {

WNDCLASSEX& CommandBar::windowClass() const {
    static WNDCLASSEX toolbar = *GetClassInfoEx(u"ToolbarWindow32");
    return toolbar;
}

DWORD CommandBar::defaultStyle() const {
    return CWindowImpl::defaultStyle() | TBSTYLE_LIST | TBSTYLE_FLAT | CCS_NODIVIDER |
           CCS_NORESIZE | CCS_NOPARENTALIGN;
}

const MessageMap& CommandBar::messages() const {
    static const MessageMap map{
        on<WM_CREATE>(&CommandBar::created),    on<WM_PAINT>(&CommandBar::paint),
        on<WM_LBUTTONDOWN>(&CommandBar::press), on<WM_KEYDOWN>(&CommandBar::pressKey),
        on<WM_CHAR>(&CommandBar::type),         on<WM_GETDLGCODE>(&CommandBar::wantedKeys),
    };
    return map;
}

// The menu's first level

void CommandBar::attachMenu(const Menu& menu) {
    menu_ = menu;
    followMenu();
}

void CommandBar::followMenu() {
    const std::span<const MenuItem> items = menu_.items();
    const Toolbar bar = toolbar();
    const auto count = static_cast<int>(items.size());
    bool same = bar.buttonCount() == count;
    for (int i = 0; same && i < count; ++i) {
        same = bar.button(i)->text == items[static_cast<std::size_t>(i)].text;
    }
    if (same) return;
    while (bar.buttonCount() > 0) bar.deleteButton(0);
    for (int i = 0; i < count; ++i) {
        bar.addButton({.command = i,
                       .style = TBSTYLE_AUTOSIZE,
                       .text = items[static_cast<std::size_t>(i)].text});
    }
}

Answer CommandBar::created() {
    keys_.emplace([this](const MSG& message) { return seeKey(message); });
    return passOn();
}

Answer CommandBar::paint(DC*) {
    followMenu();
    return passOn();
}

// Mouse and keyboard

void CommandBar::press(unsigned, POINT mouse) {
    open(toolbar().hitTest(mouse), false);
}

Answer CommandBar::pressKey(int key, LPARAM) {
    switch (key) {
        case VK_DOWN:
        case VK_RETURN:
        case VK_SPACE:
            open(toolbar().hotItem(), true);
            return 0;
        case VK_ESCAPE:
        case VK_TAB:
            leave();
            return 0;
        default:
            return passOn();
    }
}

Answer CommandBar::type(char16_t letter) {
    if (!openByLetter(letter)) MessageBeep();
    return 0;
}

bool CommandBar::seeKey(const MSG& message) {
    const bool down = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    const bool inFrame = GetTopLevelWindow(message.window) == GetTopLevelWindow(hwnd());
    const auto key = static_cast<int>(message.wparam);
    const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    // After Alt+Tab, nobody here has heard that Alt is up again.
    if (isKey && !inFrame) altAlone_ = false;
    if (!inFrame || !isKey) return false;
    if (message.message == WM_SYSCHAR) return openByLetter(static_cast<char16_t>(key));
    const bool enters = (down && key == VK_F10 && !isKeyDown(VK_SHIFT)) ||
                        (message.message == WM_SYSKEYUP && key == VK_MENU && altAlone_);
    altAlone_ = down && key == VK_MENU;
    if (enters) GetFocus() == hwnd() ? leave() : enter();
    return enters;
}

void CommandBar::enter() {
    focusBefore_ = GetFocus();
    SendMessage(hwnd(), WM_CHANGEUISTATE, MAKELONG(UIS_CLEAR, UISF_HIDEFOCUS | UISF_HIDEACCEL));
    SetFocus(hwnd());
}

void CommandBar::leave() {
    if (GetFocus() == hwnd()) SetFocus(std::exchange(focusBefore_, HWND()));
}

// Opening

bool CommandBar::openByLetter(char16_t letter) {
    const std::span<const MenuItem> items = menu_.items();
    const auto named = std::ranges::find_if(
        items, [letter](const MenuItem& item) { return hasMnemonic(item.text, letter); });
    if (named == items.end()) return false;
    open(static_cast<int>(named - items.begin()), true);
    return true;
}

void CommandBar::open(int index, bool byKeyboard) {
    UINT chosen = 0;
    next_ = {index, byKeyboard};
    while (next_.index != kNone && !chosen) {
        open_ = std::exchange(next_, {});
        followMenu();
        if (open_.index >= toolbar().buttonCount()) break;
        chosen = chooseFromOpen();
    }
    leave();
    if (chosen) PostMessage(frame(), WM_COMMAND, chosen);
}

UINT CommandBar::chooseFromOpen() {
    const int index = open_.index;
    const MenuItem item = menu_.items()[static_cast<std::size_t>(index)];
    if (!item.popup) return item.id;
    toolbar().pressButton(index);
    SendMessage(frame(), WM_MENUSELECT, MAKELONG(static_cast<WORD>(index), MF_POPUP | MF_HILITE),
                menu_.handle().lparam());
    MenuTracker tracker(frame(), true, [this](const MSG& message) { return goOn(message); });
    const RECT button = MapWindowRect(hwnd(), {}, toolbar().itemRect(index));
    const int chosen = tracker.run(item.popup, button, index, open_.byKeyboard);
    toolbar().pressButton(index, false);
    return static_cast<UINT>(chosen);
}

bool CommandBar::goOn(const MSG& message) {
    const int count = toolbar().buttonCount();
    if (message.message == WM_KEYDOWN) {
        const int step = message.wparam == VK_LEFT ? count - 1 : 1;
        next_ = {(open_.index + step) % count, true};
        return true;
    }
    const int button = toolbar().hitTest(ScreenToClient(hwnd(), message.point));
    if (message.message == WM_MOUSEMOVE) {
        if (button == kNone || button == open_.index) return false;
        next_ = {button, false};
        return true;
    }
    // A second press closes the menu.
    return button == open_.index;
}

}  // namespace tovan
