#include "launcher/controls/controls_skin.h"

#include <gmock/gmock.h>

#include "launcher/controls/button.h"
#include "launcher/controls/static_text.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/testing/skin_scene.h"

namespace tovan::launcher {
namespace {

/// As a dialog makes it.
HWND makeLabel(HWND parent) {
    TovanStaticText::RegisterWindowClass();
    return CreateWindowEx({.className = u"TovanStaticText",
                           .text = u"Name",
                           .style = WS_CHILD | WS_VISIBLE,
                           .cx = 20,
                           .cy = 10,
                           .parent = parent,
                           .id = 1001});
}

TEST(ControlTags, TakeOverTheControlsOfDialogs) {
    SkinScene<UIControlsSkin> scene("<window><staticText id='label' preCreate='false'/></window>");
    const HWND label = makeLabel(scene.frame);
    const auto* object = CWindowImpl::of<TovanStaticText>(label);
    ASSERT_NE(object, nullptr);

    const XMLNode node = scene.frame.GetXMLNode().selectSingleNode(u"staticText");
    EXPECT_EQ(scene.frame.AddChildFromNode(node, 1001), object);
    EXPECT_EQ(object->text(), u"Name");
    EXPECT_EQ(scene.frame[u"label"], label);
    scene.frame.RepositionChildren();
    EXPECT_EQ(GetPlace(label), (RECT{0, 0, 20, 10}));
    // The window no longer owns it.
    DestroyWindow(label);
    EXPECT_FALSE(IsWindow(*object));
}

TEST(ControlTags, LeaveControlsOfAnotherKindAlone) {
    SkinScene<UIControlsSkin> scene("<window><pushButton id='label' preCreate='false'/></window>");
    const HWND label = makeLabel(scene.frame);
    const XMLNode node = scene.frame.GetXMLNode().selectSingleNode(u"pushButton");
    const XMLWindow* button = scene.frame.AddChildFromNode(node, 1001);
    ASSERT_NE(button, nullptr);
    EXPECT_NE(button->hwnd(), label);
    EXPECT_EQ(GetDlgCtrlID(*button), 1001);
}

TEST(ControlTags, HandTheirStateToTheObjectThatOwnsTheWindow) {
    SkinScene<UIControlsSkin> scene("<window/>");
    const HWND label = makeLabel(scene.frame);
    const auto* owner = CWindowImpl::of<TovanStaticText>(label);
    TovanStaticText guest;
    ASSERT_TRUE(guest.subclass(label));
    guest.SetText(u"Title");
    EXPECT_EQ(guest.TransferToWindowObject(), label);
    EXPECT_FALSE(guest.hwnd());
    EXPECT_EQ(CWindowImpl::of<TovanStaticText>(label), owner);
    EXPECT_EQ(owner->text(), u"Title");
}

/// A window that is used like a dialog.
struct DialogLike : XMLWindowImpl {
    DialogLike() { dialogMode_ = true; }
};

TEST(ControlTags, MakeWindowsOfTheirClassesThatAreTabStopsInDialogs) {
    const XMLWindowFactoryImpl<DialogLike> factory(u"dialogLike");
    const SkinScene<UIControlsSkin> scene(
        "<window><dialogLike><trackBar id='XMLTrackBar'/><SimpleToolbar id='TovanToolbar'/>"
        "<XPPanel id='XPPanel'/><knob id='TovanKnob'/></dialogLike></window>");
    for (const std::u16string name : {u"XMLTrackBar", u"TovanToolbar", u"XPPanel", u"TovanKnob"}) {
        EXPECT_EQ(GetClassName(scene.frame[name]), name);
        EXPECT_TRUE(GetWindowStyle(scene.frame[name]) & WS_TABSTOP);
    }
}

TEST(ControlTags, LeaveTheGroundToControlsThatHaveLostTheirParent) {
    SkinScene<UIControlsSkin> scene("<window><control id='it' class='STATIC'/></window>");
    const auto control = scene.frame.removeChildWindow(scene.frame.FindChildWindow(u"it"));
    MemoryDC dc(SIZE{1, 1});
    EXPECT_FALSE(control->ProcessWindowMessage(
        {*control, WM_CTLCOLORSTATIC + OCM_BASE, dc.handle().wparam(), control->hwnd().lparam()}));
}

TEST(ControlTags, GiveControlsOfTheSystemAPlaceInTheSkin) {
    SkinScene<UIControlsSkin> scene(
        "<colors><red red='255' green='0' blue='0'/></colors><window bkgndColor='red'>"
        "<control id='it' class='STATIC' XMLString='' offsetLeft='10' width='20' height='10'/>"
        "<control id='edit' class='EDIT' visible='false' style='0x80'/>"
        "<control id='none' class='NoSuchClass'/></window>");
    const HWND it = scene.frame[u"it"];
    EXPECT_EQ(GetPlace(it), (RECT{10, 0, 30, 10}));
    EXPECT_EQ(scene.colorAt(it), RGB(255, 0, 0));
    EXPECT_EQ(GetWindowStyle(scene.frame[u"edit"]), WS_CHILD | 0x80);
    EXPECT_EQ(scene.frame.FindChildWindow(u"none"), nullptr);
}

TEST(ControlTags, GiveControlsOfTheSystemTextsThatCanBeRead) {
    for (const auto& [ground, text] :
         {std::pair("0", SysColor::window), {"255", SysColor::windowText}}) {
        const std::string level(ground);
        SkinScene<UIControlsSkin> scene("<colors><ground red='" + level + "' green='" + level +
                                        "' blue='" + level +
                                        "'/></colors><window bkgndColor='ground'>"
                                        "<control id='it' class='STATIC' width='50' height='20'/>"
                                        "</window>");
        MemoryDC dc(SIZE{1, 1});
        SendMessage(scene.frame, WM_CTLCOLORSTATIC, dc.handle().wparam(),
                    scene.frame[u"it"].lparam());
        EXPECT_EQ(dc.textColor(), GetSysColor(text));
    }
}

}  // namespace
}  // namespace tovan::launcher
