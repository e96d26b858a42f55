/*
 * Fills a pane with a centred loading text until its page comes: begin() makes the window and
 * starts a timer on the pane, whose handler has to call UpdateLoadingText() for the dots to move,
 * and end() stops the timer and hides the window.
 */
#include "launcher/panes/web/loading_label.h"

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/controls/static_text.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

void LoadingLabel::begin(HWND pane, const Font& font) {
    window_ = CreateWindowEx({.className = u"STATIC",
                              .style = WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE | SS_CENTER,
                              .parent = pane});
    if (font) SendMessage(window_, WM_SETFONT, font.handle().wparam());
    UpdateLoadingText();
    SetTimer(pane, MovingDots::kTimer, MovingDots::kStepMilliseconds);
}

void LoadingLabel::UpdateLoadingText() {
    std::u16string dots = dots_.next();
    // A centred text would jump with every dot.
    dots.resize(MovingDots::kMost, u' ');
    SetWindowText(window_, LoadResString(text::kLoading) + dots);
}

void LoadingLabel::end() {
    // The timer was set on the pane, the label's parent, so it is stopped there.
    KillTimer(GetParent(window_), MovingDots::kTimer);
    ShowWindow(window_, Show::hide);
}

}  // namespace tovan::launcher
