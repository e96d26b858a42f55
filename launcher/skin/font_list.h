#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/drawing/font.h"

namespace tovan::launcher {

/// The font families that the user can choose, sorted by the codes of their letters. They are
/// looked up once: fonts installed later show when the program starts again.
const std::vector<std::u16string>& GetFonts();

/// A family's name as a list shows it: in the family itself, or in the system's font when the
/// family has no glyphs for it.
struct FontSample {
    Font font;
    SIZE size;
};

/// Kept, since it takes milliseconds to look into a font.
const FontSample& GetFontSample(const std::u16string& face);

}  // namespace tovan::launcher
