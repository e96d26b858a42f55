#include "launcher/controls/customize_toolbar.h"

#include <gmock/gmock.h>

#include "launcher/testing/control_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/control_styles.h"

namespace tovan::launcher {
namespace {

TEST(CustomizeToolBar, AppliesAChoiceAtOnceAndForGood) {
    const SuiteTexts texts;
    ControlScene scene("<SimplePaneToolbar id='it' style='0x1000' width='100' height='30'/>");
    const Toolbar toolbar(scene.frame[u"it"]);
    scene.desktop.then([&] {
        const ComboBox choice(GetDlgItem(GetActiveWindow(), CustomizeToolBar::kChoice));
        EXPECT_EQ(choice.text(choice.selected()), u"Selective text on right");
        scene.desktop.tap(VK_DOWN);
        scene.desktop.tap(VK_ESCAPE);
    });
    EXPECT_EQ(SendMessage(toolbar, TB_CUSTOMIZE), 1);
    EXPECT_FALSE(GetWindowStyle(toolbar) & TBSTYLE_LIST);
    EXPECT_EQ(toolbar.textRows(), 0);
}

}  // namespace
}  // namespace tovan::launcher
