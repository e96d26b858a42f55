#pragma once

#include <variant>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/drawing/color.h"

/// What DC::DrawString takes, besides the text: places between whole units, and colours that let
/// the ground shine through.
namespace tovan {

struct RectF {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
};

constexpr RectF toRectF(const RECT& rect) {
    return {static_cast<float>(rect.left), static_cast<float>(rect.top),
            static_cast<float>(rect.width()), static_cast<float>(rect.height())};
}

enum class StringAlignment { near, centre, far };

struct StringFormat {
    StringAlignment alignment = StringAlignment::near;
    /// Breaks lines that are too long.
    bool wrap = true;
    /// Ends with an ellipsis where there is no more room.
    bool trim = false;
};

/// Goes from one colour to the other, from the left of the layout rectangle to its right.
struct HorizontalGradient {
    struct Blend {
        /// From 0 to 1: where, and how much of the second colour.
        float position;
        float factor;
    };

    ARGB from = 0;
    ARGB to = 0;
    /// Evenly when there are none.
    std::vector<Blend> blend;
};

using TextBrush = std::variant<ARGB, HorizontalGradient>;

}  // namespace tovan
