#include "launcher/panes/run/outcome_pane.h"

#include <algorithm>

#include "launcher/controls/button.h"
#include "launcher/core/suite.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/controls/button.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kLongMessage = u"outcome.long.ctl";

constexpr WPARAM kFocusTimer = 99;
constexpr DWORD kFocusDelayMilliseconds = 100;

bool focusIsUnclaimed() {
    const HWND focus = GetFocus();
    return !focus || focus == GetSuite().GetMainWindow() || !IsWindowVisible(focus);
}

}  // namespace

const MessageMap& OutcomePane::messages() const {
    static const MessageMap map(
        {
            on<WM_SHOWWINDOW>(&OutcomePane::OnShowWindow),
            on<WM_TIMER>(&OutcomePane::OnTimer),
        },
        TaskPane::messages());
    return map;
}

void OutcomePane::Attach(TaskElement* task) {
    TaskObject::Attach(task);
    isNew_ = true;
    showCategoryBackground();
}

void OutcomePane::showMessage(std::u16string_view text) {
    for (const auto id : {message_, kLongMessage}) SetWindowText(part(id), text);
    RepositionChildren();
}

void OutcomePane::RepositionChildren() {
    TaskPane::RepositionChildren();
    XMLWindow* const message = FindChildWindow(message_);
    if (!message) return;
    const XMLAttributeParser attributes(message->GetXMLNode());
    const auto font = GetSkin()->findFont(attributes.GetString(u"font"));
    if (!font) return;
    MemoryDC dc;
    dc.SelectFont(font->GetHFont());
    const RECT lines = dc.MeasureText(GetWindowText(*message), message->GetRect(), DT_WORDBREAK);
    // However much there is to say, the buttons below stay within reach.
    const int needed = std::min<int>(lines.height(), clientArea().height() / 2);
    message->setLayoutSize(
        {message->layoutSize().cx, std::max(needed, attributes.getCoordinate(u"height"))});
    if (XMLWindow* const scrolling = FindChildWindow(kLongMessage)) {
        scrolling->setLayoutSize(message->layoutSize());
        offer({kLongMessage}, lines.height() > message->layoutSize().cy);
    }
    TaskPane::RepositionChildren();
}

/// The task's own window gives up the focus only after this pane has come.
Answer OutcomePane::OnShowWindow(bool shown) {
    if (shown) SetTimer(hwnd(), kFocusTimer, kFocusDelayMilliseconds);
    return passOn();
}

void OutcomePane::OnTimer(WPARAM id) {
    if (id != kFocusTimer) return;
    KillTimer(hwnd(), kFocusTimer);
    if (!IsWindowVisible(hwnd())) return;
    const bool isDue =
        std::exchange(isNew_, false) && GetActiveWindow() == GetTopLevelWindow(hwnd());
    if (!isDue && !focusIsUnclaimed()) return;
    const HWND first =
        IsWindowVisible(part(answer_)) ? part(answer_) : GetNextDlgTabItem(hwnd(), {}, false);
    if (first) offerFocus(first);
}

bool OutcomePane::pressByEnter(const MSG& message) const {
    const bool presses = message.message == WM_KEYDOWN && message.wparam == VK_RETURN &&
                         IsChild(hwnd(), message.window) && of<TovanButton>(message.window);
    // Posted, because the answer may end this pane.
    return presses && PostMessage(message.window, BM_CLICK);
}

}  // namespace tovan::launcher
