/*
 * Provides a real window whose messages a test can inspect and answer, and descriptions for making
 * pop-ups and children. Each message is noted first, then offered to the test's function, and goes
 * to the default procedure if that gives no answer.
 */
#pragma once

#include <functional>
#include <vector>

#include "platform/window/message_loop.h"
#include "platform/window/message_map.h"
#include "platform/window/window_class.h"

namespace tovan {

/// A window for tests: notes the messages that it gets, and answers as the test says.
class TestWindow final : public WindowProcedure {
  public:
    explicit TestWindow(const CREATESTRUCT& description = {},
                        std::function<Answer(const MSG&)> answers = {})
        : answer(std::move(answers)) {
        static WNDCLASSEX kind{.className = u"Test window"};
        // Runs for every test window; registering the name again leaves the first class in place.
        RegisterClassEx(kind);
        CREATESTRUCT own = description;
        if (own.className.empty()) own.className = kind.className;
        own.object = this;
        // handle() is called before this returns, so `answer` meets the creation messages while
        // `window` is not set yet.
        window = CreateWindowEx(own);
    }
    ~TestWindow() {
        // The function may refer to locals of the test, so the messages of destruction go to the
        // default procedure alone.
        answer = nullptr;
        DestroyWindow(window);
    }
    TestWindow(const TestWindow&) = delete;
    TestWindow& operator=(const TestWindow&) = delete;

    operator HWND() const { return window; }

    /// The noted messages of these kinds, in order; clears the notes.
    std::vector<UINT> taken(std::initializer_list<UINT> kinds) {
        std::vector<UINT> found;
        // Kinds that were not asked for are dropped as well: from notes of A, B, A, asking for A
        // returns A, A and forgets B.
        for (const MSG& message : std::exchange(messages, {})) {
            if (std::ranges::find(kinds, message.message) != kinds.end()) {
                found.push_back(message.message);
            }
        }
        return found;
    }

    HWND window;
    std::function<Answer(const MSG&)> answer;
    std::vector<MSG> messages;

  private:
    LRESULT handle(HWND target, UINT message, WPARAM wparam, LPARAM lparam) override {
        const MSG record{target, message, wparam, lparam};
        // Noted before it is answered, so a message comes ahead of those that its answer sends.
        messages.push_back(record);
        const Answer own = answer ? answer(record) : passOn();
        return own ? *own : DefWindowProc(target, message, wparam, lparam);
    }
};

/// A visible pop-up without frame.
inline CREATESTRUCT popup(const RECT& place) {
    return {.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
            .x = place.left,
            .y = place.top,
            .cx = place.width(),
            .cy = place.height()};
}
inline CREATESTRUCT child(HWND parent, const RECT& place, int id = 0) {
    return {.style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS,
            .x = place.left,
            .y = place.top,
            .cx = place.width(),
            .cy = place.height(),
            .parent = parent,
            .id = id};
}

}  // namespace tovan
