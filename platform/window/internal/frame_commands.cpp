#include <algorithm>

#include "platform/window/desktop.h"
#include "platform/window/input.h"
#include "platform/window/internal/default_answers.h"
#include "platform/window/internal/mouse_hold.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"

/// Moving and sizing frames, and the other commands of their system menus.
namespace tovan::defaults {

namespace {

constexpr LONG kKeyStep = 8;

/// A frame that the user drags by its title (to move it) or by a border.
class FrameDrag {
  public:
    FrameDrag(HWND window, int part)
        : window_(window), part_(part), from_(GetWindowRect(window)), grabbed_(GetMessagePos()) {
        info_.minTrackSize = {1, 1};
        info_.maxTrackSize = {INT16_MAX, INT16_MAX};
        SendMessage(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&info_));
    }

    void run(bool byMouse) {
        const auto [least, most] = std::pair(info_.minTrackSize, info_.maxTrackSize);
        const bool leftToDesktop =
            byMouse && desktop().drag(window_, part_, {least.x, least.y}, {most.x, most.y});
        if (leftToDesktop) return;
        const bool done =
            holdMouse(window_, [this](const MSG& message) { return follow(message); });
        if (!done && !accepted_) MoveWindow(window_, from_);
    }

  private:
    bool follow(const MSG& message) {
        if (message.message == WM_MOUSEMOVE) {
            dragTo(message.point);
        } else if (message.message == WM_KEYDOWN) {
            press(static_cast<int>(message.wparam));
        } else {
            return false;
        }
        return true;
    }

    void press(int key) {
        const POINT step{key == VK_RIGHT  ? kKeyStep
                         : key == VK_LEFT ? -kKeyStep
                                          : 0,
                         key == VK_DOWN ? kKeyStep
                         : key == VK_UP ? -kKeyStep
                                        : 0};
        if (step != POINT()) dragTo(last_ + step);
        accepted_ = key == VK_RETURN;
        if (accepted_ || key == VK_ESCAPE) ReleaseCapture();
    }

    void dragTo(POINT mouse) {
        last_ = mouse;
        const POINT by = mouse - grabbed_;
        MoveWindow(window_, part_ == HTCAPTION ? from_.movedBy(by) : sizedBy(by));
    }

    RECT sizedBy(POINT by) const {
        const auto holds = [this](std::initializer_list<int> parts) {
            return std::ranges::find(parts, part_) != parts.end();
        };
        const auto width = [this](LONG wanted) {
            return std::clamp(wanted, info_.minTrackSize.x, info_.maxTrackSize.x);
        };
        const auto height = [this](LONG wanted) {
            return std::clamp(wanted, info_.minTrackSize.y, info_.maxTrackSize.y);
        };
        RECT to = from_;
        if (holds({HTLEFT, HTTOPLEFT, HTBOTTOMLEFT})) to.left = to.right - width(to.width() - by.x);
        if (holds({HTRIGHT, HTTOPRIGHT, HTBOTTOMRIGHT}))
            to.right = to.left + width(to.width() + by.x);
        if (holds({HTTOP, HTTOPLEFT, HTTOPRIGHT})) to.top = to.bottom - height(to.height() - by.y);
        if (holds({HTBOTTOM, HTBOTTOMLEFT, HTBOTTOMRIGHT}))
            to.bottom = to.top + height(to.height() + by.y);
        return to;
    }

    HWND window_;
    int part_;
    RECT from_;
    POINT grabbed_;
    POINT last_ = grabbed_;
    MINMAXINFO info_;
    bool accepted_ = false;
};

void drag(HWND window, int part, bool byMouse) {
    // A press that is posted may arrive when the button is up again.
    constexpr int kLeftButton = 1;
    if (byMouse && !isKeyDown(kLeftButton)) return;
    if (IsZoomed(window) || IsIconic(window)) return;
    FrameDrag(window, part).run(byMouse);
}

}  // namespace

LRESULT systemCommand(HWND window, UINT command, POINT) {
    const UINT detail = command & 0xF;
    switch (command & 0xFFF0) {
        case SC_CLOSE:
            SendMessage(window, WM_CLOSE);
            break;
        case SC_MINIMIZE:
            ShowWindow(window, Show::minimize);
            break;
        case SC_MAXIMIZE:
            ShowWindow(window, Show::maximized);
            break;
        case SC_RESTORE:
            ShowWindow(window, Show::restore);
            break;
        case SC_MOVE:
            drag(window, HTCAPTION, detail != 0);
            break;
        case SC_SIZE:
            drag(window, detail ? HTLEFT + static_cast<int>(detail) - 1 : HTBOTTOMRIGHT,
                 detail != 0);
            break;
    }
    return 0;
}

}  // namespace tovan::defaults
