#include "platform/dialogs/modal_run.h"

#include <algorithm>
#include <vector>

#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/internal/window_thread.h"

namespace tovan {

namespace {

/// From the oldest to the newest.
thread_local std::vector<ModalRun*> runs;

}  // namespace

OwnerPause::OwnerPause(HWND owner) {
    // Whoever holds the mouse would keep it from the dialog.
    if (const HWND holder = GetCapture()) SendMessage(holder, WM_CANCELMODE);
    pause_.emplace(GetTopLevelWindow(owner));
}

bool waitForUser() {
    if (!currentStack()) return true;
    const bool isFree =
        MessageLoop::runUntil([] { return !ModalRun::openDialog() && !isUserOccupied(); });
    comesByItself();
    return isFree;
}

ModalRun::ModalRun(HWND dialog, HWND owner) : dialog_(dialog), owner_(GetTopLevelWindow(owner)) {
    runs.push_back(this);
}

ModalRun::~ModalRun() {
    std::erase(runs, this);
}

ModalRun* ModalRun::of(HWND dialog) {
    const auto run = std::ranges::find(runs, dialog, &ModalRun::dialog_);
    return run == runs.end() ? nullptr : *run;
}

HWND ModalRun::openDialog() {
    for (auto run = runs.rbegin(); run != runs.rend(); ++run) {
        const HWND dialog = (*run)->dialog_;
        if (IsWindowVisible(dialog) && IsWindowEnabled(dialog)) return dialog;
    }
    return {};
}

HWND ModalRun::ownerFor(HWND wanted) {
    const HWND frame = GetTopLevelWindow(wanted);
    if (!IsWindow(wanted) || IsWindowEnabled(frame)) return wanted;
    HWND last = frame;
    for (const ModalRun* run : runs) {
        if (run->owner_ == last && IsWindowVisible(run->dialog_)) last = run->dialog_;
    }
    if (last != frame) return last;
    // It may wait for the end of something that has a dialog elsewhere.
    const HWND open = openDialog();
    return open ? open : wanted;
}

bool ModalRun::isOver() const {
    if (!result_ && IsWindow(dialog_)) return false;
    return !std::ranges::count(runs, dialog_, &ModalRun::owner_) &&
           !std::ranges::count(WindowThread::current().handling, dialog_);
}

int ModalRun::untilEnd() {
    if (!result_ && IsWindow(dialog_)) ShowWindow(dialog_, Show::show);
    MessageLoop::runUntil([this] { return isOver(); });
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
