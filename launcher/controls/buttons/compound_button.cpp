/*
 * Makes one window act as several buttons, told apart by the colours of a mask picture. HitTest
 * turns a point into the command of the area there, and the mouse handlers keep the results in
 * hot_ and pressed_, while the keyboard moves focusedArea_. From these highlight() picks the one
 * area that stands out, for painting and for the drawing state alike. A press takes the capture,
 * and pressed_ is cleared only when the capture goes, so a finished click and an interrupted one
 * end in the same place.
 */
#include "launcher/controls/buttons/compound_button.h"

#include <algorithm>
#include <utility>

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

WNDCLASSEX& TovanCompoundButton::windowClass() const {
    static WNDCLASSEX kind = controlClass<TovanCompoundButton>(u"TovanCompoundButton");
    return kind;
}

// A double click arrives in place of the second press, so it goes to the same handler; otherwise
// every other click of a quick series would be lost.
const MessageMap& TovanCompoundButton::messages() const {
    static const MessageMap map(
        {
            on<WM_SIZE>(&TovanCompoundButton::OnSize),
            on<WM_MOUSEMOVE>(&TovanCompoundButton::OnMouseMove),
            on<WM_MOUSELEAVE>(&TovanCompoundButton::OnMouseLeave),
            on<WM_LBUTTONDOWN>(&TovanCompoundButton::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&TovanCompoundButton::OnLButtonDown),
            on<WM_LBUTTONUP>(&TovanCompoundButton::OnLButtonUp),
            on<WM_CAPTURECHANGED>(&TovanCompoundButton::OnCaptureChanged),
            on<WM_SETFOCUS>(&TovanCompoundButton::OnSetFocus),
            on<WM_KILLFOCUS>(&TovanCompoundButton::OnKillFocus),
            on<WM_KEYDOWN>(&TovanCompoundButton::OnKeyDown),
            on<WM_GETDLGCODE>(&TovanCompoundButton::OnGetDlgCode),
        },
        XMLControlImpl::messages());
    return map;
}

// Attributes

ref_ptr<BitmapElement> TovanCompoundButton::readPicture(const XMLAttributeParser& attributes,
                                                        std::u16string_view name) const {
    // A missing attribute gives null, which is allowed for every picture here: painting skips it,
    // and without a mask no point hits anything.
    const auto value = attributes.GetValue(name);
    return value ? GetSkin()->findBitmap(*value) : nullptr;
}

void TovanCompoundButton::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    up_ = readPicture(attributes, u"up");
    mask_ = readPicture(attributes, u"mask");
    disabled_ = readPicture(attributes, u"disabled");
    createRegion_ = attributes.GetBool(u"createRegion");
}

// The result is null even on success, because an area is a record in this window and not a window
// of its own. An area without a readable colour is left out. The order in the markup becomes the
// order of the Tab key.
XMLWindow* TovanCompoundButton::CreateChildElement(std::u16string_view tag, const XMLNode& node,
                                                   int) {
    if (tag != u"mbRegion") return nullptr;
    const XMLAttributeParser attributes(node);
    const auto color = GetSkin()->readColor(attributes, u"color");
    if (!color) return nullptr;
    const auto picture = [&](std::u16string_view name) { return readPicture(attributes, name); };
    const auto length = [&](std::u16string_view name) { return attributes.getCoordinate(name); };
    // The pictures must stand in the order of Look, since they are looked up by its values.
    areas_.push_back({*color,
                      attributes.GetInt(u"commandID"),
                      {picture(u"glow"), picture(u"focus"), picture(u"down")},
                      RECT::at({length(u"focusLeft"), length(u"focusTop")},
                               {length(u"focusWidth"), length(u"focusHeight")})});
    return nullptr;
}

Answer TovanCompoundButton::OnSize() {
    // The next hit test draws the mask again in the new size.
    fittedMask_ = {};
    if (createRegion_ && up_) SetWindowRgn(hwnd(), up_->outline(up_->hasAlpha()), true);
    return passOn();
}

// Painting

std::optional<std::size_t> TovanCompoundButton::areaOf(int command) const {
    // With commands 1 and 2, command 2 gives index 1. Of two areas with the same command the first
    // is found. 0 means none, so an area with command 0 cannot be found here.
    const auto found = std::ranges::find(areas_, command, &Area::command);
    if (command == 0 || found == areas_.end()) return std::nullopt;
    return found - areas_.begin();
}

// The pressed area goes before the one under the mouse, and that before the focused one. If 1 is
// pressed and the mouse has moved to 2, area 1 still stands out, but glowing instead of down.
auto TovanCompoundButton::highlight() const -> std::optional<Highlight> {
    if (const auto area = areaOf(pressed_))
        return Highlight{*area, hot_ == pressed_ ? kDown : kGlow};
    if (const auto area = areaOf(hot_)) return Highlight{*area, kGlow};
    if (focused() && !areas_.empty()) return Highlight{focusedArea_, kFocus};
    return std::nullopt;
}

// Gives each look of each area a number of its own: the second area held down is 1 * 3 + 2 = 5.
// The two states without an area are negative, so they cannot collide with these.
int TovanCompoundButton::drawingState() const {
    constexpr int kAtRest = -1;
    constexpr int kDisabled = -2;
    if (!IsWindowEnabled(hwnd())) return kDisabled;
    const auto shown = highlight();
    return shown ? static_cast<int>(shown->area) * kLooks + shown->look : kAtRest;
}

void TovanCompoundButton::PaintBackground(DC& dc) {
    const auto draw = [&](const ref_ptr<BitmapElement>& picture) {
        if (picture) picture->Draw(dc, clientArea());
    };
    if (!IsWindowEnabled(hwnd())) return draw(disabled_ ? disabled_ : up_);
    draw(up_);
    if (const auto shown = highlight()) draw(areas_[shown->area].pictures[shown->look]);
}

void TovanCompoundButton::PaintDoubleBuffered(DC& dc, const RECT& area) {
    XMLControlImpl::PaintDoubleBuffered(dc, area);
    if (!showsFocus() || areas_.empty()) return;
    const RECT& ring = areas_[focusedArea_].focusRect;
    // 1 while the area looks pressed, else 0, so the ring moves by one unit right and down with
    // the held button.
    const LONG sunk = pressed_ && hot_ == pressed_;
    if (!ring.empty()) look::paintFocusRing(dc, ring.movedBy(sunk, sunk));
}

// Mouse

int TovanCompoundButton::HitTest(POINT point) {
    const RECT client = clientArea();
    if (!mask_ || !client.contains(point)) return 0;
    if (!fittedMask_) {
        fittedMask_ = Bitmap::create(client.size());
        MemoryDC dc(fittedMask_);
        mask_->Draw(dc, client);
    }
    const auto row = fittedMask_.row(point.y);
    // Where the mask is transparent it would pass for black.
    if (row.empty() || row[static_cast<std::size_t>(point.x)] == 0) return 0;
    // The colours must be equal, so a pixel blended from two areas at their border belongs to
    // neither.
    const auto found =
        std::ranges::find(areas_, MemoryDC(fittedMask_).GetPixel(point), &Area::color);
    return found == areas_.end() ? 0 : found->command;
}

// The high word of wParam stays 0, which is BN_CLICKED, so the parent sees an ordinary button
// click. Only 16 bits of the command fit: 70000 would arrive as 4464.
void TovanCompoundButton::post(int command) {
    PostMessage(GetParent(hwnd()), WM_COMMAND, static_cast<WORD>(command), hwnd().lparam());
}

void TovanCompoundButton::setHot(int command) {
    // Moving within one area ends here, so the parent hears of changes only.
    if (std::exchange(hot_, command) == command) return;
    InvalidateRect(hwnd());
    SendMessage(GetParent(hwnd()), kHotChanged, static_cast<WPARAM>(command));
}

void TovanCompoundButton::OnMouseMove(unsigned, POINT at) {
    // With the capture held, moves come from outside too; there HitTest gives 0, and no leave
    // message is asked for.
    if (clientArea().contains(at)) TrackMouseEvent(hwnd());
    setHot(HitTest(at));
}

void TovanCompoundButton::OnLButtonDown(unsigned, POINT at) {
    const auto area = areaOf(HitTest(at));
    if (!area) return;
    // Taking the focus runs OnSetFocus, which sets focusedArea_ to the first or last area, so the
    // clicked area has to be stored after it.
    SetFocus(hwnd());
    SetCapture(hwnd());
    focusedArea_ = *area;
    pressed_ = areas_[*area].command;
    InvalidateRect(hwnd());
    setHot(pressed_);
}

void TovanCompoundButton::OnLButtonUp(unsigned, POINT at) {
    if (!pressed_) return;
    // This has to come before ReleaseCapture, which leads to OnCaptureChanged and so clears
    // pressed_.
    if (HitTest(at) == pressed_) post(pressed_);
    ReleaseCapture();
}

void TovanCompoundButton::OnCaptureChanged() {
    pressed_ = 0;
    InvalidateRect(hwnd());
}

// Keyboard

void TovanCompoundButton::OnSetFocus() {
    // Shift held is taken to mean that the focus came backwards by Shift+Tab, so the walk starts
    // at the last area.
    focusedArea_ = isKeyDown(VK_SHIFT) && !areas_.empty() ? areas_.size() - 1 : 0;
    InvalidateRect(hwnd());
}

void TovanCompoundButton::OnKillFocus() {
    InvalidateRect(hwnd());
}

Answer TovanCompoundButton::OnKeyDown(int key) {
    if ((key == VK_RETURN || key == VK_SPACE) && !areas_.empty()) {
        post(areas_[focusedArea_].command);
        return 0;
    }
    if (key != VK_TAB) return passOn();
    const bool backwards = isKeyDown(VK_SHIFT);
    // At either end the focus goes to a neighbouring control. Adding 1 on the left avoids size() -
    // 1, which would wrap around if there were no areas.
    if (backwards ? focusedArea_ == 0 : focusedArea_ + 1 >= areas_.size()) {
        passFocusOn(hwnd(), backwards);
    } else {
        focusedArea_ = backwards ? focusedArea_ - 1 : focusedArea_ + 1;
        InvalidateRect(hwnd());
    }
    return 0;
}

}  // namespace tovan::launcher
