/*
 * Works out how large toolbar buttons are and where they stand in one row, from the image size,
 * the texts and the limits that the owner has set. The setters store a value and ask for a redraw;
 * sizes and places are not kept but computed afresh at each call. The path runs from sizeOf for
 * one button through buttonSize for the common size to places. Hit testing, item rectangles and
 * painting all read places, so what is drawn and what is hit agree.
 */
#include <algorithm>

#include "platform/controls/internal/toolbar_control.h"

/// How large buttons are, and where they stand.
namespace tovan {

namespace {

constexpr SIZE kUsualSize{30, 30};
constexpr int kUsualGap = 8;
/// Around an image, on both sides together.
constexpr LONG kAirAroundImage = 14;
/// Beside a text that stands right of an image or alone, and of one below an image.
constexpr LONG kAirBesideText = 20;
constexpr LONG kAirBesideLowerText = 12;

}  // namespace

void ToolbarControl::setImageList(ToolImages which, const ImageList& images) {
    images_[static_cast<std::size_t>(which)] = images;
    redraw();
}

void ToolbarControl::setButtonSize(SIZE size) {
    buttonSize_ = size;
    redraw();
}

void ToolbarControl::setButtonWidth(int least, int most) {
    leastWidth_ = least;
    mostWidth_ = most;
    redraw();
}

void ToolbarControl::setBitmapSize(SIZE size) {
    bitmapSize_ = size;
    redraw();
}

void ToolbarControl::setMaxTextRows(int rows) {
    maxTextRows_ = rows;
    redraw();
}

void ToolbarControl::setExtendedStyle(DWORD style) {
    extra_ = style;
    redraw();
}

SIZE ToolbarControl::imageSize() const {
    // The first list decides the size for all three; the size set by the owner counts only while
    // that list is missing.
    const ImageList& images = images_.front();
    return images ? images.imageSize() : bitmapSize_;
}

bool ToolbarControl::showsText(const TBBUTTON& button) const {
    if (button.text.empty()) return false;
    // Here a button must ask for its text itself, and maxTextRows_ is not consulted.
    if (has(TBSTYLE_LIST) && extra_ & TBSTYLE_EX_MIXEDBUTTONS) return button.style & BTNS_SHOWTEXT;
    return maxTextRows_ > 0;
}

SIZE ToolbarControl::sizeOf(const TBBUTTON& button) const {
    const SIZE image = imageSize();
    // Without a set size, an image of 16 by 16 gives 30 by 30, and one of 24 by 24 gives 38 by 38.
    SIZE size = buttonSize_.cx > 0 ? buttonSize_
                                   : SIZE{std::max(kUsualSize.cx, image.cx + kAirAroundImage),
                                          std::max(kUsualSize.cy, image.cy + kAirAroundImage)};
    // A separator carries its width in the image field. It returns before the width limits below,
    // so they do not apply to it.
    if (button.style & TBSTYLE_SEP) return {button.image > 0 ? button.image : kUsualGap, size.cy};
    if (showsText(button)) {
        MemoryDC dc;
        dc.SelectFont(font());
        const SIZE text = dc.MeasureText(button.text, {}, DT_SINGLELINE).size();
        const LONG beside = button.image >= 0 ? image.cx + kTextGap : 0;
        const LONG width =
            text.cx + (has(TBSTYLE_LIST) ? beside + kAirBesideText : kAirBesideLowerText);
        // In a list style an image 16 wide and a text 40 wide make 16 + 6 + 40 + 20 = 82. An
        // autosized button may become narrower than the usual size, another one may not.
        size.cx = button.style & TBSTYLE_AUTOSIZE ? width : std::max(size.cx, width);
        if (!has(TBSTYLE_LIST)) size.cy += text.cy;
    }
    size.cx = std::max<LONG>(size.cx, leastWidth_);
    // The upper limit comes last, so it wins where the two contradict each other; 0 means that
    // there is none.
    if (mostWidth_ > 0) size.cx = std::min<LONG>(size.cx, mostWidth_);
    return size;
}

SIZE ToolbarControl::buttonSize() {
    // Starting from a default button gives a toolbar without buttons a height too.
    SIZE largest = sizeOf({});
    for (const TBBUTTON& button : buttons_) {
        const SIZE size = sizeOf(button);
        if (!(button.style & (TBSTYLE_SEP | TBSTYLE_AUTOSIZE)))
            largest.cx = std::max(largest.cx, size.cx);
        largest.cy = std::max(largest.cy, size.cy);
    }
    return largest;
}

std::vector<RECT> ToolbarControl::places() {
    const SIZE usual = buttonSize();
    std::vector<RECT> places;
    LONG left = 0;
    for (const TBBUTTON& button : buttons_) {
        const bool own = button.style & (TBSTYLE_SEP | TBSTYLE_AUTOSIZE);
        LONG width = own ? sizeOf(button).cx : usual.cx;
        if (opens(button)) width += kArrowWidth;
        // A hidden button keeps an empty entry, so that an index means the same here as in
        // buttons_. The arrow is added after the width limits and may exceed them.
        if (button.state & TBSTATE_HIDDEN) width = 0;
        places.push_back({left, 0, left + width, usual.cy});
        left += width;
    }
    return places;
}

RECT ToolbarControl::itemRect(int index) {
    return find(index) ? places()[static_cast<std::size_t>(index)] : RECT();
}

int ToolbarControl::hitTest(POINT point) {
    const std::vector<RECT> places = this->places();
    const auto hit =
        std::ranges::find_if(places, [point](const RECT& place) { return place.contains(point); });
    return hit == places.end() ? -1 : static_cast<int>(hit - places.begin());
}

void ToolbarControl::autoSize() {
    if (has(CCS_NORESIZE)) return;
    // The right edge of the last button is the whole width, even if that button is hidden, because
    // its empty place stands at the end of the row.
    const LONG width = buttons_.empty() ? 0 : itemRect(count() - 1).right;
    SetWindowPos(window(), {}, RECT::at({}, {width, buttonSize().cy}),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

}  // namespace tovan
