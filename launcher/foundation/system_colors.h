#pragma once

#include "platform/formats/xml_document.h"

namespace tovan::launcher {

void AddXMLAttribute(const XMLNode& element, std::u16string_view name, std::u16string_view value);

/// Gives a skin's "colors" the colours of the system, such as "windowtext.sysclr", for its
/// high-contrast variants. A skin without "colors" stays as it is.
void AddSystemColors(const XMLDocument& skin);

}  // namespace tovan::launcher
