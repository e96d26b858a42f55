#include "platform/controls/progress_bar.h"
#include "platform/controls/testing/test_dialog.h"
#include "platform/controls/track_bar.h"

namespace tovan {
namespace {

using testing::ElementsAre;

/// On white ground, which shows through.
class Bars : public TestDialog {
  protected:
    Bars() {
        dialog.answer = [](const MSG& m) {
            if (m.message != WM_ERASEBKGND) return passOn();
            DC::find(HDC::from(m.wparam))->FillRect({0, 0, 400, 300}, RGB(255, 255, 255));
            return Answer(true);
        };
    }
};

TEST_F(Bars, ShowHowFarAWorkerHasCome) {
    const ProgressBar bar(add(u"msctls_progress32", {10, 10, 110, 26}));
    bar.setRange(0, 50);
    std::thread worker([&] { bar.setPos(25); });
    MessageLoop::runUntil([&] { return bar.pos() == 25; });
    worker.join();
    const COLORREF track = colorAt(bar, {90, 8});
    EXPECT_NE(colorAt(bar, {40, 8}), track);
    EXPECT_EQ(colorAt(bar, {60, 8}), track);
    bar.setPos(-3);
    EXPECT_EQ(bar.pos(), 0);
    EXPECT_EQ(colorAt(bar, {40, 8}), track);
}

class TrackBars : public TestDialog {
  protected:
    TrackBars() {
        dialog.answer = [this](const MSG& m) {
            if (m.message == WM_HSCROLL) scrolls.emplace_back(LOWORD(m.wparam), HIWORD(m.wparam));
            return passOn();
        };
    }
    std::vector<std::pair<int, int>> scrolls;
    const TrackBar bar{add(u"msctls_trackbar32", {0, 0, 116, 30}, TBS_NOTICKS | WS_TABSTOP)};
};

TEST_F(TrackBars, FollowTheMouse) {
    desktop.moveMouse({58, 15});
    desktop.press();
    EXPECT_EQ(bar.pos(), 50);
    desktop.moveMouse({68, 200});
    desktop.release();
    EXPECT_EQ(bar.pos(), 60);
    EXPECT_THAT(scrolls, ElementsAre(std::pair(SB_THUMBTRACK, 50), std::pair(SB_THUMBTRACK, 60),
                                     std::pair(SB_THUMBPOSITION, 60), std::pair(SB_ENDSCROLL, 60)));
    // The thumb is held where it was taken.
    desktop.moveMouse({72, 15});
    desktop.press();
    desktop.moveMouse({73, 15});
    EXPECT_EQ(bar.pos(), 61);
    desktop.release();
}

TEST_F(TrackBars, FollowTheKeys) {
    bar.setRange(1, 100);
    bar.setPos(50);
    desktop.tap(VK_TAB);
    desktop.tap(VK_RIGHT);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(bar.pos(), 52);
    ModifyStyle(bar, 0, TBS_DOWNISLEFT);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(bar.pos(), 51);
    desktop.tap(VK_END);
    desktop.tap(VK_RIGHT);
    EXPECT_EQ(bar.pos(), 100);
    EXPECT_EQ(scrolls.front(), std::pair(static_cast<int>(SB_LINEDOWN), 51));
}

TEST_F(TrackBars, AreDrawnWithTheirOwnersHelp) {
    std::vector<WPARAM> parts;
    dialog.answer = [&](const MSG& m) -> Answer {
        if (m.message != WM_NOTIFY) return passOn();
        const auto& draw = *reinterpret_cast<NMCUSTOMDRAW*>(m.lparam);
        if (draw.drawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
        parts.push_back(draw.item);
        if (draw.item == TBCD_CHANNEL) draw.dc->FillRect({0, 0, 200, 50}, RGB(1, 2, 3));
        return CDRF_DODEFAULT;
    };
    ModifyStyle(bar, TBS_NOTICKS, 0);
    EXPECT_EQ(colorAt(bar, {100, 2}), RGB(1, 2, 3));
    EXPECT_THAT(parts, ElementsAre(TBCD_TICS, TBCD_CHANNEL, TBCD_THUMB));
}

}  // namespace
}  // namespace tovan
