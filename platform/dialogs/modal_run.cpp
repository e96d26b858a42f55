/*
 * Runs modal dialogs and lets some of them vanish and return later. A ModalRun enters itself in
 * its thread's list and takes its manner from the innermost PostponableDialogs of the calling
 * stack. untilEnd() then runs messages until EndDialog() has stored a result or the window is
 * gone. putOff() only hides the dialog and sets a flag; that wakes the loop in untilEnd(), which
 * goes through comeBack() before it shows the dialog again.
 */
#include "platform/dialogs/modal_run.h"

#include <algorithm>
#include <vector>

#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_thread.h"

namespace tovan {

namespace {

/// From the oldest to the newest.
thread_local std::vector<ModalRun*> runs;
/// The innermost last.
thread_local std::vector<const PostponableDialogs*> postponable;

}  // namespace

void OwnerPause::begin(HWND owner) {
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

PostponableDialogs::PostponableDialogs(ComeBack comeBack, bool makesWay)
    : stack_(currentStack()), manner_{std::move(comeBack), makesWay} {
    postponable.push_back(this);
}

PostponableDialogs::~PostponableDialogs() {
    // Erased by value instead of popped: several stacks share this list, so the entry of another
    // one may be last.
    std::erase(postponable, this);
}

PostponableDialogs::Manner PostponableDialogs::current() {
    const void* const stack = currentStack();
    const auto last = std::find_if(postponable.rbegin(), postponable.rend(),
                                   [&](const auto* each) { return each->stack_ == stack; });
    // Without a stack of its own the manner stays empty, even if an entry with a null stack_
    // matches.
    return stack && last != postponable.rend() ? (*last)->manner_ : Manner();
}

bool putOffDialog() {
    ModalRun* const run = ModalRun::of(ModalRun::openDialog());
    return run && run->putOff();
}

ModalRun::ModalRun(HWND dialog, HWND owner, OwnerPause& pause)
    : dialog_(dialog), owner_(GetTopLevelWindow(owner)), pause_(pause) {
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

HWND ModalRun::dialogInTheWay() {
    const ModalRun* const run = of(openDialog());
    // A dialog that makes way is still in the way while it cannot be put off, as when it is an
    // inner one or already has its result.
    return run && !(run->manner_.makesWay && run->canBePutOff()) ? run->dialog_ : HWND();
}

void ModalRun::clearWay() {
    if (!dialogInTheWay()) putOffDialog();
}

HWND ModalRun::ownerFor(HWND wanted) {
    const HWND frame = GetTopLevelWindow(wanted);
    if (!IsWindow(wanted) || IsWindowEnabled(frame)) return wanted;
    HWND last = frame;
    // Follows the chain from the oldest run on: if F owns A and A owns B, `last` goes from F to A
    // to B. Hidden dialogs are passed over.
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
    // A result alone is not enough. One that is given in the dialog's own handler, or while a
    // dialog it owns still runs, takes effect when those are done.
    return !std::ranges::count(runs, dialog_, &ModalRun::owner_) &&
           !std::ranges::count(WindowThread::current().handling, dialog_);
}

int ModalRun::untilEnd() {
    while (true) {
        if (!result_ && IsWindow(dialog_)) ShowWindow(dialog_, Show::show);
        MessageLoop::runUntil([this] { return isPutOff_ || isOver(); });
        // A window that was destroyed without a result counts as cancelled.
        if (!isPutOff_) return result_.value_or(IDCANCEL);
        comeBack();
    }
}

bool ModalRun::canBePutOff() const {
    // The dialog around it would stay.
    const bool isInner = std::ranges::count(runs, owner_, &ModalRun::dialog_) > 0;
    return manner_.comeBack && !isInner && !result_;
}

bool ModalRun::putOff() {
    if (!canBePutOff()) return false;
    isPutOff_ = true;
    pause_.end();
    ShowWindow(dialog_, Show::hide);
    return true;
}

void ModalRun::comeBack() {
    // This may wait for long, and what it throws leaves untilEnd() too. The flag stays set until
    // the wait is over.
    const HWND owner = GetTopLevelWindow(manner_.comeBack());
    isPutOff_ = false;
    // WM_CLOSE leaves the answer to the dialog's own handler; untilEnd() looks for it in its next
    // round.
    if (!owner) return void(SendMessage(dialog_, WM_CLOSE));
    pause_.begin(owner);
    with(dialog_, [&](WindowData& dialog) {
        // Its user has to notice it anew.
        dialog.met = false;
        if (owner == owner_) return;
        // Both have to change together, since isOver(), ownerFor() and canBePutOff() find related
        // dialogs by owner_.
        dialog.owner = owner_ = owner;
        tellDesktop(dialog);
        CenterWindow(dialog_);
    });
}

void EndDialog(HWND dialog, int result) {
    // The dialog's thread runs it.
    with(dialog, [&](WindowData&) {
        if (ModalRun* run = ModalRun::of(dialog)) {
            // Only stores the result. The window stays until untilEnd() has returned to its
            // caller.
            run->end(result);
        } else {
            DestroyWindow(dialog);
        }
    });
}

}  // namespace tovan
