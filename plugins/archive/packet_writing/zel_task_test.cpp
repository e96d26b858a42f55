/*
 * Drives the packet writing task in a simulated recorder, whose discs are image files, and checks
 * what is said, what the window shows and which files the image holds. A typical test inserts and
 * formats a disc, drops files, lets the job finish and settle, and then compares. Answers have to
 * be prepared before the click that raises the question, and faults before the drop that they are
 * to hold up.
 */
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <fstream>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/tasks/task_properties.h"
#include "platform/base/path_text.h"
#include "platform/controls/list_view.h"
#include "platform/system/folders.h"
#include "platform/testing/privileges.h"
#include "plugins/archive/commands.h"
#include "plugins/archive/testing/all_tasks_scene.h"

namespace tovan::ferrow {
namespace {

using Files = std::set<std::string>;
using recorder::Medium;

struct PacketWriting : AllTasksScene {
    explicit PacketWriting(std::u16string language = u"ENU")
        : AllTasksScene(kZelTaskClass, std::move(language)) {}

    void insert(Medium medium) {
        launcher.insert({medium});
        settle();
    }
    // After this the image in the drive is the task's own and still empty. The message is asked
    // for here, so later checks do not list it again.
    void insertFormatted() {
        insert(Medium::dvdPlusRw);
        click(u"zelTask.format.button");
        ASSERT_TRUE(said({"formatted and ready"}));
    }
    /// In the next list of files.
    void expectOneListed(std::u16string& path) {
        // Has to be called before the list opens. The path is written through a reference, so the
        // caller's string must live until then.
        boxes.will([&path](HWND dialog) {
            constexpr int kFileList = 146;
            const ListView list(GetDlgItem(dialog, kFileList));
            EXPECT_EQ(list.itemCount(), 1);
            path = list.itemText(0);
            // Posted and not sent, so that this handler returns before the dialog closes.
            PostMessage(dialog, WM_COMMAND, IDOK);
        });
    }
    HWND dropWindow() const { return control(u"zeltask.dropwnd.ctrl"); }
};

TEST_F(PacketWriting, DroppedFilesAreRecordedWhileTheWindowWaits) {
    insertFormatted();
    keep("packet-writing");
    const HWND task = GetParent(dropWindow());
    // Holds the copy up, so that the disabled window and the progress pane can be seen while it is
    // under way. Clearing the faults below lets it end.
    setFaults({.stallsAfter = 1});
    drop({file("a.txt", "one"), file("b.txt", "two")}, dropWindow());
    EXPECT_FALSE(IsWindowEnabled(task));
    EXPECT_EQ(pane(), DLG_Progress);
    setFaults({});

    EXPECT_EQ(finish(), DLG_None);
    EXPECT_TRUE(IsWindowEnabled(task));
    settle();
    EXPECT_TRUE(said({"Your files are on the disc:\na.txt\nb.txt"}));
    EXPECT_EQ(filesOn(discImage()), (Files{"a.txt=one", "b.txt=two"}));

    // The no keeps the present image, although formatting was clicked, and the yes belongs to the
    // second click, which finishes it.
    boxes.willPress({IDNO, IDYES});
    click(u"zelTask.format.button");
    click(u"zelTask.makecompatible.button");
    EXPECT_TRUE(said({"begin a new disc image", "“Files.iso” becomes", "ordinary data disc"}));
    EXPECT_EQ(filesOn(discImage()), (Files{"a.txt=one", "b.txt=two"}));
}

TEST_F(PacketWriting, AFinishedOrDeclinedDiscGivesWayToANewOne) {
    // The style that showNextDisc() sets is how beginsImage() can be seen from outside.
    const auto isNextNew = [&] { return ui().GetLong(TPLT_BitbudgetStyle) == BBST_DataNoAppend; };
    insertFormatted();
    EXPECT_FALSE(isNextNew());
    const std::u16string first = discImage();
    drop({file("a.txt", "one")}, dropWindow());
    finish();
    settle();
    // Drops what has been said so far, so that the next check lists only what follows.
    boxes.take();
    // Finished
    boxes.willPress({IDYES});
    click(u"zelTask.makecompatible.button");
    EXPECT_TRUE(isNextNew());
    // No answer is prepared for this click: the finished image is no longer the task's, so
    // mayFormat() has nothing to ask.
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"becomes an ordinary", "ordinary data disc now", "formatted and ready"}));
    EXPECT_FALSE(isNextNew());
    const std::u16string second = discImage();
    ASSERT_NE(second, first);
    // Declined
    boxes.willPress({IDYES});
    // This image still takes files, so here the question does come, and the yes gives it up.
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"begin a new disc image", "formatted and ready"}));
    EXPECT_NE(discImage(), second);
    // Giving an image up does not touch its file: the first keeps its content, and the second
    // stays there, empty.
    EXPECT_EQ(filesOn(first), Files{"a.txt=one"});
    EXPECT_EQ(filesOn(second), Files());
}

TEST_F(PacketWriting, TellsUnderWhichNameAFileIsThatWasAddedAgain) {
    insertFormatted();
    // Both rounds drop a file of the same name. The second must not replace the first, so it gets
    // a number, and both contents are on the disc in the end.
    for (const char* content : {"before", "after"}) {
        drop({file("Konto.csv", content)}, dropWindow());
        finish();
        settle();
    }
    EXPECT_TRUE(said({"Your files are on the disc", "Konto (2).csv"}));
    EXPECT_EQ(filesOn(discImage()), (Files{"Konto.csv=before", "Konto (2).csv=after"}));
}

TEST_F(PacketWriting, BeginsWithTheChoiceOfTheFilesAndNotWithTheirFirstByte) {
    insertFormatted();
    const HWND task = GetParent(dropWindow());
    // Nobody has heard yet whether the disk of the files is awake.
    drop({file("a.txt", "one")}, dropWindow());
    // begin() has set this, though startCopy() has not run yet.
    EXPECT_TRUE(ui().GetBool(TPBT_Running));
    EXPECT_FALSE(IsWindowEnabled(task));
    // Sent straight to the window, since a message reaches it even while it is disabled. isFree()
    // has to turn it away.
    SendMessage(task, WM_COMMAND, command::kZelMakeCompatible);
    EXPECT_EQ(finish(), DLG_None);
    settle();
    EXPECT_TRUE(said({"Nothing else has begun", "Your files are on the disc"}));
    EXPECT_EQ(filesOn(discImage()), Files{"a.txt=one"});
}

TEST_F(PacketWriting, ItsDiscStaysItsOwnWhateverOthersRecord) {
    insertFormatted();
    const std::u16string own = discImage();
    // Another disc takes the place of the task's image, and the drop has to bring that image back
    // before it copies.
    insert(Medium::cdR);
    drop({file("a.txt", "one")}, dropWindow());
    finish();
    settle();
    EXPECT_TRUE(said({"Your files are on the disc"}));
    EXPECT_EQ(discImage(), own);
    EXPECT_EQ(filesOn(own), Files{"a.txt=one"});
}

TEST_F(PacketWriting, DoesNothingToAnotherDiscThatHasComeInItsPlace) {
    insertFormatted();
    // This image is given up below and then plays the foreign one. It is still formatted and
    // empty, so only the memory of the own path keeps files off it.
    const std::u16string other = discImage();
    boxes.willPress({IDYES});
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"begin a new disc image", "formatted and ready"}));
    const std::u16string own = discImage();
    ASSERT_NE(own, other);
    // Another task continues it.
    launcher.insert({.image = other});
    settle();
    drop({file("a.txt", "one")}, dropWindow());
    finish();
    settle();
    EXPECT_TRUE(said({"Your files are on the disc"}));
    EXPECT_EQ(filesOn(own), Files{"a.txt=one"});
    EXPECT_EQ(filesOn(other), Files());

    // While its user is asked
    boxes.will([&](HWND question) {
        // The disc changes while the question is open, so the yes no longer fits. finish() starts
        // over, brings the own image back and asks a second time.
        launcher.insert({.image = other});
        PostMessage(question, WM_COMMAND, IDYES);
    });
    // Answers that second question, so in the end nothing is finished, and only the two questions
    // have been said.
    boxes.willPress({IDNO});
    click(u"zelTask.makecompatible.button");
    EXPECT_TRUE(said({"becomes an ordinary", "becomes an ordinary"}));
}

TEST_F(PacketWriting, SaysThatItsDiscIsAwayAndGoesOnWithItOnceItIsBack) {
    insertFormatted();
    const std::u16string own = discImage();
    const std::u16string away = own + u" on another disk";
    insert(Medium::cdR);
    // Under another name the image is missing at the path that the task remembers.
    ASSERT_TRUE(MoveFile(own, away));
    // No finish() follows, since the search for the image ends this drop before a copy starts.
    drop({file("a.txt", "one")}, dropWindow());
    settle();
    EXPECT_TRUE(said({"Put it back in its place, or format a new one"}));

    // The path was not forgotten when the image was gone, so it is enough to put the file back.
    ASSERT_TRUE(MoveFile(away, own));
    drop({file("a.txt", "one")}, dropWindow());
    finish();
    settle();
    EXPECT_TRUE(said({"Your files are on the disc"}));
    EXPECT_EQ(filesOn(own), Files{"a.txt=one"});

    // Who wants a new one need not hear that the old one is gone.
    insert(Medium::cdR);
    ASSERT_TRUE(MoveFile(own, away));
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"formatted and ready"}));
}

TEST_F(PacketWriting, WhoComesToTheTaskSeesItsDisc) {
    insertFormatted();
    const std::u16string own = discImage();
    insert(Medium::cdR);
    ASSERT_NE(discImage(), own);
    // The disc is brought back from a timer, so the test waits for it instead of looking at once.
    launcher.tasks().NotifyCurrentTask(launcher::prop::kActive);
    EXPECT_TRUE(comesTo([&] { return discImage() == own; }));
}

TEST_F(PacketWriting, AnImageThatTakesNoMoreFilesIsToldAndGivesWayToANewOne) {
    namespace fs = std::filesystem;
    const fs::path older = launcher.folder.host() / "older.iso";
    const struct {
        const char* how;
        std::function<void(const fs::path& image)> change;
    } kChanges[] = {
        {"continued by a program that leaves no mark of ours",
         [](const fs::path& image) {
             // Opened for reading and writing together, which keeps the rest of the file; for
             // writing alone it would be emptied.
             std::fstream file(image, std::ios::in | std::ios::out | std::ios::binary);
             // 16 * 2048 + 574 = 33342 is the first of the 128 bytes that become spaces.
             file.seekp(16 * 2048 + 574);
             file << std::string(128, ' ');
         }},
        {"an older one put back",
         [&](const fs::path& image) {
             fs::copy_file(older, image, fs::copy_options::overwrite_existing);
         }},
    };
    const auto isNextNew = [&] { return ui().GetLong(TPLT_BitbudgetStyle) == BBST_DataNoAppend; };
    // Gives the first round its formatted disc and its message. The second round gets both from
    // the click at the end of the loop.
    click(u"zelTask.format.button");
    for (const auto& [how, change] : kChanges) {
        SCOPED_TRACE(how);
        const fs::path image = toHostPath(discImage());
        // Copied before the drop, so what is put back later knows nothing of a.txt.
        fs::copy_file(image, older, fs::copy_options::overwrite_existing);
        drop({file("a.txt", std::string(100'000, 'a'))}, dropWindow());
        finish();
        settle();
        EXPECT_TRUE(said({"formatted and ready", "Your files are on the disc"}));
        change(image);
        // The job begins, but mayWork() asks the image before the copy and ends it there, so b.txt
        // goes nowhere.
        drop({file("b.txt", "two")}, dropWindow());
        finish();
        settle();
        EXPECT_TRUE(said({image.filename().string() + "” was continued as a data disc"}));
        // The image has been forgotten, so the next files need a new one.
        EXPECT_TRUE(isNextNew());
        click(u"zelTask.format.button");
        EXPECT_NE(toHostPath(discImage()), image);
    }
    // Whoever comes to the task sees it as well.
    kChanges[0].change(toHostPath(discImage()));
    // The change to the file alone does not reach the bar; it takes the look when somebody comes
    // to the task.
    EXPECT_FALSE(isNextNew());
    launcher.tasks().NotifyCurrentTask(launcher::prop::kActive);
    EXPECT_TRUE(comesTo(isNextNew));
}

TEST_F(PacketWriting, NamesTheFilesThatItCannotReadAndCopiesTheOthers) {
    insertFormatted();
    file("folder/a.txt", "one");
    makeUnreadable(launcher.folder.host() / "folder/secret");
    const auto dropAndSee = [&](std::u16string_view name, const char* said) {
        std::u16string listed;
        // Prepared before the drop, because the list opens by itself once the copy has ended.
        expectOneListed(listed);
        drop({launcher.folder.path(name)}, dropWindow());
        EXPECT_EQ(finish(), DLG_None);
        // The list comes after the job has ended, on a stack of its own, so its path may arrive
        // later than finish() returns.
        ASSERT_TRUE(comesTo([&] { return !listed.empty(); }));
        EXPECT_TRUE(listed.ends_with(u"folder/secret")) << toUtf8(listed);
        EXPECT_THAT(boxes.take(), testing::ElementsAre(testing::HasSubstr(said)));
        // The same after both drops: the first adds this one file, and the second adds nothing.
        EXPECT_EQ(filesOn(discImage()), Files{"folder/a.txt=one"});
    };
    // Here a readable file remains beside the unreadable one. In the next drop the unreadable one
    // is all there is, so the copy as a whole fails.
    dropAndSee(u"folder", "All else is on the disc");
    dropAndSee(u"folder\\secret", "nothing was copied");
}

TEST_F(PacketWriting, AFileThatVanishesWhileOthersAreCopiedIsNamedAndNotOnTheDisc) {
    insertFormatted();
    // The stall keeps the film in progress long enough for the letter to be removed while it still
    // waits for its turn.
    setFaults({.stallsAfter = 1000});
    const std::u16string letter = file("letter", "Dear all");
    const std::string film(20'000'000, 'x');
    drop({file("a film", film), letter}, dropWindow());
    ASSERT_TRUE(comesTo(
        [&] { return ui().progressPane().GetLong(launcher::progress_prop::kPercent) > 0; }));
    std::filesystem::remove(toHostPath(letter));
    std::u16string listed;
    expectOneListed(listed);
    setFaults({});
    finish();
    ASSERT_TRUE(comesTo([&] { return !listed.empty(); }));
    EXPECT_TRUE(listed.ends_with(u"letter")) << toUtf8(listed);
    // Compared inside EXPECT_TRUE, since a failing EXPECT_EQ would print the 20,000,000 characters
    // of the film.
    EXPECT_TRUE(filesOn(discImage()) == Files{"a film=" + film});
}

TEST_F(PacketWriting, TellsOfAFullDiscThatNothingWasCopied) {
    launcher.insert({.medium = Medium::dvdPlusRw, .capacity = 1200});
    settle();
    click(u"zelTask.format.button");
    // A small file first, to show that the disc works and to have something on it that the failed
    // copy could damage.
    drop({file("a.txt", "one")}, dropWindow());
    finish();
    settle();
    ASSERT_TRUE(said({"formatted and ready", "Your files are on the disc"}));

    // 4,000,000 bytes are too much for this disc. Since it gets all of a copy or nothing, the
    // earlier file must be all that is found afterwards.
    drop({file("large", std::string(4'000'000, 'x'))}, dropWindow());
    finish();
    settle();
    EXPECT_TRUE(said({"nothing was copied"}));
    EXPECT_EQ(filesOn(discImage()), Files{"a.txt=one"});
}

TEST_F(PacketWriting, ACopyCanBeStoppedAndLeavesTheDiscAsItWas) {
    insertFormatted();
    drop({file("a.txt", "one")}, dropWindow());
    finish();
    settle();
    boxes.take();
    setFaults({.stallsAfter = 1000});
    drop({file("large", std::string(4'000'000, 'x'))}, dropWindow());
    // Waits for the first percent, so that the cancel meets a copy that is really under way.
    ASSERT_TRUE(comesTo(
        [&] { return ui().progressPane().GetLong(launcher::progress_prop::kPercent) > 0; }));
    cancel();
    EXPECT_EQ(finish(), DLG_None);
    settle();
    EXPECT_TRUE(said({"Your files stay as they are", "nothing was copied"}));
    EXPECT_EQ(filesOn(discImage()), Files{"a.txt=one"});
}

TEST_F(PacketWriting, KnowsItsDiscWhileTheDiskOfTheImageSleeps) {
    insertFormatted();
    // One no for each of the two clicks, so the image stays the task's while its folder falls
    // asleep between them.
    boxes.willPress({IDNO, IDNO});
    click(u"zelTask.format.button");
    setFaults({.sleepingFolder = parentFolder(discImage())});
    const auto asked = std::chrono::steady_clock::now();
    click(u"zelTask.format.button");
    // Measures the click alone. Whether the disc is the task's own has to be known without waiting
    // for the sleeping folder.
    EXPECT_LT(std::chrono::steady_clock::now() - asked, std::chrono::seconds(60));
    EXPECT_TRUE(said({"begin a new disc image", "begin a new disc image"}));
    setFaults({});
    settle();
}

TEST_F(PacketWriting, ABlankDiscIsFormattedOnRequestAndGetsNoFiles) {
    insert(Medium::dvdPlusRw);
    // The first drop declines to format and the second agrees.
    boxes.willPress({IDNO, IDYES});
    drop({file("a.txt", "one")}, dropWindow());
    EXPECT_TRUE(said({"only after it has been formatted"}));
    // After the no, no image has been made.
    EXPECT_EQ(discImage(), u"");

    drop({file("a.txt", "one")}, dropWindow());
    EXPECT_TRUE(said({"only after it has been formatted", "formatted and ready"}));
    ASSERT_NE(discImage(), u"");
    // CheckNeedsFormat() reports true even after the format, so the dropped file is not copied.
    EXPECT_EQ(filesOn(discImage()), Files());
}

TEST_F(PacketWriting, ADiscThatCannotBeFormattedIsTold) {
    insert(Medium::dvdPlusR);
    setFaults({.writeErrorAfter = 0});
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"could not be formatted"}));
    // run() has to end the job after a failure too, or the drive would stay taken and the next
    // click be refused.
    EXPECT_FALSE(ui().GetBool(TPBT_Running));
    // The recorder makes a disc that can be, in place of the DVD+R.
    setFaults({});
    click(u"zelTask.format.button");
    EXPECT_TRUE(said({"formatted and ready"}));
}

TEST_F(PacketWriting, TheSmallWindowTakesFilesToo) {
    insertFormatted();
    ASSERT_TRUE(launcher.tasks().ActivateMiniTask(kZelTaskClass));
    settle();
    // The small window has its own drop control, but its files go to the same PacketDisc and so to
    // the same image.
    const HWND small = control(u"zelMini.dropwnd.ctrl");
    keep("packet-writing-mini", GetTopLevelWindow(small));
    drop({file("a.txt", "one")}, small);
    finish();
    EXPECT_EQ(filesOn(discImage()), Files{"a.txt=one"});
}

// The language goes through the constructor, because the scene takes it when it is built.
struct GermanPacketWriting : PacketWriting {
    GermanPacketWriting() : PacketWriting(u"DEU") {}
};

TEST_F(GermanPacketWriting, HasItsOwnWords) {
    keep("packet-writing-DEU");
    EXPECT_EQ(text(u"zelTask.format.button"), "Disc formatieren");
}

}  // namespace
}  // namespace tovan::ferrow
