/*
 * Keeps a row of buttons and turns mouse and keyboard into commands for the parent. hot_ is the
 * button being worked on, pressed_ the one held by the mouse; both are indexes and are reset when
 * buttons are added or removed. A press captures the mouse and a release on the same button calls
 * click(), while a press that drops down goes to open(). Keys move hot_ with neighbour() and use
 * the same two methods. States are set by command, so buttons need commands of their own.
 */
#include "platform/controls/internal/toolbar_control.h"

#include <algorithm>
#include <utility>

#include "platform/window/input.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

const ControlClass<ToolbarControl> kToolbarClass({.className = u"ToolbarWindow32"});

/// The text as it is read, without what marks letters.
std::u16string withoutPrefixes(std::u16string_view text) {
    std::u16string read;
    // "&Save" is read as "Save" and "A && B" as "A & B"; a single mark at the end is dropped.
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && ++i == text.size()) break;
        read += text[i];
    }
    return read;
}

}  // namespace

const MessageMap& ToolbarControl::messages() const {
    using Bar = ToolbarControl;
    static const MessageMap map{
        {
            onRequest(TB_BUTTONCOUNT, &Bar::count),
            onRequest(TB_GETBUTTON, &Bar::find),
            onRequest(TB_COMMANDTOINDEX, &Bar::indexOf),
            onRequest(TB_INSERTBUTTON, &Bar::insertButton),
            onRequest(TB_DELETEBUTTON, &Bar::deleteButton),
            onRequest(TB_SETSTATEBIT, &Bar::setStateBit),
            onRequest(TB_GETITEMRECT, &Bar::itemRect),
            onRequest(TB_HITTEST, &Bar::hitTest),
            onRequest(TB_GETHOTITEM, &Bar::hotItem),
            onRequest(TB_SETHOTITEM, &Bar::setHotItem),
            onRequest(TB_SETIMAGELIST, &Bar::setImageList),
            onRequest(TB_GETBUTTONSIZE, &Bar::buttonSize),
            onRequest(TB_SETBUTTONSIZE, &Bar::setButtonSize),
            onRequest(TB_SETBUTTONWIDTH, &Bar::setButtonWidth),
            onRequest(TB_SETBITMAPSIZE, &Bar::setBitmapSize),
            onRequest(TB_AUTOSIZE, &Bar::autoSize),
            onRequest(TB_GETTEXTROWS, &Bar::textRows),
            onRequest(TB_SETMAXTEXTROWS, &Bar::setMaxTextRows),
            onRequest(TB_SETEXTENDEDSTYLE, &Bar::setExtendedStyle),

            on<WM_DESTROY>(&Bar::ended),
            onNotify(TTN_GETDISPINFO, &Bar::supplyTip),
            on<WM_NOTIFY>(&Bar::tellOwner),
            on<WM_ERASEBKGND>(&Bar::erase),
            on<WM_MOUSEMOVE>(&Bar::followMouse),
            on<WM_MOUSELEAVE>(&Bar::mouseLeft),
            on<WM_LBUTTONDOWN>(&Bar::press),
            on<WM_LBUTTONUP>(&Bar::release),
            on<WM_CAPTURECHANGED>(&Bar::loseMouse),
            on<WM_KEYDOWN>(&Bar::pressKey),
            on<WM_GETDLGCODE>(&Bar::wantedKeys),
            on<WM_SETFOCUS>(&Bar::focusCame),
            on<WM_KILLFOCUS>(&Bar::focusLeft),
        },
        commonMessages(),
    };
    return map;
}

// Buttons

const TBBUTTON* ToolbarControl::find(int index) {
    // The pointer holds only until buttons are added or removed.
    return index >= 0 && index < count() ? &buttons_[static_cast<std::size_t>(index)] : nullptr;
}

int ToolbarControl::indexOf(int command) {
    const auto found = std::ranges::find_if(buttons_, [command](const TBBUTTON& button) {
        return button.command == command && !(button.style & TBSTYLE_SEP);
    });
    return found == buttons_.end() ? -1 : static_cast<int>(found - buttons_.begin());
}

void ToolbarControl::insertButton(int index, const TBBUTTON& button) {
    // A negative index appends, and one too large is cut to the end.
    const int place = index < 0 ? count() : std::min(index, count());
    buttons_.insert(buttons_.begin() + place, button);
    buttonsChanged();
}

void ToolbarControl::deleteButton(int index) {
    if (!find(index)) return;
    buttons_.erase(buttons_.begin() + index);
    buttonsChanged();
}

void ToolbarControl::buttonsChanged() {
    // After the change an index could mean another button; -1 stands for none.
    hot_ = pressed_ = -1;
    redraw();
}

void ToolbarControl::setStateBit(int command, UINT bit, bool set) {
    const int index = indexOf(command);
    if (index < 0) return;
    UINT& state = buttons_[static_cast<std::size_t>(index)].state;
    state = set ? state | bit : state & ~bit;
    redraw();
}

bool ToolbarControl::canPress(int index) {
    const TBBUTTON* button = find(index);
    return button && !(button->style & TBSTYLE_SEP) && button->state & TBSTATE_ENABLED &&
           !(button->state & TBSTATE_HIDDEN);
}

// Mouse

void ToolbarControl::setHotItem(int index) {
    // Separators and buttons that are disabled, hidden or missing become none, so callers may pass
    // on what hitTest() or neighbour() gives them.
    const int hot = canPress(index) ? index : -1;
    if (std::exchange(hot_, hot) != hot) redraw();
}

Answer ToolbarControl::followMouse(unsigned keys, POINT point) {
    const int index = hitTest(point);
    // What the keyboard works on stays where it is while the mouse is elsewhere.
    if (index >= 0 || !focused()) setHotItem(index);
    showTip(index, {window(), WM_MOUSEMOVE, keys, toParam(point)});
    return passOn();
}

Answer ToolbarControl::mouseLeft() {
    if (!focused()) setHotItem(-1);
    return passOn();
}

void ToolbarControl::press(unsigned, POINT point) {
    const int index = hitTest(point);
    if (!canPress(index)) return;
    setHotItem(index);
    // opensAt() and open() use the button without a test of their own and rely on canPress()
    // above.
    if (opensAt(index, point)) return open(index);
    pressed_ = index;
    // With the capture, the release arrives here even if the mouse has left the bar.
    SetCapture(window());
    redraw();
}

void ToolbarControl::release(unsigned, POINT point) {
    // Copied, because ReleaseCapture() sends WM_CAPTURECHANGED at once and loseMouse() resets
    // pressed_. A release elsewhere gives up the press without a click.
    const int pressed = pressed_;
    if (pressed < 0) return;
    ReleaseCapture();
    if (hitTest(point) == pressed) click(pressed);
}

void ToolbarControl::loseMouse() {
    pressed_ = -1;
    redraw();
}

bool ToolbarControl::opensAt(int index, POINT point) {
    const UINT style = find(index)->style;
    const bool atArrow = point.x >= itemRect(index).right - kArrowWidth;
    return style & BTNS_WHOLEDROPDOWN || (style & TBSTYLE_DROPDOWN && atArrow);
}

// Tips

void ToolbarControl::showTip(int index, const MSG& move) {
    const TBBUTTON* button = find(index);
    if (!button || button->style & TBSTYLE_SEP || !has(TBSTYLE_TOOLTIPS)) return;
    if (!tip_.hwnd()) tip_ = ToolTip::create(window());
    // LPSTR_TEXTCALLBACK makes the tip ask for the text when it is about to show, which leads to
    // supplyTip(); the command as id finds the button again there.
    const TOOLINFO tool{.window = window(),
                        .id = static_cast<WPARAM>(button->command),
                        .rect = itemRect(index),
                        .text = LPSTR_TEXTCALLBACK};
    // One tool is registered at a time, and it is replaced only if the button or its place has
    // changed. Deleting it at each move would take the tip away.
    if (tool.id != tool_.id || tool.rect != tool_.rect) {
        tip_.deleteTool(std::exchange(tool_, tool));
        tip_.addTool(tool);
    }
    tip_.relay(move);
}

void ToolbarControl::supplyTip(NMTTDISPINFO& tip) {
    const int index = indexOf(static_cast<int>(tip.idFrom));
    // The owner is asked first; the button's own text serves only if the tip is still empty.
    tellOwner(static_cast<int>(tip.idFrom), tip);
    const TBBUTTON* button = find(index);
    // A text that has no room on its button is still of use.
    if (tip.text.empty() && button && !showsText(*button)) tip.text = withoutPrefixes(button->text);
}

LRESULT ToolbarControl::tellOwner(int id, NMHDR& record) {
    return SendMessage(parent(), WM_NOTIFY, static_cast<WPARAM>(id),
                       reinterpret_cast<LPARAM>(&record));
}

Answer ToolbarControl::ended() {
    DestroyWindow(tip_);
    return passOn();
}

// Keyboard

Answer ToolbarControl::focusCame() {
    // A button that is hot already, as after a press of the mouse, stays so.
    if (hot_ < 0) setHotItem(neighbour(-1, 1));
    return passOn();
}

Answer ToolbarControl::focusLeft() {
    setHotItem(-1);
    return passOn();
}

int ToolbarControl::neighbour(int from, int step) {
    // Passes over what cannot be pressed and does not wrap: with nothing found it returns where it
    // began. That may be -1 or count(), which setHotItem() turns into none.
    for (int index = from + step; index >= 0 && index < count(); index += step) {
        if (canPress(index)) return index;
    }
    return from;
}

Answer ToolbarControl::pressKey(int key, LPARAM) {
    const TBBUTTON* button = find(hot_);
    switch (key) {
        case VK_LEFT:
        case VK_UP:
            setHotItem(neighbour(hot_, -1));
            return 0;
        case VK_DOWN:
            if (button && opens(*button)) {
                open(hot_);
                return 0;
            }
            [[fallthrough]];
        case VK_RIGHT:
            setHotItem(neighbour(hot_, 1));
            return 0;
        case VK_HOME:
            setHotItem(neighbour(-1, 1));
            return 0;
        case VK_END:
            setHotItem(neighbour(count(), -1));
            return 0;
        case VK_SPACE:
        case VK_RETURN:
            // A button that drops down as a whole opens; one with a separate arrow is clicked.
            if (button && button->style & BTNS_WHOLEDROPDOWN) {
                open(hot_);
            } else if (button) {
                click(hot_);
            }
            return 0;
        default:
            return passOn();
    }
}

// What buttons do

void ToolbarControl::open(int index) {
    // Kept by value, as the owner may change the buttons while notify() runs. setStateBit() looks
    // the command up again and does nothing if it is gone.
    const int command = find(index)->command;
    setStateBit(command, TBSTATE_PRESSED, true);
    NMTOOLBAR record{.command = command, .rect = itemRect(index)};
    notify(TBN_DROPDOWN, record);
    setStateBit(command, TBSTATE_PRESSED, false);
}

void ToolbarControl::click(int index) {
    // A copy, so that state is still what it was before releaseGroup() clears the checks.
    const auto [image, command, state, style, param, text] = *find(index);
    if (style & TBSTYLE_CHECK) {
        const bool grouped = style & TBSTYLE_GROUP;
        if (grouped) releaseGroup(index);
        // In a group the clicked button ends up checked even if it was before; on its own it
        // toggles.
        setStateBit(command, TBSTATE_CHECKED, grouped || !(state & TBSTATE_CHECKED));
    }
    // Sent last, so that the parent finds the new check state.
    SendMessage(parent(), WM_COMMAND, LOWORD(static_cast<std::uintptr_t>(command)),
                window().lparam());
}

void ToolbarControl::releaseGroup(int index) {
    const auto grouped = [this](int other) {
        const TBBUTTON* button = find(other);
        return button && button->style & TBSTYLE_GROUP;
    };
    // A group is a run of neighbours with the style: if 2 to 4 have it, a click on 4 goes back to
    // 2 and clears 2, 3 and 4. find() gives null beyond either end, which stops both loops.
    int first = index;
    while (grouped(first - 1)) --first;
    for (int each = first; grouped(each); ++each)
        setStateBit(find(each)->command, TBSTATE_CHECKED, false);
}

}  // namespace tovan
