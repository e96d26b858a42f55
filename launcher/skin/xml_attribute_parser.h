#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/types.h"
#include "platform/formats/xml_document.h"

namespace tovan::launcher {

/// Reads the attributes of a skin element. A missing attribute gives the fallback; one that is
/// there but reads as something else throws a _com_error.
class XMLAttributeParser {
  public:
    explicit XMLAttributeParser(XMLNode element);

    std::optional<std::u16string> GetValue(std::u16string_view name) const;
    bool has(std::u16string_view name) const { return GetValue(name).has_value(); }

    int GetInt(std::u16string_view name, int fallback = 0) const;
    /// An offset or a size, cut to what a window can have, so that sums of them don't overflow.
    int getCoordinate(std::u16string_view name, int fallback = 0) const;
    BYTE GetByte(std::u16string_view name, BYTE fallback = 0) const;
    /// "true" and "false" in any case, or a number.
    bool GetBool(std::u16string_view name, bool fallback = false) const;
    std::u16string GetString(std::u16string_view name, std::u16string_view fallback = {}) const;
    /// A style as skins write it: decimal, "0x" hexadecimal or with a leading 0 octal; 0 for
    /// anything else.
    DWORD getStyle(std::u16string_view name) const;

  private:
    XMLNode element_;
};

}  // namespace tovan::launcher
