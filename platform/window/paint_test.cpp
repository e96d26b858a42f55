/*
 * Lets windows fill themselves with plain colours and then reads single pixels of a desktop in
 * memory to see who painted where. Painting happens either when the loop is pumped or within a
 * call such as UpdateWindow(), and the tests distinguish the two. They cover clipping, the merging
 * and calling off of requests, printing, layered popups and scroll bars.
 */
#include "platform/window/paint.h"

#include <gmock/gmock.h>

#include "platform/window/memory_desktop.h"
#include "platform/window/scroll_bar.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

// Each colour uses another channel, so one pixel tells which window painted it.
constexpr COLORREF kRed = RGB(200, 0, 0);
constexpr COLORREF kGreen = RGB(0, 200, 0);
constexpr COLORREF kBlue = RGB(0, 0, 200);

/// Fills all of the window with one colour.
std::function<Answer(const MSG&)> fill(COLORREF color) {
    return [color](const MSG& m) {
        if (m.message != WM_PAINT) return passOn();
        const auto paint = [&](DC& dc) { dc.FillRect(GetClientRect(m.window), color); };
        // A print request names its DC in wparam, and the paint must go there. Otherwise a PaintDC
        // is needed, which also settles the window's request.
        if (DC* given = DC::find(HDC::from(m.wparam))) {
            paint(*given);
        } else {
            PaintDC dc(m.window);
            paint(dc);
        }
        return Answer(0);
    };
}

// The desktop is declared before the frame, so it exists first and goes last. The frame lies at
// (0, 0), so its client coordinates are also those of the screen.
class Painting : public testing::Test {
  protected:
    COLORREF at(POINT screen) const { return MemoryDC(desktop.picture()).GetPixel(screen); }

    MemoryDesktop desktop{{200, 200}};
    TestWindow frame{popup({0, 0, 100, 100}), fill(kRed)};
};

TEST_F(Painting, StaysInsideOfTheParentAndBelowSiblings) {
    // The window made first lies above: both children cover (35, 35), and green is expected there.
    // The second reaches to x = 150, but the frame ends at 100, so (105, 45) shows the desktop.
    TestWindow top(child(frame, {10, 10, 40, 40}), fill(kGreen));
    TestWindow low(child(frame, {30, 30, 150, 60}), fill(kBlue));
    MessageLoop::pump(0);
    const COLORREF ground = GetSysColor(SysColor::background);
    EXPECT_EQ(at({5, 5}), kRed);
    EXPECT_EQ(at({35, 35}), kGreen);
    EXPECT_EQ(at({45, 45}), kBlue);
    EXPECT_EQ(at({105, 45}), ground);

    // What a window gives free is painted by those below it.
    SetWindowPos(top, HWND_BOTTOM, {}, SWP_NOMOVE | SWP_NOSIZE);
    MessageLoop::pump(0);
    EXPECT_EQ(at({35, 35}), kBlue);
    ShowWindow(low, Show::hide);
    MoveWindow(top, {0, 0, 30, 30});
    MessageLoop::pump(0);
    EXPECT_EQ(at({35, 35}), kRed);
    EXPECT_EQ(at({5, 5}), kGreen);
    // Only the left 10 of 30 columns remain, so the frame has to fill (15, 5) again.
    SetWindowRgn(top, Region(RECT{0, 0, 10, 30}), true);
    MessageLoop::pump(0);
    EXPECT_EQ(at({5, 5}), kGreen);
    EXPECT_EQ(at({15, 5}), kRed);
}

// The list does not clip its children and paints over the zone. The zone does clip, so its own
// painting leaves the hint out, and the hint has to be painted again as well.
TEST_F(Painting, OverChildrenIsFollowedByAllInsideOfThem) {
    TestWindow list(child(frame, {0, 0, 100, 100}), fill(kRed));
    CREATESTRUCT clipping = child(list, {0, 0, 80, 80});
    clipping.style |= WS_CLIPCHILDREN;
    TestWindow zone(clipping, fill(kGreen));
    TestWindow hint(child(zone, {0, 0, 40, 40}), fill(kBlue));
    MessageLoop::pump(0);
    InvalidateRect(list);
    UpdateWindow(list);
    EXPECT_EQ(at({60, 60}), kGreen);
    EXPECT_EQ(at({20, 20}), kBlue);
}

TEST_F(Painting, IsCalledOffAlsoWhereTheWindowHasShrunkSince) {
    TestWindow inner(child(frame, {0, 0, 80, 80}), fill(kGreen));
    MessageLoop::pump(0);
    InvalidateRect(inner);
    // The request was made for 80 by 80, but the client area is now 40 by 40. Validating that
    // alone would leave the strip outside pending, and the update below would still send messages.
    MoveWindow(inner, {0, 0, 40, 40});
    RedrawWindow(inner, nullptr, RDW_VALIDATE);
    inner.messages.clear();
    UpdateWindow(inner);
    EXPECT_TRUE(inner.messages.empty());
}

TEST_F(Painting, IsAskedForOnceAndOnlyWhereItIsNeeded) {
    // Gets the first painting of the new window out of the way, so that only requested areas are
    // recorded.
    MessageLoop::pump(0);
    std::vector<RECT> painted;
    frame.answer = [&](const MSG& m) {
        if (m.message != WM_PAINT) return passOn();
        PaintDC dc(m.window);
        painted.push_back(dc.updateRect());
        dc.FillRect({0, 0, 100, 100}, kGreen);
        return Answer(0);
    };
    const RECT first{10, 10, 20, 20};
    const RECT second{10, 20, 20, 30};
    InvalidateRect(frame, &first);
    InvalidateRect(frame, &second);
    MessageLoop::pump(0);
    // The two areas touch at y = 20 and come as one rectangle in a single WM_PAINT.
    EXPECT_THAT(painted, ElementsAre(RECT{10, 10, 20, 30}));
    EXPECT_EQ(at({15, 15}), kGreen);
    // The handler fills 100 by 100, but the DC is clipped to the requested area, so this pixel
    // keeps its old colour.
    EXPECT_EQ(at({25, 15}), kRed);

    // Paint and erase before the call returns; without an area there is still a message.
    frame.messages.clear();
    RedrawWindow(frame, &first, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
    // The erasing comes second because the PaintDC in the handler of WM_PAINT sends it.
    EXPECT_THAT(frame.taken({WM_PAINT, WM_ERASEBKGND}), ElementsAre(WM_PAINT, WM_ERASEBKGND));
    RedrawWindow(frame, nullptr, RDW_INTERNALPAINT);
    MessageLoop::pump(0);
    // A paint that was asked for without an area has an empty update rectangle.
    EXPECT_EQ(painted.back(), RECT());
}

TEST_F(Painting, OverChildrenBringsBackTheirChildrenToo) {
    TestWindow outer(child(frame, {0, 0, 60, 60}), fill(kRed));
    CREATESTRUCT clipping = child(outer, {10, 10, 50, 50});
    clipping.style |= WS_CLIPCHILDREN;
    TestWindow middle(clipping, fill(kGreen));
    // Nested positions add up: 10 + 10 puts this window at {20, 20, 40, 40} on the screen, so (15,
    // 15) shows the middle one and (25, 25) this one.
    TestWindow inner(child(middle, {10, 10, 30, 30}), fill(kBlue));
    MessageLoop::pump(0);
    InvalidateRect(outer);
    MessageLoop::pump(0);
    EXPECT_EQ(at({15, 15}), kGreen);
    EXPECT_EQ(at({25, 25}), kBlue);
}

TEST_F(Painting, WaitsWhileAWindowIsHiddenOrNotToBeRedrawn) {
    TestWindow window(child(frame, {0, 0, 50, 50}), fill(kGreen));
    MessageLoop::pump(0);
    SendMessage(window, WM_SETREDRAW, false);
    // The new colour would give away a repaint that comes too early, even though RDW_UPDATENOW
    // asks for one.
    window.answer = fill(kBlue);
    RedrawWindow(window, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    EXPECT_EQ(at({5, 5}), kGreen);
    SendMessage(window, WM_SETREDRAW, true);
    // No new request is made; the one from before has been kept.
    MessageLoop::pump(0);
    EXPECT_EQ(at({5, 5}), kBlue);
}

TEST_F(Painting, OfAHiddenWindowCanBePrintedWithAllThatIsInIt) {
    TestWindow inside(child(frame, {10, 10, 20, 20}), fill(kGreen));
    TestWindow hidden(child(frame, {30, 30, 40, 40}), fill(kBlue));
    ShowWindow(hidden, Show::hide);
    ShowWindow(frame, Show::hide);
    MemoryDC dc(SIZE{100, 100});
    // PRF_CHECKVISIBLE is left out, so the hidden frame prints all the same. A child that is
    // itself hidden stays out, and (35, 35) shows the frame's red.
    SendMessage(frame, WM_PRINT, dc.handle().wparam(),
                PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND | PRF_OWNED);
    EXPECT_EQ(dc.GetPixel({5, 5}), kRed);
    EXPECT_EQ(dc.GetPixel({15, 15}), kGreen);
    EXPECT_EQ(dc.GetPixel({35, 35}), kRed);
}

TEST_F(Painting, OutsideOfWmPaintIsShownToo) {
    MessageLoop::pump(0);
    // The DC is a temporary that ends with this statement, and its destructor reports the change
    // that the next pump shows.
    ClientDC(frame).FillRect({0, 0, 10, 10}, kBlue);
    MessageLoop::pump(0);
    EXPECT_EQ(at({5, 5}), kBlue);
    // To measure a text takes no window.
    EXPECT_GT(ClientDC({}).GetTextExtent(u"Width").cx, 0);
}

TEST_F(Painting, OfPopupsIsLaidOverTheFrameWithTheirTransparencyAndOutline) {
    CREATESTRUCT description = popup({20, 20, 60, 60});
    description.parent = frame;
    description.exStyle = WS_EX_LAYERED;
    TestWindow tip(description, fill(RGB(0, 0, 0)));
    SetLayeredWindowAlpha(tip, 128);
    SetWindowRgn(tip, Region(RECT{0, 0, 20, 40}), true);
    MessageLoop::pump(0);
    // Black at an opacity of 128 leaves 127/255 of the frame's red: 200 * 127 / 255 is about 99.6.
    EXPECT_NEAR(GetRValue(at({25, 25})), 100, 2);
    // Inside the popup's rectangle, but beyond the 20 columns of its outline, which end at x = 40.
    EXPECT_EQ(at({45, 25}), kRed);
}

TEST_F(Painting, OfScrollBarsShowsWhichPartIsSeen) {
    CREATESTRUCT list = child(frame, {0, 0, 100, 100});
    list.style |= WS_VSCROLL;
    TestWindow window(list);
    SetScrollInfo(window, {.min = 0, .max = 99, .page = 50, .pos = 0});
    MessageLoop::pump(0);
    // The bar takes the last 12 columns, so x = 94 is within it. A page of 50 out of 100 makes the
    // thumb cover about the upper half at position 0, and the lower half at 50.
    EXPECT_NE(at({94, 25}), at({94, 75}));
    const COLORREF thumb = at({94, 25});
    SetScrollPos(window, 50);
    MessageLoop::pump(0);
    EXPECT_EQ(at({94, 75}), thumb);
}

}  // namespace
}  // namespace tovan
