/*
 * Checks where the splitter puts its bar and panes at the start, after drags, resizes and double
 * clicks, and with panes given in several ways. Most tests share a scene 600 wide, where a pane
 * without limits keeps at least 4 and the bar can stand from 4 to 592. The place of the bar is
 * read from the panes' own windows, so each reading also checks that they leave exactly the bar's
 * width between them.
 */
#include "launcher/controls/splitter.h"

#include <gmock/gmock.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/testing/skin_scene.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

/// A splitter of 600 x 100 units with an upright bar of 4.
struct SplitterScene : SkinScene<UIControlsSkin> {
    explicit SplitterScene(const std::string& attributes, const std::string& tag = "vsplitter")
        : SkinScene("<window><" + tag + " id='it' boundToParentOnAllSides='true' " + attributes +
                        "><pane id='1'><staticText id='first'/></pane>"
                        "<pane id='2'><staticText id='second'/></pane></" +
                        tag + "></window>",
                    {600, 100}) {}

    /// Where the bar stands, if the panes fill what it leaves.
    LONG bar() const {
        const RECT first = GetPlace(frame[u"first"]);
        EXPECT_EQ(GetPlace(frame[u"second"]),
                  (RECT{first.right + 4, 0, GetClientRect(frame).right, 100}));
        return first.right;
    }
    // The bar is gripped 1 unit from its edge and the mouse goes to `to` + 1, so `to` is the place
    // asked for.
    void drag(LONG to) {
        const LONG from = bar() + 1;
        // Or it would pass for the second half of a double click on the scene before.
        desktop.passTime(GetDoubleClickTime() + 1);
        desktop.moveMouse({from, 50});
        desktop.press();
        desktop.moveMouse({to + 1, 50});
        EXPECT_EQ(bar(), from - 1) << "The panes wait for the end of it";
        desktop.release();
    }
};

TEST(Splitter, BeginsWhereTheSkinSays) {
    // -1 is the middle, (600 - 4) / 2 = 298, even against a limit of 200. Other negative numbers
    // count from the right: -150 gives 450, and the smallest int ends at 0 before the least pane
    // size makes it 4. 9000 is cut to 600 - 4 - 4 = 592.
    const std::pair<std::string, LONG> cases[] = {{"", 4},
                                                  {"dividerBarPos='-1'", 298},
                                                  {"dividerBarPos='-1' maxPane1Size='200'", 298},
                                                  {"dividerBarPos='-2147483648'", 4},
                                                  {"dividerBarPos='-150'", 450},
                                                  {"dividerBarPos='200'", 200},
                                                  {"dividerBarPos='9000'", 592}};
    for (const auto& [attributes, expected] : cases) {
        EXPECT_EQ(SplitterScene(attributes).bar(), expected) << attributes;
    }
}

TEST(Splitter, IsDraggedWithinItsLimits) {
    struct Case {
        std::string limits;
        LONG to;
        LONG reached;
    };
    // Asking for -1 by mouse must end at 4 and not in the middle. A least second pane of 100
    // leaves 596 - 100 = 496. The most of the first pane has the bar's width added, 200 + 4, and
    // that of the second is counted from the end, 600 - 100. The largest int acts like no limit.
    const Case cases[] = {{"", 300, 300},
                          {"", -50, 4},
                          {"", -1, 4},
                          {"minPane1Size='80'", 20, 80},
                          {"minPane2Size='100'", 590, 496},
                          {"maxPane1Size='200'", 300, 204},
                          {"maxPane1Size='2147483647'", 300, 300},
                          {"maxPane2Size='100'", 300, 500}};
    for (const auto& [limits, to, reached] : cases) {
        SplitterScene scene("dividerBarPos='150' " + limits);
        scene.drag(to);
        EXPECT_EQ(scene.bar(), reached) << limits;
    }
}

TEST(Splitter, ShowsWhereTheBarWouldGoAndLeavesNoTrace) {
    SplitterScene scene("dividerBarPos='150'");
    const auto colors = [&](LONG x) {
        return std::pair(scene.colorAt(scene.frame, {x, 50}), scene.colorAt(scene.frame, {x, 51}));
    };
    const auto plain = colors(301);
    scene.desktop.moveMouse({151, 50});
    scene.desktop.press();
    // The bar was gripped 1 unit in, so the mark covers 300 to 303 and x = 301 lies in it. At the
    // next move it must vanish from there completely.
    scene.desktop.moveMouse({301, 50});
    EXPECT_NE(colors(301).first, colors(301).second) << "Every second pixel is inverted";
    scene.desktop.moveMouse({401, 50});
    EXPECT_EQ(colors(301), plain);
}

TEST(Splitter, KeepsTheFirstPaneAsLongAsThereIsRoom) {
    SplitterScene scene("dividerBarPos='400' minPane2Size='100'");
    // At 300 the second pane's 100 leaves the first 296 - 100 = 196. Back at 600 it has 400 again,
    // because the squeeze did not replace the size it was given.
    for (const auto& [width, expected] : {std::pair{900, 400}, {300, 196}, {600, 400}}) {
        MoveWindow(scene.frame, {0, 0, width, 100});
        EXPECT_EQ(scene.bar(), expected);
    }
    scene.desktop.doubleClick({401, 50});
    EXPECT_EQ(scene.bar(), 298);
}

// Keeps the second pane and rounds positions down to whole hundreds, as 250 / 100 * 100 is 200 in
// integers.
struct Snapping : TovanSplitterT<true> {
    Snapping() { style_ = KeepSecondPane; }
    int AdjustBarPosition(int position, int) const override { return position / 100 * 100; }
    int GetDefaultBarPosition() const override { return 100; }
};

TEST(Splitter, LetsADerivedOneChooseThePlaces) {
    // Nothing refers to the factory again, but it must exist before the scene, which creates its
    // splitter from the tag "snapping".
    const XMLWindowFactoryImpl<Snapping> factory(u"snapping");
    SplitterScene scene("dividerBarPos='250'", "snapping");
    EXPECT_EQ(scene.bar(), 200);
    scene.drag(440);
    EXPECT_EQ(scene.bar(), 400);
    // The bar at 400 left the second pane 596 - 400 = 196. At a width of 500 that puts the bar at
    // 496 - 196 = 300, already a whole hundred.
    MoveWindow(scene.frame, {0, 0, 500, 100});
    EXPECT_EQ(scene.bar(), 300);
    scene.desktop.doubleClick({301, 50});
    EXPECT_EQ(scene.bar(), 100);
}

TEST(Splitter, HasPanesWithoutNames) {
    const SkinScene<UIControlsSkin> scene(
        "<window><vsplitter id='it' dividerBarPos='30' width='100' height='50'>"
        "<pane id='1'><!-- left --><staticText/></pane><pane id='2'><staticText/></pane>"
        "</vsplitter></window>");
    // The children have no ids, so they are reached by their order. The comment inside the first
    // pane must not be taken for its content.
    const auto& panes = scene.frame.FindChildWindow(u"it")->children();
    ASSERT_EQ(panes.size(), 2U);
    EXPECT_EQ(GetPlace(*panes[0]), (RECT{0, 0, 30, 50}));
    EXPECT_EQ(GetPlace(*panes[1]), (RECT{34, 0, 100, 50}));
}

TEST(Splitter, KeepsOnlyTheLastWindowOfAPane) {
    const SkinScene<UIControlsSkin> scene(
        "<window><vsplitter id='it' dividerBarPos='30' width='100' height='50'>"
        "<pane><staticText id='earlier'/></pane><pane><staticText id='later'/></pane>"
        "</vsplitter></window>");
    // Neither pane has an id, so both mean the first one. The later text replaces the earlier,
    // whose window must be gone and not just hidden behind it.
    EXPECT_EQ(GetFirstChild(scene.frame[u"it"]), scene.frame[u"later"]);
    EXPECT_FALSE(GetNextSibling(scene.frame[u"later"]));
}

TEST(Splitter, TakesChildrenThatItNames) {
    SkinScene<UIControlsSkin> scene(
        "<window><hsplitter dividerBarPos='30' pane1='b' pane2='a' width='50' height='100'>"
        "<staticText id='a'/><staticText id='b'/></hsplitter></window>");
    // The names decide which child is which pane, not the order in the skin: "b" comes second
    // there but lies above the bar.
    EXPECT_EQ(GetPlace(scene.frame[u"b"]), (RECT{0, 0, 50, 30}));
    EXPECT_EQ(GetPlace(scene.frame[u"a"]), (RECT{0, 34, 50, 100}));
}

}  // namespace
}  // namespace tovan::launcher
