/*
 * Checks what skins answer when asked for pictures, colors, texts and ids: what strong contrasts
 * replace, what a plug-in's skin takes from the main one, and which numbers a button without a
 * command may get. The tests build their skins out of strings of XML, then ask them directly or
 * read the windows laid out from them. Which skin is the main one is state of the whole process,
 * so a MainSkin counts only within the scope that declares it.
 */
#include "launcher/suite_skin/hub_skin.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "launcher/core/plugins/plugin_skin.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/full/main_menu.h"
#include "launcher/skin/automatic_ids.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/skin_bitmap.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/suite_skin/suite_ids.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/skin_scene.h"
#include "launcher/testing/suite_texts.h"
#include "launcher/testing/test_skin.h"
#include "platform/base/text.h"
#include "platform/testing/colors.h"

namespace tovan::launcher {
namespace {

// One flat color all over, so that whichever pixel a test reads, it knows the value to expect.
std::string square(const std::string& color) {
    return "<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'>"
           "<rect width='4' height='4' fill='" +
           color + "'/></svg>";
}

TEST(HubSkin, ChangesColorsAndPicturesForStrongContrasts) {
    struct Case {
        ColorScheme scheme;
        std::u16string_view picture;
        std::u16string_view onlyDark;
        bool systemText;
    };
    // Light contrast turns "a" into "b" by its bonw, dark contrast into "c" by its wonb. "b" has a
    // wonb alone, so it stays "b" in light contrast and becomes "c" in dark.
    const Case cases[] = {{ColorScheme::standard, u"a", u"b", false},
                          {ColorScheme::highContrastLight, u"b", u"b", true},
                          {ColorScheme::highContrastDark, u"c", u"c", true}};
    for (const auto& [scheme, picture, onlyDark, systemText] : cases) {
        // Declared before the skin, so the scheme is in force while the skin loads and until it is
        // gone.
        const SchemeInForce colors(scheme);
        TestSkinOf<HubSkin> skin(
            "<colors><text red='1' green='2' blue='3'/></colors>"
            "<bitmaps><a file='a.svg'/><b file='a.svg'/><c file='a.svg'/></bitmaps><HighContrast>"
            "<Bitmaps><a bonw='b' wonb='c'/><b wonb='c'/></Bitmaps>"
            "<Colors><text bonw='windowtext.sysclr'/></Colors></HighContrast>",
            {{"a.svg", square("#808080")}});
        EXPECT_EQ(skin.GetBitmap(u"a")->name(), picture);
        EXPECT_EQ(skin.GetBitmap(u"b")->name(), onlyDark);
        // The color has a bonw alone, yet the system's color is expected in both contrasts.
        // Without contrast the skin's own 1, 2, 3 must come back.
        EXPECT_EQ(skin.GetColor(u"text")->rgb(),
                  systemText ? GetSysColor(SysColor::windowText) : RGB(1, 2, 3));
        EXPECT_EQ(skin.findColor(u"window.sysclr").has_value(), systemText);
    }
}

TEST(HubSkin, KeepsBlendedTextsVisibleInStrongContrasts) {
    const SchemeInForce colors(ColorScheme::highContrastLight);
    for (const std::string blended : {"alpha='true'", "fade='true'"}) {
        SkinScene<HubSkin> scene(
            "<colors><text red='255' green='0' blue='0'/></colors>"
            "<fonts><big fontName='DejaVu Sans Mono' fontSize='32'/></fonts>"
            "<HighContrast><Colors><text bonw='windowtext.sysclr'/></Colors></HighContrast>"
            "<window><text zorder='1' font='big' color='text' XMLString='███' " +
            blended + "/></window>");
        // The skin's red has no green in it either, so this doesn't tell the colors apart. It
        // tells how much of a pale background shines through: blended text would come out well
        // above 64. The text is of solid blocks, so that the point lies in a glyph and not between
        // strokes.
        EXPECT_LT(GetGValue(scene.colorAt(scene.frame, {12, 25})), 64) << blended;
    }
}

TEST(HubSkin, TintsPicturesAnewEachTime) {
    TestSkinOf<HubSkin> skin("<bitmaps><a file='a.svg'/></bitmaps>",
                             {{"a.svg", square("#808080")}});
    const auto color = [](const ref_ptr<BitmapElement>& picture) {
        return MemoryDC(picture->picture()).GetPixel({1, 1});
    };
    const auto plain = skin.GetBitmap(u"a");
    const auto red = skin.GetTintedBitmap(*plain, RGB(200, 100, 100));
    EXPECT_EQ(color(red), RGB(200, 100, 100));
    // The tinted picture now answers to the name, while the reference in plain keeps the untinted
    // one.
    EXPECT_EQ(skin.GetBitmap(u"a"), red);
    // Tinting what is already red must give the new color exactly. If tints added up, the 200 of
    // the first would still show.
    EXPECT_EQ(color(skin.GetTintedBitmap(*red, RGB(128, 150, 128))), RGB(128, 150, 128));
    EXPECT_EQ(color(plain), RGB(128, 128, 128));
}

/// As the launcher loads its own: out of the subfolder "Skins".
struct MainSkin : TemporaryFolder, SuiteSkin {
    // The order of the bases matters: the folder exists before its path goes to SuiteSkin, and is
    // removed only after the skin is gone.
    explicit MainSkin(const std::string& texts) : SuiteSkin(path(u"")) {
        std::filesystem::create_directory(host() / "Skins");
        writeZip(host() / "Skins/Mavelin.skn",
                 {{"Skin.XML",
                   "<TovanSkinDefinition><categoryTypes><Audio color='a'/>"
                   "</categoryTypes></TovanSkinDefinition>"},
                  {"text.xml", "<strings>" + texts + "</strings>"}});
        // The package has to be written by now, since this reads it.
        Load(u"Mavelin", u"Skin.XML");
    }
};

TEST(SuiteSkin, GivesPlugInsTheTextsThatTheyLeaveOut) {
    const SuiteTexts texts;
    TestSkinOf<HubSkin> plugin("", {{"text.xml", "<strings><hint string=''/></strings>"}});
    EXPECT_EQ(mainSkin(), nullptr);
    EXPECT_EQ(plugin.GetString(u"hint"), u"");
    {
        MainSkin main("<hint string='Drop music here'/><QXS_TT_HELP string='Not this'/>");
        EXPECT_EQ(mainSkin(), &main);
        // The plug-in's skin is older than the main one and still finds its text, so the main skin
        // is looked up when a text is asked for, not when the plug-in loads.
        EXPECT_EQ(plugin.GetString(u"hint"), u"Drop music here");
        // For a name that the language library knows, the library's text wins over the string in
        // the skin's own file.
        EXPECT_EQ(main.GetString(u"QXS_TT_HELP"), u"Help");
        EXPECT_EQ(main.GetStringID(u"QXS_TT_HELP"), 1133);
        EXPECT_TRUE(main.GetCategoryTypeNode(u"Audio"));
        // The quote and the bracket would break an XPath expression if the type were pasted into
        // one. As a plain name it just matches nothing.
        EXPECT_FALSE(main.GetCategoryTypeNode(u"No such['type"));
    }
    EXPECT_EQ(mainSkin(), nullptr);
}

TEST(SuiteSkin, HasAllTextsThatItNames) {
    const SuiteTexts texts;
    // A number that the library lacks loads as an empty text, and the message then gives the name
    // that skins use for it.
    for (const auto& [name, number] : suiteTextIds()) {
        EXPECT_NE(LoadResString(number), u"") << toUtf8(name);
    }
}

TEST(SuiteSkin, LeavesATextEmptyThatTheLanguageLibraryLacks) {
    MainSkin main("<hint string=''/>");
    // No SuiteTexts is set up here, so there is nothing behind the name's number. That is
    // tolerated, whereas an empty string of the skin itself throws.
    EXPECT_EQ(main.GetRequiredString(u"QXS_TT_HELP"), u"");
    EXPECT_THROW(main.GetRequiredString(u"hint"), XMLElementNotFoundException);
}

TEST(SuiteSkin, FailsAPlugInThatRequiresATextWhichBothLeaveEmpty) {
    struct Ownerless : PluginSkin {
        Ownerless(std::u16string_view folder, bool addSkins)
            : PluginSkin(folder, nullptr, addSkins) {}
    };
    MainSkin main("<hint string=''/><title string='Main'/>");
    // The plug-in has neither text. "title" comes from the main skin; "hint" is empty there too,
    // which passes when merely asked for and throws when required.
    TestSkinOf<Ownerless> plugin("", {{"text.xml", "<strings/>"}});
    EXPECT_EQ(plugin.GetRequiredString(u"title"), u"Main");
    EXPECT_EQ(plugin.GetString(u"hint"), u"");
    EXPECT_THROW(plugin.GetRequiredString(u"hint"), _com_error);
}

TEST(SuiteSkin, PlacesPicturesOfAnotherSkin) {
    TestSkin plugin("<bitmaps><banner file='a.svg'/></bitmaps><image image='banner' zorder='2'/>",
                    {{"a.svg", square("#f00")}});
    SkinScene scene("<window/>");
    // The window belongs to a scene whose skin has no "banner", so the picture can only come out
    // of the skin that is handed over.
    const auto banner = SuiteSkin::CreateSkinBitmapFromNode(scene.frame, plugin,
                                                            plugin.SelectSingleNode(u"//image"));
    EXPECT_EQ(banner->element(), plugin.GetBitmap(u"banner"));
    EXPECT_EQ(banner->zorder(), 2);
}

TEST(SuiteSkin, KeepsItsCommandsFromButtonsWithoutAnId) {
    static constexpr int kOwnCommand = 2000;
    struct PluginLike : HubSkin {
        using HubSkin::HubSkin;
        void InitCommandIds() override { commandIds_ = {{u"own.btn", kOwnCommand}}; }
    };
    SkinScene<PluginLike> scene(
        "<window><pushButton id='stays'/><pushButton preCreate='false' width='9' "
        "height='9'/></window>");
    // This button lives through both loops, so its number must not be given out again.
    const int sibling = GetDlgCtrlID(scene.frame[u"stays"]);
    // The menu's numbers are checked as whole ranges, 166 to 168 and 1003 to 1023, so the unused
    // ones between them count as taken too.
    const auto isTaken = [&](int id) {
        const auto commands = suiteCommandIds();
        const bool ofMenu = (id >= menu::kMiniMode && id <= menu::kMediaLibrary) ||
                            (id >= menu::kNewProject && id <= menu::kSupportFolder) ||
                            id >= MainMenu::kFirstTask;
        return id == sibling || id == kOwnCommand || ofMenu ||
               std::ranges::find(commands, id, &NamedId::number) != commands.end();
    };
    for (int count = 0; count < 10'000; ++count) {
        const XMLWindow* button = scene.frame.CreateChildByName(u"pushButton[@preCreate]");
        ASSERT_FALSE(isTaken(GetDlgCtrlID(*button))) << count;
        scene.frame.removeChildWindow(button);
    }
    // A command has 16 bits for its id.
    for (int count = 0; count < 0x10000; ++count) {
        // Counts through as many ids as 16 bits can hold, to get past a wrap. An id of 66539 would
        // arrive as 1003, the command for a new project, hence the check of the low word.
        ASSERT_FALSE(isTaken(LOWORD(nextAutomaticId(scene.frame, scene.skin)))) << count;
    }
}

}  // namespace
}  // namespace tovan::launcher
