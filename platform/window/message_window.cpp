/*
 * Work given to this window waits in one of two stores until a message on the window's thread
 * fetches it. A posted piece goes into a queue under the lock and is followed by one WM_WORK; a
 * delayed piece goes into a map under the number of its timer. Both handlers take the piece out of
 * its store before they run it, so it may ask for more work or destroy the window.
 */
#include "platform/window/message_window.h"

#include "platform/window/message_loop.h"

namespace tovan {

namespace {

constexpr UINT WM_WORK = WM_APP;

}  // namespace

MessageWindow::MessageWindow() {
    create({});
}

const MessageMap& MessageWindow::messages() const {
    static const MessageMap map{
        onMessage(WM_WORK, &MessageWindow::runPosted),
        on<WM_TIMER>(&MessageWindow::tick),
    };
    return map;
}

void MessageWindow::post(Work work) {
    {
        const std::scoped_lock lock(changing_);
        posted_.push_back(std::move(work));
    }
    // Sent after the piece is in the queue, so the handler finds it there. One message stands for
    // one piece.
    PostMessage(hwnd(), WM_WORK);
}

void MessageWindow::runPosted() {
    Work work;
    {
        const std::scoped_lock lock(changing_);
        if (posted_.empty()) return;
        work = std::move(posted_.front());
        posted_.pop_front();
    }
    // The lock is released by now; otherwise a piece that posts another would block on it.
    runOnOwnStack(std::move(work));
}

// Touches the map and the counter without the lock, so it belongs on the window's own thread.
// Numbers start at 1 and are not reused.
void MessageWindow::later(DWORD milliseconds, Work work) {
    timed_[++lastTimer_] = std::move(work);
    SetTimer(hwnd(), lastTimer_, milliseconds);
}

void MessageWindow::tick(WPARAM timer) {
    // A timer repeats until it is killed, and the work is to run once.
    KillTimer(hwnd(), timer);
    auto due = timed_.extract(timer);
    if (due) runOnOwnStack(std::move(due.mapped()));
}

}  // namespace tovan
