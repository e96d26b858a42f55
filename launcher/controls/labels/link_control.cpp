#include "launcher/controls/labels/link_control.h"

#include <algorithm>
#include <utility>

#include "launcher/controls/labels/markup.h"
#include "launcher/controls/parent_messages.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/controls/button.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/look.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr LONG kRightMargin = 5;
constexpr LONG kRegular = 400;
constexpr LONG kBold = 700;

Font styled(LOGFONT font, const MarkupStyle& style) {
    font.weight = style.bold ? kBold : kRegular;
    font.italic = style.italic;
    font.underline = style.underline;
    font.strikeOut = style.strike;
    return Font(font);
}

}  // namespace

const MessageMap& TovanLinkControl::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanLinkControl::OnCreate),
            on<WM_NCHITTEST>(&TovanLinkControl::OnNcHitTest),
            on<WM_SETCURSOR>(&TovanLinkControl::OnSetCursor),
            on<WM_MOUSEMOVE>(&TovanLinkControl::OnMouseMove),
            on<WM_MOUSELEAVE>(&TovanLinkControl::OnMouseLeave),
            on<WM_LBUTTONDOWN>(&TovanLinkControl::OnLButtonDown),
            on<WM_LBUTTONUP>(&TovanLinkControl::OnLButtonUp),
            on<WM_SETFOCUS>(&TovanLinkControl::OnSetFocus),
            on<WM_KILLFOCUS>(&TovanLinkControl::OnKillFocus),
            onMessage(WM_GETDLGCODE, &TovanLinkControl::OnGetDlgCode),
            on<WM_KEYDOWN>(&TovanLinkControl::OnKeyDown),
        },
        TovanStaticText::messages());
    return map;
}

void TovanLinkControl::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanStaticText::ReadAttributes(attributes);
    const auto number = [&](std::u16string_view name) {
        return GetSkin()->GetCommandId(attributes.GetString(name));
    };
    command_ = number(u"cmdID");
    linkAll_ = attributes.GetBool(u"linkAll");
    underLineLink_ = attributes.GetBool(u"underLineLink");
    wantsFocus_ = attributes.GetBool(u"wantsFocus");
    drawFocusRect_ = attributes.GetBool(u"drawFocusRect");
    accelKey_ = attributes.GetInt(u"accelKey", VK_RETURN);
    if (const auto text = LoadResString(number(u"stringLinkID")); !text.empty()) SetText(text);
}

LRESULT TovanLinkControl::OnCreate() {
    const LRESULT result = TovanStaticText::OnCreate();
    if (wantsFocus_) ModifyStyle(hwnd(), 0, WS_TABSTOP);
    return result;
}

void TovanLinkControl::SetText(std::u16string_view text) {
    links_.clear();
    TovanStaticText::SetText(text);
    EnableWindow(hwnd(), !text.empty());
}

// Painting

void TovanLinkControl::PaintText(DC& dc, const RECT&, COLORREF color, COLORREF) {
    const LOGFONT base = (dc.font() ? dc.font() : Font::system()).description();
    const SIZE line{clientArea().width() - kRightMargin, dc.GetTextMetrics().height};
    const auto widthOf = [&](std::u16string_view text, const MarkupStyle& style) {
        dc.SelectFont(styled(base, style));
        return dc.GetTextExtent(text).cx;
    };
    dc.SetTextColor(color);
    links_.clear();
    for (PlacedRun& run : WrapText(parseMarkup(text()), line, widthOf)) {
        if (run.place.bottom > clientArea().bottom) break;
        if (run.style.link || linkAll_) {
            links_.push_back(run.place);
            run.style.underline |= underLineLink_ && hot_;
        }
        dc.SelectFont(styled(base, run.style));
        dc.TextOut(run.place.origin(), run.text);
    }
}

void TovanLinkControl::PaintDoubleBuffered(DC& dc, const RECT& area) {
    TovanStaticText::PaintDoubleBuffered(dc, area);
    if (drawFocusRect_ && showsFocus()) look::paintFocusRing(dc, clientArea());
}

// Mouse

bool TovanLinkControl::isOverLink(POINT point) const {
    return std::ranges::any_of(links_, [&](const RECT& link) { return link.contains(point); });
}

void TovanLinkControl::setHot(bool hot) {
    if (std::exchange(hot_, hot) == hot || !underLineLink_) return;
    InvalidateBackground();
    InvalidateRect(hwnd());
}

void TovanLinkControl::follow() {
    if (command_) PostMessage(GetParent(hwnd()), WM_COMMAND, static_cast<WPARAM>(command_));
}

bool TovanLinkControl::OnSetCursor() {
    SetCursor(Cursor(hot_ ? SystemCursor::hand : SystemCursor::arrow));
    return hot_;
}

void TovanLinkControl::OnMouseMove(unsigned, POINT at) {
    TrackMouseEvent(hwnd());
    setHot(isOverLink(at));
    OnSetCursor();
}

void TovanLinkControl::OnLButtonDown() {
    if (wantsFocus_) SetFocus(hwnd());
}

void TovanLinkControl::OnLButtonUp(unsigned, POINT at) {
    if (isOverLink(at)) follow();
}

// Keyboard

void TovanLinkControl::focusChanged(int code) {
    InvalidateRect(hwnd());
    if (GetWindowStyle(hwnd()) & BS_NOTIFY) sendCommandToParent(hwnd(), code);
}

void TovanLinkControl::OnSetFocus(HWND before) {
    if (!wantsFocus_) {
        SetFocus(before);
        return;
    }
    SendMessage(GetParent(hwnd()), DM_SETDEFID, static_cast<WPARAM>(GetDlgCtrlID(hwnd())));
    focusChanged(BN_SETFOCUS);
}

void TovanLinkControl::OnKillFocus() {
    focusChanged(BN_KILLFOCUS);
}

/// A dialog would keep the Enter key for itself.
LRESULT TovanLinkControl::OnGetDlgCode(const MSG& message) const {
    const bool mine = accelKey_ && static_cast<int>(message.wparam) == accelKey_;
    return mine ? DLGC_BUTTON | DLGC_WANTALLKEYS : DLGC_BUTTON;
}

Answer TovanLinkControl::OnKeyDown(int key) {
    if (!accelKey_ || key != accelKey_) return passOn();
    follow();
    return 0;
}

}  // namespace tovan::launcher
