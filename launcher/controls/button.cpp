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
            on<WM_SETCURSOR>(&TovanButton::OnSetCursor),
            on<WM_GETDLGCODE>(&TovanButton::OnGetDialogCode),
            on<WM_SETFOCUS>(&TovanButton::OnSetFocus),
            on<WM_KILLFOCUS>(&TovanButton::OnKillFocus),
            on<WM_LBUTTONDOWN>(&TovanButton::OnPress),
            // Whoever clicks fast clicks twice.
            on<WM_LBUTTONDBLCLK>(&TovanButton::OnPress),
            on<WM_LBUTTONUP>(&TovanButton::OnRelease),
            on<WM_MOUSEMOVE>(&TovanButton::OnMouseMove),
            on<WM_MOUSELEAVE>(&TovanButton::OnMouseLeave),
            on<WM_CAPTURECHANGED>(&TovanButton::OnCaptureChanged),
            on<WM_KEYDOWN>(&TovanButton::OnKeyDown),
            on<WM_KEYUP>(&TovanButton::OnKeyUp),
            on<WM_CHAR>(&TovanButton::OnChar),
        },
        XMLControlImpl::messages());
    return map;
}

// Attributes

TovanButton::Side TovanButton::sideOf(std::u16string_view name) {
    constexpr std::pair<std::u16string_view, Side> kSides[] = {{u"left", Side::left},
                                                               {u"right", Side::right},
                                                               {u"top", Side::top},
                                                               {u"bottom", Side::bottom}};
    const auto* found =
        std::ranges::find(kSides, name, [](const auto& side) { return side.first; });
    return found == std::end(kSides) ? Side::center : found->second;
}

void TovanButton::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    const auto named = [&](std::u16string_view attribute) {
        return attributes.GetString(attribute);
    };

    textOnly_ = attributes.GetBool(u"textOnly");
    hasSecondlayer_ = attributes.GetBool(u"hasSecondlayer");
    standardEdge_ = attributes.GetBool(u"standardEdge");
    if (const auto name = named(u"button"); !name.empty()) SetButtonElement(skin.FindButton(name));
    font_ = look_ ? look_->GetFontElement() : nullptr;

    if (const auto name = named(u"icon"); !name.empty()) icon_ = skin.FindBitmap(name);
    iconPlacement_ = sideOf(named(u"iconPlacement"));
    iconOffset_ = {attributes.GetInt(u"iconHOffset"), attributes.GetInt(u"iconVOffset")};
    iconDisabledAlpha_ = attributes.GetByte(u"iconDisabledAlphaLevel", 30);

    wantsFocus_ = attributes.GetBool(u"wantsFocus", true);
    tabstop_ = attributes.GetBool(u"tabstop");
    drawFocusRect_ = attributes.GetBool(u"drawFocusRect", true);
    cursor_ = Cursor(static_cast<SystemCursor>(attributes.GetInt(u"cursor")));

    readText(attributes);
    readAreas(attributes);
    if (attributes.GetBool(u"createRegion")) outline_ = Outline::picture;
    if (attributes.GetBool(u"createRegionFromAlpha")) outline_ = Outline::alpha;
    autoSizeWidth_ = attributes.GetBool(u"autoSizeWidth");
    autoSizeWidthPadding_ = attributes.GetInt(u"autoSizeWidthPadding");
}

void TovanButton::readText(const XMLAttributeParser& attributes) {
    textAlign_ = sideOf(attributes.GetString(u"textAlign"));
    textFlags_ = static_cast<unsigned>(attributes.GetInt(u"textFlags"));
    textLimits_ = {attributes.GetInt(u"textRectLeft"), attributes.GetInt(u"textRectTop"),
                   attributes.GetInt(u"textRectRight", -1),
                   attributes.GetInt(u"textRectBottom", -1)};
    const bool hasText = attributes.Has(u"stringID") || attributes.Has(u"string");
    if (hasText) text_ = GetSkin()->FindText(attributes);
    readerOnly_ = !hasText && attributes.GetBool(u"useTooltipForReader");
    if (readerOnly_) text_ = toolTipText_;
}

void TovanButton::readAreas(const XMLAttributeParser& attributes) {
    focusRect_ = {attributes.GetInt(u"focusRectLeft"), attributes.GetInt(u"focusRectTop"),
                  attributes.GetInt(u"focusRectRight"), attributes.GetInt(u"focusRectBottom")};
    if (!attributes.GetBool(u"popupRect")) return;
    const auto edge = [&](std::u16string_view name, int fallback) {
        const int value = attributes.GetInt(name, -1);
        return value == -1 ? fallback : value;
    };
    popupRect_ = {edge(u"popupRectLeft", 0), edge(u"popupRectTop", 0),
                  edge(u"popupRectRight", width_), edge(u"popupRectBottom", height_)};
}

void TovanButton::SetButtonElement(ref_ptr<ButtonElement> element) {
    look_ = std::move(element);
    if (!IsWindow(hwnd())) return;
    updateOutline();
    InvalidateBackground();
    redraw();
}

void TovanButton::SetToolTipText(std::u16string text) {
    XMLControlImpl::SetToolTipText(std::move(text));
    if (readerOnly_) SetWindowText(hwnd(), toolTipText_);
}

// Creation and size

LRESULT TovanButton::OnCreate() {
    CreateChildWindows();
    if (GetXMLNode()) {
        const bool stops = tabstop_ && wantsFocus_;
        ModifyStyle(hwnd(), WS_TABSTOP | WS_GROUP, stops ? WS_TABSTOP : 0);
    }
    if (const Font own = font()) SendMessage(hwnd(), WM_SETFONT, own.handle().wparam(), true);
    // One that a dialog has made brings its own text.
    SetWindowText(hwnd(), text_.empty() ? GetWindowText(hwnd()) : text_);
    return 0;
}

Answer TovanButton::OnSize() {
    updateOutline();
    return passOn();
}

Answer TovanButton::OnSetText(std::u16string_view text) {
    text_ = text;
    updateWidth();
    InvalidateBackground();
    redraw();
    return passOn();
}

void TovanButton::updateOutline() {
    const auto picture = look_ ? look_->stateImage(ButtonState::up) : nullptr;
    if (outline_ == Outline::rectangle || !picture) return;
    std::optional<SIZE> size;
    if (picture->isStretched()) size = clientArea().size();
    SetWindowRgn(hwnd(), picture->CreateRegion(outline_ == Outline::alpha, size), true);
}

/// Lets the next layout give the button the width of its text.
void TovanButton::updateWidth() {
    if (!autoSizeWidth_ || text_.empty() || !font()) return;
    SizeWindowToText(text_, autoSizeWidthPadding_, font());
}

// States

ButtonState TovanButton::state() const {
    if (!IsWindowEnabled(hwnd())) return ButtonState::disabled;
    if (pressed_) return ButtonState::down;
    if (hot_) return ButtonState::glow;
    return focused() ? ButtonState::focus : ButtonState::up;
}

bool TovanButton::hasLook(ButtonState state) const {
    return look_ && (look_->HasStateImage(state) || (textOnly_ && look_->GetStateTextColor(state)));
}

ButtonState TovanButton::shownState() const {
    if (hasLook(state())) return state();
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

void TovanButton::PaintDoubleBuffered(DC& dc, const RECT& area) {
    DrawBackground(dc, area);
    if (!drawFocusRect_ || !showsFocus()) return;
    look::paintFocusRing(dc, focusRect_.empty() ? clientArea() : focusRect_);
}

void TovanButton::DrawState(DC& dc, ButtonState state) {
    RECT rect = clientArea();
    if (standardEdge_) {
        unsigned frame = 0;
        if (state == ButtonState::disabled) frame = DFCS_INACTIVE;
        if (state == ButtonState::down) frame = DFCS_PUSHED;
        rect = dc.DrawButtonFrame(rect, frame);
    }
    DrawStateImage(dc, rect, state);
    if (!text_.empty() && !readerOnly_) {
        const auto saved = dc.save();
        if (const Font own = font()) dc.SelectFont(own);
        dc.SetBkTransparent(true);
        const RECT place = LayoutText(dc);
        const bool down = state == ButtonState::down;
        if (hasSecondlayer_) {
            DrawStateText(dc, place.movedBy(1, 1),
                          down ? ButtonState::secondLayerDown : ButtonState::secondLayer);
        }
        DrawStateText(dc, place, state);
    }
    if (icon_) DrawIcon(dc, LayoutIcon(), state);
}

void TovanButton::DrawStateImage(DC& dc, const RECT& rect, ButtonState state) {
    if (!look_) return;
    auto picture = look_->stateImage(state);
    if (!picture) picture = look_->stateImage(ButtonState::up);
    if (picture) picture->Draw(dc, picture->isStretched() ? rect : picture->GetRect());
}

void TovanButton::DrawStateText(DC& dc, const RECT& rect, ButtonState colors) {
    std::optional<ARGB> color;
    if (look_) color = look_->GetStateTextColor(colors);
    if (look_ && !color) color = look_->GetStateTextColor(ButtonState::up);
    dc.SetTextColor(color ? withoutAlpha(*color) : GetSysColor(SysColor::buttonText));
    dc.DrawText(text_, rect, textFormat());
}

void TovanButton::DrawIcon(DC& dc, const RECT& rect, ButtonState state) {
    if (state == ButtonState::disabled) {
        dc.DrawBitmap(rect.origin(), icon_->picture(), iconDisabledAlpha_);
    } else {
        icon_->Draw(dc, rect);
    }
}

// Layout

Font TovanButton::font() const {
    return font_ ? font_->font() : Font();
}

unsigned TovanButton::textFormat() const {
    unsigned align = DT_CENTER;
    if (textAlign_ == Side::left) align = DT_LEFT;
    if (textAlign_ == Side::right) align = DT_RIGHT;
    return align | textFlags_;
}

RECT TovanButton::LayoutIcon() const {
    if (!icon_) return {};
    const RECT client = clientArea();
    const RECT icon = icon_->GetRect();
    const LONG room = client.width() - icon.width();
    LONG left = room / 2;
    if (iconPlacement_ == Side::left) left = 0;
    if (iconPlacement_ == Side::right) left = room;
    return icon.movedBy(left, (client.height() - icon.height() + 1) / 2).movedBy(iconOffset_);
}

RECT TovanButton::LayoutText(const DC& dc) const {
    RECT room = clientArea();
    if (icon_ && iconPlacement_ == Side::left) room.left = LayoutIcon().right + 2;
    if (icon_ && iconPlacement_ == Side::right) room.right = LayoutIcon().left - 2;
    room.left = std::max(room.left, textLimits_.left);
    room.top = std::max(room.top, textLimits_.top);
    if (textLimits_.right != -1) room.right = std::min(room.right, textLimits_.right);
    if (textLimits_.bottom != -1) room.bottom = std::min(room.bottom, textLimits_.bottom);

    const LONG height = dc.MeasureText(text_, room, textFormat()).height();
    const LONG left = room.height() - height;
    LONG down = left / 2;
    if (textAlign_ == Side::top) down = 0;
    if (textAlign_ == Side::bottom) down = left;
    return {room.left, room.top + down, room.right, room.top + down + height};
}

// Mouse

void TovanButton::PostClick(int code) {
    const DWORD what = MAKELONG(static_cast<WORD>(GetDlgCtrlID(hwnd())), static_cast<WORD>(code));
    PostMessage(GetParent(hwnd()), WM_COMMAND, what, hwnd().lparam());
}

void TovanButton::OnPress(unsigned, POINT at) {
    if (!IsWindowEnabled(hwnd())) return;
    if (wantsFocus_) SetFocus(hwnd());
    if (!clientArea().contains(at)) return;
    SetCapture(hwnd());
    SetPressed(true);
}

Answer TovanButton::OnMouseMove(unsigned, POINT at) {
    const bool inside = clientArea().contains(at);
    if (std::exchange(hot_, inside) != inside) redraw();
    if (GetCapture() == hwnd()) SetPressed(inside);
    if (inside) TrackMouseEvent(hwnd());
    return passOn();
}

void TovanButton::OnRelease(unsigned, POINT at) {
    if (GetCapture() != hwnd()) return;
    const bool clicked = IsWindowEnabled(hwnd()) && clientArea().contains(at);
    ReleaseCapture();
    if (!clicked) return;
    if (popupRect_.contains(at)) {
        PostClick(kPopupClick);
    } else {
        OnClicked();
    }
}

Answer TovanButton::OnMouseLeave() {
    if (std::exchange(hot_, false)) redraw();
    return passOn();
}

void TovanButton::OnCaptureChanged() {
    SetPressed(false);
}

Answer TovanButton::OnSetCursor() {
    if (!cursor_) return passOn();
    SetCursor(cursor_);
    return true;
}

// Keyboard

Answer TovanButton::OnSetFocus() {
    // In a dialog the Enter key now presses this button.
    SendMessage(GetParent(hwnd()), DM_SETDEFID, static_cast<WPARAM>(GetDlgCtrlID(hwnd())));
    return passOn();
}

Answer TovanButton::OnKillFocus() {
    SetPressed(false);
    return passOn();
}

Answer TovanButton::OnKeyDown(int key, LPARAM) {
    if (const Answer taken = OnKey()) return taken;
    if (key != VK_SPACE) return passOn();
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
    if (character != u'\r') return passOn();
    OnClicked();
    return 0;
}

}  // namespace tovan::launcher
