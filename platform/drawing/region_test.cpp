/*
 * Checks regions against a plain model, a bit for each pixel of a small square. Random rectangles
 * become regions, pixelsOf() turns the regions into bits, and an operation on two regions must
 * give the bits that the same operation on their bits gives. Ellipses, polygons and scaling are
 * checked at chosen points and bounds instead.
 */
#include "platform/drawing/region.h"

#include <gtest/gtest.h>

#include <bitset>
#include <random>

namespace tovan {
namespace {

constexpr LONG kSide = 24;
using Pixels = std::bitset<kSide * kSide>;

// Bits count row by row, so the pixel {3, 2} is bit 2 * 24 + 3 = 51. The region must lie within 0
// to 24 both ways.
Pixels pixelsOf(const Region& region) {
    Pixels pixels;
    for (const RECT& rect : region.rects()) {
        for (LONG y = rect.top; y < rect.bottom; ++y) {
            for (LONG x = rect.left; x < rect.right; ++x) {
                EXPECT_FALSE(pixels[y * kSide + x]) << "rectangles overlap";
                pixels.set(y * kSide + x);
            }
        }
    }
    return pixels;
}

class Shapes {
  public:
    RECT rect() {
        // Right and bottom may be 24, since they lie just outside the rectangle. Left and top stay
        // below 24 even after sorting, so the origin is a valid pixel. Equal sides give an empty
        // rectangle.
        const RECT rect{number(kSide), number(kSide), number(kSide + 1), number(kSide + 1)};
        return {std::min(rect.left, rect.right), std::min(rect.top, rect.bottom),
                std::max(rect.left, rect.right), std::max(rect.top, rect.bottom)};
    }
    std::vector<RECT> rects() {
        // From 0 to 6 rectangles, so empty regions take part too.
        std::vector<RECT> rects(number(7));
        for (RECT& each : rects) each = rect();
        return rects;
    }

  private:
    LONG number(LONG end) { return static_cast<LONG>(random_() % static_cast<unsigned>(end)); }
    std::mt19937 random_{7};
};

TEST(Region, CountsAsThePixelsDo) {
    Shapes shapes;
    for (int round = 0; round < 3000; ++round) {
        const auto rects = shapes.rects();
        Pixels expected;
        for (const RECT& rect : rects) expected |= pixelsOf(Region(rect));
        const Region a(rects);
        const Region b(shapes.rects());
        const Pixels inA = pixelsOf(a);
        const Pixels inB = pixelsOf(b);
        ASSERT_EQ(inA, expected);
        ASSERT_EQ(pixelsOf(a | b), inA | inB);
        ASSERT_EQ(pixelsOf(a & b), inA & inB);
        ASSERT_EQ(pixelsOf(a - b), inA & ~inB);
        ASSERT_EQ(pixelsOf(a ^ b), inA ^ inB);
        // However a shape came about, it is the same value.
        ASSERT_EQ((a - b) | (a & b), a);
        ASSERT_EQ((a ^ b) ^ b, a);

        const RECT window = shapes.rect();
        ASSERT_EQ(a.intersects(window), (inA & pixelsOf(Region(window))).any());
        const POINT point = window.origin();
        ASSERT_EQ(a.contains(point), inA[point.y * kSide + point.x]);
    }
}

TEST(Region, IsMadeOfShapes) {
    const Region circle = Region::ellipse({0, 0, 20, 20});
    EXPECT_EQ(circle.bounds(), (RECT{0, 0, 20, 20}));
    // The centre of this pixel is 7.5 * 1.41 = 10.6 from the circle's centre, beyond the radius of
    // 10; that of {3, 3} is 9.2 away.
    EXPECT_FALSE(circle.contains({2, 2}));
    EXPECT_TRUE(circle.contains({3, 3}));
    EXPECT_NEAR(static_cast<double>(pixelsOf(circle).count()), 314.0, 6.0);

    const POINT triangle[] = {{0, 0}, {10, 0}, {0, 10}};
    EXPECT_TRUE(Region::polygon(triangle).contains({4, 4}));
    // The long side runs where x + y = 10.
    EXPECT_FALSE(Region::polygon(triangle).contains({6, 6}));
    const POINT square[] = {{5, 5}, {5, 9}, {9, 9}, {9, 5}};
    EXPECT_EQ(Region::polygon(square), Region(RECT{5, 5, 9, 9}));

    const Region scaled = Region::ellipse({0, 0, 10, 10}).scaledBy(2, 1);
    EXPECT_EQ(scaled.bounds(), (RECT{0, 0, 20, 10}));
}

}  // namespace
}  // namespace tovan
