#pragma once

#include "platform/base/types.h"

namespace tovan {

/// A colour as drawing calls take it: red in the low byte, then green, then blue.
using COLORREF = DWORD;

constexpr COLORREF RGB(BYTE red, BYTE green, BYTE blue) {
    return red | static_cast<DWORD>(green) << 8 | static_cast<DWORD>(blue) << 16;
}
constexpr BYTE GetRValue(COLORREF color) {
    return static_cast<BYTE>(color);
}
constexpr BYTE GetGValue(COLORREF color) {
    return static_cast<BYTE>(color >> 8);
}
constexpr BYTE GetBValue(COLORREF color) {
    return static_cast<BYTE>(color >> 16);
}

/// A colour with transparency: alpha in the high byte, then red, green and blue.
using ARGB = DWORD;

constexpr ARGB withAlpha(COLORREF color, BYTE alpha = 255) {
    return static_cast<DWORD>(alpha) << 24 | static_cast<DWORD>(GetRValue(color)) << 16 |
           static_cast<DWORD>(GetGValue(color)) << 8 | GetBValue(color);
}

constexpr COLORREF withoutAlpha(ARGB color) {
    return RGB(static_cast<BYTE>(color >> 16), static_cast<BYTE>(color >> 8),
               static_cast<BYTE>(color));
}

/// The colours of the system, by the numbers that skins and window classes use.
enum class SysColor : int {
    scrollBar = 0,
    background = 1,
    activeCaption = 2,
    inactiveCaption = 3,
    menu = 4,
    window = 5,
    windowFrame = 6,
    menuText = 7,
    windowText = 8,
    captionText = 9,
    activeBorder = 10,
    inactiveBorder = 11,
    appWorkspace = 12,
    highlight = 13,
    highlightText = 14,
    buttonFace = 15,
    buttonShadow = 16,
    grayText = 17,
    buttonText = 18,
    inactiveCaptionText = 19,
    buttonHighlight = 20,
    darkShadow3d = 21,
    light3d = 22,
    infoText = 23,
    infoBackground = 24,
    hotLight = 26,
    gradientActiveCaption = 27,
    gradientInactiveCaption = 28,
};

COLORREF GetSysColor(SysColor which);
/// Marks what the keyboard works on.
COLORREF focusColor();

/// Replaces a system colour for this process.
void setSysColor(SysColor which, COLORREF color);

enum class ColorScheme {
    standard,
    /// Black on white, and white on black, for those who need strong contrasts.
    highContrastLight,
    highContrastDark,
};

ColorScheme colorScheme();
/// Takes all system colours from the scheme.
void setColorScheme(ColorScheme scheme);

/// A colour on the way from one to another: 0 gives the first, 1 the second.
COLORREF mixed(COLORREF from, COLORREF to, double amount);

}  // namespace tovan
