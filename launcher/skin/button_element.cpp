/*
 * Resolves the names in a button's definition to the skin's pictures, colours and font. All of
 * that happens once, in the constructor, which goes through a table of states and their
 * attributes. Afterwards the states are only looked up, and a state without an entry yields null
 * or nothing.
 */
#include "launcher/skin/button_element.h"

#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {
namespace {

struct StateAttributes {
    ButtonState state;
    std::u16string_view image;
    std::u16string_view textColor;
};

// An empty name marks a look that the state can't have; no attribute bears it, so the lookup finds
// nothing.
constexpr StateAttributes kStates[] = {
    {ButtonState::up, u"up", u"upText"},
    {ButtonState::glow, u"glow", u"glowText"},
    {ButtonState::focus, u"focus", u"focusText"},
    {ButtonState::down, u"down", u"downText"},
    {ButtonState::disabled, u"disabled", u"disabledText"},
    {ButtonState::focusDown, u"focusDown", {}},
    {ButtonState::upCheck, u"upCheck", u"upCheckText"},
    {ButtonState::downCheck, u"downCheck", {}},
    {ButtonState::glowCheck, u"glowCheck", {}},
    {ButtonState::secondLayer, {}, u"secondlayerText"},
    {ButtonState::secondLayerDown, {}, u"seconddownlayerText"},
};

}  // namespace

ButtonElement::ButtonElement(const XMLNode& definition, XMLSkin& skin) : SkinElement(definition) {
    const XMLAttributeParser attributes(definition);
    for (const auto& [state, image, textColor] : kStates) {
        if (const auto name = attributes.GetValue(image)) {
            images_[state] = skin.requireBitmap(*name);
        }
        if (const auto name = attributes.GetValue(textColor)) {
            // A colour that the skin doesn't know is passed over and the state stays without one,
            // whereas an unknown picture ends the construction.
            if (const auto color = skin.findColor(*name)) textColors_[state] = *color;
        }
    }
    if (const auto name = attributes.GetValue(u"font")) font_ = skin.findFont(*name);
    hotspotOffset_ = attributes.getCoordinate(u"hotspotOffset");
    rect_ = RECT::at({attributes.getCoordinate(u"left"), attributes.getCoordinate(u"top")},
                     {attributes.getCoordinate(u"width"), attributes.getCoordinate(u"height")});
}

ref_ptr<SkinBitmap> ButtonElement::CreateStateBitmap(ButtonState state) const {
    // The first null is the window that the image doesn't have yet.
    return std::make_shared<SkinBitmap>(nullptr, stateImage(state));
}

ref_ptr<BitmapElement> ButtonElement::stateImage(ButtonState state) const {
    // Looked up without adding: an entry made here would let HasStateImage report a picture that
    // isn't there.
    const auto found = images_.find(state);
    return found == images_.end() ? nullptr : found->second;
}

std::optional<ARGB> ButtonElement::GetStateTextColor(ButtonState state) const {
    const auto found = textColors_.find(state);
    return found == textColors_.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace tovan::launcher
