/*
 * Runs small skin definitions through XMLSkin and checks what the getters, the find functions, the
 * log and the errors make of them. Most tests hand a TestSkin the inside of a definition and the
 * package's other entries; those about packages load an XMLSkin from a folder themselves. The
 * helpers turn a picture into an entry, catch the log and reduce an error to its number. Language,
 * text resolution and the error reporter reach beyond a single skin, so a test sets them before
 * the skin is used.
 */
#include "launcher/skin/xml_skin.h"

#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/button_element.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/skin_app.h"
#include "launcher/skin/xml_window_impl.h"
#include "launcher/testing/test_skin.h"
#include "platform/base/com_error.h"
#include "platform/base/text.h"
#include "platform/drawing/scale.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

using testing::HasSubstr;
using testing::Not;

// Gives the encoded file as a string, because package entries are strings here. Tests that have to
// tell two pictures apart give them different sizes.
std::string png(SIZE size) {
    const auto file = Bitmap::create(size).encodePng();
    return {reinterpret_cast<const char*>(file.data()), file.size()};
}

/// What `work` writes to the log.
template <class Work>
std::string logOf(Work work) {
    // Capturing starts before the log exists, and the inner block ends the log before the text is
    // fetched, so that what it writes up to its end is included.
    testing::internal::CaptureStdout();
    {
        TovanLog log;
        log.SetMode(TovanLog::console);
        work();
    }
    return testing::internal::GetCapturedStdout();
}

/// The number of the TovanUIErr that `work` throws.
template <class Work>
int messageOf(Work work) {
    // 0 means that nothing was thrown. An exception of another type passes through and fails the
    // test, so an expected number also proves the type.
    try {
        work();
        return 0;
    } catch (const TovanUIErr& error) {
        return error.id;
    }
}

// The spelling Colors.XML finds the entry colors.xml, and an include that has no entry doesn't
// stop the load. The root of inner.xml is itself a definition and stays as an element inside the
// outer one.
TEST(Skin, IsPutTogetherFromItsIncludes) {
    TestSkin skin(
        "<include file='Colors.XML'/><include file='missing.xml'/><include file='inner.xml'/>"
        "<colors><own.eclr red='255' green='128' blue='0'/></colors>",
        {{"colors.xml", "<colors><outer.eclr red='1' green='2' blue='3' alpha='4'/></colors>"},
         {"inner.xml",
          "<TovanSkinDefinition><include file='colors.xml'/>"
          "<colors><inner.eclr red='0' green='0' blue='9'/></colors>"
          "<bitmaps><inner.ebmp file='a.png'/></bitmaps></TovanSkinDefinition>"},
         {"a.png", png({1, 1})}});
    // Without an alpha attribute a colour is opaque: 255, 128, 0 becomes FF FF 80 00. With
    // alpha='4' the first byte is 04.
    EXPECT_EQ(skin.GetColor(u"own.eclr")->GetColor(), 0xFFFF8000);
    EXPECT_EQ(skin.GetColor(u"outer.eclr")->GetColor(), 0x04010203u);
    EXPECT_EQ(skin.GetColor(u"inner.eclr")->GetColor(), 0xFF000009);
    // The include inside the nested definition is still there as an element: it was not replaced.
    EXPECT_TRUE(skin.SelectSingleNode(u"/TovanSkinDefinition/TovanSkinDefinition/include"));
    try {
        // Unlike the nested colours, the nested bitmap is not served, although its picture is in
        // the package. The error names the place that was searched.
        skin.GetBitmap(u"inner.ebmp");
        FAIL();
    } catch (const XMLElementNotFoundException& error) {
        EXPECT_THAT(toUtf8(error.where()), testing::EndsWith("\\bitmaps.xml"));
    }
}

// The root of the included entry takes the place of the include, so list becomes the second child,
// between first and last. Its own include is replaced by row in the same way.
TEST(Skin, TakesTheChildrenOfWindowsFromIncludes) {
    TestSkin skin("<view><first/><include file='list.xml'/><last/></view>",
                  {{"list.xml", "<list><include file='row.xml'/></list>"}, {"row.xml", "<row/>"}});
    EXPECT_TRUE(skin.SelectSingleNode(u"//view/*[2]/row"));
    EXPECT_FALSE(skin.SelectSingleNode(u"//include"));
}

// An entry that includes itself must neither hang the load nor make it fail: the log gets a line,
// and the colour beside the include is still served.
TEST(Skin, EndsIncludesOfItself) {
    const std::string log = logOf([] {
        TestSkin skin("<include file='a.xml'/><colors><x red='1' green='1' blue='1'/></colors>",
                      {{"a.xml", "<include file='a.xml'/>"}});
        EXPECT_EQ(skin.GetColor(u"x")->GetColor(), 0xFF010101);
    });
    EXPECT_THAT(log, HasSubstr("a.xml: The skin includes too much"));
}

// In the package the text has backslashes and letters. The pair \r\n becomes a real line break,
// while the single \n at the end stays two characters.
TEST(Skin, SpeaksTheLanguageOfTheProgram) {
    const std::map<std::string, std::string> files{
        {"text.xml", "<strings><a string='One\\r\\nTwo\\n'/><b string='Blue'/></strings>"},
        {"text_fr.xml", "<strings><b string='Bleu'/><c/></strings>"}};
    TovanSkinApp app(u"test");
    {
        TestSkin english("", files);
        EXPECT_EQ(english.GetString(u"a"), u"One\r\nTwo\\n");
        EXPECT_EQ(english.GetString(u"b"), u"Blue");
        EXPECT_THROW(english.GetString(u"c"), XMLElementNotFoundException);
    }
    // The French texts lack a, which comes from the English ones. The text c is there but empty:
    // GetString() returns it as it is, GetRequiredString() throws.
    app.setLanguageIndex(3);
    TestSkin french("", files);
    EXPECT_EQ(french.GetString(u"a"), u"One\r\nTwo\\n");
    EXPECT_EQ(french.GetString(u"b"), u"Bleu");
    EXPECT_EQ(french.GetString(u"c"), u"");
    EXPECT_THROW(french.GetRequiredString(u"c"), XMLElementNotFoundException);
    // For this language the package has no texts, so GetString() returns nothing even for b, which
    // exists in English.
    app.setLanguageIndex(4);
    TestSkin german("", files);
    EXPECT_EQ(german.GetString(u"b"), u"");
    EXPECT_THROW(german.GetRequiredString(u"b"), XMLElementNotFoundException);
}

// The four failures are a package that isn't there, a file that is no package, an entry that isn't
// there and an entry that is no well-formed XML. Callers see one number for all.
TEST(Skin, FailsToLoadWithOneMessage) {
    const TestPackage package({{"broken.xml", "<a><b></a>"}, {"good.xml", "<a/>"}});
    package.folder.write("text.skn", "no package");
    XMLSkin skin(package.folder.path(u""), false);
    // The first load has to succeed, because the last one, without a name, opens that package
    // again. The entry is found whatever the case of its letters.
    skin.Load(u"Test", u"GOOD.xml");
    const std::string log = logOf([&] {
        EXPECT_EQ(messageOf([&] { skin.Load(u"missing", u"good.xml"); }), 7500);
        EXPECT_EQ(messageOf([&] { skin.Load(u"text", u"good.xml"); }), 7500);
        EXPECT_EQ(messageOf([&] { skin.Load(u"Test.skn", u"missing.xml"); }), 7500);
        EXPECT_EQ(messageOf([&] { skin.Load(u"Test.skn", u"broken.xml"); }), 7500);
    });
    // What the single number hides is in the log: the package, the entry, and the code and
    // position that the XML parser reported.
    EXPECT_THAT(log, HasSubstr("Test.skn could not be loaded"));
    EXPECT_THAT(log, HasSubstr("\\broken.xml Code = 0x"));
    EXPECT_THAT(log, HasSubstr("Source = Line : 1; Char : "));
    // The same package as before.
    skin.Load(u"", u"good.xml");
    EXPECT_EQ(GetCurrentSkin(), &skin);
}

// One changed byte inside the package must be told as damage to the package, 6004, and not as a
// picture that can't be decoded, which is 6011 in a later test.
TEST(Skin, TellsTheUserOnceThatItsPackageIsDamaged) {
    const TestPackage package(
        {{"Skin.xml",
          "<TovanSkinDefinition><bitmaps><a file='a.png'/></bitmaps></TovanSkinDefinition>"},
         {"a.png", "as it was made"}});
    std::stringstream file;
    file << std::ifstream(package.folder.host() / "Test.skn").rdbuf();
    std::string damaged = file.str();
    // The text can be found because the entry lies in the package as it is. If it didn't, at()
    // would throw, and the test couldn't pass with an undamaged package.
    damaged.at(damaged.find("as it was made")) = 'A';
    package.folder.write("Test.skn", damaged);

    XMLSkin skin(package.folder.path(u""), false);
    skin.Load(u"Test");
    std::vector<int> told;
    // The reporter is replaced for the two searches and put back afterwards. The second search
    // fails like the first but must not tell the user again.
    const ErrorReporter before = setErrorReporter([&](const std::exception_ptr& error) {
        told.push_back(messageOf([&] { std::rethrow_exception(error); }));
    });
    EXPECT_FALSE(skin.findBitmap(u"a"));
    EXPECT_FALSE(skin.findBitmap(u"a"));
    setErrorReporter(before);
    EXPECT_THAT(told, testing::ElementsAre(6004));
}

// The tag is misspelt on purpose. An unknown tag gives null and a line in the log, no exception.
TEST(Skin, LogsATagThatNobodyKnows) {
    TestSkin skin("<taskVeiw/>");
    XMLWindowImpl parent;
    const auto create = [&] {
        EXPECT_FALSE(skin.CreateXMLWindow(parent, skin.SelectSingleNode(u"//taskVeiw"), 1));
    };
    EXPECT_THAT(logOf(create), HasSubstr("Test: No window is known by the tag taskVeiw"));
}

TEST(Skin, IsCurrentAsLongAsItLives) {
    {
        const TestSkin skin("");
        EXPECT_EQ(GetCurrentSkin(), &skin);
    }
    EXPECT_EQ(GetCurrentSkin(), nullptr);
}

// The Get functions tell the causes apart: an undefined name, a red of 300, a colour without green
// and blue (6008), a button without its picture (6012). The slash must make a font name simply not
// found, although it would mean a path in a query.
TEST(Skin, LogsOnceWhatAWindowHasToDoWithout) {
    TestSkin skin(
        "<colors><bad.eclr red='300' green='0' blue='0'/><half.eclr red='1'/></colors>"
        "<buttons><b up='none.ebmp'/></buttons>");
    EXPECT_THROW(skin.GetColor(u"none.eclr"), XMLElementNotFoundException);
    EXPECT_THROW(skin.GetColor(u"bad.eclr"), _com_error);
    EXPECT_EQ(messageOf([&] { skin.GetColor(u"half.eclr"); }), 6008);
    EXPECT_EQ(messageOf([&] { skin.GetButton(u"b"); }), 6012);
    EXPECT_THROW(skin.GetFont(u"not/a name"), XMLElementNotFoundException);
    const auto find = [&] {
        for (const std::u16string_view name : {u"none.eclr", u"bad.eclr", u"half.eclr", u""})
            EXPECT_EQ(skin.findColor(name), std::nullopt);
        EXPECT_EQ(skin.findButton(u"b"), nullptr);
        EXPECT_EQ(skin.findFont(u"not/a name"), nullptr);
    };
    // The order matters: the first run writes the lines, the second must stay silent because the
    // same skin has said them. The throwing calls above don't use up that one time.
    EXPECT_THAT(logOf(find), HasSubstr("Test: Color element none.eclr is missing"));
    EXPECT_EQ(logOf(find), "");
}

// A claimed size is refused like a text that is no picture, a file that isn't there and a drawing
// of 900 million pixels: all give 6011.
TEST(Skin, RefusesDamagedAndEndlessPictures) {
    std::string huge = png({4, 4});
    // Where a PNG file claims its size: 60,000 x 60,000.
    huge.replace(16, 8, std::string("\0\0\xEA\x60\0\0\xEA\x60", 8));
    std::string large;
    // Nine names share one file of 2000 x 2000, 4 million pixels each. Eight make 32 million and
    // are served, the ninth would make 36 million and is not. The limit thus counts elements, not
    // files.
    for (char name = 'a'; name <= 'i'; ++name)
        large += std::string("<") + name + " file='large.svg'/>";
    TestSkin skin(
        "<bitmaps><huge file='huge.png'/><text file='text.png'/><none file='none.png'/>"
        "<long file='long.svg'/>" +
            large + "</bitmaps>",
        {{"huge.png", huge},
         {"text.png", "no picture"},
         {"long.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='30000' height='30000'/>"},
         {"large.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='2000' height='2000'/>"}});
    for (const std::u16string_view name : {u"huge", u"text", u"none", u"long"})
        EXPECT_EQ(messageOf([&] { skin.GetBitmap(name); }), 6011);
    // Each may be that large, but not all.
    for (const std::u16string_view name : {u"a", u"b", u"c", u"d", u"e", u"f", u"g", u"h"})
        EXPECT_TRUE(skin.findBitmap(name));
    EXPECT_FALSE(skin.findBitmap(u"i"));
}

// Both elements ask for a file beside the package. Only a.png is there, so a has its size of 3 x
// 2, and b falls back to the 1 x 1 picture in the package.
TEST(Skin, PrefersPicturesBesideItsPackage) {
    const TestPackage package(
        {{"Skin.xml",
          "<TovanSkinDefinition><bitmaps><a file='a.png' externalFile='1'/>"
          "<b file='b.png' externalFile='1'/></bitmaps></TovanSkinDefinition>"},
         {"a.png", png({1, 1})},
         {"b.png", png({1, 1})}});
    package.folder.write("a.png", png({3, 2}));
    XMLSkin skin(package.folder.path(u""), false);
    skin.Load(u"Test", u"Skin.xml");
    EXPECT_EQ(skin.GetBitmap(u"a")->GetRect(), (RECT{0, 0, 3, 2}));
    EXPECT_EQ(skin.GetBitmap(u"b")->GetRect(), (RECT{0, 0, 1, 1}));
}

// Only the "up" picture is needed for a button. The colour "none" and the font "f" are not
// defined, and the button is served without them.
TEST(Skin, KnowsItsButtons) {
    TestSkin skin(
        "<bitmaps><a file='a.png'/></bitmaps><colors><c red='1' green='2' blue='3'/></colors>"
        "<buttons><b up='a' glowCheck='a' upText='c' secondlayerText='c' downText='none' font='f'"
        " hotspotOffset='7'/></buttons>",
        {{"a.png", png({5, 6})}});
    const auto button = skin.GetButton(u"b");
    EXPECT_EQ(button->stateImage(ButtonState::up), skin.GetBitmap(u"a"));
    EXPECT_TRUE(button->HasStateImage(ButtonState::glowCheck));
    EXPECT_FALSE(button->HasStateImage(ButtonState::glow));
    EXPECT_EQ(button->GetStateTextColor(ButtonState::secondLayer), 0xFF010203);
    EXPECT_EQ(button->GetStateTextColor(ButtonState::down), std::nullopt);
    EXPECT_EQ(button->GetFontElement(), nullptr);
    EXPECT_EQ(button->hotspotOffset(), 7);
    // The second call returns the same object, not another one read from the definition.
    EXPECT_EQ(skin.GetButton(u"b"), button);
}

TEST(Skin, FitsFontsToScreenAndLanguage) {
    // The language for fonts comes from a virtual function, so a field is enough to switch it from
    // case to case.
    struct App : TovanSkinApp {
        App() : TovanSkinApp(u"test") {}
        int GetFontLanguageId() const override { return language; }
        int language = 0;
    } app;
    constexpr auto kFonts =
        "<fonts><Language.17><own fontName='Kana' fontSize='10'/></Language.17>"
        "<own fontName='Latin' fontSize='10' bold='true' antiAlias='false'/>"
        "<fixed fontName='A' fontSize='9' ignoreLargeFont='true'/>"
        "<signs fontName='Wingdings' fontSize='10'/>"
        "<huge fontName='A' fontSize='2000000000'/><none fontName='A'/></fonts>";
    // Heights are negative pixels: 10 points at 96 dots per inch are 13.3, so -13, and at 120 they
    // are 16.7, so -17. Language 17 makes them one pixel smaller, also for a font outside its own
    // section. With ignoreLargeFont, 9 points stay at -12 for both resolutions. The huge size ends
    // at -667, which is 500 points.
    const struct {
        int language;
        int resolution;
        std::u16string_view font;
        LONG height;
        BYTE charset;
    } cases[] = {
        {0, 96, u"own", -13, 1},    {17, 96, u"own", -12, 128}, {4, 96, u"own", -13, 134},
        {17, 96, u"signs", -12, 1}, {0, 96, u"fixed", -12, 1},  {0, 120, u"fixed", -12, 1},
        {0, 120, u"own", -17, 1},   {0, 96, u"huge", -667, 1},
    };
    for (const auto& [language, resolution, font, height, charset] : cases) {
        app.language = language;
        setTextResolution(resolution);
        // The skin ends with this statement, and the element must outlive it. A new skin for each
        // case also means that no font is left from the language before.
        const auto element = TestSkin(kFonts).GetFont(font);
        EXPECT_EQ(element->GetHFont().description().height, height) << toUtf8(font) << language;
        EXPECT_EQ(element->GetHFont().description().charset, charset) << toUtf8(font) << language;
        // A new face doesn't shrink it again.
        element->SetFaceName(u"B");
        EXPECT_EQ(element->GetHFont().description().height, height);
    }
    // Without a size there is an element, but no font in it.
    EXPECT_FALSE(TestSkin(kFonts).GetFont(u"none")->GetHFont());
    // The height of -13 holds because the last case left language 0 and 96 dots per inch behind.
    EXPECT_EQ(
        TestSkin(kFonts).GetFont(u"own")->GetHFont().description(),
        (LOGFONT{.height = -13, .weight = 700, .charset = 1, .quality = 2, .face = u"Latin"}));
    setTextResolution(96);
}

TEST(Skin, NumbersCommandsAndTexts) {
    struct Numbered : TestSkin {
        // The maps are filled after the base class has been constructed, so the numbers must be
        // looked up at each call and not while loading.
        Numbered() : TestSkin("<a id='help.btn'/><b/>") {
            commandIds_ = {{u"help.btn", 510}};
            stringIds_ = {{u"QXS_TT_HELP", 1133}};
        }
    } skin;
    // Digits stand for themselves, a name is looked up. An element without an "id" has the command
    // 0, which XMLWindow takes as the sign to give it an automatic number.
    EXPECT_EQ(skin.GetStringID(u"1042"), 1042);
    EXPECT_EQ(skin.GetStringID(u"QXS_TT_HELP"), 1133);
    EXPECT_EQ(skin.GetStringID(u"0"), 0);
    EXPECT_EQ(skin.GetCommandId(skin.SelectSingleNode(u"//a")), 510);
    EXPECT_EQ(skin.GetCommandId(skin.SelectSingleNode(u"//b")), 0);
}

}  // namespace
}  // namespace tovan::launcher
