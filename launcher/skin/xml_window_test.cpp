#include "launcher/skin/xml_window.h"

#include <gmock/gmock.h>

#include "launcher/skin/xml_window_factory.h"
#include "launcher/testing/skin_scene.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<XMLWindowImpl> box(u"box");

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kGreen = RGB(0, 255, 0);

const std::string kColors =
    "<colors><red red='255' green='0' blue='0'/><green red='0' green='255' blue='0'/></colors>";

/// Half red, half green.
const std::map<std::string, std::string> kPictures = {
    {"halves.svg",
     "<svg xmlns='http://www.w3.org/2000/svg' width='200' height='100'>"
     "<rect width='100' height='100' fill='#f00'/>"
     "<rect x='100' width='100' height='100' fill='#0f0'/></svg>"}};
const std::string kHalves = "<bitmaps><halves file='halves.svg'/></bitmaps>";

std::string window(const std::string& elements, const std::string& attributes = "") {
    return kColors + kHalves + "<window " + attributes + ">" + elements + "</window>";
}

struct Layout {
    std::string attributes;
    RECT place;
};

TEST(SkinnedWindows, StandWhereTheSkinPutsThem) {
    const Layout cases[] = {
        {"", {0, 0, 100, 50}},
        {"width='20'", {0, 0, 100, 50}},
        {"width='20' height='10' offsetLeft='3' offsetTop='4'", {3, 4, 23, 14}},
        {"boundLeft='parent' offsetLeft='5' width='20'", {5, 0, 25, 50}},
        {"boundLeft='parent' boundRight='parent' offsetLeft='5' offsetRight='6' width='20'",
         {5, 0, 94, 50}},
        {"boundBottom='parent' offsetBottom='2' height='10'", {0, 38, 100, 48}},
        {"boundToParentOnAllSides='true' offsetTop='7'", {0, 7, 100, 50}},
        {"valign='center' width='20' offsetLeft='1' height='10'", {41, 0, 61, 10}},
        {"valign='center' width='20'", {40, 0, 60, 0}},
        {"halign='bottom' height='10' width='20'", {0, 40, 20, 50}},
        {"boundLeft='first' offsetLeft='2' width='10'", {12, 0, 22, 50}},
        {"boundTop='first' offsetTop='3' height='10'", {0, 23, 100, 33}},
        {"boundLeft='nobody' width='10'", {0, 0, 10, 50}},
        {"boundLeft='first' offsetLeft='2147483647' width='10'", {32777, 0, 32787, 50}},
        // What is hidden leaves its place to those behind it.
        {"boundTop='hidden' offsetTop='3' height='10'", {0, 20, 100, 30}},
        {"boundTop='hidden' offsetTop='3' height='10' shiftIfBoundedToInvisibleWindow='true'",
         {0, 7, 100, 17}},
        {"boundTop='free' height='10' shiftIfBoundedToInvisibleWindow='true'", {0, 30, 100, 40}},
        {"boundTop='ring1' height='10' shiftIfBoundedToInvisibleWindow='true'", {0, 0, 100, 10}},
    };
    for (const auto& [attributes, place] : cases) {
        SkinScene scene(
            window("<box id='first' width='10' height='20'/>"
                   "<box id='hidden' boundTop='parent' offsetTop='7' height='10' visible='false'/>"
                   "<box id='free' offsetTop='30' width='5' height='5' visible='false'/>"
                   "<box id='ring1' boundTop='ring2' height='1' visible='false'/>"
                   "<box id='ring2' boundTop='ring1' height='1' visible='false'/>"
                   "<box id='it' " +
                   attributes + "/>"),
            {100, 50});
        EXPECT_EQ(GetPlace(scene.frame[u"it"]), place) << attributes;
    }
}

TEST(SkinnedWindows, GrowWithTheirTextAndShrinkOnlyWhenAllowed) {
    SkinScene<> scene(
        window("<box id='fixed' width='90' height='10'/>"
               "<box id='free' width='90' height='10' minAutoSize='30' "
               "allowSizeWindowToSizeSmaller='true'/>"));
    const auto widthFor = [&](std::u16string_view id, std::u16string_view text) {
        scene.frame.FindChildWindow(id)->SizeWindowToText(text, 8);
        scene.frame.RepositionChildren();
        return GetPlace(scene.frame[id]).width();
    };
    const LONG wide = widthFor(u"fixed", u"Insert a blank disc into drive D:");
    EXPECT_GT(wide, 90);
    EXPECT_EQ(widthFor(u"fixed", u"Done"), wide);
    EXPECT_EQ(widthFor(u"free", u"Insert a blank disc into drive D:"), wide);
    EXPECT_EQ(widthFor(u"free", u"i"), 30);
}

TEST(SkinnedWindows, GetTheStylesThatTheSkinGives) {
    const std::pair<std::string, DWORD> cases[] = {{"", 0x56000000},
                                                   {"style='0x100'", 0x56000100},
                                                   {"style='010'", 0x56000008},
                                                   {"visible='false'", 0x46000000}};
    for (const auto& [attributes, style] : cases) {
        SkinScene scene(window("<box id='it' " + attributes + "/>"));
        EXPECT_EQ(GetWindowStyle(scene.frame[u"it"]), style) << attributes;
    }
}

TEST(SkinnedWindows, MakeTheChildrenThatAreWantedNow) {
    SkinScene scene(
        window("<box id='now'><box id='inside'/></box><box id='later' preCreate='false'/>"
               "<unknown/><box id='damaged' width='wide'/><box id='last'/>"));
    const SkinnedFrame& frame = scene.frame;
    ASSERT_EQ(frame.children().size(), 2u);
    EXPECT_NE(frame.FindChildWindow(u"last"), nullptr);
    EXPECT_EQ(frame.FindChildWindow(u"inside"), nullptr);
    EXPECT_EQ(frame.FindChildWindow(u"later", true), nullptr);

    const XMLWindow* later = scene.frame.CreateChildByName(u"box[@id='later']");
    EXPECT_EQ(later, frame.FindChildWindow(u"later"));
}

TEST(SkinnedWindows, ShowThePictureOfTheWindowAroundThem) {
    SkinScene scene(window("<image image='halves' zorder='1'/>"
                           "<box id='clear' width='50' height='50'>"
                           "<box id='inner' width='10' height='10'/></box>"
                           "<box id='filled' offsetLeft='60' width='9' height='9'"
                           " bkgndColor='green'/>"),
                    {200, 100}, kPictures);
    const HWND clear = scene.frame[u"clear"];
    const HWND inner = scene.frame[u"inner"];
    EXPECT_EQ(scene.colorAt(inner), kRed);
    EXPECT_EQ(scene.colorAt(scene.frame[u"filled"]), kGreen);

    MoveWindow(clear, RECT::at({120, 0}, {50, 50}));
    EXPECT_EQ(scene.colorAt(clear, {40, 40}), kGreen);
    EXPECT_EQ(scene.colorAt(inner), kGreen);
}

TEST(SkinnedWindows, DrawTheirBackgroundAnewInAnotherSize) {
    SkinScene scene(window("<image image='halves' zorder='1' boundToParentOnAllSides='true'/>"
                           "<box id='it' offsetLeft='120' width='20' height='20'/>"),
                    {200, 100}, kPictures);
    EXPECT_EQ(scene.colorAt(scene.frame[u"it"]), kGreen);
    MoveWindow(scene.frame, {0, 0, 400, 100});
    EXPECT_EQ(scene.colorAt(scene.frame[u"it"]), kRed);
    EXPECT_EQ(scene.colorAt(scene.frame, {390, 50}), kGreen);
}

TEST(SkinnedWindows, TakeWindowsInAndLetThemGo) {
    SkinScene scene(window("<box id='one'/><box id='two'/>"), {100, 50});
    SkinnedFrame& frame = scene.frame;
    XMLWindow* two = frame.FindChildWindow(u"two");
    const ref_ptr<XMLWindow> pane = frame.removeChildWindow(frame.FindChildWindow(u"one"));
    EXPECT_EQ(frame.removeChildWindow(pane.get()), nullptr);
    SetParent(*pane, *two);
    two->addChildWindow(pane);
    pane->bind(SkinUIObject::kRight, u"parent", 5);
    two->RepositionChildren();
    EXPECT_EQ(GetPlace(*pane), (RECT{0, 0, 95, 50}));
}

TEST(SkinnedWindows, DrawImagesInTheOrderOfTheirNumbers) {
    // The last one has no place in the row.
    SkinScene scene(window("<image image='halves' zorder='2' offsetLeft='-100'/>"
                           "<image image='halves' zorder='1'/>"
                           "<image image='halves' zorder='0' offsetLeft='0'/>"
                           "<image image='missing' zorder='3'/>"),
                    {200, 100}, kPictures);
    EXPECT_EQ(scene.colorAt(scene.frame), kGreen);
    EXPECT_EQ(scene.colorAt(scene.frame, {150, 50}), kGreen);

    scene.frame.setImage(2, nullptr);
    EXPECT_EQ(scene.colorAt(scene.frame), kRed);
}

TEST(SkinnedWindows, MayChangeTheirLookWhileTheyPaint) {
    struct Restless : XMLWindowImpl {
        void PaintBackground(DC& dc) override {
            InvalidateBackground();
            dc.FillRect(clientArea(), kGreen);
        }
    };
    const XMLWindowFactoryImpl<Restless> factory(u"restless");
    SkinScene scene(window("<restless id='it'/>"));
    EXPECT_EQ(scene.colorAt(scene.frame[u"it"]), kGreen);
    EXPECT_FALSE(scene.frame.FindChildWindow(u"it")->NeedsBackground());
}

TEST(SkinnedWindows, KnowWhenTheyStickOut) {
    SkinScene scene(window("<box id='it' width='150' height='10'/>"), {100, 50});
    const XMLWindow& it = *scene.frame.FindChildWindow(u"it");
    scene.frame.RepositionChildren();
    EXPECT_TRUE(it.IsClipped());
    MoveWindow(scene.frame, {0, 0, 150, 50});
    EXPECT_FALSE(it.IsClipped());
}

// Nothing calls into the files of these classes, so a linker would be free to leave them out.
TEST(WindowFactories, AreFoundInFilesOfTheirOwn) {
    for (const char16_t* tag : {u"helpTip", u"taskView", u"trackinfotext"}) {
        EXPECT_NE(XMLWindowFactory::find(tag), nullptr) << toUtf8(tag);
    }
}

TEST(WindowFactories, LoseATagThatAnyOfItsOwnersRemoves) {
    XMLWindowFactoryImpl<XMLWindowImpl> first(u"shared");
    XMLWindowFactoryImpl<XMLWindowImpl> second(u"shared");
    XMLWindowFactoryImpl<XMLWindowImpl> stranger(u"shared", false);
    EXPECT_FALSE(stranger.RemoveTag(u"shared"));
    EXPECT_EQ(XMLWindowFactory::find(u"shared"), &second);
    EXPECT_EQ(XMLWindowFactory::find(u"Shared"), nullptr);
    EXPECT_TRUE(first.RemoveTag(u"shared"));
    EXPECT_EQ(XMLWindowFactory::find(u"shared"), nullptr);
}

}  // namespace
}  // namespace tovan::launcher
