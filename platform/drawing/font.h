#pragma once

#include <string>

#include "platform/base/handle.h"

namespace tovan {

/// What a font should look like.
struct LOGFONT {
    /// Negative: the height of the characters in pixels. Positive: the height of a line.
    LONG height = 0;
    /// 400 is regular, 700 bold; 0 leaves it to the font.
    LONG weight = 0;
    bool italic = false;
    bool underline = false;
    bool strikeOut = false;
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
};

}  // namespace tovan
