/*
 * Builds skins that ask for far too much, or for what is not theirs, and checks that the limits
 * hold while the rest still works. Some tests open a whole window through Scene, from XML and the
 * files given with it; others load a TestSkin alone. The helpers grow large input out of short
 * text, and censusOf() sums up the window tree that came of it.
 */
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <fstream>

#include "launcher/controls/controls_skin.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/strip_cutter.h"
#include "launcher/testing/skin_scene.h"
#include "platform/controls/toolbar.h"
#include "platform/formats/png_picture.h"

/// Packages that are made to hurt.
namespace tovan::launcher {
namespace {

using Scene = SkinScene<UIControlsSkin>;

constexpr SIZE kWindow{800, 600};
constexpr COLORREF kRed = RGB(255, 0, 0);
const std::string kColors = "<colors><red red='255' green='0' blue='0'/></colors>";

// The count must not be negative, as the loop ends only at 0.
std::string times(int count, const std::string& text) {
    std::string result;
    while (count--) result += text;
    return result;
}

std::string drawing(int side, const std::string& content) {
    const std::string size = "'" + std::to_string(side) + "'";
    return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
           "width=" +
           size + " height=" + size + ">" + content + "</svg>";
}

const std::string kRedSquare = drawing(8, "<rect width='8' height='8' fill='#f00'/>");

// The defaults describe a window without children, which counts itself.
struct Census {
    int windows = 1;
    int depth = 1;
    std::size_t pixels = 0;
};

Census censusOf(const XMLWindow& window) {
    Census all{.pixels = window.GetBackgroundBitmap().pixels().size()};
    for (const auto& child : window.children()) {
        const Census part = censusOf(*child);
        // Windows and pixels add up, while the depth is that of the deepest branch. A frame with
        // one panel that holds two more gives 4 windows and a depth of 3.
        all = {all.windows + part.windows, std::max(all.depth, part.depth + 1),
               all.pixels + part.pixels};
    }
    return all;
}

TEST(HostileSkins, GetFewWindowsAndPixelsAndTheRestIsShown) {
    const auto nested = [](int count, const std::string& attributes) {
        return times(count, "<XPPanel " + attributes + ">") + times(count, "</XPPanel>");
    };
    // The cases strain different limits. The knob covers 200 * 40000 = 8,000,000 pixels, where
    // kArea is 4,194,304. 5000 nested panels meet kDepth, which is 16, and 10000 small ones meet
    // kElementsOfView, which is 500. Each panel of 11000 by 11000 has 121,000,000 pixels. The last
    // case is a part that includes itself.
    const std::string cases[] = {
        "<knob rotation='30' width='200' height='40000'/>",
        nested(5000, ""),
        nested(8, "width='11000' height='11000'"),
        times(10000, "<XPPanel width='2' height='2'/>"),
        times(100, "<XPPanel/>"),
        "<include file='again.xml'/>",
    };
    for (const std::string& content : cases) {
        SCOPED_TRACE(content.substr(0, 60));
        Scene scene(kColors + "<window><XPPanel width='700' height='550'>" + content +
                        "</XPPanel></window>",
                    kWindow, {{"again.xml", "<XPPanel><include file='again.xml'/></XPPanel>"}});
        const Census census = censusOf(scene.frame);
        // The frame, the outer panel and at least one window of the content must remain: a limit
        // cuts the excess and does not refuse the skin.
        EXPECT_GE(census.windows, 3);
        EXPECT_LE(census.windows, 500);
        EXPECT_LE(census.depth, 16);
        // This allows 1 << 20 pixels more than kCachedPixels.
        EXPECT_LE(census.pixels, 33u << 20);
    }
}

TEST(HostileSkins, ShowWhatIsSeenOfHugeWindowsAndImages) {
    for (const std::string filling :
         {"tile='true'", "stretchLeft='2' stretchTop='2' stretchRight='6' stretchBottom='6'"}) {
        Scene scene(
            "<bitmaps><a file='a.svg' " + filling +
                "/></bitmaps><window>"
                "<image image='a' zorder='1' offsetLeft='-50' width='30000' height='30000'/>"
                "</window>",
            kWindow, {{"a.svg", kRedSquare}});
        // The image would have 900,000,000 pixels if painted whole. The last pixel of the window
        // shows that the visible part is filled to its corner.
        EXPECT_EQ(scene.colorAt(scene.frame, {799, 599}), kRed) << filling;
    }
}

TEST(HostileSkins, ReadNoFileOutsideTheirFolder) {
    const TemporaryFolder outside;
    std::ofstream(outside.host() / "secret.svg") << kRedSquare;
    // Who opens it waits for ever.
    const std::string pipe = outside.host() / "pipe";
    // Without the pipe, the pictures that refer to it would fail for another reason and the test
    // would prove nothing.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const std::string up = "../" + outside.host().filename().string() + "/secret.svg";
    const std::string image = drawing(8, "<image width='8' height='8' xlink:href='" + pipe + "'/>");
    // The same drawing in UTF-16 with its byte order mark: "<" becomes 3C 00. A search for the
    // link in single bytes would miss it here.
    std::string wide = "\xFF\xFE";
    for (const char letter : image) wide += {letter, '\0'};
    TestSkin skin(
        "<bitmaps><slash externalFile='true' file='" + up +
            "/'/>"
            "<backslash externalFile='true' file='" +
            up +
            "\\'/>"
            "<image file='image.svg'/><wide file='wide.svg'/><style file='style.svg'/></bitmaps>",
        {{"image.svg", image},
         {"wide.svg", wide},
         {"style.svg", "<?xml-stylesheet type=\"text/css\" href=\"" + pipe + "\"?>" + kRedSquare}});
    for (const auto name : {u"slash", u"backslash", u"image", u"wide", u"style"}) {
        EXPECT_FALSE(skin.findBitmap(name));
    }
}

/// Counts how often a picture is read.
struct CountingSkin : XMLSkin {
    using XMLSkin::XMLSkin;
    ref_ptr<BitmapElement> LoadBitmap(std::u16string_view name) override {
        // Counted before the picture is read, so that a load that fails counts too.
        ++loads;
        return XMLSkin::LoadBitmap(name);
    }
    int loads = 0;
};

/// Each group shows the one before it so many times.
std::string groupsOfGroups(int levels, int each) {
    // Every level multiplies the rectangles: 4 levels of 200 stand for 200^4 = 1,600,000,000 of
    // them in 800 "use" elements, while 2 levels of 3 stand for just 9.
    std::string groups = "<rect id='g0' width='1' height='1'/>";
    for (int level = 1; level <= levels; ++level) {
        groups += "<g id='g" + std::to_string(level) + "'>" +
                  times(each, "<use xlink:href='#g" + std::to_string(level - 1) + "'/>") + "</g>";
    }
    return groups;
}

TEST(HostileSkins, HaveACostlyPictureRefusedOnce) {
    const std::string zigzag = "M0 0" + times(1000, "L8 8L0 0");
    // Short files that cost much to draw. The reused zigzag has 2000 lines and is shown 2001
    // times, which makes about 4,000,000 lines. Dashes of .001 cut its length of some 22,600 units
    // into about 11 million pieces. The square of 2000 stays below kArea with its 4,000,000
    // pixels, but is painted 1000 times over.
    const std::string pictures[] = {
        drawing(1, groupsOfGroups(4, 200)),
        drawing(8, "<path id='p' d='" + zigzag + "'/>" + times(2000, "<use xlink:href='#p'/>")),
        drawing(8, "<path stroke='red' stroke-dasharray='.001' d='" + zigzag + "'/>"),
        drawing(11000, ""),
        drawing(2000, times(1000, "<rect width='2000' height='2000'/>")),
        drawing(8, times(5000, "<g>") + times(5000, "</g>")),
        drawing(8, "<style>x g g g rect {fill:red}</style>"),
        drawing(8, "<linearGradient>" + times(300, "<stop/>") + "</linearGradient>"),
    };
    for (const std::string& picture : pictures) {
        TestSkinOf<CountingSkin> skin(
            "<bitmaps><a file='a.svg'/><b file='b.svg'/></bitmaps>",
            {{"a.svg", picture}, {"b.svg", drawing(8, groupsOfGroups(2, 3))}});
        EXPECT_FALSE(skin.findBitmap(u"a"));
        EXPECT_FALSE(skin.findBitmap(u"a"));
        // The second search must be answered from the remembered refusal. This check has to
        // precede the search for b, which loads another picture.
        EXPECT_EQ(skin.loads, 1);
        // The refusal of one picture leaves the others of the skin usable.
        EXPECT_TRUE(skin.findBitmap(u"b"));
    }
}

TEST(HostileSkins, GetShortToolbars) {
    Scene scene("<Toolbars><Toolbar id='t'>" + times(400, "<button/>") +
                "</Toolbar></Toolbars>"
                "<window><SimplePaneToolbar id='bar' toolbar='t'/></window>");
    // 400 buttons are asked for, and kToolbarButtons of them are made.
    EXPECT_EQ(Toolbar(scene.frame[u"bar"]).buttonCount(), 64);
}

TEST(HostileSkins, GetAPlainOutlineForARaggedPicture) {
    constexpr LONG kSide = 201;
    PngPicture chessboard{{kSide, kSide}, std::vector<DWORD>(kSide * kSide)};
    // Every second pixel is opaque. As the side is odd, the pattern shifts by one in each row: row
    // 0 starts at column 0, row 1 at column 1. An even side would give stripes. No two opaque
    // pixels touch along a row, so the 20,201 of them far exceed the 4096 of kOutlineRects.
    for (std::size_t i = 0; i < chessboard.pixels.size(); i += 2) chessboard.pixels[i] = ~DWORD();
    const std::vector<std::byte> file = encodePng(chessboard);
    TestSkin skin(
        "<bitmaps><a file='a.png' alpha='true'/></bitmaps>",
        {{"a.png", std::string(reinterpret_cast<const char*>(file.data()), file.size())}});
    EXPECT_EQ(skin.GetBitmap(u"a")->outline(true), Region(RECT{0, 0, kSide, kSide}));
}

TEST(HostileSkins, HaveTheirNamesComparedAndNotEvaluated) {
    Scene scene(kColors +
                "<Toolbars><Toolbar id='a\"b'/></Toolbars>"
                "<window><SimpleToolbar id='bar' toolbar='a\"b'/></window>");
    EXPECT_TRUE(scene.skin.findColor(u"red"));
    EXPECT_FALSE(scene.skin.findColor(u"*"));
    // Evaluated as an XPath, this condition would be true and give the colour red.
    EXPECT_FALSE(scene.skin.findColor(u"red[count(//*)>0]"));
    EXPECT_TRUE(scene.frame.FindChildWindow(u"bar"));
}

// Only the late panel may become a page, as it is not made with its parent. The number beside each
// path tells whether opening the tab adds that one window.
TEST(HostileSkins, GetOnlyAPageOfTheirOwnForATab) {
    const std::pair<std::string, int> pages[] = {{"XPPanel[2]", 1},
                                                 {"XPPanel[@id='late']", 1},
                                                 {"XPPanel[@id='early']", 0},
                                                 {".", 0},
                                                 {"..", 0},
                                                 {"XPPanel[count(//*)>0]", 0},
                                                 {"XPPanel[3]", 0}};
    for (const auto& [path, made] : pages) {
        const auto windowsOf = [&](const std::string& owner, const std::string& tab) {
            Scene scene("<window><" + owner + "><" + tab + " attachTo=\"" + path +
                        "\"/><XPPanel id='early'/><XPPanel id='late' preCreate='false'/></" +
                        owner + "></window>");
            return censusOf(scene.frame).windows;
        };
        // The frame, the owner and the early panel make 3. A tabButton is a window as well, so the
        // property sheet starts from 4.
        EXPECT_EQ(windowsOf("tabctrl", "tab"), 3 + made) << path;
        EXPECT_EQ(windowsOf("propertysheet", "tabButton"), 4 + made) << path;
    }
}

TEST(HostileSkins, FillNoEndOfImageLists) {
    for (const std::string window : {"<SimpleToolbar toolbar='t'/>", "<tree image_0='a'/>"}) {
        for (const int count : {20, 2}) {
            Scene scene(
                "<bitmaps><a file='a.svg'/></bitmaps><Toolbars><Toolbar id='t' "
                "width='1024' normal='a'/></Toolbars><window>" +
                    times(count, window) + "</window>",
                kWindow, {{"a.svg", drawing(1024, "")}});
            // The strip has 1024 * 1024 pixels, which is 1 << 20, and each window copies it into a
            // list of its own. Twenty copies would exceed the 8 << 20 of kListedPixels, whereas
            // two leave room for one more.
            const Bitmap strip = scene.skin.findBitmap(u"a")->picture();
            ImageList more(strip.size());
            EXPECT_EQ(StripCutter(scene.frame).add(more, strip), count == 2) << window;
        }
    }
}

}  // namespace
}  // namespace tovan::launcher
