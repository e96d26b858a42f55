#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/window/internal/message_queue.h"
#include "platform/window/internal/timers.h"
#include "platform/window/internal/waits.h"
#include "platform/window/internal/window_data.h"

namespace tovan {

/// Who gets a thread's keyboard and mouse messages, and the state they are in.
struct InputState {
    HWND active;
    HWND focus;
    HWND capture;
    /// Waits for WM_MOUSELEAVE.
    HWND leaving;
    /// Where the mouse was last, outside of client areas too.
    HWND hotWindow;
    int hotPart = 0;

    /// When the user has last done something that may open a window; none once they write text.
    std::optional<DWORD> acted;
    /// When a key was last pressed.
    std::optional<DWORD> typed;
    /// Since when something is active that the user may not have noticed yet.
    std::optional<DWORD> unnoticed;

    /// A window that has come up over another, or a part of one that now does something else.
    struct Newcomer {
        HWND window;
        DWORD since = 0;
        /// Where the mouse was then; unknown while it is over another program.
        std::optional<POINT> mouse;
        bool byItself = false;
        /// The mouse has gone elsewhere since.
        bool aimedAt = false;
    };
    std::vector<Newcomer> newcomers;
    /// What the button said that was pressed last, if that was a question's harmless answer.
    std::u16string answered;

    /// The highest bit: down; the lowest: switched on.
    std::array<BYTE, 256> keys{};
    POINT mouse;

    Cursor cursor;
    Cursor shownCursor;
    /// Windows are being asked for a cursor; what the next mouse message does counts too, so that
    /// the pointer does not flicker between both.
    bool choosingCursor = false;

    struct Press {
        HWND window;
        HWND frame;
        UINT message = 0;
        DWORD time = 0;
        POINT point;
    };
    /// The last press of a button, which a second one turns into a double click.
    Press lastPress;
    /// The button that is held was meant for something else, so its release is too.
    bool ignoresClick = false;
};

/// What SetCursor does: the calling thread's cursor is this one from now on.
void chooseCursor(const Cursor& cursor);
/// Has the desktop show the cursor that was chosen.
void showCursor(InputState& input);

/// A thread that has windows or sends messages: all that is its own.
class WindowThread {
  public:
    WindowThread();
    ~WindowThread();

    /// The calling thread's.
    static WindowThread& current() {
        if (!current_) [[unlikely]]
            begin();
        return *current_;
    }
    /// A window of the calling thread; null for any other number.
    static WindowData* ownWindow(HWND window) {
        return current_ ? current_->find(window) : nullptr;
    }

    MessageQueue& queue() const { return *queue_; }

    void add(WindowData& window);
    /// Takes the window's number back. Its data goes when nobody uses it any more.
    void remove(WindowData& window);

    /// The next message: posted, from the desktop, to paint or of a timer, in this order.
    std::optional<MSG> nextMessage();
    /// Whether there is a message or another thread's call.
    bool hasWork();
    /// Until there is some, or until the time.
    void wait(std::optional<DWORD> until);

    WindowList topLevels;
    InputState input;
    Timers timers;
    Waits waits;
    /// The top-level windows whose messages are being handled on the ordinary stack, the innermost
    /// last.
    std::vector<HWND> handling;
    /// From the oldest to the newest; a removed one leaves its place empty while filters are run.
    std::vector<std::shared_ptr<std::function<bool(MSG&)>>> filters;
    int runningFilters = 0;
    /// Some window needs painting, or its picture is not handed over yet.
    bool paintPending = false;
    bool picturesPending = false;
    /// Seen by PeekMessage and not taken yet.
    std::optional<MSG> peeked;
    MSG lastMessage;

  private:
    static void begin();

    WindowData* find(HWND window) const {
        const std::size_t place = HandleTable<WindowData>::placeOf(window);
        WindowData* data = place < windows_.size() ? windows_[place] : nullptr;
        return data && data->handle == window ? data : nullptr;
    }

    [[gnu::tls_model("initial-exec")]] static constinit thread_local WindowThread* current_;

    std::shared_ptr<MessageQueue> queue_ = std::make_shared<MessageQueue>();
    std::vector<WindowData*> windows_;
};

/// The queue that serves a window of any thread; null when there is no such window.
std::shared_ptr<MessageQueue> queueOf(HWND window);

/// Does the work on the thread of the window and waits for it. Without such a window nothing is
/// done but setting GetLastError().
void callOnThreadOf(HWND window, const std::function<void(WindowData&)>& work);

/// What `work` makes of a window's data. It runs on the window's thread; what it would return by
/// default is the answer for a window that does not exist.
template <class Work>
std::invoke_result_t<Work&, WindowData&> with(HWND window, Work work) {
    using Result = std::invoke_result_t<Work&, WindowData&>;
    const auto run = [&](WindowData& data) -> Result {
        const WindowPin pin(data);
        return work(data);
    };
    if (WindowData* own = WindowThread::ownWindow(window)) return run(*own);
    if constexpr (std::is_void_v<Result>) {
        callOnThreadOf(window, run);
    } else {
        Result result{};
        callOnThreadOf(window, [&](WindowData& data) { result = run(data); });
        return result;
    }
}

}  // namespace tovan
