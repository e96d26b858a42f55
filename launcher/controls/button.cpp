/*
 * Turns mouse, keyboard and BM_CLICK messages into two flags, pressed_ and hot_, and draws the
 * button from them. state() combines the flags with focus and enabling, GetStateRendering() picks
 * a state that the skin can show, and PaintBackground lays out icon and text before DrawState
 * draws them. What changes the text or the look must call InvalidateBackground as well as redraw,
 * since renderings are cached; a change of state needs only redraw. Clicks end in postCommand,
 * which posts, so the parent handles them after the button's own message is done.
 */
#include "launcher/controls/button.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/controls/button.h"
#include "platform/controls/look.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

using Side = ButtonAttributes::Side;
using Outline = ButtonAttributes::Outline;

/// Between icon and text.
constexpr LONG kGap = 2;

}  // namespace

WNDCLASSEX& TovanButton::kind() {
    static WNDCLASSEX kind = controlClass<TovanButton>(u"TovanPushButton", u"BUTTON");
    return kind;
}

const MessageMap& TovanButton::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanButton::OnCreate),
            on<WM_SIZE>(&TovanButton::OnSize),
            on<WM_SETTEXT>(&TovanButton::OnSetText),
            onMessage(WM_GETOBJECT, &TovanButton::OnGetObject),
            onReflected<WM_DRAWITEM>(&TovanButton::OnDrawItem),
            on<WM_LBUTTONDOWN>(&TovanButton::OnLButtonDown),
            // Whoever clicks fast clicks twice.
            on<WM_LBUTTONDBLCLK>(&TovanButton::OnLButtonDown),
            on<WM_LBUTTONUP>(&TovanButton::OnLButtonUp),
            on<WM_MOUSEMOVE>(&TovanButton::OnMouseMove),
            on<WM_MOUSELEAVE>(&TovanButton::OnMouseLeave),
            on<WM_CAPTURECHANGED>(&TovanButton::OnCaptureChanged),
            on<WM_SETCURSOR>(&TovanButton::OnSetCursor),
            on<BM_CLICK>(&TovanButton::OnClick),
            on<WM_GETDLGCODE>(&TovanButton::OnGetDlgCode),
            on<WM_SETFOCUS>(&TovanButton::OnSetFocus),
            on<WM_KILLFOCUS>(&TovanButton::OnKillFocus),
            on<WM_KEYDOWN>(&TovanButton::OnKeyDown),
            on<WM_KEYUP>(&TovanButton::OnKeyUp),
            on<WM_CHAR>(&TovanButton::OnChar),
        },
        XMLControlImpl::messages());
    return map;
}

// Attributes

void TovanButton::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    attributes_ = ButtonAttributes::read(attributes);
    if (const auto name = attributes.GetString(u"button"); !name.empty()) {
        SetButtonElement(skin.findButton(name));
    }
    font_ = look_ ? look_->GetFontElement() : nullptr;
    if (const auto name = attributes.GetString(u"icon"); !name.empty()) {
        icon_ = skin.findBitmap(name);
    }
    if (attributes.has(u"stringID") || attributes.has(u"string")) text_ = skin.findText(attributes);
    // Set only if the element has neither string nor stringID, so this never overwrites a text
    // found above.
    if (attributes_.readerTextFromTooltip) text_ = toolTipText_;
}

void TovanButton::SetButtonElement(ref_ptr<ButtonElement> element) {
    look_ = std::move(element);
    if (!IsWindow(hwnd())) return;
    updateOutline();
    InvalidateBackground();
    redraw();
}

void TovanButton::CopyState(const XMLControlImpl& other) {
    XMLControlImpl::CopyState(other);
    const auto* button = dynamic_cast<const TovanButton*>(&other);
    if (!button) return;
    attributes_ = button->attributes_;
    font_ = button->font_;
    icon_ = button->icon_;
    text_ = button->text_;
    hitRegion_ = button->hitRegion_;
    pressed_ = button->pressed_;
    hot_ = button->hot_;
    // Last, because it recomputes the outline and redraws from the members copied above.
    SetButtonElement(button->look_);
}

// Creation, size and text

LRESULT TovanButton::OnCreate() {
    CreateChildWindows();
    if (GetXMLNode()) {
        // An element's tab stop comes from its attributes alone: both style bits are cleared, and
        // WS_TABSTOP returns only if the button may also take the focus.
        const bool stops = attributes_.tabstop && attributes_.wantsFocus;
        ModifyStyle(hwnd(), WS_TABSTOP | WS_GROUP, stops ? WS_TABSTOP : 0);
    }
    // Makes the parent get WM_DRAWITEM, which comes back reflected to OnDrawItem. BS_TYPEMASK
    // clears the former type first, as the button types are numbers rather than single bits.
    ModifyStyle(hwnd(), BS_TYPEMASK, BS_OWNERDRAW);
    if (const Font own = font()) SendMessage(hwnd(), WM_SETFONT, own.handle().wparam(), true);
    // One that a dialog has made brings its own text.
    SetWindowText(hwnd(), text_.empty() ? GetWindowText(hwnd()) : text_);
    return 0;
}

Answer TovanButton::OnSize() {
    updateOutline();
    return passOn();
}

void TovanButton::updateOutline() {
    // The picture at rest gives the shape for all states, so the window's outline stays the same
    // when the button is pressed. A stretched picture is traced at the client size, which is why
    // OnSize calls this again; another one keeps its own size.
    const auto picture = stateImage(ButtonState::up);
    if (attributes_.outline == Outline::rectangle || !picture) return;
    std::optional<SIZE> size;
    if (picture->isStretched()) size = clientArea().size();
    SetWindowRgn(hwnd(), picture->outline(attributes_.outline == Outline::alpha, size), true);
}

Answer TovanButton::OnSetText(std::u16string_view text) {
    text_ = text;
    UpdateAutoWidth();
    InvalidateBackground();
    redraw();
    return passOn();
}

/// Lets the next layout give the button the width of its text.
void TovanButton::UpdateAutoWidth() {
    if (!attributes_.autoSizeWidth || text_.empty() || !font()) return;
    SizeWindowToText(text_, attributes_.autoSizeWidthPadding, font());
}

void TovanButton::SetToolTipText(std::u16string text) {
    XMLControlImpl::SetToolTipText(std::move(text));
    if (attributes_.readerTextFromTooltip) SetWindowText(hwnd(), toolTipText_);
}

/// A screen reader asks: the parent may have another tip by now.
Answer TovanButton::OnGetObject() {
    if (!attributes_.readerTextFromTooltip) return passOn();
    // The request that a tool tip would send. SendMessage returns after the parent has answered,
    // so a new text is set before passOn lets the screen reader have its answer; an empty one
    // leaves the old text.
    NMTTDISPINFO tip{{hwnd(), hwnd().wparam(), TTN_GETDISPINFO}, {}, TTF_IDISHWND | TTF_SUBCLASS};
    SendMessage(GetParent(hwnd()), WM_NOTIFY, tip.idFrom, reinterpret_cast<LPARAM>(&tip));
    if (!tip.text.empty()) SetWindowText(hwnd(), tip.text);
    return passOn();
}

// States

ButtonState TovanButton::state() const {
    // The first that applies wins: a pressed button under the mouse is down, not glow, and a
    // disabled one is neither.
    if (!IsWindowEnabled(hwnd())) return ButtonState::disabled;
    if (pressed_) return ButtonState::down;
    if (hot_) return ButtonState::glow;
    return focused() ? ButtonState::focus : ButtonState::up;
}

bool TovanButton::hasLook(ButtonState state) const {
    if (!look_ || state > GetLastState()) return false;
    return look_->HasStateImage(state) || (attributes_.textOnly && look_->GetStateTextColor(state));
}

ButtonState TovanButton::GetStateRendering() const {
    if (hasLook(state())) return state();
    // A focused button under the mouse is in glow. If the skin has no glow but has focus, focus is
    // shown; without that, the button looks as it does at rest.
    const bool focus = hot_ && focused() && hasLook(ButtonState::focus);
    return focus ? ButtonState::focus : ButtonState::up;
}

void TovanButton::redraw() {
    InvalidateRect(hwnd());
}

void TovanButton::SetPressed(bool pressed) {
    if (std::exchange(pressed_, pressed) != pressed) redraw();
}

// Painting

void TovanButton::PaintBuffered(DC& dc) {
    DrawBackground(dc, clientArea());
    // The ring is drawn over the cached rendering and not into it, so it can come and go without a
    // new one.
    if (!attributes_.drawFocusRect || !showsFocus()) return;
    look::paintFocusRing(dc, attributes_.focusRect.empty() ? clientArea() : attributes_.focusRect);
}

void TovanButton::PaintBackground(DC& dc) {
    const auto saved = dc.save();
    // The font must be in the DC before Relayout, which measures the text with it, and Relayout
    // must run before DrawState, which reads iconRect_ and textRect_.
    if (const Font own = font()) dc.SelectFont(own);
    dc.SetBkTransparent(true);
    Relayout(dc);
    DrawState(dc, GetStateRendering());
}

void TovanButton::DrawState(DC& dc, ButtonState state) {
    RECT rect = clientArea();
    DrawStandardEdge(dc, rect, state);
    DrawStateImage(dc, rect, state);
    if (attributes_.hasSecondlayer) {
        const bool down = state == ButtonState::down;
        DrawStateText(dc, down ? ButtonState::secondLayerDown : ButtonState::secondLayer, true);
    }
    DrawStateText(dc, state, false);
    if (icon_) drawIcon(dc, state);
}

bool TovanButton::DrawStandardEdge(DC& dc, RECT& rect, ButtonState state) {
    if (!attributes_.standardEdge) return false;
    const bool pushed = state == ButtonState::down || state == ButtonState::focusDown ||
                        state == ButtonState::downCheck;
    unsigned frame = 0;
    if (state == ButtonState::disabled) frame = DFCS_INACTIVE;
    if (pushed) frame = DFCS_PUSHED;
    rect = dc.DrawButtonFrame(rect, frame);
    // Only a stretched picture uses this rectangle and so shifts when pushed; text and icon keep
    // the places that Relayout gave them.
    if (pushed) rect = rect.movedBy(1, 1);
    return true;
}

void TovanButton::DrawStateImage(DC& dc, const RECT& rect, ButtonState state) {
    const auto picture = stateImage(state);
    if (picture) picture->Draw(dc, picture->isStretched() ? rect : picture->GetRect());
}

void TovanButton::DrawStateText(DC& dc, ButtonState key, bool shifted) {
    if (text_.empty() || attributes_.readerTextFromTooltip) return;
    dc.SetTextColor(textColor(key));
    dc.DrawText(text_, shifted ? textRect_.movedBy(1, 1) : textRect_, attributes_.textFormat());
}

void TovanButton::drawIcon(DC& dc, ButtonState state) const {
    if (state == ButtonState::disabled) {
        dc.DrawBitmap(iconRect_.origin(), icon_->picture(), attributes_.iconDisabledAlphaLevel);
    } else {
        icon_->Draw(dc, iconRect_);
    }
}

ref_ptr<BitmapElement> TovanButton::stateImage(ButtonState state) const {
    if (!look_) return nullptr;
    return look_->stateImage(look_->HasStateImage(state) ? state : ButtonState::up);
}

COLORREF TovanButton::textColor(ButtonState key) const {
    std::optional<ARGB> color;
    if (look_) color = look_->GetStateTextColor(key);
    if (look_ && !color) color = look_->GetStateTextColor(ButtonState::up);
    return color ? withoutAlpha(*color) : GetSysColor(SysColor::buttonText);
}

Font TovanButton::font() const {
    return font_ ? font_->GetHFont() : Font();
}

// Layout

void TovanButton::Relayout(const DC& dc) {
    // The icon goes first: LayoutText starts the text beside iconRect_.
    iconRect_ = LayoutIcon();
    textRect_ = LayoutText(dc);
}

RECT TovanButton::GetIconRect() const {
    if (!icon_) return {};
    const RECT client = clientArea();
    const RECT icon = icon_->GetRect();
    const LONG room = client.width() - icon.width();
    LONG left = room / 2;
    if (attributes_.iconPlacement == Side::left) left = 0;
    if (attributes_.iconPlacement == Side::right) left = room;
    // The added 1 puts an odd pixel above the icon: in 21 pixels an icon of 16 starts at 3, with 2
    // below.
    const LONG top = (client.height() - icon.height() + 1) / 2;
    return icon.movedBy(left, top).movedBy(attributes_.iconOffset);
}

RECT TovanButton::LayoutText(const DC& dc) const {
    if (text_.empty()) return {};
    RECT room = clientArea();
    // With no offset, an icon 16 pixels wide at the left edge lets the text start at 18. An icon
    // that is placed neither left nor right takes no room from the text.
    if (icon_ && attributes_.iconPlacement == Side::left) room.left = iconRect_.right + kGap;
    if (icon_ && attributes_.iconPlacement == Side::right) room.right = iconRect_.left - kGap;
    const RECT& limits = attributes_.textLimits;
    room.left = std::max(room.left, limits.left);
    room.top = std::max(room.top, limits.top);
    if (limits.right != -1) room.right = std::min(room.right, limits.right);
    if (limits.bottom != -1) room.bottom = std::min(room.bottom, limits.bottom);

    const LONG height = dc.MeasureText(text_, room, attributes_.textFormat()).height();
    // This is the height left over: in a room of 20 from 0 on, a text of 13 leaves 7, so centred
    // text starts at 3 and ends at 16. Across, the rectangle keeps the whole room, and DrawText
    // aligns the text in it by the flags.
    const LONG left = room.height() - height;
    LONG down = left / 2;
    if (attributes_.textAlign == Side::top) down = 0;
    if (attributes_.textAlign == Side::bottom) down = left;
    return {room.left, room.top + down, room.right, room.top + down + height};
}

bool TovanButton::isCutOff() const {
    if (text_.empty() || attributes_.readerTextFromTooltip) return false;
    MemoryDC dc;
    if (const Font own = font()) dc.SelectFont(own);
    const RECT room = LayoutText(dc);
    return dc.MeasureText(text_, room, attributes_.textFormat()).width() > room.width() ||
           room.height() > clientArea().height();
}

// Mouse

bool TovanButton::HitTest(POINT point) const {
    return clientArea().contains(point) && (!hitRegion_ || hitRegion_->contains(point));
}

void TovanButton::PostClick() {
    postCommand(BN_CLICKED);
}

void TovanButton::postCommand(int code) {
    const DWORD what = MAKELONG(static_cast<WORD>(GetDlgCtrlID(hwnd())), static_cast<WORD>(code));
    PostMessage(GetParent(hwnd()), WM_COMMAND, what, hwnd().lparam());
}

void TovanButton::OnLButtonDown(unsigned, POINT at) {
    // SendMessage reaches a disabled window too, so OnClick depends on this check.
    if (!IsWindowEnabled(hwnd())) return;
    // The focus is taken before the hit test, so a press outside the hit region still focuses the
    // button.
    if (attributes_.wantsFocus) SetFocus(hwnd());
    if (!HitTest(at)) return;
    // With the capture, moves and the release arrive even from outside the window. OnMouseMove and
    // OnLButtonUp take it as the sign that a press began here.
    SetCapture(hwnd());
    SetPressed(true);
}

Answer TovanButton::OnMouseMove(unsigned, POINT at) {
    const bool inside = HitTest(at);
    if (std::exchange(hot_, inside) != inside) redraw();
    if (GetCapture() == hwnd()) SetPressed(inside);
    // Windows reports a leave once per request, so each move inside asks again.
    if (inside) TrackMouseLeave();
    return passOn();
}

void TovanButton::OnLButtonUp(unsigned, POINT at) {
    if (GetCapture() != hwnd()) return;
    const bool clicked = IsWindowEnabled(hwnd()) && HitTest(at);
    // Sends WM_CAPTURECHANGED, and OnCaptureChanged lifts the button, so that happens whether or
    // not the release counts as a click.
    ReleaseCapture();
    if (!clicked) return;
    if (attributes_.popupRect.contains(at)) {
        PostPopupClick();
    } else {
        PostClick();
    }
}

void TovanButton::TrackMouseLeave() {
    TrackMouseEvent(hwnd());
}

Answer TovanButton::OnMouseLeave() {
    if (std::exchange(hot_, false)) redraw();
    return passOn();
}

Answer TovanButton::OnSetCursor() {
    if (!attributes_.cursor) return passOn();
    SetCursor(attributes_.cursor);
    return true;
}

/// As if the mouse did it, in the first place that feels it: the corner may be none.
void TovanButton::OnClick() {
    const POINT at = hitRegion_ && !hitRegion_->empty() ? hitRegion_->rects()[0].origin() : POINT();
    // Kept in a local so that the loop does not touch the button again after the first message.
    const HWND window = hwnd();
    for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP}) {
        SendMessage(window, message, 0, MAKELONG(static_cast<WORD>(at.x), static_cast<WORD>(at.y)));
    }
}

// Keyboard

Answer TovanButton::OnSetFocus() {
    // In a dialog the Enter key now presses this button.
    SendMessage(GetParent(hwnd()), DM_SETDEFID, static_cast<WPARAM>(GetDlgCtrlID(hwnd())));
    return passOn();
}

Answer TovanButton::OnKillFocus() {
    // If the focus goes while the space bar is down, its release goes to another window; lifted
    // here, the button neither stays down nor clicks later.
    SetPressed(false);
    return passOn();
}

Answer TovanButton::OnKeyDown(int key, LPARAM) {
    if (const Answer taken = OnKey()) return taken;
    if (key != VK_SPACE) return passOn();
    // Only shows the press: the click comes with the release, so a held key that repeats gives one
    // click.
    SetPressed(true);
    return 0;
}

Answer TovanButton::OnKeyUp(int key, LPARAM) {
    if (key != VK_SPACE || !pressed_) return passOn();
    SetPressed(false);
    OnClicked();
    return 0;
}

Answer TovanButton::OnChar(char16_t character) {
    // The Enter key arrives as a carriage return and clicks at once. It bypasses OnClicked, so a
    // class that overrides that changes the space bar alone.
    if (character != u'\r') return passOn();
    PostClick();
    return 0;
}

}  // namespace tovan::launcher
