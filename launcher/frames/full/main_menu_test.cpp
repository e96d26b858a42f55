/*
 * Checks the menu by writing its items out as text and comparing whole outlines. The menu comes
 * from the language library, so the expected ids are those of its resources. Each test hands bar
 * to a MainMenu and then reads bar itself, which works because both refer to the same menu.
 */
#include "launcher/frames/full/main_menu.h"

#include <gtest/gtest.h>

#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/text.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

/// "&Open=1004, -, &New[...]"; the items that the library has are known by their ids alone.
std::string outline(const Menu& menu) {
    std::string text;
    for (const MenuItem& item : menu.items()) {
        if (!text.empty()) text += ", ";
        // Library items have ids below 10000 or from 40000 on, such as 1004 and 40019. The text of
        // the others is written out, since the program made it.
        const bool added = item.id == 0 || (item.id >= MainMenu::kFirstTask && item.id < 40000);
        text += item.separator ? "-" : added ? toUtf8(item.text) : "";
        if (item.id != 0) text += (added ? "=" : "") + std::to_string(item.id);
        if (item.popup) text += "[" + outline(item.popup) + "]";
    }
    return text;
}

class MainMenuTest : public testing::Test {
  protected:
    ~MainMenuTest() override { FreeLibrary(library); }
    std::string at(int position) const { return outline(bar.popupAt(position)); }

    const MemoryDesktop desktop;
    const HMODULE library = LoadLibrary(u"MainrENU.dll");
    // Declared after library, as members are initialised in this order and the menu is loaded from
    // it.
    const Menu bar = Menu::load(library, menu::kMainFrame);
};

TEST_F(MainMenuTest, LeavesOutWhatHasNothingBehindIt) {
    MainMenu menu(bar, {}, {});
    menu.setDrives({});
    EXPECT_EQ(at(menu::kFilePosition), "1004, 1005, 1006, -, 1007");
    EXPECT_EQ(at(menu::kToolsPosition), "1011, -, 1016");
    EXPECT_EQ(at(menu::kHelpPosition), "1020, 1021, 40019, -, 40011");
    EXPECT_FALSE(bar.find(menu::kEject)->enabled);
}

TEST_F(MainMenuTest, ListsTasksToolsAndDrives) {
    const GUID jukebox = CoCreateGuid();
    const GUID erase = CoCreateGuid();
    // The second audio task has no texts and takes no number, so Jukebox follows CD with 10001.
    const MainMenu::Category categories[] = {{u"Audio", {{{}, u"CD"}, {}, {jukebox, u"Jukebox"}}},
                                             {u"Tools", {{erase, u"", u"Erase"}}}};
    MainMenu menu(bar, categories, {});
    menu.setDrives({{u"D:\\", u"Gone"}});
    // Replaces the drive set before. The first one has no path, makes no item and still takes up
    // 12000.
    menu.setDrives({{}, {u"E:\\", u"R&W"}});

    EXPECT_EQ(outline(bar.find(menu::kNewProject)->popup), "Audio[CD=10000, Jukebox=10001]");
    EXPECT_EQ(at(menu::kToolsPosition), "1011[R&&W=12001], -, Erase=11000, -, 1016");
    EXPECT_EQ(menu.task(10001), jukebox);
    EXPECT_EQ(menu.task(11000), erase);
    EXPECT_EQ(menu.drive(12001), u"E:\\");
    EXPECT_FALSE(menu.task(10002) || menu.drive(12002) || menu.recentProject(12001));
}

TEST_F(MainMenuTest, ShowsTheNewestProjectFirstByThePathThatPeopleKnow) {
    MainMenu menu(bar, {}, {});
    // Its item 13000 and separator 13001 must be gone after the next call, which uses both numbers
    // for projects.
    menu.setRecentProjects({u"C:\\gone"});
    menu.setRecentProjects({u"C:\\srv\\a", u"C:\\srv\\R&B", u"C:\\srv\\c"});
    EXPECT_EQ(
        at(menu::kFilePosition),
        "1004, 1005, 1006, -, &1 /srv/c=13002, &2 /srv/R&&B=13001, &3 /srv/a=13000, -=13003, 1007");
    EXPECT_EQ(menu.recentProject(13001), u"C:\\srv\\R&B");

    menu.setRecentProjects({});
    EXPECT_EQ(at(menu::kFilePosition), "1004, 1005, 1006, -, 1007");
}

}  // namespace
}  // namespace tovan::launcher
