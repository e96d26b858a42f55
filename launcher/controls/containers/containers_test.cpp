#include <gmock/gmock.h>

#include "launcher/controls/containers/property_sheet.h"
#include "launcher/controls/containers/stepped_splitter.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/testing/control_scene.h"
#include "platform/controls/tab_control.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

std::u16string asked;

/// Notes its id when it is offered a command. The one called "b" answers.
class Pane : public XMLWindowImpl {
    const MessageMap& messages() const override {
        static const MessageMap map(
            {on<WM_COMMAND>(&Pane::OnCommand), onMessage(updateUiMessage(), &Pane::OnCommand),
             onReflected<WM_COMMAND>(&Pane::OnReflected)},
            XMLWindowImpl::messages());
        return map;
    }
    Answer OnCommand() {
        asked += id();
        return id() == u"b" ? 0 : passOn();
    }
    void OnReflected() { asked += u"reflected"; }
};
const XMLWindowFactoryImpl<Pane> factory(u"testPane");

TEST(CommandRouting, BeginsAtTheFocus) {
    const std::string focusOnly = "enableCommandRouting='1'";
    const std::string all = "routeCommandsUntilHandled='1'";
    const std::tuple<std::string, std::u16string, std::u16string> cases[] = {
        {"", u"c", u""},
        {focusOnly, u"c", u"c"},
        {focusOnly, u"outside", u""},
        {all, u"b", u"b"},
        {all, u"c", u"cab"},
        {all, u"outside", u"ab"},
        {focusOnly + " routeCommandsUntilHandled='0'", u"c", u""}};
    for (const std::string tag : {"workspace", "vsplitter", "tabPane"}) {
        for (const auto& [attributes, focus, expected] : cases) {
            ControlScene scene("<testPane id='outside'/><" + tag + " id='it' " + attributes +
                               "><testPane id='a'/><testPane id='b'/><testPane id='c'/></" + tag +
                               ">");
            SetFocus(scene.frame[focus]);
            for (const UINT message : {UINT{WM_COMMAND}, updateUiMessage()}) {
                asked.clear();
                SendMessage(scene.frame[u"it"], message, 5);
                EXPECT_EQ(asked, expected) << tag << " " << attributes;
            }
        }
    }
}

TEST(DialogCtrlContainer, ForwardsAndReflects) {
    ControlScene scene(
        "<dlgCtrlContainer id='it' reflectNotifications='true'><testPane "
        "id='a'/></dlgCtrlContainer>");
    asked.clear();
    SendMessage(scene.frame[u"it"], WM_COMMAND, 5, scene.frame[u"a"].lparam());
    SendMessage(scene.frame[u"it"], WM_USER + 9, 6);
    EXPECT_EQ(asked, u"reflected");
    EXPECT_EQ(scene.parent.heard(), (ParentListener::Heard{{WM_COMMAND, 5}, {WM_USER + 9, 6}}));
}

TEST(DialogCtrlContainer, DoesNotPassACommandToAndFroWithARouter) {
    ControlScene scene(
        "<workspace id='it' routeCommandsUntilHandled='1'><dlgCtrlContainer/><testPane "
        "id='b'/></workspace>");
    asked.clear();
    SendMessage(scene.frame[u"it"], WM_COMMAND, 5);
    EXPECT_EQ(asked, u"b");
}

TEST(SteppedSplitter, TakesTheNearestStep) {
    const int bar = GetSystemMetrics(SM_CXVSCROLL);
    const std::tuple<std::string, int, int> cases[] = {
        {"stepSize='50'", 130, 150},
        {"stepSize='50'", 120, 100},
        {"stepSize='50'", 10, 50},
        {"stepSize='50'", 270, 200},
        {"stepSize='50' stepPadSizeForScrollbar='false'", 99, 100 + bar},
        {"stepSize='0'", 99, 4}};
    for (const auto& [attributes, wanted, expected] : cases) {
        ControlScene scene("<SteppedVertSplitter id='it' numSteps='4' width='300' height='50' " +
                           attributes + "/>");
        auto& splitter = scene.get<SteppedVertSplitter>();
        splitter.SetBarPosition(wanted);
        EXPECT_EQ(splitter.GetBarRect().value().left, expected) << attributes;
    }
}

TEST(TabCtrl, MakesPagesWhenTheyAreChosenAndWorksByKeyboard) {
    ControlScene scene(
        "<tabctrl id='it' defaultTab='textButton' width='300' height='100'>"
        "<tab attachTo='pushButton'/><tab attachTo='textButton'/><tab attachTo='missing'/><tab/>"
        "<pushButton id='one' preCreate='false' tabstop='true'/><textButton id='two' "
        "preCreate='false' tabstop='true'/>"
        "</tabctrl><pushButton id='next' tabstop='true'/>");
    scene.reflect();
    const TabControl tabs(scene.frame[u"it"]);
    EXPECT_EQ(tabs.itemCount(), 3);
    EXPECT_EQ(scene.frame.FindChildWindow(u"one", true), nullptr);
    SetFocus(scene.frame[u"next"]);
    for (const auto id : {u"it", u"two", u"next", u"it"}) {
        scene.desktop.tap(VK_TAB);
        EXPECT_EQ(GetFocus(), scene.frame[id]);
    }
    for (const int key : {VK_RIGHT, VK_LEFT, VK_LEFT}) scene.desktop.tap(key);
    EXPECT_TRUE(IsWindowVisible(scene.frame[u"one"]));
    EXPECT_FALSE(IsWindowVisible(scene.frame[u"two"]));
    EXPECT_EQ(scene.get<XMLWindow>().children().size(), 2);
}

TEST(PropertySheet, ShowsOnePaneAndMakesEachOnce) {
    ControlScene scene(
        "<propertysheet id='it' defaultPane='second' width='300' height='100'>"
        "<tabButton id='first' attachTo='tabPane[1]' width='50' height='20' realheight='24'/>"
        "<tabButton id='second' attachTo='tabPane[2]' offsetLeft='50' width='50' height='20'/>"
        "<tabButton id='third' attachTo='tabPane[3]' offsetLeft='100' width='50' height='20'/>"
        "<tabPane id='one' attachedTo='first' preCreate='false' offsetTop='30' width='90' "
        "height='50'/>"
        "<tabPane id='two' attachedTo='second' preCreate='false' offsetTop='30' width='90' "
        "height='50'/>"
        "<tabPane id='orphan' preCreate='false' offsetTop='30' width='90' "
        "height='50'/></propertysheet>");
    std::vector<std::pair<int, int>> told;
    scene.parent.answers = [&](const MSG& message) {
        const auto* record = reinterpret_cast<NMHDR*>(message.lparam);
        if (message.message == WM_NOTIFY) told.emplace_back(record->code, record->idFrom);
        return passOn();
    };
    const auto event = [&](int code, std::u16string_view pane) {
        return std::pair(code, GetDlgCtrlID(scene.frame[pane]));
    };
    scene.desktop.click({5, 5});
    scene.desktop.click({25, 5});
    EXPECT_THAT(told, ElementsAre(event(TCN_SELCHANGING, u"two"), event(TCN_SELCHANGE, u"one")));
    EXPECT_TRUE(IsWindowVisible(scene.frame[u"one"]));
    EXPECT_FALSE(IsWindowVisible(scene.frame[u"two"]));
    EXPECT_EQ(GetPlace(scene.frame[u"first"]).height(), 24);

    scene.desktop.click({105, 5});
    scene.desktop.tap(VK_TAB, {VK_SHIFT});
    scene.desktop.tap(VK_RETURN);
    EXPECT_TRUE(IsWindowVisible(scene.frame[u"two"]));
    scene.desktop.click({125, 5});
    EXPECT_EQ(told.back(), std::pair(int{TCN_SELCHANGE}, 0));
    EXPECT_EQ(scene.get<XMLWindow>().children().size(), 6);
    EXPECT_EQ(GetPlace(scene.frame[u"first"]).height(), 20);
}

TEST(TabButton, StaysDownUnderAParentThatOnlyListens) {
    ControlScene scene("<tabButton id='it' width='50' height='20'/>");
    for (int i = 0; i < 2; ++i) scene.desktop.click({5, 5});
    EXPECT_THAT(scene.parent.heard(), ElementsAre(testing::Key(TovanTabButton::kSelected)));
}

}  // namespace
}  // namespace tovan::launcher
