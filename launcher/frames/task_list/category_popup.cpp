/*
 * Shows a category's tasks in a slightly see-through window above the frame without making it
 * active, so the keyboard focus stays in the frame. A message filter, in place from open() to
 * close(), therefore picks out the keys and the clicks beside the window. A wish to leave goes to
 * dismiss_; this class does not hide itself on it.
 */
#include "launcher/frames/task_list/category_popup.h"

#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

constexpr LONG kWidth = 209;
constexpr BYTE kOpacity = 242;
constexpr DWORD kFadeTime = 400;

bool isPress(UINT message) {
    return message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_RBUTTONDOWN ||
           message == WM_MBUTTONDOWN || message == WM_NCLBUTTONDOWN;
}

}  // namespace

CategoryPopup::CategoryPopup(const TaskListStyle& style, CategoryContent content, Activate activate,
                             std::function<void()> dismiss)
    : HubCategory(style, std::move(content), std::move(activate)), dismiss_(std::move(dismiss)) {
    popup_ = true;
}

WNDCLASSEX& CategoryPopup::windowClass() const {
    static WNDCLASSEX kind{.className = u"TovanCategoryPopup",
                           .style = CS_DROPSHADOW,
                           .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& CategoryPopup::messages() const {
    static const MessageMap map(
        {
            on<WM_MOUSEACTIVATE>(&CategoryPopup::OnMouseActivate),
            on<WM_CLOSE>(&CategoryPopup::OnClose),
        },
        HubCategory::messages());
    return map;
}

void CategoryPopup::open(HWND frame, POINT corner, bool byKeyboard) {
    keyboardUsed_ = byKeyboard;
    create({.exStyle = WS_EX_LAYERED | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, .parent = frame});
    MoveWindow(hwnd(), RECT::at(corner, {kWidth, wantedHeight()}));
    // A layered window shows nothing until its alpha is set, so this comes before it is shown.
    SetLayeredWindowAlpha(hwnd(), kOpacity);
    ShowWindow(hwnd(), Show::noActivate);
    filter_.emplace([this](MSG& message) { return PreTranslateMessage(message); });
}

void CategoryPopup::close(bool fade) {
    // Removed before the fade, so that isOpen() is false and keys go to the frame while the window
    // still blends out.
    filter_.reset();
    if (fade) return AnimateWindow(hwnd(), kFadeTime, AW_BLEND | AW_HIDE);
    ShowWindow(hwnd(), Show::hide);
}

bool CategoryPopup::PreTranslateMessage(const MSG& message) {
    const bool isKey = message.message == WM_KEYDOWN;
    const auto key = static_cast<int>(message.wparam);
    // Only a press outside counts, and it is swallowed together with Escape and Left; a press
    // inside goes on to the window itself.
    const bool leaves = isKey ? key == VK_ESCAPE || key == VK_LEFT
                              : isPress(message.message) && message.window != hwnd();
    if (leaves) {
        dismiss_();
    } else if (isKey) {
        keyboardUsed_ = true;
        redraw();
        OnKeyDown(key, message.lparam);
    }
    return leaves || isKey;
}

void CategoryPopup::paint(DC& dc) {
    HubCategory::paint(dc);
    dc.FrameRect(clientArea(), style_.taskProgressBackClr);
}

}  // namespace tovan::launcher
