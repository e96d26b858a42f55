/*
 * Paints a table of system colour pairs, each as a sample text on its ground with the contrast
 * ratio at the right. The page has no controls, so everything happens in the paint handler, which
 * walks the table of pairs and works out each ratio from the brightness of both colours. Colours
 * are read anew at each painting, so a repaint after a colour change shows the new values and
 * ratios.
 */
#include <algorithm>
#include <cmath>

#include "platform/base/format.h"
#include "platform/window/paint.h"
#include "tools/gallery/page.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

/// A text, the ground that it stands on, and the number of its name.
struct Pair {
    int name;
    SysColor text;
    SysColor ground;
};

// The order here is the order of the rows, and each number must have a text in the gallery's
// texts.
constexpr Pair kPairs[] = {
    {1601, SysColor::windowText, SysColor::window},
    {1602, SysColor::grayText, SysColor::window},
    {1603, SysColor::hotLight, SysColor::window},
    {1604, SysColor::highlightText, SysColor::highlight},
    {1605, SysColor::buttonText, SysColor::buttonFace},
    {1606, SysColor::menuText, SysColor::menu},
    {1607, SysColor::infoText, SysColor::infoBackground},
    {1608, SysColor::captionText, SysColor::activeCaption},
    {1609, SysColor::inactiveCaptionText, SysColor::inactiveCaption},
};

// From 0 for black to 1 for white, as the three weights add up to 1.
double brightness(COLORREF color) {
    const auto linear = [](BYTE channel) {
        const double value = channel / 255.0;
        // Channels from 0 to 10 take the straight part, as 10 / 255 is 0.039; from 11 on the curve
        // applies.
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(GetRValue(color)) + 0.7152 * linear(GetGValue(color)) +
           0.0722 * linear(GetBValue(color));
}

/// From 1 for equal colours to 21 for black on white. Text needs 4.5, disabled text 3.
double contrast(COLORREF a, COLORREF b) {
    // The braces matter: minmax of a list returns values, while its form with two arguments would
    // return references to temporaries that are gone by the next line. Grey 119 on white has
    // brightnesses of about 0.1845 and 1, which gives 1.05 / 0.2345, or 4.48.
    const auto [darker, brighter] = std::minmax({brightness(a), brightness(b)});
    return (brighter + 0.05) / (darker + 0.05);
}

class ColorPage final : public Page {
  public:
    ColorPage() : Page(kColorPage) {}

  private:
    const MessageMap& messages() const override {
        static const MessageMap map({on<WM_PAINT>(&ColorPage::paint)}, Page::messages());
        return map;
    }
    void fill() override {}
    void paint();
};

void ColorPage::paint() {
    constexpr SIZE kRow{560, 40};
    PaintDC dc(hwnd());
    dc.SetBkTransparent(true);
    RECT row = RECT::at({kLeft, kTop}, kRow);
    for (const Pair& pair : kPairs) {
        const COLORREF text = GetSysColor(pair.text);
        const COLORREF ground = GetSysColor(pair.ground);
        dc.FillRect(row, ground);
        dc.FrameRect(row, GetSysColor(SysColor::light3d));
        dc.SetTextColor(text);
        // Name and ratio share this room, one from the left and one from the right, 16 in from the
        // edges.
        const RECT room = row.grownBy(-16, 0);
        dc.DrawText(galleryText(pair.name), room, DT_SINGLELINE | DT_VCENTER);
        dc.DrawText(format(u"%.1f : 1", contrast(text, ground)), room,
                    DT_SINGLELINE | DT_VCENTER | DT_RIGHT);
        // Rows start 44 apart, which leaves a gap of 4 between them.
        row = row.movedBy(0, kRow.cy + 4);
    }
}

}  // namespace

std::unique_ptr<Page> makeColorPage() {
    return std::make_unique<ColorPage>();
}

}  // namespace tovan::gallery
