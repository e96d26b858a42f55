/*
 * Splits a column of categories into pages, computes the rectangles of one page with its tabs, and
 * adjusts such rectangles and the opacity while one category grows.
 */
#include "launcher/frames/task_list/category_layout.h"

#include <algorithm>

namespace tovan::launcher {
namespace {

/// The first category of each page.
std::vector<std::size_t> pageStarts(std::span<const LONG> heights, LONG available, LONG tabHeight,
                                    LONG gap) {
    const LONG forTab = tabHeight + 2 * gap;
    std::vector<std::size_t> starts{0};
    LONG used = 0;
    for (std::size_t i = 0; i < heights.size(); ++i) {
        const bool tabAbove = starts.size() > 1;
        const bool tabBelow = i + 1 < heights.size();
        used += heights[i] + gap;
        // A page's first category is accepted however tall it is, so no page is empty. With
        // heights 100, 100, 100, 250 available, tab 20 and gap 5, index 1 uses 210 of 250 - 30 =
        // 220 and fits; index 2 brings 315 and starts a new page.
        if (i == starts.back() || used <= available - (tabAbove + tabBelow) * forTab) continue;
        starts.push_back(i);
        used = heights[i] + gap;
    }
    return starts;
}

}  // namespace

CategoryPage layOutPage(std::span<const LONG> heights, std::size_t shown, SIZE client,
                        LONG tabHeight, const ListMargins& margins) {
    const auto starts = pageStarts(heights, client.cy - margins.top, tabHeight, margins.gap);
    // The first start beyond shown. As starts begins with 0, next[-1] exists even for an empty
    // list.
    const auto next = std::ranges::upper_bound(starts, shown);
    const auto row = [&](LONG top, LONG height) {
        return RECT{margins.side, top, client.cx - margins.side, top + height};
    };

    CategoryPage page{.firstVisible = next[-1], .endVisible = heights.size()};
    LONG top = margins.top;
    if (page.firstVisible > 0) {
        page.upTarget = next[-2];
        page.upTab = row(top, tabHeight);
        top += tabHeight + margins.gap;
    }
    if (next != starts.end()) {
        page.downTarget = page.endVisible = *next;
        page.downTab = row(client.cy - margins.bottom - tabHeight, tabHeight);
    }
    for (std::size_t i = page.firstVisible; i < page.endVisible; ++i) {
        page.places.push_back(row(top, heights[i]));
        top += heights[i] + margins.gap;
    }
    return page;
}

RECT CategorySlideAnimation::current(std::size_t index, RECT target) const {
    // The height still to come: the growing category lacks it at the bottom, and those below stand
    // that much higher.
    const LONG missing = growth_ - grown_;
    if (index == growing_) target.bottom -= missing;
    return index > growing_ ? target.movedBy(0, -missing) : target;
}

BYTE CategorySlideAnimation::alpha(std::size_t index) const {
    // Testing running() first also avoids dividing by a growth of zero. With 10 of 40 grown, alpha
    // is 63.
    return static_cast<BYTE>(running() && index == growing_ ? 255 * grown_ / growth_ : 255);
}

}  // namespace tovan::launcher
