#pragma once

#include <algorithm>
#include <cmath>

#include "platform/drawing/color.h"

namespace tovan {

/// Another scheme of colours, for as long as a test needs it.
class SchemeInForce {
  public:
    explicit SchemeInForce(ColorScheme scheme) { setColorScheme(scheme); }
    SchemeInForce(const SchemeInForce&) = delete;
    SchemeInForce& operator=(const SchemeInForce&) = delete;
    ~SchemeInForce() { setColorScheme(ColorScheme::standard); }
};

/// How well a text can be read on a ground, from 1 to 21. Texts need 4.5, disabled ones 3.
inline double contrast(COLORREF text, COLORREF ground) {
    const auto light = [](COLORREF color) {
        const auto channel = [](BYTE value) {
            const double part = value / 255.0;
            return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
        };
        return 0.05 + 0.2126 * channel(GetRValue(color)) + 0.7152 * channel(GetGValue(color)) +
               0.0722 * channel(GetBValue(color));
    };
    const double ratio = light(text) / light(ground);
    return std::max(ratio, 1 / ratio);
}

}  // namespace tovan
