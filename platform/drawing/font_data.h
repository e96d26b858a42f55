#pragma once

#include "platform/drawing/font.h"

namespace tovan {

class FontData : public Numbered<FontData> {
  public:
    explicit FontData(const LOGFONT& wanted);

    const LOGFONT description;
    /// The same for all fonts with this description, and for no other ones.
    const int look;
};

}  // namespace tovan
