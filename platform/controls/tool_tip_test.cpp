#include "platform/controls/tool_tip.h"

#include "platform/base/text.h"
#include "platform/controls/test_dialog.h"

namespace tovan {
namespace {

class ToolTips : public TestDialog {
  protected:
    bool isShown() { return IsWindowVisible(tip); }

    const HWND one = add(u"BUTTON", {10, 10, 60, 40});
    const HWND two = add(u"BUTTON", {70, 10, 120, 40}, 0, 2);
    const ToolTip tip = ToolTip::create(dialog);
};

TEST_F(ToolTips, AppearWhereTheMouseRests) {
    EXPECT_TRUE(tip.add({.window = one, .text = u"Records the disc"}));
    tip.add({.window = two, .text = u"Ejects it"});
    desktop.moveMouse(middleOf(one));
    desktop.passTime(400);
    EXPECT_FALSE(isShown());
    desktop.passTime(200);
    EXPECT_TRUE(isShown());
    EXPECT_FALSE(GetWindowRect(tip).contains(middleOf(one)));

    // The next one comes sooner.
    desktop.moveMouse(middleOf(two));
    EXPECT_FALSE(isShown());
    desktop.passTime(150);
    EXPECT_TRUE(isShown());
    desktop.press();
    EXPECT_FALSE(isShown());
    desktop.release();
    desktop.moveMouse({200, 200});
    desktop.passTime(1000);
    EXPECT_FALSE(isShown());
}

TEST_F(ToolTips, AskTheirOwnerForTexts) {
    std::u16string text = u"12 tracks";
    dialog.answer = [&](const MSG& m) -> Answer {
        const auto* header = reinterpret_cast<NMHDR*>(m.lparam);
        if (m.message != WM_NOTIFY || header->code != TTN_GETDISPINFO) return passOn();
        EXPECT_EQ(HWND::from(m.wparam), one);
        reinterpret_cast<NMTTDISPINFO*>(m.lparam)->text = text;
        // Whoever is asked may also take the tip away.
        if (text == u"gone") tip.remove(one);
        return 0;
    };
    tip.add({.window = one, .text = LPSTR_TEXTCALLBACK, .owner = dialog});
    for (const bool expected : {true, false, false}) {
        desktop.moveMouse(middleOf(one));
        desktop.passTime(600);
        EXPECT_EQ(isShown(), expected) << toUtf8(text);
        desktop.moveMouse({200, 200});
        text = expected ? u"" : u"gone";
    }
}

TEST_F(ToolTips, GoWithTheirWindows) {
    tip.add({.window = one, .text = u"Records the disc"});
    desktop.moveMouse(middleOf(one));
    DestroyWindow(one);
    desktop.passTime(600);
    EXPECT_FALSE(isShown());
    EXPECT_FALSE(tip.add({.window = one, .text = u"Records the disc"}));
}

}  // namespace
}  // namespace tovan
