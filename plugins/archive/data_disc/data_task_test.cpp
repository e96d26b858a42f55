/*
 * Drives the data disc task from the outside: files are dropped on its list, keys and buttons are
 * pressed, a recording runs, and the image is read back as a set of "path=content" strings.
 * Answers to questions are queued with boxes.willPress or boxes.will before the step that asks,
 * and said() or boxes.take() checks afterwards what was shown. Between saving, loading and
 * recording, the tests change the originals in launcher.folder or the image itself. DataDisc holds
 * the steps that the tests share, and the fixtures derived from it begin with a shared disc,
 * folders to scan or another language.
 */
#include <fcntl.h>
#include <gmock/gmock-matchers.h>
#include <sys/stat.h>

#include <ctime>
#include <fstream>
#include <regex>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/tasks/task_properties.h"
#include "launcher/file_view/folder_browser.h"
#include "launcher/frames/full/suite_frame.h"
#include "outside/packet_writing/packet_writing.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/controls/button.h"
#include "platform/system/descriptor.h"
#include "platform/system/folders.h"
#include "platform/system/modules.h"
#include "platform/testing/fstab.h"
#include "platform/testing/privileges.h"
#include "platform/testing/test_clock.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "plugins/archive/commands.h"
#include "plugins/archive/quick_scan/quick_scan_messages.h"
#include "plugins/archive/testing/all_tasks_scene.h"

namespace tovan::ferrow {
namespace {

using Browser = launcher::file_view::FolderBrowser;
using Files = std::set<std::string>;
using Texts = std::vector<std::string>;
using recorder::Medium;

// Controls of the dialog that makes a disc bootable: the text of kStatus tells why an image is
// refused, and the command kFromFile makes the dialog look at the chosen file again after a test
// has changed it.
enum BootControl { kStatus = 1132, kFromFile = 1134 };
/// In the dialog that names files
constexpr int kFileList = 146;

// The helpers look the controls up on each call and keep no handles. Rows are counted as the list
// shows them, folders before files, so a row number used in a test depends on everything that was
// added, renamed or removed before it.
struct DataDisc : AllTasksScene {
    explicit DataDisc(std::u16string language = u"ENU")
        : AllTasksScene(kDataTaskClass, std::move(language)) {
        // Keeps the question about a DVD that stays open out of recordings that are about
        // something else. Tests of that warning store 1 themselves.
        store(u"ShowDVDAppendWarning", 0);
    }

    HWND view() const { return control(u"dataTask.viewManager"); }
    ListView list() const { return ListView(GetDlgItem(view(), Browser::kList)); }
    // Column 0 has the names, column 2 the dates and column 3 the locations, where a file that
    // comes from the loaded disc shows "On the disc". The result follows the order of the rows, so
    // a comparison with it checks the sorting too.
    Texts cells(int column = 0) const {
        Texts all;
        for (int row = 0; row < list().itemCount(); ++row) {
            all.push_back(toUtf8(list().itemText(row, column)));
        }
        return all;
    }
    // The row must exist, as its rectangle is used without a check. The point lies four pixels
    // inside the label: a label that begins at (20, 40) in the list gives (24, 44), which is then
    // converted to screen coordinates for the mouse.
    POINT placeOf(int row) const {
        const RECT label = *list().itemRect(row, LVIR_LABEL);
        return ClientToScreen(list(), {label.left + 4, label.top + 4});
    }
    // Types into whatever has the focus: the label of a row after F2, that of a new folder after
    // Ctrl+N, or the address box, which holds the name of the disc. Ctrl+A makes the text replace
    // the one that is there, and Return confirms it.
    void name(std::u16string_view text) {
        desktop.tap('A', {VK_CONTROL});
        desktop.type(text);
        desktop.tap(VK_RETURN);
    }
    // The path is stored before the notification, so that the task finds the new destination when
    // it is called. With "BROWSE" a file is asked for, and its choice has to be queued with
    // willChoose before.
    void choose(std::u16string_view destination) {
        ui().SetPropertyString(TPST_CurrentPath, destination);
        ui().SetString(TPST_CurrentPath, destination);
        launcher.tasks().NotifyCurrentTask(launcher::prop::kDestination);
    }
    /// The image of the disc.
    std::u16string record() {
        // What is streamed into the expectation is evaluated only if that fails. On success
        // boxes.take() does not run, and the messages are still there for the said() of the test.
        // CT_Complete_Done leaves the result pane, so that the next step meets an idle task.
        go();
        EXPECT_EQ(finish(), DLG_Complete) << paneText() << testing::PrintToString(boxes.take());
        settle();
        send(CT_Complete_Done);
        return discImage();
    }
    /// A disc with "first.txt" that takes more, and an empty project.
    std::u16string insertUsedDisc() {
        // A recording leaves its files in the project and is no saved project, so the button for a
        // new one asks about the changes, and No drops them. The image is then inserted again as a
        // medium, which gives the test a used disc beside an empty project.
        drop({file("first.txt", "one")}, list());
        const std::u16string image = record();
        boxes.willPress({IDNO});
        click(u"dataTask.newProject.button");
        EXPECT_TRUE(said({"save your changes"}));
        launcher.insert({.image = image});
        settle();
        return image;
    }
    /// Of a disc.
    static std::string nameOf(const std::u16string& image) {
        // The text needs a name of its own, because the matches point into it. The dot stops at
        // the end of the line, so the group holds the rest of the "Volume Id" line; without a
        // match the result is an empty string.
        const std::string info = xorriso(image, "-pvd_info");
        std::smatch name;
        std::regex_search(info, name, std::regex("Volume Id +: (.*)"));
        return name.str(1);
    }
    /// Discs that were begun in one second are taken for the same.
    static void makeOlder(const std::u16string& image) {
        // Opening with in and out keeps the content, where out alone would empty the image.
        // Sixteen sectors of 2048 bytes lie before the volume descriptor, and its creation date
        // begins at byte 813 of that, so the sixteen digits are written from byte 33581 on.
        std::fstream(toHostPath(image), std::ios::in | std::ios::out).seekp(16 * 2048 + 813)
            << "2019010112000000";
    }
    /// "Direct to disc" makes an ordinary disc of its own, and waits for the disk of `used`.
    void finishDirectDisc(const std::u16string& used) {
        // The sleeping folder keeps the work from ending, and DLG_Progress shows that it has
        // begun. The caller has to end the wait with setFaults({}). PluginScene::click is named
        // explicitly here, as in other places where the work that a click starts cannot end yet.
        select(kZelTaskClass);
        click(u"zelTask.format.button");
        ASSERT_TRUE(said({"formatted and ready"}));
        boxes.willPress({IDYES});
        setFaults({.sleepingFolder = parentFolder(used)});
        PluginScene::click(u"zelTask.makecompatible.button");
        ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
    }

    /// For a project that is on none yet.
    void continueDisc(std::u16string_view image) {
        // A project without a disc asks for an image, which is why the choice is queued first. The
        // button is disabled once the project is on a disc, so that serves as the sign of success.
        // The messages up to then are dropped, and a test that needs them must check them before.
        willChoose(image);
        click(u"dataTask.loadDisc.button");
        ASSERT_TRUE(
            comesTo([&] { return !IsWindowEnabled(control(u"dataTask.loadDisc.button")); }));
        boxes.take();
    }

    MemoryDesktop& desktop = launcher.desktop;
};

// Each change in the view has to reach the disc: a new name, a new folder, a drop on that folder,
// a removal from the root, a replaced file and the name of the disc itself.
TEST_F(DataDisc, RecordsWhatTheViewShows) {
    keep("data-disc-empty");
    drop({file("a.txt", "one"), file("b.txt", "two")}, list());
    EXPECT_TRUE(ui().project().isChanged());
    EXPECT_GT(ui().GetLong(TPLT_UsedKB), 0);

    desktop.click(placeOf(0));
    desktop.tap(VK_F2);
    name(u"Grüße.txt");
    desktop.tap('N', {VK_CONTROL});
    name(u"Letters");
    // The folder comes first, and the renamed file still stands before b.txt. In the next steps
    // row 0 is therefore Letters and row 2 is the b.txt of the root.
    ASSERT_EQ(cells(), (Texts{"Letters", "Grüße.txt", "b.txt"}));
    EXPECT_TRUE(ui().GetString(TPST_ActionStatus).starts_with(u"Folders: 1"));
    // Into the folder, and out of the root.
    drop({launcher.folder.path(u"b.txt")}, placeOf(0));
    desktop.click(placeOf(2));
    // The first Yes confirms that b.txt goes from the root. The second lets new/b.txt replace the
    // copy in Letters that was dropped there before, so the disc ends up with "newer" in that
    // place.
    boxes.willPress({IDYES, IDYES});
    desktop.tap(VK_DELETE);
    // The view asks about a taken name, although the project is another engine's.
    drop({file("new/b.txt", "newer")}, placeOf(0));
    EXPECT_TRUE(said({"remove the selection", "already has a file “b.txt”"}));
    SetFocus(GetDlgItem(view(), Browser::kAddressBox));
    name(u"Post");
    keep("data-disc");

    const std::u16string image = record();
    EXPECT_EQ(filesOn(image), (Files{"Grüße.txt=one", "Letters/b.txt=newer"}));
    EXPECT_EQ(nameOf(image), "Post");
    EXPECT_TRUE(ui().hasUnsavedProject()) << "A disc is no saved project.";
    EXPECT_TRUE(said({}));
}

// The new folder already has the name "a", so the file "a" is refused while the two others of the
// same drop are added. The folder stays empty and does not appear among the recorded files.
TEST_F(DataDisc, AddsAllOfADropButWhatItNames) {
    SetFocus(list());
    desktop.tap('N', {VK_CONTROL});
    name(u"a");
    drop({file("a", "one"), file("bb.txt", "two"), file("Foto.jpg", "three")}, list());
    EXPECT_EQ(cells(), (Texts{"a", "bb.txt", "Foto.jpg"}));
    EXPECT_TRUE(said({"could not be added to the project"}));
    EXPECT_EQ(filesOn(record()), (Files{"bb.txt=two", "Foto.jpg=three"}));
    // What was refused at the drop is no part of the project, so the recording has nothing to ask
    // about it.
    EXPECT_TRUE(said({})) << "Its user knows already.";
}

// The file for the second session is dropped before the disc is loaded, so loading has to join the
// content of the disc with what the project already holds.
TEST_F(DataDisc, AddsASecondSession) {
    const std::u16string used = insertUsedDisc();
    ASSERT_EQ(cells(), Texts());
    drop({file("second.txt", "two")}, list());
    continueDisc(used);
    EXPECT_EQ(cells(), (Texts{"first.txt", "second.txt"}));
    EXPECT_EQ(cells(3).at(0), "On the disc");
    EXPECT_FALSE(IsWindowEnabled(control(u"dataTask.makeBootable.button")));

    // Another destination would end the project.
    boxes.willPress({IDNO});
    choose(u"BROWSE");
    EXPECT_TRUE(said({"want to stop"}));
    // With No the project stays on its disc, and the destination that was already set to "BROWSE"
    // has to be put back to the drive.
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), launcher.drivePath());

    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "second.txt=two"}));
    // As after any recording, the project stays.
    EXPECT_EQ(cells(), Texts{"second.txt"});
    EXPECT_TRUE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));

    // It is no copy of that disc.
    go();
    EXPECT_TRUE(said({"This project adds to"}));
    // Who has chosen a new one and got none is asked again.
    setFaults({.writeErrorAfter = 0});
    // No asks for a new disc instead of the known one, and the write error at the very beginning
    // makes that attempt fail.
    boxes.willPress({IDNO});
    go();
    EXPECT_EQ(finish(), DLG_Error);
    send(CT_Error_Cancel);
    go();
    // Two messages have come together since the last check: the one that was answered with No
    // before the failed recording, and the one of the attempt after it. A No that has led to no
    // disc does not count as an answer for later.
    EXPECT_TRUE(said({"This project adds to", "This project adds to"}));
}

// A disc that cannot take the project must leave it untouched, which is checked from all sides:
// the rows, the typed name, the button, the file of the project and its saved state.
TEST_F(DataDisc, ADiscWithTooLittleRoomTakesNothingFromTheProject) {
    const std::u16string used = insertUsedDisc();
    const std::u16string film = file("film", "");
    // This sets just the length. The file counts as 900,000,000 bytes, more than the disc has room
    // for, without a test that has to write them.
    resize_file(launcher.folder.host() / "film", 900'000'000);
    drop({film, file("letter", "Dear all")}, list());
    SetFocus(GetDlgItem(view(), Browser::kAddressBox));
    name(u"Summer");
    const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
    const std::u16string project = launcher.folder.path(u"project.zembo");
    // Saved before the disc is tried, so that file() and hasUnsavedProject() show afterwards
    // whether the refused disc has changed anything.
    ASSERT_EQ(launcher.tasks().saveProject(task, project), launcher::SaveResult::saved);
    willChoose(used);
    click(u"dataTask.loadDisc.button");
    settle();
    EXPECT_THAT(boxes.take().back(), testing::HasSubstr("too little room"));
    EXPECT_EQ(cells(), (Texts{"film", "letter"}));
    EXPECT_EQ(GetWindowText(GetDlgItem(view(), Browser::kAddressBox)), u"Summer");
    EXPECT_TRUE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));
    EXPECT_EQ(ui().project().file(), project);
    EXPECT_FALSE(ui().hasUnsavedProject());

    // One that was continued knows its disc, whether that can be loaded or not.
    send(CT_New);
    continueDisc(used);
    drop({film}, list());
    // Saved while the disc is loaded and the film is added, so the saved project refers to that
    // disc. When it is opened, the disc is tried again and refused, and the film alone remains in
    // the list.
    const std::u16string continuing = launcher.folder.path(u"continuing");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(continuing))));
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(continuing))));
    EXPECT_TRUE(said({"too little room"}));
    EXPECT_EQ(cells(), Texts{"film"});
    // Whichever of the two is answered, nothing is recorded and the film stays in the project.
    for (const int answer : {IDYES, IDCANCEL}) {
        boxes.willPress({answer});
        go();
        EXPECT_EQ(finish(), DLG_None);
        settle();
        EXPECT_THAT(boxes.take().front(), testing::HasSubstr("This project adds to"));
        EXPECT_EQ(cells(), Texts{"film"});
    }
}

// Opening a project that fails halfway must not cost the user the one that is open. The first
// attempt is given up during a wait, and the project with its loaded disc has to be as before; the
// second one succeeds and replaces both.
TEST_F(DataDisc, AProjectGivesWayOnlyToOneThatCanBeOpened) {
    file("Photos/a", "one");
    drop({launcher.folder.path(u"Photos")}, list());
    const std::u16string other = launcher.folder.path(u"other");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(other))));
    send(CT_New);
    continueDisc(insertUsedDisc());
    drop({file("second.txt", "two")}, list());

    // Whoever looks at a folder's disk reads the table of disks, and nobody writes into this one.
    const std::string disks = launcher.folder.host() / "disks";
    // Opening a pipe for reading blocks until somebody opens it for writing. With the pipe as the
    // table of disks, loading the project therefore hangs at a known point for as long as the test
    // wants.
    ASSERT_EQ(mkfifo(disks.c_str(), 0600), 0);
    std::optional<Fstab> fstab(disks);
    // Queued before the load, because send() does not come back while that waits. The command
    // reaches the window that is active then and ends the wait.
    desktop.then([&] { PostMessage(GetActiveWindow(), WM_COMMAND, IDOK); });
    EXPECT_FALSE(send(CT_LoadProject, VARIANT(BSTR(other)))) << "Its user has not waited.";
    fstab.reset();
    // Opening the pipe for writing releases the reader that is still blocked, and the temporary
    // closes it at once, so that reader meets the end of the file. With O_NONBLOCK the call fails
    // instead of hanging if no reader is left.
    Descriptor(open(disks.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC));
    EXPECT_EQ(cells(), (Texts{"first.txt", "second.txt"}));
    EXPECT_EQ(cells(3).at(0), "On the disc");

    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(other))));
    EXPECT_EQ(cells(), Texts{"Photos"});
    EXPECT_TRUE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));
}

/// A project knows what its disc has got from it. Who has removed that there may have meant it.
TEST_F(DataDisc, WhatWasRemovedFromItsDiscComesBackOnlyIfItsUserSaysSo) {
    for (const char* const path : {"Photos/a", "Photos/b", "Letters/c"}) file(path, "old");
    // Folders come first and are sorted, so the rows are Letters, Photos and plan. The row numbers
    // below count on that.
    drop({launcher.folder.path(u"Photos"), launcher.folder.path(u"Letters"), file("plan", "plan")},
         list());
    const std::u16string image = record();
    const std::u16string project = launcher.folder.path(u"project");
    const auto save = [&] { ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project)))); };
    // Starts from the saved file each time, so whatever was done after the last save() is
    // forgotten. The project knows its disc, and the button loads that without a choice of file.
    const auto reopen = [&] {
        send(CT_New);
        ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
        click(u"dataTask.loadDisc.button");
        ASSERT_FALSE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));
    };
    // Changes the disc without the knowledge of the saved project: a new project continues the
    // same image and removes one row. The removal reaches the disc with the next recording, which
    // the caller has to start.
    const auto removeByAnotherProject = [&](int row) {
        send(CT_New);
        continueDisc(image);
        desktop.click(placeOf(row));
        boxes.willPress({IDYES});
        desktop.tap(VK_DELETE);
        EXPECT_TRUE(said({"remove the selection"}));
    };
    save();
    removeByAnotherProject(0);
    ASSERT_EQ(cells(), (Texts{"Photos", "plan"}));
    desktop.click(placeOf(1));
    desktop.tap(VK_F2);
    name(u"plans");
    Files files{"Photos/a=old", "Photos/b=old", "plans=plan"};
    ASSERT_EQ(filesOn(record()), files);

    reopen();
    boxes.willPress({IDCANCEL});
    go();
    EXPECT_EQ(finish(), DLG_None);
    // The two are Letters/c, which was removed, and plan, which is called plans on the disc now.
    // Cancel records nothing, so the same question comes again with the next attempt.
    EXPECT_TRUE(said({"2 files of this project were removed or renamed in the disc image"}));
    // No leaves the disc as others have made it: Letters/c does not come back, plans keeps its
    // name, and just the new file is added.
    boxes.willPress({IDNO});
    drop({file("new", "new")}, list());
    files.insert("new=new");
    EXPECT_EQ(filesOn(record()), files);
    EXPECT_TRUE(said({"Letters/c"}));
    // Saves the answer with the project. That is why the question after the next reopen() names
    // "new" alone, and neither Letters/c nor plan.
    save();

    // The disc now shows Photos, new and plans, so row 1 is the file "new".
    removeByAnotherProject(1);
    record();
    // Another program need not keep the date by which the disc is known.
    std::fstream(toHostPath(image), std::ios::in | std::ios::out).seekp(16 * 2048 + 813)
        << std::string(16, '0');
    reopen();
    // Yes brings the removed file back, and the disc has again everything that was expected after
    // the recording before.
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), files);
    EXPECT_TRUE(said({"“new” was removed or renamed"}));
    reopen();
    record();
    EXPECT_TRUE(said({}));
}

// Till/b is left on the disc alone and Till/c nowhere, as another project has removed it from the
// image before both are deleted here. The two cases have to be told apart.
TEST_F(DataDisc, WhatIsNeitherOnItsDiscNorOnTheComputerIsMissing) {
    for (const char* const path : {"Till/a", "Till/b", "Till/c"}) file(path, "old");
    drop({launcher.folder.path(u"Till")}, list());
    const std::u16string image = record();
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    continueDisc(image);
    desktop.click(placeOf(0));
    desktop.tap(VK_RETURN);
    desktop.click(placeOf(2));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    ASSERT_EQ(filesOn(record()), (Files{"Till/a=old", "Till/b=old"}));

    for (const char* const gone : {"Till/b", "Till/c"})
        ASSERT_TRUE(std::filesystem::remove(launcher.folder.host() / gone));
    // Of another size, or it might be one of those under a new name.
    file("Till/d", "newer");
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    click(u"dataTask.loadDisc.button");
    boxes.take();
    // The first Yes asks for Till/c to be put back on the disc, the second accepts that this
    // cannot be done because the original is gone. Till/b needs no question, since the disc still
    // has it.
    boxes.willPress({IDYES, IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"Till/a=old", "Till/b=old", "Till/d=newer"}));
    EXPECT_TRUE(said({"“Till/c” was removed or renamed", "cannot be saved"}));

    boxes.willPress({IDCANCEL});
    go();
    EXPECT_EQ(finish(), DLG_None);
    // Now a new disc would lack Till/b, whose one copy is in the image. Cancel leaves everything
    // as it is.
    EXPECT_TRUE(said({"“Till/b” is only in"}));
}

// A loaded project refers to its image and not to the drive, so another task may use the recorder
// meanwhile. The image has to come back when the data task is selected again.
TEST_F(DataDisc, ALoadedDiscLeavesTheRecorderToOthers) {
    const std::u16string used = insertUsedDisc();
    continueDisc(used);
    drop({file("second.txt", "two")}, list());
    const auto& tasks = launcher.tasks();
    // The drive counts as free for the other task although the data task has a disc loaded.
    EXPECT_FALSE(tasks.findOtherUser(kZelTaskClass, launcher.drivePath()));

    select(kZelTaskClass);
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"formatted and ready"}));
    ASSERT_NE(discImage(), used);
    select(kDataTaskClass);
    EXPECT_TRUE(comesTo([&] { return discImage() == used; })) << "The bar names its disc.";
    EXPECT_EQ(cells(), (Texts{"first.txt", "second.txt"}));
    // Whatever is in by then
    launcher.insert({Medium::cdR});
    settle();
    // A blank disc was put in just before, but the session still goes to the image that the
    // project was loaded from.
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "second.txt=two"}));
    EXPECT_EQ(discImage(), used);
}

// The image is still being finished by the other task. Loading it has to wait for that, and must
// not disturb it either, which the closing message of the other task shows.
TEST_F(DataDisc, WaitsForADiscThatIsBeingFinishedAndHoldsItUpByNothing) {
    const std::u16string used = insertUsedDisc();
    finishDirectDisc(used);

    select(kDataTaskClass);
    willChoose(used);
    PluginScene::click(u"dataTask.loadDisc.button");
    ASSERT_TRUE(comesTo([&] { return paneText().find("Waiting for") != std::string::npos; }));
    // Clearing the faults lets the other task finish, and the waiting load goes on by itself
    // without another click.
    setFaults({});
    EXPECT_TRUE(comesTo([&] { return cells() == Texts{"first.txt"}; })) << paneText();
    boxes.take();
    select(kZelTaskClass);
    EXPECT_TRUE(said({"ordinary data disc now"}));
}

// The folder gets a second file after the drop. The status counts two files while the task is
// still waiting for its turn, so the folder has been read before the wait and not after it.
TEST_F(DataDisc, LooksAtItsFoldersBeforeItAwaitsItsTurn) {
    const std::u16string used = insertUsedDisc();
    file("Photos/a", "photo");
    drop({launcher.folder.path(u"Photos")}, list());
    finishDirectDisc(used);

    select(kDataTaskClass);
    file("Photos/b", "photo");
    go();
    EXPECT_TRUE(comesTo([&] { return paneText().find("Waiting for") != std::string::npos; }));
    EXPECT_THAT(toUtf8(ui().GetString(TPST_ActionStatus)), testing::HasSubstr("Files: 2"));
    setFaults({});
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(filesOn(discImage()), (Files{"Photos/a=photo", "Photos/b=photo"}));
    boxes.take();
}

// Two images exist: the one that the project was recorded to and an older one. With a blank disc
// in the drive the button has to take the project's own image, without asking and without regard
// to the drive.
TEST_F(DataDisc, ContinuesItsOwnDiscOrTheOneThatIsChosen) {
    const std::u16string used = insertUsedDisc();
    drop({file("second.txt", "two")}, list());
    const std::u16string own = record();
    ASSERT_NE(own, used);
    // As a recording that has failed leaves it.
    launcher.insert({recorder::Medium::cdR});
    settle();
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(cells(), Texts{"second.txt"});
    EXPECT_EQ(discImage(), own);

    boxes.willPress({IDNO});
    click(u"dataTask.newProject.button");
    boxes.take();
    // A new project has no disc of its own, so the button asks for a file. Escape closes that
    // choice, and the project stays empty and on no disc.
    boxes.will([&](HWND) { desktop.then([&] { desktop.tap(VK_ESCAPE); }); });
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(cells(), Texts());
    continueDisc(used);
    EXPECT_EQ(cells(), Texts{"first.txt"});
}

// With its own image gone, the project tells so and lets another file be chosen. That one is
// refused as well, and the project must come out of it unharmed.
TEST_F(DataDisc, LetsAnotherImageBeChosenWhenItsOwnIsGone) {
    drop({file("first.txt", "one")}, list());
    const std::u16string own = record();
    const std::u16string other = own + u" of a friend.iso";
    ASSERT_TRUE(CopyFile(own, other, true));
    ASSERT_TRUE(DeleteFile(own));
    // The message, the choice, why that is none, and no other choice.
    boxes.willPress({IDOK});
    willChoose(other);
    boxes.willPress({IDCANCEL});
    click(u"dataTask.loadDisc.button");
    settle();
    const std::vector<std::string> told = boxes.take();
    ASSERT_EQ(told.size(), 3u) << testing::PrintToString(told);
    EXPECT_THAT(told.front(), testing::HasSubstr("is not there any more"));
    EXPECT_THAT(told.back(), testing::HasSubstr("Nothing can be added to"));
    // One row is left, the project's own file, and the button is enabled: after the refused choice
    // the project is on no disc.
    EXPECT_EQ(cells(3).size(), 1u);
    EXPECT_TRUE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));
}

/// Whoever has pressed "Record" has not seen what is on it.
TEST_F(DataDisc, AddsToAnotherImageOnlyOnceItsUserHasSeenWhatIsInThere) {
    const std::u16string changed = insertUsedDisc();
    launcher.insert({Medium::cdR});
    settle();
    drop({file("other/first.txt", "other")}, list());
    const std::u16string other = record();
    ASSERT_NE(other, changed);
    // Both images are made within moments in this test. Another date keeps them from being taken
    // for the same disc.
    makeOlder(other);
    send(CT_New);
    continueDisc(changed);
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    EXPECT_TRUE(said({"remove the selection"}));
    drop({file("second.txt", "two")}, list());
    // Removes the file from the image and commits that as a session of its own, past the task. The
    // state that the project has loaded is out of date from here on.
    xorriso(changed, "-outdev '" + toHostPath(changed) + "' -rm /first.txt -- -commit");

    boxes.willPress({IDOK});
    willChoose(other);
    boxes.willPress({IDOK});
    go();
    EXPECT_EQ(finish(), DLG_None);
    const Texts told = boxes.take();
    ASSERT_EQ(told.size(), 3u) << testing::PrintToString(told);
    EXPECT_THAT(told.front(), testing::HasSubstr("changed by another program"));
    EXPECT_THAT(told.back(), testing::AllOf(testing::HasSubstr("The list now shows what is in"),
                                            testing::HasSubstr("do not come along")));
    // The first attempt has written nothing to the chosen image. The removal of first.txt was
    // meant for the former disc and is not carried over, so the file of that name in this image is
    // shown and kept.
    EXPECT_EQ(filesOn(other), Files{"first.txt=other"});
    EXPECT_EQ(cells(), (Texts{"first.txt", "second.txt"}));
    EXPECT_EQ(record(), other);
    EXPECT_TRUE(said({}));
    EXPECT_EQ(filesOn(other), (Files{"first.txt=other", "second.txt=two"}));
    // The former image is left as xorriso has made it, without its one file, and second.txt did
    // not get there.
    EXPECT_EQ(filesOn(changed), Files());
}

// Here the former image does not change but disappears after a recording. The user agrees to add
// to it, learns that it is gone and picks another, and that one is shown first instead of being
// written to.
TEST_F(DataDisc, AnotherImageInPlaceOfTheFormerOneIsSeenBeforeItIsAddedTo) {
    const std::u16string former = insertUsedDisc();
    launcher.insert({Medium::cdR});
    settle();
    drop({file("letter", "Dear all")}, list());
    const std::u16string other = record();
    makeOlder(other);
    send(CT_New);
    continueDisc(former);
    drop({file("second.txt", "two")}, list());
    ASSERT_EQ(record(), former);
    ASSERT_TRUE(DeleteFile(former));

    boxes.willPress({IDYES, IDOK});
    willChoose(other);
    boxes.willPress({IDOK});
    go();
    EXPECT_EQ(finish(), DLG_None);
    const Texts told = boxes.take();
    ASSERT_EQ(told.size(), 4u) << testing::PrintToString(told);
    EXPECT_THAT(told.front(), testing::HasSubstr("which is not loaded"));
    EXPECT_THAT(told.back(), testing::HasSubstr("The list now shows what is in"));
    EXPECT_EQ(filesOn(other), Files{"letter=Dear all"});
    // The second recording asks for no image any more, as the list already shows the chosen one.
    EXPECT_EQ(record(), other);
    EXPECT_EQ(filesOn(other), (Files{"letter=Dear all", "second.txt=two"}));
}

// The warning about an open DVD is switched on so that it could come first. The missing image has
// to be reported instead, and the project then goes on without a disc, with its own file alone.
TEST_F(DataDisc, ADiscThatIsGoneIsNotAskedAboutAsAnother) {
    store(u"ShowDVDAppendWarning", 1);
    const std::u16string used = insertUsedDisc();
    continueDisc(used);
    drop({file("second.txt", "two")}, list());
    ASSERT_TRUE(DeleteFile(used));
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(said({"is not there any more"}));
    EXPECT_EQ(cells(), Texts{"second.txt"});
    EXPECT_TRUE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));
}

// A file of the project is missing when the recording begins. No gives the recording up, but
// neither the disc nor the files that were to be added may be lost by that.
TEST_F(DataDisc, ACancelledSessionLeavesTheDiscLoaded) {
    continueDisc(insertUsedDisc());
    const std::u16string gone = file("gone.txt", "gone");
    drop({file("second.txt", "two"), gone}, list());
    ASSERT_TRUE(DeleteFile(gone));
    boxes.willPress({IDNO});
    go();
    EXPECT_EQ(finish(), DLG_None);
    settle();
    EXPECT_EQ(cells(), (Texts{"first.txt", "gone.txt", "second.txt"}));
    EXPECT_EQ(cells(3).at(0), "On the disc");
    boxes.take();

    // The file is there again, and the next recording takes it along. The disc was not loaded anew
    // in between, so it was still loaded after the cancelled session.
    file("gone.txt", "back");
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "gone.txt=back", "second.txt=two"}));
}

TEST_F(DataDisc, ADiscKeepsItsFileUnlessAnotherReplacesItForGood) {
    continueDisc(insertUsedDisc());
    // Puts a file over the first.txt of the disc and returns its path. Folder and content have the
    // same name, so replaceBy("removed") adds removed/first.txt with the content "removed", and
    // the row shows a location other than the disc.
    const auto replaceBy = [&](const std::string& content) {
        const std::u16string path = file(content + "/first.txt", content);
        boxes.willPress({IDYES});
        drop({path}, list());
        EXPECT_TRUE(said({"already has a file “first.txt”"}));
        EXPECT_NE(cells(3).at(0), "On the disc");
        return path;
    };
    replaceBy("removed");
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    EXPECT_TRUE(said({"remove the selection"}));
    // With its replacement removed, the file of the disc shows up again under the same name, and a
    // second removal would be needed to get rid of it.
    EXPECT_EQ(cells(), Texts{"first.txt"});
    EXPECT_EQ(cells(3), Texts{"On the disc"});

    replaceBy("renamed");
    SetFocus(list());
    desktop.tap(VK_HOME);
    desktop.tap(VK_F2);
    name(u"second.txt");
    // The renamed replacement no longer covers the file of the disc, so both are in the list.
    EXPECT_EQ(cells(), (Texts{"first.txt", "second.txt"}));

    // The replacement is deleted right after the drop. Yes records without it, and first.txt on
    // the disc keeps "one" because nothing has really taken its place.
    ASSERT_TRUE(DeleteFile(replaceBy("left out")));
    boxes.willPress({IDYES});
    const std::u16string image = record();
    EXPECT_TRUE(said({"cannot be saved"}));
    EXPECT_EQ(filesOn(image), (Files{"first.txt=one", "second.txt=renamed"}));
}

// A file that disappears during the recording must not be marked as recorded, or the next session
// would leave it out.
TEST_F(DataDisc, AFileThatVanishedWhileItWasRecordedIsRecordedByTheNextSession) {
    const std::u16string letter = file("letter", "Dear all");
    // The large file and the stall keep the recording busy until the letter has been deleted. The
    // percentage above zero shows that it is under way by then.
    setFaults({.stallsAfter = 1000});
    drop({file("a film", std::string(20'000'000, 'x')), letter}, list());
    go();
    ASSERT_TRUE(comesTo(
        [&] { return ui().progressPane().GetLong(launcher::progress_prop::kPercent) > 0; }));
    ASSERT_TRUE(DeleteFile(letter));
    setFaults({});
    EXPECT_EQ(finish(), DLG_Complete);
    settle();
    EXPECT_THAT(paneText(), testing::HasSubstr("no good copy"));
    send(CT_Complete_Done);
    file("letter", "Dear all");
    click(u"dataTask.loadDisc.button");
    ASSERT_EQ(cells(), (Texts{"a film", "letter"}));
    EXPECT_EQ(cells(3).at(0), "On the disc");
    // The film was recorded and belongs to the disc, while the letter is still just a file of the
    // project, so the next session has it to add.
    EXPECT_NE(cells(3).at(1), "On the disc");
    EXPECT_THAT(filesOn(record()), testing::Contains("letter=Dear all"));
}

// Two files and two folders differ in nothing but capital letters. They must stay apart in the
// project, on the disc, and once more when the disc is read back and the project is recorded to it
// again.
TEST_F(DataDisc, NamesThatDifferOnlyInCaseStayAsTheyAre) {
    const Files both{"Notes/Readme.txt=one", "Notes/README.TXT=two", "notes/a=three"};
    file("Notes/Readme.txt", "one");
    file("Notes/README.TXT", "two");
    file("notes/a", "three");
    drop({launcher.folder.path(u"Notes"), launcher.folder.path(u"notes")}, list());
    EXPECT_EQ(filesOn(record()), both);
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(cells(3), (Texts{"On the disc", "On the disc"}));
    EXPECT_EQ(filesOn(record()), both);
}

// The project is saved after its first disc, then another project is recorded to another disc.
// When the first one is opened again, its button has to find its own image without a choice of
// file, whatever was recorded last.
TEST_F(DataDisc, AProjectGoesOnWithItsOwnDisc) {
    drop({file("mine.txt", "one")}, list());
    const std::u16string own = record();
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    launcher.insert({Medium::dvdPlusR});
    settle();
    drop({file("other.txt", "two")}, list());
    ASSERT_NE(record(), own);

    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(cells(), Texts{"mine.txt"});
    EXPECT_EQ(discImage(), own);
}

// Project and disc both have Photos/a.jpg. It is recognised as the same file, so it is neither
// asked about nor recorded under a second name, and b.jpg is all that is added to the folder.
TEST_F(DataDisc, AddsNothingThatTheDiscHasAlready) {
    file("Photos/a.jpg", "one");
    drop({launcher.folder.path(u"Photos")}, list());
    const std::u16string image = record();
    launcher.insert({.image = image});
    settle();
    drop({file("Photos/b.jpg", "two")}, placeOf(0));
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(filesOn(record()), (Files{"Photos/a.jpg=one", "Photos/b.jpg=two"}));
}

TEST_F(DataDisc, ADiscGetsTheNewestVersionOfEachFile) {
    const auto edit = [&](const std::string& text) { file("Diary/diary.txt", text); };
    // Stands in for the helper of the fixture, which chooses an image. This project has a disc
    // already, and its button takes that one.
    const auto continueDisc = [&] {
        click(u"dataTask.loadDisc.button");
        EXPECT_EQ(cells(), Texts{"Diary"});
        EXPECT_FALSE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));
    };
    const auto recorded = [&] { return filesOn(record()); };
    // No lets the new version take the place of the one on the disc. Yes would keep both, the new
    // one under a numbered name.
    const auto replaced = [&] {
        boxes.willPress({IDNO});
        const Files files = recorded();
        EXPECT_TRUE(said({"“Diary/diary.txt” differs from the file"}));
        return files;
    };
    edit("first");
    drop({launcher.folder.path(u"Diary")}, list());
    // Changed between the drop and the recording: the disc gets the content of the moment of
    // recording, and there is no older version yet to ask about.
    edit("before it was recorded");
    EXPECT_EQ(recorded(), Files{"Diary/diary.txt=before it was recorded"});
    edit("and after that");
    continueDisc();
    // The changes are made at three moments, each of which has to be noticed: after the disc was
    // loaded, before it is loaded, and while the saved project is closed.
    edit("once the disc is loaded");
    EXPECT_EQ(replaced(), Files{"Diary/diary.txt=once the disc is loaded"});
    edit("before it is loaded");
    continueDisc();
    EXPECT_EQ(replaced(), Files{"Diary/diary.txt=before it is loaded"});

    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    edit("since the project was saved");
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    continueDisc();
    EXPECT_EQ(replaced(), Files{"Diary/diary.txt=since the project was saved"});
    EXPECT_TRUE(said({}));
}

/// A row of the project is a place on the disc, which its user names, and an original, whose
/// changes are news for just that place.
TEST_F(DataDisc, ARenamedFileKeepsItsPlaceWhateverBecomesOfItsOriginal) {
    // Each name stands for what happens to the original: one is edited, one is deleted, one is
    // exchanged for an older file, and one stays as it is.
    const std::vector<std::u16string> originals{u"edited", u"gone", u"other", u"same"};
    // Looks for the row by its name before each step, since a renamed row may stand elsewhere.
    // "early gone" becomes "early named gone".
    const auto renameAll = [&](std::u16string_view prefix) {
        for (const std::u16string& original : originals) {
            const Texts rows = cells();
            const std::string row = toUtf8(std::u16string(prefix) + original);
            desktop.click(placeOf(static_cast<int>(std::ranges::find(rows, row) - rows.begin())));
            desktop.tap(VK_F2);
            name(std::u16string(prefix) + u"named " + original);
        }
    };
    // Applies the three changes to both groups. The file that replaces "other" is dated 48 hours
    // back, so a newer date cannot be what gives the exchange away.
    const auto change = [&](const std::string& content) {
        for (const std::string prefix : {"early ", "late "}) {
            file(prefix + "edited", content);
            std::filesystem::remove(launcher.folder.host() / (prefix + "gone"));
            file("an older one", content);
            const auto older = launcher.folder.host() / "an older one";
            last_write_time(older, last_write_time(older) - std::chrono::hours(48));
            std::filesystem::rename(older, launcher.folder.host() / (prefix + "other"));
        }
    };
    std::vector<std::u16string> paths;
    Files disc;
    // The "early" files get their names before the first recording and the "late" ones while the
    // disc is loaded. Eight names are expected on the disc, each with its first content.
    for (const std::string prefix : {"early ", "late "}) {
        for (const std::u16string& original : originals) {
            paths.push_back(file(prefix + toUtf8(original), "first"));
            disc.insert(prefix + "named " + toUtf8(original) + "=first");
        }
    }
    // Four places change: "edited" and "other" in both groups. The deleted originals and the
    // untouched ones add nothing. The number goes behind the name, as in "late named other (2)".
    const auto changedOnDisc = [](const std::string& number, const std::string& content) {
        Files files;
        for (const char* const file :
             {"early named edited", "early named other", "late named edited", "late named other"})
            files.insert(file + number + '=' + content);
        return files;
    };
    drop(paths, list());
    renameAll(u"early ");
    record();
    click(u"dataTask.loadDisc.button");
    renameAll(u"late ");
    ASSERT_EQ(filesOn(record()), disc);
    ASSERT_TRUE(said({}));

    // Continued
    change("second");
    click(u"dataTask.loadDisc.button");
    // Yes keeps the versions of the disc and adds the changed ones beside them, with (2) behind
    // their names.
    boxes.willPress({IDYES});
    disc.merge(changedOnDisc(" (2)", "second"));
    EXPECT_EQ(filesOn(record()), disc);
    EXPECT_TRUE(said({"4 files differ"}));

    // From a saved project
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    change("third");
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    click(u"dataTask.loadDisc.button");
    ASSERT_TRUE(comesTo([&] { return std::ranges::count(cells(3), "On the disc") > 0; }));
    boxes.willPress({IDNO});
    // The entries hold name and content together, so the old ones have to be taken out before the
    // new ones come in. No replaced the content of the (2) files, and the first versions stay.
    for (const std::string& file : changedOnDisc(" (2)", "second")) disc.erase(file);
    disc.merge(changedOnDisc(" (2)", "third"));
    EXPECT_EQ(filesOn(record()), disc);
    EXPECT_TRUE(said({"late named other (2)"}));

    // "Add to it"
    change("fourth");
    // The disc is not loaded this time. The first Yes agrees to add to it, the second keeps both
    // versions, which now makes the (3) files.
    boxes.willPress({IDYES, IDYES});
    disc.merge(changedOnDisc(" (3)", "fourth"));
    EXPECT_EQ(filesOn(record()), disc);
    EXPECT_TRUE(said({"This project adds to", "4 files differ"}));
}

TEST_F(DataDisc, AnotherMemoryCardsPhotosReplaceNoneUnasked) {
    using namespace std::chrono_literals;
    // Writes the three photos with the name of the card as their content and then dates them back.
    // The ages in this test are 48, 24, 72 and 0 hours, so a card can be newer or older than the
    // one before it.
    const auto fill = [&](const std::string& card, std::chrono::hours age) {
        for (const char* const name : {"a", "b", "c"}) {
            file(std::string("Card/DCIM/") + name, card);
            const auto path = launcher.folder.host() / "Card/DCIM" / name;
            last_write_time(path, last_write_time(path) - age);
        }
    };
    const auto recordMore = [&](const std::string& card, std::chrono::hours age) {
        fill(card, age);
        click(u"dataTask.loadDisc.button");
        return filesOn(record());
    };
    fill("first", 48h);
    drop({launcher.folder.path(u"Card")}, list());
    record();
    Files all{"Card/DCIM/a=first", "Card/DCIM/b=first", "Card/DCIM/c=first"};
    // Describes a whole set of new versions. addAll(" (2)", "second") adds "Card/DCIM/a
    // (2)=second" and the same for b and c.
    const auto addAll = [&](const std::string& suffix, const std::string& card) {
        for (const char* const name : {"a", "b", "c"})
            all.insert(std::string("Card/DCIM/") + name + suffix + '=' + card);
    };

    boxes.willPress({IDYES});
    addAll(" (2)", "second");
    EXPECT_EQ(recordMore("second", 24h), all);
    EXPECT_TRUE(said({"3 files differ"}));

    // Also of older ones.
    boxes.willPress({IDYES});
    addAll(" (3)", "older");
    EXPECT_EQ(recordMore("older", 72h), all);
    EXPECT_TRUE(said({"Card/DCIM/b (2)"}));

    // Who has changed them all says so, once.
    boxes.willPress({IDNO});
    // No replaces the latest versions, which are the (3) files with "older" in them. The first two
    // sets remain, so nine files are still expected.
    for (const char* const name : {"a", "b", "c"})
        all.erase(std::string("Card/DCIM/") + name + " (3)=older");
    addAll(" (3)", "edited");
    EXPECT_EQ(recordMore("edited", 0h), all);
    EXPECT_TRUE(said({"differ"}));

    // A single changed file is compared with the latest version that the disc has, which is why
    // the question names "a (3)" and not "a".
    file("Card/DCIM/a", "late");
    click(u"dataTask.loadDisc.button");
    boxes.willPress({IDYES});
    record();
    EXPECT_TRUE(said({"“Card/DCIM/a (3)” differs from the file"}));
}

// The plan has changed when the disc is loaded, but is deleted before the recording. There is no
// new version left that could replace the one on the disc, so the user hears about the missing
// file and not about a difference.
TEST_F(DataDisc, AFileThatIsGoneReplacesNothingAndIsNotAskedAbout) {
    drop({file("plan", "first"), file("letter", "Dear all")}, list());
    record();
    file("plan", "second plan");
    click(u"dataTask.loadDisc.button");
    ASSERT_TRUE(DeleteFile(launcher.folder.path(u"plan")));
    drop({file("bill", "10")}, list());
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"plan=first", "letter=Dear all", "bill=10"}));
    EXPECT_TRUE(said({"cannot be saved"}));
    // The plan keeps its row although its original is gone, because the project still knows it as
    // a file of its disc.
    EXPECT_EQ(cells(), (Texts{"bill", "letter", "plan"}));
}

TEST_F(DataDisc, AMergedFolderReplacesNothingOnTheDiscUnasked) {
    // The button of the question about two folders with the same name that merges them.
    constexpr int kMerge = 142;
    // Drops another folder called DCIM that has a file "a" of its own, and lets it be merged with
    // the one in the project.
    const auto mergeOther = [&](const std::string& card) {
        file(card + "/DCIM/a", card);
        boxes.willPress({kMerge});
        drop({launcher.folder.path(fromUtf8(card) + u"\\DCIM")}, list());
        EXPECT_TRUE(said({"merge the two"}));
    };
    file("first/DCIM/a", "first");
    drop({launcher.folder.path(u"first\\DCIM")}, list());
    record();

    click(u"dataTask.loadDisc.button");
    mergeOther("second");
    // The consent to merge the folders does not cover the files in them. A question follows at the
    // recording, and Yes keeps the file of the disc and adds the merged one as "a (2)".
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"DCIM/a=first", "DCIM/a (2)=second"}));
    EXPECT_TRUE(said({"“DCIM/a” differs from the file"}));
}

// The project stores a folder together with what its user has changed in it. Reading the folder
// later has to add what is new there and still respect the new name, the removal and the
// replacement.
TEST_F(DataDisc, AFolderIsWhatItHoldsWhenItIsRecorded) {
    for (const char* name : {"a", "b", "c", "deep/d"}) file(std::string("Photos/") + name, "old");
    drop({launcher.folder.path(u"Photos")}, list());
    desktop.tap(VK_HOME);
    desktop.tap(VK_RETURN);
    ASSERT_EQ(cells(), (Texts{"deep", "a", "b", "c"}));
    // Inside the folder row 0 is deep. Row 1 is "a", which gets the name "first", and row 2 is
    // "b", which is removed.
    desktop.click(placeOf(1));
    desktop.tap(VK_F2);
    name(u"first");
    desktop.click(placeOf(2));
    boxes.willPress({IDYES, IDYES});
    desktop.tap(VK_DELETE);
    drop({file("other/c", "another")}, list());
    EXPECT_TRUE(said({"remove the selection", "already has a file “c”"}));
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);

    file("Photos/deep/new", "1");
    file("Photos/later/new", "2");
    // On the computer a file now has the name that the user gave to "a" in the project. Both are
    // recorded: the renamed one keeps "first", and the new one becomes "first (2)".
    file("Photos/first", "3");
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    settle();
    // Files that have come to the folder since it was saved are no change of the project that
    // would have to be saved.
    EXPECT_FALSE(ui().hasUnsavedProject());
    file("Photos/later/newest", "4");
    // The removed "b" is missing here and the replaced "c" has the other content. later/newest was
    // written after the project had been opened, so the folder is looked at again for the
    // recording.
    const Files files{"Photos/c=another",     "Photos/deep/d=old",  "Photos/deep/new=1",
                      "Photos/first=old",     "Photos/first (2)=3", "Photos/later/new=2",
                      "Photos/later/newest=4"};
    EXPECT_EQ(filesOn(record()), files);

    // On the disc it is the same folder, and gets what has come since.
    file("Photos/later/last", "5");
    click(u"dataTask.loadDisc.button");
    Files more = files;
    more.insert("Photos/later/last=5");
    EXPECT_EQ(filesOn(record()), more);
    EXPECT_TRUE(said({}));
}

// The whole folder is moved away while its disc is loaded. Its files are safe on the disc, but the
// new ones in it cannot be found, and the user has to learn that before the session and not after
// it.
TEST_F(DataDisc, AFolderThatIsNotThereIsNamedBeforeItsDiscIsContinued) {
    const std::filesystem::path photos = launcher.folder.host() / "Photos";
    const std::filesystem::path moved = launcher.folder.host() / "elsewhere/Photos";
    create_directory(moved.parent_path());
    file("Photos/2019/a", "old");
    drop({launcher.folder.path(u"Photos")}, list());
    const std::u16string image = record();
    click(u"dataTask.loadDisc.button");
    file("Photos/2020/b", "new");
    rename(photos, moved);

    // No ends without a recording and does not settle the question, so it comes again. The Yes
    // after it completes without anything to record, and the result names the folder.
    boxes.willPress({IDNO});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(said({"The disc image keeps what it has of it"}));
    boxes.willPress({IDYES});
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_TRUE(said({"The disc image keeps what it has of it"}));
    EXPECT_THAT(paneText(), testing::StartsWith("“Photos” stays in the disc image as it was."));
    EXPECT_THAT(paneText(), testing::HasSubstr("Photos (It was not found)"));
    EXPECT_THAT(paneText(), testing::Not(testing::HasSubstr("2019"))) << "One cause, told once.";
    EXPECT_THAT(paneText(), testing::HasSubstr("nothing else to record"));
    send(CT_Complete_Done);
    // Who has agreed is not asked again, but told.
    drop({file("letter", "Dear all")}, list());
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::HasSubstr("Photos"));
    send(CT_Complete_Done);
    EXPECT_EQ(filesOn(image), (Files{"Photos/2019/a=old", "letter=Dear all"}));

    // Back in its place, the folder is read as before. The file that was written just before it
    // disappeared is recorded now, and nothing has to be asked.
    rename(moved, photos);
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(filesOn(record()),
              (Files{"Photos/2019/a=old", "Photos/2020/b=new", "letter=Dear all"}));
    EXPECT_TRUE(said({}));
}

TEST_F(DataDisc, HasWhatIsBackBeforeTheAnswer) {
    const std::filesystem::path report = launcher.folder.host() / "report";
    const std::filesystem::path away = launcher.folder.host() / "away";
    drop({file("letter", "Dear all"), file("report", "first")}, list());
    // Zero stands for no answer: the question is left alone and has to close by itself once the
    // file is back. In the second round the user answers Yes, and the file must be recorded all
    // the same because it is there by then.
    for (const int answer : std::initializer_list<int>{0, IDYES}) {
        rename(report, away);
        boxes.will([&](HWND question) {
            rename(away, report);
            // Else it goes by itself.
            if (answer) PostMessage(question, WM_COMMAND, answer);
        });
        EXPECT_EQ(filesOn(record()), (Files{"letter=Dear all", "report=first"})) << answer;
        EXPECT_TRUE(said({"cannot be saved"}));
    }
}

/// Its later versions are elsewhere, and nobody else would tell that the disc lacks them.
TEST_F(DataDisc, AFileThatWasMovedIsNamedAndItsDiscKeepsIt) {
    // The report was added by itself, and Photos as a folder. A missing file is treated
    // differently in the two cases: the report is named in the result, a file that left the folder
    // is not.
    file("Photos/a", "one");
    file("Photos/b", "two");
    drop({launcher.folder.path(u"Photos"), file("report", "first")}, list());
    const std::u16string image = record();
    click(u"dataTask.loadDisc.button");
    const auto move = [&](const char* from, const char* to) {
        rename(launcher.folder.host() / from, launcher.folder.host() / to);
    };
    move("report", "report of 2019");
    // What goes from a folder is no loss, as long as that is there.
    move("Photos/a", "a");
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::StartsWith("“report” stays in the disc image as it was."));
    EXPECT_THAT(paneText(), testing::HasSubstr("nothing else to record"));
    EXPECT_THAT(paneText(), testing::Not(testing::HasSubstr("Photos")));
    send(CT_Complete_Done);
    // Photos is empty after this but still exists, so neither of its files is reported. Both stay
    // on the disc.
    move("Photos/b", "b");
    drop({file("letter", "Dear all")}, list());
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::HasSubstr("“report” stays in the disc image"));
    send(CT_Complete_Done);
    EXPECT_EQ(filesOn(image),
              (Files{"Photos/a=one", "Photos/b=two", "report=first", "letter=Dear all"}));

    // With its old name back, the report is the file that the disc already has, so there is
    // nothing to record and nothing to name.
    move("report of 2019", "report");
    click(u"dataTask.loadDisc.button");
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::StartsWith("There is nothing new to record"));
    EXPECT_TRUE(said({}));
}

/// Whatever else may go from a folder, its user counts on what they have seen on a disc.
TEST_F(DataDisc, WhatADiscHasGotIsMissingWhereItIsNot) {
    // A new disc is begun with a project that has been on another one. The files that have
    // vanished from its folder since then have to be named, as the new disc will lack them.
    for (const char* const name : {"Client/C1", "Client/C2", "Client/C3"}) file(name, "old");
    file("Client/moved", "elsewhere");
    drop({launcher.folder.path(u"Client"), file("Client.jpg", "logo")}, list());
    const std::u16string image = record();
    // Not on the first disc, but in the folder when the project is saved and opened, and therefore
    // among the files that are missed later.
    file("Client/draft", "draft");
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    for (const char* const gone : {"Client/C2", "Client/draft", "Client.jpg"})
        ASSERT_TRUE(std::filesystem::remove(launcher.folder.host() / gone));
    create_directory(launcher.folder.host() / "Client/2019");
    // Moved within the folder and renamed. The file is found again, so it is recorded under its
    // new name and not reported as missing.
    rename(launcher.folder.host() / "Client/moved", launcher.folder.host() / "Client/2019/named");

    launcher.insert({Medium::cdR});
    settle();
    boxes.willPress({IDYES});
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_TRUE(said({"cannot be saved"}));
    EXPECT_THAT(
        paneText(),
        testing::AllOf(testing::HasSubstr("C2"), testing::HasSubstr("Client.jpg"),
                       testing::HasSubstr("draft"), testing::Not(testing::HasSubstr("moved"))));
    send(CT_Complete_Done);
    EXPECT_EQ(filesOn(discImage()),
              (Files{"Client/C1=old", "Client/C3=old", "Client/2019/named=elsewhere"}));
    EXPECT_NE(discImage(), image);
}

// Post is in the list after the drop and gone before the recording. The test runs once with a new
// disc and once with one that is continued, where first.txt has to survive as well.
TEST_F(DataDisc, WhatTheListHasShownOfAFolderIsMissedOnceItHasGone) {
    const std::filesystem::path home = launcher.folder.host() / "Home";
    for (const bool isContinued : {false, true}) {
        SCOPED_TRACE(isContinued);
        Files files;
        if (isContinued) {
            continueDisc(insertUsedDisc());
            files.insert("first.txt=one");
        }
        for (const char* const name : {"Home/Post/a", "Home/Post/b", "Home/c"}) file(name, "1");
        drop({launcher.folder.path(u"Home")}, list());
        // The first round leaves its folder behind, so the second one needs another name to move
        // Post to.
        rename(home / "Post", launcher.folder.host() / (isContinued ? "second" : "first"));
        boxes.willPress({IDNO});
        go();
        EXPECT_EQ(finish(), DLG_None);
        EXPECT_TRUE(said({"cannot be saved"}));
        boxes.willPress({IDYES});
        go();
        EXPECT_EQ(finish(), DLG_Complete);
        EXPECT_TRUE(said({"cannot be saved"}));
        EXPECT_THAT(paneText(), testing::StartsWith("“Post” was left out."));
        settle();
        send(CT_Complete_Done);
        files.insert("Home/c=1");
        EXPECT_EQ(filesOn(discImage()), files);

        // That was told.
        file("Home/d", "2");
        click(u"dataTask.loadDisc.button");
        go();
        EXPECT_EQ(finish(), DLG_Complete);
        EXPECT_THAT(paneText(), testing::Not(testing::HasSubstr("Post")));
        settle();
        files.insert("Home/d=2");
        EXPECT_EQ(filesOn(discImage()), files);
        EXPECT_TRUE(said({}));
        // Clears the project and the folder, so that the second round begins like the first.
        send(CT_New);
        remove_all(home);
    }
}

// A file that is neither on the new disc nor on the computer must not be counted, or it would take
// up room in the calculation that no disc has to give.
TEST_F(DataDisc, WhatNobodyHasAnyMoreTakesNoRoom) {
    file("Films/a", "short");
    const std::u16string lost = file("Films/b", "");
    resize_file(launcher.folder.host() / "Films/b", 40'000'000);
    drop({launcher.folder.path(u"Films")}, list());
    record();
    ASSERT_TRUE(DeleteFile(lost));
    // Discs are told apart by the second in which they were made.
    ASSERT_TRUE(comesTo([first = std::time(nullptr)] { return std::time(nullptr) != first; }));
    launcher.insert({.medium = Medium::cdR, .capacity = 30'000});
    settle();
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), Files{"Films/a=short"});
    EXPECT_TRUE(said({"cannot be saved"}));

    file("Films/c", "new");
    click(u"dataTask.loadDisc.button");
    EXPECT_TRUE(said({}));
    // The lost file alone would make about 39,000 KB of its 40,000,000 bytes, so a figure below
    // 10,000 shows that it is not counted.
    EXPECT_LT(ui().GetLong(TPLT_UsedKB), 10'000);
    EXPECT_EQ(filesOn(record()), (Files{"Films/a=short", "Films/c=new"}));
}

// The result pane belongs to the project that was recorded. Opening a project, even the same one
// from its file, takes the pane away.
TEST_F(DataDisc, AResultGoesWithItsProject) {
    drop({file("a", "one")}, list());
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    EXPECT_EQ(pane(), DLG_None);
}

// What was removed from the project is remembered as a file and not as a name. Renaming it, or
// adding its folder once more, must not bring it onto a disc.
TEST_F(DataDisc, WhatItsUserHasTakenOutGetsOnNoDiscUnderAnotherName) {
    for (const char* const name : {"Trust/Locked/letter", "Trust/Open 2", "Trust/Open 3"})
        file(name, fileName(fromUtf8(name)) == u"Open 3" ? "public" : "secret");
    drop({launcher.folder.path(u"Trust")}, list());
    desktop.click(placeOf(0));
    desktop.tap(VK_RETURN);
    for (const char* const name : {"Open 2", "Locked"}) {
        const Texts rows = cells();
        desktop.click(placeOf(static_cast<int>(std::ranges::find(rows, name) - rows.begin())));
        boxes.willPress({IDYES});
        desktop.tap(VK_DELETE);
    }
    EXPECT_EQ(cells(), (Texts{"Open 3"}));
    boxes.take();
    desktop.tap(VK_BACK);
    // Adds the same folder again from the root of the project. The two removed entries stay out of
    // it and are named in the message.
    drop({launcher.folder.path(u"Trust")}, list());
    EXPECT_TRUE(said({"could not be added to the project"}));
    EXPECT_EQ(filesOn(record()), (Files{"Trust/Open 3=public"}));
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    const auto move = [&](const char* from, const char* to) {
        rename(launcher.folder.host() / "Trust" / from, launcher.folder.host() / "Trust" / to);
    };
    // Locked has another name now and would look like a new folder. It is held back and reported,
    // while the file that is really new is recorded.
    move("Locked", "Locked until 2050");
    boxes.take();
    click(u"dataTask.loadDisc.button");
    file("Trust/new", "new");
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"Trust/Open 3=public", "Trust/new=new"}));
    EXPECT_TRUE(said({"cannot be saved"})) << "It may be something else by now.";

    // Also while the project is not open.
    send(CT_New);
    // The two files change names in three moves. Afterwards "Open 2" holds "public" and "Open 3"
    // holds "secret", so a project that went by the names would record the wrong one.
    move("Open 2", "other");
    move("Open 3", "Open 2");
    move("other", "Open 3");
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    launcher.insert({Medium::cdR});
    settle();
    boxes.take();
    boxes.willPress({IDYES});
    // The public file is recorded under the name that it has now, and the secret one is on no disc
    // under either name.
    EXPECT_EQ(filesOn(record()), (Files{"Trust/Open 2=public", "Trust/new=new"}));
}

/// Who is told of it can add it, and hears no more of it than once.
TEST_F(DataDisc, WhatIsNewInAFolderThatWasTakenOutIsNamedInTheEnd) {
    file("Stock/Loans/a", "private");
    file("Stock/Bought/b", "public");
    // Bought is row 0 and Loans row 1 inside the folder, so the click below removes Loans.
    drop({launcher.folder.path(u"Stock")}, list());
    desktop.click(placeOf(0));
    desktop.tap(VK_RETURN);
    desktop.click(placeOf(1));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    ASSERT_EQ(cells(), (Texts{"Bought"}));
    const std::u16string image = record();
    boxes.take();
    file("Stock/Loans/c", "new");
    click(u"dataTask.loadDisc.button");
    // The first two rounds find nothing to record and name Loans in the result. Before the third a
    // new file is written, which makes a real session that names Loans too. After that it is not
    // mentioned any more.
    for (const bool isNamed : {true, true, false}) {
        if (!isNamed) file("Stock/d", "newer");
        go();
        EXPECT_EQ(finish(), DLG_Complete);
        EXPECT_TRUE(said({}));
        EXPECT_THAT(paneText(), testing::HasSubstr("Loans (You removed it from this project"));
        EXPECT_THAT(paneText(), testing::Not(testing::HasSubstr("nothing new")));
        send(CT_Complete_Done);
    }
    EXPECT_EQ(filesOn(image), (Files{"Stock/Bought/b=public", "Stock/d=newer"}));
    click(u"dataTask.loadDisc.button");
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::StartsWith("There is nothing new to record"));
    send(CT_Complete_Done);

    // Nobody has taken out what is all that it holds now.
    const std::filesystem::path loans = launcher.folder.host() / "Stock/Loans";
    // Everything that was in Loans when it was taken out is deleted, and the folder gets a new
    // name and a new file. Nothing of what the user removed is left in it, so it is recorded like
    // any new folder.
    for (const char* const name : {"a", "c"}) std::filesystem::remove(loans / name);
    rename(loans, launcher.folder.host() / "Stock/Bought 2027");
    file("Stock/Bought 2027/e", "newest");
    EXPECT_EQ(filesOn(record()),
              (Files{"Stock/Bought 2027/e=newest", "Stock/Bought/b=public", "Stock/d=newer"}));
    EXPECT_TRUE(said({}));
}

// The project was recorded and its disc is released. Removing a row now concerns a file that is
// already on that disc, so the next session has to ask whether it goes from there too.
TEST_F(DataDisc, WhatIsTakenOutBetweenTwoSessionsGoesFromTheDiscIfItsUserAgrees) {
    continueDisc(insertUsedDisc());
    drop({file("only copy", "1"), file("private", "2"), file("public", "3")}, list());
    ASSERT_EQ(filesOn(record()), (Files{"first.txt=one", "only copy=1", "private=2", "public=3"}));
    const auto removeFirst = [&] {
        desktop.click(placeOf(0));
        boxes.willPress({IDYES});
        desktop.tap(VK_DELETE);
        EXPECT_TRUE(said({"files that are recorded already"}));
    };
    removeFirst();
    drop({file("z", "new")}, list());
    // The first Yes agrees to add to the disc, the second keeps the removed file there. "only
    // copy" is therefore still expected on the disc although the project no longer has it.
    boxes.willPress({IDYES, IDYES});
    EXPECT_EQ(filesOn(record()),
              (Files{"first.txt=one", "only copy=1", "private=2", "public=3", "z=new"}));
    EXPECT_TRUE(said({"This project adds to", "removed “only copy” from this project"}));

    removeFirst();
    // No to the second question takes "private" off the disc with the same session.
    boxes.willPress({IDYES, IDNO});
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "only copy=1", "public=3", "z=new"}));
    EXPECT_TRUE(said({"This project adds to", "removed “private” from this project"}));

    // That is on no disc any more.
    boxes.willPress({IDCANCEL});
    go();
    EXPECT_EQ(finish(), DLG_None);
    // The two are first.txt and "only copy", which the disc has and the project lacks. A new disc
    // would be without them. "private" is on neither and is not counted.
    EXPECT_TRUE(said({"2 files are only in"}));
}

// The folder is moved after two sessions and then added from its new place. It has to be
// recognised with everything that is known of it: what is recorded, what is removed and what is
// missing.
TEST_F(DataDisc, AFolderThatWasMovedGoesOnFromItsNewPlace) {
    for (const char* const name : {"Choir/a", "Choir/b", "Choir/c", "Choir/private"})
        file(name, "1");
    drop({launcher.folder.path(u"Choir")}, list());
    desktop.click(placeOf(0));
    desktop.tap(VK_RETURN);
    // The four files are the only rows, so row 3 is "private".
    desktop.click(placeOf(3));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    desktop.tap(VK_BACK);
    record();
    // In size another than what was taken out, of which it could be a copy.
    file("Choir/d", "new");
    click(u"dataTask.loadDisc.button");
    record();
    boxes.take();

    create_directory(launcher.folder.host() / "Clubs");
    ASSERT_TRUE(std::filesystem::remove(launcher.folder.host() / "Choir/b"));
    rename(launcher.folder.host() / "Choir", launcher.folder.host() / "Clubs/Choir");
    drop({launcher.folder.path(u"Clubs\\Choir")}, list());
    EXPECT_TRUE(said({"could not be added"})) << "It is the same folder, less what was taken out.";
    // No declines the known disc, as a new one would lack Choir/b. Yes then accepts that b is
    // missing there, since it was deleted on the computer as well.
    boxes.willPress({IDNO, IDYES});
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_TRUE(said({"“Choir/b” is only in", "cannot be saved"}));
    EXPECT_THAT(paneText(), testing::HasSubstr("“b”"));
    settle();
    send(CT_Complete_Done);
    // The new disc has the files under Choir and not under Clubs: the folder keeps its place in
    // the project wherever its original is.
    EXPECT_EQ(filesOn(discImage()), (Files{"Choir/a=1", "Choir/c=1", "Choir/d=new"}));

    // Files that are written to the new place are found with the next session, so the project
    // follows the folder there.
    file("Clubs/Choir/e", "newer");
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(filesOn(record()), (Files{"Choir/a=1", "Choir/c=1", "Choir/d=new", "Choir/e=newer"}));
}

// The project in hand has added to a disc whose files come from another one. If it begins a new
// disc, the user has to hear which files are on the old one alone.
TEST_F(DataDisc, ANewDiscInPlaceOfTheLastOneIsBegunKnowingWhatItLacks) {
    for (const char* const name : {"Landscapes/a", "Landscapes/b"}) file(name, "old");
    drop({launcher.folder.path(u"Landscapes")}, list());
    const std::u16string image = record();
    send(CT_New);
    continueDisc(image);
    drop({file("c", "new")}, placeOf(0));
    record();
    // It only has the name of one that the disc has.
    drop({file("a", "another")}, placeOf(0));
    // The message names Landscapes/a although the project has a file in that place. It is a
    // different file, so the one on the old disc would still be lost.
    const auto asksAboutLack = [&] {
        boxes.willPress({IDCANCEL});
        go();
        EXPECT_EQ(finish(), DLG_None);
        return said({"so a new disc image will not have them:\n\nLandscapes/a\nLandscapes/b"});
    };
    EXPECT_TRUE(asksAboutLack());

    // Also where it goes to a file of its user's choice, and its disc has not been found again.
    click(u"dataTask.loadDisc.button");
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    const std::u16string hidden = image + u".hidden";
    // Hides the image so that the project cannot load its disc when it is opened. The list of what
    // a new disc would lack then has to come from the saved project.
    ASSERT_TRUE(MoveFile(image, hidden));
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    EXPECT_TRUE(said({"is not there any more"}));
    willChoose(launcher.folder.path(u"data.iso"));
    choose(u"BROWSE");
    boxes.take();
    EXPECT_TRUE(asksAboutLack());
}

// The folder disappears before it is recorded for the first time. The sessions without it must not
// create Photos or Photos/2019 as empty folders on the disc.
TEST_F(DataDisc, AFolderThatIsLeftOutLeavesNoEmptyOneOnTheDisc) {
    const std::filesystem::path photos = launcher.folder.host() / "Photos";
    const std::filesystem::path moved = launcher.folder.host() / "elsewhere/Photos";
    create_directory(moved.parent_path());
    const std::u16string image = insertUsedDisc();
    continueDisc(image);
    file("Photos/2019/a", "one");
    drop({launcher.folder.path(u"Photos")}, list());
    rename(photos, moved);
    boxes.willPress({IDYES});
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_TRUE(said({"cannot be saved"}));
    EXPECT_THAT(paneText(), testing::HasSubstr("nothing else to record"));
    send(CT_Complete_Done);
    drop({file("letter", "Dear all")}, list());
    record();
    // Lists the folders on the disc: the root is the only one.
    EXPECT_EQ(xorriso(image, "-find / -type d 2>/dev/null | cat"), "'/'\n");

    // It goes on following its folder.
    rename(moved, photos);
    file("Photos/2019/b", "two");
    click(u"dataTask.loadDisc.button");
    // The folder was never on the disc but is still part of the project, so it is recorded in full
    // once it is back, with the file that has come since.
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "letter=Dear all", "Photos/2019/a=one",
                                        "Photos/2019/b=two"}));
    EXPECT_TRUE(said({}));
}

// Fair in the project is fed from two folders on the computer. One of them is missing for a
// session, which must neither stop the other nor end the link to the missing one.
TEST_F(DataDisc, AMergedFolderThatARecordingDoesWithoutIsFollowedOnceItIsBack) {
    constexpr int kMerge = 142;
    const std::filesystem::path fair = launcher.folder.host() / "phone/Fair";
    const std::filesystem::path away = launcher.folder.host() / "Fair";
    const std::u16string image = insertUsedDisc();
    continueDisc(image);
    file("camera/Fair/a", "one");
    file("phone/Fair/b", "two");
    boxes.willPress({kMerge});
    for (const char16_t* const source : {u"camera\\Fair", u"phone\\Fair"})
        drop({launcher.folder.path(source)}, list());
    EXPECT_TRUE(said({"merge the two"}));
    rename(fair, away);
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "Fair/a=one"}));
    EXPECT_TRUE(said({"cannot be saved"}));

    rename(away, fair);
    file("phone/Fair/c", "three");
    // Both the file that was left out and the one written since are recorded from the second
    // source.
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(filesOn(record()),
              (Files{"first.txt=one", "Fair/a=one", "Fair/b=two", "Fair/c=three"}));
    EXPECT_TRUE(said({}));
}

/// Whoever saves each customer's pictures in "New" renames that once it is recorded.
TEST_F(DataDisc, AnotherFolderOfTheNameIsNotTheOneThatWasAdded) {
    // Moves within the test folder, and hides the function of the same name for the rest of the
    // test.
    const auto rename = [&](const char* from, const char* to) {
        std::filesystem::rename(launcher.folder.host() / from, launcher.folder.host() / to);
    };
    file("New/a", "Braun");
    drop({launcher.folder.path(u"New")}, list());
    const std::u16string image = record();
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    const auto reopen = [&] {
        send(CT_New);
        ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
        settle();
        click(u"dataTask.loadDisc.button");
    };
    send(CT_New);
    rename("New", "Braun");
    // A second folder takes the name of the first. It has a file "a" too, with other content, so a
    // project that looked at the path alone would record the files of another customer.
    file("New/a", "Krause!");
    file("New/b", "Krause");
    file("Braun/c", "Braun");
    reopen();
    drop({file("bill", "10")}, list());
    // The renamed folder is found under "Braun", but its files go to "New" on the disc, which is
    // its place in the project.
    const Files recorded{"New/a=Braun", "New/c=Braun", "bill=10"};
    EXPECT_EQ(filesOn(record()), recorded);
    EXPECT_TRUE(said({})) << "It is followed under its new name.";

    create_directory(launcher.folder.host() / "Customers");
    // Out of its parent folder, it is not found by itself any more. What is at the old path is
    // another folder, and the user is told so instead of its files being taken.
    rename("Braun", "Customers/Braun");
    reopen();
    drop({file("letter", "Dear all")}, list());
    boxes.willPress({IDNO, IDNO});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(said({"is not the folder that you added", "keeps what it has of it"}));
    EXPECT_EQ(filesOn(image), recorded);

    // As after a restore.
    std::filesystem::remove_all(launcher.folder.host() / "New");
    // Puts a copy with the same names and contents at the old path. Copying gives new dates, so
    // the loop below sets those of the originals again, and the folder is accepted as the one that
    // was added.
    std::filesystem::copy(launcher.folder.host() / "Customers/Braun",
                          launcher.folder.host() / "New");
    for (const char* const name : {"a", "c"})
        last_write_time(launcher.folder.host() / "New" / name,
                        last_write_time(launcher.folder.host() / "Customers/Braun" / name));
    file("New/d", "Braun");
    Files more = recorded;
    more.insert({"New/d=Braun", "letter=Dear all"});
    EXPECT_EQ(filesOn(record()), more);
    EXPECT_TRUE(said({}));
}

/// What the disc has is what the project has recorded there.
TEST_F(DataDisc, WhatWasRenamedOnTheComputerIsNoChangeOfTheDisc) {
    // The disc is recorded in two sessions before the folder School gets a new name on the
    // computer. The disc still has what the project put there, so nobody may be told that it was
    // changed.
    file("Museum/School/a", "one");
    file("Museum/b", "two");
    drop({launcher.folder.path(u"Museum")}, list());
    record();
    click(u"dataTask.loadDisc.button");
    drop({file("letter", "Dear all")}, list());
    const std::u16string image = record();
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    std::filesystem::rename(launcher.folder.host() / "Museum/School",
                            launcher.folder.host() / "Museum/Old school");
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    settle();
    boxes.willPress({IDYES});
    record();
    EXPECT_TRUE(said({"This project adds to"}));
    // School stays on the disc under the name that it was recorded with, and the renamed folder is
    // added beside it with the same file.
    EXPECT_EQ(filesOn(image), (Files{"Museum/School/a=one", "Museum/Old school/a=one",
                                     "Museum/b=two", "letter=Dear all"}));
}

// Dropping a folder with a known path is taken for the same folder only if it is that one. The
// original is moved once beside its old place and once deeper, and both times the new folder has
// to be asked about.
TEST_F(DataDisc, AnotherFolderOfTheNameIsMergedOnlyWithConsent) {
    const std::filesystem::path folder = launcher.folder.host() / "New";
    file("New/a", "Braun");
    drop({launcher.folder.path(u"New")}, list());
    for (const char* const place : {"Braun", "Customers/Braun"}) {
        // The second round finds this folder in place. create_directory then returns false and
        // reports no error.
        create_directory(launcher.folder.host() / "Customers");
        rename(folder, launcher.folder.host() / place);
        file("New/b", "Krause");
        boxes.willPress({IDNO});
        drop({launcher.folder.path(u"New")}, list());
        EXPECT_TRUE(said({"merge the two"}));
        std::filesystem::remove_all(folder);
        // After No the original goes back to its place. At the end the disc has its file alone,
        // and nothing of the folder that was refused.
        rename(launcher.folder.host() / place, folder);
    }
    EXPECT_EQ(filesOn(record()), Files{"New/a=Braun"});
}

// The saved project is edited to say that its folder was on another disk. The path then leads to a
// folder that looks right but cannot be taken for the same one without asking.
TEST_F(DataDisc, AFolderOnAnotherDiskIsUsedOnlyWithConsent) {
    file("Photos/a", "one");
    drop({launcher.folder.path(u"Photos"), file("letter", "Dear all")}, list());
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    // As if it had been added from a memory card.
    std::string content = launcher.folder.read("project");
    // Gives the bytes of a UTF-16 text, two for each character, to search the saved file as plain
    // bytes.
    const auto wide = [](std::u16string_view text) {
        return std::string(reinterpret_cast<const char*>(text.data()), text.size() * 2);
    };
    // The tab and the plus sign take four bytes, so the made-up name of the disk is inserted right
    // behind them at disk + 4.
    const std::size_t disk = content.find(wide(u"\t+"));
    ASSERT_NE(disk, content.npos);
    launcher.folder.write("project", content.insert(disk + 4, wide(u"A1B2-C3D4")));
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));

    // Two refusals: one for the folder in the other's place, one for going on without the files.
    // Nothing is recorded, and the folder is asked about again next time.
    boxes.willPress({IDNO, IDNO});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(said({"Another folder is in its place", "cannot be saved"}));
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"Photos/a=one", "letter=Dear all"}));
    EXPECT_TRUE(said({"Another folder is in its place"}));
    click(u"dataTask.loadDisc.button");
    file("Photos/b", "two");
    record();
    EXPECT_TRUE(said({})) << "It belongs to that disk now.";
}

// The folder grows after the drop, so the bar still counts the old size. The recording looks at
// the folder, fails for lack of room, and the bar has to show the size that it found.
TEST_F(DataDisc, TheBarCountsWhatTheLastLookHasFound) {
    continueDisc(insertUsedDisc());
    file("Films/a", "short");
    drop({launcher.folder.path(u"Films")}, list());
    const auto isOverfull = [&] { return ui().capacityAt(launcher.drivePath()).isOverfull(); };
    ASSERT_FALSE(isOverfull());
    file("Films/b", "");
    resize_file(launcher.folder.host() / "Films/b", 900'000'000);
    go();
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), testing::HasSubstr("too little room"));
    EXPECT_TRUE(isOverfull());
}

// The link is still there after its target was deleted, but leads nowhere. It counts as a missing
// file, and no link is recorded in place of the content.
TEST_F(DataDisc, ALinkWhoseFileIsGoneIsNotRecordedInItsPlace) {
    file("target", "one");
    create_symlink("target", launcher.folder.host() / "link");
    drop({launcher.folder.path(u"link"), file("a", "two")}, list());
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    ASSERT_TRUE(DeleteFile(launcher.folder.path(u"target")));
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), Files{"a=two"});
    EXPECT_TRUE(said({"cannot be saved"}));
}

/// It tells of all that was taken out.
TEST_F(DataDisc, AProjectIsNotRecordedWithTheFolderInWhichItIsSaved) {
    // The project is saved inside a folder that it records. Its own file would then be one of the
    // new files there and has to be left out.
    file("Documents/letter", "letter");
    drop({launcher.folder.path(u"Documents")}, list());
    const std::u16string path = launcher.folder.path(u"Documents\\Family.zembo");
    {
        // Names the file of the project for as long as the block lasts, so that the project knows
        // while it is saved which file in Documents is its own.
        const launcher::HubTaskUI::ProjectInHand inHand(ui(), path);
        ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(path))));
    }
    EXPECT_EQ(filesOn(record()), Files{"Documents/letter=letter"});
}

// With everything on the disc there is no session, and the result says so. The rows still belong
// to the loaded disc afterwards.
TEST_F(DataDisc, ADiscThatHasAllIsNotRecordedAgain) {
    file("Photos/a.jpg", "one");
    drop({launcher.folder.path(u"Photos")}, list());
    const std::u16string image = record();
    const std::string before = launcher.folder.read(toUtf8(fileName(image)));
    click(u"dataTask.loadDisc.button");
    go();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), testing::StartsWith("There is nothing new to record"));
    send(CT_Complete_Done);
    settle();
    EXPECT_EQ(cells(3), Texts{"On the disc"});

    // A new name is a change by itself: the same project is recorded again although it has no new
    // files.
    SetFocus(GetDlgItem(view(), Browser::kAddressBox));
    name(u"Summer");
    EXPECT_EQ(nameOf(record()), "Summer");
}

// One original is deleted after the project was recorded and saved. The project must still list
// it, find its own disc without a choice, and show both files as parts of that.
TEST_F(DataDisc, AProjectKnowsItsDiscWhateverHasBecomeOfItsFiles) {
    const std::u16string gone = file("gone.txt", "one");
    drop({gone, file("kept.txt", "two")}, list());
    const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
    ASSERT_EQ(launcher.tasks().saveProject(task, launcher.folder.path(u"project.zembo")),
              launcher::SaveResult::saved);
    const std::u16string own = record();
    EXPECT_TRUE(ui().hasUnsavedProject()) << "Its file does not know the disc yet.";
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    ASSERT_TRUE(DeleteFile(gone));
    send(CT_New);
    launcher.insert({Medium::cdR});
    settle();
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    EXPECT_EQ(cells(), (Texts{"gone.txt", "kept.txt"}));

    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(cells(3), (Texts{"On the disc", "On the disc"}));
    drop({file("new.txt", "three")}, list());
    EXPECT_EQ(filesOn(record()), (Files{"gone.txt=one", "kept.txt=two", "new.txt=three"}));
    EXPECT_EQ(discImage(), own);
    // gone.txt is missing on the computer, but the disc has it, so the session loses nothing and
    // has nothing to ask.
    EXPECT_TRUE(said({})) << "Nothing was left out.";
}

// A file that was missing in one session stays a row of the project, is looked for again in the
// next one, and is recorded once it is back.
TEST_F(DataDisc, WhatASessionDoesWithoutStaysInTheProject) {
    continueDisc(insertUsedDisc());
    const std::u16string late = file("late.txt", "late");
    drop({late, file("second.txt", "two")}, list());
    ASSERT_TRUE(DeleteFile(late));
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "second.txt=two"}));
    EXPECT_TRUE(said({"cannot be saved"}));
    EXPECT_EQ(cells(), (Texts{"late.txt", "second.txt"}));
    file("late.txt", "late");
    click(u"dataTask.loadDisc.button");
    EXPECT_THAT(filesOn(record()), testing::Contains("late.txt=late"));
}

// Two different files have the same name. The one on the disc keeps it, and the one from the
// project gets a number before its ending.
TEST_F(DataDisc, ADiscKeepsAnothersFileOfTheSameName) {
    const std::u16string used = insertUsedDisc();
    drop({file("mine/first.txt", "another")}, list());
    continueDisc(used);
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "first (2).txt=another"}));
}

// The project was saved and not changed since, so a new one begins without a question.
TEST_F(DataDisc, OnlyWhatWasChangedIsAskedAbout) {
    drop({file("a.txt", "one")}, list());
    const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
    const std::u16string project = launcher.folder.path(u"project.zembo");
    ASSERT_EQ(launcher.tasks().saveProject(task, project), launcher::SaveResult::saved);
    click(u"dataTask.newProject.button");
    EXPECT_TRUE(said({}));
    EXPECT_EQ(cells(), Texts());
}

// Everything that the list shows has to survive saving and opening: names that were changed in the
// project, dates and locations. The link inside Letters leads to a folder outside, whose content
// must not be recorded.
TEST_F(DataDisc, AProjectOutlivesTheTask) {
    file("Letters/b.txt", "two");
    file("Elsewhere/x.txt", "not chosen");
    create_directory_symlink(launcher.folder.host() / "Elsewhere",
                             launcher.folder.host() / "Letters/link");
    drop({file("a.txt", "one"), launcher.folder.path(u"Letters")}, list());
    desktop.click(placeOf(1));
    desktop.tap(VK_F2);
    name(u"c.txt");
    EXPECT_TRUE(ui().hasUnsavedProject());
    const std::u16string project = launcher.folder.path(u"project");
    const Texts dates = cells(2);
    const Texts locations = cells(3);
    EXPECT_NE(dates.at(0), "");
    EXPECT_NE(locations.at(0), "");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    EXPECT_EQ(cells(), Texts());

    // This is an ordinary text file and is refused as a project. The next load has to work after
    // that as usual.
    EXPECT_FALSE(send(CT_LoadProject, VARIANT(BSTR(launcher.folder.path(u"a.txt")))));
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    EXPECT_EQ(cells(), (Texts{"Letters", "c.txt"}));
    EXPECT_EQ(cells(2), dates);
    EXPECT_EQ(cells(3), locations);
    EXPECT_EQ(filesOn(record()), (Files{"Letters/b.txt=two", "c.txt=one"}));
    EXPECT_TRUE(said({}));
}

// Ctrl+S on an empty project must not overwrite the last saved file with nothing.
TEST_F(DataDisc, AnEmptiedProjectTakesNothingFromItsFile) {
    const std::u16string project = launcher.folder.path(u"project.zembo");
    const auto save = [&] { desktop.tap('S', {VK_CONTROL}); };
    drop({file("a.txt", "one")}, list());
    willChoose(project);
    save();
    const std::string saved = launcher.folder.read("project.zembo");
    ASSERT_FALSE(saved.empty());
    boxes.take();
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    ASSERT_EQ(cells(), Texts());
    EXPECT_TRUE(said({"remove the selection"}));
    // An empty project has nothing to save, so the next Ctrl+S changes no file and asks nothing.
    EXPECT_FALSE(ui().hasUnsavedProject());
    save();
    EXPECT_TRUE(said({}));

    // What comes next is another project.
    drop({file("b.txt", "two")}, list());
    // A choice of file is expected here, because the files dropped after the list was emptied
    // belong to a new project. The first file has to stay as it was saved.
    willChoose(launcher.folder.path(u"next.zembo"));
    save();
    EXPECT_NE(launcher.folder.read("next.zembo"), "");
    EXPECT_EQ(launcher.folder.read("project.zembo"), saved);
}

// The same with a project that has added to a disc. Once its last row is gone the link to that
// disc is gone too, and the next files are saved as a project of their own.
TEST_F(DataDisc, AnEmptiedProjectHasNothingToDoWithTheDiscThatItHasAddedTo) {
    const auto save = [&] { desktop.tap('S', {VK_CONTROL}); };
    continueDisc(insertUsedDisc());
    drop({file("second.txt", "two")}, list());
    record();
    willChoose(launcher.folder.path(u"project.zembo"));
    save();
    const std::string saved = launcher.folder.read("project.zembo");
    ASSERT_FALSE(saved.empty());
    ASSERT_EQ(cells(), Texts{"second.txt"});
    boxes.take();
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    ASSERT_EQ(cells(), Texts());

    drop({file("third.txt", "three")}, list());
    willChoose(launcher.folder.path(u"next.zembo"));
    save();
    EXPECT_NE(launcher.folder.read("next.zembo"), "");
    EXPECT_EQ(launcher.folder.read("project.zembo"), saved);
}

// The project contains a file that cannot be read. It is recorded without that, continued from
// copies of its disc and taken off the disc again, and what is saved must still describe the whole
// project.
TEST_F(DataDisc, AProjectStaysWholeWhateverDiscItIsAddedTo) {
    file("Letters/b.txt", "two");
    create_symlink("b.txt", launcher.folder.host() / "Letters/link");
    makeUnreadable(launcher.folder.host() / "Letters/secret");
    // Saves the project under the given name and returns the bytes of the file, so that two states
    // can be compared exactly.
    const auto contentOf = [&](const char* name) {
        const std::u16string path = launcher.folder.path(fromUtf8(name));
        EXPECT_TRUE(send(CT_SaveProject, VARIANT(BSTR(path))));
        return launcher.folder.read(name);
    };
    drop({launcher.folder.path(u"Letters"), file("a.txt", "one")}, list());
    SetFocus(GetDlgItem(view(), Browser::kAddressBox));
    name(u"Post");
    boxes.willPress({IDYES});
    record();
    EXPECT_TRUE(said({"cannot be saved"}));
    const std::string saved = contentOf("project");
    for (const char* copy : {"first copy", "second copy"}) {
        const std::u16string image = discImage();
        // The link is recorded with the content of the file that it leads to, and the unreadable
        // entry is absent.
        EXPECT_EQ(filesOn(image), (Files{"Letters/b.txt=two", "Letters/link=two", "a.txt=one"}));
        launcher.insert({.image = image});
        settle();
        click(u"dataTask.loadDisc.button");
        EXPECT_EQ(cells(3), (Texts{"On the disc", "On the disc"}));
        // While a disc is loaded the saved file begins with the same bytes as without one, and
        // what concerns the disc comes after them.
        EXPECT_TRUE(contentOf(copy).starts_with(saved)) << "It knows the disc as well.";
        // The disc has all of it, and its user has agreed to do without the rest.
        record();
        EXPECT_TRUE(said({}));
    }
    click(u"dataTask.loadDisc.button");

    // Asks all tasks whether the medium in this drive may be moved. The data task asks its user,
    // and Yes makes it release the disc while its own files stay in the list.
    launcher.tasks().SetString(launcher::prop::kDriveToMove, launcher.drivePath());
    boxes.willPress({IDYES});
    EXPECT_TRUE(launcher.tasks().allTasksAgree(launcher::prop::kMayMoveMedia));
    EXPECT_TRUE(said({"want to stop"}));
    EXPECT_EQ(cells(), (Texts{"Letters", "a.txt"}));
    EXPECT_TRUE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));

    // What was left out is not forgotten.
    send(CT_New);
    EXPECT_TRUE(send(CT_LoadProject, VARIANT(BSTR(launcher.folder.path(u"project")))));
    settle();
    EXPECT_TRUE(said({"Not everything could be added"}));
    EXPECT_TRUE(contentOf("third copy") == saved);
}

// Changes to a loaded disc are part of the project until they are recorded: a replaced file, a new
// name for a folder and a removal. They have to be applied again when the project is opened and
// its disc loaded.
TEST_F(DataDisc, WhatItsUserHasDoneToTheDiscIsSavedWithTheProject) {
    for (const char* path : {"Photos/a.jpg", "Photos/b.jpg"}) file(path, "old");
    drop({launcher.folder.path(u"Photos"), file("Oma.txt", "first"), file("plan.txt", "plan")},
         list());
    const std::u16string image = record();
    send(CT_New);
    continueDisc(image);
    ASSERT_EQ(cells(), (Texts{"Photos", "Oma.txt", "plan.txt"}));

    boxes.willPress({IDYES});
    drop({file("new/Oma.txt", "second")}, list());
    // The rows are Photos, Oma.txt and plan.txt. Row 0 gets a new name, and row 2 is removed
    // below.
    desktop.click(placeOf(0));
    desktop.tap(VK_F2);
    name(u"Pictures");
    desktop.click(placeOf(2));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
    const std::u16string project = launcher.folder.path(u"project.zembo");
    ASSERT_EQ(launcher.tasks().saveProject(task, project), launcher::SaveResult::saved);
    EXPECT_FALSE(ui().hasUnsavedProject());
    const std::u16string content = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(content))));
    EXPECT_TRUE(said({"already has a file “Oma.txt”", "remove the selection"}));

    const auto reopen = [&] {
        send(CT_New);
        ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(content))));
        click(u"dataTask.loadDisc.button");
    };
    reopen();
    ASSERT_EQ(cells(), (Texts{"Pictures", "Oma.txt"}));
    EXPECT_EQ(filesOn(record()),
              (Files{"Oma.txt=second", "Pictures/a.jpg=old", "Pictures/b.jpg=old"}));
    // What was done once is not done to what comes later.
    click(u"dataTask.loadDisc.button");
    // The plan was removed from the disc and is now added on purpose. The old removal in the saved
    // project was done by the recording before, so it must not be applied a second time.
    drop({launcher.folder.path(u"plan.txt")}, list());
    record();
    reopen();
    EXPECT_EQ(cells(), (Texts{"Pictures", "Oma.txt", "plan.txt"}));
}

// Opening a project that continues a disc loads the disc too. If the image cannot be found, the
// project opens without it and asks before it records anywhere else.
TEST_F(DataDisc, AProjectThatAddsToADiscIsOpenedWithItAndBeginsNoOtherUnasked) {
    const std::u16string used = insertUsedDisc();
    continueDisc(used);
    drop({file("second.txt", "two")}, list());
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
    // Saved twice: the content alone for CT_LoadProject, and as a project file that can be opened
    // like an argument of the program.
    ASSERT_EQ(launcher.tasks().saveProject(task, project + u".zembo"), launcher::SaveResult::saved);
    const auto reopen = [&] {
        send(CT_New);
        launcher.insert({Medium::cdR});
        settle();
        ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
        settle();
    };
    launcher.insert({Medium::cdR});
    // A blank disc is in the drive, yet the project has to find the image that it was saved with.
    // It also counts as saved once that has been read.
    launcher.suite().fullFrame()->projects().openArgument(project + u".zembo");
    EXPECT_TRUE(comesTo([&] { return cells() == Texts{"first.txt", "second.txt"}; }));
    EXPECT_EQ(discImage(), used);
    settle();
    EXPECT_FALSE(ui().hasUnsavedProject());

    const std::u16string hidden = used + u".hidden";
    ASSERT_TRUE(MoveFile(used, hidden));
    reopen();
    EXPECT_TRUE(said({"is not there any more"}));
    EXPECT_EQ(cells(), Texts{"second.txt"});
    boxes.willPress({IDCANCEL});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(said({"which is not loaded"}));
    ASSERT_TRUE(MoveFile(hidden, used));
    // The image is back but not loaded. Yes adds to it all the same, and the disc gets both files.
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "second.txt=two"}));
    EXPECT_EQ(discImage(), used);
}

// Reading a disc takes time, and another project is opened meanwhile. The result of the old
// reading must not end up in the new project, whether that has a disc of its own or none.
TEST_F(DataDisc, AProjectThatIsOpenedWhileADiscIsLoadedHasNothingOfTheOneBefore) {
    const std::u16string used = insertUsedDisc();
    const auto save = [&](std::u16string_view name) {
        const std::u16string project = launcher.folder.path(name);
        EXPECT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
        return project;
    };
    drop({file("other.txt", "other")}, list());
    const std::u16string plain = save(u"plain");
    continueDisc(used);
    const std::u16string continuing = save(u"continuing");
    for (const auto& [project, files] :
         {std::pair(plain, Texts{"other.txt"}), {continuing, {"first.txt", "other.txt"}}}) {
        send(CT_New);
        settle();
        drop({file("before.txt", "before")}, list());
        // Holds up the reading of the disc, so that the other project is opened in the middle of
        // it. The faults are cleared after that, and both can go on.
        setFaults({.sleepingFolder = parentFolder(used)});
        willChoose(used);
        PluginScene::click(u"dataTask.loadDisc.button");
        desktop.passTime(1'000);
        ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
        setFaults({});
        EXPECT_TRUE(comesTo([&] { return cells() == files; })) << testing::PrintToString(cells());
        settle();
        // Checked once more after everything has settled, when a late result for the project
        // before could have changed the list.
        EXPECT_EQ(cells(), files);
        boxes.take();
    }
}

/// Whatever disc it had last.
TEST_F(DataDisc, AProjectComesBackWithTheDiscThatItGoesTo) {
    const HWND label = GetDlgItem(view(), Browser::kAddressBox);
    const auto rename = [&](std::u16string_view text) {
        SetFocus(label);
        name(text);
    };
    // The name, the rows and the button together show the state: the button is disabled exactly if
    // the project is on a disc.
    const auto isAsSeen = [&](std::u16string_view disc, const Texts& files, bool isContinued) {
        EXPECT_EQ(GetWindowText(label), disc);
        EXPECT_EQ(cells(), files);
        EXPECT_EQ(IsWindowEnabled(control(u"dataTask.loadDisc.button")), !isContinued);
    };
    // Saves the project, opens it and compares both the view and the bytes of a second save. The
    // second save comes before settle(), when the disc may not have been read yet, and must lose
    // nothing.
    const auto comesBack = [&](std::u16string_view disc, const Texts& files, bool isContinued) {
        SCOPED_TRACE(toUtf8(disc) + testing::PrintToString(files));
        isAsSeen(disc, files, isContinued);
        const std::u16string project = launcher.folder.path(u"project");
        ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
        const std::string saved = launcher.folder.read("project");
        send(CT_New);
        ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
        // Also if the program ends before its disc has been read.
        ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
        EXPECT_TRUE(launcher.folder.read("project") == saved);
        settle();
        isAsSeen(disc, files, isContinued);
    };
    file("Births/a", "Weber");
    drop({launcher.folder.path(u"Births")}, list());
    rename(u"Weber");
    comesBack(u"Weber", {"Births"}, false);
    const std::u16string image = record();
    comesBack(u"Weber", {"Births"}, false);

    click(u"dataTask.loadDisc.button");
    drop({file("tree", "Weber")}, list());
    comesBack(u"Weber", {"Births", "tree"}, true);
    rename(u"Weber family");
    comesBack(u"Weber family", {"Births", "tree"}, true);
    ASSERT_EQ(record(), image);
    EXPECT_EQ(nameOf(image), "Weber family");
    comesBack(u"Weber family", {"Births", "tree"}, false);

    // The project is given another customer's files after its disc is finished. Births is row 0
    // and goes, while tree stays.
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    file("Deaths/b", "Schmid");
    drop({launcher.folder.path(u"Deaths")}, list());
    rename(u"Schmid");
    comesBack(u"Schmid", {"Deaths", "tree"}, false);
    boxes.take();
    // No begins a new disc. The former one keeps its files and gets none of the new ones, and from
    // then on the project comes back with the name and the rows of the new one.
    boxes.willPress({IDNO});
    const std::u16string next = record();
    EXPECT_TRUE(said({"This project adds to"}));
    EXPECT_EQ(filesOn(next), (Files{"Deaths/b=Schmid", "tree=Weber"}));
    EXPECT_EQ(filesOn(image), (Files{"Births/a=Weber", "tree=Weber"}));
    comesBack(u"Schmid", {"Deaths", "tree"}, false);
}

// A name that the user has typed is a wish that lasts until a disc carries it. Loading a disc with
// another name does not undo it, but a name that was recorded once gives way to what the disc is
// called later.
TEST_F(DataDisc, ATypedNameStaysUntilADiscHasItWhicheverThatIs) {
    const HWND label = GetDlgItem(view(), Browser::kAddressBox);
    const auto type = [&](std::u16string_view text) {
        SetFocus(label);
        name(text);
    };
    const std::u16string used = insertUsedDisc();
    drop({file("second.txt", "two")}, list());
    type(u"Summer");
    continueDisc(used);
    EXPECT_EQ(GetWindowText(label), u"Summer");
    ASSERT_EQ(record(), used);
    EXPECT_EQ(nameOf(used), "Summer");
    EXPECT_EQ(GetWindowText(label), u"Summer");

    // Nothing else is new, and the disc is not loaded.
    type(u"Autumn");
    boxes.take();
    boxes.willPress({IDYES});
    ASSERT_EQ(record(), used);
    EXPECT_TRUE(said({"This project adds to"}));
    EXPECT_EQ(nameOf(used), "Autumn");
    EXPECT_EQ(GetWindowText(label), u"Autumn");

    // What others have called it since is not undone.
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    EXPECT_EQ(GetWindowText(label), u"My disc");
    continueDisc(used);
    type(u"Winter");
    record();
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    // Before the disc is loaded the saved project shows the name that it knows. Loading then shows
    // "Winter", because "Autumn" has been on the disc already and is no open wish.
    EXPECT_EQ(GetWindowText(label), u"Autumn");
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(GetWindowText(label), u"Winter");
}

// Without a typed name the disc gets one from the time of its recording. The second recording has
// to get a new one, so the first is not kept as if it had been typed.
TEST_F(DataDisc, WithoutANameADiscIsCalledAfterItsOwnTime) {
    const TestClock clock;
    const HWND label = GetDlgItem(view(), Browser::kAddressBox);
    drop({file("a", "one")}, list());
    EXPECT_EQ(GetWindowText(label), u"My disc");
    for (const auto& [minute, disc] : {std::pair{2, "080315_1402"}, {3, "080315_1403"}}) {
        // The expected name has the local time, an hour ahead of the one that is set: 13:02 in UTC
        // on 15 March 2008 gives 080315_1402.
        setTestTime(utc(2008, 3, 15, 13, static_cast<WORD>(minute)));
        EXPECT_EQ(nameOf(record()), disc);
        EXPECT_EQ(toUtf8(GetWindowText(label)), disc);
    }
}

/// A disc image that "Direct to disc" has made, and to which it goes on adding files.
struct SharedDisc : DataDisc {
    // The other task formats the disc and puts a folder and a file on it, so the rows at the start
    // are Photos and plan.txt. The image is noted before the data task loads it.
    SharedDisc() {
        select(kZelTaskClass);
        click(u"zelTask.format.button");
        EXPECT_TRUE(said({"formatted and ready"}));
        file("Photos/a.jpg", "photo");
        addDirectly({launcher.folder.path(u"Photos"), file("plan.txt", "plan")});
        image = discImage();
        select(kDataTaskClass);
        continueDisc(image);
    }
    // Leaves the other task selected, so a test that goes on with the list has to select the data
    // task again. The wait for an empty pane lets an earlier result disappear before files are
    // dropped.
    void addDirectly(const std::vector<std::u16string>& files) {
        select(kZelTaskClass);
        settle();
        EXPECT_TRUE(comesTo([&] { return pane() == DLG_None; }));
        drop(files, control(u"zeltask.dropwnd.ctrl"));
        EXPECT_TRUE(said({"Your files are on the disc"}));
    }
    void remove(int row) {
        desktop.click(placeOf(row));
        boxes.willPress({IDYES});
        desktop.tap(VK_DELETE);
        EXPECT_TRUE(said({"remove the selection"}));
    }

    std::u16string image;
};

// The data task has changes that are not recorded yet when the other task adds a file to the same
// disc. Coming back, it reads the disc anew and applies its changes to that: Photos stays removed,
// and both new files are in the list.
TEST_F(SharedDisc, BothTasksGoOnWithItWhoeverWasLast) {
    remove(0);
    drop({file("second.txt", "two")}, list());
    addDirectly({file("direct.txt", "direct")});
    select(kDataTaskClass);
    EXPECT_TRUE(comesTo([&] {
        return cells() == Texts{"direct.txt", "plan.txt", "second.txt"};
    })) << testing::PrintToString(cells());
    settle();
    EXPECT_EQ(record(), image);
    EXPECT_TRUE(said({}));
    Files files{"direct.txt=direct", "plan.txt=plan", "second.txt=two"};
    EXPECT_EQ(filesOn(image), files);

    select(kZelTaskClass);
    const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
    EXPECT_TRUE(comesTo([&] {
        return valueOf(drive, &Ostrel::IDriveQv::get_TrayState) != TST_Open;
    })) << "The bar names its disc.";
    // The other task can still add directly after the data task has recorded a session, and
    // turning the disc into an ordinary one afterwards keeps all files.
    addDirectly({file("last.txt", "last")});
    files.insert("last.txt=last");
    EXPECT_EQ(filesOn(image), files);
    boxes.willPress({IDYES});
    click(u"zelTask.makecompatible.button");
    EXPECT_TRUE(said({"becomes an ordinary data disc", "ordinary data disc now"}));
    EXPECT_EQ(filesOn(image), files);
}

TEST_F(SharedDisc, IsRecordedAsItIsNowWithWhatItsUserHasChanged) {
    // By another program, while the list is in front.
    const auto addBeside = [&](const std::u16string& path) {
        // Adds the file through the exported function of the library, with neither task involved.
        // The data task stays in front and has no occasion to read the disc anew by itself.
        auto* const add = entry<packet_writing::GvxAddEntry>(LoadLibrary(u"gvxwapi.dll"), "GvxAdd");
        std::vector<std::u16string> lacking, newNames;
        EXPECT_EQ(add(
                      launcher.drivePath().front(), std::array{path},
                      [](std::uint32_t, std::uint32_t) { return true; }, lacking, newNames),
                  packet_writing::Added::all);
        settle();
    };
    remove(0);
    SetFocus(GetDlgItem(view(), Browser::kAddressBox));
    name(u"Summer");
    drop({file("second.txt", "two")}, list());
    addBeside(file("direct.txt", "direct"));
    // The task notices at the recording that the disc is not the one in the list. It shows the new
    // state and stops, so that the user sees it before anything is written.
    const auto asksForAnotherLook = [&] {
        boxes.willPress({IDOK});
        go();
        EXPECT_EQ(finish(), DLG_None);
        return said({"has changed since you last saw"});
    };
    EXPECT_TRUE(asksForAnotherLook());
    EXPECT_EQ(cells(), (Texts{"direct.txt", "plan.txt", "second.txt"}));

    // Changed once more after the list was updated. The comparison has to be made for each
    // attempt, and one confirmed look does not cover later changes.
    addBeside(file("last.txt", "last"));
    EXPECT_TRUE(asksForAnotherLook());
    EXPECT_EQ(record(), image);
    EXPECT_TRUE(said({}));
    EXPECT_EQ(filesOn(image),
              (Files{"direct.txt=direct", "last.txt=last", "plan.txt=plan", "second.txt=two"}));
    EXPECT_EQ(nameOf(image), "Summer");
}

// The command to record arrives while the disc is still being read after a change by the other
// task. It has to wait for the reading and then report the change instead of recording at once.
TEST_F(SharedDisc, WhoRecordsWhileItIsReadAnewHearsWhatHasChanged) {
    drop({file("second.txt", "two")}, list());
    addDirectly({file("direct.txt", "direct")});
    // Set before the data task is selected, so that the reading which this starts cannot end until
    // the command is there.
    setFaults({.sleepingFolder = parentFolder(image)});
    select(kDataTaskClass);
    // The list is being read when the command comes.
    desktop.then([&] { setFaults({}); });
    boxes.willPress({IDOK});
    send(CT_Go);
    Texts told;
    // take() empties the list of messages, so what it returns is kept in told for the check after
    // the wait.
    EXPECT_TRUE(comesTo([&] { return !(told = boxes.take()).empty(); }));
    EXPECT_THAT(told, testing::ElementsAre(testing::HasSubstr("has changed since you last saw")));
    EXPECT_EQ(finish(), DLG_None);
}

// A saved project renames Photos and removes plan.txt, while the disc goes on changing. Each
// change is applied if the file it was made for is still there.
TEST_F(SharedDisc, ASavedProjectChangesOnlyWhatIsStillThere) {
    desktop.click(placeOf(0));
    desktop.tap(VK_F2);
    name(u"Pictures");
    remove(1);
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    // Gives the rows that are shown if the expected ones do not come, as a plain false would not
    // tell what went wrong.
    const auto becomes = [&](const Texts& files) {
        select(kDataTaskClass);
        EXPECT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
        const bool isLoaded = comesTo([&] { return cells() == files; });
        return isLoaded ? testing::AssertionSuccess()
                        : testing::AssertionFailure() << testing::PrintToString(cells());
    };
    send(CT_New);
    addDirectly({file("direct.txt", "direct")});
    EXPECT_TRUE(becomes({"Pictures", "direct.txt"}));
    EXPECT_TRUE(said({}));

    // The same file again, which the project has not removed.
    record();
    send(CT_New);
    addDirectly({launcher.folder.path(u"plan.txt")});
    EXPECT_TRUE(becomes({"Pictures", "direct.txt", "plan.txt"}));
    EXPECT_TRUE(said({"changed since you removed"}));
}

// Photos is both a folder of the project and on the disc. Its new name has to be saved once for
// both, or the folder would come back twice, under the old name and the new one.
TEST_F(DataDisc, WhatTheProjectHasTooIsSavedUnderItsNewName) {
    file("Photos/a.jpg", "one");
    drop({launcher.folder.path(u"Photos")}, list());
    record();
    click(u"dataTask.loadDisc.button");
    ASSERT_EQ(cells(3), Texts{"On the disc"});
    desktop.click(placeOf(0));
    desktop.tap(VK_F2);
    name(u"Pictures");
    const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
    const std::u16string project = launcher.folder.path(u"project.zembo");
    EXPECT_EQ(launcher.tasks().saveProject(task, project), launcher::SaveResult::saved);
    EXPECT_FALSE(ui().hasUnsavedProject());

    const std::u16string content = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(content))));
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(content))));
    click(u"dataTask.loadDisc.button");
    EXPECT_EQ(cells(), Texts{"Pictures"});
}

// The new name concerns a file of the disc, and the project has none of its own. Once the session
// has written it, nothing is left to save.
TEST_F(DataDisc, ADiscThatWasOnlyChangedLeavesNothingToSave) {
    continueDisc(insertUsedDisc());
    desktop.click(placeOf(0));
    desktop.tap(VK_F2);
    name(u"renamed.txt");
    EXPECT_TRUE(ui().hasUnsavedProject());
    EXPECT_EQ(filesOn(record()), Files{"renamed.txt=one"});
    EXPECT_FALSE(ui().hasUnsavedProject());
}

// A session is first cancelled and then stopped by a write error. Both times the earlier files on
// the disc are still there, the list stays complete, and a third attempt records everything.
TEST_F(DataDisc, ASessionThatHasFailedCanBeRecordedAgain) {
    continueDisc(insertUsedDisc());
    // Large enough for the stall and the write error below to come before it is complete.
    const std::string large(200'000, 'x');
    drop({file("second.txt", large)}, list());
    setFaults({.stallsAfter = 20});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording"); }));
    cancel();
    finish();
    settle();
    const std::vector<std::string> told = boxes.take();
    ASSERT_FALSE(told.empty());
    EXPECT_THAT(told.back(), testing::HasSubstr("Those that were there before still are"));

    setFaults({.writeErrorAfter = 20});
    go();
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), testing::HasSubstr("Those that were there before still are"));
    settle();
    send(CT_Error_Cancel);
    EXPECT_EQ(cells(), (Texts{"first.txt", "second.txt"}));
    EXPECT_TRUE(ui().hasUnsavedProject());
    setFaults({});
    EXPECT_EQ(filesOn(record()), (Files{"first.txt=one", "second.txt=" + large}));
}

// Choosing a drive with a disc that has room offers to continue it, and Return accepts that.
TEST_F(DataDisc, OffersToContinueADiscAndGivesItUpOnlyWithConsent) {
    insertUsedDisc();
    store(u"AppendDiscs", 1);
    boxes.will([&](HWND) { desktop.then([&] { desktop.tap(VK_RETURN); }); });
    choose(launcher.drivePath());
    settle();
    EXPECT_TRUE(said({"has room for more"}));
    ASSERT_TRUE(comesTo([&] { return cells() == Texts{"first.txt"}; }));

    launcher.tasks().SetString(launcher::prop::kDriveToMove, launcher.drivePath());
    // With No the task does not let the medium go, and one task that refuses is enough for
    // allTasksAgree to return false.
    boxes.willPress({IDNO, IDNO});
    EXPECT_FALSE(launcher.tasks().allTasksAgree(launcher::prop::kMayMoveMedia));
    click(u"dataTask.newProject.button");
    EXPECT_EQ(cells(), Texts());
    EXPECT_FALSE(ui().project().isChanged());
}

// The device is a file of the test that does not exist at first. The dialog has to say so and stay
// open, and accept the image once it can be read.
TEST_F(DataDisc, BootsFromAFloppy) {
    drop({file("a.txt", "one")}, list());
    const LONG withoutImage = ui().GetLong(TPLT_UsedKB);
    store(u"FloppyDevice", launcher.folder.path(u"floppy"));
    boxes.will([&](HWND dialog) {
        // SendMessage returns after the dialog has handled the command, so its status can be read
        // in the next line.
        SendMessage(dialog, WM_COMMAND, IDOK);
        EXPECT_THAT(toUtf8(GetDlgItemText(dialog, kStatus)), testing::HasSubstr("cannot be read"));
        desktop.then([&, dialog] {
            keep("boot-image", dialog);
            // 1,474,560 bytes are the 1440 KB of a floppy, and the two bytes at 510 are the
            // signature that ends its boot sector. The used room has to grow by more than 1400 KB
            // below.
            file("floppy", std::string(1'474'560, 'B').replace(510, 2, "\x55\xAA"));
            PostMessage(dialog, WM_COMMAND, IDOK);
        });
    });
    click(u"dataTask.makeBootable.button");
    EXPECT_EQ(cells(), (Texts{"a.txt", "Boot image"}));
    EXPECT_GT(ui().GetLong(TPLT_UsedKB), withoutImage + 1400);
    // With a boot image in the project no disc can be loaded, just as a loaded disc disables the
    // button for booting.
    EXPECT_FALSE(IsWindowEnabled(control(u"dataTask.loadDisc.button")));

    const std::u16string image = record();
    EXPECT_THAT(xorriso(image, "-report_el_torito plain"),
                testing::ContainsRegex("El Torito boot img : +1 +BIOS +y +fd1.4"));
    // The boot image has a row in the list but is no file on the disc.
    EXPECT_EQ(filesOn(image), Files{"a.txt=one"});
}

TEST_F(DataDisc, SaysAtOnceWhenAnImageCannotBoot) {
    // One byte more than twice the 1,474,560 of the floppy image. At the end of the test it is
    // recorded as the image of a hard disk.
    std::string disk(2'949'121, '\0');
    store(u"BootImagePath", file("disk.img", disk));
    store(u"BootImageSource", 2);
    boxes.will([&](HWND dialog) {
        // The same file is replaced three times, and kFromFile makes the dialog judge it again
        // each time: two bytes are no image, zeros have no partition, and the last version is
        // accepted.
        file("disk.img", "no");
        SendMessage(dialog, WM_COMMAND, kFromFile);
        EXPECT_THAT(toUtf8(GetDlgItemText(dialog, kStatus)), testing::HasSubstr("no image"));
        file("disk.img", disk);
        SendMessage(dialog, WM_COMMAND, kFromFile);
        EXPECT_THAT(toUtf8(GetDlgItemText(dialog, kStatus)), testing::HasSubstr("one partition"));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
        // replace() returns the string itself, so the index writes into the same image. The
        // signature goes to bytes 510 and 511, and byte 450 lies in the first partition entry,
        // which then is the one that the dialog wants.
        disk.replace(510, 2, "\x55\xAA")[450] = 0x06;
        file("disk.img", disk);
        SendMessage(dialog, WM_COMMAND, kFromFile);
        PostMessage(dialog, WM_COMMAND, IDOK);
    });
    click(u"dataTask.makeBootable.button");
    drop({file("a.txt", "one")}, list());
    EXPECT_THAT(xorriso(record(), "-report_el_torito plain"),
                testing::ContainsRegex("BIOS +y +hd"));

    // Removed from the view, it is gone from the next disc.
    desktop.click(placeOf(1));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    EXPECT_THAT(xorriso(record(), "-report_el_torito plain"),
                testing::Not(testing::HasSubstr("BIOS")));
}

// The destination is a file that the user names. The first recording creates it, and the second
// one must not overwrite it without consent.
TEST_F(DataDisc, SavesAnImageAndAsksBeforeItIsReplaced) {
    drop({file("a.txt", "one")}, list());
    const std::u16string image = launcher.folder.path(u"data.iso");
    store(u"FilterIndex", 2);
    willChoose(image);
    choose(u"BROWSE");
    ASSERT_EQ(ui().GetString(TPST_CurrentPath), image);
    record();
    boxes.take();

    drop({file("b.txt", "two")}, list());
    // No keeps the file, which is read back to show that it still has its first content.
    boxes.willPress({IDNO});
    go();
    EXPECT_TRUE(said({"“data.iso” already exists"}));
    EXPECT_EQ(filesOn(image), Files{"a.txt=one"});
}

// A second recorder with a DVD becomes the destination. No answer is queued for the warning, and
// the attempt ends without a recording.
TEST_F(DataDisc, WarnsOfADvdThatStaysOpen) {
    store(u"ShowDVDAppendWarning", 1);
    const recorder::Unit unit = launcher.add();
    qv(library::insertDisc, unit, recorder::SimulatedDisc{Medium::dvdPlusR});
    choose(qv(library::letter, unit) + std::u16string(u":\\"));
    drop({file("a.txt", "one")}, list());
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(said({"leaves this DVD open"}));

    // With this setting the disc is closed, so there is nothing left to warn of.
    store(u"CloseDVD", 1);
    record();
    EXPECT_TRUE(said({}));
}

// The two files make 2,800,000 bytes, more than one of these small discs holds. One question is
// asked for the whole recording, and Yes lets it go over several discs.
TEST_F(DataDisc, SpansDiscsWhenThatIsWanted) {
    const recorder::SimulatedDisc small{.capacity = 1200};
    const std::string large(1'400'000, 'x');
    launcher.insert(small);
    drop({file("a", large), file("b", large)}, list());
    store(u"SpanDiscs", 1);
    boxes.willPress({IDYES});
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(boxes.take().size(), 1u);
}

// Goes through the panel of the scan: its folder, its kinds of files, closing and opening it, a
// cancelled scan and a complete one. The file that is no music must not be added.
TEST_F(DataDisc, TheQuickScanFillsTheProject) {
    file("home/song.mp3", "la");
    file("home/note.xyz", "no");
    if (IsWindowVisible(control(u"quickFind.expand.btn"))) click(u"quickFind.expand.btn");
    const std::u16string home = launcher.folder.path(u"home");
    // The message carries a pointer to the path, so it is sent and not posted: the text has to
    // exist until it has been handled.
    SendMessage(control(u"dataTask.quickScan"), quick_scan::kSetSource, 0,
                reinterpret_cast<LPARAM>(home.c_str()));
    click(u"quickFind.music.chk");
    keep("quick-scan");
    click(u"quickFind.condense.btn");
    click(u"quickFind.expand.btn");
    EXPECT_TRUE(SendMessage(control(u"quickFind.music.chk"), BM_GETCHECK)) << "as it was left";

    // A cancelled scan gives the project back, and the next one works.
    PostMessage(control(u"dataTask.quickScan"), WM_COMMAND, command::kScan);
    PostMessage(control(u"dataTask.quickScan"), WM_COMMAND, command::kCancelScan);
    settle();
    EXPECT_TRUE(IsWindowEnabled(view()));
    EXPECT_TRUE(ui().GetBool(TPBT_EnableActionBtn));
    boxes.take();

    // A click turns the box over, so its state is asked first, or a box that is still checked
    // would be cleared.
    if (!SendMessage(control(u"quickFind.music.chk"), BM_GETCHECK)) click(u"quickFind.music.chk");
    boxes.willPress({IDYES});
    click(u"quickFind.scan.btn");
    EXPECT_EQ(cells(), Texts{"Music"});
    EXPECT_THAT(filesOn(record()), testing::ElementsAre(testing::EndsWith("song.mp3=la")));
}

// Two of the folders hold music and the third a file of another kind, so that scans can find
// something, something else, or nothing.
struct QuickScans : DataDisc {
    QuickScans() {
        file("songs/new.mp3", "new");
        file("others/other.mp3", "other");
        file("texts/note.xyz", "no");
        if (IsWindowVisible(control(u"quickFind.expand.btn"))) click(u"quickFind.expand.btn");
    }
    // Queues the answers after the panel is set and before the scan starts. The box for music is
    // clicked only if it is not checked yet, so the method can be called several times.
    void findMusicIn(std::u16string_view folder, std::initializer_list<int> answers = {}) {
        const std::u16string source = launcher.folder.path(folder);
        SendMessage(control(u"dataTask.quickScan"), quick_scan::kSetSource, 0,
                    reinterpret_cast<LPARAM>(source.c_str()));
        if (!SendMessage(control(u"quickFind.music.chk"), BM_GETCHECK))
            click(u"quickFind.music.chk");
        boxes.willPress(answers);
        click(u"quickFind.scan.btn");
        settle();
    }
};

// The user has added a folder called Music, the same name that scans use. It must neither be
// replaced nor emptied by them.
TEST_F(QuickScans, LeaveAFolderAloneThatTheyHaveNotMade) {
    file("Music/own.mp3", "own");
    drop({launcher.folder.path(u"Music")}, list());
    launcher.insert({.image = record()});
    settle();
    click(u"dataTask.loadDisc.button");
    boxes.take();

    findMusicIn(u"texts", {IDNO});
    EXPECT_TRUE(said({"Nothing was found for: Music"}));
    findMusicIn(u"Music");
    findMusicIn(u"songs");
    EXPECT_TRUE(said({}));
    const Files found = filesOn(record());
    // The two are own.mp3, which counts once although the second scan has found it again, and the
    // new.mp3 from songs.
    EXPECT_EQ(found.size(), 2u) << testing::PrintToString(found);
    EXPECT_TRUE(found.contains("Music/own.mp3=own"));
}

// A scan replaces what an earlier one has found, after a question. If it finds nothing, the
// earlier result stays.
TEST_F(QuickScans, ReplaceWhatTheyHaveFoundOnceThereIsSomethingElse) {
    findMusicIn(u"songs");
    // Yes agrees to the replacement and No rejects the empty result, so Music with the first find
    // is still in the list.
    findMusicIn(u"texts", {IDYES, IDNO});
    EXPECT_TRUE(said({"Do you want to replace them", "Nothing was found for: Music"}));
    EXPECT_EQ(cells(), Texts{"Music"});
    findMusicIn(u"others", {IDYES});
    EXPECT_TRUE(said({"Do you want to replace them"}));

    // Also once the project was closed, and after a disc.
    const std::u16string project = launcher.folder.path(u"project");
    ASSERT_TRUE(send(CT_SaveProject, VARIANT(BSTR(project))));
    send(CT_New);
    ASSERT_TRUE(send(CT_LoadProject, VARIANT(BSTR(project))));
    record();
    click(u"dataTask.loadDisc.button");
    launcher.tasks().SetString(launcher::prop::kDriveToMove, launcher.drivePath());
    boxes.willPress({IDYES});
    EXPECT_TRUE(launcher.tasks().allTasksAgree(launcher::prop::kMayMoveMedia));
    EXPECT_TRUE(said({"want to stop"}));
    findMusicIn(u"songs", {IDYES});
    EXPECT_TRUE(said({"Do you want to replace them"}));
    findMusicIn(u"others", {IDYES});
    EXPECT_TRUE(said({"Do you want to replace them"}));

    // Puts a file of the user's own into the folder of the scan. The scan that finds nothing
    // leaves both files in place.
    drop({file("own.mp3", "own")}, placeOf(0));
    findMusicIn(u"texts", {IDNO});
    EXPECT_TRUE(said({"Nothing was found for: Music"}));
    EXPECT_EQ(filesOn(record()), (Files{"Music/other.mp3=other", "Music/own.mp3=own"}));
}

// A song that the user has removed from the result must stay out, both when the scan is repeated
// and when the file later appears under the name of another one.
TEST_F(QuickScans, BringNothingUnderAnotherNameThatTheirUserHasTakenOut) {
    file("songs/old.mp3", "old");
    file("songs/private.mp3", "private");
    findMusicIn(u"songs");
    desktop.click(placeOf(0));
    desktop.tap(VK_RETURN);
    ASSERT_EQ(cells(), (Texts{"new.mp3", "old.mp3", "private.mp3"}));
    desktop.click(placeOf(2));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    boxes.take();
    findMusicIn(u"songs", {IDYES});
    EXPECT_TRUE(said({"Do you want to replace them", "could not be added"}));
    const std::filesystem::path songs = launcher.folder.host() / "songs";
    // rename() replaces the file that is there, so new.mp3 now has the content of the removed one.
    // The recording leaves it out, and old.mp3 is the only song on the disc.
    rename(songs / "private.mp3", songs / "new.mp3");
    boxes.willPress({IDYES});
    EXPECT_EQ(filesOn(record()), Files{"Music/old.mp3=old"});
    EXPECT_TRUE(said({"cannot be saved"}));
}

TEST_F(QuickScans, TellWhatIsNewInAFolderThatTheirUserHasTakenOut) {
    file("songs/Trip/old.mp3", "old");
    findMusicIn(u"songs");
    desktop.click(placeOf(0));
    desktop.tap(VK_RETURN);
    ASSERT_EQ(cells(), (Texts{"Trip", "new.mp3"}));
    // The click below hits the same place as the one that selected the folder before. Without the
    // pause the two could count as a double click and open the row instead of selecting it.
    desktop.passTime(GetDoubleClickTime() + 1);
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    boxes.take();
    // In the first round the folder has just what it had when it was removed. Before the second
    // its file is exchanged for another, and the reason in the dialog has to change with that.
    for (const std::string why : {"You may have removed it", "it has new files"}) {
        boxes.willPress({IDYES});
        boxes.will([&](HWND dialog) {
            const ListView list(GetDlgItem(dialog, kFileList));
            // One row for the whole folder and none for its files; its second column gives the
            // reason.
            EXPECT_EQ(list.itemCount(), 1);
            EXPECT_THAT(toUtf8(list.itemText(0)), testing::EndsWith("/Trip"));
            EXPECT_THAT(toUtf8(list.itemText(0, 1)), testing::HasSubstr(why));
            PostMessage(dialog, WM_COMMAND, IDOK);
        });
        findMusicIn(u"songs");
        EXPECT_TRUE(said({"Do you want to replace them", "could not be added"}));
        std::filesystem::remove(launcher.folder.host() / "songs/Trip/old.mp3");
        file("songs/Trip/other.mp3", "other");
    }
}

// Here the folder of the scan was removed as a whole. That is no choice about single files, so the
// next scan adds all of it again without a word.
TEST_F(QuickScans, BringBackAllOfAFolderThatTheirUserHasRemoved) {
    findMusicIn(u"songs");
    desktop.click(placeOf(0));
    boxes.willPress({IDYES});
    desktop.tap(VK_DELETE);
    ASSERT_EQ(cells(), Texts());
    boxes.take();
    findMusicIn(u"songs");
    EXPECT_TRUE(said({}));
    EXPECT_EQ(filesOn(record()), Files{"Music/new.mp3=new"});
}

// The folder has music but no photos, and both are asked for. The question about the missing kind
// comes before anything is added, so No leaves the project untouched.
TEST_F(QuickScans, AddNothingBeforeTheirLastQuestionIsAnswered) {
    file("mixed/new.mp3", "new");
    click(u"quickFind.photos.chk");
    const auto cellsAfter = [&](int answer) {
        // The text is overwritten when the question comes. If none came, it would remain and the
        // comparison with an empty list would fail.
        Texts meanwhile{"no question"};
        // Runs while the question is open and reads the list at that moment. The answer is copied,
        // everything else is used in place.
        boxes.will([&, answer](HWND dialog) {
            meanwhile = cells();
            PostMessage(dialog, WM_COMMAND, answer);
        });
        findMusicIn(u"mixed");
        EXPECT_TRUE(said({"found no files for: Photos"}));
        EXPECT_EQ(meanwhile, Texts());
        return cells();
    };
    EXPECT_EQ(cellsAfter(IDNO), Texts());
    EXPECT_FALSE(ui().project().isChanged());
    EXPECT_EQ(cellsAfter(IDYES), Texts{"Music"});
}

// A folder that does not exist is reported, and the scan must not be left running.
TEST_F(DataDisc, TheQuickScanTellsOfAFolderThatIsGone) {
    click(u"quickFind.expand.btn");
    const std::u16string gone = launcher.folder.path(u"gone");
    SendMessage(control(u"dataTask.quickScan"), quick_scan::kSetSource, 0,
                reinterpret_cast<LPARAM>(gone.c_str()));
    click(u"quickFind.music.chk");
    click(u"quickFind.scan.btn");
    EXPECT_TRUE(said({"could not be searched"}));
    EXPECT_FALSE(ui().GetBool(TPBT_Running));
}

struct GermanDataDisc : DataDisc {
    GermanDataDisc() : DataDisc(u"DEU") {}
};

// The device cannot be opened, so the dialog shows its message in German when the picture is
// taken. The command to cancel then closes it, and it has been the only box.
TEST_F(GermanDataDisc, HasItsOwnWords) {
    keep("data-disc-DEU");
    store(u"FloppyDevice", u"/dev/no-floppy");
    boxes.will([&](HWND dialog) {
        EXPECT_EQ(GetWindowText(dialog), u"Disc startfähig machen");
        SendMessage(dialog, WM_COMMAND, IDOK);
        desktop.then([&, dialog] {
            keep("boot-image-DEU", dialog);
            PostMessage(dialog, WM_COMMAND, IDCANCEL);
        });
    });
    click(u"dataTask.makeBootable.button");
    EXPECT_EQ(boxes.take().size(), 1u);
}

}  // namespace
}  // namespace tovan::ferrow
