#include "launcher/panes/run/outcome_pane.h"

#include <algorithm>

#include "launcher/controls/button.h"
#include "launcher/controls/static_text.h"
#include "launcher/core/suite.h"
#include "platform/controls/button.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// Lies over the details.
constexpr std::u16string_view kLongDetails = u"outcome.long.ctl";
constexpr int kButtonPadding = 32;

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
    const OutcomeText shown = outcomeText(text);
    SetWindowText(part(headline_), shown.headline);
    for (const auto id : {kDetails, kLongDetails}) SetWindowText(part(id), shown.details);
    RepositionChildren();
}

void OutcomePane::RepositionChildren() {
    for (const auto& child : children()) {
        if (auto* const button = dynamic_cast<TovanButton*>(child.get()))
            button->SizeWindowToText(GetWindowText(*button), kButtonPadding);
    }
    // The texts have to be as wide as they will be before their lines can be counted.
    TaskPane::RepositionChildren();
    fitHeights();
    TaskPane::RepositionChildren();
}

void OutcomePane::fitHeights() {
    const auto fit = [](TovanStaticText& label, LONG most) {
        const LONG needed = label.heightFor(label.text());
        // A window without a height would take any.
        label.setLayoutSize({label.layoutSize().cx, std::clamp<LONG>(needed, 1, most)});
        return needed <= most;
    };
    auto* const headline = child<TovanStaticText>(headline_);
    auto* const details = child<TovanStaticText>(kDetails);
    if (!headline || !details) return;
    // However much there is to say, the buttons below stay within reach.
    const LONG room = std::max<LONG>(clientArea().height() / 2, 1);
    fit(*headline, room);
    offer({kLongDetails}, !fit(*details, room));
    if (XMLWindow* const scrolling = FindChildWindow(kLongDetails))
        scrolling->setLayoutSize(details->layoutSize());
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
