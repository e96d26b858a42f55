/*
 * Paints a gauge in layers: a base picture, a second picture clipped to part of a ring, and the
 * percentage as text. ReadAttributes() fetches pictures, font and colours from the skin. A new
 * percentage comes in through SetPercent() or showNeed(), and only a changed one leads to
 * redraw(), which paints at once. PaintBackground() then calls Draw() for the pictures and puts
 * the text on top.
 */
#include "launcher/hubcontrols/bit_budget.h"

#include <cmath>
#include <numbers>

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/base/format.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<BitBudget> bitBudgetFactory(u"bitBudget");

constexpr unsigned kFull = 100;
constexpr unsigned kMostShown = 999;
constexpr int kFullTurn = 360;

/// A piece of pie that reaches far beyond the area, so that whole points give its exact angle.
std::vector<POINT> sector(const RECT& area, int degrees, bool clockwise) {
    const POINT middle{area.width() / 2, area.height() / 2};
    // Corners are at most 90 degrees apart, so an edge between two of them comes no nearer to the
    // middle than reach * cos 45, about 2.8 times the longer side. The area's own corners are at
    // most about 0.7 times that side away, so no edge cuts into it.
    const double reach = 4.0 * std::max(area.width(), area.height());
    const auto rim = [&](int angle) {
        // Clockwise, angle 0 points to twelve and 90 to three; otherwise 0 points to three and 90
        // to twelve. The sine is negated below because y grows downwards in a window.
        const double radians = (clockwise ? 90 - angle : angle) * std::numbers::pi / 180;
        return middle + POINT{static_cast<LONG>(std::lround(reach * std::cos(radians))),
                              static_cast<LONG>(-std::lround(reach * std::sin(radians)))};
    };
    std::vector<POINT> corners{middle};
    // For 200 degrees this gives 0, 90 and 180, and the line after it adds 200. For 180 it stops
    // at 90, so the last corner is not doubled.
    for (int angle = 0; angle < degrees; angle += 90) corners.push_back(rim(angle));
    corners.push_back(rim(degrees));
    return corners;
}

}  // namespace

WNDCLASSEX& BitBudget::windowClass() const {
    // The ring depends on the whole client area, so the two redraw styles repaint all of it when
    // the size changes.
    static WNDCLASSEX kind{.className = u"TovanBitBudget",
                           .style = CS_HREDRAW | CS_VREDRAW,
                           .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& BitBudget::messages() const {
    static const MessageMap map({onMessage(kSetPercent, &BitBudget::OnSetPercent)},
                                XMLWindowImpl::messages());
    return map;
}

void BitBudget::ReadAttributes(const XMLAttributeParser& attributes) {
    SkinUIObject::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    innerRadius_ = attributes.getCoordinate(u"innerRadius");
    textTop_ = attributes.getCoordinate(u"textTop");
    clockwise_ = attributes.GetBool(u"clockwise");
    if (const auto name = attributes.GetValue(u"image")) image_ = skin.findBitmap(*name);
    if (const auto name = attributes.GetValue(u"imageFill")) imageFill_ = skin.findBitmap(*name);
    if (const auto name = attributes.GetValue(u"imageOver")) imageOver_ = skin.findBitmap(*name);
    // With no font, or one the skin does not know, font_ stays as it was, and an empty one means
    // that no number is drawn.
    if (const auto name = attributes.GetValue(u"font")) {
        if (const auto element = skin.findFont(*name)) font_ = element->GetHFont();
    }
    textColor_ =
        skin.readColor(attributes, u"textColor").value_or(GetSysColor(SysColor::windowText));
}

void BitBudget::SetPercent(unsigned percent) {
    // A larger value is dropped, not cut to 100: the gauge keeps what it showed.
    if (percent <= kFull) showNeed(percent);
}

void BitBudget::showNeed(unsigned percent) {
    if (std::exchange(percent_, percent) != percent) redraw();
}

void BitBudget::setNumberShown(bool shown) {
    if (std::exchange(showsNumber_, shown) != shown) redraw();
}

void BitBudget::redraw() {
    InvalidateBackground();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
}

void BitBudget::PaintBackground(DC& dc) {
    XMLWindowImpl::PaintBackground(dc);
    Draw(dc);
    // At zero there is neither a number nor, in Draw(), any filling.
    if (!font_ || !showsNumber_ || percent_ == 0) return;
    const auto saved = dc.save();
    dc.SelectFont(font_);
    dc.SetTextColor(textColor_);
    dc.SetBkTransparent(true);
    RECT room = clientArea();
    room.top = textTop_;
    const std::u16string share =
        percent_ > kMostShown ? format(u"> %u %%", kMostShown) : format(u"%u %%", percent_);
    dc.DrawText(share, room, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

void BitBudget::Draw(DC& dc) {
    const RECT client = clientArea();
    if (image_) image_->Draw(dc, client);
    // The fill picture is needed even above 100 percent: without it "imageOver" is not drawn
    // either.
    if (!imageFill_ || percent_ == 0) return;

    // An empty rectangle in the middle, grown by the radius on each side. The exclusive or below
    // cuts it out of the disc as long as it lies within; a radius of 0 leaves a full disc.
    const RECT hole =
        RECT::at({client.width() / 2, client.height() / 2}, {}).grownBy(innerRadius_, innerRadius_);
    // A pixel larger, to leave the picture its own smooth edge.
    Region filled = Region::ellipse(client.grownBy(1, 1)) ^ Region::ellipse(hole);
    if (percent_ < kFull) {
        // Rounded up, so that the smallest share is visible: 1 percent is 3.6 degrees and becomes
        // 4, while 99 percent becomes 357 and still leaves a gap. From 100 on the ring is whole
        // and needs no sector.
        const auto degrees = static_cast<int>((percent_ * kFullTurn + kFull - 1) / kFull);
        filled &= Region::polygon(sector(client, degrees, clockwise_));
    }
    const auto saved = dc.save();
    dc.IntersectClipRegion(filled);
    (percent_ > kFull && imageOver_ ? imageOver_ : imageFill_)->Draw(dc, client);
}

}  // namespace tovan::launcher
