#include "launcher/foundation/text_size.h"

#include <gmock/gmock.h>

#include "platform/drawing/font.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

class TextSize : public testing::Test {
  protected:
    TextSize() { SetWindowText(control_, u"Record"); }

    RECT fitted(const TextFit& fit, const RECT& place = kPlace) {
        MoveWindow(control_, place);
        SizeControlToText(control_, fit);
        return GetPlace(control_);
    }

    static constexpr RECT kPlace{100, 100, 120, 104};

    Font font_{LOGFONT{.height = -20}};
    TestWindow parent_{popup({0, 0, 400, 400})};
    TestWindow control_{child(parent_, kPlace), [this](const MSG& message) {
                            return message.message == WM_GETFONT ? Answer(font_.handle().lparam())
                                                                 : passOn();
                        }};
};

TEST_F(TextSize, FollowsTheFontOfTheWindow) {
    const int width = MeasureTextWidth(control_, u"Record");
    EXPECT_GT(width, 40);
    EXPECT_GT(MeasureTextWidth(control_, u"Record more"), width);
    font_ = Font(LOGFONT{.height = -40});
    EXPECT_GT(MeasureTextWidth(control_, u"Record"), width * 3 / 2);
    font_ = Font();
    EXPECT_GT(width, MeasureTextWidth(control_, u"Record"));
}

TEST_F(TextSize, MovesTheEdgesThatMayMove) {
    const int width = MeasureTextWidth(control_, u"Record");
    const RECT start = fitted({.padding = {5, 3}});
    EXPECT_EQ(start.origin(), kPlace.origin());
    EXPECT_EQ(start.width(), width + 10);
    EXPECT_GE(start.height(), 20 + 6);

    const RECT end =
        fitted({.horizontal = Anchor::end, .vertical = Anchor::end, .padding = {5, 3}});
    EXPECT_EQ(end, RECT::at({kPlace.right - start.width(), kPlace.bottom - start.height()},
                            start.size()));

    const RECT odd{100, 100, 100 + width - 5, 104};
    const RECT centered = fitted({.horizontal = Anchor::center}, odd);
    EXPECT_EQ(centered.left, odd.left - 2);
    EXPECT_EQ(centered.right, odd.right + 3);
}

TEST_F(TextSize, ShrinksOnlyWhereItMay) {
    const RECT large{0, 0, 390, 390};
    EXPECT_EQ(fitted({.mayBecomeNarrower = false, .mayBecomeLower = false}, large), large);
    const RECT smaller = fitted({}, large);
    EXPECT_LT(smaller.right, large.right);
    EXPECT_LT(smaller.bottom, large.bottom);

    SetWindowText(control_, u"Record the disc now");
    const RECT lines = fitted({.singleLine = false}, {0, 0, 90, 10});
    EXPECT_GT(lines.height(), 2 * 20);
}

}  // namespace
}  // namespace tovan::launcher
