/*
 * Reads typed values from one element, with GetValue() as the common way in. Numbers and booleans
 * go through a VARIANT conversion that throws on failure, while styles are parsed leniently.
 */
#include "launcher/skin/xml_attribute_parser.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/com_error.h"
#include "platform/base/text.h"
#include "platform/com/variant.h"

namespace tovan::launcher {
namespace {

template <class Number>
Number converted(const std::optional<std::u16string>& value, Number fallback) {
    // The type of the fallback selects the target type. The conversion writes over it, so a
    // missing attribute leaves it as it was.
    if (value) CheckError(convert(VARIANT(*value), &fallback));
    return fallback;
}

}  // namespace

XMLAttributeParser::XMLAttributeParser(XMLNode element) : element_(std::move(element)) {
    if (!element_) throw _com_error(E_POINTER);
}

std::optional<std::u16string> XMLAttributeParser::GetValue(std::u16string_view name) const {
    return element_.attribute(name);
}

int XMLAttributeParser::GetInt(std::u16string_view name, int fallback) const {
    return converted(GetValue(name), LONG{fallback});
}

int XMLAttributeParser::getCoordinate(std::u16string_view name, int fallback) const {
    constexpr int kFarthest = 32767;
    // The fallback is clamped as well. A value of 40000 gives 32767.
    return std::clamp(GetInt(name, fallback), -kFarthest, kFarthest);
}

BYTE XMLAttributeParser::GetByte(std::u16string_view name, BYTE fallback) const {
    return converted(GetValue(name), fallback);
}

bool XMLAttributeParser::GetBool(std::u16string_view name, bool fallback) const {
    return converted(GetValue(name), VARIANT_BOOL(fallback));
}

std::u16string XMLAttributeParser::GetString(std::u16string_view name,
                                             std::u16string_view fallback) const {
    return GetValue(name).value_or(std::u16string(fallback));
}

DWORD XMLAttributeParser::getStyle(std::u16string_view name) const {
    // Parsed as unsigned, since a style such as 0x80000010 has its top bit set and exceeds a LONG.
    // Text without leading digits gives 0 instead of an exception.
    return static_cast<DWORD>(std::strtoul(toUtf8(GetString(name)).c_str(), nullptr, 0));
}

}  // namespace tovan::launcher
