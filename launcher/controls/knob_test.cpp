#include "launcher/controls/knob.h"

#include <gmock/gmock.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/testing/skin_scene.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::Pair;

/// Stands in front of a knob's parent and notes what the knob tells it.
class KnobListener final : public WindowProcedure {
  public:
    explicit KnobListener(HWND parent) : parent_(parent), rest_(SetWindowProcedure(parent, this)) {}
    ~KnobListener() { SetWindowProcedure(parent_, rest_); }

    /// Codes and values since the last call.
    std::vector<std::pair<int, int>> told() { return std::exchange(told_, {}); }

  private:
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        if (message == WM_NOTIFY) {
            const auto& record = *reinterpret_cast<const NMKNOB*>(lparam);
            told_.emplace_back(record.code, record.value);
        }
        return rest_->handle(window, message, wparam, lparam);
    }

    HWND parent_;
    WNDPROC rest_;
    std::vector<std::pair<int, int>> told_;
};

/// Its face is a circle of 60 units that begins at 20.
struct KnobScene : SkinScene<UIControlsSkin> {
    explicit KnobScene(const std::string& attributes = "")
        : SkinScene(
              "<colors><face red='1' green='1' blue='1'/><mark red='9' green='9' blue='9'/>"
              "</colors><window><knob id='it' width='100' height='60' colorKnob='face'"
              " colorPosition='mark' " +
              attributes + "/></window>") {}
    KnobListener parent{frame};
};

constexpr POINT kMiddle{50, 30};

TEST(Knob, TurnsWithTheMouse) {
    KnobScene scene;
    const std::pair<POINT, int> places[] = {
        {{0, 20}, 0}, {{20, 0}, 89}, {{0, -20}, 179}, {{-20, 0}, 269}};
    for (const auto& [away, value] : places) {
        scene.desktop.click(kMiddle + away);
        EXPECT_THAT(scene.parent.told(),
                    ElementsAre(Pair(KN_TURNING, value), Pair(KN_TURNED, value)));
    }
}

TEST(Knob, StaysWhereItWasWhenTheMouseLetsGoBesideIt) {
    KnobScene scene;
    scene.desktop.click(kMiddle + POINT{20, 0});
    scene.parent.told();
    scene.desktop.moveMouse(kMiddle + POINT{0, -20});
    scene.desktop.press();
    scene.desktop.moveMouse({5, 5});
    scene.desktop.release();
    EXPECT_THAT(scene.parent.told(),
                ElementsAre(Pair(KN_TURNING, 179), Pair(KN_TURNING, 89), Pair(KN_TURNED, 89)));
    // A dialog that opens takes the mouse away.
    scene.desktop.moveMouse(kMiddle + POINT{0, -20});
    scene.desktop.press();
    ReleaseCapture();
    EXPECT_THAT(scene.parent.told(), ElementsAre(Pair(KN_TURNING, 179), Pair(KN_TURNED, 89)));
}

TEST(Knob, CountsWithTheArrowKeysWithinItsRange) {
    KnobScene scene("rangeMin='-1' rangeMax='2'");
    SetFocus(scene.frame[u"it"]);
    for (const int key : {VK_UP, VK_RIGHT, VK_UP, VK_DOWN}) scene.desktop.tap(key);
    EXPECT_THAT(scene.parent.told(),
                ElementsAre(Pair(KN_TURNED, 0), Pair(KN_TURNED, 1), Pair(KN_TURNED, 0)));
}

TEST(Knob, ShowsWhereItPoints) {
    KnobScene scene("rotation='90'");
    EXPECT_EQ(scene.colorAt(scene.frame[u"it"], kMiddle + POINT{15, 0}), RGB(9, 9, 9));
    EXPECT_EQ(scene.colorAt(scene.frame[u"it"], kMiddle + POINT{0, 15}), RGB(1, 1, 1));
}

}  // namespace
}  // namespace tovan::launcher
