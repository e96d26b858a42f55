#include "platform/controls/internal/drop_down.h"

#include "platform/controls/internal/popup.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

/// Around the items, with the line.
constexpr LONG kMargin = 4;
/// Between the box and the list.
constexpr LONG kGapToOwner = 4;

bool isPress(UINT message) {
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
        case WM_NCLBUTTONDOWN:
            return true;
        default:
            return false;
    }
}

}  // namespace

DropDown::DropDown(HWND comboBox, DWORD listStyle, std::function<void(bool)> closed)
    : comboBox_(comboBox), closed_(std::move(closed)) {
    create({.exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, .parent = comboBox});
    list_ = ListBox(
        CreateWindowEx({.className = u"LISTBOX",
                        .style = WS_CHILD | WS_VISIBLE | LBS_NOTIFY | LBS_COMBOBOX | listStyle,
                        .parent = window_}));
    SendMessage(list_, WM_SETFONT, static_cast<WPARAM>(SendMessage(comboBox, WM_GETFONT)));
}

const MessageMap& DropDown::messages() const {
    static const MessageMap map{
        on<WM_PAINT>(&DropDown::paint),
        on<WM_MOUSEACTIVATE>(&DropDown::stayInactive),
        on<WM_CLOSE>(&DropDown::dismiss),
        on<WM_COMMAND>(&DropDown::itemClicked),
        onMessage(WM_DRAWITEM, &DropDown::askBox),
        onMessage(WM_CTLCOLORLISTBOX, &DropDown::askBox),
    };
    return map;
}

WNDCLASSEX& DropDown::windowClass() const {
    static WNDCLASSEX kind{.className = u"ComboLBox", .style = CS_DROPSHADOW};
    return kind;
}

void DropDown::open(SIZE room) {
    const LONG row = list_.itemHeight();
    const LONG rows = std::clamp<LONG>(room.cy / row, 1, list_.count());
    const SIZE size{room.cx, rows * row + 2 * kMargin};
    const RECT place =
        placePopup(GetWindowRect(comboBox_).grownBy(0, kGapToOwner), size, PopupSide::below);
    MoveWindow(window_, place);
    MoveWindow(list_, RECT::at({}, size).grownBy(-kMargin, -kMargin));
    roundPopup(window_);
    ShowWindow(window_, Show::noActivate);
    outside_.emplace([this](MSG& message) {
        closeForPress(message);
        return false;
    });
}

void DropDown::close() {
    outside_.reset();
    ShowWindow(window_, Show::hide);
}

void DropDown::paint(DC* given) {
    if (!given) {
        PaintDC own(window_);
        return paint(&own);
    }
    SendMessage(comboBox_, WM_CTLCOLORLISTBOX, given->handle().wparam(), list_.hwnd().lparam());
    paintPopup(*given, GetClientRect(window_), given->bkColor());
}

LRESULT DropDown::askBox(const MSG& question) {
    return SendMessage(comboBox_, question.message, question.wparam, question.lparam);
}

void DropDown::closeForPress(const MSG& message) {
    const HWND pressed = message.window;
    const bool own = pressed == window_ || IsChild(window_, pressed) || pressed == comboBox_ ||
                     IsChild(comboBox_, pressed);
    if (isPress(message.message) && !own) closed_(false);
}

}  // namespace tovan
