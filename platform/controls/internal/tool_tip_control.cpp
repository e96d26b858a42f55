/*
 * Shows a tip once the mouse has rested on a registered tool. Messages come from the message
 * filter or by TTM_RELAYEVENT and meet in see(), which finds the tool and gives its name to
 * moveTo(). That starts a timer, and tick() fetches the text and shows it. tool_ and waiting_ hold
 * the progress: no tool, waiting on one, or done with it. The current tool is kept by name and not
 * by position, as tools_ may change in between.
 */
#include "platform/controls/internal/tool_tip_control.h"

#include <algorithm>

#include "platform/base/code_page.h"
#include "platform/base/time.h"
#include "platform/controls/internal/popup.h"
#include "platform/controls/row_look.h"
#include "platform/window/input.h"

namespace tovan {

namespace {

const ControlClass<ToolTipControl> kToolTipClass({.className = u"tooltips_class32",
                                                  .style = CS_DROPSHADOW});

constexpr WPARAM kTimer = 1;
/// The mouse has to rest for so long; on its way from tool to tool it takes less.
constexpr DWORD kRest = 500;
constexpr DWORD kShortRest = 60;
constexpr DWORD kOnTheWay = 500;

constexpr SIZE kTipPadding{10, 6};
/// Below the arrow of the mouse.
constexpr LONG kBelowMouse = 20;

/// Asks the owner of a tool in one of the two ways.
template <class Record>
auto ask(NotifyCode<Record> code, HWND tip, HWND owner, WPARAM id, UINT flags) {
    Record record;
    record.hwndFrom = tip;
    record.idFrom = id;
    record.code = code;
    record.flags = flags;
    SendMessage(owner, WM_NOTIFY, id, reinterpret_cast<LPARAM>(&record));
    return record.text;
}

}  // namespace

ToolTipControl::ToolTipControl(HWND window)
    : Control(window), mouse_([this](MSG& message) {
          see(message, false);
          return false;
      }) {}

const MessageMap& ToolTipControl::messages() const {
    using Tip = ToolTipControl;
    static const MessageMap map{
        {
            on<WM_CREATE>(&Tip::created),
            on<WM_NCHITTEST>(&Tip::hitTest),
            on<WM_TIMER>(&Tip::tick),
            onRequest(TTM_ADDTOOL, &Tip::addTool),
            onRequest(TTM_DELTOOL, &Tip::deleteTool),
            onRequest(TTM_UPDATETIPTEXT, &Tip::updateText),
            onRequest(TTM_RELAYEVENT, &Tip::relay),
            onRequest(TTM_SETMAXTIPWIDTH, &Tip::setMaxWidth),
        },
        commonMessages(),
    };
    return map;
}

Answer ToolTipControl::created() {
    ModifyStyle(window(), 0, WS_POPUP);
    ModifyStyleEx(window(), 0,
                  WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TRANSPARENT);
    return passOn();
}

// Tools

ToolTipControl::Name ToolTipControl::nameOf(const TOOLINFO& info) {
    // With TTF_IDISHWND the id is the handle of the tool's own window, and part 0 stands for the
    // whole of it.
    if (info.flags & TTF_IDISHWND) return {HWND::from(info.id), 0};
    return {info.window, info.id};
}

bool ToolTipControl::Tool::isAt(HWND window, POINT point) const {
    return window == name.window && (flags & TTF_IDISHWND || rect.contains(point));
}

bool ToolTipControl::Tool::isPassedAt(HWND parent, POINT point) const {
    // The parent gets the mouse messages of such a child, so the point is turned into screen
    // coordinates and compared with the child's place.
    if (!(flags & TTF_IDISHWND) || GetParent(name.window) != parent) return false;
    const POINT screen = ClientToScreen(parent, point);
    return IsWindowVisible(name.window) && GetWindowRect(name.window).contains(screen) &&
           (!IsWindowEnabled(name.window) ||
            SendMessage(name.window, WM_NCHITTEST, 0, toParam(screen)) == HTTRANSPARENT);
}

std::vector<ToolTipControl::Tool>::iterator ToolTipControl::find(const Name& name) {
    return std::ranges::find(tools_, name, &Tool::name);
}

bool ToolTipControl::addTool(const TOOLINFO& info) {
    const Name name = nameOf(info);
    // Adding a name again replaces the tool instead of doubling it, and tools whose windows are
    // gone are dropped on the way.
    std::erase_if(
        tools_, [&](const Tool& tool) { return tool.name == name || !IsWindow(tool.name.window); });
    if (!IsWindow(name.window)) return false;
    // Text and onDemand are filled in by updateText(), which finds the new entry by its name.
    tools_.push_back({name, info.flags, info.window, info.id, info.rect, {}, false});
    updateText(info);
    return true;
}

void ToolTipControl::deleteTool(const TOOLINFO& info) {
    const Name name = nameOf(info);
    std::erase_if(tools_, [&](const Tool& tool) { return tool.name == name; });
    if (tool_ == name) moveTo(std::nullopt);
}

void ToolTipControl::updateText(const TOOLINFO& info) {
    const auto tool = find(nameOf(info));
    if (tool == tools_.end()) return;
    tool->text = info.text;
    tool->onDemand = isOnDemand(info.text);
    // A copy is passed, since textOf() may ask the owner, who may change tools_ meanwhile.
    if (tool_ == tool->name && IsWindowVisible(window())) show(textOf(Tool(*tool)));
}

// The mouse

void ToolTipControl::see(const MSG& message, bool relayed) {
    const bool isMouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
    if (message.message == WM_MOUSELEAVE) return moveTo(std::nullopt);
    if (message.message == WM_KEYDOWN || (isMouse && message.message != WM_MOUSEMOVE)) {
        // Who works with the tool needs no tip until they come back to it.
        hide();
        return;
    }
    if (message.message != WM_MOUSEMOVE) return;
    const POINT point = pointFromParam(message.lparam);
    // Children that let the mouse through go first, or a tool that covers the whole parent would
    // hide theirs.
    auto tool = std::ranges::find_if(
        tools_, [&](const Tool& each) { return each.isPassedAt(message.window, point); });
    if (tool == tools_.end()) {
        tool = std::ranges::find_if(
            tools_, [&](const Tool& each) { return each.isAt(message.window, point); });
    }
    if (tool == tools_.end()) return moveTo(std::nullopt);
    // The owner will tell of it.
    if (!relayed && !(tool->flags & TTF_SUBCLASS)) return;
    // Asks for the WM_MOUSELEAVE that takes the tip away.
    TrackMouseEvent(message.window);
    moveTo(tool->name);
}

void ToolTipControl::moveTo(const std::optional<Name>& tool) {
    // A move on the same tool while waiting starts the time again, so the mouse really has to
    // rest. Once the tip has been shown, or hidden by a click or key, further moves there change
    // nothing.
    if (tool == tool_ && !waiting_) return;
    if (tool != tool_) hide();
    tool_ = tool;
    // Has to follow hide(), which clears it.
    waiting_ = tool.has_value();
    // lastShown_ is when a tip last vanished, and hide() may just have set it. If that was at
    // 10000, a tool reached at 10300 waits 60 ms and one at 10600 the full 500. The unsigned
    // difference stays right when the tick count wraps.
    const bool onTheWay = lastShown_ != 0 && GetTickCount() - lastShown_ < kOnTheWay;
    if (waiting_) SetTimer(window(), kTimer, onTheWay ? kShortRest : kRest);
}

void ToolTipControl::tick() {
    // A Windows timer repeats until it is killed.
    KillTimer(window(), kTimer);
    if (!std::exchange(waiting_, false) || !tool_) return;
    const auto tool = find(*tool_);
    if (tool == tools_.end() || !IsWindowVisible(tool->name.window)) return;
    const bool inFront = GetTopLevelWindow(tool->name.window) == GetActiveWindow();
    if (!inFront && !has(TTS_ALWAYSTIP)) return;
    // Whoever is asked may take the tool away.
    const std::u16string text = textOf(Tool(*tool));
    if (tool_ && !text.empty()) show(text);
}

// The tip

std::u16string ToolTipControl::textOf(const Tool& tool) {
    if (!tool.onDemand) return tool.text;
    // The ANSI question follows only when the Unicode one brings no text.
    std::u16string text = ask(TTN_GETDISPINFO, window(), tool.owner, tool.id, tool.flags);
    if (!text.empty()) return text;
    return fromAnsi(ask(TTN_GETDISPINFOA, window(), tool.owner, tool.id, tool.flags));
}

unsigned ToolTipControl::textFormat() const {
    return DT_NOPREFIX | (maxWidth_ > 0 ? DT_WORDBREAK : 0U);
}

void ToolTipControl::show(const std::u16string& text) {
    SetWindowText(window(), text);
    MemoryDC dc;
    dc.SelectFont(tipFont());
    const SIZE room = dc.MeasureText(text, {0, 0, maxWidth_, 0}, textFormat()).size();
    // A text of 80 by 16 makes a tip of 100 by 28.
    const SIZE size{room.cx + 2 * kTipPadding.cx, room.cy + 2 * kTipPadding.cy};
    const RECT mouse = RECT::at(GetCursorPos(), {0, kBelowMouse});
    MoveWindow(window(), placePopup(mouse, size, PopupSide::below));
    roundPopup(window());
    ShowWindow(window(), Show::noActivate);
    redraw();
}

void ToolTipControl::hide() {
    KillTimer(window(), kTimer);
    waiting_ = false;
    // ShowWindow() tells whether the tip was visible, so hiding a hidden one leaves the time
    // alone.
    if (ShowWindow(window(), Show::hide)) lastShown_ = GetTickCount();
}

void ToolTipControl::paint(DC& dc) {
    const RECT area = client();
    paintPopup(dc, area, GetSysColor(SysColor::infoBackground));
    // Font and format have to be those that show() measured with, or the text would not fit the
    // window.
    dc.SelectFont(tipFont());
    dc.SetTextColor(GetSysColor(SysColor::infoText));
    dc.DrawText(text(), area.grownBy(-kTipPadding.cx, -kTipPadding.cy), textFormat());
}

Font ToolTipControl::tipFont() const {
    return font() ? font() : look::quietFont(Font::system());
}

}  // namespace tovan
