/*
 * Compares the English and the German language library: texts with their inserts, menus,
 * accelerator keys and icons. Helpers reduce a loaded module to plain maps and vectors, so that
 * GoogleTest can compare the two languages as wholes and print what differs. The keys are checked
 * for clashes in the English table alone, which suffices as long as the test before it holds both
 * tables equal. The last test switches error messages to German and back, and so changes state
 * outside the fixture.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "launcher/foundation/error_messages.h"
#include "launcher/hubapi/interfaces/disc_form.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/resources/resources.h"

namespace tovan::launcher {
namespace {

// Owns the module from construction to destruction. A copy would free the same handle a second
// time, so copying is deleted.
class Language {
  public:
    explicit Language(std::u16string_view library) : module_(LoadLibrary(library)) {}
    Language(const Language&) = delete;
    Language& operator=(const Language&) = delete;
    ~Language() { FreeLibrary(module_); }

    operator HMODULE() const { return module_; }

  private:
    const HMODULE module_;
};

/// The number of every text, with the digits of its inserts.
std::map<UINT, std::set<char>> insertsOf(HMODULE language) {
    std::map<UINT, std::set<char>> texts;
    for (UINT id = 1; id <= kTextOfImage + 0xFFFF; ++id) {
        const std::u16string text = LoadString(language, id);
        if (text.empty()) continue;
        // The entry is made even when the text has no insert, so a text that only one language has
        // still shows as a difference.
        auto& inserts = texts[id];
        for (char digit = '1'; digit <= '9'; ++digit) {
            // "%2 of %1" yields {1, 2}: a translation may reorder or repeat its inserts, but not
            // drop one.
            const std::u16string insert{u'%', static_cast<char16_t>(digit)};
            if (text.find(insert) != text.npos) inserts.insert(digit);
        }
    }
    return texts;
}

/// The commands in their order; a pop-up ends with -1.
void listCommands(const MenuTemplate& menu, std::vector<int>& commands) {
    for (const MenuItemTemplate& item : menu) {
        commands.push_back(static_cast<int>(item.id));
        if (item.kind == MenuItemTemplate::Kind::popup) listCommands(item.items, commands);
    }
    // The outermost menu gets the mark as well. Item 5 and a pop-up 7 that holds 8 give 5, 7, 8,
    // -1, -1; without the marks, moving 8 out behind the pop-up would give the same list.
    commands.push_back(-1);
}

class Languages : public testing::Test {
  protected:
    const Language english{u"MainrENU.dll"};
    const Language german{u"MainrDEU.dll"};
};

TEST_F(Languages, HoldTheSameTextsWithTheSameInserts) {
    EXPECT_THAT(insertsOf(english), testing::Not(testing::IsEmpty()));
    EXPECT_THAT(insertsOf(german), testing::ContainerEq(insertsOf(english)));
}

TEST_F(Languages, HoldTheSameMenuKeysAndIcons) {
    std::vector<std::vector<int>> commands;
    std::vector<AcceleratorTable> keys;
    // The conversions make this a list of handles; a list of Language objects would have to copy
    // them.
    for (const HMODULE language : {HMODULE(english), HMODULE(german)}) {
        const MenuTemplate* const bar = findMenu(language, menu::kMainFrame);
        const AcceleratorTable* const table = findAccelerators(language, menu::kMainFrame);
        ASSERT_TRUE(bar && table);
        listCommands(*bar, commands.emplace_back());
        keys.push_back(*table);
        // The frame inserts recent projects and drives by position.
        EXPECT_EQ(bar->at(menu::kFilePosition).items.back().id, UINT{menu::kExit});
        EXPECT_EQ(bar->at(menu::kToolsPosition).items.front().id, UINT{menu::kEject});
        EXPECT_FALSE(findIcon(language, menu::kMainFrame).empty());
        EXPECT_FALSE(findIcon(language, menu::kWindowIcon).empty());
    }
    EXPECT_EQ(commands.front(), commands.back());
    EXPECT_EQ(keys.front(), keys.back());
}

TEST_F(Languages, GiveNoCommandAKeyThatListsAndTextsTake) {
    // Who chooses tracks with Ctrl+Q and Ctrl+W, or copies a text, means nothing else.
    constexpr std::string_view kTaken = "ACNQVWXYZ";
    for (const Accelerator& each : *findAccelerators(english, menu::kMainFrame)) {
        // Ctrl must be the sole modifier: Ctrl+C is taken, Ctrl+Shift+C is not.
        const bool isTaken = each.ctrl && !each.shift && !each.alt &&
                             kTaken.find(static_cast<char>(each.key)) != kTaken.npos;
        EXPECT_FALSE(isTaken) << each.command;
    }
}

TEST_F(Languages, ExplainCodesOfErrors) {
    constexpr int kDataDamaged = 13;
    addStringModule(german);
    EXPECT_EQ(CErrorMessageFinder().GetMessage(kDataDamaged, "OSer"),
              u"Die Daten sind beschädigt.");
    EXPECT_EQ(CErrorMessageFinder().PrependHeader(u"x"),
              u"Der letzte Befehl ließ sich nicht ausführen:  x");
    // This has to come before the fixture frees the German module, and the next line shows that
    // English is back in force.
    removeStringModule(german);
    EXPECT_EQ(CErrorMessageFinder().GetMessage(kDataDamaged, "OSer"), u"The data is damaged.");
}

}  // namespace
}  // namespace tovan::launcher
