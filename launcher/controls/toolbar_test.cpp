/*
 * Tests of toolbars whose buttons come from skin XML. The first reads the buttons back through the
 * platform's Toolbar, the second loads a definition by hand to see it fail, and the third clicks a
 * child and pumps messages to see which windows get WM_COMMAND. Each test builds its own scene, so
 * none depends on another.
 */
#include "launcher/controls/toolbar.h"

#include <gmock/gmock.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/testing/skin_scene.h"
#include "platform/base/com_error.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::Pair;

// At a button width of 16 the 48 pixels make three pictures, one for each button of the definition
// that is not a separator.
const std::string kStrip =
    "<svg xmlns='http://www.w3.org/2000/svg' width='48' height='16'>"
    "<rect width='48' height='16' fill='#000001'/></svg>";

TEST(SkinnedToolbar, HasTheButtonsOfItsDefinition) {
    const SkinScene<UIControlsSkin> scene(
        "<bitmaps><strip file='strip.svg'/></bitmaps><Toolbars><Toolbar id='main' width='16'"
        " height='16' normal='strip'><button cmdID='5'/><!-- apart --><seperator/>"
        "<check style='0x10' cmdID='6'/><Button cmdID='7'/></Toolbar></Toolbars>"
        "<window><SimplePaneToolbar id='it' toolbar='main' width='150' height='30'/>"
        "<SimpleToolbar id='empty' toolbar='other' width='150' height='30'/></window>",
        {200, 100}, {{"strip.svg", kStrip}});
    const Toolbar toolbar(scene.frame[u"it"]);
    std::vector<std::pair<int, UINT>> buttons;
    for (int i = 0; i < toolbar.buttonCount(); ++i) {
        buttons.emplace_back(toolbar.button(i)->command, toolbar.button(i)->style);
    }
    // The style attribute is added to the kind's own style: 0x10 is TBSTYLE_AUTOSIZE. The XML
    // comment leaves no entry.
    EXPECT_THAT(buttons,
                ElementsAre(Pair(5, TBSTYLE_BUTTON), Pair(0, TBSTYLE_SEP),
                            Pair(6, TBSTYLE_CHECK | TBSTYLE_AUTOSIZE), Pair(7, TBSTYLE_BUTTON)));
    // The separator uses up no picture: commands 5, 6 and 7 get 0, 1 and 2.
    EXPECT_EQ(toolbar.button(3)->image, 2);
    EXPECT_EQ(toolbar.buttonSize(), (SIZE{23, 23}));
    EXPECT_EQ(Toolbar(scene.frame[u"empty"]).buttonCount(), 0);
}

TEST(SkinnedToolbar, FailsWithoutItsPictures) {
    const SkinScene<UIControlsSkin> scene(
        "<Toolbars><Toolbar id='main' width='16' normal='missing'><button/></Toolbar></Toolbars>"
        "<window><SimpleToolbar id='it'/></window>");
    // The control in the window names no toolbar, so the scene is built without the missing
    // picture and only this call throws.
    EXPECT_THROW(scene.frame.child<TovanToolbar>(u"it")->LoadToolbar(u"main"), _com_error);
}

TEST(SkinnedToolbar, HandsClicksOnItsOwnChildrenOn) {
    SkinScene<UIControlsSkin> scene(
        "<window><SimplePaneToolbar width='150' height='30'>"
        "<pushButton id='it' width='20' height='20'/></SimplePaneToolbar></window>");
    std::vector<HWND> told;
    // False lets each message go on to its window. The toolbar has to receive the first WM_COMMAND
    // before the frame can get the second.
    const MessageFilter posted([&](MSG& message) {
        if (message.message == WM_COMMAND) told.push_back(message.window);
        return false;
    });
    const HWND button = scene.frame[u"it"];
    scene.desktop.click({5, 5});
    MessageLoop::pump(0);
    EXPECT_THAT(told, ElementsAre(GetParent(button), scene.frame.hwnd()));
}

}  // namespace
}  // namespace tovan::launcher
