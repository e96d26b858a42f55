/*
 * Divides a window into two panes with a bar between them and lets the user drag that bar. The
 * rectangles of bar and panes are worked out from position_, which stays empty until there is an
 * area to split. SetBarPosition() applies the limits and notes in keptSize_ what the kept pane was
 * given; a later resize derives position_ from that size without changing it. During a drag only
 * the mark at dragBar_ moves, and the panes follow when the button is let go.
 */
#include "launcher/controls/splitter.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

WNDCLASSEX& TovanSplitter::windowClass() const {
    // Without CS_DBLCLKS Windows would send a second WM_LBUTTONDOWN in place of the double click
    // that resets the bar.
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
            onMessage(WM_SETTINGCHANGE, &TovanSplitter::OnSettingChange),
            on<WM_SETCURSOR>(&TovanSplitter::OnSetCursor),
            on<WM_LBUTTONDOWN>(&TovanSplitter::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&TovanSplitter::OnLButtonDblClk),
            on<WM_MOUSEMOVE>(&TovanSplitter::OnMouseMove),
            on<WM_LBUTTONUP>(&TovanSplitter::OnLButtonUp),
            on<WM_CAPTURECHANGED>(&TovanSplitter::OnCaptureChanged),
            on<WM_SETFOCUS>(&TovanSplitter::OnSetFocus),
            on<WM_MOUSEACTIVATE>(&TovanSplitter::OnMouseActivate),
            onMessages(0, WM_APP - 1, &TovanSplitter::OnChildMessage),
            onMessage(WM_COMMAND, &TovanSplitter::OnCommand),
            onMessage(updateUiMessage(), &TovanSplitter::OnCommand),
        },
        XMLWindowImpl::messages());
    return map;
}

// Attributes and panes

void TovanSplitter::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindow::ReadAttributes(attributes);
    router_.ReadRoutingAttributes(attributes);
    const auto limit = [&](std::u16string_view name) { return attributes.getCoordinate(name, -1); };
    firstPosition_ = attributes.getCoordinate(u"dividerBarPos");
    least_ = {limit(u"minPane1Size"), limit(u"minPane2Size")};
    most_ = {limit(u"maxPane1Size"), limit(u"maxPane2Size")};
    color_ = GetSkin()->readColor(attributes, u"splitterColor");
}

XMLWindow* TovanSplitter::AddChildFromNode(const XMLNode& node, int id) {
    if (node.name() != u"pane") return XMLWindow::AddChildFromNode(node, id);
    // "*" matches elements only, so a comment before the pane's content is skipped.
    const XMLNode content = node.selectSingleNode(u"*");
    XMLWindow* const window = content ? XMLWindow::AddChildFromNode(content, id) : nullptr;
    if (!window) return nullptr;
    // A pane without an id counts as the first, and any id but 1 as the second. A later window for
    // the same pane takes the place of the earlier one, which is removed. If no window could be
    // created, the earlier one stays.
    const bool isFirst = XMLAttributeParser(node).GetInt(u"id", 1) == 1;
    const HWND earlier = std::exchange(panes_[isFirst ? 0 : 1], *window);
    if (earlier) removeChildWindow(FindChildByHandle(earlier));
    LayoutPanes();
    return window;
}

LRESULT TovanSplitter::OnCreate() {
    // The bar's width must be known before children are created, as adding a pane lays the panes
    // out.
    ReadSystemMetrics(false);
    const LRESULT result = XMLWindowImpl::OnCreate();
    OnChildrenCreated();
    const XMLAttributeParser attributes(GetXMLNode());
    const auto named = [&](std::u16string_view attribute) {
        const auto id = attributes.GetValue(attribute);
        return id ? FindChildWindow(*id) : nullptr;
    };
    const XMLWindow* const first = named(u"pane1");
    const XMLWindow* const second = named(u"pane2");
    // Both names must lead to a child; otherwise the windows from "pane" elements remain the
    // panes.
    if (first && second) panes_ = {*first, *second};
    return result;
}

/// In a dialog the panes' controls are the dialog's.
Answer TovanSplitter::OnChildMessage(const MSG& message) {
    if (!parent() || !parent()->isDialog()) return passOn();
    const UINT what = message.message;
    const auto tell = [&] { return SendMessage(*parent(), what, message.wparam, message.lparam); };
    // Messages with a reflection target are answered by the dialog. Those on the next line are
    // only told to it: its answer is dropped and they take their usual way here too.
    if (reflectionTarget(message)) return tell();
    if (what == WM_COMMAND || what == WM_NEXTDLGCTL || what >= WM_USER) tell();
    return passOn();
}

Answer TovanSplitter::OnSetFocus() {
    // A pane shown alone gets the focus, whichever was used last.
    const HWND pane = panes_[singlePane_.value_or(activePane_)];
    if (IsWindow(pane)) SetFocus(pane);
    return passOn();
}

LRESULT TovanSplitter::OnMouseActivate() {
    // WM_MOUSEACTIVATE carries no position, so it is taken from the message queue, in screen
    // coordinates. A click on the bar lies in neither pane and leaves activePane_ as it was.
    const POINT mouse = ScreenToClient(hwnd(), GetMessagePos());
    for (const std::size_t pane : {0, 1}) {
        if (GetPaneRect(pane).value_or(RECT()).contains(mouse)) activePane_ = pane;
    }
    return callReplaced();
}

// Layout

void TovanSplitter::ReadSystemMetrics(bool update) {
    const int edges = 2 * GetSystemMetrics(vertical_ ? SM_CXEDGE : SM_CYEDGE);
    edged_ = GetWindowExStyle(hwnd()) & WS_EX_CLIENTEDGE;
    // With a frame of 4 and edges of 2, a plain splitter has a bar of 4 and panes of at least 4. A
    // client edge makes the bar 8 wide and lets a pane shrink to 0.
    barWidth_ = GetSystemMetrics(vertical_ ? SM_CXFRAME : SM_CYFRAME) + (edged_ ? edges : 0);
    smallestPane_ = edged_ ? 0 : edges;
    if (update) LayoutPanes();
}

RECT TovanSplitter::strip(int begin, int end) const {
    const auto [width, height] = splitRect_.size();
    const RECT strip = vertical_ ? RECT{begin, 0, end, height} : RECT{0, begin, width, end};
    return strip.movedBy(splitRect_.origin());
}

std::optional<RECT> TovanSplitter::GetBarRect() const {
    if (singlePane_ || !position_) return std::nullopt;
    return barAt(*position_);
}

std::optional<RECT> TovanSplitter::GetPaneRect(std::size_t pane) const {
    // An empty singlePane_ equals no pane. While one pane is shown alone the other has no
    // rectangle, so LayoutPanes() leaves its window where it is.
    if (singlePane_ == pane) return splitRect_;
    if (singlePane_ || !position_) return std::nullopt;
    return pane == 0 ? strip(0, *position_) : strip(*position_ + barWidth_, extent());
}

bool TovanSplitter::IsOverBar(POINT point) const {
    return GetBarRect().value_or(RECT()).contains(point);
}

int TovanSplitter::allowedPosition(int position) const {
    const int extent = this->extent();
    const auto given = [extent](int limit, int fallback) {
        // Limits are cut to the extent before anything is added to them, so even the largest int
        // cannot overflow below.
        return limit == -1 ? fallback : std::clamp(limit, 0, extent);
    };
    const int first = std::max(given(least_[0], smallestPane_), extent - given(most_[1], extent));
    const int last =
        std::min(barWidth_ + given(most_[0], extent), room() - given(least_[1], smallestPane_));
    // The lower bound is applied last and wins where both cannot be kept: at an extent of 100, a
    // bar of 4 and least sizes of 80 and 60, last is 36 and first 80, so the bar goes to 80.
    // std::clamp does not allow such crossed bounds.
    return AdjustBarPosition(std::max(std::min(position, last), first), extent);
}

bool TovanSplitter::SetBarPosition(int position, bool update) {
    if (splitRect_.empty()) return false;
    // The middle passes by both the limits and AdjustBarPosition(). For 600 with a bar of 4 it is
    // 298.
    const int allowed = position == kMiddle ? std::max(0, room() / 2) : allowedPosition(position);
    keptSize_ = style_ & KeepFirstPane ? allowed : room() - allowed;
    const bool changed = std::exchange(position_, allowed) != allowed;
    if (update && changed) LayoutPanes();
    return changed;
}

void TovanSplitter::SetSplitRect(std::optional<RECT> rect, bool update) {
    splitRect_ = rect.value_or(clientArea());
    // Without an area the first position stays pending until a size arrives.
    if (splitRect_.empty()) return;
    if (!position_) {
        const bool fromEnd = firstPosition_ < kMiddle;
        // A number below -1 counts from the far end: -150 in 600 gives 450. Without the lower
        // bound, -601 would come out as -1 and mean the middle.
        SetBarPosition(fromEnd ? std::max(0, extent() + firstPosition_) : firstPosition_, false);
    } else if (style_ & KeepFirstPane) {
        // keptSize_ is not touched here, so a pane squeezed in a small window gets its size back
        // when there is room again.
        position_ = allowedPosition(keptSize_);
    } else if (style_ & KeepSecondPane) {
        position_ = allowedPosition(room() - keptSize_);
    }
    if (update) LayoutPanes();
}

void TovanSplitter::OnSize() {
    // Being moved about in the same size leaves the bar alone, even beyond the limits.
    if (clientArea() != splitRect_) SetSplitRect();
}

void TovanSplitter::LayoutPanes() {
    DeferredPositions positions;
    for (const std::size_t pane : {0, 1}) {
        const auto place = GetPaneRect(pane);
        if (place && IsWindow(panes_[pane])) {
            positions.place(panes_[pane], {}, *place, SWP_NOZORDER | SWP_NOACTIVATE);
        }
    }
    positions.apply();
    InvalidateBackground();
    InvalidateRect(hwnd());
}

// Painting

void TovanSplitter::PaintSplitter(DC& dc) const {
    PaintBar(dc);
    for (const std::size_t pane : {0, 1}) {
        if (!IsWindow(panes_[pane])) PaintEmptyPane(dc, pane);
    }
}

void TovanSplitter::PaintBar(DC& dc) const {
    const auto bar = GetBarRect();
    if (!bar) return;
    dc.FillRect(*bar, color_.value_or(GetSysColor(SysColor::buttonFace)));
    if (!edged_) return;
    dc.DrawEdge(*bar, tovan::Edge::raised, vertical_ ? BF_LEFT | BF_RIGHT : BF_TOP | BF_BOTTOM);
}

void TovanSplitter::PaintEmptyPane(DC& dc, std::size_t pane) const {
    const auto place = GetPaneRect(pane);
    if (!place) return;
    // With a client edge the window is framed already; otherwise the pane gets an edge of its own
    // and the fill stays inside it.
    const RECT inside = edged_ ? *place : dc.DrawEdge(*place, tovan::Edge::sunken);
    dc.FillRect(inside, Brush(SysColor::appWorkspace));
}

/// A pane may have painted meanwhile, so the old mark is painted over and not inverted back.
void TovanSplitter::moveDragBar(std::optional<int> position) {
    if (std::exchange(dragBar_, position) == position) return;
    // The repaint, children included, must be finished before the new mark is inverted, or it
    // would wipe that out.
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    InvertDragBar();
}

void TovanSplitter::InvertDragBar() const {
    if (dragBar_) WindowDC(hwnd()).InvertRect(barAt(*dragBar_), Brush::halftone());
}

// The bar in the user's hand

int TovanSplitter::draggedTo(POINT mouse) const {
    // Never the number that stands for the middle.
    return std::max(0, along(mouse) - dragOffset_);
}

Answer TovanSplitter::OnSetCursor() {
    if (!grabs(ScreenToClient(hwnd(), GetMessagePos()))) return passOn();
    SetCursor(Cursor(vertical_ ? SystemCursor::sizeWE : SystemCursor::sizeNS));
    return true;
}

Answer TovanSplitter::OnLButtonDown(unsigned, POINT at) {
    if (!grabs(at)) return passOn();
    SetCapture(hwnd());
    // grabs() has made sure that there is a bar, and so a position. Pressed at 151 with the bar at
    // 150, the offset is 1, and the bar keeps that distance from the mouse.
    dragOffset_ = along(at) - *position_;
    moveDragBar(position_);
    return passOn();
}

Answer TovanSplitter::OnMouseMove(unsigned, POINT at) {
    if (dragBar_) moveDragBar(allowedPosition(draggedTo(at)));
    return passOn();
}

Answer TovanSplitter::OnLButtonUp(unsigned, POINT at) {
    if (!dragBar_) return passOn();
    // This must be read before ReleaseCapture(), which sends WM_CAPTURECHANGED at once and so
    // clears dragBar_. A click without a move sets no position, so a bar put in the middle against
    // the limits stays there.
    const bool moved = dragBar_ != position_;
    ReleaseCapture();
    if (moved) SetBarPosition(draggedTo(at));
    return passOn();
}

void TovanSplitter::OnLButtonDblClk() {
    if (!(style_ & NonInteractive)) SetBarPosition(GetDefaultBarPosition());
}

}  // namespace tovan::launcher
