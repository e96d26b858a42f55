#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/base/geometry.h"

/// Where the categories of the task list stand, and how they get there.
namespace tovan::launcher {

struct ListMargins {
    LONG top = 25;
    LONG bottom = 7;
    LONG side = 7;
    /// Between two categories.
    LONG gap = 5;
};

/// As many categories as fit between the two "more" tabs.
struct CategoryPage {
    std::size_t firstVisible = 0;
    std::size_t endVisible = 0;
    /// What the tabs open; nothing for a tab that is not shown.
    std::optional<std::size_t> upTarget;
    std::optional<std::size_t> downTarget;

    RECT upTab;
    RECT downTab;
    /// Of the visible categories.
    std::vector<RECT> places;
};

/// Cuts categories of these heights into pages, and lays out the one with `shown` on it.
CategoryPage layOutPage(std::span<const LONG> heights, std::size_t shown, SIZE client,
                        LONG tabHeight, const ListMargins& margins);

/// One category grows from its header while its tasks fade in, and pushes those below it down.
class CategorySlideAnimation {
  public:
    static constexpr DWORD kStepTime = 16;

    /// One that has ended.
    CategorySlideAnimation() = default;
    CategorySlideAnimation(std::size_t growing, LONG growth) : growing_(growing), growth_(growth) {}

    bool running() const { return grown_ < growth_; }
    void advance() { grown_ = std::min(grown_ + kStep, growth_); }
    /// Where the category with that index stands now, on its way to the target.
    RECT current(std::size_t index, RECT target) const;
    /// Of its tasks.
    BYTE alpha(std::size_t index) const;

  private:
    static constexpr LONG kStep = 10;

    std::size_t growing_ = 0;
    LONG growth_ = 0;
    LONG grown_ = 0;
};

}  // namespace tovan::launcher
