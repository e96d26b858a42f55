/*
 * Gives each thread that deals with windows its own state, made on first use and deleted when the
 * thread ends. nextMessage() draws on the queue, painting and timers in turn, and wait() sleeps
 * until one of them has something. callOnThreadOf() carries work to the thread that owns a window,
 * which is how with() reaches foreign windows.
 */
#include "platform/window/internal/window_thread.h"

#include <algorithm>

#include "platform/base/last_error.h"
#include "platform/base/time.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/picture.h"
#include "platform/window/internal/placement.h"
#include "platform/window/messages.h"
#include "platform/window/window.h"

namespace tovan {

constinit thread_local WindowThread* WindowThread::current_ = nullptr;

void WindowThread::begin() {
    struct End {
        // It stays current meanwhile: what goes with its last windows still asks for it.
        ~End() {
            delete current_;
            current_ = nullptr;
        }
    };
    static thread_local End end;
    current_ = new WindowThread;
}

WindowThread::WindowThread() = default;

WindowThread::~WindowThread() {
    waits.endSince(0);
    // Nobody is left to answer, so the windows go without a message.
    while (WindowData* window = topLevels.top()) endSilently(*window);
    queue_->close();
}

void WindowThread::add(WindowData& window) {
    // Set before the number is handed out, because queueOf() on another thread follows this
    // pointer as soon as it finds the window.
    window.thread = this;
    window.handle = windowNumbers().add(&window);
    const std::size_t place = HandleTable<WindowData>::placeOf(window.handle);
    if (place >= windows_.size()) windows_.resize(place + 1);
    windows_[place] = &window;
}

void WindowThread::remove(WindowData& window) {
    windowNumbers().remove(window.handle);
    windows_[HandleTable<WindowData>::placeOf(window.handle)] = nullptr;
    window.gone = true;
    // Pinned data outlives its number; the last WindowPin to go deletes it.
    if (window.pins == 0) delete &window;
}

std::optional<MSG> WindowThread::nextMessage() {
    queue_->answerCalls();
    showCursor(input);
    if (peeked) return std::exchange(peeked, std::nullopt);
    while (std::optional<MSG> posted = queue_->takePosted()) {
        // Messages for windows that have ended since are dropped; those without a window are kept.
        if (!posted->window || IsWindow(posted->window)) return posted;
    }
    // Looked at once no posted message is left, so what was posted earlier is still handled before
    // the loop ends.
    if (const std::optional<int> exitCode = queue_->takeQuit()) {
        return MSG{{}, WM_QUIT, static_cast<WPARAM>(*exitCode)};
    }
    while (std::optional<DesktopEvent> event = queue_->takeEvent()) {
        // An event that yields no message is used up, and the next one is tried.
        if (std::optional<MSG> message = messageFor(*this, *event)) return message;
    }
    if (const HWND window = nextToPaint(*this)) return MSG{window, WM_PAINT};
    handOverPictures(*this);
    return timers.takeTick(GetTickCount());
}

bool WindowThread::hasWork() {
    if (peeked || !queue_->empty() || nextToPaint(*this)) return true;
    const std::optional<DWORD> tick = timers.nextTick();
    return tick && !isEarlier(GetTickCount(), *tick);
}

void WindowThread::wait(std::optional<DWORD> until) {
    if (hasWork()) return;
    handOverPictures(*this);
    for (const std::optional<DWORD>& next : {timers.nextTick(), waits.nextTime()}) {
        // The earliest time wins: a limit of 500 with a timer at 300 and a wait at 400 gives 300.
        if (next && (!until || isEarlier(*next, *until))) until = next;
    }
    if (desktop().idle(until)) return;
    if (!until) return queue_->wait(std::nullopt);
    const DWORD now = GetTickCount();
    // A time already reached must not get to the subtraction, which is unsigned and would wrap to
    // a very long wait. At 1000, a limit of 1250 waits 250.
    if (isEarlier(now, *until)) queue_->wait(*until - now);
}

std::shared_ptr<MessageQueue> queueOf(HWND window) {
    if (!window) return nullptr;
    return windowNumbers().find(window, [](WindowData* data) -> std::shared_ptr<MessageQueue> {
        // Sharing ownership keeps the queue alive for the caller, even if its thread ends
        // meanwhile.
        return data ? data->thread->queue().shared_from_this() : nullptr;
    });
}

void callOnThreadOf(HWND window, const std::function<void(WindowData&)>& work) {
    WindowThread& caller = WindowThread::current();
    const auto queue = queueOf(window);
    // A thread that called its own queue would wait for itself.
    if (!queue || queue.get() == &caller.queue()) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return;
    }
    queue->call(caller.queue(), [&] {
        // Looked up again on the owning thread, since the window may have ended before the call
        // was answered; the work is then skipped.
        if (WindowData* data = WindowThread::ownWindow(window)) work(*data);
    });
}

}  // namespace tovan
