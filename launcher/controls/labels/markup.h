#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/geometry.h"

namespace tovan::launcher {

// Text with tags: <b>, <i>, <u>, <strike>, <a href=...> and <br>, all in lower or all in
// upper case. Whatever else begins with "<" is text.

struct MarkupStyle {
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike = false;
    bool link = false;
    friend bool operator==(const MarkupStyle&, const MarkupStyle&) = default;
};

/// Text of one style. A "\n" in it ends the line.
struct MarkupRun {
    std::u16string text;
    MarkupStyle style;
    friend bool operator==(const MarkupRun&, const MarkupRun&) = default;
};

std::vector<MarkupRun> parseMarkup(std::u16string_view text);

/// What of a run stands on one line.
struct PlacedRun : MarkupRun {
    RECT place;
};

using MeasureRun = std::function<LONG(std::u16string_view text, const MarkupStyle& style)>;

/// Breaks lines between words. A word that is wider than a line gets one for itself.
std::vector<PlacedRun> WrapText(const std::vector<MarkupRun>& runs, SIZE line,
                                const MeasureRun& widthOf);

}  // namespace tovan::launcher
