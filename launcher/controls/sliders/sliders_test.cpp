/*
 * Drives sliders with a simulated mouse, keyboard and clock, and compares the messages that reach
 * the parent, and in places the pixels, with what is expected. sceneWith() builds the window and
 * its skin. parent.heard() hands over what has arrived since the last call, so a test may call it
 * just to discard that. Places turn into values along the well: with a range of 0 to 100, x = 25
 * means 20.
 */
#include <gmock/gmock.h>

#include "launcher/controls/sliders/playhead_slider.h"
#include "launcher/controls/sliders/slider.h"
#include "launcher/testing/control_scene.h"

namespace tovan::launcher {
namespace {

using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Key;
using testing::Pair;

/// The well is 100 units long and begins at 5.
ControlScene sceneWith(const std::string& slider) {
    // A red pixel shows the head at rest, as its focus picture and the well are both blue. The
    // button is there to receive the focus when Tab is pressed.
    return ControlScene(
        "<" + slider +
            " id='it' style='0x10000' well='well' width='110' height='105'/><pushButton id='next' "
            "tabstop='true'/>",
        "<buttons><head up='redSquare' focus='blueSquare' hotspotOffset='5'/><well "
        "up='blueSquare'/></buttons>");
}

TEST(Slider, JumpsToAClickAndFollowsADrag) {
    auto scene = sceneWith("TovanSlider slidehead='head'");
    EXPECT_EQ(scene.colorAt(scene.frame[u"it"], {5, 5}), kRed) << "without a range";
    scene.get<TovanSlider>().setRange(0, 200);
    // 55 is halfway along the well, so the value is 100 of 200. The second click, at 1, is before
    // the well: it is reported with 0 and moves nothing.
    scene.desktop.click({55, 50});
    scene.desktop.click({1, 50});
    EXPECT_THAT(scene.parent.heard(),
                ElementsAre(Pair(kSliderPressed, 1), Pair(kSliderMoved, 100), Key(kSliderReleased),
                            Pair(kSliderPressed, 0), Key(kSliderReleased)));
    // The head still stands at 55 from the click, so this grabs it and first reports the 100 it
    // has. 250 is far beyond the well's end at 105, and the value stops at 200.
    scene.drag({55, 5}, {250, 5});
    scene.desktop.release();
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Pair(kSliderPressed, 1), Pair(kSliderMoving, 100),
                                                  Pair(kSliderMoving, 200), Pair(kSliderMoved, 200),
                                                  Key(kSliderReleased)));
}

TEST(Slider, ShowsTheStateAndTheFocusRectangleOfItsHead) {
    auto scene = sceneWith("TovanSlider slidehead='head'");
    const auto colorAt = [&](POINT at) { return scene.colorAt(scene.frame[u"it"], at); };
    const auto showsRectangle = [&] {
        // The focus rectangle is dotted, so one of two neighbouring pixels may keep its colour.
        // Both are checked, on the row where the rectangle's upper edge runs.
        return colorAt({4, 2}) != kBlue || colorAt({5, 2}) != kBlue;
    };
    TovanSliderHandle& head = scene.get<TovanSlider>().head();
    EXPECT_EQ(colorAt({4, 2}), kRed);
    head.SetState(ButtonState::focus);
    // The state alone changes the picture; the rectangle appears once it has been given as well.
    EXPECT_FALSE(showsRectangle());
    head.SetFocusRect({2, 2, 8, 8});
    EXPECT_TRUE(showsRectangle());
}

TEST(Slider, HandsItsStateToTheObjectThatOwnsTheWindow) {
    auto scene = sceneWith("TovanSlider slidehead='head'");
    TovanSlider& owner = scene.get<TovanSlider>();
    TovanSlider guest;
    ASSERT_TRUE(guest.subclass(owner));
    guest.setRange(0, 50);
    guest.SetPosition(20);
    // Until this call the range and the position are known to the guest alone, though it shares
    // the owner's window.
    guest.TransferToWindowObject();
    EXPECT_EQ(owner.GetMax(), 50);
    EXPECT_EQ(owner.position(), 20);
}

TEST(Slider, EndsADragWhoseMouseIsTakenAway) {
    auto scene = sceneWith("TovanSlider slidehead='head'");
    scene.get<TovanSlider>().setRange(0, 100);
    scene.drag({5, 5}, {25, 5});
    scene.parent.heard();
    // Losing the capture ends the drag at the last value, 20. The mouse then moves on to 60, which
    // must not be heard of.
    ReleaseCapture();
    scene.desktop.moveMouse({60, 5});
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Pair(kSliderMoved, 20), Key(kSliderReleased)));
}

TEST(Slider, StepsByATenth) {
    constexpr struct {
        bool vertical;
        int key;
        double value;
    } kSteps[] = {{false, VK_LEFT, 85},
                  {false, VK_RIGHT, 100},
                  {false, VK_UP, 100},
                  {true, VK_LEFT, 100},
                  {true, VK_DOWN, 85}};
    for (const auto& [vertical, key, value] : kSteps) {
        auto scene =
            sceneWith("TovanSlider slidehead='head' vertical='" + std::to_string(vertical) + "'");
        auto& slider = scene.get<TovanSlider>();
        slider.setRange(0, 100);
        // From 95 a step of 10 down gives 85, while a step up would give 105 and is held at 100.
        // So one start shows both the step and the limit. The left key lowers the value of a level
        // slider but raises that of an upright one.
        slider.SetPosition(95);
        SetFocus(slider);
        scene.desktop.tap(key);
        EXPECT_THAT(scene.parent.heard(),
                    ElementsAre(Pair(kSliderMoving, value), Pair(kSliderMoved, value)));
    }
}

// The length of a frame in seconds, about 0.0334. The test below sets no frame rate and expects
// the playhead to count in these.
constexpr double kFrame = 1001.0 / 30000;

TEST(Playhead, GathersSpeedAndTellsWhereItRests) {
    auto scene = sceneWith("PlayheadSlider playhead='head'");
    auto& slider = scene.get<TovanPlayheadSlider>();
    slider.setRange(Seconds(0), Seconds(60));
    SetFocus(slider);
    scene.desktop.stopClock();
    for (int i = 0; i < 25; ++i) scene.desktop.pressKey(VK_RIGHT);
    scene.desktop.releaseKey(VK_RIGHT);
    // Letting go of the key is not yet rest: after 499 ms the parent has heard of the 25 steps and
    // nothing else. Together they cover 232 frames, so the steps grow while the key repeats.
    scene.desktop.passTime(499);
    EXPECT_THAT(scene.parent.heard(),
                testing::AllOf(testing::SizeIs(25), Each(Key(kSliderMoving))));
    scene.desktop.passTime(1000);
    EXPECT_THAT(scene.parent.heard(),
                ElementsAre(Pair(kSliderMoved, DoubleNear(232 * kFrame, 1e-9))));

    // With Ctrl the step is 30 frames, from 232 to 202. The next press comes after 400 ms, before
    // rest was reported, and that key stays down, so no kSliderMoved follows even after another
    // second.
    scene.desktop.tap(VK_LEFT, {VK_CONTROL});
    scene.desktop.passTime(400);
    scene.desktop.pressKey(VK_LEFT);
    scene.desktop.passTime(1000);
    EXPECT_THAT(
        scene.parent.heard(),
        ElementsAre(Pair(kSliderMoving, DoubleNear(202 * kFrame, 1e-9)), Key(kSliderMoving)));
}

TEST(Playhead, JumpsToAWholeFrame) {
    auto scene = sceneWith("PlayheadSlider playhead='head'");
    auto& slider = scene.get<TovanPlayheadSlider>();
    slider.setRange(Seconds(10), Seconds(20));
    slider.SetFrameRate(2);
    // 38 is 33 hundredths along the well, which is 13.3 seconds between 10 and 20. At two frames a
    // second places are half seconds apart, and the head goes to 13.5.
    scene.desktop.click({38, 50});
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Pair(kSliderPressed, 1),
                                                  Pair(kSliderMoving, 13.5), Key(kSliderReleased)));
}

TEST(Playhead, AsksForPlayAndPauseAndAlwaysLetsTheFocusGo) {
    using Playhead = TovanPlayheadSlider;
    auto scene = sceneWith("PlayheadSlider playhead='head'");
    auto& slider = scene.get<Playhead>();
    SetFocus(slider);
    for (const auto mode :
         {Playhead::Mode::silent, Playhead::Mode::playing, Playhead::Mode::paused}) {
        slider.setMode(mode);
        scene.desktop.tap(VK_SPACE);
    }
    // Without a range the arrow key sends nothing. The silent mode has added nothing either, so
    // two requests remain: pause while playing, play while paused.
    scene.desktop.tap(VK_RIGHT);
    EXPECT_THAT(scene.parent.heard(),
                ElementsAre(Key(Playhead::kPauseRequest), Key(Playhead::kPlayRequest)));
    scene.desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), scene.frame[u"next"]);
}

}  // namespace
}  // namespace tovan::launcher
