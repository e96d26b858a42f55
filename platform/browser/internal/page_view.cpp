#include "platform/browser/internal/page_view.h"

#include <algorithm>

#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"
#include "platform/window/scroll_bar.h"

namespace tovan {
namespace {

constexpr int kLine = 20;
constexpr int kLinesPerNotch = 3;
constexpr SIZE kAroundLink{4, 3};

constexpr std::pair<int, int> kScrollKeys[] = {
    {VK_UP, SB_LINEUP},      {VK_DOWN, SB_LINEDOWN}, {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN},
    {VK_SPACE, SB_PAGEDOWN}, {VK_HOME, SB_TOP},      {VK_END, SB_BOTTOM},
};

}  // namespace

const MessageMap& PageView::messages() const {
    static const MessageMap map{
        on<WM_SIZE>(&PageView::layOut),
        on<WM_PAINT>(&PageView::paint),
        on<WM_ERASEBKGND>(&PageView::erase),
        on<WM_VSCROLL>(&PageView::scroll),
        on<WM_MOUSEWHEEL>(&PageView::turnWheel),
        on<WM_LBUTTONDOWN>(&PageView::press),
        on<WM_LBUTTONUP>(&PageView::release),
        on<WM_SETCURSOR>(&PageView::chooseCursor),
        onMessage(WM_GETDLGCODE, &PageView::wantedKeys),
        on<WM_KEYDOWN>(&PageView::pressKey),
        on<WM_SETFOCUS>(&PageView::focusCame),
        on<WM_KILLFOCUS>(&PageView::focusLeft),
    };
    return map;
}

void PageView::show(std::unique_ptr<HtmlPage> page) {
    page_ = std::move(page);
    top_ = 0;
    pressed_ = focused_ = std::nullopt;
    layOut();
}

// Layout and scrolling

void PageView::layOut() {
    // The scroll bar changes the size again.
    if (std::exchange(layingOut_, true)) return;
    const SIZE whole = GetWindowRect(hwnd()).size();
    page_->layOut(whole.cx);
    showScrollBar(page_->height() > whole.cy);
    page_->layOut(GetClientRect(hwnd()).width());
    SetScrollInfo(hwnd(), {.max = page_->height() - 1, .page = whole.cy});
    scrollTo(top_);
    layingOut_ = false;
}

void PageView::showScrollBar(bool shown) {
    if (shown == bool(GetWindowStyle(hwnd()) & WS_VSCROLL)) return;
    ModifyStyle(hwnd(), WS_VSCROLL, shown ? WS_VSCROLL : 0);
    SetWindowPos(hwnd(), {}, {},
                 SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void PageView::scrollTo(LONG top) {
    SetScrollPos(hwnd(), top);
    top_ = GetScrollPos(hwnd());
    InvalidateRect(hwnd());
}

void PageView::scroll(int code) {
    scrollTo(GetScrollInfo(hwnd()).wantedPos(code, kLine));
}

void PageView::turnWheel(int distance) {
    scrollTo(top_ - distance * kLinesPerNotch * kLine / WHEEL_DELTA);
}

// Painting

void PageView::paint(DC* given) {
    if (given) return paintOn(*given);
    PaintDC dc(hwnd());
    paintOn(dc);
}

void PageView::paintOn(DC& dc) const {
    const auto saved = dc.save();
    dc.SetTextColor(GetSysColor(SysColor::windowText));
    dc.SetBkColor(GetSysColor(SysColor::window));
    const HWND host = GetParent(hwnd());
    SendMessage(GetParent(host), WM_CTLCOLORSTATIC, dc.handle().wparam(), host.lparam());
    const RECT client = GetClientRect(hwnd());
    dc.FillRect(client, dc.bkColor());
    page_->paint(dc, client.size(), top_);
    if (!focused_) return;
    for (const RECT& place : page_->links().at(*focused_).places) {
        look::paintFocusRing(dc, place.movedBy(0, -top_).grownBy(kAroundLink.cx, kAroundLink.cy));
    }
}

// Links

std::optional<int> PageView::linkAt(POINT client) const {
    const auto& links = page_->links();
    const auto found = std::ranges::find_if(links, [&](const HtmlPage::Link& link) {
        return std::ranges::any_of(link.places, [&](const RECT& place) {
            return place.movedBy(0, -top_).contains(client);
        });
    });
    if (found == links.end()) return std::nullopt;
    return static_cast<int>(found - links.begin());
}

std::optional<int> PageView::nextLink() const {
    const auto count = static_cast<int>(page_->links().size());
    const int next = isKeyDown(VK_SHIFT) ? focused_.value_or(count) - 1 : focused_.value_or(-1) + 1;
    return next >= 0 && next < count ? std::optional(next) : std::nullopt;
}

void PageView::focusLink(std::optional<int> link) {
    focused_ = link;
    InvalidateRect(hwnd());
    if (!link) return;
    const RECT place = page_->links()[*link].places.front().grownBy(0, kLine);
    scrollTo(std::min(std::max(top_, place.bottom - GetClientRect(hwnd()).height()), place.top));
}

void PageView::follow(int link) {
    // The page is gone before the call returns.
    const std::u16string address = page_->links()[link].address;
    follow_(address);
}

// Mouse

void PageView::press(unsigned, POINT at) {
    SetFocus(hwnd());
    pressed_ = linkAt(at);
}

void PageView::release(unsigned, POINT at) {
    const auto link = std::exchange(pressed_, std::nullopt);
    if (link && link == linkAt(at)) follow(*link);
}

Answer PageView::chooseCursor(HWND, int part) {
    const bool onLink = part == HTCLIENT && linkAt(ScreenToClient(hwnd(), GetCursorPos()));
    SetCursor(Cursor(onLink ? SystemCursor::hand : SystemCursor::arrow));
    return true;
}

// Keyboard

LRESULT PageView::wantedKeys(const MSG& message) const {
    if (message.wparam == VK_RETURN && focused_) return DLGC_WANTALLKEYS;
    return message.wparam == VK_TAB && nextLink() ? DLGC_WANTTAB : DLGC_WANTARROWS;
}

Answer PageView::pressKey(int key) {
    const auto* const scrolls = std::ranges::find(kScrollKeys, key, &std::pair<int, int>::first);
    if (scrolls != std::end(kScrollKeys)) {
        scroll(scrolls->second);
    } else if (key == VK_TAB) {
        focusLink(nextLink());
    } else if (key == VK_RETURN && focused_) {
        follow(*focused_);
    } else {
        // Escape and the like mean something to the window around the page.
        const HWND outer = GetParent(GetParent(hwnd()));
        return SendMessage(outer, WM_KEYDOWN, currentMessage().wparam, currentMessage().lparam);
    }
    return 0;
}

void PageView::focusCame() {
    if (isKeyDown(VK_TAB)) focusLink(nextLink());
}

}  // namespace tovan
