/*
 * Reads a colour from the attributes of its definition while the element is constructed, so no
 * element exists without a complete value.
 */
#include "launcher/skin/color_element.h"

#include "launcher/foundation/errors.h"
#include "launcher/skin/skin_errors.h"
#include "launcher/skin/xml_attribute_parser.h"

namespace tovan::launcher {
namespace {

ARGB readColor(const XMLNode& definition) {
    const XMLAttributeParser attributes(definition);
    const auto part = [&](std::u16string_view name, int messageIfMissing) {
        if (!attributes.has(name)) throw TovanUIErr{messageIfMissing, definition.name()};
        return attributes.GetByte(name);
    };
    // Read in separate statements because the order of function arguments isn't fixed: with
    // several parts missing, the message is about red first.
    const BYTE red = part(u"red", skin_error::kNoRed);
    const BYTE green = part(u"green", skin_error::kNoGreen);
    const BYTE blue = part(u"blue", skin_error::kNoBlue);
    // Without an alpha the colour is opaque.
    return withAlpha(RGB(red, green, blue), attributes.GetByte(u"alpha", 255));
}

}  // namespace

ColorElement::ColorElement(const XMLNode& definition)
    : SkinElement(definition), value_(readColor(definition)) {}

}  // namespace tovan::launcher
