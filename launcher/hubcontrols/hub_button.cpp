/*
 * Adds two things to the button it derives from: a look that the owner supplies and a picture laid
 * on top. addElement writes the attribute that later makes ReadAttributes take its short way.
 */
#include "launcher/hubcontrols/hub_button.h"

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr char16_t kTag[] = u"hubTovanButton";
constexpr char16_t kLookFromOwner[] = u"dontProcessButtonProperties";

XMLWindowFactoryImpl<HubTovanButton> hubTovanButtonFactory(kTag);

}  // namespace

void HubTovanButton::addElement(const XMLNode& window, const Attributes& attributes) {
    const XMLNode element = window.appendElement(kTag);
    element.setAttribute(kLookFromOwner, u"1");
    for (const auto& [name, value] : attributes) element.setAttribute(name, value);
}

void HubTovanButton::ReadAttributes(const XMLAttributeParser& attributes) {
    // The short way goes past TovanButton's reading, so the tab stop has to be read here.
    if (!attributes.GetBool(kLookFromOwner)) return TovanButton::ReadAttributes(attributes);
    attributes_.tabstop = attributes.GetBool(u"tabstop");
    XMLWindow::ReadAttributes(attributes);
}

void HubTovanButton::SetOverlayImage(ref_ptr<BitmapElement> image) {
    // The exchange stores the new image and yields the old one; the same image again costs no
    // repaint.
    if (std::exchange(overlay_, image) == image) return;
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
}

void HubTovanButton::PaintBuffered(DC& dc) {
    TovanButton::PaintBuffered(dc);
    if (overlay_ && IsWindowEnabled(hwnd())) overlay_->Draw(dc, overlay_->GetRect());
}

}  // namespace tovan::launcher
