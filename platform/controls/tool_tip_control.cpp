/*
 * Shows a short text in a popup window once the mouse has rested on a registered tool, and hides
 * it when the mouse goes elsewhere, the user acts or the time is up. A message filter feeds
 * follow(), which turns messages into mouseOver() or hide(). mouseOver() keeps the tool in over_
 * and starts a timer, whose end leads through timeIsOver() to show(). The same timer later limits
 * how long the tip stays, so shown_ decides what its end means. show() gets the text, measures it
 * and places the window; paint() draws what show() left in text_.
 */
#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "platform/base/time.h"
#include "platform/controls/control.h"
#include "platform/controls/popup.h"
#include "platform/controls/tool_tip.h"
#include "platform/window/input.h"

namespace tovan {

namespace {

/// In milliseconds. Whoever goes from one tool straight to the next is already reading.
constexpr DWORD kDelay = 500;
constexpr DWORD kNextDelay = 100;
// Counted from hiddenAt_: a tool entered 200 ms after a tip went away waits kNextDelay, one
// entered after 300 ms waits the full kDelay.
constexpr DWORD kReading = 300;
constexpr DWORD kShown = 10000;

constexpr SIZE kPadding{9, 6};
/// Of the mouse pointer, which must not cover the text.
constexpr SIZE kPointer{12, 20};

class ToolTipControl final : public Control {
  public:
    using Control::Control;

  private:
    struct Tool {
        HWND window;
        HWND owner;
        /// None is asked for when it is needed.
        std::optional<std::u16string> text;
    };

    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    bool add(const TOOLINFO& info);
    void remove(HWND window);
    void updateText(HWND window, std::u16string_view text);
    void setMaxWidth(int width) { maxWidth_ = width; }

    /// Sees all messages of the thread, so that tools need not tell of the mouse.
    void follow(const MSG& message);
    void mouseOver(HWND window);
    void timeIsOver();
    void show();
    void hide();
    std::u16string textFor(const Tool& tool) const;
    Tool* find(HWND window);

    // The filter gives false for every message, whatever follow() has made of it.
    MessageFilter filter_{[this](MSG& message) {
        follow(message);
        return false;
    }};
    std::vector<Tool> tools_;
    std::u16string text_;
    int maxWidth_ = 400;
    /// The tool that the mouse is over.
    HWND over_;
    bool shown_ = false;
    DWORD hiddenAt_ = 0;
};

const ControlClass<ToolTipControl> kClass({.className = u"tooltips_class32",
                                           .style = CS_DROPSHADOW});

const MessageMap& ToolTipControl::messages() const {
    static const MessageMap map(
        {
            onRequest(TTM_ADDTOOL, &ToolTipControl::add),
            onRequest(TTM_DELTOOL, &ToolTipControl::remove),
            onRequest(TTM_UPDATETIPTEXT, &ToolTipControl::updateText),
            onRequest(TTM_SETMAXTIPWIDTH, &ToolTipControl::setMaxWidth),
            on<WM_TIMER>(&ToolTipControl::timeIsOver),
        },
        commonMessages());
    return map;
}

// Tools

ToolTipControl::Tool* ToolTipControl::find(HWND window) {
    const auto found = std::ranges::find(tools_, window, &Tool::window);
    return found == tools_.end() ? nullptr : &*found;
}

bool ToolTipControl::add(const TOOLINFO& info) {
    // The old entry of the same window goes first, so a window has one entry at most. Entries of
    // destroyed windows are cleared out along the way, as nothing else removes them unasked.
    std::erase_if(tools_, [&](const Tool& tool) {
        return tool.window == info.window || !IsWindow(tool.window);
    });
    if (!IsWindow(info.window)) return false;
    tools_.push_back({info.window, info.owner, std::nullopt});
    updateText(info.window, info.text);
    return true;
}

void ToolTipControl::remove(HWND window) {
    std::erase_if(tools_, [&](const Tool& tool) { return tool.window == window; });
    if (window == over_) hide();
}

void ToolTipControl::updateText(HWND window, std::u16string_view text) {
    Tool* const tool = find(window);
    if (!tool) return;
    // Left empty, the text is asked for at each show(). isOnDemand() goes by the address, so an
    // ordinary text is stored whatever it says.
    tool->text.reset();
    if (!isOnDemand(text)) tool->text = text;
    // A tip on screen is measured and placed anew, and its time starts again.
    if (shown_ && window == over_) show();
}

std::u16string ToolTipControl::textFor(const Tool& tool) const {
    if (tool.text) return *tool.text;
    // Lives on the stack, which is enough because SendMessage returns only after the owner has
    // dealt with it. An owner that fills in nothing leaves the text empty, and show() then hides
    // the tip.
    NMTTDISPINFO question;
    question.code = TTN_GETDISPINFO;
    question.hwndFrom = window();
    question.idFrom = tool.window.wparam();
    SendMessage(tool.owner, WM_NOTIFY, question.idFrom, reinterpret_cast<LPARAM>(&question));
    return question.text;
}

// Mouse

void ToolTipControl::follow(const MSG& message) {
    switch (message.message) {
        case WM_MOUSEMOVE:
            return mouseOver(message.window);
        case WM_MOUSELEAVE:
            // A late message from a window left earlier must not end the tip of the tool entered
            // since.
            if (message.window == over_) mouseOver({});
            return;
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
        case WM_MOUSEWHEEL:
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            // What the user does counts more; the tip comes again with the mouse.
            return hide();
        default:
            return;
    }
}

void ToolTipControl::mouseOver(HWND window) {
    // Moves within one tool end here, so they neither restart the delay nor bring back a tip that
    // a key or click has hidden.
    if (window == over_) return;
    // Must come before the delay is chosen: going straight from a visible tip to the next tool
    // sets hiddenAt_ just now, which gives the short delay.
    hide();
    over_ = find(window) ? window : HWND();
    if (!over_) return;
    // One request brings one WM_MOUSELEAVE, so it is made again on each entry.
    TrackMouseEvent(over_);
    const bool reading = GetTickCount() - hiddenAt_ < kReading;
    SetTimer(this->window(), 1, reading ? kNextDelay : kDelay);
}

void ToolTipControl::timeIsOver() {
    if (shown_) return hide();
    show();
}

void ToolTipControl::hide() {
    KillTimer(window(), 1);
    // Only a tip that was really up sets the time. Otherwise the hide() in mouseOver() would make
    // every tool look like the next one in a row.
    if (std::exchange(shown_, false)) hiddenAt_ = GetTickCount();
    ShowWindow(window(), Show::hide);
}

void ToolTipControl::show() {
    const Tool* const found = find(over_);
    if (!found || !IsWindowVisible(over_)) return hide();
    // The owner may take the tool away while it is asked.
    const Tool tool = *found;
    text_ = textFor(tool);
    // Looked up again by window, since the answer may have changed tools_ and left the earlier
    // pointer dangling. The copy keeps the window to look for.
    if (text_.empty() || !find(tool.window)) return hide();

    MemoryDC dc;
    const SIZE text =
        dc.MeasureText(text_, {0, 0, maxWidth_, 0}, DT_WORDBREAK | DT_NOPREFIX).size();
    // A text of 200 by 16 makes a window of 218 by 28; paint() takes the same padding off again.
    const SIZE size{text.cx + 2 * kPadding.cx, text.cy + 2 * kPadding.cy};
    const RECT place = placePopup(RECT::at(GetCursorPos(), kPointer), size, PopupSide::below);
    SetWindowPos(window(), HWND_TOPMOST, place, SWP_NOACTIVATE);
    roundPopup(window());
    ShowWindow(window(), Show::noActivate);
    redraw();
    shown_ = true;
    // Takes the place of the delay timer, which has the same number.
    SetTimer(window(), 1, kShown);
}

void ToolTipControl::paint(DC& dc) {
    const RECT area = client();
    paintPopup(dc, area, GetSysColor(SysColor::infoBackground));
    dc.SetTextColor(GetSysColor(SysColor::infoText));
    // The flags must be those used for measuring in show(), or the lines would break elsewhere and
    // not fit the window.
    dc.DrawText(text_, area.grownBy(-kPadding.cx, -kPadding.cy), DT_WORDBREAK | DT_NOPREFIX);
}

}  // namespace

ToolTip ToolTip::create(HWND owner) {
    return ToolTip(CreateWindowEx({.className = u"tooltips_class32",
                                   .style = WS_POPUP,
                                   .exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                                   .parent = owner}));
}

}  // namespace tovan
