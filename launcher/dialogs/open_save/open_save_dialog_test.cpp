/*
 * Drives the open, save and folder dialogs with simulated mouse and keyboard input on a
 * MemoryDesktop, against files in a temporary folder. The dialogs are modal, so act queues the
 * steps before open or save makes the blocking call, and they run while the dialog is up. Listings
 * and decisions arrive later than the input that causes them, so the helpers pump messages until
 * the state they need is reached. One OpenSaveDialog serves a whole test, so a later call sees the
 * file name and filter index an earlier one left.
 */
#include "launcher/dialogs/open_save/open_save_dialog.h"

#include <gmock/gmock.h>

#include "launcher/core/config/settings.h"
#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/open_save/chooser_dlg.h"
#include "launcher/testing/dialog_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/path_text.h"
#include "platform/controls/combo_box.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/shown_path.h"
#include "platform/system/temporary_files.h"
#include "platform/testing/second_disk.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/window/keys.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {
namespace {

using enum ChooserDlg::Control;
using testing::ElementsAre;
using Paths = std::vector<std::u16string>;

// Type 0 is Music and type 1 is All files. The capitals in *.MP3 must still match "b side.mp3".
constexpr std::u16string_view kMusic = u"Music|*.MP3;*.flac|All files|*.*|";

class ChoosingFiles : public testing::Test {
  protected:
    ChoosingFiles() {
        // Each name has its part: notes.txt fails the Music filter, .secret.mp3 is hidden,
        // "Anthem" and "b side" differ in case for sorting, and "what?.mp3" holds a character that
        // Windows forbids in names.
        for (const char* name : {"b side.mp3", "Anthem.flac", "notes.txt", ".secret.mp3",
                                 "Live/what?.mp3", "Studio/take.mp3"}) {
            folder.write(name, name);
        }
    }

    /// Steps that leave the dialog open have cancelled it.
    void act(std::function<void()> steps) {
        // The window is taken before the steps run, since they may bring up others. A dialog that
        // has chosen nothing by the end is closed here, or the modal call would not return and the
        // test would hang.
        desktop.then([this, steps] {
            const HWND dialog = GetActiveWindow();
            rows();
            steps();
            waitForDecision(dialog);
            if (!CWindowImpl::of<ChooserDlg>(dialog)->chosen().empty()) return;
            SendMessage(dialog, WM_CLOSE);
        });
    }
    Paths open(DWORD flags, std::function<void()> steps) {
        act(std::move(steps));
        // GetOpenFileNames appends to the vector, so each call starts with a new one.
        Paths paths;
        const bool chosen =
            dialog.GetOpenFileNames({}, {}, kMusic, start, {}, kUsualFileFlags | flags, paths);
        EXPECT_EQ(chosen, !paths.empty());
        return paths;
    }
    std::u16string save(std::u16string_view filter, std::function<void()> steps, DWORD flags = 0) {
        act(std::move(steps));
        // GetSaveFileName sets the path only when it succeeds, so a cancelled dialog gives an
        // empty string here.
        std::u16string path;
        dialog.GetSaveFileName({}, {}, filter, start, {}, kUsualFileFlags | flags, path);
        return path;
    }

    template <class Condition>
    static void waitFor(Condition holds) {
        // Messages are pumped before each check, because the answers awaited are delivered by the
        // message loop. A timeout fails the test but does not stop it.
        EXPECT_TRUE(waitUntil([&] { return MessageLoop::pump(0) && holds(); }));
    }
    static void waitForDecision(HWND dialog) {
        waitFor([=] { return !CWindowImpl::of<ChooserDlg>(dialog)->isDeciding(); });
    }
    /// Once the folder is read.
    static std::vector<std::string> rows() {
        waitForDecision(GetActiveWindow());
        // While the folder is being read, the label over the list begins with "Reading"; the rows
        // seen before that ends may be incomplete.
        waitFor([] { return !GetWindowText(control(kNote)).starts_with(u"Reading"); });
        const ListView list(control(kFiles));
        std::vector<std::string> names;
        for (int row = 0; row < list.itemCount(); ++row)
            names.push_back(toUtf8(list.itemText(row)));
        return names;
    }
    static POINT at(std::string_view name) {
        const auto names = rows();
        // A name that is not listed gives the row after the last one, which has no rectangle to
        // click.
        const auto row = static_cast<int>(std::ranges::find(names, name) - names.begin());
        const RECT label = ListView(control(kFiles)).itemRect(row, LVIR_LABEL).value();
        // Five pixels inside the corner, so that the click falls on the label and not on its edge.
        return ClientToScreen(control(kFiles), label.origin() + POINT{5, 5});
    }
    void select(std::initializer_list<std::string_view> names) {
        // With Ctrl held, each click adds a row to the selection instead of replacing it. Naming a
        // row that is already selected would take it out again.
        desktop.pressKey(VK_CONTROL);
        for (const std::string_view name : names) desktop.click(at(name));
        desktop.releaseKey(VK_CONTROL);
    }
    void enter(std::u16string_view text) {
        desktop.type(text);
        desktop.tap(VK_RETURN);
    }
    /// Confirms the name, and answers the box that comes up.
    void enterAndAnswer(std::u16string_view text, int button) {
        const HWND asking = GetActiveWindow();
        enter(text);
        // There may be no active window for a moment while the box comes up, so null does not
        // count as the box.
        waitFor([&] { return GetActiveWindow() && GetActiveWindow() != asking; });
        SendMessage(GetActiveWindow(), WM_COMMAND, button);
        // Later steps use GetActiveWindow to find the dialog, so it must be active again before
        // they go on.
        waitFor([&] { return GetActiveWindow() == asking; });
    }
    static void chooseType(int index) {
        // Selecting an entry by message sends no CBN_SELCHANGE, so the dialog is told separately,
        // as if the user had chosen it.
        ComboBox(control(kType)).select(index);
        SendMessage(GetActiveWindow(), WM_COMMAND, MAKELONG(kType, CBN_SELCHANGE),
                    control(kType).lparam());
    }

    MemoryDesktop desktop;
    SuiteTexts texts;
    const TemporaryFolder folder;
    // Members are initialised in the order of their declaration, so this has to stay below folder.
    std::u16string start = folder.path(u"");
    OpenSaveDialog dialog;
};

TEST_F(ChoosingFiles, ListsFoldersFirstAndThenWhatWasAskedFor) {
    open(0, [&] {
        keepDialogPicture(desktop, "open");
        EXPECT_EQ(GetWindowText(control(kLocation)), shownPath(start));
        // Case does not count in the order, else "b side.mp3" would still follow "Anthem.flac" but
        // fail to precede "notes.txt" in the reversed list below.
        EXPECT_THAT(rows(), ElementsAre("Live", "Studio", "Anthem.flac", "b side.mp3"));
        EXPECT_FALSE(IsWindowEnabled(control(IDOK)));
        chooseType(1);
        clickOn(desktop, control(kHidden));
        EXPECT_THAT(rows(), testing::IsSupersetOf({".secret.mp3", "notes.txt"}));
        clickOn(desktop, control(kHidden));
        // A click on the header reverses the names within the folders and within the files, but
        // the folders stay on top.
        clickOn(desktop, ListView(control(kFiles)).header());
        EXPECT_THAT(rows(),
                    ElementsAre("Studio", "Live", "notes.txt", "b side.mp3", "Anthem.flac"));

        const RECT before = GetPlace(control(kFiles));
        MoveWindow(GetActiveWindow(), GetWindowRect(GetActiveWindow()).grownBy(50, 30));
        // The list takes up the whole growth of the window, 50 across and 30 down.
        EXPECT_EQ(GetPlace(control(kFiles)).size(), before.grownBy(50, 30).size());
        keepDialogPicture(desktop, "open-larger");
    });
}

TEST_F(ChoosingFiles, WhatLeadsToASilentDiskHidesNothingElse) {
    folder.write("Nas/Images/holiday.mp3");
    std::filesystem::create_symlink("Nas/Images", folder.host() / "Disc Images");
    std::filesystem::create_symlink("Nas/Images/holiday.mp3", folder.host() / "holiday.mp3");
    const SleepingDisk nas(folder.host() / "Nas");
    open(0, [&] {
        // While the disk sleeps, nobody can tell whether the link holiday.mp3 leads to a file or a
        // folder, so it is sorted among the folders.
        EXPECT_THAT(rows(), ElementsAre("Disc Images", "holiday.mp3", "Live", "Nas", "Studio",
                                        "Anthem.flac", "b side.mp3"))
            << "what is there, nobody knows yet";
        select({"b side.mp3"});
        waitFor([] { return GetWindowText(control(kName)) == u"b side.mp3"; });
        nas.wakeUp();
        // Now known to be a file, the link moves from the second row to the last.
        waitFor([] { return rows().back() == "holiday.mp3"; });
        EXPECT_EQ(GetWindowText(control(kName)), u"b side.mp3");
        // The selection follows the name and not the row: "b side.mp3" was row 6 and is row 5 once
        // holiday.mp3 has left the rows above it.
        EXPECT_EQ(ListView(control(kFiles)).nextItem(-1, LVNI_SELECTED), 5);
    });
}

TEST_F(ChoosingFiles, FitsOnASmallScreen) {
    MemoryDesktop small({819, 614});
    // These steps are queued on the small desktop, so act, which uses the fixture's desktop,
    // cannot be used and the dialog is closed by hand.
    small.then([&] {
        const HWND shown = GetActiveWindow();
        // Uniting the work area with the window leaves it unchanged only if the window lies wholly
        // inside.
        EXPECT_EQ(GetWorkArea().united(GetWindowRect(shown)), GetWorkArea());
        EXPECT_LT(controlPlace(shown, IDCANCEL).right, GetClientRect(shown).right);
        keepDialogPicture(small, "open-small");
        SendMessage(shown, WM_CLOSE);
    });
    Paths paths;
    dialog.GetOpenFileNames({}, {}, kMusic, start, {}, kUsualFileFlags, paths);
}

TEST_F(ChoosingFiles, IsDoneByMouseOrByKeyboardAlone) {
    const std::u16string odd = fromHostPath((folder.host() / "Live/what?.mp3").native());
    EXPECT_THAT(open(0,
                     [&] {
                         desktop.doubleClick(at("Live"));
                         desktop.doubleClick(at("what?.mp3"));
                     }),
                ElementsAre(odd));
    EXPECT_THAT(open(0,
                     [&] {
                         // Shift+Tab goes from the name field to the list, where Home marks "Live"
                         // and Return opens it.
                         desktop.tap(VK_TAB, {VK_SHIFT});
                         desktop.tap(VK_HOME);
                         desktop.tap(VK_RETURN);
                         EXPECT_THAT(rows(), ElementsAre("what?.mp3"));
                         desktop.tap(VK_BACK);
                         // Waits for the parent folder to be read again, since End would otherwise
                         // go to the last row of the old listing.
                         rows();
                         desktop.tap(VK_END);
                         desktop.tap(VK_RETURN);
                     }),
                ElementsAre(folder.path(u"b side.mp3")));
    // The detour through Studio is resolved, so the result equals that of the double clicks.
    EXPECT_THAT(open(0, [&] { enter(u"Studio/../Live/what?.mp3"); }), ElementsAre(odd));
}

TEST_F(ChoosingFiles, CompletesTypedPathsAndRefusesWhatIsNotThere) {
    const std::u16string shown = shownPath(start);
    const auto nameBecomes = [](const std::u16string& name) {
        waitFor([&] { return GetWindowText(control(kName)) == name; });
    };
    EXPECT_THAT(open(0,
                     [&] {
                         enterAndAnswer(u"gone.mp3", IDOK);
                         // The refused name is still in the field, and typing over the selection
                         // replaces it.
                         Edit(control(kName)).selectAll();
                         desktop.type(shown + u"/St");
                         nameBecomes(shown + u"/Studio/");
                         // Tab accepts the proposed "Studio/" and puts the caret behind it, so the
                         // next letter goes on inside that folder.
                         desktop.tap(VK_TAB);
                         desktop.type(u"t");
                         nameBecomes(shown + u"/Studio/take.mp3");
                         // Backspace removes the proposed "ake.mp3" and no new proposal comes, so
                         // "t" stays. The "a" typed next makes "ta", which is completed to
                         // take.mp3 again.
                         desktop.tap(VK_BACK);
                         EXPECT_EQ(GetWindowText(control(kName)), shown + u"/Studio/t");
                         enter(u"a");
                     }),
                ElementsAre(folder.path(u"Studio\\take.mp3")));
}

TEST_F(ChoosingFiles, TakesSeveralFilesAndFoldersAsFarAsItMay) {
    const auto three = [&] {
        select({"Live", "Studio", "b side.mp3"});
        keepDialogPicture(desktop, "open-several");
        clickOn(desktop, control(IDOK));
    };
    const std::u16string file = folder.path(u"b side.mp3");
    // BFFDT_ALLOWFOLDERSELECT permits several items even without OFN_ALLOWMULTISELECT.
    EXPECT_THAT(open(BFFDT_ALLOWFOLDERSELECT | BFFDT_HIDECOMBO, three),
                ElementsAre(folder.path(u"Live"), folder.path(u"Studio"), file));
    EXPECT_THAT(open(OFN_ALLOWMULTISELECT,
                     [&] {
                         select({"Live", "Studio", "b side.mp3"});
                         // Without folder selection, the two folders drop out and the file alone
                         // is named.
                         EXPECT_EQ(GetWindowText(control(kName)), u"b side.mp3");
                         clickOn(desktop, control(IDOK));
                     }),
                ElementsAre(file));
    // With BFFDT_DISABLEADD the same selection is not accepted, and act closes the dialog.
    EXPECT_THAT(open(BFFDT_ALLOWFOLDERSELECT | BFFDT_DISABLEADD, three), ElementsAre());
    // Quoted names are separate files, returned in the order typed. notes.txt is accepted although
    // the Music filter does not list it.
    EXPECT_THAT(open(OFN_ALLOWMULTISELECT, [&] { enter(u"\"notes.txt\" \"b side.mp3\""); }),
                ElementsAre(folder.path(u"notes.txt"), file));
}

TEST_F(ChoosingFiles, SavingKeepsATypeThatAFilterNamesAndAddsTheChosenOneToAllElse) {
    constexpr std::u16string_view kImages = u"GI image|*.gi|ISO image|*.iso|";
    // Filter, typed name and saved name. "Mix 1.5" gets .zembo because .5 is no type of the
    // filter, a doubled .zembo is reduced to one, and data.iso is kept because the second filter
    // names its type although the first is chosen.
    const std::u16string_view cases[][3] = {
        {u"Projects|*.zembo|", u"mix", u"mix.zembo"},
        {u"Projects|*.zembo|", u"MIX.ZEMBO", u"MIX.ZEMBO"},
        {u"Projects|*.ZEMBO|", u"Mix 1.5", u"Mix 1.5.zembo"},
        {u"Projects|*.zembo|", u"grill.zembo.zembo", u"grill.zembo"},
        {kImages, u"data.iso", u"data.iso"},
        {kImages, u"Tour vol. 2", u"Tour vol. 2.gi"},
        {u"All|*.*|", u"mix", u"mix"},
        {u"Playlists|*.m3u;*.m3u8|", u"mix", u"mix.m3u"},
        // Not completed to the file that is there.
        {u"Texts|*.txt|", u"note", u"note.txt"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(save(each[0], [&] { enter(each[1]); }), folder.path(each[2]));
    }
    EXPECT_EQ(save(kMusic, [&] { enterAndAnswer(u"gone/mix", IDOK); }), u"");
    // Answering No goes back to the dialog with nothing chosen, so act cancels it and the path
    // stays empty.
    EXPECT_EQ(
        save(
            u"Texts|*.txt|", [&] { enterAndAnswer(u"notes.txt", IDNO); }, OFN_OVERWRITEPROMPT),
        u"");
}

TEST_F(ChoosingFiles, TheButtonSaysWhenItOnlyOpensAFolder) {
    save(kMusic, [&] {
        const std::u16string usual = GetWindowText(control(IDOK));
        select({"Live"});
        waitFor([] { return GetWindowText(control(IDOK)) == u"Open"; });
        // In this state OK enters Live instead of saving, and the usual caption returns once no
        // folder is selected.
        clickOn(desktop, control(IDOK));
        EXPECT_THAT(rows(), ElementsAre("what?.mp3"));
        waitFor([&] { return GetWindowText(control(IDOK)) == usual; });
    });
}

TEST_F(ChoosingFiles, SavingOffersAnotherFolderWhereThatOfTheFileHasGone) {
    // The search climbs from the missing folder to its parents and then tries the last and the
    // usual folder. Which one serves depends on the machine, so the test checks just the name and
    // that files can be made there.
    start = u"C:\\proc\\stick";
    dialog.SetFileName(u"C:\\proc\\stick\\mix.zembo");
    const auto saved = save(u"Projects|*.zembo|", [&] { desktop.tap(VK_RETURN); });
    EXPECT_EQ(fileName(saved), u"mix.zembo");
    EXPECT_TRUE(canMakeFilesIn(parentFolder(saved))) << toUtf8(saved);
}

TEST_F(ChoosingFiles, SavingBeginsInNoEmptyPlaceOfADiskThatIsAway) {
    const SecondDisk stick(folder.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    start = folder.path(u"Stick");
    // Saving here while the stick is in makes its disk known, so that its absence is noticed after
    // unplug.
    EXPECT_EQ(save(kMusic, [&] { enter(u"new.mp3"); }), folder.path(u"Stick\\new.mp3"));
    stick.unplug();
    // The empty place of the stick is passed over, and the dialog begins in its parent.
    EXPECT_EQ(save(kMusic, [&] { enter(u"new.mp3"); }), folder.path(u"new.mp3"));
    const auto saveThere = [&](int answer) {
        return save(kMusic, [&, answer] {
            enter(u"Stick/new.mp3");
            // The question about the missing disk comes after the dialog has closed with a choice,
            // so its answer is queued as a further step; enterAndAnswer would wait for the dialog
            // to become active again.
            desktop.then([answer] { SendMessage(GetActiveWindow(), WM_COMMAND, answer); });
        });
    };
    EXPECT_EQ(saveThere(IDNO), u"");
    EXPECT_EQ(saveThere(IDYES), folder.path(u"Stick\\new.mp3"));
    EXPECT_EQ(save(kMusic, [&] { enter(u"new.mp3"); }), folder.path(u"Stick\\new.mp3"))
        << "it was chosen all the same";
}

TEST_F(ChoosingFiles, WhatWasOpenedIsMissedWithItsDisk) {
    const SecondDisk stick(folder.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    folder.write("Stick/song.mp3");
    start = folder.path(u"Stick");
    // Opening the file makes the disk of its folder known, so the folder is later reported as
    // disconnected and not simply as empty.
    EXPECT_THAT(open(0, [&] { enter(u"song.mp3"); }), ElementsAre(start + u"\\song.mp3"));
    stick.unplug();
    EXPECT_EQ(stateOfFolder(start), FolderState::disconnected);
}

TEST_F(ChoosingFiles, TheNameFollowsTheFileTypeWhichOnlyAConfirmedDialogKeeps) {
    constexpr std::u16string_view kImages = u"ISO image|*.iso|Raw image|*.bin|";
    dialog.SetFileName(u"disc.iso");
    // Nothing is confirmed here, so the change of type must leave the filter index at 0.
    save(kImages, [&] { chooseType(1); });
    EXPECT_EQ(dialog.filterIndex(), 0);
    EXPECT_EQ(save(kImages,
                   [&] {
                       chooseType(1);
                       EXPECT_EQ(GetWindowText(control(kName)), u"disc.bin");
                       SetWindowText(control(kName), u"Tour vol. 2");
                       chooseType(0);
                       // " 2" is no type of a filter, so .iso is added to it, whereas disc.iso has
                       // its ending replaced by .bin.
                       EXPECT_EQ(GetWindowText(control(kName)), u"Tour vol. 2.iso");
                       SetWindowText(control(kName), u"disc.iso");
                       chooseType(1);
                       desktop.doubleClick(at("Live"));
                       rows();
                       keepDialogPicture(desktop, "save");
                       clickOn(desktop, control(IDOK));
                   }),
              folder.path(u"Live\\disc.bin"));
    // The dialog counts from 1 and the list of types from 0, so the second type is 2 here and 1
    // below.
    EXPECT_EQ(dialog.filterIndex(), 2);
    save(kImages, [&] { EXPECT_EQ(ComboBox(control(kType)).selected(), 1); });
}

TEST_F(ChoosingFiles, AFolderCanBeMadeAndChosenAndIsRemembered) {
    act([&] {
        EXPECT_THAT(rows(), ElementsAre("Live", "Studio"));
        keepDialogPicture(desktop, "folder");
        desktop.type(shownPath(folder.path(u"Live")));
        // Queued before the click, because the dialog for the new folder is modal and the step has
        // to run inside it.
        desktop.then([&] { enter(u"Backups"); });
        clickOn(desktop, control(kNewFolder));
        clickOn(desktop, control(IDOK));
    });
    // Neither part of this path exists, so the dialog climbs two levels and begins in the
    // temporary folder.
    std::u16string chosen = folder.path(u"gone\\long ago");
    EXPECT_TRUE(dialog.BrowseForFolder({}, {}, chosen));
    EXPECT_EQ(chosen, folder.path(u"Backups"));
    EXPECT_TRUE(std::filesystem::is_directory(folder.host() / "Backups"));

    // Without a wanted folder, the dialog begins in the last one used, which the confirmed choice
    // above has stored.
    start.clear();
    open(0, [&] { EXPECT_EQ(GetWindowText(control(kLocation)), shownPath(chosen)); });
}

TEST_F(ChoosingFiles, ReturnsAnAlbumInTheOrderOfItsNumbers) {
    Paths album;
    // Sorted as plain text, "10" would come before "2"; the dialog must compare the numbers.
    for (const char* song : {"1 Aria.mp3", "2 Variatio.mp3", "10 Variatio.mp3"})
        album.push_back(fromHostPath(folder.write(std::string("Bach/") + song).native()));
    start = folder.path(u"Bach");
    EXPECT_EQ(open(BFFDT_ALLOWFOLDERSELECT,
                   [&] {
                       rows();
                       desktop.tap('A', {VK_CONTROL});
                       desktop.tap(VK_RETURN);
                   }),
              album);
}

TEST_F(ChoosingFiles, ReturnsEveryFileOfALargeSelection) {
    // The names come to about 80,000 characters, more than a 16-bit length can count, so a result
    // passed through a text of limited size would lose files.
    constexpr int kCount = 3000;
    for (int i = 0; i < kCount; ++i)
        folder.write("Many/a rather long name " + std::to_string(i) + ".mp3");
    const Paths all = open(BFFDT_ALLOWFOLDERSELECT, [&] {
        desktop.tap('L', {VK_CONTROL});
        // A typed folder is entered, not returned, even though folders may be chosen here.
        enter(u"Many");
        rows();
        desktop.tap('A', {VK_CONTROL});
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(all.size(), kCount);
}

}  // namespace
}  // namespace tovan::launcher
