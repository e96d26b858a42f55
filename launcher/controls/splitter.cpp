#include "launcher/controls/splitter.h"

#include <algorithm>

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

WNDCLASSEX& TovanSplitter::windowClass() const {
    static WNDCLASSEX kind{.className = u"TovanSplitterWindow",
                           .style = CS_DBLCLKS,
                           .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& TovanSplitter::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanSplitter::OnCreate),
            on<WM_SIZE>(&TovanSplitter::OnSize),
            on<WM_SETCURSOR>(&TovanSplitter::OnSetCursor),
            on<WM_LBUTTONDOWN>(&TovanSplitter::OnPress),
            on<WM_LBUTTONDBLCLK>(&TovanSplitter::OnDoubleClick),
            on<WM_MOUSEMOVE>(&TovanSplitter::OnMouseMove),
            on<WM_LBUTTONUP>(&TovanSplitter::OnRelease),
            on<WM_CAPTURECHANGED>(&TovanSplitter::OnCaptureChanged),
            on<WM_SETFOCUS>(&TovanSplitter::OnSetFocus),
            on<WM_MOUSEACTIVATE>(&TovanSplitter::OnMouseActivate),
            onMessages(0, WM_APP - 1, &TovanSplitter::OnChildMessage),
        },
        XMLWindow::messages());
    return map;
}

// Attributes and panes

void TovanSplitter::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindow::ReadAttributes(attributes);
    firstPosition_ = attributes.GetInt(u"dividerBarPos");
    least_ = {attributes.GetInt(u"minPane1Size", -1), attributes.GetInt(u"minPane2Size", -1)};
    most_ = {attributes.GetInt(u"maxPane1Size", -1), attributes.GetInt(u"maxPane2Size", -1)};
    color_ = GetSkin()->ReadColor(attributes, u"splitterColor");
}

XMLWindow* TovanSplitter::AddChildFromNode(const XMLNode& node, int id) {
    if (node.name() != u"pane") return XMLWindow::AddChildFromNode(node, id);
    const XMLNode content = node.selectSingleNode(u"*");
    XMLWindow* const window = content ? XMLWindow::AddChildFromNode(content, id) : nullptr;
    const bool isFirst = XMLAttributeParser(node).GetInt(u"id", 1) == 1;
    if (window) panes_[isFirst ? 0 : 1] = *window;
    return window;
}

LRESULT TovanSplitter::OnCreate() {
    const LRESULT result = XMLWindow::OnCreate();
    const XMLAttributeParser attributes(GetXMLNode());
    const auto named = [&](std::u16string_view attribute) {
        const auto id = attributes.GetValue(attribute);
        return id ? FindChildWindow(*id) : nullptr;
    };
    const XMLWindow* const first = named(u"pane1");
    const XMLWindow* const second = named(u"pane2");
    if (first && second) panes_ = {*first, *second};
    return result;
}

/// In a dialog the panes' controls are the dialog's.
Answer TovanSplitter::OnChildMessage(const MSG& message) {
    if (!parent() || !parent()->isDialog()) return passOn();
    const auto tell = [&] {
        return SendMessage(*parent(), message.message, message.wparam, message.lparam);
    };
    if (reflectionTarget(message)) return tell();
    if (message.message == WM_NEXTDLGCTL || message.message >= WM_USER) tell();
    return passOn();
}

Answer TovanSplitter::OnSetFocus() {
    if (IsWindow(panes_[activePane_])) SetFocus(panes_[activePane_]);
    return passOn();
}

LRESULT TovanSplitter::OnMouseActivate() {
    const POINT mouse = ScreenToClient(hwnd(), GetMessagePos());
    for (const std::size_t which : {0, 1}) {
        if (pane(which).contains(mouse)) activePane_ = which;
    }
    return callReplaced();
}

// Layout

int TovanSplitter::extent() const {
    const auto [width, height] = clientArea().size();
    return upright_ ? width : height;
}

RECT TovanSplitter::strip(int begin, int end) const {
    const auto [width, height] = clientArea().size();
    return upright_ ? RECT{begin, 0, end, height} : RECT{0, begin, width, end};
}

int TovanSplitter::edge() const {
    const bool edged = GetWindowExStyle(hwnd()) & WS_EX_CLIENTEDGE;
    return edged ? 2 * GetSystemMetrics(SM_CXEDGE) : 0;
}

int TovanSplitter::barWidth() const {
    return GetSystemMetrics(upright_ ? SM_CXFRAME : SM_CYFRAME) + edge();
}

RECT TovanSplitter::pane(std::size_t which) const {
    return which == 0 ? strip(0, position_) : strip(position_ + barWidth(), extent());
}

int TovanSplitter::withinLimits(int position) const {
    const int extent = this->extent();
    const int smallest = edge() ? 0 : 2 * GetSystemMetrics(SM_CXEDGE);
    const auto given = [extent](int limit, int fallback) {
        return limit == -1 ? fallback : std::clamp(limit, 0, extent);
    };
    const int first = std::max(given(least_[0], smallest), extent - given(most_[1], extent));
    const int last = std::min(barWidth() + given(most_[0], extent),
                              extent - barWidth() - given(least_[1], smallest));
    return std::max(std::min(position, last), first);
}

void TovanSplitter::OnSize() {
    if (extent() == 0) return;
    if (wanted_ == kNowhere) {
        wanted_ = firstPosition_ < 0 ? extent() + firstPosition_ : firstPosition_;
        if (firstPosition_ == -1) wanted_ = middle();
    }
    moveBar(withinLimits(wanted_));
}

void TovanSplitter::SetBarPosition(int position) {
    wanted_ = withinLimits(position);
    moveBar(wanted_);
}

void TovanSplitter::moveBar(int position) {
    position_ = position;
    DeferredPositions positions;
    for (const std::size_t which : {0, 1}) {
        if (IsWindow(panes_[which])) {
            positions.place(panes_[which], {}, pane(which), SWP_NOZORDER | SWP_NOACTIVATE);
        }
    }
    positions.apply();
    InvalidateBackground();
    InvalidateRect(hwnd());
}

void TovanSplitter::PaintBackground(DC& dc) {
    const RECT bar = barAt(position_);
    dc.FillRect(bar, color_.value_or(GetSysColor(SysColor::buttonFace)));
    if (edge())
        dc.DrawEdge(bar, tovan::Edge::raised, upright_ ? BF_LEFT | BF_RIGHT : BF_TOP | BF_BOTTOM);
    for (const std::size_t which : {0, 1}) {
        if (IsWindow(panes_[which])) continue;
        const RECT empty = edge() ? pane(which) : dc.DrawEdge(pane(which), tovan::Edge::sunken);
        dc.FillRect(empty, Brush(SysColor::appWorkspace));
    }
}

// The bar in the user's hand

Answer TovanSplitter::OnSetCursor() {
    if (!isOverBar(ScreenToClient(hwnd(), GetMessagePos()))) return passOn();
    SetCursor(Cursor(upright_ ? SystemCursor::sizeWE : SystemCursor::sizeNS));
    return true;
}

/// Where the bar would stand. What was there comes back first.
void TovanSplitter::showGhost(int position) {
    if (std::exchange(ghost_, position) == position) return;
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    if (position != kNowhere) WindowDC(hwnd()).FillRect(barAt(position), focusColor());
}

Answer TovanSplitter::OnPress(unsigned, POINT at) {
    if (!isOverBar(at)) return passOn();
    SetCapture(hwnd());
    grip_ = along(at) - position_;
    showGhost(position_);
    return passOn();
}

Answer TovanSplitter::OnMouseMove(unsigned, POINT at) {
    if (GetCapture() == hwnd()) showGhost(withinLimits(along(at) - grip_));
    return passOn();
}

Answer TovanSplitter::OnRelease(unsigned, POINT) {
    if (GetCapture() != hwnd()) return passOn();
    const int chosen = ghost_;
    ReleaseCapture();
    SetBarPosition(chosen);
    return passOn();
}

void TovanSplitter::OnDoubleClick() {
    wanted_ = middle();
    moveBar(wanted_);
}

}  // namespace tovan::launcher
