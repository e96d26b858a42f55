#pragma once

#include <algorithm>

#include "platform/base/types.h"

namespace tovan {

struct POINT {
    LONG x = 0;
    LONG y = 0;

    friend constexpr POINT operator+(POINT a, POINT b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr POINT operator-(POINT a, POINT b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr bool operator==(POINT, POINT) = default;
};

struct SIZE {
    LONG cx = 0;
    LONG cy = 0;

    friend constexpr bool operator==(SIZE, SIZE) = default;
};

/// A rectangle; its right and bottom edges are the first ones outside.
struct RECT {
    LONG left = 0;
    LONG top = 0;
    LONG right = 0;
    LONG bottom = 0;

    static constexpr RECT at(POINT origin, SIZE size) {
        return {origin.x, origin.y, origin.x + size.cx, origin.y + size.cy};
    }

    constexpr LONG width() const { return right - left; }
    constexpr LONG height() const { return bottom - top; }
    constexpr SIZE size() const { return {width(), height()}; }
    constexpr POINT origin() const { return {left, top}; }
    constexpr bool empty() const { return right <= left || bottom <= top; }

    constexpr bool contains(POINT p) const {
        return p.x >= left && p.x < right && p.y >= top && p.y < bottom;
    }
    constexpr RECT movedBy(LONG dx, LONG dy) const {
        return {left + dx, top + dy, right + dx, bottom + dy};
    }
    constexpr RECT movedBy(POINT by) const { return movedBy(by.x, by.y); }
    /// Grown on every side; negative amounts shrink.
    constexpr RECT grownBy(LONG dx, LONG dy) const {
        return {left - dx, top - dy, right + dx, bottom + dy};
    }
    /// What both have in common; the empty rectangle when that is nothing.
    constexpr RECT intersected(const RECT& other) const {
        RECT common{std::max(left, other.left), std::max(top, other.top),
                    std::min(right, other.right), std::min(bottom, other.bottom)};
        return common.empty() ? RECT{} : common;
    }
    /// The smallest rectangle around both; an empty one counts for nothing.
    constexpr RECT united(const RECT& other) const {
        if (empty()) return other;
        if (other.empty()) return *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }

    friend constexpr bool operator==(const RECT&, const RECT&) = default;
};

/// What is left of `from` once `cut` is taken away, as long as that is a rectangle; else `from`.
constexpr RECT SubtractRect(const RECT& from, const RECT& cut) {
    const RECT common = from.intersected(cut);
    if (common.empty()) return from;
    if (common == from) return {};
    RECT rest = from;
    if (common.top == from.top && common.bottom == from.bottom) {
        if (common.left == from.left)
            rest.left = common.right;
        else if (common.right == from.right)
            rest.right = common.left;
    } else if (common.left == from.left && common.right == from.right) {
        if (common.top == from.top)
            rest.top = common.bottom;
        else if (common.bottom == from.bottom)
            rest.bottom = common.top;
    }
    return rest;
}

}  // namespace tovan
