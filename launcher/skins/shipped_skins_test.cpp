/*
 * Loads each shipped skin package under three colour schemes and walks its XML for names that lead
 * nowhere. The table kUses pairs attribute names with a lookup, and findMistakes applies it to
 * every element below the root. A lookup reports a miss by throwing, which defines turns into a
 * bool. Mistakes are gathered as texts instead of ending the walk, so one run lists them all for a
 * package.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/modules.h"
#include "platform/system/paths.h"
#include "platform/testing/colors.h"

namespace tovan::launcher {
namespace {

using Skin = SuiteSkin;
using Name = const std::u16string&;

// This and the lookups below share one signature, so that kUses can point to them. The result is
// dropped, since only an exception matters.
void findColor(Skin& skin, Name name) {
    skin.GetColor(name);
}
void findBitmap(Skin& skin, Name name) {
    skin.GetBitmap(name);
}
void findButton(Skin& skin, Name name) {
    skin.GetButton(name);
}
void findFont(Skin& skin, Name name) {
    skin.GetFont(name);
}
void findText(Skin& skin, Name name) {
    skin.GetRequiredString(name);
}
// Goes from name to number to text. An empty text is turned into an exception, so that defines
// sees it like any other miss.
void findLibraryText(Skin& skin, Name name) {
    const int number = skin.GetStringID(name);
    if (LoadResString(number).empty()) throw std::runtime_error("no text");
}

/// What attributes name, numbers behind them left out.
struct Use {
    void (*find)(Skin&, Name);
    std::set<std::u16string_view> attributes;
};
const Use kUses[] = {
    {findColor, {u"color",           u"bkColor",
                 u"bkgndColor",      u"disabledColor",
                 u"upText",          u"glowText",
                 u"focusText",       u"downText",
                 u"disabledText",    u"upCheckText",
                 u"normalText",      u"normalTextShadow",
                 u"secondlayerText", u"seconddownlayerText",
                 u"staticBkgndClr",  u"splitterColor",
                 u"textColor",       u"fontColor",
                 u"colorBackground", u"colorEdge",
                 u"colorKnob",       u"colorPosition"}},
    {findBitmap,
     {u"image", u"icon", u"up", u"glow", u"focus", u"down", u"disabled", u"focusDown", u"upCheck",
      u"downCheck", u"glowCheck", u"normal", u"hot", u"imageFill", u"imageOver", u"background",
      u"banner"}},
    {findButton, {u"button", u"slidehead", u"playhead", u"well"}},
    {findFont, {u"font", u"fontDropDown", u"titleFont", u"hotFont"}},
    {findText, {u"string"}},
    {findLibraryText, {u"stringID", u"titleStringID", u"toolTipID"}},
};

std::u16string_view withoutNumber(std::u16string_view name) {
    // "image12" becomes "image": the last character that is no digit is at 4, so 5 characters
    // stay. For digits alone npos + 1 wraps to 0 and the result is empty.
    return name.substr(0, name.find_last_not_of(u"0123456789") + 1);
}

bool defines(Skin& skin, const Use& use, Name name) {
    try {
        use.find(skin, name);
        return true;
    } catch (...) {
        return false;
    }
}

/// "bitmaps/paper.ebmp color=snow" for every name that leads nowhere, neither in `fallback`.
void findMistakes(Skin& skin, Skin& fallback, const XMLNode& element,
                  std::vector<std::string>& mistakes) {
    // Ids that a bound attribute may name at this level. Each recursive call starts a set of its
    // own, so ids from other levels do not count.
    std::set<std::u16string> siblings{u"parent"};
    for (const XMLNode& child : element.selectNodes(u"*")) {
        for (const auto& [name, value] : child.attributes()) {
            const auto report = [&] {
                mistakes.push_back(
                    toUtf8(element.name() + u"/" + child.name() + u" " + name + u"=" + value));
            };
            // A child may be bound to "parent" or to a sibling that stands before it. Its own id
            // and those of later siblings are not in the set yet and are reported. The attribute
            // left out here is not checked as a sibling's name.
            if (name.starts_with(u"bound") && name != u"boundToParentOnAllSides" &&
                !siblings.contains(value)) {
                report();
            }
            for (const Use& use : kUses) {
                if (!use.attributes.contains(withoutNumber(name))) continue;
                // One report needs both skins to fail. When both are the same skin, the second
                // lookup merely repeats the first.
                if (!defines(skin, use, value) && !defines(fallback, use, value)) report();
            }
        }
        if (element.name() == u"bitmaps") {
            // Its file, too.
            try {
                // The fallback is not asked here: a picture that a package lists must load from
                // that package.
                skin.GetBitmap(child.name());
            } catch (...) {
                mistakes.push_back(toUtf8(child.name()));
            }
        }
        // Added only after the child's own attributes were checked, which is what makes the order
        // of siblings count.
        siblings.insert(child.attribute(u"id").value_or(std::u16string()));
        findMistakes(skin, fallback, child, mistakes);
    }
}

/// The packages in the program's folder, and in that of the tests.
std::vector<std::filesystem::path> shippedSkins() {
    std::vector<std::filesystem::path> found;
    for (const auto& folder : {GetProgramFolder(), GetParentFolder(GetModuleFileName())}) {
        const std::filesystem::path skins = toHostPath(joinPath(folder, u"Skins"));
        // A directory_iterator throws on a folder that does not exist, and either of the two may
        // lack "Skins".
        if (!exists(skins)) continue;
        for (const auto& file : std::filesystem::directory_iterator(skins)) {
            if (file.path().extension() == ".skn") found.push_back(file);
        }
    }
    return found;
}

TEST(ShippedSkins, DefineEveryNameThatTheyUse) {
    const SuiteTexts texts;
    // Without a package the loop below would check nothing and pass.
    EXPECT_FALSE(shippedSkins().empty());
    for (const ColorScheme scheme :
         {ColorScheme::standard, ColorScheme::highContrastLight, ColorScheme::highContrastDark}) {
        // Must stand before the skins are loaded, because HubSkin::Load reads the contrast mode
        // once, at that time.
        const SchemeInForce colors(scheme);
        SuiteSkin mainSkin(GetProgramFolder());
        mainSkin.Load(u"Mavelin", u"Skin.XML");
        for (const auto& package : shippedSkins()) {
            SCOPED_TRACE(package);
            // For "app/Skins/Blue.skn" the skin gets the folder "app" and loads "Blue"; the first
            // parent_path is only "app/Skins".
            SuiteSkin skin(fromHostPath(package.parent_path().parent_path().native()));
            skin.Load(package.stem().u16string(), u"Skin.XML");
            std::vector<std::string> mistakes;
            const XMLNode root = skin.GetDocument().documentElement();
            // A "tasks" element directly below the root marks the skin of a plug-in. Such a skin
            // may use names that the main skin defines; any other has to define its own.
            const bool ofPlugin = !root.selectNodes(u"tasks").empty();
            findMistakes(skin, ofPlugin ? mainSkin : skin, root, mistakes);
            EXPECT_THAT(mistakes, testing::IsEmpty());
        }
    }
}

}  // namespace
}  // namespace tovan::launcher
