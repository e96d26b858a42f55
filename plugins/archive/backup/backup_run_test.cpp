/*
 * Runs whole backups through the launcher's user interface, from temporary folders to disc images,
 * simulated recorders or other folders, and compares what its user is told with what has really
 * been saved. Answers to message boxes are queued ahead with will() or willPress() and used up in
 * that order, and take() hands over the texts of the boxes that came. backUp() goes from the start
 * to the result, while go() leaves a run under way so that a test can interfere before it waits in
 * ended() or finish(). The last tests start the launcher a second time, or check the bytes of a
 * stored record.
 */
#include <sys/stat.h>

#include <fstream>
#include <map>
#include <thread>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/quillet_lib.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "outside/recorder/qv_library.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/shell/special_folders.h"
#include "platform/system/volumes.h"
#include "platform/testing/fstab.h"
#include "platform/testing/privileges.h"
#include "platform/testing/second_disk.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/testing/backup_scene.h"
#include "plugins/framework/engine_object.h"

namespace tovan::ferrow {
namespace {

namespace fs = std::filesystem;
using namespace std::literals;
using namespace testing;
using recorder::Medium;
using recorder::outputOf;

// Must be the id of the list control in the dialog that lists files, since willReadList() looks
// the control up by it.
constexpr int kFileList = 146;

// Fixture for the tests that need one scene. The images of discs lie in the home folder and not in
// the temporary source and target, so those of an earlier test would still be there. They are
// removed first, because many tests count discs() or take the last of them.
struct Backup : BackupScene {
    Backup() {
        removeTree(discImageFolder());
        chooseFolders();
    }

    // Names that some file system or tool handles badly: two that differ only in case, characters
    // beyond ASCII, characters that Windows forbids, a backslash, a final dot, ten folders one
    // inside the other, 200 letters and a line break. What is written to each file contains its
    // own name, so two files that were mixed up on the way show in differences().
    void makeAwkwardTree() const {
        for (const std::string& name : std::vector<std::string>{
                 "plain.txt", "Plain.txt", "a b/ü ñ 日本.txt", "what?*:<>|.x", "back\\slash",
                 ".hidden", "no-extension", "dot.", "a/b/c/d/e/f/g/h/i/j/deep",
                 std::string(200, 'n'), "line\nbreak"}) {
            source.write(name, "content of " + name);
        }
        source.write("empty");
        fs::create_directory(source.host() / "empty folder");
        // A relative target counts from the folder of the link, so “link” leads to a folder inside
        // the tree, whose files can be reached in two ways. The target of “broken” does not exist.
        fs::create_directory_symlink("a b", source.host() / "link");
        fs::create_symlink("nowhere", source.host() / "broken");
    }
    void makeUnreadable() const { tovan::makeUnreadable(source.host() / "secret"); }
    // The line that differences() gives when “secret” is the one thing missing from the copy. It
    // is compared as a whole, with its line break, so any further difference makes the test fail.
    std::string onlyTheUnreadable() const {
        return "Only in " + source.host().native() + ": secret\n";
    }

    /// Reads the dialog that lists files.
    void willReadList(int button) {
        // The handler runs while the dialog is open and notes its rows before it answers. The
        // button is posted and not sent, so the dialog closes only after the handler has returned.
        // Rows are added to `listed` and never cleared here: two dialogs about one file leave it
        // there twice, unless the test empties the list with std::exchange.
        boxes.will([this, button](HWND dialog) {
            const ListView list(GetDlgItem(dialog, kFileList));
            EXPECT_EQ(ui().progressPane().GetLong(launcher::progress_prop::kPercent), 0)
                << "nothing is saved yet";
            for (int row = 0; row < list.itemCount(); ++row)
                listed.push_back(toUtf8(list.itemText(row)));
            PostMessage(dialog, WM_COMMAND, button);
        });
    }
    // The drive of the launcher itself, which makes image files that discs() finds. As the
    // destination is changed for good, a test that goes back to a folder has to set it again.
    void toDisc(recorder::SimulatedDisc disc) {
        launcher.insert(disc);
        setDestination(launcher.drivePath());
    }
    /// To a recorder that makes no images, but needs somebody to change its discs.
    void toRecorder(const recorder::SimulatedDisc& disc) {
        // The recorder is added once for a test, and later calls only change its disc. Its faults
        // therefore stay as they were set last. The drive letter appears some time after the
        // recorder does, so the destination is chosen only when E: is known as a disc drive.
        if (!unit) unit = launcher.add({.passesForReal = true});
        put(disc);
        ASSERT_TRUE(comesTo([&] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
        setDestination(u"E:\\");
    }
    void put(const recorder::SimulatedDisc& disc) const { qv(library::insertDisc, *unit, disc); }
    /// Two of them fit on a small disc.
    void writeLargeFiles() const {
        // Six files of 4 MB. A disc of kSmall holds about 10 MB: two files take 8 MB, a third
        // would need 12, so the six make three discs. Each file is filled with a digit of its own,
        // which tells them apart when the discs are extracted.
        for (char digit = '1'; digit <= '6'; ++digit)
            source.write(std::string("big/") + digit, std::string(4 << 20, digit));
    }
    // SystemTimeToFileTime() converts the fields without regard to a time zone, and
    // LocalFileTimeToFileTime() then takes off the local offset. So the program sees the given
    // hour on its local clock, wherever the test runs. `local` must be a date that exists, since
    // the result is dereferenced unchecked.
    void setClock(const SYSTEMTIME& local) {
        setTestTime(LocalFileTimeToFileTime(*SystemTimeToFileTime(local)));
    }
    // Counts from the time that the file has now. The tests of “only changes” use 72 hours, which
    // lies before the date that this choice begins with.
    void age(const fs::path& file, std::chrono::hours by) {
        last_write_time(file, last_write_time(file) - by);
    }

    // Takes two of the large files, but no file of 12 MB, which is what the tests use when
    // something is to be too large for the disc in the drive.
    static inline const recorder::SimulatedDisc kSmall{.medium = Medium::cdR, .capacity = 5200};
    // Empty until toRecorder() is called for the first time.
    std::optional<recorder::Unit> unit;
    std::vector<std::string> listed;
};

// To discs

TEST_F(Backup, RecordsEveryNameOnADvdOrTellsOfIt) {
    makeAwkwardTree();
    makeUnreadable();
    toDisc({.medium = Medium::dvdPlusR});
    // The third field is the day of the week, which the conversion ignores, so 0 does no harm
    // here. The rest is 6 March 2024, 14:05, from which the label 240306_14.. follows.
    setClock({2024, 3, 0, 6, 14, 5});
    keep("backup");
    willReadList(IDYES);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    keep("backup-left-out");
    EXPECT_THAT(paneText(), StartsWith("“secret” was left out."));
    // The result is still DLG_Complete, since its user has agreed to go on without the file. The
    // flag is what tells the launcher that something is missing.
    EXPECT_TRUE(ui().completePane().GetLong(launcher::complete_prop::kFlags) & CFT_Incomplete);
    EXPECT_THAT(listed, ElementsAre(EndsWith("/secret")));
    EXPECT_EQ(boxes.take().size(), 1u) << "asked once";

    // extract() unpacks the image into the target folder, where differences() and target.read()
    // look for the copies. Therefore the list of files, which lies at the top of the disc, can be
    // read there too.
    ASSERT_EQ(discs().size(), 1u);
    extract(discs()[0]);
    EXPECT_EQ(differences(), onlyTheUnreadable());
    // The clock goes on while the files are searched.
    const std::string label = discs()[0].stem();
    EXPECT_THAT(label, MatchesRegex("240306_1[4-9][0-9][0-9]"));
    // xorriso prints the volume name that is stored in the image. It has to be the same label as
    // in the name of the image file, and the line break after it makes sure that nothing follows.
    EXPECT_THAT(outputOf("xorriso -indev 'stdio:" + discs()[0].native() + "' -pvd_info"),
                HasSubstr(": " + label + '\n'));
    EXPECT_THAT(target.read(label + "_Files.htm"), HasSubstr("plain.txt"));
}

// The first look at the files is outdated by the time the question is answered: plain.txt has
// grown from 6 bytes to 11. The run has to look again before it records. Otherwise the list on the
// disc would give the old size, 6, beside a file with the new content.
TEST_F(Backup, ListsItsFilesAsTheyAreOnTheDiscHoweverLongAQuestionTook) {
    makeUnreadable();
    source.write("plain.txt", "before");
    toDisc({.medium = Medium::dvdPlusR});
    boxes.will([&](HWND question) {
        source.write("plain.txt", "much longer");
        launcher.desktop.passTime(10'000);
        PostMessage(question, WM_COMMAND, IDYES);
    });
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    ASSERT_EQ(discs().size(), 1u);
    extract(discs()[0]);
    EXPECT_EQ(differences(), onlyTheUnreadable());
    EXPECT_THAT(target.read(discs()[0].stem().native() + "_Files.htm"),
                HasSubstr("<td>plain.txt<td>11<td>"));
}

// The unreadable file is all there is. Asking whether to go on without it would make no sense,
// since nothing would be left to save, so the run fails at once and names the file.
TEST_F(Backup, NamesWhatItCouldNotReadWhenItFindsNothingElse) {
    makeUnreadable();
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), testing::ContainsRegex("None of your files were saved.*\n.*/secret"));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Backup, IsNoneWithoutAFileThatCanBeSaved) {
    // Root can open files whatever their permissions are, and then perms::none would lock nothing.
    dropPrivileges();
    // Makes the same check for a folder and for a disc, as the two are saved in different ways.
    // The error is dismissed within the loop, so that the next start does not meet the pane of the
    // one before. Afterwards the destination is still the drive.
    const auto makeNone = [&](const auto& why) {
        for (const std::u16string& destination : {pathOf(target.host()), launcher.drivePath()}) {
            setDestination(destination);
            EXPECT_EQ(backUp(), DLG_Error);
            EXPECT_THAT(paneText(), why);
            EXPECT_THAT(boxes.take(), IsEmpty()) << "there is nothing to decide about";
            send(CT_Error_Cancel);
        }
        // Neither an empty “All files” folder nor an image may be left behind by a run that has
        // saved nothing.
        EXPECT_TRUE(fs::is_empty(target.host()));
        EXPECT_THAT(discs(), IsEmpty());
    };
    const fs::path locked[] = {source.write("a"), source.write("folder/b")};
    for (const fs::path& file : locked) permissions(file, fs::perms::none);
    makeNone(AllOf(StartsWith("None of your files were saved."), HasSubstr("/a (Cannot be read"),
                   HasSubstr("/folder/b (Cannot be read")));
    for (const fs::path& file : locked) fs::remove(file);
    makeNone(StartsWith("No files were found, so nothing was saved."));

    // Here too no file is saved in the end, but by the choice of its user, who keeps a different
    // copy. That is no failure: the run is complete with the incomplete flag, and as nothing was
    // copied, the text names no place where a copy would be.
    source.write("plan", "new");
    target.write("All files/plan", "the user's own");
    setDestination(pathOf(target.host()));
    boxes.willPress({kKeepCopy});
    EXPECT_EQ(backUp(), DLG_Complete) << "its user has decided so";
    EXPECT_TRUE(ui().completePane().GetLong(launcher::complete_prop::kFlags) & CFT_Incomplete);
    EXPECT_THAT(paneText(), AllOf(StartsWith("“plan” was left out."),
                                  HasSubstr("/plan (A different copy was kept)"),
                                  HasSubstr("nothing was replaced"), Not(HasSubstr("copy is in"))));
}

// The question about three images has to come before the first of them is begun, so that IDNO
// costs nothing. The handler checks this by the fill level of the drive, which is still 0.
TEST_F(Backup, SpreadsOverThreeImagesWithNoFileTwice) {
    makeAwkwardTree();
    writeLargeFiles();
    toDisc(kSmall);
    const auto willAnswer = [&](int answer) {
        boxes.will([&, answer](HWND question) {
            EXPECT_EQ(ui().capacityAt(launcher.drivePath()).percent, 0) << "nothing is recorded";
            PostMessage(question, WM_COMMAND, answer);
        });
    };
    willAnswer(IDYES);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    keep("backup-three-discs");
    EXPECT_THAT(paneText(), StartsWith("Your backup is complete. Verified, without errors."));
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("3 disc images, none larger than a CD (10\u00A0MB)")));

    ASSERT_EQ(discs().size(), 3u);
    // The images are numbered in the order in which discs() gives them: the names end with _1, _2
    // and _3.
    for (char number = '1'; const fs::path& disc : discs())
        EXPECT_THAT(disc.stem(), EndsWith(std::string("_") + number++));
    std::string commands;
    for (const fs::path& disc : discs()) {
        extract(disc);
        // Lists the files of each image under “All files”. The lists are joined and sorted, and
        // uniq -d prints only lines that occur more than once, so no output means that no file is
        // on two discs. differences() alone would not notice that, because a second copy
        // overwrites the first when it is extracted.
        commands +=
            "xorriso -indev 'stdio:" + disc.native() + "' -find '/All files' -type f 2>/dev/null; ";
    }
    EXPECT_EQ(differences(), "");
    EXPECT_EQ(outputOf("(" + commands + ") | sort | uniq -d"), "");

    // A second run is started and given up while the result of the first is still on display.
    // Giving it up must not take that result away, so ended() still finds DLG_Complete.
    toDisc(kSmall);
    willAnswer(IDNO);
    send(CT_Go);
    EXPECT_EQ(ended(), DLG_Complete) << "the first result is not answered yet";
    EXPECT_EQ(boxes.take().size(), 1u);
}

// The scheduled backup is started while the first question is open, so it has to wait for its
// turn. Once the run by hand has been given up, “Next” must get that turn, and the question about
// it shows that it did.
TEST_F(Backup, GivenUpBetweenDiscsIsNotCompleteAndLetsTheNextOneRun) {
    saveSchedule(u"Next", kDaily);
    // The parameter of a row is the id of its schedule, which CT_Scheduled_Task takes.
    const LONG next = static_cast<LONG>(ListView(control(u"scheduler.listView")).itemParam(0));
    choose(kOnce);
    writeLargeFiles();
    toRecorder(kSmall);
    boxes.will([&](HWND box) {
        send(CT_Scheduled_Task, next);
        PostMessage(box, WM_COMMAND, IDYES);
    });
    // Cancelling the request for the second disc only asks whether to stop, and IDNO leads back to
    // the same request. The next handler cancels once more, and this time IDYES ends the run.
    boxes.willPress({IDCANCEL, IDNO});
    boxes.will([&](HWND box) {
        EXPECT_THAT(paneText(), StartsWith("Waiting for a disc"));
        PostMessage(box, WM_COMMAND, IDCANCEL);
    });
    boxes.willPress({IDYES});
    // It is not known beforehand between which other boxes this one comes, so its answer is tied
    // to its text and not to its place in the queue. For the same reason the texts are compared
    // below without regard to their order.
    boxes.willPressWhenever("“Next” is due", IDNO);
    backUp();
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_THAT(boxes.take(),
                UnorderedElementsAre(_, HasSubstr("Disc 1 of 3 is"), HasSubstr("to stop"),
                                     HasSubstr("Disc 1 of 3 is"), HasSubstr("to stop"),
                                     HasSubstr("after disc 1 of 3, so it is not complete"),
                                     HasSubstr("“Next” is due")));
}

// A rewritable disc that holds part 1 could be erased and used for part 2, which would destroy the
// set. So the disc that is still in the drive has to be refused as one of the set, without an
// offer to erase it. The blank one after it takes not even a single file of 4 MB.
TEST_F(Backup, GivenUpForWantOfABlankDiscTellsOfTheFirst) {
    writeLargeFiles();
    toRecorder({.medium = Medium::cdRw, .capacity = 5200});
    // The first disc is still in, and then a blank one that is too small.
    boxes.willPress({IDYES, IDOK});
    boxes.will([&](HWND box) {
        put({.medium = Medium::cdR, .capacity = 1000});
        PostMessage(box, WM_COMMAND, IDOK);
    });
    boxes.willPress({IDCANCEL, IDYES});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(_, HasSubstr("Disc 1 of 3 is"), HasSubstr("belongs to this set"),
                            StartsWith("The CD-R in the drive is too small"), HasSubstr("to stop"),
                            HasSubstr("after disc 1 of 3, so it is not complete")));
}

TEST_F(Backup, StoppedOrFailedAtItsSecondDiscTellsOfTheFirst) {
    writeLargeFiles();
    // Records disc 1 without faults and inserts disc 2 with the given ones. The faults are cleared
    // first, because the recorder is the same in both calls and would keep those of the first.
    // They are set again only after the new disc is in, in the handler of the request for it.
    const auto goOnWith = [&](const recorder::SimulatedFaults& faults) {
        toRecorder(kSmall);
        qv(library::setFaults, *unit, recorder::SimulatedFaults{});
        boxes.willPress({IDYES});
        boxes.will([this, faults](HWND box) {
            put(kSmall);
            qv(library::setFaults, *unit, faults);
            PostMessage(box, WM_COMMAND, IDOK);
        });
        go();
    };
    // A stalled recorder keeps the run at disc 2 until it is cancelled, so the test does not
    // depend on how fast the machine is. A stopped run has no result pane, and its user learns
    // about disc 1 from a message box. A failed one, below, says the same in its pane.
    goOnWith({.stallsAfter = 100});
    ASSERT_TRUE(comesTo([&] { return paneText().find("disc 2 of 3") != std::string::npos; }));
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"") << "the launcher tells how to stop";
    cancel();
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_THAT(boxes.take().back(), HasSubstr("after disc 1 of 3, so it is not complete"));

    goOnWith({.writeErrorAfter = 0});
    boxes.willPress({IDCANCEL, IDYES});
    EXPECT_EQ(ended(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("after disc 1 of 3, so it is not complete"));
}

TEST_F(Backup, RecordsOnlyTheDiscAgainThatHasFailed) {
    writeLargeFiles();
    toRecorder(kSmall);
    std::vector<fs::path> good;
    // `isGood` is about the disc that is in the drive when the box opens, not about the one that
    // is inserted. The path of its image has to be read before put() replaces the disc.
    const auto insertNext = [&](const recorder::SimulatedFaults& faults, bool isGood) {
        // The handler is called long after insertNext() has returned, so the faults are captured
        // by value. Only `good` is a reference, as it outlives the run.
        boxes.will([=, this, &good](HWND box) {
            std::u16string image;
            qv(library::imagePath, *unit, image);
            if (isGood) good.emplace_back(toHostPath(image));
            put(kSmall);
            qv(library::setFaults, *unit, faults);
            PostMessage(box, WM_COMMAND, IDOK);
        });
    };
    boxes.willPress({IDYES});
    // Disc 1 is good, and the next one fails while it is written. Its replacement fails when it is
    // read back, and a third attempt gives a good disc 2. The last call notes that one and inserts
    // disc 3. So five discs are used, of which three are good.
    insertNext({.writeErrorAfter = 100}, true);
    insertNext({.readErrorAfter = 100}, false);
    insertNext({}, false);
    insertNext({}, true);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), StartsWith("Your backup is complete."));
    EXPECT_THAT(
        boxes.take(),
        ElementsAre(_, HasSubstr("Disc 1 of 3 is"), StartsWith("Disc 2 of 3 has failed"),
                    AllOf(StartsWith("Disc 2 of 3 has failed"), HasSubstr("not hold exactly")),
                    HasSubstr("Disc 2 of 3 is")));
    std::u16string last;
    // No box comes after the last disc, so its path is fetched here. The three good discs together
    // must then give back all files.
    qv(library::imagePath, *unit, last);
    good.emplace_back(toHostPath(last));
    for (const fs::path& disc : good) extract(disc);
    EXPECT_EQ(differences(), "");
}

// When writing has failed on a rewritable disc and it is blank again, the same disc can be used
// for the same part. The second handler therefore only clears the fault and leaves the disc in.
// The message may not tell its user to put this disc aside.
TEST_F(Backup, PutsNoRewritableDiscAsideThatIsBlankAgain) {
    writeLargeFiles();
    const recorder::SimulatedDisc rewritable{.medium = Medium::cdRw, .capacity = kSmall.capacity};
    toRecorder(rewritable);
    const auto insertNext = [&](const recorder::SimulatedFaults& faults) {
        boxes.will([=, this](HWND box) {
            put(rewritable);
            qv(library::setFaults, *unit, faults);
            PostMessage(box, WM_COMMAND, IDOK);
        });
    };
    boxes.willPress({IDYES});
    insertNext({.writeErrorAfter = 100});
    boxes.will([&](HWND box) {
        qv(library::setFaults, *unit, recorder::SimulatedFaults{});
        PostMessage(box, WM_COMMAND, IDOK);
    });
    insertNext({});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("Disc 1 of 3 is"),
                                          AllOf(StartsWith("Part 2 of 3 is not finished"),
                                                HasSubstr("blank and can be used")),
                                          HasSubstr("Disc 2 of 3 is")));
}

// An image has no fixed size as a real disc has. A file of 12 MB, more than kSmall holds, makes
// the image larger, and there is nothing to ask or to leave out.
TEST_F(Backup, MakesImagesAsLargeAsItsLargestFileNeeds) {
    source.write("small", "s");
    source.write("large", std::string(12 << 20, 'l'));
    toDisc(kSmall);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    extract(discs().back());
    EXPECT_EQ(differences(), "");
}

TEST_F(Backup, AsksForTheKindOfDiscThatItsLargestFileNeeds) {
    source.write("small", "s");
    toRecorder({.medium = Medium::dvdPlusRw});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    std::u16string used;
    // The path of the recorded DVD has to be kept before the small CD takes its place in the
    // drive. With it the same disc is inserted again later, now as a used one, which is why the
    // question about erasing comes after the request for a DVD.
    qv(library::imagePath, *unit, used);
    source.write("large", std::string(12 << 20, 'l'));
    put(kSmall);
    willReadList(IDOK);
    boxes.will([&](HWND box) {
        put({.image = used});
        PostMessage(box, WM_COMMAND, IDOK);
    });
    boxes.willPress({IDYES});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    // Only these two texts are required. Other boxes may come between or before them.
    EXPECT_THAT(boxes.take(), IsSupersetOf({HasSubstr("must be a blank or rewritable DVD"),
                                            HasSubstr("erase it")}));
}

TEST_F(Backup, GoesOnWithoutAFileThatFitsOnNoDiscOrGivesTheDiscBack) {
    source.write("large", std::string(12 << 20, 'l'));
    toRecorder(kSmall);
    willReadList(IDNO);
    EXPECT_NE(backUp(), DLG_Complete);
    // Asks the engine about the drive without going through the backup. After IDNO the tray must
    // be unlocked again, or its user could not take the disc out.
    ComPtr<Quillet::IDriveQv> drive;
    plugin::createEngineObject<Quillet::IEngineQv>(Quillet::kEngineQv)->get_Drive(u"E:\\", &drive);
    ASSERT_TRUE(drive);
    EXPECT_FALSE(isSet(drive, &Quillet::IDriveQv::get_LockTray));

    source.write("small", "s");
    put(kSmall);
    willReadList(IDYES);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), StartsWith("“large” was left out."));
    EXPECT_THAT(listed, ElementsAre(EndsWith("/large"), EndsWith("/large")));
}

TEST_F(Backup, SaysThatAFileIsLargerThanAnyImage) {
    source.write("small");
    // resize_file() sets the length without writing content, so on most file systems the file
    // takes up hardly any room. It has to be left out before anything is read, as reading 60 GB
    // would take far too long for a test.
    fs::resize_file(source.write("film"), 60'000'000'000);
    setDestination(launcher.drivePath());
    willReadList(IDYES);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("larger than a disc image can be")));
    EXPECT_THAT(paneText(), HasSubstr("/film (The file is larger than a disc image can be)"));
}

// The disc in the drive sets no limit for an image, but there is one. The clip of 12 MB fits no
// kSmall and is saved nevertheless. The film of 26 GB is more than the 25 GB of a Blu-ray disc
// with one layer, so it is the only one listed.
TEST_F(Backup, LeavesOutOfImagesOnlyWhatNoneCanHold) {
    source.write("clip", std::string(12 << 20, 'c'));
    const fs::path film = source.write("film");
    fs::resize_file(film, 26'000'000'000);
    toDisc(kSmall);
    willReadList(IDYES);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(std::exchange(listed, {}), ElementsAre(EndsWith("/film")));
    extract(discs().back());
    EXPECT_EQ(differences(), "Only in " + source.host().native() + ": film\n");
    send(CT_Complete_Done);

    // A little more than two layers of a DVD hold, and nearly a Blu-ray disc.
    for (const std::uintmax_t size : {8'600'000'000, 24'000'000'000}) {
        fs::resize_file(source.write("clip"), size);
        toDisc(kSmall);
        // The answer is IDNO because the list alone matters here, and nothing as large as that is
        // to be written. The clip must be missing from it at both sizes.
        willReadList(IDNO);
        EXPECT_NE(backUp(), DLG_Complete);
        EXPECT_THAT(std::exchange(listed, {}), ElementsAre(EndsWith("/film"))) << size;
    }
}

TEST_F(Backup, ShowsHowFullItsDiscGetsAndCountsOnlyTheFilesOfItsUser) {
    constexpr LONG kMegabytes = 80;
    for (const char* const film : {"one", "other"})
        fs::resize_file(source.write(film), kMegabytes / 2 << 20);
    toDisc({.medium = Medium::dvdPlusR});
    setFaults({.stallsAfter = 1000});
    go();
    // The disc also gets the list of files, but that is not one of its user's, so the total has to
    // be 2. The stall holds the progress at a point where this text can be seen.
    EXPECT_TRUE(comesTo([&] { return paneText().find("(1 of 2 files)") != std::string::npos; }))
        << paneText();
    EXPECT_GE(ui().GetLong(TPLT_UsedKB), kMegabytes << 10);
    setFaults({});
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_GE(ui().GetLong(TPLT_UsedKB), kMegabytes << 10);
    send(CT_Complete_Done);
    EXPECT_EQ(ui().GetLong(TPLT_UsedKB), 0) << "of the next one nothing is known";
}

// One reading fault with three outcomes. With verification on, the DVD image is reported as
// damaged, also in its file name. The run for the BD-RE disc ends well but has to admit that
// nothing was compared. With DataVerify off the fault is set again and goes unnoticed, which shows
// that the disc is not read back.
TEST_F(Backup, VerifiesUnlessThatIsSwitchedOff) {
    source.write("file", std::string(1 << 20, 'f'));
    toDisc({.medium = Medium::dvdPlusR});
    setFaults({.readErrorAfter = 100});
    ASSERT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("(damaged).iso"));
    send(CT_Error_Cancel);

    setFaults({});
    toDisc({.medium = Medium::bdRe});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("has not been compared"));
    send(CT_Complete_Done);

    setFaults({.readErrorAfter = 100});
    store(u"DataVerify", 0);
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
}

TEST_F(Backup, StoppedOnceItsDiscIsBeingClosedHasThatDisc) {
    const auto stopLate = [&] {
        toRecorder(kSmall);
        qv(library::setFaults, *unit, recorder::SimulatedFaults{.closesForEver = true});
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Finishing"); })) << paneText();
        // The run is stopped before the recorder is allowed to finish closing. In the other order
        // it could be done before it hears of the stop, and the test would prove nothing.
        ui().progressPane().abort();
        qv(library::setFaults, *unit, recorder::SimulatedFaults{});
    };
    source.write("file");
    stopLate();
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(),
                AllOf(StartsWith("Your disc is ready."), HasSubstr("Verifying was stopped")));
    send(CT_Complete_Done);

    writeLargeFiles();
    // The same stop in a set of three. Disc 1 is finished here as well, but the backup is not, so
    // there is no result pane and a message says how far it came.
    boxes.willPress({IDYES});
    stopLate();
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("after disc 1 of 3")));
}

// After the fault has gone, Retry has to begin with a new image by itself: the test inserts no
// other disc and chooses nothing again.
TEST_F(Backup, TellsOfAFailedRecordingAndTriesAgain) {
    source.write("file", std::string(1 << 20, 'f'));
    toDisc({.medium = Medium::cdR});
    setFaults({.writeErrorAfter = 100});
    ASSERT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("disc image could not be finished"));
    setFaults({});
    EXPECT_TRUE(ui().errorPane().GetLong(launcher::error_prop::kFlags) & EFT_ShowRetry);
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
}

TEST_F(Backup, BlamesTheFolderNotADiscWhenAnImageCannotBeSaved) {
    source.write("file", "content");
    toDisc({.medium = Medium::dvdPlusR});
    // The constructor has removed the folder, so a plain file can take its name. Then no folder
    // can be created there, although there is room on the disk and the recorder has no fault.
    std::ofstream(discImageFolder()) << "in the way";
    ASSERT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("save files in ~/Disc Images"));
    fs::remove(discImageFolder());
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
}

// When the image cannot be finished because its files are gone, the message has to name the disk
// of the files. The stall keeps the recorder near the beginning until the disk is unplugged. As
// three files of 24 MB make 72 MB in all, “of 72” shows that the run has found them all by then.
TEST_F(Backup, SaysThatTheDiskOfItsFilesIsGoneAndNotThatTheImageCannotBeWritten) {
    const SecondDisk disk(source.host() / "Stick");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    for (const char name : {'a', 'b', 'c'})
        std::ofstream(disk.content() / std::string{name}) << std::string(24 << 20, name);
    chooseSource(source.host() / "Stick");
    toDisc({.medium = Medium::cdR});
    setFaults({.stallsAfter = 100});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().find("of 72") != std::string::npos; }));
    disk.unplug(false);
    setFaults({});
    ASSERT_EQ(finish(), DLG_Error) << paneText();
    EXPECT_THAT(paneText(), AllOf(StartsWith("The disk that your files are on was disconnected"),
                                  HasSubstr("no disc image was made"),
                                  HasSubstr("One of the files is "), HasSubstr("Stick/")));

    disk.plugIn();
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
}

// The contents are changed after their sizes are fixed in the image. “b” becomes shorter than its
// place and d, e, f and g become longer, which makes the five files of the message. “a” and “c”
// stay as they are and may not be named.
TEST_F(Backup, NamesTheFilesThatChangeWhileTheyAreRecorded) {
    source.write("a", std::string(24 << 20, 'a'));
    source.write("b", std::string(24 << 20, 'b'));
    source.write("c");
    const std::string others = "defg";
    for (const char name : others) source.write({name}, "before");
    toDisc({.medium = Medium::cdR});
    setFaults({.stallsAfter = 100});
    go();
    // The total is known once the image is laid out. A change before that does no harm.
    ASSERT_TRUE(comesTo([&] { return paneText().find("of 48") != std::string::npos; }));
    keep("backup-progress");
    source.write("b", "shorter");
    for (const char name : others) source.write({name}, "and after");
    setFaults({});
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    keep("backup-file-changed");
    EXPECT_THAT(paneText(), AllOf(StartsWith("There are no good copies of 5 files."),
                                  HasSubstr("/b (The file changed while it was being recorded)"),
                                  HasSubstr("/g (")));
    EXPECT_TRUE(ui().completePane().GetLong(launcher::complete_prop::kFlags) & CFT_Incomplete);
}

// The whole name counts. The second file begins in the same way but belongs to its user, and is
// copied.
TEST_F(Backup, LeavesOutTheLogThatTheLauncherWritesMeanwhile) {
    const fs::path documents = homeFolder() / "Documents";
    fs::create_directory(documents);
    for (const char* name : {"Mavelin33.log", "Mavelin33.log.txt"})
        std::ofstream(documents / name) << name;
    chooseSource(documents);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_FALSE(exists(target.host() / "All files/Mavelin33.log"));
    EXPECT_TRUE(exists(target.host() / "All files/Mavelin33.log.txt"));
}

// The source is the data folder in which the suite itself writes while it runs. Its own files have
// to stay out, but unsaved projects lie among them and are the work of its user. Two runs are
// needed, because questions about changed files can come only when there is an earlier copy.
TEST_F(Backup, LeavesOutWhatTheSuiteWritesMeanwhileButNotUnsavedProjects) {
    store(u"RememberSelections", 1);
    const fs::path data = userDataFolder().parent_path();
    const fs::path own = data / "Zembo/Mavelin";
    for (const char* const folder : {"Zembo/Mavelin/Unsaved", "Tovan/Tasks"})
        fs::create_directories(data / folder);
    std::ofstream(own / "Unsaved/project") << "of the user";
    std::ofstream(data / "Tovan/Tasks/1.job") << "a schedule";
    std::ofstream(own / "Untold news") << "of the last session";
    chooseSource(data);
    // The second one would ask about every file that has changed.
    for (const char* found : {"a song", "two songs"}) {
        std::ofstream(own / "sndfind.dat") << found;
        ASSERT_EQ(backUp(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), IsEmpty());
        send(CT_Complete_Done);
    }
    EXPECT_TRUE(exists(target.host() / "All files/Zembo/Mavelin/Unsaved/project"));
    for (const char* name : {"mavelin/registry.db", "Zembo/Mavelin/Ostrel.log",
                             "Zembo/Mavelin/Untold news", "Tovan/Tasks/1.job"}) {
        // Shows first that the file is there at all. Otherwise its absence from the copy would
        // prove nothing.
        EXPECT_TRUE(exists(data / name)) << name;
        EXPECT_FALSE(exists(target.host() / "All files" / name)) << name;
    }
}

TEST_F(Backup, LeavesOutTheImagesOfEarlierBackupsButNoOtherFileBesideThem) {
    const fs::path home = homeFolder() / "at home";
    fs::create_directories(home);
    std::ofstream(home / "letter") << std::string(1 << 20, 'l');
    toDisc({.medium = Medium::dvdPlusR});
    chooseSource(home);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    toDisc({.medium = Medium::dvdPlusR});
    setFaults({.readErrorAfter = 100});
    EXPECT_EQ(backUp(), DLG_Error) << "a damaged one";
    send(CT_Error_Cancel);
    setFaults({});
    // Taken before the third backup adds an image of its own. One of the two is the damaged one,
    // which has to be recognised as well although its name is different.
    const std::vector<fs::path> images = discs();
    ASSERT_EQ(images.size(), 2u);
    for (const char* name : {"My holiday.iso", "notes.txt"})
        std::ofstream(discImageFolder() / name) << "of the user";

    // Now the source contains the folder with the images. They would make each new backup larger
    // by all earlier ones, so they are left out. The two files of its user beside them have to be
    // saved, even the one that is an .iso itself.
    chooseSource(homeFolder());
    toDisc({.medium = Medium::dvdPlusR});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText() << testing::PrintToString(boxes.take());
    extract(discs().back());
    const fs::path copy = target.host() / "All files/Disc Images";
    EXPECT_TRUE(exists(copy / "My holiday.iso") && exists(copy / "notes.txt"));
    for (const fs::path& image : images) EXPECT_FALSE(exists(copy / image.filename()));
    send(CT_Complete_Done);

    // Here they are what is asked for.
    chooseSource(discImageFolder());
    setDestination(pathOf(target.host()));
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    for (const fs::path& image : images)
        EXPECT_TRUE(exists(target.host() / "All files" / image.filename()));
    // The home folder is not temporary, so what the test has created there would be found by later
    // ones.
    fs::remove_all(home);
}

TEST_F(Backup, CanBeCancelledAndRunAgain) {
    source.write("file", std::string(1 << 20, 'f'));
    toDisc({.medium = Medium::cdR});
    setFaults({.stallsAfter = 100});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording"); }));
    // Holds the source while a backup goes on and is empty again once it has been stopped.
    const plugin::PluginSetting<std::u16string> underWay{u"RunUnderWay"};
    EXPECT_EQ(taskHost(kArchiveWindow).get(underWay), pathOf(source.host()));
    cancel();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("No disc image will"), HasSubstr("no disc image was made")));
    EXPECT_EQ(taskHost(kArchiveWindow).get(underWay), u"");
    setFaults({});
    EXPECT_EQ(backUp(), DLG_Complete);
}

TEST_F(Backup, ErasesAUsedDiscOnlyWhenAskedTo) {
    const recorder::Unit unit = launcher.add({.folder = launcher.folder.path(u"discs")});
    // Read at the beginning of each pass, before the next disc goes in. In the second pass it gets
    // the path of the disc with “another's”. After the loop it still has that one, while the disc
    // with “first” is in the drive.
    std::u16string others;
    for (const char* content : {"another's", "first"}) {
        qv(library::imagePath, unit, others);
        source.write("file", content);
        qv(library::insertDisc, unit, recorder::SimulatedDisc{.medium = Medium::cdRw});
        ASSERT_TRUE(comesTo([&] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
        setDestination(u"E:\\");
        ASSERT_EQ(backUp(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
    }

    boxes.willPress({IDNO, IDCANCEL});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("erase it"), HasSubstr("Insert a recordable disc")));

    // The disc is exchanged while the question is open, and IDYES was meant for the one before.
    // Nothing may be erased then: the run has to notice the change and ask for a disc again.
    boxes.will([&](HWND question) {
        qv(library::insertDisc, unit, recorder::SimulatedDisc{.image = others});
        PostMessage(question, WM_COMMAND, IDYES);
    });
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("erase it"), HasSubstr("taken out or changed")));

    const auto offersCancel = [&] { return IsWindowEnabled(control(u"actionCancel.btn")); };
    boxes.will([&](HWND question) {
        EXPECT_TRUE(offersCancel());
        PostMessage(question, WM_COMMAND, IDYES);
    });
    // This box gets no answer, as it goes by itself when the disc is erased. Cancelling is
    // possible while the question is open and no longer once erasing has begun.
    boxes.will([&](HWND) {
        EXPECT_FALSE(offersCancel()) << "a disc is erased to its end";
        keep("backup-erasing");
    });
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
}

// The other drive is writing, so the run has to wait before it erases, although its user has
// already agreed. Cancel is pressed during this wait, and while the question about stopping is
// open the other drive finishes. From then on only the open question holds the run back.
TEST_F(Backup, ErasesNoDiscWhileItsUserDecidesWhetherToStop) {
    source.write("file");
    const recorder::Unit rewriter = launcher.add({.folder = launcher.folder.path(u"discs")});
    qv(library::insertDisc, rewriter, recorder::SimulatedDisc{.medium = Medium::cdRw});
    ASSERT_TRUE(comesTo([&] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
    setDestination(u"E:\\");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    const auto disc = [&] {
        recorder::Disc now;
        qv(library::readDisc, rewriter, now);
        return now;
    };
    const auto image = [&] {
        std::u16string path;
        qv(library::imagePath, rewriter, path);
        return path;
    };
    const std::u16string recorded = image();

    qv(library::setFaults, rewriter, recorder::SimulatedFaults{.otherWrites = true});
    boxes.willPress({IDYES});
    go();
    const auto waits = [&] { return paneText().starts_with("Waiting for the other drive"); };
    ASSERT_TRUE(comesTo(waits)) << paneText();
    const recorder::Disc before = disc();
    ASSERT_FALSE(before.blank());
    boxes.will([&](HWND question) {
        qv(library::setFaults, rewriter, recorder::SimulatedFaults());
        EXPECT_TRUE(comesTo([&] { return !waits(); }));
        // Gives the run at least 200 milliseconds and many turns of the message loop in which it
        // could begin to erase. Without them the disc would be unchanged simply because nothing
        // had had the time to happen.
        for (int step = 0; step < 10; ++step) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            MessageLoop::pump(250);
        }
        EXPECT_EQ(disc(), before);
        EXPECT_TRUE(IsWindowVisible(question));
        PostMessage(question, WM_COMMAND, IDYES);
    });
    click(u"actionCancel.btn");
    EXPECT_EQ(finish(), DLG_None) << paneText();
    // The drive still has the same image as after the first backup.
    EXPECT_EQ(image(), recorded);
}

TEST_F(Backup, WaitsForItsTurnAtTheRecorder) {
    source.write("file");
    toDisc({});
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    for (const bool isCancelled : {true, false}) {
        BSTR owner;
        VARIANT_BOOL granted;
        // The task “Welcome” holds the drive, just as a real one does while it uses it. In the
        // first pass the run is cancelled while it waits, in the second it gets the drive when
        // UnusePaths() is called. ended() below belongs to the second run.
        other.UsePath(launcher.drivePath(), &owner, &granted);
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “Welcome”"); }))
            << paneText();
        keep("backup-waits-for-turn");
        if (isCancelled) {
            click(u"actionCancel.btn");
            EXPECT_EQ(ended(), DLG_None);
        }
        other.UnusePaths();
    }
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Backup, TakesNoOtherDiskForTheRecorderOfASchedule) {
    source.write("file");
    launcher.add({.folder = launcher.folder.path(u"discs")});
    ASSERT_TRUE(comesTo([] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
    settle();
    setDestination(u"E:\\");
    saveSchedule(u"Disc", kDaily);
    send(CT_New);

    // Kept so that the same recorder can be connected again later. The schedule has to know it by
    // more than its letter.
    const Volume recorder = *findVolume(u'E');
    detachVolume(u'E');
    clickRow(u"scheduler.listView", 0);
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"This destination is not connected");
    willName(u"Disc");
    boxes.willPress({IDYES});
    ASSERT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("recorder of this backup is not connected"));

    // Two candidates for a mistake: a stick and another recorder, one of which may get the letter
    // that the schedule names. Neither may be used, so the target folder, which is the content of
    // the stick, stays empty.
    const char16_t stick = attachVolume({.folder = target.host()});
    launcher.add({.model = u"Other", .folder = launcher.folder.path(u"others")});
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("recorder of this backup is not connected"));
    EXPECT_TRUE(is_empty(target.host()));
    detachVolume(stick);
    attachVolume(recorder);
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
}

// To a folder

TEST_F(Backup, CopiesEveryNameToAFolderOrTellsOfIt) {
    makeAwkwardTree();
    makeUnreadable();
    // Before a folder is filled, the same question is asked as before a disc. IDNO has to leave
    // the target without even an empty “All files”.
    willReadList(IDNO);
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_FALSE(exists(target.host() / "All files"));
    willReadList(IDYES);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    keep("backup-folder-left-out");
    EXPECT_THAT(paneText(), AllOf(StartsWith("“secret” was left out."), HasSubstr("/secret ("),
                                  ContainsRegex("The copy is in .*/All files($|\n)")));
    EXPECT_THAT(listed, ElementsAre(EndsWith("/secret"), EndsWith("/secret")));
    EXPECT_EQ(differences(), onlyTheUnreadable());
    send(CT_Complete_Done);

    fs::remove(source.host() / "secret");
    ASSERT_EQ(backUp(), DLG_Complete);
    keep("backup-complete");
    EXPECT_THAT(paneText(), StartsWith("Your backup is complete."));
}

// Parts of the source lie on a disk that does not answer. It is left out with a single question,
// and so is the link, because its target lies there too. In the third run the disk is silent
// again, and the copies from the second have to survive that: files that cannot be seen have not
// been deleted.
TEST_F(Backup, DoesWithoutTheDisksInItsFolderThatKeepSilent) {
    source.write("letter");
    source.write("NAS/film", "scene");
    fs::create_symlink("NAS/film", source.host() / "link");
    const auto copyOf = [&](const char* file) {
        return target.read("All files/" + std::string(file));
    };
    const auto backUpWithoutIt = [&] {
        // The disk sleeps as long as this object lives, so it answers again when the lambda
        // returns.
        const SleepingDisk nas(source.host() / "NAS");
        willReadList(IDYES);
        ASSERT_EQ(backUp(), DLG_Complete) << paneText();
        EXPECT_THAT(std::exchange(listed, {}),
                    UnorderedElementsAre(EndsWith("/NAS"), EndsWith("/link")));
        EXPECT_THAT(paneText(), AllOf(HasSubstr("/NAS (Its disk does not answer)"),
                                      HasSubstr("/link (Its disk does not answer)")));
        send(CT_Complete_Done);
    };
    backUpWithoutIt();
    EXPECT_TRUE(exists(target.host() / "All files/letter"));
    EXPECT_FALSE(exists(target.host() / "All files/NAS"));

    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT((std::array{copyOf("NAS/film"), copyOf("link")}), Each("scene"));
    send(CT_Complete_Done);

    backUpWithoutIt();
    EXPECT_THAT((std::array{copyOf("NAS/film"), copyOf("link")}), Each("scene"));
}

TEST_F(Backup, SavesWhatIsBackBeforeTheAnswer) {
    source.write("letter");
    source.write("NAS/film", "scene");
    const fs::path copy = target.host() / "All files";
    // The folder comes first, because toDisc() changes the destination and nothing changes it
    // back.
    for (const bool isOnDisc : {false, true}) {
        for (const int answer : std::initializer_list<int>{0, IDYES}) {
            SCOPED_TRACE(testing::Message() << "disc: " << isOnDisc << ", answer " << answer);
            if (isOnDisc) toDisc({.medium = Medium::dvdPlusR});
            const SleepingDisk nas(source.host() / "NAS");
            // The disk wakes up while the question about it is open. With the answer 0 nothing is
            // posted, and the box has to close when it notices the disk. With IDYES its user
            // agrees to go on without files that are there again. Both times everything must be
            // saved.
            boxes.will([&](HWND question) {
                nas.wakeUp();
                // Else it goes by itself.
                if (answer) PostMessage(question, WM_COMMAND, answer);
            });
            ASSERT_EQ(backUp(), DLG_Complete) << paneText();
            EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
            EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
            send(CT_Complete_Done);
            if (isOnDisc) extract(discs().back());
            EXPECT_EQ(differences(), "");
            // Else the next pass could find the files of this one and pass with none of its own.
            fs::remove_all(copy);
        }
    }
}

TEST_F(Backup, GoesToTheFolderThatIsChosenInTheDestinationBox) {
    source.write("file");
    send(CT_New);
    chooseSource(source.host());
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), launcher.drivePath());
    // Has to be prepared before the key is pressed. The last entry of the box opens a dialog to
    // choose a folder, and this answers it.
    willChoose(pathOf(target.host()));
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    keep("backup-to-folder");
    // Goes to another task and back, because the chosen folder has to outlast the change.
    select(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    select(kArchiveTaskClass);
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), pathOf(target.host()));
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_EQ(differences(), "");
}

// “file” was copied by the program, so its copy may be replaced without a question when the
// original changes. “there” was in the target before the first run. It is asked about in both
// runs, since keeping it once does not make it a copy of the program.
TEST_F(Backup, ReplacesItsOwnCopiesAndAsksAboutAllOthers) {
    age(source.write("file", "old"), 2h);
    age(target.write("All files/there", "the user's own"), 1h);
    source.write("there", "to be copied");
    boxes.willPress({kKeepCopy});
    ASSERT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("different version of “there”")));
    send(CT_Complete_Done);

    source.write("file", "newer");
    boxes.willPress({kKeepCopy});
    ASSERT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(boxes.take(), SizeIs(1));
    EXPECT_THAT(paneText(), AllOf(StartsWith("“there” was left out."),
                                  HasSubstr("/there (A different copy was kept)")));
    EXPECT_EQ(target.read("All files/file"), "newer");
    EXPECT_EQ(target.read("All files/there"), "the user's own");
}

TEST_F(Backup, KeepsAllCopiesThatOthersHaveChangedAfterOneAnswer) {
    for (const std::string name : {"a", "b", "c", "d", "e"}) {
        source.write(name, "new");
        target.write("All files/" + name, "the user's own");
    }
    // After two copies were kept there is an offer to keep all. IDYES settles c, d and e without
    // another box.
    boxes.willPress({kKeepCopy, kKeepCopy, IDYES});
    ASSERT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“a”"), HasSubstr("“b”"),
                                          HasSubstr("Do you want to keep all of them?")));
    EXPECT_EQ(target.read("All files/e"), "the user's own");
    send(CT_Complete_Done);

    // IDNO to the same offer means that each one is asked about. The six boxes are a, b, the
    // offer, c, d and e, so kReplaceCopy is for “d”.
    boxes.willPress({kKeepCopy, kKeepCopy, IDNO, kKeepCopy, kReplaceCopy, kKeepCopy});
    ASSERT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(boxes.take(), SizeIs(6));
    EXPECT_EQ(target.read("All files/d"), "new");
}

/// Its user may go on working, and answer in the evening.
TEST_F(Backup, SavesWhatIsThereWhenItsQuestionsAreAnswered) {
    source.write("letter", "of the morning");
    source.write("photo", "new");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    target.write("All files/photo", "the user's own");
    makeUnreadable();
    const struct {
        const char* question;
        std::vector<int> answers;
        bool isToDisc;
    } cases[] = {
        {"before and while it copies", {IDYES, kKeepCopy}, false},
        {"only while it copies", {kReplaceCopy}, false},
        {"before a disc", {IDYES}, true},
    };
    for (const auto& [question, answers, isToDisc] : cases) {
        SCOPED_TRACE(question);
        send(CT_Complete_Done);
        if (isToDisc) {
            makeUnreadable();
            toDisc({.medium = Medium::dvdPlusR});
        }
        std::string last;
        for (const int answer : answers) {
            last = question + std::to_string(answer);
            // Each box changes the letter and adds a file before it is answered, with a text that
            // belongs to that answer. `last` is captured by value as it changes with every pass.
            // What is saved in the end has to be the state at the last answer, not at the first
            // look.
            boxes.will([this, answer, last](HWND box) {
                source.write("letter", "changed " + last);
                source.write("new/" + last);
                PostMessage(box, WM_COMMAND, answer);
            });
        }
        ASSERT_EQ(backUp(), DLG_Complete) << paneText();
        EXPECT_EQ(boxes.take().size(), answers.size()) << "nobody is asked twice";
        if (isToDisc) {
            // The earlier cases have left copies in the folder into which the disc is extracted.
            // They would hide what is missing on it.
            fs::remove_all(target.host() / "All files");
            extract(discs().back());
            EXPECT_EQ(differences(), onlyTheUnreadable());
        }
        EXPECT_EQ(target.read("All files/letter"), "changed " + last);
        EXPECT_TRUE(exists(target.host() / "All files/new" / last));
        // Else the next case, which expects a single question, would get one about this file too.
        fs::remove(source.host() / "secret");
    }
}

// “b” appears on both sides while the question about “a” is open. The run has to find it when it
// looks again, and to ask about it, as the answer was only for “a”. Cancelling there stops the run
// but takes nothing back: “a” stays replaced.
TEST_F(Backup, AsksAboutWhatHasComeMeanwhileAndCanBeStoppedThere) {
    source.write("a", "new");
    target.write("All files/a", "earlier");
    boxes.will([&](HWND box) {
        source.write("b", "of the afternoon");
        target.write("All files/b", "the user's own");
        PostMessage(box, WM_COMMAND, kReplaceCopy);
    });
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“a”"), HasSubstr("“b”"),
                                          HasSubstr("You stopped the backup")));
    EXPECT_EQ(target.read("All files/a"), "new");
    EXPECT_EQ(target.read("All files/b"), "the user's own");
}

// Both files have a different copy in the target, so “b” would be asked about next. As its
// original disappears before that, there is nothing left to decide: one box comes, the earlier
// copy stays, and the result names the file.
TEST_F(Backup, TellsOfAFileThatVanishesMeanwhile) {
    source.write("a", "new");
    source.write("b", "new");
    target.write("All files/a", "earlier");
    target.write("All files/b", "earlier");
    boxes.will([&](HWND box) {
        fs::remove(source.host() / "b");
        PostMessage(box, WM_COMMAND, kReplaceCopy);
    });
    ASSERT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(paneText(), AllOf(StartsWith("“b” was left out."),
                                  HasSubstr("/b (Disappeared during the backup)")));
    EXPECT_THAT(boxes.take(), SizeIs(1));
    EXPECT_EQ(target.read("All files/a"), "new");
    EXPECT_EQ(target.read("All files/b"), "earlier");
}

TEST_F(Backup, TellsInOneSentenceThatAFolderIsGone) {
    for (int file = 0; file < 50; ++file) source.write("files/" + std::to_string(file), "new");
    source.write("a", "new");
    source.write("b", "new");
    target.write("All files/a", "earlier");
    chooseSource(source.host());
    const auto loseMeanwhile = [&](const fs::path& folder) {
        // The question is just the moment at which the folder is taken away. It is renamed, so
        // that all files in it are gone at once, and gets its name back after the run for the next
        // case.
        boxes.will([folder](HWND box) {
            fs::rename(folder, folder.native() + " moved");
            PostMessage(box, WM_COMMAND, kKeepCopy);
        });
        const DialogType end = backUp();
        EXPECT_THAT(boxes.take(), SizeIs(1));
        fs::rename(folder.native() + " moved", folder);
        return end;
    };
    // The two items are “a”, which was kept, and the folder. Its 50 files may not be listed one by
    // one.
    EXPECT_EQ(loseMeanwhile(source.host() / "files"), DLG_Complete);
    EXPECT_THAT(paneText(), AllOf(StartsWith("2 items were left out."),
                                  HasSubstr("/files (Disappeared during the backup)")));
    send(CT_Complete_Done);
    EXPECT_EQ(loseMeanwhile(source.host()), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("is no longer there, so your files could not all be saved"));
    send(CT_Error_Cancel);

    // Without “a” and “b” all that is to be saved lies in “files”, and when that is gone the run
    // fails. The different copy of “25” provides the question, and “0” has already been copied
    // when it comes.
    for (const char* const name : {"a", "b"}) fs::remove(source.host() / name);
    target.write("All files/files/25", "earlier");
    EXPECT_EQ(loseMeanwhile(source.host() / "files"), DLG_Error);
    EXPECT_THAT(paneText(),
                HasSubstr("/files is no longer there, so your files could not all be saved"));
    EXPECT_EQ(target.read("All files/files/0"), "new");
    send(CT_Error_Cancel);
    // This time it is the destination that disappears.
    EXPECT_EQ(loseMeanwhile(target.host()), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("is no longer there, so your files could not all be saved"));
}

TEST_F(Backup, TellsThatAStoppedCopyIsNotComplete) {
    source.write("file", "new");
    target.write("All files/file", "earlier");
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), Contains(HasSubstr("You stopped the backup")));
    EXPECT_EQ(target.read("All files/file"), "earlier");
}

TEST_F(Backup, TakesTheChosenKindsThatHaveChanged) {
    for (const char* name : {"song.FLAC", "sub/photo.jpg", "sub/scan.png", "notes.txt", "own.abc"})
        source.write(name);
    for (const char* name : {"old.mp3", "old.eml"}) age(source.write(name), std::chrono::hours(72));
    // The empty entries after the comma may match nothing: notes.txt has none of the chosen kinds
    // and is not copied.
    store(u"CustomExtensions", u".abc,,");
    send(CT_New);
    chooseFolders();
    clickKind(2);
    for (const int row : {0, 3, 5, 7}) ListView(control(u"archiveTask.listView")).check(row);
    click(u"archiveTask.changed.chk");
    keep("backup-kinds");
    boxes.willPress({IDYES});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    // Only videos are missing altogether. The one email is too old to be copied, but it is there,
    // so it may not be reported as a kind without files.
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("no files for: Videos.")));
    EXPECT_THAT(paneText(),
                AllOf(HasSubstr("\nOnly these kinds: Email, Music, Photos, Videos, Your own "
                                "kinds\nOnly changes since "),
                      HasSubstr("\nThe copy is in ")));
    keep("backup-kinds-result");
    // Every kind gets a folder of its own, with the subfolders of the source below it. Hidden
    // files that the program keeps in the target are left out of the list.
    EXPECT_EQ(outputOf("cd " + target.host().native() + "; find . -type f -not -name '.*' | sort"),
              "./Music/song.FLAC\n./Photos/sub/photo.jpg\n./Photos/sub/scan.png\n"
              "./Your own kinds/own.abc\n");
}

// No file is copied in any of these runs, and that is a success: there are files, and all of them
// are older than the date. The kinds are narrowed step by step, and a kind of which there are no
// files at all is named in the result, but not in a question.
TEST_F(Backup, IsCompleteWhenNothingHasChanged) {
    age(source.write("old.mp3"), 72h);
    const auto backUpWhatHasChanged = [&] {
        // A click turns the choice over. CT_New before the next call clears it, so it is switched
        // on each time.
        click(u"archiveTask.changed.chk");
        EXPECT_EQ(backUp(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), AllOf(StartsWith("Nothing has changed since"),
                                      Not(HasSubstr("Only changes since"))));
        EXPECT_THAT(boxes.take(), IsEmpty());
        send(CT_Complete_Done);
    };
    backUpWhatHasChanged();
    send(CT_New);
    chooseFolders();
    clickKind(2);
    backUpWhatHasChanged();
    send(CT_New);
    chooseFolders();
    clickKind(2);
    clickKind(3);
    click(u"archiveTask.changed.chk");
    EXPECT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(paneText(), AllOf(StartsWith("Nothing has changed since"),
                                  HasSubstr("There are no files for: Photos.")));
    send(CT_Complete_Done);

    makeUnreadable();
    send(CT_New);
    chooseFolders();
    click(u"archiveTask.changed.chk");
    EXPECT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(paneText(), AllOf(StartsWith("“secret” was left out."), HasSubstr("/secret ("),
                                  HasSubstr("Nothing else has changed")));
}

// The counterpart to the test before. “Only changes” is on here as well, but an empty source, or
// one without a single photo, must not be reported as unchanged. Its user is asked instead, and
// nothing is saved.
TEST_F(Backup, DoesNotTakeMissingFilesForUnchangedOnes) {
    click(u"archiveTask.changed.chk");
    boxes.willPress({IDOK});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("There are no files in")));

    source.write("new.txt");
    clickKind(3);
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Nothing was found for: Photos.")));
}

TEST_F(Backup, RefusesWhatCannotWorkAndThenRunsAgain) {
    source.write("data/file", "content");
    fs::create_directory(source.host() / "database");
    fs::create_directory_symlink(source.host() / "data", target.host() / "link");
    chooseSource(source.host() / "data");
    // A folder that is not there yet can lie inside the source as well, and so can one that is
    // reached through a link, which a comparison of the paths as text would miss. “deleted” must
    // be refused and not created.
    const std::pair<fs::path, const char*> refused[] = {
        {source.host() / "data", "lies inside"},
        {source.host() / "data/Backup", "lies inside"},
        {target.host() / "link", "lies inside"},
        {target.host() / "deleted", "is no longer there, so the backup was not made"},
        {"/", "top folder"},
        {"/proc", "cannot save anything in /proc: "},
    };
    for (const auto& [destination, told] : refused) {
        setDestination(pathOf(destination));
        EXPECT_EQ(backUp(), DLG_Error) << destination;
        EXPECT_THAT(paneText(), HasSubstr(told));
        send(CT_Error_Cancel);
    }
    EXPECT_FALSE(exists(target.host() / "deleted"));

    setDestination(pathOf(source.host() / "data"));
    choose(kDaily);
    boxes.willPress({IDOK});
    save();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("lies inside")));
    choose(kOnce);

    // “database” begins with the name of the source, “data”, but lies beside it. It has to be
    // accepted, so whole names must be compared and not just their first letters.
    setDestination(pathOf(source.host() / "database"));
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_EQ(source.read("database/All files/file"), "content");
    send(CT_Complete_Done);

    // Without its source the run fails. An empty result would look as if there were nothing to
    // save.
    removeTree(source.host() / "data");
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), ContainsRegex("^The folder .*/data could not be searched"));
}

TEST_F(Backup, NeedsADateThatHasCome) {
    age(source.write("old"), 72h);
    click(u"archiveTask.changed.chk");
    SetFocus(control(u"archiveTask.time.edit"));
    // Moves to the third part of the date and raises it by one. VK_DOWN below puts it back.
    for (const int key : {VK_RIGHT, VK_RIGHT, VK_UP}) launcher.desktop.tap(key);
    const auto status = [this] { return ui().GetString(TPST_ActionStatus); };
    EXPECT_EQ(status(), u"The date is in the future");
    EXPECT_EQ(backUp(), DLG_None);
    launcher.desktop.tap(VK_DOWN);
    EXPECT_NE(status(), u"The date is in the future");

    // A computer may wake up with an earlier date.
    choose(kDaily);
    saveSchedule(u"Day", kDaily);
    // The schedule was saved with a date that has come. Two days earlier that date is in the
    // future, and nobody is there to correct it. The run has to end with an error and not with the
    // good news that nothing has changed.
    setTestTime(GetSystemTimeAsFileTime() - 48 * 3600 * kFileTimeStepsPerSecond);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, idOfRow(0));
    EXPECT_EQ(ended(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("No files were found"));
}

// What has been chosen is worth a question only until it has been saved. beginAnew() gives the
// number of boxes that came, which is one before the backup and none after it.
TEST_F(Backup, IsNothingToDiscardOnceItIsMade) {
    source.write("file");
    const auto beginAnew = [this] {
        click(u"archiveTask.newProject.button");
        return boxes.take().size();
    };
    boxes.willPress({IDNO});
    EXPECT_EQ(beginAnew(), 1u);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), ContainsRegex("\nFolder: .*/" + source.host().filename().native() +
                                          "\nThe copy is in "));
    send(CT_Complete_Done);
    EXPECT_EQ(beginAnew(), 0u);
    EXPECT_EQ(text(u"archiveTask.path.edit").find(source.host().filename().native()),
              std::string::npos);
}

// The hint appears only after an attempt to start or to save, not while its user is still
// choosing. Unchecking the last kind therefore does not bring it back until the next attempt.
TEST_F(Backup, AsksBesideTheKindsForOneOfThem) {
    const auto isAsking = [&] { return IsWindowVisible(control(u"archiveTask.noKinds.stxt")); };
    click(u"archiveTask.extensions.radio");
    click(u"archiveTask.changed.chk");
    EXPECT_FALSE(isAsking());
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"Check at least one kind of file");
    EXPECT_TRUE(isAsking());
    clickKind(2);
    EXPECT_FALSE(isAsking());
    clickKind(2);
    EXPECT_FALSE(isAsking());

    choose(kOnce);
    save();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(isAsking());
    keep("backup-nothing-chosen");
    click(u"archiveTask.allFiles.radio");
    EXPECT_FALSE(isAsking());
}

TEST_F(Backup, NeverTakesAFileForItsOwnCopy) {
    target.write("Music/song.mp3", "la");
    chooseSource(target.host() / "Music");
    ASSERT_EQ(backUp(), DLG_Complete) << "beside its source: " << paneText();
    send(CT_Complete_Done);

    // With all files the copies go to “All files” beside the source. With the kind Music they
    // would go to the folder “Music” in the target, which is the source itself, and each file
    // would meet itself as its copy.
    clickKind(2);
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("/Music”, among the very files"));
}

// The table names a mount point, but no disk is mounted there. The folder exists all the same,
// with content, on the disk of the system. Nothing may be written to it or below it.
TEST_F(Backup, TakesNoMountPointForTheDiskThatIsMissingOnIt) {
    source.write("file");
    target.write("my disk/backups/stray");
    // In such a table \040 stands for a space, and the path ends with a slash here. Both have to
    // be undone before it is compared with “my disk”.
    const fs::path table =
        target.write("fstab", "/dev/a / ext4 defaults 0 1\n/dev/b none swap sw 0 0\nUUID=1 " +
                                  target.host().native() + "/my\\040disk/ ext4 nofail 0 2\n");
    std::optional<Fstab> fstab(table);
    for (const char* const folder : {"my disk", "my disk/backups"}) {
        setDestination(pathOf(target.host() / folder));
        EXPECT_EQ(backUp(), DLG_Error) << folder;
        EXPECT_THAT(paneText(), HasSubstr("is not connected"));
        EXPECT_FALSE(exists(target.host() / folder / "All files"));
        send(CT_Error_Cancel);
    }
    // Begins like the mount point but is another folder, so it can be used.
    fs::create_directory(target.host() / "my disk 2");
    setDestination(target.path(u"my disk 2"));
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    // Chosen while the disk was there.
    fstab.reset();
    chooseSource(target.host() / "my disk");
    fstab.emplace(table);
    setDestination(pathOf(source.host()));
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("its disk is connected"));
}

TEST_F(Backup, KnowsTheDiskOfItsDestinationBeforeTheFirstRun) {
    source.write("file");
    const SecondDisk disk(target.host() / "Archive");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    boxes.will([&](HWND) {
        // The dialog is modal, so the typing has to be put off until it is open. Then its text is
        // selected, overwritten with the path and confirmed. The folder is chosen in this way and
        // not with setDestination(), because the disk is to be remembered at the choice.
        launcher.desktop.then([&] {
            launcher.desktop.tap('A', {VK_CONTROL});
            launcher.desktop.type(target.path(u"Archive"));
            launcher.desktop.tap(VK_RETURN);
        });
    });
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    ASSERT_EQ(ui().GetString(TPST_CurrentPath), target.path(u"Archive"));
    boxes.take();

    // Leaves the empty mount point, which could be a real folder, so its user is asked.
    // unplug(false) further down takes the mount point away too. Then there is no doubt, and the
    // folder may not be created again on the disk of the system.
    disk.unplug();
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("may be unplugged")));
    EXPECT_TRUE(fs::is_empty(target.host() / "Archive"));
    disk.unplug(false);
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("is not connected"));
    EXPECT_FALSE(fs::exists(target.host() / "Archive"));
    disk.plugIn();
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
    EXPECT_TRUE(fs::exists(disk.content() / "All files/file"));
}

TEST_F(Backup, BlamesTheDiskThatIsUnpluggedWhileItWakesUp) {
    // Enough that a busy machine is not done before the disk is gone.
    for (int file = 0; file < 2000; ++file) source.write(std::to_string(file));
    const SecondDisk disk(target.host() / "Archive");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    setDestination(target.path(u"Archive"));

    // It has been asked whether it takes files, and mostly nobody has heard the answer.
    const auto seen = last_write_time(disk.content());
    go();
    ASSERT_TRUE(waitUntil([&] {
        MessageLoop::pump(1);
        std::this_thread::sleep_for(20ms);
        return last_write_time(disk.content()) != seen;
    }));
    disk.unplug(false);
    EXPECT_EQ(ended(), DLG_Error);
    // Which of the two is said depends on whether the disk had already answered.
    EXPECT_THAT(paneText(), ContainsRegex("is not connected|its disk was disconnected"));
    EXPECT_TRUE(ui().errorPane().GetLong(launcher::error_prop::kFlags) & EFT_ShowRetry);
    EXPECT_FALSE(fs::exists(target.host() / "Archive")) << "on the system's disk";
}

// The destination is checked before the wait, and the disk is pulled out during it. The empty
// mount point still looks like a folder, so it has to be checked again when the turn comes.
TEST_F(Backup, FillsNoMountPointOfADiskThatIsUnpluggedWhileItWaitsForItsTurn) {
    source.write("file");
    const SecondDisk disk(target.host() / "Archive");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    const std::u16string folder = target.path(u"Archive");
    setDestination(folder);
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted;
    other.UsePath(folder, &owner, &granted);
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “Welcome”"); }))
        << paneText();
    disk.unplug();
    other.UnusePaths();
    EXPECT_EQ(ended(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("is not connected"));
    EXPECT_TRUE(fs::is_empty(target.host() / "Archive"));
}

// Files of two folders would be mixed in one “All files”. IDNO saves nothing, and a schedule that
// is refused in this way is not kept either. IDYES holds from then on: two runs follow with one
// question.
TEST_F(Backup, AsksOnceBeforeTwoFoldersShareADestination) {
    source.write("a/notes", "of a");
    source.write("b/other", "of b");
    chooseSource(source.host() / "a");
    ASSERT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);

    chooseSource(source.host() / "b");
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("already holds a backup of")));
    choose(kEveryMinutes);
    willName(u"B");
    boxes.willPress({IDNO});
    save();
    EXPECT_THAT(rows(u"scheduler.listView"), IsEmpty());
    EXPECT_FALSE(exists(target.host() / "All files/other"));

    choose(kOnce);
    boxes.take();
    boxes.willPress({IDYES});
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(backUp(), DLG_Complete);
        send(CT_Complete_Done);
    }
    EXPECT_EQ(boxes.take().size(), 1u);
}

TEST_F(Backup, AsksBeforeTwoFoldersShareADestinationHoweverMuchElseIsThere) {
    source.write("a/notes", "of a");
    source.write("b/other", "of b");
    chooseSource(source.host() / "a");
    ASSERT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);
    // With so many other files the one copy of “a” is hard to come upon. Whether the folder is
    // shared may not depend on which files are looked at first.
    for (int i = 0; i < 2000; ++i) target.write("All files/own " + std::to_string(i));

    chooseSource(source.host() / "b");
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("already holds a backup of")));
}

// Emptying the folder and filling it with other things makes it look like another disk at the same
// path. The copies of “work” are not there any more, so there is nothing that “photos” could be
// mixed with and no reason to ask.
TEST_F(Backup, TakesNoOtherDiskInItsPlaceForTheOneWithCopies) {
    for (const std::string name : {"work", "photos"}) source.write(name + "/file", "of " + name);
    chooseSource(source.host() / "work");
    ASSERT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);

    for (const fs::path& each : fs::directory_iterator(target.host())) removeTree(each);
    for (int i = 0; i < 600; ++i) target.write("Manual " + std::to_string(i));
    chooseSource(source.host() / "photos");
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// The first run fails before it saves a file, so it may not count as the owner of the destination,
// and “home” is not asked about it. After that the folder is renamed. Its originals are gone from
// the old path and its copy fits the new one, so it goes on without a question, in spite of a new
// and a hidden file.
TEST_F(Backup, KnowsADestinationOnlyByWhatWasSavedThere) {
    fs::create_directory(source.host() / "gone");
    chooseSource(source.host() / "gone");
    fs::remove(source.host() / "gone");
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_TRUE(ui().errorPane().GetLong(launcher::error_prop::kFlags) & EFT_ShowRetry);
    send(CT_Error_Cancel);
    source.write("home/file");
    chooseSource(source.host() / "home");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    fs::rename(source.host() / "home", source.host() / "moved");
    source.write("moved/new", "since then");
    source.write("moved/.settings/changed", "by a program");
    chooseSource(source.host() / "moved");
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
}

// Two of three files still agree with the copies, which is enough to take them for those of the
// same folder. The changed letter is nevertheless asked about, as a different version and not as
// the only copy of somebody's file. When it is kept, the question comes again in the next run.
TEST_F(Backup, TakesTheCopiesOfItsRenamedFolderForNobodyElses) {
    for (const std::string name : {"home/letter", "home/photo", "home/song"}) source.write(name);
    chooseSource(source.host() / "home");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    fs::rename(source.host() / "home", source.host() / "moved");
    source.write("moved/letter", "written since then");
    chooseSource(source.host() / "moved");
    for (const int answer : {kKeepCopy, kReplaceCopy}) {
        boxes.willPress({answer});
        ASSERT_EQ(backUp(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("different version of “letter”")));
        send(CT_Complete_Done);
    }
    EXPECT_EQ(target.read("All files/letter"), "written since then");
}

TEST_F(Backup, ReplacesAllCopiesOnlyOfTheFolderThatItsQuestionNamed) {
    const auto write = [&](const std::string& folder, std::initializer_list<const char*> names) {
        for (const char* const name : names) source.write(folder + '/' + name, "of " + folder);
        chooseSource(source.host() / folder);
    };
    write("anna", {"1", "2", "3"});
    // A copy that is write-protected is asked about separately, even after the answer for all.
    fs::permissions(source.host() / "anna/3", fs::perms::owner_read);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    write("bernhard", {"4"});
    boxes.willPress({IDYES});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    boxes.take();
    for (const char* const lost : {"anna", "bernhard"}) fs::remove_all(source.host() / lost);

    write("me", {"1", "2", "3", "4"});
    // kReplaceAll is given for the copy of anna/1. It covers anna/2 without a box, but neither the
    // protected anna/3 nor the copy of another folder, bernhard/4. So “2” is replaced, and the
    // other two are kept by answers of their own.
    boxes.willPress({IDYES, kReplaceAll, kKeepCopy, kKeepCopy});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("/anna/1”, which may be the only one"),
                                          HasSubstr("/anna/3”"), HasSubstr("/bernhard/4”")));
    EXPECT_EQ(target.read("All files/2"), "of me");
    EXPECT_EQ(target.read("All files/3"), "of anna");
    EXPECT_EQ(target.read("All files/4"), "of bernhard");
}

TEST_F(Backup, TakesNoCopiesForItsOwnWhoseOriginalsAreGone) {
    const auto write = [&](const std::string& year) {
        // The months have the same names and lengths in both years, and the template even the same
        // content. This likeness must not be enough to take one year for the other after a change
        // of name, as the originals of 2023 are gone and the copies are the last ones.
        for (const std::string month : {"January", "February", "March"})
            source.write(year + '/' + month, month + " of " + year);
        source.write(year + "/template", "Dear");
        last_write_time(source.host() / year / "template", fs::file_time_type{});
    };
    write("2023");
    for (const auto& bill : fs::directory_iterator(source.host() / "2023")) age(bill, 24h);
    chooseSource(source.host() / "2023");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    fs::remove_all(source.host() / "2023");

    write("2024");
    chooseSource(source.host() / "2024");
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(ContainsRegex("already holds a backup of .*/2023\\. ")));
    choose(kDaily);
    willName(u"2024");
    boxes.willPress({IDNO});
    save();
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("already holds a backup of")));
    choose(kOnce);

    // Replacing all versions of its own files means no others.
    source.write("2024/April", "of 2024");
    target.write("All files/April", "changed in the backup");
    // The boxes come by name. kReplaceAll is for April, a file of the source with a different
    // copy, and does not extend to the copies of 2023. February is kept, January replaced and
    // March kept. The template needs no box, as both versions have the same content.
    boxes.willPress({IDYES, kReplaceAll, kKeepCopy, kReplaceCopy, kKeepCopy});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(),
                ElementsAre(_, HasSubstr("different version of “April”"),
                            ContainsRegex("copy of “.*/2023/February”, which may be the only one"),
                            HasSubstr("/2023/January"), HasSubstr("/2023/March")));
    EXPECT_EQ(target.read("All files/April"), "of 2024");
    EXPECT_EQ(target.read("All files/February"), "February of 2023");
    EXPECT_EQ(target.read("All files/January"), "January of 2024");
}

TEST_F(Backup, GoesOnFromTheCopiesOfACardThatNothingTellsFromOthers) {
    // Each target gets 600 other folders, among which the earlier copies have to be found.
    for (int i = 0; i < 600; ++i) {
        target.write("shared/All files/" + std::to_string(i) + "/other");
        target.write("whole/" + std::to_string(i) + "/other");
    }
    for (const char* const name : {"plan", "photo", "song"}) source.write(name, "first");
    const char16_t card = attachVolume({.type = DRIVE_REMOVABLE, .folder = source.host()});
    willChoose(card + std::u16string(u":\\"));
    click(u"archiveTask.browse.button");
    boxes.take();
    const struct {
        ScanFlagType layout;
        std::string destination, copies;
    } cases[] = {{SFT_FoldersByCategory, "shared", "/All files"},
                 {SFT_KeepPathStructure, "whole", source.host()}};
    for (const auto& [layout, destination, copies] : cases) {
        store(u"ArchiveFileOption", layout);
        setDestination(pathOf(target.host() / destination));
        for (const std::string content : {"first", "the second"}) {
            // Only one of three files changes between the two runs, so the card still counts as
            // the one whose copies are there, and “plan” is replaced without a question. Further
            // down all three are different, and then its user has to decide.
            source.write("plan", content);
            EXPECT_EQ(backUp(), DLG_Complete) << paneText();
            EXPECT_THAT(boxes.take(), IsEmpty());
            EXPECT_EQ(target.read(destination + copies + "/plan"), content);
            send(CT_Complete_Done);
        }
    }
    store(u"ArchiveFileOption", SFT_FoldersByCategory);
    setDestination(pathOf(target.host() / "shared"));
    for (const char* const name : {"plan", "photo", "song"}) source.write(name, "of another day");
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("are others than at the last backup")));
    detachVolume(card);
}

// The only photo differs from its copy, so nothing shows that this is the same card. No question
// is asked here. The copies go to a folder of their own beside the first, with (2) in its name.
TEST_F(Backup, ReplacesNoCopyOfAnotherCardUnderItsWholePath) {
    store(u"ArchiveFileOption", SFT_KeepPathStructure);
    const char16_t card = attachVolume({.type = DRIVE_REMOVABLE, .folder = source.host()});
    source.write("Photos/1");
    willChoose(card + std::u16string(u":\\Photos"));
    click(u"archiveTask.browse.button");
    boxes.take();
    for (const std::string content : {"first", "of another card"}) {
        source.write("Photos/1", content);
        EXPECT_EQ(backUp(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
    }
    // relative_path() takes off the leading slash. With it, joining the path to the target would
    // give the source itself.
    const fs::path copies = source.host().relative_path();
    EXPECT_EQ(target.read(copies / "Photos/1"), "first");
    EXPECT_EQ(target.read(copies / "Photos (2)/1"), "of another card");
    detachVolume(card);
}

TEST_F(Backup, ReplacesNoPhotosByThoseOfAnotherJob) {
    const auto photoOf = [](int number) { return "DCIM/IMG_" + std::to_string(number) + ".JPG"; };
    const auto fill = [&](const std::string& job, int photos) {
        fs::remove_all(source.host() / "DCIM");
        for (int i = 1; i <= photos; ++i) source.write(photoOf(i), job);
    };
    const auto isOtherJob = HasSubstr("are others than at the last backup");
    fill("wedding", 4);
    source.write("notes", "first");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    // Whatever has set their times anew, these are the same photos.
    for (const auto& photo : fs::directory_iterator(source.host() / "DCIM")) age(photo, 24h);
    source.write("notes", "the second");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    EXPECT_THAT(boxes.take(), IsEmpty());

    // A camera numbers its photos anew for each job, so the names are the same and the pictures
    // are not. The source now has photos 1 and 2. After IDYES the first is kept as that of the
    // wedding and the second replaced.
    fill("christening", 2);
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isOtherJob));
    boxes.willPress({IDYES, kKeepCopy, kReplaceCopy});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isOtherJob, HasSubstr("which may be the only one"),
                                          HasSubstr("which may be the only one")));
    send(CT_Complete_Done);

    // From now on it is this job that goes on.
    source.write(photoOf(5), "christening");
    boxes.willPress({kKeepCopy});
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("which may be the only one")));
    std::map<std::string, int> jobs;
    for (int i = 1; i <= 5; ++i) ++jobs[target.read("All files/" + photoOf(i))];
    EXPECT_EQ(jobs, (std::map<std::string, int>{{"wedding", 3}, {"christening", 2}}));
}

TEST_F(Backup, LeavesTheEarlierCopyWholeOnAFullDisk) {
    // The volume reports 1 MB, and the second version of the file has 2 MB. The room has to be
    // compared before the earlier copy is touched, since a copy broken off half way would leave
    // neither version.
    const char16_t letter = attachVolume({.folder = target.host(), .capacity = 1 << 20});
    setDestination(letter + std::u16string(u":\\"));
    source.write("file", "earlier");
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    source.write("file", std::string(2 << 20, 'f'));
    EXPECT_EQ(backUp(), DLG_Error);
    EXPECT_THAT(paneText(), AllOf(HasSubstr("not enough room"), HasSubstr("nothing was copied"),
                                  ContainsRegex("Another [1-9][^ ]*B is needed")));
    EXPECT_EQ(target.read("All files/file"), "earlier");
    detachVolume(letter);
}

TEST_F(Backup, PutsAStarterOnlyOnRemovableDrivesWithoutAForeignOne) {
    source.write("file");
    store(u"ProfileMedia", 1);
    const auto backUpTo = [&](DriveType type) {
        const char16_t letter = attachVolume({.type = type, .folder = target.host()});
        setDestination(letter + std::u16string(u":\\"));
        EXPECT_EQ(backUp(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        detachVolume(letter);
    };
    backUpTo(DRIVE_FIXED);
    EXPECT_FALSE(exists(target.host() / "autorun.inf") || exists(target.host() / "Launch.exe"));

    backUpTo(DRIVE_REMOVABLE);
    EXPECT_EQ(target.read("autorun.inf"),
              "[autorun]\r\nopen=Launch.exe /Launch "
              "{2E6E3A14-F6F5-404E-AC33-87F20083074D}\r\nicon=Launch.exe, 0\r\naction=Back up with "
              "Mavelin\r\n");
    const fs::path link = movableFolder("XDG_DATA_HOME", ".local/share") / "Tovan/launcher";
    EXPECT_EQ(read_symlink(link), programFolder() / "Mavelin");
    // Launch.exe starts the program through this link. With echo in its place the starter prints
    // the arguments it passes on, and no second program is opened.
    fs::remove(link);
    fs::create_symlink("/bin/echo", link);
    EXPECT_EQ(outputOf((target.host() / "Launch.exe").native()),
              "/Launch {2E6E3A14-F6F5-404E-AC33-87F20083074D}\n");

    target.write("autorun.inf", "foreign");
    backUpTo(DRIVE_REMOVABLE);
    EXPECT_EQ(target.read("autorun.inf"), "foreign");

    // Only one of the two files is foreign in each case, because either alone must be left as it
    // is.
    fs::remove(target.host() / "autorun.inf");
    target.write("Launch.exe", "foreign");
    backUpTo(DRIVE_REMOVABLE);
    EXPECT_EQ(target.read("Launch.exe"), "foreign");
}

// From one start to the next

TEST(Restart, BringsBackTheLastSelection) {
    const fs::path file =
        fs::path(toHostPath(SHGetFolderPath(CSIDL_APPDATA))) / "VnDataLastRun.dat";
    const TemporaryFolder folders;
    folders.write("from/file");
    fs::create_directory(folders.host() / "to");
    {
        BackupScene scene;
        scene.store(u"RememberSelections", 1);
        scene.chooseSource(folders.host() / "from");
        scene.setDestination(folders.path(u"to"));
        ASSERT_EQ(scene.backUp(), DLG_Complete);
    }
    const auto restoresIt = [&] {
        BackupScene scene(std::nullopt);
        scene.store(u"RememberSelections", 1);
        scene.select(kArchiveTaskClass);
        return scene.launcher.tasks().GetCurrentTaskUI()->GetString(TPST_CurrentPath) ==
               folders.path(u"to");
    };
    EXPECT_EQ(file_size(file), 564u);
    EXPECT_TRUE(restoresIt());
    // A std::fstream opens an existing file without emptying it and starts at its beginning, so
    // this changes the first byte alone. The size is still right, and the content has to be
    // refused all the same.
    std::fstream(file).put(2);
    EXPECT_FALSE(restoresIt());
}

// The recorder belongs to the first launcher and is gone with it. The second must keep E: as the
// destination and say that it is not connected, and not fall back to another drive.
TEST(Restart, KeepsARecorderThatIsUnplugged) {
    {
        BackupScene scene;
        scene.store(u"RememberSelections", 1);
        scene.source.write("file");
        const auto unit = scene.launcher.add({.folder = scene.launcher.folder.path(u"discs")});
        qv(library::insertDisc, unit, recorder::SimulatedDisc{});
        ASSERT_TRUE(scene.comesTo([] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
        scene.chooseSource(scene.source.host());
        scene.setDestination(u"E:\\");
        ASSERT_EQ(scene.backUp(), DLG_Complete);
    }
    BackupScene scene(std::nullopt);
    scene.store(u"RememberSelections", 1);
    scene.select(kArchiveTaskClass);
    const auto& task = *scene.launcher.tasks().GetCurrentTaskUI();
    EXPECT_EQ(task.GetString(TPST_CurrentPath), u"E:\\");
    EXPECT_EQ(task.GetString(TPST_ActionStatus), u"This destination is not connected");
}

TEST(BackupRecord, HasItsBytes) {
    const BackupRecord record{
        .savedAt = {2024, 3, 3, 6, 14, 5, 9, 123}, .source = u"C:\\Data", .destination = u"D:\\"};
    // The length is given because the text contains zeros, at which a plain literal would end.
    // Numbers have their low byte first: E8 07 is 0x07E8 = 2024, 0E is 14 and 7B is 123. Two
    // fields of 4 bytes and eight of 2 bytes make the 24.
    std::string expected("\1\0\0\0\1\0\0\0\xE8\7\3\0\3\0\6\0\x0E\0\5\0\x09\0\x7B\0", 24);
    expected.resize(560);
    // The source begins at byte 40 and the destination at 300, each with room for 260 bytes, which
    // gives 560 in all. What is not used is zero.
    expected.replace(40, 7, "C:\\Data").replace(300, 3, "D:\\");
    EXPECT_THAT(record.toBytes(), ElementsAreArray(std::as_bytes(std::span(expected))));

    const auto read = [&] { return BackupRecord::fromBytes(std::as_bytes(std::span(expected))); };
    // Fills the whole field, so that no zero ends the text. Reading must stop after 259 bytes and
    // not run on into the destination.
    expected.replace(40, 260, 260, 'x');
    EXPECT_EQ(read()->source.size(), 259u);
    // Sets a flag in the second field while the bytes between the first date and the source are
    // still zero. Such a record contradicts itself and is not read at all.
    expected[5] = 1;
    EXPECT_FALSE(read()) << "a filter without a date";
    // Bytes count and not characters: ü takes 2 in UTF-8, so 130 of them need 260, one more than
    // the 259 that fit.
    EXPECT_FALSE(BackupRecord::holds(std::u16string(130, u'ü')));
}

}  // namespace
}  // namespace tovan::ferrow
