#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/handle.h"

namespace tovan {

/// What a font should look like. A face that is not installed gives the system's own.
struct LOGFONT {
    /// Negative: the height of the characters in pixels. Positive: the height of a line.
    LONG height = 0;
    /// 400 is regular, 700 bold; 0 leaves it to the font.
    LONG weight = 0;
    bool italic = false;
    bool underline = false;
    bool strikeOut = false;
    /// All figures are equally wide, so that numbers below each other can be compared at a glance.
    bool evenFigures = false;
    BYTE charset = 1;
    BYTE quality = 0;
    std::u16string face;

    friend bool operator==(const LOGFONT&, const LOGFONT&) = default;
};

struct TEXTMETRIC {
    LONG height = 0;
    LONG ascent = 0;
    LONG descent = 0;
    LONG averageCharWidth = 0;
};

class FontData;
using HFONT = Handle<FontData>;
extern template class Counted<FontData>;

class Font : public Counted<FontData> {
  public:
    using Counted::Counted;
    explicit Font(const LOGFONT& description);
    /// The font of windows that were given none.
    static const Font& system();

    const LOGFONT& description() const;
    /// Whether the face itself has a glyph for each character, without help from other fonts.
    bool covers(std::u16string_view text) const;
};

inline constexpr unsigned RASTER_FONTTYPE = 1;
inline constexpr unsigned TRUETYPE_FONTTYPE = 4;

struct FontFamily {
    std::u16string face;
    /// The name of the script, and the character set that stands for it in a LOGFONT.
    std::u16string script;
    BYTE charset = 0;
    unsigned type = 0;
};

/// The installed families, each once for every script that it is made for.
std::vector<FontFamily> EnumFontFamilies();

}  // namespace tovan
