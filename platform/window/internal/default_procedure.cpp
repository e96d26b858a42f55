#include <array>

#include "platform/window/input.h"
#include "platform/window/internal/default_answers.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_frame.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"

namespace tovan {

namespace {

// Texts and icons

LRESULT takeText(HWND window, CREATESTRUCT& create) {
    with(window, [&](WindowData& data) { data.text = create.text; });
    return true;
}

LRESULT setText(HWND window, std::u16string_view text) {
    with(window, [&](WindowData& data) {
        data.text = text;
        tellDesktop(data);
    });
    return true;
}

LRESULT getText(HWND window, std::u16string& text) {
    text = with(window, [](WindowData& data) { return data.text; });
    return static_cast<LRESULT>(text.size());
}

LRESULT getTextLength(HWND window, WPARAM, LPARAM) {
    return with(window, [](WindowData& data) { return static_cast<LRESULT>(data.text.size()); });
}

Icon& iconOf(WindowData& window, WPARAM which) {
    return which == ICON_SMALL ? window.smallIcon : window.bigIcon;
}

LRESULT setIcon(HWND window, WPARAM which, LPARAM icon) {
    return with(window, [&](WindowData& data) {
        const Icon before = std::exchange(iconOf(data, which), Icon(HICON::from(icon)));
        tellDesktop(data);
        return before.handle().lparam();
    });
}

LRESULT getIcon(HWND window, WPARAM which, LPARAM) {
    return with(window, [&](WindowData& data) { return iconOf(data, which).handle().lparam(); });
}

// Marks that only keyboard users need

LRESULT interfaceState(HWND window, WPARAM, LPARAM) {
    return with(window, [](WindowData& data) { return static_cast<LRESULT>(data.interfaceState); });
}

LRESULT updateInterfaceState(HWND window, int action, UINT flags) {
    const std::vector<HWND> children = with(window, [&](WindowData& data) {
        if (action == UIS_CLEAR)
            data.interfaceState &= ~flags;
        else
            data.interfaceState |= flags;
        return handlesOf(data.children);
    });
    if (GetFocus() == window) redrawBorder(window);
    const DWORD change = MAKELONG(static_cast<WORD>(action), static_cast<WORD>(flags));
    for (const HWND child : children) SendMessage(child, WM_UPDATEUISTATE, change);
    return 0;
}

LRESULT changeInterfaceState(const MSG& message) {
    return SendMessage(GetTopLevelWindow(message.window), WM_UPDATEUISTATE, message.wparam);
}

LRESULT agree(const MSG&) {
    return true;
}

LRESULT takeWideTexts(HWND, WPARAM, LPARAM) {
    return NFR_UNICODE;
}

// The table

using Handler = LRESULT (*)(const MSG&);

template <UINT message, auto function>
LRESULT unpackAndCall(const MSG& m) {
    return std::apply(
        [&](auto&&... parts) {
            return function(m.window, std::forward<decltype(parts)>(parts)...);
        },
        MessageArguments<message>::unpack(m));
}

struct Row {
    UINT message;
    Handler answer;
};
template <UINT message, auto function>
constexpr Row on{message, &unpackAndCall<message, function>};

constexpr Row kRows[] = {
    on<WM_NCCREATE, takeText>,
    on<WM_SETTEXT, setText>,
    on<WM_GETTEXT, getText>,
    on<WM_GETTEXTLENGTH, getTextLength>,
    on<WM_SETICON, setIcon>,
    on<WM_GETICON, getIcon>,
    on<WM_CLOSE, defaults::closeWindow>,
    on<WM_SYSCOMMAND, defaults::systemCommand>,

    on<WM_ERASEBKGND, defaults::erase>,
    on<WM_PAINT, defaults::paint>,
    on<WM_NCPAINT, defaults::paintBorders>,
    on<WM_PRINT, defaults::print>,
    on<WM_PRINTCLIENT, defaults::printClient>,
    on<WM_SETREDRAW, defaults::setRedraw>,
    on<WM_CTLCOLORMSGBOX, defaults::colorFace>,
    on<WM_CTLCOLOREDIT, defaults::colorField>,
    on<WM_CTLCOLORLISTBOX, defaults::colorField>,
    on<WM_CTLCOLORBTN, defaults::colorFace>,
    on<WM_CTLCOLORDLG, defaults::colorFace>,
    on<WM_CTLCOLORSCROLLBAR, defaults::colorFace>,
    on<WM_CTLCOLORSTATIC, defaults::colorFace>,

    on<WM_NCHITTEST, defaults::hitTest>,
    {WM_SETCURSOR, defaults::setCursor},
    {WM_MOUSEACTIVATE, defaults::mouseActivate},
    on<WM_NCLBUTTONDOWN, defaults::pressBorder>,
    on<WM_NCLBUTTONDBLCLK, defaults::doubleClickBorder>,
    on<WM_RBUTTONUP, defaults::releaseRight>,
    on<WM_CONTEXTMENU, defaults::contextMenu>,
    {WM_MOUSEWHEEL, defaults::passToParent},
    {WM_HELP, defaults::passToParent},
    on<WM_KEYDOWN, defaults::keyDown>,
    on<WM_KEYUP, defaults::keyUp>,
    on<WM_SYSKEYDOWN, defaults::systemKeyDown>,
    on<WM_NEXTDLGCTL, defaults::nextControl>,
    on<WM_CANCELMODE, defaults::cancelMode>,

    on<WM_QUERYUISTATE, interfaceState>,
    on<WM_UPDATEUISTATE, updateInterfaceState>,
    {WM_CHANGEUISTATE, changeInterfaceState},

    on<WM_NOTIFYFORMAT, takeWideTexts>,
    {WM_NCACTIVATE, agree},
    {WM_QUERYENDSESSION, agree},
    {WM_POWERBROADCAST, agree},
    {WM_DEVICECHANGE, agree},
};

constexpr auto kAnswers = [] {
    std::array<Handler, WM_USER> answers{};
    for (const Row& row : kRows) answers[row.message] = row.answer;
    return answers;
}();

class DefaultProcedure final : public WindowProcedure {
  public:
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        // What a control left of its own notifications means what it meant to the parent.
        if (message >= OCM_BASE && message < OCM_BASE + WM_USER) message -= OCM_BASE;
        const Handler answer = message < WM_USER ? kAnswers[message] : nullptr;
        return answer ? answer({window, message, wparam, lparam}) : 0;
    }
};

constinit DefaultProcedure theDefault;

}  // namespace

constinit WindowProcedure& defaultWindowProcedure = theDefault;

LRESULT DefWindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    return theDefault.handle(window, message, wparam, lparam);
}

LRESULT defaults::closeWindow(HWND window) {
    DestroyWindow(window);
    return 0;
}

}  // namespace tovan
