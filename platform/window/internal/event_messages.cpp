#include "platform/window/internal/event_messages.h"

#include <atomic>

#include "platform/window/input.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

/// Known at once, while the event waits for its window.
std::atomic<POINT> mousePosition;
std::atomic<unsigned> acts;

struct IsAct {
    bool operator()(const MouseEvent& event) const {
        return event.kind == MouseEvent::press || event.kind == MouseEvent::wheel;
    }
    bool operator()(const KeyEvent& event) const { return event.down; }
    bool operator()(const CloseEvent&) const { return true; }
    template <class Event>
    bool operator()(const Event&) const {
        return false;
    }
};

/// Pictures that were made in the old colours may be in any window.
void tellNewColors(HWND window) {
    SendMessage(window, WM_SYSCOLORCHANGE);
    for (const HWND child : with(window, [](WindowData& data) { return handlesOf(data.children); }))
        tellNewColors(child);
}

class EventReader {
  public:
    explicit EventReader(WindowThread& thread) : thread_(thread) {}

    std::optional<MSG> operator()(const MouseEvent& event) { return mouseMessage(thread_, event); }
    std::optional<MSG> operator()(const KeyEvent& event) {
        if (event.down) regainKeyboard(event.window);
        return keyMessage(thread_, event);
    }

    std::optional<MSG> operator()(const ActivationEvent&) {
        followActivation(thread_, desktop().activeWindow());
        return std::nullopt;
    }

    std::optional<MSG> operator()(const PlacementEvent& event) {
        with(event.window, [&](WindowData& window) {
            if (event.placings != window.placings) return;
            TopLevels::all().placedByDesktop(event.window, event.place, event.extent);
            changeExtent(window, event.extent, event.place);
            if (event.extent != SizeKind::minimized) regainKeyboard(desktop().activeWindow());
        });
        return std::nullopt;
    }

    std::optional<MSG> operator()(const CloseEvent& event) {
        if (!IsWindowEnabled(event.window)) return std::nullopt;
        return MSG{event.window, WM_SYSCOMMAND, SC_CLOSE};
    }

    std::optional<MSG> operator()(const AppearanceEvent& event) {
        tellNewColors(event.window);
        RedrawWindow(event.window, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
        return std::nullopt;
    }

  private:
    /// A window that is minimised gives the keyboard away. If it is restored before the desktop has
    /// followed, that has nothing to tell: the window had the keyboard all the time. Nor may it
    /// know yet who has that of a window that was hidden, but whoever hears a key does.
    void regainKeyboard(HWND holder) {
        if (!thread_.input.active) followActivation(thread_, holder);
    }

    WindowThread& thread_;
};

HWND windowOf(const DesktopEvent& event) {
    return std::visit([](const auto& any) { return any.window; }, event);
}

}  // namespace

std::optional<MSG> messageFor(WindowThread& thread, const DesktopEvent& event) {
    return std::visit(EventReader(thread), event);
}

void deliver(DesktopEvent event) {
    if (const auto* mouse = std::get_if<MouseEvent>(&event)) mousePosition = mouse->screen;
    if (std::visit(IsAct(), event)) ++acts;
    // What has left all our windows matters to the one that had the keyboard.
    const HWND window = windowOf(event);
    if (const auto queue = queueOf(window ? window : GetForegroundWindow())) {
        queue->deliver(std::move(event));
    }
}

unsigned countOfActs() {
    return acts;
}

POINT GetCursorPos() {
    return mousePosition;
}

}  // namespace tovan
