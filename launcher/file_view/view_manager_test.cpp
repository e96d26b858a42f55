/*
 * Drives the file view through a simulated desktop, with real keys, clicks, drags and clipboard,
 * and compares the rows of the list with what the project holds. Source files are first written to
 * a folder on disk and enter the project only by a drop, a paste or a direct call. The fixture's
 * helpers build on each other: a rename first chooses a row, and a drop looks up the place of one.
 * Message boxes are answered from a queue that must be filled before the action that opens them.
 * The last test needs no window and checks how context menus are built.
 */
#include <gtest/gtest.h>

#include "launcher/file_view/context_menu.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/file_view_scene.h"
#include "platform/base/format.h"
#include "platform/shell/drag_drop.h"
#include "platform/system/folders.h"
#include "platform/testing/pictures.h"
#include "platform/testing/test_clock.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

using file_view::FolderToolbar;
using Texts = std::vector<std::string>;

struct FileViewTest : testing::Test, FileViewScene {
    // Reads one column from top to bottom, so a comparison checks the order of the rows as well as
    // their texts.
    Texts cells(int column = 0) const {
        Texts all;
        for (int row = 0; row < list().itemCount(); ++row) {
            all.push_back(toUtf8(list().itemText(row, column)));
        }
        return all;
    }
    // Asks the project and not the list, so that a test notices when the two disagree.
    bool holds(std::u16string_view path) const {
        ComPtr<Ostrel::IFileInfoQv> file;
        return SUCCEEDED(files->GetFileInfo(path, &file));
    }
    // The command must have a button on the toolbar, as the index is used unchecked.
    bool offers(int command) const {
        return toolbar().button(toolbar().indexOf(command))->state & TBSTATE_ENABLED;
    }
    // Returns the path in the form that a drop expects. The default content is a single byte.
    std::u16string file(const std::string& name, const std::string& content = "x") const {
        return fromHostPath(launcher.folder.write(name, content).native());
    }
    // The row must exist: the optional rectangle is read unchecked. The point lies 4 pixels inside
    // the label, in screen coordinates as the mouse needs them.
    POINT placeOf(int row) const {
        const RECT place = *list().itemRect(row, LVIR_LABEL);
        return ClientToScreen(list(), {place.left + 4, place.top + 4});
    }
    // Without a row the drop lands at a point of the list below the few rows used here, and so in
    // the open folder. As in a real drag the move comes first, and where it is refused nothing is
    // dropped.
    DWORD drop(const std::vector<std::u16string>& paths, std::optional<int> row = {}) {
        const POINT place = row ? placeOf(*row) : ClientToScreen(list(), {300, 350});
        Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY);
        return drag.move(place, 0) ? drag.drop(place, 0) : DWORD{DROPEFFECT_NONE};
    }
    void choose(int row) {
        // Index -1 stands for all rows. Without this an earlier selection would be renamed or
        // deleted along with the new one.
        list().setItemState(-1, 0, LVIS_SELECTED);
        list().setItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        SetFocus(list());
    }
    void rename(int row, std::u16string_view name) {
        choose(row);
        desktop.tap(VK_F2);
        // F2 has moved the focus to the edit box of the label, so this replaces the whole name
        // with its ending, whereas typing replaces only what is selected.
        SetWindowText(GetFocus(), name);
        desktop.tap(VK_RETURN);
    }
    void clickTitle(int column) {
        const RECT title = list().header().itemRect(column);
        desktop.click(ClientToScreen(list().header(), {title.left + 20, title.top + 8}));
        // A second is longer than the usual double-click time of 500 ms, so a further click counts
        // as a single one.
        desktop.passTime(1000);
    }

    // The scene is a base class and therefore built before this reference is bound.
    MemoryDesktop& desktop = launcher.desktop;
    // Taking the texts also empties the reader, so each check sees only the boxes since the last
    // one.
    BoxReader boxes;
};

// The dot in the folder “v1.2” and the leading one in “.profile” begin no ending, so typing
// replaces these names whole. Of “photo.one.jpg” only the part before the last dot is selected,
// which gives “new 2.jpg”.
TEST_F(FileViewTest, WhoTypesAnotherNameKeepsTheEndingOfAFile) {
    create_directory(launcher.folder.host() / "v1.2");
    drop({launcher.folder.path(u"v1.2"), file(".profile"), file("photo.one.jpg")});
    for (const int row : {0, 1, 2}) {
        choose(row);
        desktop.tap(VK_F2);
        desktop.type(format(u"new %d", row));
        desktop.tap(VK_RETURN);
    }
    EXPECT_EQ(cells(), (Texts{"new 0", "new 1", "new 2.jpg"}));
}

TEST_F(FileViewTest, NewFoldersGetFreeNamesAndAreNamedAtOnce) {
    // Found while the list is still empty, since the hint is hidden once there is a row.
    const HWND hint = ChildWindowFromPoint(list(), {300, 300});
    EXPECT_EQ(GetWindowText(hint), u"Drop files and folders here");
    keepPicture(desktop.picture(view()), "file-view-empty");
    EXPECT_FALSE(view().IsModified());

    desktop.tap('N', {VK_CONTROL});
    // Escape ends only the naming: the folder stays under its proposed name and the project counts
    // as modified.
    desktop.tap(VK_ESCAPE);
    EXPECT_TRUE(view().IsModified());
    EXPECT_FALSE(IsWindowVisible(hint));
    SendMessage(view(), WM_COMMAND, FolderToolbar::kNewFolder);
    desktop.tap(VK_ESCAPE);
    // The number avoids the name already taken, and the later folder stands above the earlier one.
    EXPECT_EQ(cells(), (Texts{"New folder (2)", "New folder"}));

    desktop.tap('N', {VK_CONTROL});
    desktop.type(u"Letters");
    desktop.tap(VK_RETURN);
    EXPECT_TRUE(holds(u"\\Letters"));
    EXPECT_FALSE(holds(u"\\New folder (3)"));
}

TEST_F(FileViewTest, ARefusedNameIsThereToBeMended) {
    desktop.tap('N', {VK_CONTROL});
    desktop.type(u"Bills 2025/26");
    desktop.tap(VK_RETURN);
    // Gives delayed work time to run, so that the box has been told and the edit box is there
    // again with the refused text.
    desktop.passTime(100);
    EXPECT_EQ(boxes.take().size(), 1u);
    EXPECT_EQ(GetWindowText(GetFocus()), u"Bills 2025/26");
    // Who goes elsewhere leaves it as it was.
    SetFocus(toolbar());
    EXPECT_EQ(boxes.take(), Texts());
    EXPECT_EQ(cells(), Texts{"New folder"});

    // Where it was not there again, the next one is refused aloud as well.
    drop({file("a")});
    for (const int row : {0, 1}) {
        choose(row);
        desktop.tap(VK_F2);
        SetWindowText(GetFocus(), u"2025/26");
        SetFocus(toolbar());
        desktop.passTime(100);
        EXPECT_EQ(boxes.take().size(), 1u) << row;
    }
}

TEST_F(FileViewTest, RenamingRefusesWhatADiscCannotHold) {
    drop({file("a.txt"), file("b.txt")});
    // Each name is paired with a part of the message it must cause. “ . ” has nothing left once
    // blanks and dots are trimmed, and “B.TXT” clashes with “b.txt” because case makes no
    // difference.
    const std::pair<std::u16string_view, std::string> kRefused[] = {
        {u"a?b", "cannot contain any of these"},
        {u"a;b", "semicolon"},
        {u" . ", "Please enter a name"},
        // All that was selected is deleted.
        {u".txt", "Please enter a name"},
        {u"B.TXT", "“a.txt” cannot be renamed"},
    };
    for (const auto& [name, said] : kRefused) {
        // Row 0 can be used throughout, since a refused name leaves “a.txt” in place for the next
        // round.
        rename(0, name);
        const Texts told = boxes.take();
        // Must stop the test on failure, as the first text is read next.
        ASSERT_EQ(told.size(), 1u) << said;
        EXPECT_NE(told[0].find(said), std::string::npos) << told[0];
        EXPECT_EQ(cells(), (Texts{"a.txt", "b.txt"}));
    }
    // Blanks at both ends and the dot at the end are trimmed, leaving “c.txt”.
    rename(0, u"  c.txt. ");
    EXPECT_EQ(cells(), (Texts{"c.txt", "b.txt"}));
    EXPECT_TRUE(holds(u"\\c.txt"));
    EXPECT_FALSE(holds(u"\\a.txt"));
}

TEST_F(FileViewTest, DropsGoToTheFolderUnderTheMouse) {
    // One item that cannot be added, here a whole drive and then a missing file, refuses the drop
    // for “a.txt” too.
    EXPECT_EQ(drop({file("a.txt"), u"C:\\"}), DROPEFFECT_NONE);
    EXPECT_EQ(drop({file("a.txt"), launcher.folder.path(u"missing")}), DROPEFFECT_NONE);
    EXPECT_EQ(cells(), Texts());

    file("tax/2007.pdf");
    EXPECT_EQ(drop({file("a.txt"), launcher.folder.path(u"tax")}), DROPEFFECT_COPY);
    // Folders are listed before files, so row 0 is “tax” and receives “b.txt”. Row 1 is the file
    // “a.txt”, which can take nothing in, so “c.txt” goes to the open folder.
    drop({file("b.txt")}, 0);
    drop({file("c.txt")}, 1);
    desktop.copyFiles({file("d.txt")});
    desktop.tap('V', {VK_CONTROL});
    EXPECT_EQ(cells(), (Texts{"tax", "a.txt", "c.txt", "d.txt"}));
    EXPECT_TRUE(holds(u"\\tax\\b.txt"));
    keepPicture(desktop.picture(view()), "file-view");
}

TEST_F(FileViewTest, ATakenNameIsReplacedOnlyWithConsent) {
    drop({file("a.txt")});
    const std::u16string larger = file("other/a.txt", std::string(5000, 'x'));
    // The answers are used in order: the first drop leaves the old file, the second replaces it.
    boxes.willPress({IDNO, IDYES});
    drop({larger});
    EXPECT_EQ(cells(1), Texts{"1\u00A0KB"});
    drop({larger});
    // 5000 bytes are about 4.9 KB and are cut to 4, while the single byte above is still shown as
    // 1 KB.
    EXPECT_EQ(cells(1), Texts{"4\u00A0KB"});
    EXPECT_EQ(boxes.take().size(), 2u);

    // Here “a.txt” is a folder. It cannot replace a file of that name, so there is an explanation
    // instead of a question.
    file("third/a.txt/inside");
    drop({launcher.folder.path(u"third\\a.txt")});
    EXPECT_NE(boxes.take().at(0).find("cannot have the same name"), std::string::npos);
    EXPECT_EQ(cells(1), Texts{"4\u00A0KB"});

    // With others it keeps none of them out.
    drop({launcher.folder.path(u"third\\a.txt"), file("b.txt")});
    EXPECT_EQ(cells(), (Texts{"a.txt", "b.txt"}));
    EXPECT_EQ(boxes.take(), Texts());
}

TEST_F(FileViewTest, AQuestionNamesTheFolderThatItIsAbout) {
    file("Zoo/m.jpg");
    drop({launcher.folder.path(u"Zoo")});
    // The root is open while the drop goes into row 0, so the question has to name “Zoo” and not
    // the folder on view.
    drop({file("m.jpg")}, 0);
    EXPECT_EQ(boxes.take(),
              Texts{"The project already has a file “m.jpg” in “Zoo”. Do you want to replace it?"});
}

TEST_F(FileViewTest, MovesAmongFolders) {
    file("a/b/c/deep.txt");
    drop({launcher.folder.path(u"a")});
    EXPECT_FALSE(offers(FolderToolbar::kBack) || offers(FolderToolbar::kUp));
    desktop.doubleClick(placeOf(0));
    EXPECT_EQ(view().currentPath(), u"\\a");
    desktop.tap(VK_LEFT, {VK_MENU});
    EXPECT_EQ(view().currentPath(), u"\\");
    EXPECT_FALSE(offers(FolderToolbar::kBack));

    // Each folder holds a single entry, so row 0 leads from the root through “a” and “b” into “c”.
    for (int depth = 0; depth < 3; ++depth) {
        choose(0);
        desktop.tap(VK_RETURN);
    }
    EXPECT_EQ(cells(), Texts{"deep.txt"});
    SetFocus(address());
    // In the address box the up key chooses the entry above, which is the parent folder.
    desktop.tap(VK_UP);
    EXPECT_EQ(view().currentPath(), u"\\a\\b\\");
    EXPECT_EQ(cells(), Texts{"c"});

    // Back does not lead into a folder that is gone.
    choose(0);
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    // The places visited were \a, \a\b, \a\b\c and again \a\b. As “c” is deleted and \a\b is
    // already open, one step back ends at \a.
    desktop.tap(VK_LEFT, {VK_MENU});
    EXPECT_EQ(view().currentPath(), u"\\a");
    desktop.tap(VK_BACK);
    EXPECT_EQ(view().currentPath(), u"\\");
}

TEST_F(FileViewTest, TheLabelIsTheTimeUntilOneIsWritten) {
    const TestClock clock;
    setTestTime(utc(2008, 3, 15, 13, 2));
    // The label is made from local time, which is an hour ahead of UTC here: 13:02 becomes 1402.
    EXPECT_EQ(view().GetVolumeLabel(), u"080315_1402");

    SetFocus(address());
    address().edit().selectAll();
    desktop.type(u" Taxes. ");
    desktop.tap(VK_RETURN);
    desktop.passTime(200);
    EXPECT_EQ(GetWindowText(address()), u"Taxes");
    EXPECT_TRUE(view().IsModified());

    // A folder's name in the box is no label.
    files->AddFolder(u"\\a", FAT_Directory, 0, 0);
    view().NavigateTo(u"\\a");
    desktop.type(u"x");
    EXPECT_EQ(view().GetVolumeLabel(), u"Taxes");
    view().NavigateTo(u"\\");
    EXPECT_EQ(view().GetVolumeLabel(), u"Taxes");

    view().Empty();
    EXPECT_FALSE(view().IsModified());
}

TEST_F(FileViewTest, AskingForTheLabelDoesNotDisturbItsTyping) {
    SetFocus(address());
    address().edit().selectAll();
    desktop.type(u"My ");
    EXPECT_TRUE(view().IsModified());
    // The answer is trimmed but the box must keep its blank. Were the trimmed text written back,
    // the next typing would give “Mytaxes”.
    EXPECT_EQ(view().GetVolumeLabel(), u"My");
    desktop.type(u"taxes");
    EXPECT_EQ(view().GetVolumeLabel(), u"My taxes");
    desktop.tap(VK_ESCAPE);
    desktop.passTime(200);
    EXPECT_FALSE(view().IsModified());
}

TEST_F(FileViewTest, AFileThatIsGoneIsKnownByItsExtensionOnly) {
    const std::u16string path = file("a.txt");
    drop({path});
    // While the file exists its type has a description of its own; later it is made from the
    // extension.
    EXPECT_FALSE(cells(2).at(0).starts_with("TXT"));
    ASSERT_TRUE(DeleteFile(path));
    view().ShowFolder(u"\\");
    const auto isKnown = [&] { return cells(2).at(0).starts_with("TXT"); };
    // The type may arrive after the row, so this waits in steps of 100 ms, for 10 seconds of
    // desktop time at most.
    for (int i = 0; i < 100 && !isKnown(); ++i) desktop.passTime(100);
    EXPECT_TRUE(isKnown()) << cells(2).at(0);
}

TEST_F(FileViewTest, SortsByTheTitleThatIsClicked) {
    file("z/inside");
    drop({file("a 2", std::string(9000, 'x')), file("A 10"), launcher.folder.path(u"z")});
    // Names are compared without case and with digits as numbers, so 2 comes before 10. The first
    // click on the name reverses everything, folders included; by size the 9000 bytes come first
    // and the folder last.
    EXPECT_EQ(cells(), (Texts{"z", "a 2", "A 10"}));
    clickTitle(0);
    EXPECT_EQ(cells(), (Texts{"A 10", "a 2", "z"}));
    clickTitle(1);
    EXPECT_EQ(cells(), (Texts{"a 2", "A 10", "z"}));
}

TEST_F(FileViewTest, RemovesWhatTheProjectGivesUp) {
    drop({file("a.txt"), file("stays.txt")});
    view().SetBootablePath(file("boot.img"));
    // The boot image is no ordinary file of the project, yet it is listed and sorted among them.
    // Its label cannot be edited.
    EXPECT_EQ(cells(), (Texts{"a.txt", "Boot image", "stays.txt"}));
    EXPECT_FALSE(list().editLabel(1));

    desktop.tap('A', {VK_CONTROL});
    boxes.willPress({IDNO, IDYES});
    desktop.tap(VK_DELETE);
    EXPECT_EQ(cells().size(), 3u);

    // The project refuses to remove what it has lost behind the view's back.
    files->RenameFile(u"\\stays.txt", u"other.txt");
    // Ctrl+A still holds after the first answer was no. This time two rows go, and the one that
    // the project no longer knows by that name stays.
    desktop.tap(VK_DELETE);
    EXPECT_EQ(cells(), Texts{"stays.txt"});
    EXPECT_NE(boxes.take().back().find("“stays.txt” could not be removed"), std::string::npos);
    EXPECT_FALSE(holds(u"\\a.txt") || offers(FolderToolbar::kDelete));
    EXPECT_EQ(view().bootablePath(), u"");
}

TEST_F(FileViewTest, TheMenuOfAFolderPastesIntoIt) {
    files->AddFolder(u"\\a", FAT_Directory, 0, 0);
    // The folder was added to the project directly, so the list has to be filled again to show it.
    view().ShowFolder(u"\\");
    desktop.copyFiles({file("b.txt")});
    // Set up beforehand, because the click does not return while the menu is open. The key then
    // chooses the paste command.
    desktop.then([&] { desktop.type(u"p"); });
    desktop.click(placeOf(0), MouseButton::right);
    EXPECT_TRUE(holds(u"\\a\\b.txt"));
}

TEST(FileViewMenu, SubmenusNestAndFollowTheSelection) {
    using namespace file_view;
    // Starts at 1 because 0 is refused as a command, as checked below.
    enum { kSend = 1, kDisc, kBurn, kMail };
    constexpr unsigned kEither = kOneFile | kOneFolder;
    FileViewMenu menu;
    EXPECT_TRUE(menu.AddMenuItem({kSend, u"Send", kEither, false, true}));
    EXPECT_TRUE(menu.AddMenuItem({kDisc, u"Disc", kEither, false, true}, kSend));
    EXPECT_TRUE(menu.AddMenuItem({kBurn, u"Burn", kEither}, kDisc));
    EXPECT_TRUE(menu.AddMenuItem({kMail, u"Mail", kOneFile}, kSend));
    EXPECT_FALSE(menu.AddMenuItem({kBurn, u"Below a command", kEither}, kMail));
    EXPECT_FALSE(menu.AddMenuItem({0, u"No command", kEither, false, true}));

    const Menu ofFile = menu.BuildContextMenu(kOneFile);
    EXPECT_EQ(ofFile.items().size(), 1u);
    EXPECT_TRUE(ofFile.popupAt(0).find(kMail));
    EXPECT_TRUE(ofFile.popupAt(0).popupAt(0).find(kBurn));
    // “Mail” is for files only, so “Disc” alone is left under “Send” for a folder.
    EXPECT_EQ(menu.BuildContextMenu(kOneFolder).popupAt(0).items().size(), 1u);
    EXPECT_TRUE(menu.BuildContextMenu(kNothing).items().empty());
}

}  // namespace
}  // namespace tovan::launcher
