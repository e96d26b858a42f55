#pragma once

#include "platform/formats/xml_document.h"

/// The XML of a skin is outside input.
namespace tovan::launcher {

/// Leaves out what lies too deep or is too much (skin_limits.h); false when there was any.
bool keepToLimits(const XMLDocument& document);

/// The first element that is reached by these tags, from child to child; none when there is none.
/// The tags are compared: in an XPath, a name out of a skin could ask for anything.
XMLNode findByTags(const XMLNode& from, std::span<const std::u16string_view> tags);

/// The child that a tab names as its page: "tag", "tag[2]" or "tag[@id='name']". None for any other
/// XPath, and for a child that is made with its parent: windows would multiply without end.
XMLNode findPage(const XMLNode& owner, std::u16string_view path);

}  // namespace tovan::launcher
