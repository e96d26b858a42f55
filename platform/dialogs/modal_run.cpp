#include "platform/dialogs/modal_run.h"

#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/internal/window_thread.h"

namespace tovan {

OwnerPause::OwnerPause(HWND owner) : focus_(GetFocus()), owner_(GetTopLevelWindow(owner)) {
    // Whoever holds the mouse would keep it from the dialog.
    if (const HWND holder = GetCapture()) SendMessage(holder, WM_CANCELMODE);
    if (EnableWindow(owner_, false)) owner_ = {};
}

OwnerPause::~OwnerPause() {
    EnableWindow(owner_, true);
    if (IsWindow(focus_)) SetFocus(focus_);
}

thread_local ModalRun* ModalRun::innermost_ = nullptr;

ModalRun::ModalRun(HWND dialog) : dialog_(dialog), outer_(innermost_) {
    innermost_ = this;
}

ModalRun::~ModalRun() {
    innermost_ = outer_;
}

ModalRun* ModalRun::of(HWND dialog) {
    ModalRun* run = innermost_;
    while (run && run->dialog_ != dialog) run = run->outer_;
    return run;
}

HWND ModalRun::ownerFor(HWND wanted) {
    const bool waits = IsWindow(wanted) && !IsWindowEnabled(GetTopLevelWindow(wanted));
    return waits && innermost_ && IsWindowVisible(innermost_->dialog_) ? innermost_->dialog_
                                                                       : wanted;
}

int ModalRun::untilEnd() {
    const auto ended = [this] { return result_ || !IsWindow(dialog_); };
    if (!ended()) ShowWindow(dialog_, Show::show);
    MessageLoop::runUntil(ended);
    return result_.value_or(IDCANCEL);
}

void EndDialog(HWND dialog, int result) {
    // The dialog's thread runs it.
    with(dialog, [&](WindowData&) {
        if (ModalRun* run = ModalRun::of(dialog)) {
            run->end(result);
        } else {
            DestroyWindow(dialog);
        }
    });
}

}  // namespace tovan
