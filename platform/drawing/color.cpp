/*
 * Keeps the system colours in force for the whole process and answers questions about them. A
 * scheme picks one column of the table and copies it into an array of atomics, from which
 * GetSysColor reads without a lock. A colour set by setSysColor lasts until the next
 * setColorScheme, which overwrites it.
 */
#include "platform/drawing/color.h"

#include <array>
#include <atomic>
#include <cmath>

namespace tovan {
namespace {

// Turns the usual notation round, since a COLORREF has red in the low byte: 0xD3E4FF becomes
// 0xFFE4D3.
constexpr COLORREF hex(DWORD rrggbb) {
    return RGB(static_cast<BYTE>(rrggbb >> 16), static_cast<BYTE>(rrggbb >> 8),
               static_cast<BYTE>(rrggbb));
}

struct SystemColor {
    SysColor which;
    /// In the order of ColorScheme.
    std::array<COLORREF, 3> colors;
};

// Rows may stand in any order, because use() places them by their number. The columns may not: the
// value of the ColorScheme is the index into them.
constexpr SystemColor kSystemColors[] = {
    {SysColor::scrollBar, {hex(0xF3F5F8), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::background, {hex(0x22262F), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::activeCaption, {hex(0x22262F), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::inactiveCaption, {hex(0x2A2F3A), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::menu, {hex(0xFFFFFF), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::window, {hex(0xFAFBFC), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::windowFrame, {hex(0xC9CFDA), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::menuText, {hex(0x23262E), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::windowText, {hex(0x23262E), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::captionText, {hex(0xE9ECF2), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::activeBorder, {hex(0x363C49), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::inactiveBorder, {hex(0x363C49), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::appWorkspace, {hex(0xF3F5F8), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::highlight, {hex(0xD3E4FF), hex(0x0A3D91), hex(0x8AB8FF)}},
    {SysColor::highlightText, {hex(0x23262E), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::buttonFace, {hex(0xF3F5F8), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::buttonShadow, {hex(0xC9CFDA), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::grayText, {hex(0x858D9C), hex(0x595959), hex(0xB3B3B3)}},
    {SysColor::buttonText, {hex(0x23262E), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::inactiveCaptionText, {hex(0x9AA3B5), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::buttonHighlight, {hex(0xFFFFFF), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::darkShadow3d, {hex(0x9AA3B5), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::light3d, {hex(0xE4E7EC), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::infoText, {hex(0x23262E), hex(0x000000), hex(0xFFFFFF)}},
    {SysColor::infoBackground, {hex(0xFFFFFF), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::hotLight, {hex(0x1F6FE5), hex(0x0A3D91), hex(0x8AB8FF)}},
    {SysColor::gradientActiveCaption, {hex(0x2A2F3A), hex(0xFFFFFF), hex(0x000000)}},
    {SysColor::gradientInactiveCaption, {hex(0x2A2F3A), hex(0xFFFFFF), hex(0x000000)}},
};

/// What is in force; every thread may ask.
class CurrentColors {
  public:
    CurrentColors() { use(ColorScheme::standard); }

    void use(ColorScheme scheme) {
        scheme_ = scheme;
        for (const SystemColor& color : kSystemColors)
            colors_[static_cast<std::size_t>(color.which)] =
                color.colors[static_cast<std::size_t>(scheme)];
    }
    ColorScheme scheme() const { return scheme_; }
    /// Null for a number that names no colour.
    std::atomic<COLORREF>* find(SysColor which) {
        // A negative number turns into a huge index, so the one comparison refuses -1 as well as
        // 29. Number 25 has a place but no row in the table, and stays 0, which is black, until
        // setSysColor fills it.
        const auto index = static_cast<std::size_t>(which);
        return index < colors_.size() ? &colors_[index] : nullptr;
    }

  private:
    std::atomic<ColorScheme> scheme_;
    std::array<std::atomic<COLORREF>, 29> colors_{};
};

// Made on the first call, with the standard scheme; the language lets only one thread do that
// while others wait.
CurrentColors& current() {
    static CurrentColors colors;
    return colors;
}

}  // namespace

COLORREF GetSysColor(SysColor which) {
    const auto* color = current().find(which);
    return color ? color->load() : RGB(0, 0, 0);
}

COLORREF focusColor() {
    // With high contrast this follows hotLight, including a replacement by setSysColor; the
    // standard scheme has a fixed colour.
    return colorScheme() == ColorScheme::standard ? hex(0x3E8BFF) : GetSysColor(SysColor::hotLight);
}

void setSysColor(SysColor which, COLORREF color) {
    if (auto* place = current().find(which)) *place = color;
}

ColorScheme colorScheme() {
    return current().scheme();
}

void setColorScheme(ColorScheme scheme) {
    current().use(scheme);
}

COLORREF mixed(COLORREF from, COLORREF to, double amount) {
    // The difference is an int and may be negative: from 200 to 100, an amount of 0.25 gives 175.
    // Amounts from 0 to 1 keep the result within a byte.
    const auto channel = [amount](BYTE a, BYTE b) {
        return static_cast<BYTE>(std::lround(a + (b - a) * amount));
    };
    return RGB(channel(GetRValue(from), GetRValue(to)), channel(GetGValue(from), GetGValue(to)),
               channel(GetBValue(from), GetBValue(to)));
}

}  // namespace tovan
