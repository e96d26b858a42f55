/*
 * Drives the backup task of the launcher through its window, form and question boxes, and checks
 * what its schedules store, ask, copy and report, also from one start of the program to the next.
 * A typical test saves a schedule in the form, queues the answers to the boxes that will open, and
 * starts the run by CT_Scheduled_Task or by moving the test clock. It then compares the pane, the
 * rows of the list, the copies and the boxes. Answers have to be queued before the step that opens
 * their box, and boxes.take() empties the record, so the order of these calls matters.
 * SleepingDisks holds runs up at the table of disks, while PluggedDisks and SecondDisk let folders
 * pass for disks that come and go.
 */
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/interfaces/engine_types.h"
#include "launcher/core/config/config.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/locale.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/tree_view.h"
#include "platform/controls/up_down.h"
#include "platform/shell/special_folders.h"
#include "platform/system/descriptor.h"
#include "platform/system/mounts.h"
#include "platform/testing/fstab.h"
#include "platform/testing/mutation.h"
#include "platform/testing/plugged_disks.h"
#include "platform/testing/privileges.h"
#include "platform/testing/second_disk.h"
#include "platform/testing/wait_until.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/testing/test_window.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/archive/backup/used_folders.h"
#include "plugins/archive/options/backup_option_page.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/testing/backup_scene.h"

namespace tovan::ferrow {
namespace {

namespace fs = std::filesystem;
using namespace std::literals;
using namespace testing;

// In milliseconds, the unit of passTime. The longest stretch used here is a day, 24 * 60 * 60'000
// = 86'400'000, which fits a DWORD.
constexpr DWORD kMinute = 60'000;
// Id of the tree in the options dialog, whose selected item carries the window of its page as its
// parameter.
constexpr int kTree = 100;
/// For the result of a schedule whose next run is awaited.
constexpr LONG kStillToCome = 999;

// Opens the backup task with one source file, "file" with the content "first", and both folders
// chosen, so that a test can save a schedule at once. Schedules outlast a scene, which the Restart
// tests rely on, and so this one removes its own at the end. Tests take ids from rows of the list,
// and the rows come in the order of names, not of saving: "Day" saved after "Often" is row 0.
struct Scheduled : BackupScene {
    using BackupScene::control;

    // The scene starts on another task. The members are initialised before this body runs, so home
    // still gets the task that was open first, and the backup task is selected only here.
    Scheduled() : BackupScene(std::nullopt) {
        select(kArchiveTaskClass);
        archive.emplace(taskHost(kArchiveWindow));
        source.write("file", "first");
        chooseFolders();
    }
    // Runs before BackupScene is destroyed, while there is still a launcher to ask for the
    // scheduler. Without it the next test would find foreign rows in its list.
    ~Scheduled() override { removeSchedules(); }

    ComPtr<IHubScheduler> scheduler() const {
        return taskHost(kArchiveWindow).taskService<IHubScheduler>();
    }
    // Selects the task first, as a test may have ended on the home task. It goes to the scheduler
    // itself and not by the delete button of the form, which would open a question that nobody
    // answers here.
    void removeSchedules() {
        select(kArchiveTaskClass);
        const plugin::TaskHost host = taskHost(kArchiveWindow);
        for (const auto& schedule : Schedules(host).all()) scheduler()->Remove(schedule.id);
    }
    launcher::HubTaskUI& backupUi() const { return *launcher.tasks().GetTaskUI(kArchiveTaskClass); }
    /// Of all that run by themselves. Whoever has the form before them sees nothing of it.
    void waitForNextRun() {
        // The mark kStillToCome takes the place of the last result. A run that ends writes its own
        // result over it: 0, the number of files left out, or kFailed. Once no mark is left, a new
        // run of each has ended, and an old result cannot pass for it. Those that ask first are
        // skipped, since nobody answers them here and their mark would stay.
        const Schedules schedules(*archive);
        for (const BackupSchedule& each : schedules.all()) {
            if (!each.asksFirst()) schedules.noteResult(each, kStillToCome, {});
        }
        launcher.desktop.passTime(kInterval * kMinute);
        settle();
        // A failed ASSERT returns from this method alone. The calling test goes on with its own
        // checks, so a schedule that did not run shows up there a second time.
        ASSERT_TRUE(comesTo([&] {
            return std::ranges::count(schedules.all(), kStillToCome, &BackupSchedule::leftOut) == 0;
        }));
        settle();
        // Whoever has the form before them is told once they rest.
        launcher.desktop.passTime(kMinute);
        settle();
    }
    /// Long before its next day.
    bool isMadeSoon() {
        // Moves the test clock by 100 ms at each look, so that timers fire in between. The run
        // asks first, so its answer has to be queued before this is called; otherwise no complete
        // pane comes up.
        return comesTo([&] {
            launcher.desktop.passTime(100);
            return pane() == DLG_Complete;
        });
    }
    /// It copies to a folder of its own every few minutes. The form goes back to a backup by hand.
    LONG saveOneBesideTheForm() {
        // Has to be called while there is no other schedule, since the id is read from row 0. It
        // is returned because the row may move: with "Failing" saved later, "Often" is row 1. At
        // the end the form has its old destination again, so a backup by hand and this schedule
        // write to different folders.
        fs::create_directory(target.host() / "other");
        setDestination(target.path(u"other"));
        saveSchedule(u"Often", kEveryMinutes);
        const LONG often = idOfRow(0);
        choose(kOnce);
        setDestination(pathOf(target.host()));
        return often;
    }
    bool isUnread() const { return launcher.tasks().news().hasUnread(kArchiveTaskClass); }
    /// Whoever comes to the task sees what runs there by itself.
    void comeBack() {
        select(home);
        select(kArchiveTaskClass);
    }
    /// Beside the launcher's button.
    bool says(std::u16string_view plan) {
        // The text follows the disk without a click, and so each look lets a second of test time
        // go by. The whole text has to be equal, not just a part.
        return comesTo([&] {
            launcher.desktop.passTime(1000);
            return ui().GetString(TPST_ActionStatus) == plan;
        });
    }
    // Puts the time of the file an hour ahead of the moment of writing. Two versions written
    // within one tick of the file system's clock would otherwise bear the same time, and the
    // change could be missed.
    void change(const std::string& name, const std::string& content) {
        const fs::path file = source.write(name, content);
        last_write_time(file, last_write_time(file) + 1h);
    }

    // Where tests go when nobody shall be looking at the backup task. It has to be read before
    // that task is selected, which the order of initialisation ensures.
    const GUID home = launcher.tasks().GetCurrentTaskElement()->guid;
    // Empty until the constructor has selected the task and asked its window for the host.
    std::optional<plugin::TaskHost> archive;
};

TEST_F(Scheduled, WeeklyIsStoredForTodayAndNow) {
    // The third field is the day of the week, which SystemTimeToFileTime ignores, so 0 does no
    // harm. 6 March 2024 was a Wednesday, and 14:05 of local time gives "Wednesdays at 2:05 PM" in
    // the row below.
    setTestTime(LocalFileTimeToFileTime(*SystemTimeToFileTime({2024, 3, 0, 6, 14, 5, 9})));
    // The blanks around the name are not kept: the row begins with "Week".
    saveSchedule(u" Week ", kWeekly);
    keep("backup-schedules");
    EXPECT_THAT(rows(u"scheduler.listView"),
                ElementsAre("Week | Asks on Wednesdays at 2:05 PM | No backup yet"));

    ComPtr<IHubScheduledTask> task;
    ASSERT_EQ(scheduler()->Get(idOfRow(0), &task), S_OK);
    ScheduleType type{};
    ScheduleFlagType flags{};
    ScheduleDaysOfWeek days{};
    std::int16_t weeks = 0, hour = 0, minute = 0;
    VARIANT data;
    task->get_ScheduleType(&type);
    task->get_ScheduleFlags(&flags);
    task->GetRepeatWeekly(&weeks, &days);
    task->get_StartHour(&hour);
    task->get_StartMinute(&minute);
    task->get_CustomData(&data);
    // What the scheduler itself keeps, in the order of the vector: the type 4, the flags 1, a
    // repeat after 1 week, the day mask 8 for this Wednesday, and 14 and 5 for the time 2:05 PM.
    // Other programs read the same fields, so the numbers are compared and not the names.
    EXPECT_THAT((std::vector<int>{type, flags, weeks, days, hour, minute}),
                ElementsAre(4, 1, 1, 8, 14, 5));
    EXPECT_EQ(data.get<SAFEARRAY>()->elements<BYTE>().size(), 560u);

    LONG foreign = 0;
    // One byte less than the 560 of a schedule that this task has written. Such an entry must be
    // passed over: its run ends without a pane or a box, and after "Other" is saved the list has 2
    // rows, not 3.
    task->put_CustomData(SAFEARRAY(std::vector<BYTE>(559)));
    ASSERT_EQ(scheduler()->Add(task.get(), &foreign), S_OK);
    send(CT_Scheduled_Task, foreign);
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_THAT(boxes.take(), IsEmpty());
    saveSchedule(u"Other", kDaily);
    EXPECT_EQ(rows(u"scheduler.listView").size(), 2u);
    // Has to go here. The clean-up of the fixture removes what Schedules lists, and this entry is
    // not among the rows.
    scheduler()->Remove(foreign);
}

TEST_F(Scheduled, KeepsItsTimeWhenItIsRunByHand) {
    const auto setTime = [](WORD minute) {
        setTestTime(LocalFileTimeToFileTime(*SystemTimeToFileTime({2024, 3, 0, 6, 14, minute})));
    };
    setTime(5);
    send(CT_New);
    chooseFolders();
    click(u"archiveTask.changed.chk");
    saveSchedule(u"Day", kDaily);
    setTime(30);
    // Made by hand at 2:30 PM, while the schedule was saved at 2:05 PM. The row must still end in
    // :05 afterwards, for a run by itself is no change of the schedule and asks nothing.
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    send(CT_Complete_Done);
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr(":05")));

    choose(kWeekly);
    boxes.willPress({IDYES});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("have changed the schedule “Day”"),
                                                HasSubstr("Until now: Asks every day at 2:05 PM"),
                                                HasSubstr("From now on: Asks on Wednesdays"))));
    // With another interval, agreed to in the box, the schedule takes the time of this click. Only
    // ":3" is compared, so that a clock which has gone on from 2:30 to 2:31 still fits.
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr(":3")));
}

TEST_F(Scheduled, GetsOtherFoldersOnlyFromWhoMeansThat) {
    const TemporaryFolder otherSource;
    const TemporaryFolder otherTarget;
    otherSource.write("photo", "x");
    saveSchedule(u"Day", kDaily);
    const Schedules schedules(*archive);
    // The line of the form that explains what the present choices mean. It names the schedule as
    // soon as the folders differ from those it was saved with, before anything is clicked.
    const auto meaning = [this] { return toUtf8(GetWindowText(control(u"scheduler.when.stxt"))); };
    EXPECT_THAT(meaning(), Not(HasSubstr("Day")));
    chooseSource(otherSource.host());
    EXPECT_THAT(meaning(), HasSubstr("“Day” goes on as it was"));
    setDestination(pathOf(otherTarget.host()));
    // Presses Enter and so takes whatever button is the default. The default has to be the choice
    // that leaves the schedule alone: this one run goes to the other folders, and the stored
    // source is the old one.
    boxes.will(
        [this](HWND) { launcher.desktop.then([this] { launcher.desktop.tap(VK_RETURN); }); });
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    const auto names = [](const TemporaryFolder& folder) {
        return HasSubstr(folder.host().filename().native());
    };
    // One box names four folders, source and destination as they were and as they would be, so
    // that the user can tell what they would give up.
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(names(source), names(otherSource), names(target),
                                                names(otherTarget))));
    EXPECT_TRUE(exists(otherTarget.host() / "All files/photo"));
    EXPECT_EQ(schedules.find(idOfRow(0))->record.source, pathOf(source.host()));
}

TEST_F(Scheduled, BeginsOnlyOnceItsUserStays) {
    saveSchedule(u"Day", kDaily);
    // With TRUE this message says that the session ends, with FALSE that it goes on after all. In
    // between the due schedule must neither ask nor run, though ten seconds go by. Afterwards it
    // is taken up without being sent a second time.
    SendMessage(launcher.suite().fullFrameWindow(), WM_ENDSESSION, true);
    send(CT_Scheduled_Task, idOfRow(0));
    launcher.desktop.passTime(10'000);
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_FALSE(backupUi().GetBool(TPBT_Running));

    SendMessage(launcher.suite().fullFrameWindow(), WM_ENDSESSION, false);
    boxes.willPress({IDYES});
    launcher.desktop.passTime(5'000);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
}

TEST_F(Scheduled, KeepsAllThatItWasSavedWith) {
    for (const char* name : {"sub/plan.xyz", "letter.abc"}) source.write(name);
    store(u"CustomExtensions", u".xyz,");
    send(CT_New);
    chooseFolders();
    // Kind 7 is the row of the user's own kinds. It follows the seven fixed ones, 0 to 6, once the
    // options hold some extension. The schedule is saved with .xyz, which is what the options have
    // at this moment.
    clickKind(7);
    saveSchedule(u"Plans", kDaily);
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(EndsWith("No backup yet")));
    keep("backup-schedules-own-kinds");

    // Both options change after the schedule was saved. It has to go on with its own terms: .xyz
    // and not .abc is copied, and into the folder of its kind and not by the path of the source.
    store(u"CustomExtensions", u".abc,");
    store(u"ArchiveFileOption", SFT_KeepPathStructure);
    send(CT_New);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, idOfRow(0));
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), AllOf(StartsWith("Schedule “Plans”: Your backup is complete."),
                                  HasSubstr("\nOnly these kinds: Your own kinds\n")))
        << "whatever the page has";
    EXPECT_TRUE(exists(target.host() / "Your own kinds/sub/plan.xyz"));
    EXPECT_FALSE(exists(target.host() / "Your own kinds/letter.abc"));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("Complete: ")));
    send(CT_Complete_Done);
    clickRow(u"scheduler.listView", 0);
    const auto ownKinds = [&] { return rows(u"archiveTask.listView").back(); };
    EXPECT_THAT(ownKinds(), EndsWith(".xyz"));

    // Who wants those that the options have by now ticks the box anew.
    for (int time = 0; time < 2; ++time) clickKind(7);
    // Ticking the box off and on again gives up the extensions of the schedule for those of the
    // options, and so the row ends in .abc. That is a change of the schedule, which the next
    // backup asks about.
    EXPECT_THAT(ownKinds(), EndsWith(".abc"));
    boxes.willPress({IDYES, IDNO});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), Contains(HasSubstr("have changed the schedule “Plans”")));
    EXPECT_TRUE(exists(target.host() / "Your own kinds/letter.abc"));
}

TEST_F(Scheduled, StaysAsItIsWhenOnlyItsIntervalIsChanged) {
    saveSchedule(u"Night", kDaily);
    const plugin::TaskHost host = taskHost(kArchiveWindow);
    const Schedules schedules(host);
    // Compared at the end as a whole. The options are then changed, so that terms taken anew from
    // them would differ from these, and an unwanted update cannot go unnoticed.
    const BackupTerms before = schedules.find(idOfRow(0))->terms;
    store(u"ArchiveFileOption", SFT_KeepPathStructure);
    store(u"DataVerify", 0);
    send(CT_New);
    clickRow(u"scheduler.listView", 0);
    choose(kWeekly);
    boxes.willPress({IDOK});
    const auto pressesEnter = [this](HWND) {
        launcher.desktop.then([this] { launcher.desktop.tap(VK_RETURN); });
    };
    // Enter takes the default button of both questions. For the first that means replacing the
    // schedule of the same name, for the second keeping the terms it had. The weekly interval is
    // therefore stored and the terms are unchanged.
    for (int question = 0; question < 2; ++question) boxes.will(pressesEnter);
    save();
    EXPECT_THAT(boxes.take(),
                ElementsAre(_, HasSubstr("already exists"), HasSubstr("options have changed")));
    EXPECT_EQ(schedules.find(idOfRow(0))->repeat.type, ST_Weekly);
    EXPECT_EQ(schedules.find(idOfRow(0))->terms, before);
}

TEST_F(Scheduled, TakesOtherOptionsFromWhoWantsThemWhenTheySaveItAgain) {
    saveSchedule(u"Night", kDaily);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    store(u"ArchiveFileOption", SFT_KeepPathStructure);
    // Where the copy lies if the path is kept: the whole path of the source without its root,
    // below the destination. By kinds it would be "All files/file" instead, so the two layouts can
    // be told apart.
    const fs::path copy = target.host() / source.host().relative_path() / "file";
    for (const bool agrees : {false, true}) {
        // The name, the replacement and the new layout, in this order. The first round cancels the
        // last question, and the backup goes on in the old layout without a copy at the new place.
        // The second agrees, and the new copy appears.
        boxes.willPress({IDOK, IDYES, agrees ? IDYES : IDCANCEL});
        save();
        EXPECT_THAT(boxes.take(), ElementsAre(_, _, HasSubstr("makes a new copy")));
        EXPECT_EQ(backUp(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        EXPECT_EQ(exists(copy), agrees);
    }
    EXPECT_TRUE(exists(target.host() / "All files/file"));
    // The new layout belongs to the schedule by now. Saving once more therefore brings the name
    // and the replacement, 2 boxes, and no third question.
    boxes.willPress({IDOK, IDYES});
    save();
    EXPECT_EQ(boxes.take().size(), 2u) << "nothing is left to ask";
}

TEST_F(Scheduled, ANameReplacesTheScheduleThatBearsIt) {
    saveSchedule(u"A", kDaily);
    saveSchedule(u"B", kDaily);
    choose(kWeekly);
    // A name of blanks is not taken, so the dialog comes a second time. That makes two boxes
    // before the question whether to replace "A", which the name "a" means as well, since case
    // does not count.
    willName(u"  ");
    willName(u"a");
    boxes.willPress({IDYES});
    save();
    EXPECT_THAT(boxes.take(), ElementsAre(_, _, HasSubstr("already exists")));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(StartsWith("a |"), StartsWith("B |")));

    const ComboBox often(control(u"scheduler.option.combo"));
    clickRow(u"scheduler.listView", 1);
    EXPECT_EQ(often.selected(), kDaily);
    choose(kWeekly);
    boxes.willPress({IDNO});
    clickRow(u"scheduler.listView", 0);
    // With No the click is undone: the row of "B", with the changes that were not saved, is
    // selected as before.
    EXPECT_EQ(ListView(control(u"scheduler.listView")).nextItem(-1, LVNI_SELECTED), 1);
    choose(kDaily);
    click(u"archiveTask.changed.chk");
    // Two answers for two boxes. The first drops the changes to "B" when the row is clicked, the
    // second confirms below that "a" is deleted.
    boxes.willPress({IDYES, IDYES});
    clickRow(u"scheduler.listView", 0);
    EXPECT_EQ(often.selected(), kWeekly);

    click(u"scheduler.delete.button");
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("not saved"), HasSubstr("not saved"), HasSubstr("“a”")));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(StartsWith("B |")));
}

TEST_F(Scheduled, ANewNameRenamesTheScheduleThatIsShownUnlessBothAreMeant) {
    saveSchedule(u"Daily", kDaily);
    const LONG id = idOfRow(0);
    choose(kWeekly);
    willName(u"Weekly");
    boxes.willPress({IDYES});
    save();
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("rename it to “Weekly”")));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(StartsWith("Weekly |")));
    // A rename keeps the id. Whatever is kept by id, such as the due schedules and the known
    // disks, goes on belonging to the same schedule.
    EXPECT_EQ(idOfRow(0), id);
    willName(u"Again");
    // With No the schedule that is shown stays, and the new name makes a second one. That gives
    // two rows, "Again" before "Weekly".
    boxes.willPress({IDNO});
    save();
    EXPECT_THAT(rows(u"scheduler.listView"),
                ElementsAre(StartsWith("Again |"), StartsWith("Weekly |")));
}

TEST_F(Scheduled, TwoThatAreDueAtOnceEachTellWhatTheyHaveLeftOut) {
    const TemporaryFolder other;
    other.write("letter", "Dear");
    for (const fs::path& path : {source.host() / "secret", other.host() / "post"})
        makeUnreadable(path);
    setDestination(launcher.drivePath());
    saveSchedule(u"Disc", kDaily);
    chooseSource(other.host());
    setDestination(pathOf(target.host()));
    saveSchedule(u"Folder", kDaily);
    // Images from before are gone, so the single one that discs() finds below was written by this
    // run.
    removeTree(discImageFolder());

    // Each is asked about, and then its file that cannot be read.
    boxes.willPress({IDYES, IDYES, IDYES, IDYES});
    for (const int row : {0, 1}) send(CT_Scheduled_Task, idOfRow(row));
    // A complete pane alone might be that of "Disc", so the wait goes on until "Folder" is named.
    // The later result lies on top: the first Done takes it away and uncovers "Disc", the second
    // leaves no pane. Each must name its own unreadable file and not the one of the other.
    EXPECT_TRUE(comesTo([&] {
        return pane() == DLG_Complete && paneText().find("“Folder”") != std::string::npos;
    }));
    EXPECT_THAT(paneText(), AllOf(StartsWith("Schedule “Folder”: "), HasSubstr("/post"),
                                  Not(HasSubstr("/secret"))));
    keep("backup-two-results");
    send(CT_Complete_Done);
    EXPECT_THAT(paneText(), AllOf(StartsWith("Schedule “Disc”: "), HasSubstr("/secret"),
                                  Not(HasSubstr("/post"))));
    EXPECT_TRUE(exists(target.host() / "All files/letter"));
    ASSERT_EQ(discs().size(), 1u);
    extract(discs()[0]);
    EXPECT_EQ(target.read("All files/file"), "first");
    send(CT_Complete_Done);
    EXPECT_EQ(pane(), DLG_None);
}

TEST_F(Scheduled, NamesItselfInAllThatItSaysAndShowsWhereItGoes) {
    target.write("All files/file", "the user's own");
    saveSchedule(u"Shelf", kDaily);
    send(CT_New);
    EXPECT_FALSE(IsWindowVisible(control(u"harddrive.simg")));
    boxes.willPress({IDYES});
    // Gets the second box, about the file of the user that differs; the one before it, whether the
    // schedule may run, is answered with Yes. The picture of the drive is checked at three
    // moments: hidden before, visible while the run is under way, and hidden once it was stopped.
    boxes.will([&](HWND box) {
        EXPECT_TRUE(IsWindowVisible(control(u"harddrive.simg")));
        EXPECT_THAT(paneText(), StartsWith("Schedule “Shelf”: "));
        keep("backup-schedule-asks");
        // Posted and not sent, so that this handler has returned before the box takes the command
        // and closes.
        PostMessage(box, WM_COMMAND, IDCANCEL);
    });
    send(CT_Scheduled_Task, idOfRow(0));
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("“Shelf” is due"),
                            AllOf(StartsWith("Schedule “Shelf”: "), HasSubstr("different version")),
                            StartsWith("Schedule “Shelf”: You stopped the backup")));
    EXPECT_FALSE(IsWindowVisible(control(u"harddrive.simg")));
}

TEST_F(Scheduled, KeepsItsRecorderWhileThatIsUnplugged) {
    launcher.add({.folder = launcher.folder.path(u"discs")});
    ASSERT_TRUE(comesTo([] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
    settle();
    setDestination(u"E:\\");
    saveSchedule(u"Disc", kDaily);
    send(CT_New);
    clickRow(u"scheduler.listView", 0);

    // Kept whole, because the same volume has to be attached again. The schedule must then take it
    // for the recorder it was saved with and ask nothing.
    const Volume recorder = *findVolume(u'E');
    const std::u16string status = ui().GetString(TPST_ActionStatus);
    // Returns once the text beside the button has changed, so that what follows does not read the
    // state from before the removal.
    const auto unplug = [&] {
        detachVolume(u'E');
        const auto isNoticed = [&] { return ui().GetString(TPST_ActionStatus) != status; };
        EXPECT_TRUE(comesTo(isNoticed));
    };
    unplug();
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), u"E:\\");
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"This destination is not connected");
    keep("backup-recorder-unplugged");
    attachVolume(recorder);
    EXPECT_TRUE(comesTo([&] { return ui().GetString(TPST_ActionStatus) == status; }));
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty()) << "nobody has changed it";
    send(CT_Complete_Done);

    unplug();
    // Even without its recorder the form can be given another destination: one step up in the list
    // lies the first drive.
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_UP);
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), launcher.drivePath());
    attachVolume(recorder);
}

TEST_F(Scheduled, AFailureIsNoNewsOnceTheBackupIsMade) {
    // There is no such folder yet, so the first run fails. It is created between the two runs, and
    // the second must take the call for attention back, leaving no pane for whoever comes.
    setDestination(target.path(u"disk"));
    saveSchedule(u"Often", kEveryMinutes);
    select(home);
    waitForNextRun();
    EXPECT_TRUE(launcher.tasks().isCalling(kArchiveTaskClass));
    fs::create_directory(target.host() / "disk");
    waitForNextRun();
    EXPECT_FALSE(launcher.tasks().isCalling(kArchiveTaskClass));
    select(kArchiveTaskClass);
    settle();
    EXPECT_EQ(pane(), DLG_None) << paneText();
}

TEST_F(Scheduled, StaysDueUntilTheUserHasDecided) {
    saveSchedule(u"A", kDaily);
    saveSchedule(u"B", kDaily);
    const LONG a = idOfRow(0), b = idOfRow(1);
    const plugin::PluginSetting<std::u16string> due{u"DueSchedules"};
    // IDCANCEL is no decision. Both schedules have to stay in the setting, which keeps ids with a
    // comma after each of them: 1 and 2 would read "1,2,". The two answers of No further below are
    // a decision and empty it.
    boxes.will([](HWND question) {
        // As when the launcher closes.
        EndDialog(question, IDCANCEL);
        // EndDialog merely marks the dialog as ended. Its loop notices that when the next message
        // arrives, and this one makes sure that there is one.
        PostMessage(question, WM_NULL);
    });
    for (const LONG id : {a, b}) send(CT_Scheduled_Task, id);
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_EQ(taskHost(kArchiveWindow).get(due), format(u"%d,%d,", a, b));

    // It has stayed open.
    select(home);
    boxes.willPress({IDNO, IDNO});
    select(kArchiveTaskClass);
    EXPECT_EQ(ended(), DLG_None);
    EXPECT_EQ(taskHost(kArchiveWindow).get(due), u"");
}

TEST_F(Scheduled, StaysDueUntilItIsMadeOrSomebodyHasReadThatItFailed) {
    setDestination(target.path(u"disk"));
    saveSchedule(u"Week", kWeekly);
    const LONG id = idOfRow(0);
    const auto due = [&] {
        return taskHost(kArchiveWindow).get(plugin::PluginSetting<std::u16string>{u"DueSchedules"});
    };
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, id);
    EXPECT_EQ(ended(), DLG_Error);
    // The failure has not been read yet. Were the program to end now, the next start would still
    // know that this backup is due. Only the Cancel on the error pane below strikes it off.
    EXPECT_EQ(due(), format(u"%d,", id));
    send(CT_Error_Cancel);
    EXPECT_EQ(due(), u"");

    // The page said what to change, and so it has to be that schedule.
    for (const bool isBusyElsewhere : {false, true}) {
        send(CT_New);
        if (isBusyElsewhere) setDestination(target.path(u"elsewhere"));
        boxes.take();
        // The first answer lets the schedule run. The second is for the question whether the
        // failed schedule may take over a form that shows something else, as it does in the round
        // with "elsewhere". In both rounds the form must show the weekly schedule afterwards,
        // ready to be put right.
        boxes.willPress({IDYES, IDYES});
        send(CT_Scheduled_Task, id);
        EXPECT_EQ(ended(), DLG_Error);
        send(CT_Error_Cancel);
        EXPECT_EQ(ComboBox(control(u"scheduler.option.combo")).selected(), kWeekly);
        boxes.take();
    }

    // Here the error pane is left open and Retry is pressed instead of Cancel. With the folder
    // there by now the run succeeds, and that clears the schedule from those that are due just as
    // reading the failure does.
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, id);
    EXPECT_EQ(ended(), DLG_Error);
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(EndsWith("| Failed. No backup yet")));
    fs::create_directory(target.host() / "disk");
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("| Complete: ")));
    EXPECT_EQ(due(), u"");
}

TEST_F(Scheduled, OneThatHasFailedTakesTheFormFromNoOtherUnasked) {
    setDestination(target.path(u"gone"));
    saveSchedule(u"Failing", kWeekly);
    setDestination(pathOf(target.host()));
    saveSchedule(u"Usual", kDaily);
    // Yes lets "Failing" run, No keeps the form as it is. The combo box still shows the daily
    // interval of "Usual", and the next backup is the one from the form.
    boxes.willPress({IDYES, IDNO});
    send(CT_Scheduled_Task, idOfRow(0));
    EXPECT_EQ(ended(), DLG_Error);
    send(CT_Error_Cancel);
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("shows another backup")));
    EXPECT_EQ(ComboBox(control(u"scheduler.option.combo")).selected(), kDaily);
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
}

TEST_F(Scheduled, TakesThePlaceOfTheSameChoicesUnasked) {
    const fs::path disk = target.host() / "disk";
    fs::create_directory(disk);
    setDestination(pathOf(disk));
    saveSchedule(u"Week", kWeekly);
    // Fills the form by hand with the folders of the schedule, but without the schedule itself.
    // Boxes that come up on the way are dropped, so that later checks see only what the step in
    // question has opened.
    const auto chooseTheSame = [&] {
        send(CT_New);
        chooseSource(source.host());
        setDestination(pathOf(disk));
        boxes.take();
    };
    // The form set up by chooseTheSame does not show the weekly interval, so seeing it means that
    // the schedule has been opened in the form.
    const auto isOpen = [this] {
        return ComboBox(control(u"scheduler.option.combo")).selected() == kWeekly;
    };
    // In the second round the same choices have also been used for a backup by hand. Neither round
    // may ask whether the form can be given up, for nothing would be lost: the schedule has the
    // very same folders.
    for (const bool isMade : {false, true}) {
        chooseTheSame();
        if (isMade) {
            fs::create_directory(disk);
            EXPECT_EQ(backUp(), DLG_Complete) << paneText();
            send(CT_Complete_Done);
        }
        removeTree(disk);
        boxes.willPress({IDYES});
        send(CT_Scheduled_Task, idOfRow(0));
        EXPECT_EQ(ended(), DLG_Error);
        boxes.take();
        EXPECT_FALSE(isOpen());
        send(CT_Error_Cancel);
        EXPECT_THAT(boxes.take(), IsEmpty()) << isMade;
        EXPECT_TRUE(isOpen());
    }

    chooseTheSame();
    clickRow(u"scheduler.listView", 0);
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(isOpen());

    // How often it shall be made is a choice as well.
    chooseTheSame();
    choose(kDaily);
    boxes.willPress({IDNO});
    clickRow(u"scheduler.listView", 0);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("not saved in a schedule")));
    EXPECT_FALSE(isOpen());
}

TEST_F(Scheduled, TryingAgainMeansTheOneOnThePageAndHidesNoOther) {
    for (const char16_t* const name : {u"A", u"B"}) {
        setDestination(target.path(name));
        saveSchedule(name, kWeekly);
    }
    for (const int row : {0, 1}) {
        boxes.willPress({IDYES});
        send(CT_Scheduled_Task, idOfRow(row));
        EXPECT_EQ(ended(), DLG_Error);
    }
    // Both folders are there only now, so either backup could succeed. Retry must make "B" alone,
    // the one on the pane, and the folder of "A" has to stay empty.
    for (const char* folder : {"A", "B"}) fs::create_directory(target.host() / folder);
    EXPECT_THAT(paneText(), AllOf(StartsWith("Schedule “B”: "), Not(HasSubstr("“A”"))));
    boxes.take();
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_THAT(paneText(), StartsWith("Schedule “B”: Your backup is complete"));
    EXPECT_TRUE(is_empty(target.host() / "A"));

    // Whoever comes later must not take it for the whole truth.
    launcher.desktop.passTime(2 * kMinute);
    // The failure of "A" comes up later, above the result of "B". Cancel takes it away and shows
    // that result again, as no one has confirmed it yet.
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Error; }));
    EXPECT_THAT(paneText(), AllOf(StartsWith("Schedule “A”: "), Not(HasSubstr("“B”"))));
    send(CT_Error_Cancel);
    EXPECT_EQ(pane(), DLG_Complete) << "nobody has seen it";
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Scheduled, TwoSourcesMeetInNoDestinationUnlessTheUserAgrees) {
    const TemporaryFolder other;
    other.write("file", "another's");
    saveSchedule(u"A", kDaily);
    send(CT_New);
    chooseSource(other.host());
    setDestination(pathOf(target.host()));
    choose(kDaily);
    // The first box is the one for the name, the second warns that the folder already holds the
    // backups of another source. With No nothing is saved and 1 row remains, with Yes there are 2.
    for (const int answer : {IDNO, IDYES}) {
        willName(u"B");
        boxes.willPress({answer});
        save();
        EXPECT_THAT(boxes.take(),
                    ElementsAre(_, AllOf(HasSubstr("already used for backups"),
                                         HasSubstr(source.host().filename().native()))));
        EXPECT_EQ(rows(u"scheduler.listView").size(), answer == IDYES ? 2u : 1u);
    }
    // They have said so.
    clickRow(u"scheduler.listView", 0);
    choose(kWeekly);
    // The name and the replacement, and no third box: the shared destination was agreed to when
    // "B" was saved and is not asked about again.
    boxes.willPress({IDOK, IDYES});
    save();
    EXPECT_THAT(boxes.take(), SizeIs(2));
}

TEST_F(Scheduled, IsNotMadeByTheRunOfWhatItWasBefore) {
    saveSchedule(u"Day", kDaily);
    const plugin::TaskHost host = taskHost(kArchiveWindow);
    const Schedules schedules(host);
    // Both make it another backup, the first by its source, the second by its kinds of files.
    const std::function<void(BackupSchedule&)> changes[] = {
        [this](BackupSchedule& day) { day.record.source = pathOf(target.host()); },
        [](BackupSchedule& day) {
            day.terms.kinds = {{kCustom, u"Own", {u".abc"}}};
        },
    };
    for (const auto& change : changes) {
        BackupSchedule day = *schedules.find(idOfRow(0));
        // What the run had started with. Its result arrives after the schedule was changed and
        // must not count for it, while the same call with the stored schedule does. In the second
        // round madeAt was set by the first, so that round also shows that storing other kinds
        // takes it back.
        const BackupSchedule before = day;
        change(day);
        ASSERT_EQ(schedules.StoreSchedule(day), S_OK);
        schedules.noteResult(before, 0, {});
        EXPECT_FALSE(schedules.find(day.id)->madeAt);
        schedules.noteResult(day, 0, {});
        EXPECT_TRUE(schedules.find(day.id)->madeAt);
    }
}

TEST_F(Scheduled, IsNotMadeWhileThereIsNothingToSave) {
    // Three days old, and so outside the time to which the ticked box limits the backup. The first
    // run finds nothing, ends without an error, and must still not count as a backup. The file
    // "new", written at the end of that round, gives the second something to save.
    fs::last_write_time(source.host() / "file", fs::file_time_type::clock::now() - 72h);
    click(u"archiveTask.changed.chk");
    saveSchedule(u"Day", kDaily);
    for (const char* said : {"No backup yet", "Complete: "}) {
        boxes.willPress({IDYES});
        send(CT_Scheduled_Task, idOfRow(0));
        EXPECT_EQ(ended(), DLG_Complete) << paneText();
        EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr(said)));
        send(CT_Complete_Done);
        source.write("new");
    }
}

TEST_F(Scheduled, LacksNothingOfWhichItsUserHasKeptAnotherCopy) {
    target.write("All files/file", "the user's own");
    saveSchedule(u"Day", kDaily);
    for (const char* said : {"No backup yet", "Last backup: "}) {
        // Yes starts the run, and the second answer keeps the copy that the user has put there. In
        // the first round that leaves nothing copied, hence "No backup yet". In the second "new"
        // is copied, and the row has a last backup. Neither counts as lacking something, because
        // the user has decided it.
        boxes.willPress({IDYES, kKeepCopy});
        send(CT_Scheduled_Task, idOfRow(0));
        EXPECT_EQ(ended(), DLG_Complete) << paneText();
        EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr(said)));
        EXPECT_FALSE(Schedules(*archive).find(idOfRow(0))->isLacking());
        send(CT_Complete_Done);
        source.write("new");
    }
    makeUnreadable(source.host() / "secret");
    // The unreadable file brings one more question, between the start and the copy that differs.
    boxes.willPress({IDYES, IDYES, kKeepCopy});
    send(CT_Scheduled_Task, idOfRow(0));
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
    // Two, since the copy that was kept is counted together with the unreadable file. Only through
    // the latter does the schedule now lack something.
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("| 2 left out: ")));
    EXPECT_TRUE(Schedules(*archive).find(idOfRow(0))->isLacking());
}

TEST_F(Scheduled, TellsABackupToItsFormerFolderFromNone) {
    saveSchedule(u"Day", kDaily);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, idOfRow(0));
    ASSERT_EQ(ended(), DLG_Complete) << paneText();
    send(CT_Complete_Done);

    const fs::path other = target.host() / "other";
    fs::create_directory(other);
    setDestination(pathOf(other));
    boxes.willPress({IDOK, IDYES});
    save();
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(EndsWith("| Changed, no backup since")));
    // The destination is gone for the first round and is created at its end for the second. The
    // row first tells the failure after the change, and then the backup to the new folder. It must
    // not speak as if there had never been one.
    fs::remove(other);
    for (const char* said : {"| Changed, then failed", "| Complete: "}) {
        boxes.willPress({IDYES});
        send(CT_Scheduled_Task, idOfRow(0));
        ended();
        EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr(said)));
        send(CT_Error_Cancel);
        fs::create_directory(other);
    }
}

TEST_F(Scheduled, OneThatIsDeletedIsDueNoLonger) {
    saveSchedule(u"Day", kDaily);
    // Ends the question without a decision, so that the schedule stays due. Deleting it has to
    // strike it from that setting as well, or its id would be asked about at some later time.
    boxes.will([](HWND question) {
        EndDialog(question, IDCANCEL);
        PostMessage(question, WM_NULL);
    });
    send(CT_Scheduled_Task, idOfRow(0));
    EXPECT_EQ(ended(), DLG_None);
    clickRow(u"scheduler.listView", 0);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
    EXPECT_EQ(taskHost(kArchiveWindow).get(setting::kDueSchedules), u"");
    EXPECT_EQ(ComboBox(control(u"scheduler.option.combo")).selected(), kOnce);
}

TEST_F(Scheduled, OneThatIsDeletedLeavesABackupByHandThatNobodyHasChanged) {
    saveSchedule(u"One", kDaily);
    saveSchedule(u"Two", kWeekly);
    clickRow(u"scheduler.listView", 1);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
    // Drops the question about the deletion from the record, so that the next take() shows what
    // the click on the other row opens: nothing, because the form left by the deletion counts as
    // unchanged.
    boxes.take();
    EXPECT_EQ(text(u"scheduler.option.combo"), "Only manually");
    clickRow(u"scheduler.listView", 0);
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(text(u"scheduler.option.combo"), "Every day");
}

TEST_F(Scheduled, SaysBesideTheButtonThatItsFolderIsGoneUntilThatIsBack) {
    const fs::path folder = target.host() / "folder";
    fs::create_directory(folder);
    setDestination(pathOf(folder));
    saveSchedule(u"Day", kDaily);
    send(CT_New);
    // Removed while the form shows another backup. The schedule is opened only afterwards and has
    // to notice by itself that its folder is missing, and later that it is back.
    fs::remove(folder);
    clickRow(u"scheduler.listView", 0);
    EXPECT_TRUE(says(u"This destination is no longer there"));
    fs::create_directory(folder);
    EXPECT_TRUE(says(u"Copies what is new or changed"));
}

// Two destinations, "often" and "hand", that do not exist yet, as if their disks were not plugged
// in. A test creates them when the disks shall be back.
struct DisksAway : Scheduled {
    /// A backup by hand. What it says why.
    std::string failBesideOneThatWill() {
        // The schedule is saved first and has not run when this returns. The backup by hand fails
        // at once, and its text is returned, so that a test can tell that pane from the one of the
        // schedule.
        setDestination(target.path(u"often"));
        saveSchedule(u"Often", kEveryMinutes);
        choose(kOnce);
        setDestination(target.path(u"hand"));
        EXPECT_EQ(backUp(), DLG_Error);
        return paneText();
    }
};

TEST_F(DisksAway, OneThatFailsLeavesThePageToTheBackupByHandThatHas) {
    const std::string why = failBesideOneThatWill();
    waitForNextRun();
    EXPECT_EQ(paneText(), why);
    // Both could succeed from now on. The first Retry belongs to the pane on top and makes the
    // backup by hand alone. Its Done uncovers the failure of "Often", whose folder is still empty,
    // and the second Retry makes that one.
    for (const char* disk : {"often", "hand"}) fs::create_directory(target.host() / disk);
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_TRUE(exists(target.host() / "hand/All files/file"));
    send(CT_Complete_Done);
    EXPECT_THAT(paneText(), StartsWith("Schedule “Often”: "));
    EXPECT_TRUE(is_empty(target.host() / "often"));
    send(CT_Error_Retry);
    EXPECT_TRUE(comesTo([&] { return exists(target.host() / "often/All files/file"); }));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(DisksAway, OneThatFailsIsAnnouncedWhateverItsUserHasReadBefore) {
    const std::string why = failBesideOneThatWill();
    const auto isUnread = [&] { return launcher.tasks().news().hasUnread(kArchiveTaskClass); };
    // The failure of the backup by hand has to count as read first. What is unread after
    // waitForNextRun can then only come from the schedule.
    EXPECT_TRUE(comesTo([&] { return !isUnread(); }));
    select(home);
    settle();
    EXPECT_FALSE(isUnread());
    waitForNextRun();
    EXPECT_TRUE(isUnread());
    select(kArchiveTaskClass);
    EXPECT_THAT(paneText(), StartsWith("Schedule “Often”: "));
    send(CT_Error_Cancel);
    // Having read a pane does not answer it. Once the failure of the schedule is cancelled, the
    // one of the backup by hand is there again.
    EXPECT_EQ(paneText(), why) << "nobody has answered it";
}

TEST_F(Scheduled, EveryFewMinutesRunsWhileTheQuestionAboutAnotherIsOpen) {
    saveSchedule(u"Day", kDaily);
    fs::create_directory(target.host() / "other");
    setDestination(target.path(u"other"));
    saveSchedule(u"Often", kEveryMinutes);
    const LONG often = idOfRow(1);
    // Runs while the question about "Day" is open. The unattended schedule has to finish within
    // that time, and "Day" must not have copied anything before its answer is posted.
    boxes.will([&](HWND question) {
        send(CT_Scheduled_Task, often);
        EXPECT_TRUE(comesTo([&] { return exists(target.host() / "other/All files/file"); }));
        EXPECT_FALSE(exists(target.host() / "All files"));
        PostMessage(question, WM_COMMAND, IDYES);
    });
    send(CT_Scheduled_Task, idOfRow(0));
    settle();
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_TRUE(exists(target.host() / "All files/file"));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Day” is due")));
}

TEST_F(Scheduled, TellsWhatItHasLeftOutAlsoWhileAnotherTaskAsksSomething) {
    saveSchedule(u"Often", kEveryMinutes);
    source.write("kept");
    target.write("All files/kept", "the user's own");
    select(home);
    // The whole interval goes by while the message box of the other task is open. The run has to
    // leave out the copy of the user, as it cannot ask, and must call for attention without
    // opening a box of its own.
    boxes.will([&](HWND question) {
        waitForNextRun();
        EXPECT_TRUE(launcher.tasks().isCalling(kArchiveTaskClass));
        PostMessage(question, WM_COMMAND, IDNO);
    });
    MessageBox(launcher.suite().GetMainWindow(), u"Replace the file?", u"", MB_YESNO);
    EXPECT_EQ(boxes.take().size(), 1u);
    select(kArchiveTaskClass);
    EXPECT_THAT(paneText(), HasSubstr("/kept ("));
}

TEST(OneThatNobodyHasAskedFor, IsNewsOnceItHasFailedWhateverItsUserDoes) {
    using Happens = std::function<void()>;
    // Queues a handler under which the failure happens while a box is open. It holds its own copy
    // of the function, since it runs later than this call, and answers only after the failure was
    // seen.
    const auto duringQuestion = [](BackupScene& scene, const Happens& fails) {
        scene.boxes.will([fails](HWND question) {
            fails();
            PostMessage(question, WM_COMMAND, IDNO);
        });
    };
    // Each case brings the user into some situation and calls fails at the right moment within it.
    // The checks after it are the same for all five.
    const struct {
        const char* what;
        std::function<void(Scheduled& scene, const Happens& fails)> during;
    } cases[] = {
        {"they have read how another has ended",
         [](Scheduled& scene, const Happens& fails) {
             scene.choose(BackupScene::kOnce);
             scene.setDestination(scene.target.path(u"hand"));
             EXPECT_EQ(scene.backUp(), DLG_Error);
             const std::string why = scene.paneText();
             EXPECT_TRUE(scene.comesTo([&] { return !scene.isUnread(); }));
             fails();
             EXPECT_EQ(scene.paneText(), why);
         }},
        {"another task asks something",
         [&](Scheduled& scene, const Happens& fails) {
             scene.select(scene.home);
             duringQuestion(scene, fails);
             MessageBox(scene.launcher.suite().GetMainWindow(), u"Replace the file?", u"",
                        MB_YESNO);
         }},
        {"they are asked about another schedule",
         [&](Scheduled& scene, const Happens& fails) {
             duringQuestion(scene, fails);
             scene.send(CT_Scheduled_Task, scene.idOfRow(0));
             // Sending the schedule returns before the questions are through, so this waits for
             // the news instead of looking once.
             EXPECT_TRUE(scene.comesTo([&] { return scene.isUnread(); }));
         }},
        {"they have the small window",
         [](Scheduled& scene, const Happens& fails) {
             SendMessage(scene.frame(), WM_COMMAND, launcher::menu::kMiniMode);
             fails();
         }},
        {"they fill in the form",
         [](Scheduled& scene, const Happens& fails) {
             const HWND minutes = scene.control(u"scheduler.every.edit");
             SetFocus(minutes);
             fails();
             // Whoever types in the form keeps both: no pane covers it, and the focus stays in the
             // field.
             EXPECT_EQ(scene.pane(), DLG_None);
             EXPECT_EQ(GetFocus(), minutes);
         }},
    };
    for (const auto& [what, during] : cases) {
        SCOPED_TRACE(what);
        // A scene of its own for each case, because the check at the end closes the main window
        // and the news of one case would be found by the next.
        Scheduled scene;
        scene.saveSchedule(u"Day", BackupScene::kDaily);
        scene.setDestination(scene.target.path(u"gone"));
        scene.saveSchedule(u"Often", BackupScene::kEveryMinutes);
        const Schedules schedules(*scene.archive);
        const LONG often = scene.idOfRow(1);
        // The failure itself. It goes through the tasks of the launcher and not through the window
        // of the backup task, which in some cases is not the current one. It returns once the
        // result is stored and unread.
        during(scene, [&] {
            const std::u16string task = StringFromGUID2(kArchiveTaskClass);
            EXPECT_TRUE(scene.launcher.tasks().RunScheduledTask(task, often));
            EXPECT_TRUE(scene.comesTo([&] { return schedules.find(often)->leftOut == kFailed; }));
            EXPECT_TRUE(scene.isUnread());
        });
        scene.boxes.take();
        // Who would close the program now is led to it.
        SendMessage(scene.launcher.suite().GetMainWindow(), WM_CLOSE);
        // The launcher does not close over unread news. One box says so, the pane of the failed
        // schedule comes up, and only seeing it there makes it read.
        EXPECT_THAT(scene.boxes.take(), ElementsAre(HasSubstr("has something to tell you first")));
        EXPECT_THAT(scene.paneText(), StartsWith("Schedule “Often”: "));
        EXPECT_TRUE(scene.comesTo([&] { return !scene.isUnread(); }));
    }
}

TEST_F(Scheduled, EveryFewMinutesRunsWhileTheProgramAsksWhatToSaveBeforeItCloses) {
    saveSchedule(u"Often", kEveryMinutes);
    // These two properties make the launcher ask about saving when it is closed. The question
    // comes from the launcher, and the schedule has to run behind it all the same.
    backupUi().SetPropertyBool(TPBT_EnableSaveMenu, true);
    backupUi().SetPropertyBool(TPBT_Modified, true);
    boxes.will([&](HWND question) {
        send(CT_Scheduled_Task, idOfRow(0));
        EXPECT_TRUE(comesTo([&] { return exists(target.host() / "All files/file"); }));
        PostMessage(question, WM_COMMAND, IDCANCEL);
    });
    SendMessage(launcher.suite().fullFrameWindow(), WM_CLOSE);
    settle();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save your changes")));
}

TEST_F(Scheduled, EveryFewMinutesIsNotForDiscs) {
    setDestination(launcher.drivePath());
    choose(kEveryMinutes);
    save();
    EXPECT_EQ(backUp(), DLG_None);
    const auto refusal = HasSubstr("cannot make disc images. Choose a folder");
    // One refusal for the choice of the interval, one for saving and one for the backup. None of
    // the three may leave a schedule behind, as the empty list shows at the end.
    EXPECT_THAT(boxes.take(), ElementsAre(refusal, refusal, refusal));
    EXPECT_EQ(toUtf8(ui().GetString(TPST_ActionStatus)), "Choose a folder as the destination");
    EXPECT_EQ(text(u"scheduler.when.stxt"), "Only possible with a folder as the destination");

    choose(kOnce);
    EXPECT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(boxes.take(), IsEmpty());
    send(CT_Complete_Done);
    taskHost(kArchiveWindow).functions().Eject(launcher.drivePath());
    EXPECT_THAT(boxes.take(), IsEmpty()) << "nobody has chosen anything";
    EXPECT_THAT(rows(u"scheduler.listView"), IsEmpty());
}

TEST_F(Scheduled, AClosedPanelRepeatsNothingAndKeepsItsChoice) {
    // Folding up the panel switches the schedule off for the next backup, but the choice in it is
    // kept. The text beside the button tells which of the two holds.
    const auto closePanel = [this] { click(u"scheduler.condense.btn"); };
    choose(kDaily);
    EXPECT_TRUE(says(u"Saves a schedule and backs up now"));
    closePanel();
    EXPECT_TRUE(says(u"Copies what is new or changed"));
    setDestination(launcher.drivePath());
    // For discs the second interval is not allowed at all. As long as the panel is closed that
    // must not matter: the backup is made by hand without a question, and the old choice is there
    // when the panel opens again.
    for (const Often often : {kDaily, kEveryMinutes}) {
        choose(often);
        boxes.take();
        closePanel();
        EXPECT_TRUE(says(u"Saves these files as a disc image"));
        EXPECT_EQ(backUp(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        EXPECT_THAT(boxes.take(), IsEmpty());
        click(u"scheduler.expand.btn");
        EXPECT_EQ(ComboBox(control(u"scheduler.option.combo")).selected(), often);
    }
    EXPECT_THAT(rows(u"scheduler.listView"), IsEmpty());

    // A schedule is made as it was saved, and comes back that way once it is clicked again.
    setDestination(pathOf(target.host()));
    saveSchedule(u"Day", kDaily);
    choose(kWeekly);
    closePanel();
    // The weekly choice was not saved and the panel is closed, so the run is that of "Day" as it
    // is stored. Opening the panel shows the unsaved choice again. Only clicking the row offers to
    // drop it, and Yes brings back "Every day".
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), StartsWith("Schedule “Day”"));
    send(CT_Complete_Done);
    click(u"scheduler.expand.btn");
    EXPECT_EQ(text(u"scheduler.option.combo"), "Every week");
    boxes.willPress({IDYES});
    clickRow(u"scheduler.listView", 0);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("discard")));
    EXPECT_EQ(text(u"scheduler.option.combo"), "Every day");
}

TEST_F(Scheduled, ThoseThatArriveDuringARunWaitOnce) {
    saveSchedule(u"A", kDaily);
    saveSchedule(u"B", kEveryMinutes);
    const LONG a = idOfRow(0), b = idOfRow(1);
    choose(kOnce);
    target.write("All files/file", "edited in the backup");
    // Three requests arrive while the running backup waits for an answer. "A" comes twice but must
    // be asked about once, and "B" runs without asking. The No queued below goes to "A", whose row
    // therefore stays without a backup.
    boxes.will([&](HWND question) {
        for (const LONG id : {a, b, a}) send(CT_Scheduled_Task, id);
        PostMessage(question, WM_COMMAND, kReplaceCopy);
    });
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_Complete);
    EXPECT_TRUE(comesTo([&] { return Schedules(*archive).find(b)->madeAt.has_value(); }));
    settle();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("different version"), HasSubstr("“A” is due")));
    EXPECT_THAT(rows(u"scheduler.listView"),
                ElementsAre(HasSubstr("No backup yet"), HasSubstr("| Complete: ")));
}

TEST_F(Scheduled, NoneWaitsUntilSomebodyHasReadThatTheLastOneIsComplete) {
    saveSchedule(u"Day", kDaily);
    saveSchedule(u"Often", kEveryMinutes);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, idOfRow(0));
    ASSERT_EQ(ended(), DLG_Complete);
    const std::string complete = paneText();
    // The result counts as read from here on, although its pane is still open. The unattended run
    // that follows must neither replace that pane nor mark it as unread again.
    EXPECT_TRUE(comesTo([&] { return !launcher.tasks().news().hasUnread(kArchiveTaskClass); }));

    change("file", "second");
    waitForNextRun();
    EXPECT_EQ(target.read("All files/file"), "second");
    EXPECT_EQ(pane(), DLG_Complete);
    EXPECT_EQ(paneText(), complete);
    EXPECT_FALSE(launcher.tasks().news().hasUnread(kArchiveTaskClass)) << "read long ago";

    boxes.take();
    boxes.willPress({IDNO});
    send(CT_Scheduled_Task, idOfRow(0));
    settle();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Day” is due")));
    send(CT_Complete_Done);
    EXPECT_EQ(pane(), DLG_None);
}

/// The system's table of disks is read by all that look at a folder. Nobody writes into this one.
struct SleepingDisks {
    // Puts a named pipe in the place of the table of disks. Opening a pipe for reading blocks
    // until someone opens it for writing, so whoever looks up a disk sleeps for as long as nobody
    // does.
    SleepingDisks() {
        EXPECT_EQ(mkfifo(table.c_str(), 0600), 0);
        fstab.emplace(table);
    }
    ~SleepingDisks() {
        // First, so that the usual table is back and no one new comes to the pipe.
        fstab.reset();
        // Who waits for it goes on.
        close(open(table.c_str(), O_WRONLY | O_NONBLOCK));
    }
    /// Whoever looks first sleeps until that is closed: the run that has just begun, and with it
    /// whoever shows its folders. All others go on.
    Descriptor holdFirst(BackupScene& person) const {
        // An open for writing that must not block succeeds only when a reader is already there.
        // Getting a descriptor is thus the proof that a run has come to the table. As long as the
        // caller keeps it, that reader finds neither data nor an end and goes on sleeping.
        Descriptor held;
        EXPECT_TRUE(person.comesTo([&] {
            held = Descriptor(open(table.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC));
            return bool(held);
        }));
        // Real time, not that of the test clock, since the threads that look at folders do not
        // follow the latter. For 300 ms messages are handled, so that whoever is about to look
        // falls asleep at the pipe as well.
        const auto allLook = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
        EXPECT_TRUE(waitUntil([&] {
            MessageLoop::pump(1);
            return std::chrono::steady_clock::now() > allLook;
        }));
        // Whoever looks from now on reads an empty table and is not held up. The reader at the
        // pipe stays there until the returned descriptor is closed.
        fstab->show("/dev/null");
        return held;
    }

    // The order matters: the path is built from the folder, and the folder is removed last, after
    // the table no longer points into it.
    const TemporaryFolder folder;
    const fs::path table = folder.host() / "fstab";
    std::optional<Fstab> fstab;
};

TEST_F(Scheduled, EveryFewMinutesLeavesTheFormToWhoIsThereOrComes) {
    saveSchedule(u"Often", kEveryMinutes);
    const SleepingDisks disks;
    send(CT_Scheduled_Task, idOfRow(0));
    Descriptor asleep = disks.holdFirst(*this);
    // Three seconds without news from the disk would bring up a waiting pane for a backup by hand.
    // Here the form stays, and just the row tells what the run waits for.
    launcher.desktop.passTime(3'000);
    EXPECT_EQ(pane(), DLG_None);
    EXPECT_FALSE(backupUi().GetBool(TPBT_Running)) << "nor does it hold up closing";
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("| Waiting for ")));

    comeBack();
    launcher.desktop.passTime(3'000);
    EXPECT_EQ(pane(), DLG_None) << paneText();
    // Closes the writing end, and the run wakes up and goes on to its end.
    asleep = {};
    // No pane is up between two steps either.
    EXPECT_TRUE(comesTo(
        [&] { return rows(u"scheduler.listView")[0].find("| Complete: ") != std::string::npos; }));
    EXPECT_EQ(pane(), DLG_None) << paneText();
    EXPECT_EQ(differences(), "");
}

TEST_F(Scheduled, GoesToItsDestinationUntilAnotherIsChosen) {
    const std::u16string before = ui().GetString(TPST_CurrentPath);
    comeBack();
    settle();
    // The last entry of the list opens a dialog to choose a folder. While that is open, and after
    // it is cancelled, the destination has to be the one from before and not the entry itself.
    boxes.will([&](HWND dialog) {
        EXPECT_EQ(ui().GetString(TPST_CurrentPath), before) << "somebody may look meanwhile";
        PostMessage(dialog, WM_COMMAND, IDCANCEL);
    });
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    EXPECT_THAT(boxes.take(), SizeIs(1));
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), before);
}

TEST_F(Scheduled, OneThatRunsByItselfIsShownToWhoAsksForIt) {
    saveSchedule(u"Often", kEveryMinutes);
    const SleepingDisks disks;
    send(CT_Scheduled_Task, idOfRow(0));
    Descriptor asleep = disks.holdFirst(*this);
    // The schedule in the form is already running unseen. The button brings that run to the pane,
    // first its progress and then, unlike for a run that nobody asked for, its result.
    go();
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
    asleep = {};
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Complete; })) << paneText();
}

TEST_F(Scheduled, KeepsNothingThatWasMeantForOneRun) {
    const TemporaryFolder other;
    source.write("letter.txt");
    saveSchedule(u"Papers", kDaily);
    const Schedules schedules(*archive);
    const LONG papers = idOfRow(0);
    const BackupSchedule saved = schedules.find(papers).value();
    const fs::path once = other.host() / "once";
    // The four ways in which a run with other choices can end. After each the form and the
    // schedule have to be as they were saved.
    enum End { kMade, kStopped, kFailedAndLeft, kFailedAndTriedAgain };
    for (const End end : {kMade, kStopped, kFailedAndLeft, kFailedAndTriedAgain}) {
        SCOPED_TRACE(end);
        const bool fails = end == kFailedAndLeft || end == kFailedAndTriedAgain;
        // The destination of this one run. Without it the backup fails, which is how the two
        // failing rounds come about.
        if (!fails) fs::create_directory(once);
        clickKind(4);
        choose(kWeekly);
        setDestination(pathOf(once));
        // No to changing the schedule: the other kinds, interval and destination hold for this run
        // alone.
        boxes.willPress({IDNO});
        if (end == kStopped) {
            // Holds the run at the table of disks, so that there is time to stop it. The block
            // ends after the click and lets the sleepers go.
            const SleepingDisks asleep;
            go();
            EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for"); }));
            click(u"actionCancel.btn");
        } else {
            EXPECT_EQ(backUp(), fails ? DLG_Error : DLG_Complete) << paneText();
        }
        EXPECT_THAT(boxes.take(), Contains(HasSubstr("have changed the schedule “Papers”")));
        if (end == kFailedAndTriedAgain) {
            fs::create_directory(once);
            // Trying again has to mean the failed run with its choices for once, not the schedule.
            // The copy therefore lies in the folder of its kind below "once".
            send(CT_Error_Retry);
            EXPECT_EQ(ended(), DLG_Complete) << paneText();
        }
        if (end == kMade || end == kFailedAndTriedAgain) {
            EXPECT_TRUE(exists(once / "Documents/letter.txt"));
            EXPECT_FALSE(exists(once / "All files"));
        }
        if (end != kStopped) send(end == kFailedAndLeft ? CT_Error_Cancel : CT_Complete_Done);
        EXPECT_EQ(ended(), DLG_None);
        fs::remove_all(once);

        EXPECT_EQ(text(u"scheduler.option.combo"), "Every day");
        EXPECT_EQ(storedNumber(u"LastRunTaskID"), papers) << "what the next start shows";
        // Saves the form under the old name. Anything left over from the run would get into the
        // schedule by this, and makesSameAs would notice it.
        boxes.willPress({IDOK, IDYES});
        save();
        EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("already exists")));
        EXPECT_TRUE(schedules.find(papers)->makesSameAs(saved));
    }
}

TEST_F(Scheduled, OneThatIsRenamedWhileItRunsFailsUnderItsNewName) {
    saveSchedule(u"Often", kEveryMinutes);
    const LONG often = idOfRow(0);
    {
        const SleepingDisks asleep;
        // The run begins and falls asleep at the disks. Meanwhile the stored schedule gets another
        // name and the destination disappears. The end of the block wakes the run, which then
        // fails and has to report under the name that the schedule has by now.
        send(CT_Scheduled_Task, often);
        settle();
        const Schedules schedules(*archive);
        auto renamed = schedules.find(often);
        renamed->name = u"Shelf";
        ASSERT_EQ(schedules.StoreSchedule(*renamed), S_OK);
        fs::remove_all(target.host());
    }
    ASSERT_TRUE(comesTo([&] { return Schedules(*archive).find(often)->leftOut == kFailed; }));
    EXPECT_THAT(toUtf8(Schedules(*archive).lastResult(often)), StartsWith("Schedule “Shelf”: "));
}

TEST_F(Scheduled, OneThatIsChangedWhileItRunsIsMadeWithItsNewFolders) {
    saveSchedule(u"Often", kEveryMinutes);
    const SleepingDisks disks;
    send(CT_Scheduled_Task, idOfRow(0));
    // The unattended run sleeps with the old folders until the end of the test. The one started by
    // the button must neither wait for it nor take over its destination, and the copies have to be
    // complete in "other".
    Descriptor asleep = disks.holdFirst(*this);
    fs::create_directory(target.host() / "other");
    setDestination(target.path(u"other"));
    boxes.willPress({IDYES});
    go();
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Complete; })) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("have changed the schedule")));
    EXPECT_THAT(paneText(), HasSubstr("“Often”"));
    EXPECT_EQ(differences("other/All files"), "");
    asleep = {};
}

TEST_F(Scheduled, EveryFewMinutesComesAgainByItselfWhoeverHasBegunIt) {
    saveSchedule(u"Often", kEveryMinutes);
    const SleepingDisks disks;
    go();
    ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
    // Both settings name what closing the program would put off. This run comes again at its next
    // interval and is listed as such, also when the user has pressed the button for it.
    EXPECT_EQ(archive->get(kDoneAgain), u"Often");
    EXPECT_EQ(archive->get(kComesAgain), u"") << "nobody has to make up for it";
}

TEST_F(Scheduled, OneThatWasStoppedOrBrokenOffSaysSo) {
    saveSchedule(u"Day", kDaily);
    const LONG day = idOfRow(0);
    const Schedules schedules(*archive);
    {
        const SleepingDisks disks;
        go();
        ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
        // The mark is set while the run goes on and taken back at its end. If the program ends in
        // between, it remains, and the row can tell that the backup was begun.
        EXPECT_TRUE(schedules.find(day)->isUnderWay) << "the program may crash at any time";
    }
    ASSERT_EQ(ended(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    EXPECT_FALSE(schedules.find(day)->isUnderWay);
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("| Complete: ")));
    EXPECT_TRUE(IsWindowVisible(control(u"scheduler.report.button")));
    {
        const SleepingDisks disks;
        boxes.willPress({IDYES});
        send(CT_Scheduled_Task, day);
        ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
        click(u"actionCancel.btn");
        ASSERT_EQ(ended(), DLG_None) << paneText();
    }
    // The time of the first run, in local time as the row shows it. The run that was stopped must
    // not move it, and the row names both, the stop and the last backup.
    const SYSTEMTIME made =
        *FileTimeToSystemTime(FileTimeToLocalFileTime(*schedules.find(day)->madeAt));
    EXPECT_THAT(rows(u"scheduler.listView"),
                ElementsAre(EndsWith("| Stopped. Last made: " + toUtf8(GetTimeFormat(made)))))
        << "all were made today";
    EXPECT_FALSE(IsWindowVisible(control(u"scheduler.report.button"))) << "that was another one";

    // Sets the mark as a run would that was cut off. Saving another schedule renews the list, in
    // which "Day" is row 0.
    schedules.noteUnderWay(day, true);
    saveSchedule(u"Week", kWeekly);
    EXPECT_THAT(rows(u"scheduler.listView")[0], HasSubstr("| Begun, not finished yet"));
}

TEST_F(Scheduled, OneThatHasFailedLeavesThePanesToTheOneThatWaits) {
    const LONG often = saveOneBesideTheForm();
    setDestination(target.path(u"gone"));
    saveSchedule(u"Failing", kWeekly);
    setDestination(target.path(u"other"));
    saveSchedule(u"Waiting", kDaily);
    // By their names the rows are "Failing", "Often" and "Waiting", hence the numbers. The ids are
    // read after the last one is saved, as each new name can move the others.
    const LONG waiting = idOfRow(2);
    const LONG failing = idOfRow(0);
    send(CT_New);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, failing);
    ASSERT_EQ(ended(), DLG_Error);
    const SleepingDisks disks;
    send(CT_Scheduled_Task, often);
    // Waits until "Often" has really begun, so that "Waiting" is due while there is one run that
    // sleeps and one failure that is still on the pane.
    ASSERT_TRUE(comesTo([&] { return archive->get(kDoneAgain) == u"Often"; }));
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, waiting);
    launcher.desktop.passTime(2 * kMinute);
    settle();
    boxes.take();
    // Once the failure is answered, the pane belongs to the run that waits for the disk and not to
    // nothing. The form below must still show the backup by hand.
    send(CT_Error_Cancel);
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Progress; })) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("Waiting backups: Waiting"));
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(ComboBox(control(u"scheduler.option.combo")).selected(), kOnce);
}

/// A schedule has failed while its user works in the form.
struct OneHasFailed : Scheduled {
    // Saves the schedule for a folder that does not exist and lets it fail once. The form stays as
    // the user has it, as no pane may come up at once.
    OneHasFailed() {
        setDestination(target.path(u"disk"));
        saveSchedule(u"Often", kEveryMinutes);
        fail();
    }
    void fail() {
        // Replaces the last result by the mark before each run. Without that, kFailed from an
        // earlier failure would end the wait before the new run has ended.
        const Schedules schedules(*archive);
        const LONG often = idOfRow(0);
        // It may have failed before.
        schedules.noteResult(*schedules.find(often), kStillToCome, {});
        send(CT_Scheduled_Task, often);
        EXPECT_TRUE(comesTo([&] { return schedules.find(often)->leftOut == kFailed; }));
        settle();
    }
};

TEST_F(OneHasFailed, ItTakesNoFormFromWhoWorksThere) {
    for (const char16_t* const used : {u"archiveTask.changed.chk", u"archiveTask.allFiles.radio",
                                       u"archiveTask.extensions.radio", u"archiveTask.time.edit"}) {
        // Half a minute between two clicks is less than the minute of rest after which the news
        // comes up. Over the four clicks two minutes go by, so a clock that was not set back by
        // each click would show the pane.
        launcher.desktop.passTime(kMinute / 2);
        click(used);
        EXPECT_EQ(pane(), DLG_None) << toUtf8(used);
    }
    select(home);
    EXPECT_TRUE(comesTo([&] { return launcher.tasks().isCalling(kArchiveTaskClass); }));
    select(kArchiveTaskClass);
    EXPECT_EQ(pane(), DLG_Error);
}

TEST_F(OneHasFailed, OnceItIsDeletedThatIsNoNews) {
    clickRow(u"scheduler.listView", 0);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
    launcher.desktop.passTime(2 * kMinute);
    settle();
    EXPECT_EQ(pane(), DLG_None) << paneText();
}

TEST_F(OneHasFailed, ThatIsNewsAgainOnceItsBackupWasMade) {
    // Gives the news its minute of rest and tells whether the error pane has come up. If so, the
    // caller has to answer it before it asks again.
    const auto tells = [&] {
        launcher.desktop.passTime(kMinute);
        settle();
        return pane() == DLG_Error;
    };
    EXPECT_TRUE(tells());
    send(CT_Error_Cancel);
    fail();
    EXPECT_FALSE(tells()) << "somebody has read just that";

    const fs::path disk = target.host() / "disk";
    fs::create_directory(disk);
    // A success in between makes the next failure news again, though it reads the same as the one
    // before. Without it the second failure was just a repetition.
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    fs::remove_all(disk);
    fail();
    EXPECT_TRUE(tells());
}

TEST_F(Scheduled, OneThatIsDeletedWhileItRunsStopsAndTellsNothing) {
    saveSchedule(u"Often", kEveryMinutes);
    const LONG often = idOfRow(0);
    const SleepingDisks disks;
    send(CT_Scheduled_Task, often);
    Descriptor asleep = disks.holdFirst(*this);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
    // Wakes the run after its schedule was deleted. It has to notice that before it copies
    // anything, and to end without a result.
    asleep = {};
    EXPECT_TRUE(comesTo([&] { return archive->get(kDoneAgain).empty(); }));
    settle();
    EXPECT_FALSE(exists(target.host() / "All files"));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Often”")));
    EXPECT_EQ(pane(), DLG_None) << paneText();
}

TEST_F(OneHasFailed, ItLeavesTheTimeToReadThatAnotherIsComplete) {
    choose(kOnce);
    setDestination(pathOf(target.host()));
    ASSERT_EQ(backUp(), DLG_Complete);
    fail();
    // The failure comes while a result is being read and has to wait. After a minute it lies on
    // top, and Cancel and then Done empty the panes one by one.
    EXPECT_EQ(pane(), DLG_Complete);
    launcher.desktop.passTime(kMinute);
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Error; }));
    send(CT_Error_Cancel);
    send(CT_Complete_Done);
    EXPECT_EQ(pane(), DLG_None);
}

TEST_F(Scheduled, ThoseThatWaitForOneDiskAreGivenUpTogether) {
    saveSchedule(u"A", kEveryMinutes);
    saveSchedule(u"B", kEveryMinutes);
    const SleepingDisks asleep;
    for (const int row : {0, 1}) send(CT_Scheduled_Task, idOfRow(row));
    settle();
    clickRow(u"scheduler.listView", 0);
    go();
    // One pane for both, which names the disk they wait for once. Stopping it stops both, and the
    // rows say so.
    ASSERT_TRUE(comesTo([&] { return paneText().find("A, B") != std::string::npos; }));
    keep("backup-two-wait");
    EXPECT_THAT(paneText(), ContainsRegex("^Waiting for .*/" + source.host().filename().native()));
    click(u"actionCancel.btn");
    ASSERT_TRUE(comesTo([&] { return pane() == DLG_None; }));
    settle();
    launcher.desktop.passTime(1000);
    EXPECT_EQ(pane(), DLG_None) << paneText();
    EXPECT_EQ(taskHost(kArchiveWindow).get(plugin::PluginSetting<std::u16string>{u"DueSchedules"}),
              u"");
    EXPECT_TRUE(comesTo([&] {
        return std::ranges::all_of(rows(u"scheduler.listView"), [](const std::string& row) {
            return row.ends_with("| Stopped. No backup yet");
        });
    }));
}

TEST_F(Scheduled, ThoseThatWaitForOneDiskFailTogetherWhenNobodyIsThere) {
    saveSchedule(u"A", kEveryMinutes);
    source.write("letters/first", "Dear");
    chooseSource(source.host() / "letters");
    fs::create_directory(target.host() / "other");
    setDestination(target.path(u"other"));
    saveSchedule(u"B", kEveryMinutes);
    const SleepingDisks asleep;
    for (const int row : {0, 1}) send(CT_Scheduled_Task, idOfRow(row));
    settle();
    select(home);
    // After 90 seconds of silence runs that nobody watches give up. Both wait for the same disk,
    // and so one pane reports the two failures together, each with its own folder.
    launcher.desktop.passTime(90'000);
    select(kArchiveTaskClass);
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Error; }));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("“A”: The folder"),
                                  ContainsRegex("“B”: The folder [^ ]*/letters")));

    send(CT_Error_Cancel);
    // The same two failures a second time. Since somebody has read exactly this, the text must not
    // come up again, even after the minute of rest.
    for (const int row : {0, 1}) send(CT_Scheduled_Task, idOfRow(row));
    settle();
    launcher.desktop.passTime(90'000);
    settle();
    launcher.desktop.passTime(kMinute);
    EXPECT_EQ(pane(), DLG_None) << "somebody has read just that: " << paneText();
}

TEST_F(Scheduled, IsSavedAtTheClickWhateverItsDisksTake) {
    // Held in an optional, so that the test can wake the disks in the middle by reset().
    std::optional<SleepingDisks> disks(std::in_place);
    choose(kDaily);
    willName(u"Night");
    click(u"archiveTask.save.button");
    // One box, the one for the name. What would need a look at the disks is not asked, the row is
    // there at once, and no run shows for it.
    EXPECT_THAT(boxes.take(), SizeIs(1));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(StartsWith("Night |")));
    EXPECT_FALSE(ui().GetBool(TPBT_Running));

    // What the disks need not tell is asked at the click all the same.
    choose(kWeekly);
    boxes.willPress({IDYES});
    // That the interval was changed can be told without the disks, so this question comes at the
    // click, before the waiting begins. After the disks have woken up there is nothing left to
    // ask.
    go();
    EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for"); }));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("have changed the schedule")));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("Asks on ")));
    disks.reset();
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Scheduled, LearnsFromItsDiskThatItsDestinationIsAnothers) {
    ASSERT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);
    const TemporaryFolder links, second;
    // Another path to the folder that already holds copies of the first source. The path alone
    // does not give that away; only a look at the disk does.
    fs::create_directory_symlink(target.host(), links.host() / "link");
    second.write("second", "mine");
    chooseSource(second.host());
    setDestination(links.path(u"link"));
    {
        // As the disks are asleep, the schedule is saved without the question about the shared
        // folder. Its first run has to find out, and as it may not ask, it fails instead of mixing
        // the two sources.
        const SleepingDisks asleep;
        saveSchedule(u"Often", kEveryMinutes);
    }
    const LONG often = idOfRow(0);
    send(CT_Scheduled_Task, often);
    ASSERT_TRUE(comesTo([&] { return Schedules(*archive).find(often)->leftOut == kFailed; }));
    EXPECT_FALSE(exists(target.host() / "All files/second"));

    boxes.willPress({IDYES});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("already holds a backup of")));
    EXPECT_TRUE(exists(target.host() / "All files/second"));
}

TEST_F(Scheduled, LooksIntoNoFolderWhileItsDiskSleeps) {
    ASSERT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);
    // Empties the destination but leaves the record of it, which still names the first source.
    // With a look into the folder the record counts for nothing, as there are no copies left to
    // protect.
    for (const auto& each : fs::directory_iterator(target.host())) fs::remove_all(each);
    const TemporaryFolder second;
    BackupRecord record{};
    record.source = pathOf(second.host());
    record.destination = pathOf(target.host());
    const UsedFolders::Question question(*archive, {.record = record}, record);
    EXPECT_EQ(question().otherSource, u"") << "it is empty by now";
    const SleepingDisks asleep;
    // This way of asking does not touch the disk. It therefore has to answer from the record alone
    // and to name the other source, which errs on the side of one question too many.
    EXPECT_EQ(question.askAwake().otherSource, pathOf(source.host())) << "nobody can know that";
}

TEST_F(Scheduled, WhatWaitsForADiskToBeginIsNotForgottenByACrash) {
    const plugin::TaskHost host = taskHost(kArchiveWindow);
    // Starts the backup with its disks asleep, reads the setting while it waits, then stops it.
    // The value has to be read before the click, as stopping empties it. It is there from the
    // click on, so a crash during the wait would not lose the backup.
    const auto waitsAs = [&](const auto& setting) {
        const SleepingDisks asleep;
        go();
        EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for"); }));
        const std::u16string kept = host.get(setting);
        click(u"actionCancel.btn");
        EXPECT_TRUE(comesTo([&] { return !ui().GetBool(TPBT_Running); }));
        settle();
        EXPECT_EQ(host.get(setting), u"");
        return kept;
    };
    EXPECT_EQ(waitsAs(setting::kRunUnderWay), pathOf(source.host()));
    saveSchedule(u"Day", kDaily);
    EXPECT_EQ(waitsAs(setting::kDueSchedules), format(u"%d,", idOfRow(0)));
}

TEST_F(Scheduled, TheUsersBackupWaitsForOneThatHasBegunMeanwhile) {
    const LONG often = saveOneBesideTheForm();
    std::optional<SleepingDisks> disks(std::in_place);
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for"); }));
    // The schedule becomes due while the backup of the user sleeps at the same disks. Two minutes
    // later it has begun beside it. Once both wake up, the backup of the user must still come to
    // its end with all copies.
    send(CT_Scheduled_Task, often);
    launcher.desktop.passTime(2 * kMinute);
    settle();
    disks.reset();
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Complete; })) << paneText();
    EXPECT_EQ(differences(), "");
}

TEST_F(Scheduled, NoneHidesThatTheUsersBackupWaitsForItsDisk) {
    const LONG often = saveOneBesideTheForm();
    std::optional<SleepingDisks> disks(std::in_place);
    go();
    // Both have to hold: the pane names what it waits for, and the task counts as running, so that
    // closing asks. They are checked after the schedule has begun and again after it has given up.
    const auto waits = [&] {
        return paneText().starts_with("Waiting for") && ui().GetBool(TPBT_Running);
    };
    ASSERT_TRUE(comesTo(waits));
    send(CT_Scheduled_Task, often);
    launcher.desktop.passTime(2 * kMinute);
    settle();
    EXPECT_TRUE(waits()) << "one has begun: " << paneText();
    launcher.desktop.passTime(2 * kMinute);
    ASSERT_TRUE(comesTo([&] { return Schedules(*archive).find(often)->leftOut == kFailed; }));
    launcher.desktop.passTime(2 * kMinute);
    settle();
    EXPECT_TRUE(waits()) << "it has given up: " << paneText();
    boxes.take();
    // Closing the program has to ask about the waiting backup, and No keeps the launcher open.
    boxes.willPress({IDNO});
    SendMessage(launcher.suite().GetMainWindow(), WM_CLOSE);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("is still waiting and has not begun")));

    click(u"actionCancel.btn");
    ASSERT_TRUE(comesTo([&] { return !ui().GetBool(TPBT_Running); }));
    launcher.desktop.passTime(2 * kMinute);
    // The failure of the schedule was held back for as long as the waiting pane was needed. It
    // comes up after that is gone, and is not lost.
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Error; })) << "now there is room for the news";
    EXPECT_THAT(paneText(), HasSubstr("“Often”"));
}

TEST_F(Scheduled, EveryFewMinutesGoesOnBesideARunThatStandsStill) {
    const LONG often = saveOneBesideTheForm();
    makeUnreadable(source.host() / "secret");
    HWND leftAt;
    // Leaves the question without an answer and just keeps its window. The run of the user stands
    // still from here on.
    boxes.will([&](HWND question) { leftAt = question; });
    go();
    ASSERT_TRUE(comesTo([&] { return IsWindow(leftAt); }));
    send(CT_Scheduled_Task, often);
    settle();
    // Not at once, as the running backup comes first. After two minutes without progress the
    // schedule may run beside it, and it counts the unreadable file as 1 left out instead of
    // opening a second question.
    EXPECT_FALSE(exists(target.host() / "other/All files"));
    launcher.desktop.passTime(2 * kMinute);
    EXPECT_TRUE(comesTo([&] { return exists(target.host() / "other/All files/file"); }));
    EXPECT_TRUE(comesTo([&] { return Schedules(*archive).find(often)->leftOut == 1; }));
    EXPECT_TRUE(IsWindow(leftAt));

    PostMessage(leftAt, WM_COMMAND, IDYES);
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Complete; }));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/secret ("), Not(HasSubstr("“Often”"))));
    EXPECT_TRUE(exists(target.host() / "All files/file"));
    // Both results name the same unreadable file but belong to different backups, so reading the
    // first does not settle the second.
    send(CT_Complete_Done);
    EXPECT_EQ(pane(), DLG_Complete) << "each has its own news";
    EXPECT_THAT(paneText(), AllOf(HasSubstr("“Often”"), HasSubstr("/secret (")));
}

TEST_F(Scheduled, OneThatWaitsForADiskHoldsUpNoBackupByHandNorHidesIt) {
    fs::create_directory(target.host() / "other");
    saveSchedule(u"Often", kEveryMinutes);
    const LONG often = idOfRow(0);
    choose(kOnce);
    const SleepingDisks disks;
    send(CT_Scheduled_Task, often);
    Descriptor asleep = disks.holdFirst(*this);
    // Before the disk has been silent for so long that the schedule gives up.
    const auto comesSoonTo = [](const auto& holds) {
        // Handles messages while real time goes by and does not move the test clock. The schedule
        // gives up after a stretch of test time, and that must not run out during these waits.
        return waitUntil([&] {
            MessageLoop::pump(1);
            return holds();
        });
    };
    const auto isOften = [&](const char* state) {
        return rows(u"scheduler.listView")[0].find(state) != std::string::npos;
    };

    // Both write to the same folder.
    go();
    // The backup by hand has the same destination as the sleeping schedule and has to wait for it
    // by name. Stopping it must leave the schedule alone, which the row shows.
    ASSERT_TRUE(comesSoonTo([&] { return paneText().starts_with("Waiting for “Often”"); }));
    keep("backup-waits-for-its-turn");
    EXPECT_THAT(paneText(),
                ContainsRegex("Your backup of .*/" + source.host().filename().native()));
    click(u"actionCancel.btn");
    ASSERT_TRUE(comesSoonTo([&] { return !ui().GetBool(TPBT_Running); }));
    EXPECT_EQ(pane(), DLG_None);
    EXPECT_TRUE(isOften("| Waiting for ")) << "it was not on the screen";

    setDestination(target.path(u"other"));
    launcher.desktop.passTime(5'000);
    go();
    // With a destination of its own the backup need not wait. It completes while the schedule is
    // still asleep, and the schedule goes on once the descriptor is closed.
    ASSERT_TRUE(comesSoonTo([&] { return pane() == DLG_Complete; })) << paneText();
    EXPECT_EQ(differences("other/All files"), "");
    EXPECT_TRUE(isOften("| Waiting for "));
    send(CT_Complete_Done);
    EXPECT_EQ(pane(), DLG_None);
    asleep = {};
    EXPECT_TRUE(comesTo([&] { return isOften("| Complete: "); }));
}

TEST_F(Scheduled, ADailyOneTakesThePlaceOfARunThatWaitsForADisk) {
    saveSchedule(u"Asleep", kDaily);
    setDestination(target.path(u"other"));
    fs::create_directory(target.host() / "other");
    saveSchedule(u"Awake", kDaily);
    const LONG asleep = idOfRow(0), awake = idOfRow(1);
    const auto waits = [&] { return paneText().starts_with("Waiting for"); };
    const SleepingDisks disks;
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, asleep);
    ASSERT_TRUE(comesTo(waits));
    // The pane comes up even if a busy machine has not begun to look.
    Descriptor held = disks.holdFirst(*this);
    send(CT_Scheduled_Task, awake);
    settle();
    // "Awake" is sent as well, but only one question has come so far. It waits behind the run in
    // progress and is asked about when that has stood still for long enough, which the two minutes
    // below bring about.
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Asleep” is due")));
    boxes.willPress({IDYES});
    launcher.desktop.passTime(2 * kMinute);
    ASSERT_TRUE(comesTo([&] { return pane() == DLG_Complete; })) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("“Awake”"));
    EXPECT_EQ(differences("other/All files"), "");

    send(CT_Complete_Done);
    EXPECT_TRUE(comesTo(waits)) << "it still goes on";
    // The first run was set aside, not stopped. Its waiting pane is back after Done, and once the
    // disk answers it completes with its own copies.
    held = {};
    EXPECT_TRUE(comesTo([&] { return pane() == DLG_Complete; })) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("“Asleep”"));
    EXPECT_EQ(differences(), "");
}

TEST_F(Scheduled, ReplacesNothingThatNoBackupHasWritten) {
    const fs::path own = target.write("All files/plan", "the user's own, and older");
    // Older than the file in the source, so that the times alone would speak for replacing it. It
    // still has to stay, first because the user keeps it and later because no backup has written
    // it.
    last_write_time(own, last_write_time(own) - 24h);
    source.write("plan", "to be copied");
    boxes.willPress({kKeepCopy});
    EXPECT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);
    saveSchedule(u"Often", kEveryMinutes);
    change("file", "second");
    waitForNextRun();
    EXPECT_EQ(target.read("All files/file"), "second");
    EXPECT_EQ(target.read("All files/plan"), "the user's own, and older");
    EXPECT_THAT(paneText(), HasSubstr("/plan (A different copy was kept)"));
}

TEST_F(Scheduled, TwoUnattendedOnesThatAreDueTogetherAskNothing) {
    saveSchedule(u"A", kEveryMinutes);
    fs::create_directory(target.host() / "other");
    setDestination(target.path(u"other"));
    saveSchedule(u"B", kEveryMinutes);
    for (const int row : {0, 1}) send(CT_Scheduled_Task, idOfRow(row));
    // Waits until neither source nor copies differ in both folders and the task is at rest. Any
    // box opened on the way would show in the check below.
    EXPECT_TRUE(comesTo([&] {
        return differences().empty() && differences("other/All files").empty() &&
               !backupUi().GetBool(TPBT_Running);
    }));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Scheduled, EveryFewMinutesCopiesWhatHasChangedBehindAnotherTask) {
    source.write("same", "same");
    fs::create_symlink("file", source.host() / "link");
    last_write_time(source.host() / "file", last_write_time(source.host() / "same") + 1min);
    saveSchedule(u"Often", kEveryMinutes);
    keep("backup-every-minute");
    select(home);
    ASSERT_FALSE(launcher.tasks().IsCurrentTask(kArchiveTaskClass));
    waitForNextRun();
    EXPECT_EQ(target.read("All files/link"), "first");

    // A copy that is written anew would lose its second name.
    fs::create_hard_link(target.host() / "All files/same", target.host() / "witness");
    change("file", "second");
    waitForNextRun();
    EXPECT_EQ(target.read("All files/file"), "second");
    EXPECT_EQ(target.read("All files/link"), "second");
    // The second name still shares its file with the copy. Had the unchanged file been written
    // anew and put in its place, the witness would be left alone with a count of 1.
    EXPECT_EQ(hard_link_count(target.host() / "witness"), 2u);
    EXPECT_THAT(boxes.take(), IsEmpty());
    select(kArchiveTaskClass);
    EXPECT_EQ(pane(), DLG_None);
    // Whoever presses the button wants to hear of the result.
    EXPECT_EQ(backUp(), DLG_Complete);
    send(CT_Complete_Done);

    const fs::path edited = target.write("All files/same", "edited in the backup");
    // Newer than the source and different from what the backup has written. An unattended run must
    // keep such a copy, save the rest, and say which one it left.
    last_write_time(edited, last_write_time(edited) + 1h);
    waitForNextRun();
    EXPECT_EQ(target.read("All files/same"), "edited in the backup");
    ASSERT_EQ(pane(), DLG_Complete);
    keep("backup-unattended");
    EXPECT_THAT(paneText(), AllOf(HasSubstr("“Often”"), HasSubstr("The rest was saved."),
                                  HasSubstr("/same (A different copy was kept)")));

    // It may be the last copy of that file.
    fs::remove(source.host() / "file");
    // A folder takes the name that was a file so far. It also gets a newer time, and still the
    // copy of the file must not make way for it.
    change("file/inside", "third");
    last_write_time(source.host() / "file", fs::file_time_type::clock::now() + 2h);
    waitForNextRun();
    EXPECT_EQ(target.read("All files/file"), "second");
    EXPECT_THAT(paneText(), HasSubstr("/file (A different copy was kept)"));

    source.write("turned/inside", "fourth");
    waitForNextRun();
    // The other way round: a folder that was copied is now a file. Its copy with the content
    // "fourth" has to stay, and the pane tells that something is in the way.
    fs::remove_all(source.host() / "turned");
    source.write("turned");
    waitForNextRun();
    EXPECT_EQ(target.read("All files/turned/inside"), "fourth");
    EXPECT_THAT(paneText(),
                HasSubstr("/turned (A folder or another file of this name is in the way)"));
}

TEST_F(Scheduled, LeavesAListOpenThatItsUserIsChoosingFrom) {
    saveSchedule(u"Often", kEveryMinutes);
    saveSchedule(u"Day", kDaily);
    const LONG day = idOfRow(0);
    const ComboBox destination(control(u"mainSel.cmb"));
    SetFocus(destination);
    source.write("kept");
    target.write("All files/kept", "the user's own");
    destination.showDropDown();
    // The unattended run does its work behind the open list but brings no pane, although it has
    // left out a file.
    waitForNextRun();
    EXPECT_EQ(target.read("All files/file"), "first");
    // Sent through the launcher while the list is still open. The question about "Day" would close
    // the list, so it has to wait.
    EXPECT_TRUE(launcher.tasks().RunScheduledTask(StringFromGUID2(kArchiveTaskClass), day));
    settle();
    EXPECT_TRUE(destination.isDropped());
    EXPECT_THAT(boxes.take(), IsEmpty());

    // Closes the list. The question comes first, and then the pane with the file that was left
    // out.
    launcher.desktop.tap(VK_ESCAPE);
    settle();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Day” is due")));
    EXPECT_TRUE(comesTo([&] { return paneText().find("/kept (") != std::string::npos; }));
}

TEST_F(Scheduled, NamesAllThatItHasLeftOutWhileNobodyWasThere) {
    for (int number = 1; number <= 99; ++number) {
        const std::string name = "letter " + std::to_string(number);
        source.write(name, "first");
        // An hour ahead of now and with another content, so the copies look edited by the user and
        // are kept. With the unreadable file below that makes 99 + 1 = 100 items, the number in
        // the pane and in the row.
        fs::last_write_time(target.write("All files/" + name, "edited"),
                            fs::file_time_type::clock::now() + 1h);
    }
    makeUnreadable(source.host() / "secret");
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    // As for somebody who was there.
    ASSERT_EQ(pane(), DLG_Complete);
    EXPECT_TRUE(ui().completePane().GetLong(launcher::complete_prop::kFlags) & CFT_Incomplete);
    EXPECT_THAT(boxes.take(), IsEmpty());
    const std::string report = paneText();
    EXPECT_THAT(report, AllOf(HasSubstr("100 items"), HasSubstr("/letter 1 ("),
                              HasSubstr("/secret ("), HasSubstr("The copy is in ")));
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(HasSubstr("| 100 left out: ")));

    send(CT_Complete_Done);
    waitForNextRun();
    EXPECT_EQ(pane(), DLG_None) << "somebody has read just that";
    const HWND list = control(u"scheduler.listView");
    const RECT row = *ListView(list).itemRect(0, LVIR_LABEL);
    // Three ways lead back to the report that was put away: a double click on the row, Enter and
    // the button. Each has to show the same text, and Done closes it again.
    const auto readAgain = [&] {
        EXPECT_TRUE(comesTo([&] { return pane() == DLG_Complete; }));
        EXPECT_EQ(paneText(), report);
        send(CT_Complete_Done);
        EXPECT_EQ(pane(), DLG_None);
    };
    // A few pixels into the label, so that the click falls on the row itself and not on its edge.
    launcher.desktop.doubleClick(ClientToScreen(list, {row.left + 8, row.top + 8}));
    readAgain();
    SetFocus(list);
    launcher.desktop.tap(VK_RETURN);
    readAgain();
    click(u"scheduler.report.button");
    readAgain();
    waitForNextRun();
    EXPECT_EQ(pane(), DLG_None) << "it is no news";
}

TEST_F(Scheduled, FollowsItsUserBackToAnEarlierVersion) {
    const fs::path letter = source.write("letter", "as agreed");
    const auto agreed = last_write_time(letter);
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    change("letter", "as they would like it");
    waitForNextRun();
    EXPECT_EQ(target.read("All files/letter"), "as they would like it");
    source.write("letter", "as agreed");
    // Content and time go back to before the last backup. The copy is newer than the source but
    // was written by the backup and not touched since, so it has to follow the source.
    last_write_time(letter, agreed - 24h);
    waitForNextRun();
    EXPECT_EQ(differences(), "");
    EXPECT_EQ(pane(), DLG_None);
}

TEST_F(Scheduled, OneThatRunsOnlyByHandHasItsNameInTheResult) {
    saveSchedule(u"Office", kOnce);
    EXPECT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(paneText(), StartsWith("Schedule “Office”: Your backup is complete."));
    send(CT_Complete_Done);
    fs::create_directory(target.host() / "other");
    setDestination(target.path(u"other"));
    EXPECT_EQ(backUp(), DLG_Complete);
    EXPECT_THAT(paneText(), StartsWith("Your backup is complete.")) << "that is another backup";
}

TEST_F(Scheduled, AFailureOutlastsOtherRunsAndIsTheOneTriedAgain) {
    saveSchedule(u"Often", kEveryMinutes);
    setDestination(target.path(u"disk"));
    saveSchedule(u"Missing", kDaily);
    const LONG missing = idOfRow(0);
    send(CT_New);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, missing);
    ASSERT_EQ(ended(), DLG_Error);
    // "Often" runs well in the meantime. Its success must not push the failure of "Missing" off
    // the pane, and Retry afterwards has to mean that one.
    waitForNextRun();
    EXPECT_EQ(differences(), "");
    ASSERT_EQ(pane(), DLG_Error);
    EXPECT_THAT(paneText(), AllOf(HasSubstr("“Missing”"), HasSubstr("is no longer there")));

    EXPECT_TRUE(ui().errorPane().GetLong(launcher::error_prop::kFlags) & EFT_ShowRetry);
    fs::create_directory(target.host() / "disk");
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_EQ(differences("disk/All files"), "");
}

TEST_F(Scheduled, FailsWhenItsFolderHasLeftItsDiskUntilTheUserAcceptsThat) {
    // Nobody may mount here, so a link to another file system stands in for the disk.
    const fs::path disk = target.host() / "disk";
    fs::create_directory_symlink("/dev/shm", disk);
    // Where both paths lie on one file system, the loss of the disk cannot be played, and the test
    // is skipped.
    if (mountPointOf(disk) == mountPointOf(target.host())) GTEST_SKIP() << "one file system";
    setDestination(target.path(u"disk"));
    saveSchedule(u"Often", kEveryMinutes);
    // A plain folder in the place of the link, as an empty mount point is left when its disk is
    // gone. The path exists and can be written to, but lies on the wrong disk.
    fs::remove(disk);
    fs::create_directory(disk);
    waitForNextRun();
    ASSERT_EQ(pane(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("is not connected"));
    send(CT_Error_Cancel);

    for (const Often often : {kEveryMinutes, kOnce}) {
        choose(often);
        // No has to leave the folder empty, whether the schedule is meant or a backup by hand.
        // Saving under another name asks as well, and the list keeps its single row. Only the Yes
        // at the end copies there.
        boxes.willPress({IDNO});
        EXPECT_EQ(backUp(), DLG_None);
        EXPECT_TRUE(is_empty(disk));
    }
    willName(u"Another");
    boxes.willPress({IDNO});
    save();
    EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(StartsWith("Often")));
    boxes.take();
    boxes.willPress({IDYES});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("may be unplugged")));
}

TEST_F(Scheduled, NamesThePlaceThatHasLostItsDisk) {
    // Needs a second file system on the machine. Without one the folder would lie on the same disk
    // whether plugged in or not, and the test is skipped.
    const SecondDisk disk(target.host() / "disk");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    std::ofstream(disk.content() / "photo") << "x";
    chooseSource(target.host() / "disk");
    ASSERT_TRUE(says(u"Copies what is new or changed"));
    disk.unplug();
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("may be unplugged")));
    // Tells the source from the destination: what is missing here is the folder to back up, and
    // the text beside the button goes back by itself once the disk is there.
    EXPECT_TRUE(says(u"The folder to back up is not connected"));
    disk.plugIn();
    EXPECT_TRUE(says(u"Copies what is new or changed"));
}

TEST_F(Scheduled, ADailyOneIsDueAgainOnceItsDiskIsBack) {
    const SecondDisk disk(target.host() / "disk");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    std::ofstream(disk.content() / "photo") << "x";
    setDestination(target.path(u"disk"));
    saveSchedule(u"To", kDaily);
    chooseSource(target.host() / "disk");
    fs::create_directory(target.host() / "copy");
    setDestination(target.path(u"copy"));
    saveSchedule(u"From", kDaily);
    // "From" is row 0 and has the disk as its source, "To" is row 1 and has it as its destination.
    // The loss of either end has to be treated alike.
    for (const int row : {0, 1}) {
        clickRow(u"scheduler.listView", row);
        // It may be back before its user has answered the page, which told them to connect it.
        for (const bool isBackAtOnce : {false, true}) {
            disk.unplug(false);
            // The first Yes starts the run that fails, the second is kept for the question that
            // comes when the disk is back. If that is not at once, a minute goes by first, in
            // which nothing may be asked.
            boxes.willPress({IDYES, IDYES});
            send(CT_Scheduled_Task, idOfRow(row));
            ASSERT_EQ(ended(), DLG_Error);
            boxes.take();
            if (isBackAtOnce) disk.plugIn();
            send(CT_Error_Cancel);
            if (!isBackAtOnce) {
                launcher.desktop.passTime(kMinute);
                settle();
                EXPECT_THAT(boxes.take(), IsEmpty());
                disk.plugIn();
            }
            EXPECT_TRUE(isMadeSoon()) << row << isBackAtOnce;
            EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("is due")));
            send(CT_Complete_Done);
        }
    }
    EXPECT_TRUE(exists(disk.content() / "All files/file"));
    EXPECT_TRUE(exists(target.host() / "copy/All files/photo"));
}

TEST_F(Scheduled, OneThatIsDeletedLeavesNoDiskToWaitForToTheNext) {
    const SecondDisk disk(target.host() / "disk");
    if (!disk.isAnother()) GTEST_SKIP() << "there is no second disk";
    setDestination(target.path(u"disk"));
    saveSchedule(u"Day", kDaily);
    const LONG id = idOfRow(0);
    disk.unplug(false);
    boxes.willPress({IDYES});
    send(CT_Scheduled_Task, id);
    ASSERT_EQ(ended(), DLG_Error);
    send(CT_Error_Cancel);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
    saveSchedule(u"Another", kDaily);
    // The new schedule gets the id of the deleted one. Had the old wait for the disk been kept
    // under that id, plugging it in would make the new schedule due.
    ASSERT_EQ(idOfRow(0), id);
    disk.plugIn();
    // Three looks with ten seconds of test time each give the return of the disk a chance to be
    // noticed. That no box comes up means something only after that.
    for (int look = 0; look < 3; ++look) {
        launcher.desktop.passTime(10'000);
        settle();
    }
    EXPECT_THAT(boxes.take(), IsEmpty());
}

/// Two sticks of one name may take turns.
TEST_F(Scheduled, WhoHasItMadeDecidesWhetherAnotherDiskWillDo) {
    saveSchedule(u"Day", kDaily);
    const LONG day = idOfRow(0);
    // Writes the record of known disks by hand, in its stored form of
    // schedule<source<destination>disk| with the given disk. The folder then counts as being on a
    // stick other than its own. An empty disk clears the record, as if the right stick were back.
    const auto beOn = [&](std::u16string_view disk, LONG schedule) {
        const std::u16string known =
            format(u"%d<%s<%s>%s|", schedule, pathOf(source.host()), pathOf(target.host()), disk);
        store(u"BackupDestinationDisks", disk.empty() ? u"" : known);
    };
    const auto isDue = HasSubstr("“Day” is due");
    const auto isAsked = HasSubstr("different disk with the same name");
    beOn(u"0FA1-22D0", day);
    // Yes to the run, No to the other disk. Nothing is copied, and the schedule waits for its disk
    // without asking again.
    boxes.willPress({IDYES, IDNO});
    send(CT_Scheduled_Task, day);
    EXPECT_EQ(ended(), DLG_None) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isDue, isAsked));
    EXPECT_TRUE(is_empty(target.host()));
    launcher.desktop.passTime(kMinute);
    settle();
    EXPECT_THAT(boxes.take(), IsEmpty()) << "it waits for its own disk";

    beOn({}, day);
    boxes.willPress({IDYES});
    EXPECT_TRUE(isMadeSoon());
    EXPECT_THAT(boxes.take(), ElementsAre(isDue));
    send(CT_Complete_Done);

    send(CT_New);
    chooseFolders();
    saveSchedule(u"Often", kEveryMinutes);
    beOn(u"0FA1-22D0", Schedules(*archive).findByName(u"Often")->id);
    // An unattended run cannot ask, and so the other disk makes it fail. Retry by the user then
    // brings the question, and their Yes completes the backup.
    waitForNextRun();
    ASSERT_EQ(pane(), DLG_Error);
    boxes.take();
    boxes.willPress({IDYES});
    send(CT_Error_Retry);
    EXPECT_EQ(ended(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isAsked));
}

TEST_F(Scheduled, TellsThatTheDiskWhichTakesTurnsHasOnlyAPart) {
    const fs::path stick = target.host() / "STICK";
    fs::create_directory(stick);
    const PluggedDisks disks;
    setDestination(pathOf(stick));
    const struct {
        const char* disk;
        std::vector<int> answers;
        bool isStopped;
        bool hasRemark;
    } runs[] = {
        {"E", {}, false, false}, {"F", {IDYES}, false, false}, {"E", {IDCANCEL}, true, false},
        {"F", {}, false, true},  {"E", {}, false, false},      {"F", {}, false, false},
    };
    // E is taken as its disk in run 1, F is agreed to in run 2, and from then on they change
    // without a question. Run 3 on E is stopped at the file of the user, so run 4 on F remarks
    // that the other has only a part. Run 5 completes E, and run 6 has no remark any more.
    for (int number = 0; const auto& [disk, answers, isStopped, hasRemark] : runs) {
        SCOPED_TRACE(++number);
        disks.plugIn({{disk, stick}});
        source.write("new");
        if (isStopped) target.write("STICK/All files/new", "the user's own");
        for (const int answer : answers) boxes.willPress({answer});
        EXPECT_EQ(backUp(), isStopped ? DLG_None : DLG_Complete) << paneText();
        const bool isTold = paneText().find("has only a part of it") != std::string::npos;
        EXPECT_EQ(isTold, hasRemark) << paneText();
        send(CT_Complete_Done);
        // The next run starts with an empty stick, so that copies of one disk are not taken for
        // those of the other.
        fs::remove_all(stick / "All files");
    }
}

TEST_F(Scheduled, OnlyItsOwnAnswerGivesItAnotherDisk) {
    constexpr LONG kKitchen = 3, kBedroom = 4;
    const UsedFolders folders(*archive);
    // Each row is one run, and an answer of 0 means that no box may come up. Kitchen starts on E,
    // Bedroom and the backup by hand on F. Bedroom agreeing to E does not help Kitchen on F, which
    // is asked again and again until its own Yes. After that it may change between the two.
    const struct {
        const char* when;
        LONG schedule;
        const char* stick;
        int answer;
    } runs[] = {
        {"its first", kKitchen, "E", 0},
        {"its first", kBedroom, "F", 0},
        {"its first", kNoSchedule, "F", 0},
        {"another's stick", kKitchen, "F", IDNO},
        {"another's stick", kBedroom, "E", IDYES},
        {"they take turns", kBedroom, "F", 0},
        {"another has agreed", kKitchen, "F", IDNO},
        {"another has agreed", kNoSchedule, "E", IDYES},
        {"its own", kKitchen, "E", 0},
        {"now it agrees", kKitchen, "F", IDYES},
        {"they take turns", kKitchen, "E", 0},
        {"they take turns", kKitchen, "F", 0},
    };
    BackupSchedule backup{
        .record = {.source = pathOf(source.host()), .destination = pathOf(target.host())}};
    // First tells the ends which disks the backup is known on, then asks if the present one is not
    // among them. An empty result means that nothing stands against it, and just then the disk is
    // noted. Noting it after a No would make the next question disappear.
    const auto asks = [&](const char* stick, int answer) {
        BackupFolders ends{
            .source = {.state = FolderState::there},
            .destination = {.isThere = true, .state = FolderState::there, .place = {stick, "/"}}};
        if (answer) boxes.willPress({answer});
        ends.expectOn(folders.endsOf(backup));
        if (folders.askForOwnDisk(backup.record, ends).empty()) folders.noteDisks(backup, ends);
        return !boxes.take().empty();
    };
    for (const auto& [when, schedule, stick, answer] : runs) {
        backup.id = schedule;
        EXPECT_EQ(asks(stick, answer), answer != 0) << when << ": " << schedule << " on " << stick;
    }
    // G has not been seen before, and after forgetting there is no disk to compare it with. It is
    // taken as the first one, without a question.
    folders.forgetDisks(kKitchen);
    EXPECT_FALSE(asks("G", 0)) << "a new one with the id of one that was deleted";
}

/// Sticks of one name get whatever path is free.
TEST(BackupEnd, IsWhereverItsDiskIsMounted) {
    const TemporaryFolder system;
    const std::string taken = system.host() / "taken", link = system.host() / "link";
    fs::create_directory(taken);
    fs::create_symlink("/media/ann/BACKUP1", link);
    // A place is a disk and the path on it, so E with /Photos means that folder wherever E is
    // mounted. The second value knows the same folder on two disks.
    const DiskPlaces kitchen{{"E", "/Photos"}}, both{{"E", "/Photos"}, {"F", "/Photos"}};
    const std::string first = "/media/ann/BACKUP1", second = "/media/ann/BACKUP";
    const struct {
        const char* when;
        std::string chosen;
        DiskPlaces places;
        std::vector<PluggedDisks::Mount> mounts;
        std::string today;
    } cases[] = {
        {"no disk is known", first + "/Photos", {}, {{"E", second}}, first + "/Photos"},
        {"as ever", first + "/Photos", kitchen, {{"E", first}}, first + "/Photos"},
        {"alone", first + "/Photos", kitchen, {{"E", second}}, second + "/Photos"},
        {"in a drawer", first + "/Photos", kitchen, {{"F", second}}, first + "/Photos"},
        {"they have changed places",
         first + "/Photos",
         kitchen,
         {{"E", second}, {"F", first}},
         second + "/Photos"},
        {"either will do",
         first + "/Photos",
         both,
         {{"E", second}, {"F", first}},
         first + "/Photos"},
        {"through a link", link + "/Photos", kitchen, {{"E", first}}, link + "/Photos"},
        {"the link leads to another",
         link + "/Photos",
         kitchen,
         {{"E", second}, {"F", first}},
         second + "/Photos"},
        {"somebody has put another folder there", taken, kitchen, {{"E", second}}, taken},
        {"only a part of it is mounted",
         first + "/Photos",
         kitchen,
         {{"E", second, "/Music"}},
         first + "/Photos"},
        {"that part is mounted", first, kitchen, {{"E", second, "/Photos"}}, second},
        {"its copies have another path", first + " (2)", {{"", first}}, {}, first},
    };
    // Takes the chosen path as long as one of the known disks is mounted there, and otherwise
    // looks for such a disk elsewhere. With E at BACKUP and F at BACKUP1 the folder is
    // BACKUP/Photos for the first value, but stays BACKUP1/Photos if F is known too. If no known
    // disk is found, the chosen path is kept, so that it can be reported as missing.
    for (const auto& [when, chosen, places, mounts, today] : cases) {
        const PluggedDisks disks(mounts);
        const BackupEnd end{fromHostPath(chosen), places};
        EXPECT_EQ(toHostPath(end.today()), today) << when;
    }
}

// The destination of "Day" is the root of a stick, disk D, mounted at "BACKUP1". It comes back as
// "BACKUP", and the disk is what the two have in common.
struct DestinationOnStick : Scheduled {
    const fs::path before = target.host() / "BACKUP1", now = target.host() / "BACKUP";
    PluggedDisks disks;

    DestinationOnStick() {
        fs::create_directory(before);
        disks.plugIn({{"D", before}});
        setDestination(pathOf(before));
        saveSchedule(u"Day", kDaily);
    }
    void unplug() {
        // Renamed already at the removal, so that nothing is left at the old path while the stick
        // is away. The files go along and are there again under the new name.
        fs::rename(before, now);
        disks.plugIn({});
    }
    void plugInUnderAnotherName() { disks.plugIn({{"D", now}}); }
};

TEST_F(DestinationOnStick, IsFoundWhereverItIsMounted) {
    unplug();
    send(CT_New);
    clickRow(u"scheduler.listView", 0);
    ASSERT_TRUE(says(u"This destination is not connected"));
    plugInUnderAnotherName();
    // Found by its disk without a click. The backup then asks nothing, copies to the new path, and
    // must not create the old one again.
    EXPECT_TRUE(says(u"Copies what is new or changed"));
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(exists(now / "All files/file"));
    EXPECT_FALSE(exists(before));
}

/// It is what a backup would use.
TEST_F(Scheduled, ShowsItsFoldersWhereTheirDisksAreMounted) {
    const fs::path card = source.host() / "CARD", stick = target.host() / "STICK";
    // For day 0 the plain name, afterwards with the number: CARD, CARD1, CARD2.
    const auto nameOf = [](const fs::path& folder, int today) {
        return folder.native() + (today ? std::to_string(today) : "");
    };
    for (const fs::path& folder : {card, stick}) fs::create_directory(folder);
    const PluggedDisks disks({{"C", card}, {"D", stick}});
    source.write("CARD/photo");
    chooseSource(card);
    willChoose(pathOf(stick));
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    saveSchedule(u"Day", kDaily);
    const std::string meaning = text(u"scheduler.when.stxt");
    // Moves both folders from the name of the day before, so the days have to come one after the
    // other: 1, then 2. The table of disks is changed last and points to the new names.
    const auto comeBackAt = [&](int today) {
        for (const fs::path& folder : {card, stick})
            fs::rename(nameOf(folder, today - 1), nameOf(folder, today));
        disks.plugIn({{"C", nameOf(card, today)}, {"D", nameOf(stick, today)}});
    };
    const auto showsThemAt = [&](int today) {
        EXPECT_EQ(ui().GetString(TPST_CurrentPath), pathOf(nameOf(stick, today)));
        EXPECT_THAT(text(u"archiveTask.path.edit"), EndsWith(nameOf("/CARD", today)));
        EXPECT_EQ(text(u"scheduler.when.stxt"), meaning) << "nobody has changed the schedule";
    };
    comeBackAt(1);
    comeBack();
    settle();
    showsThemAt(1);
    comeBackAt(2);
    send(CT_New);
    clickRow(u"scheduler.listView", 0);
    showsThemAt(2);

    // Who chooses what they see means the same folder.
    chooseSource(nameOf(card, 2));
    showsThemAt(2);
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(exists(fs::path(nameOf(stick, 2)) / "All files/photo"));
    send(CT_Complete_Done);
    boxes.willPress({IDYES});
    click(u"scheduler.delete.button");
    comeBack();
    settle();
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), pathOf(nameOf(stick, 2)));
}

TEST_F(DestinationOnStick, StaysTheSameUnderAnotherNameThoughItSleeps) {
    {
        const SleepingDisks asleep;
        willName(u"Copy");
        // No keeps "Day" and makes "Copy" a second schedule. It is saved while the disks are
        // asleep, so its disk cannot be looked up at the click and has to be known in another way.
        boxes.willPress({IDNO});
        save();
    }
    unplug();
    plugInUnderAnotherName();
    const auto copy = Schedules(*archive).findByName(u"Copy");
    ASSERT_TRUE(copy);
    // Saved under the old path, and still led to the new one, which works only if the disk was
    // noted for it.
    EXPECT_EQ(UsedFolders(*archive).today(*copy).destination, pathOf(now));
}

TEST_F(Scheduled, KnowsItsCopiesWhileTheDiskOfItsSourceIsAway) {
    const fs::path photo = source.write("STICK/photo"), stick = photo.parent_path();
    const PluggedDisks disks({{"E", stick}});
    chooseSource(stick);
    ASSERT_EQ(backUp(), DLG_Complete) << paneText();
    // The system is to mount it there.
    disks.plugIn({});
    fs::remove(photo);
    // Says that a disk belongs at this folder, which is empty now and not mounted. The folder thus
    // seems to be on the system's disk, and the copies must still be known as its own and not as
    // those of another source.
    const Fstab fstab(source.write("fstab", "/dev/sdx1 " + stick.native() + " vfat rw 0 0\n"));
    const BackupRecord record{.source = pathOf(stick), .destination = pathOf(target.host())};
    const auto found = UsedFolders::Question(*archive, {.record = record}, record)();
    EXPECT_EQ(found.otherSource, u"");
}

TEST_F(DestinationOnStick, IsFoundAlsoForAnotherSource) {
    unplug();
    plugInUnderAnotherName();
    const TemporaryFolder other;
    other.write("photo");
    chooseSource(other.host());
    boxes.willPress({IDYES});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    // Asks because the source of "Day" would change. The destination is the stick under its new
    // name, also for a source that has nothing to do with the schedule.
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Day”")));
    EXPECT_TRUE(exists(now / "All files/photo"));
}

/// A stick of the same name has taken its path, or it has got another.
struct SourceOnStick : Scheduled {
    // Two sticks with the same folder "Photos". Disk E lies at "BACKUP1" and has one file, "cake";
    // disk F waits in "drawer" and has "cake" and "dog" with another content. Which of them was
    // copied can be told from the content.
    SourceOnStick() {
        source.write("BACKUP1/Photos/cake", "first");
        for (const std::string name : {"cake", "dog"})
            source.write("drawer/Photos/" + name, "of the other stick");
        begin();
    }
    void begin() {
        send(CT_New);
        chooseSource(at("BACKUP1") + "/Photos");
        setDestination(pathOf(target.host()));
    }
    std::string at(const char* name) const { return source.host() / name; }
    std::string copyOf(const std::string& name) const { return target.read("All files/" + name); }
    /// The other one of that name gets the path, and the next time this one again.
    void changeSticks(const std::vector<PluggedDisks::Mount>& others = {}) {
        // Three moves exchange the two folders, with "hand" as the place in between. Afterwards
        // the path "BACKUP1" is the same, but the table names the other disk for it. A second call
        // brings the first one back.
        fs::rename(at("BACKUP1"), at("hand"));
        fs::rename(at("drawer"), at("BACKUP1"));
        fs::rename(at("hand"), at("drawer"));
        isOther_ = !isOther_;
        std::vector<PluggedDisks::Mount> mounts = others;
        // The table is replaced as a whole, so a disk that shall stay mounted, such as the
        // destination, has to be given in others.
        mounts.push_back({isOther_ ? "F" : "E", at("BACKUP1")});
        disks.plugIn(mounts);
    }
    /// Earlier versions knew its copies by its path alone.
    void forgetItsDisk() const {
        // Writes the record in the form of destination>source| with nothing but the path, in place
        // of the one that names the disk.
        store(u"BackupDestinationSources", format(u"%s>%s|", lastingName(target.host().native()),
                                                  pathOf(at("BACKUP1") + "/Photos")));
    }

    const PluggedDisks disks{{{"E", at("BACKUP1")}}};

  private:
    bool isOther_ = false;
};

TEST_F(SourceOnStick, GoesOnFromItsCopiesWhereverItIsMounted) {
    // Two schedules for the two layouts. One keeps the whole path below "whole", the other sorts
    // by kinds, and both have to go on from their copies when the stick gets another path.
    store(u"ArchiveFileOption", SFT_KeepPathStructure);
    fs::create_directory(target.host() / "whole");
    setDestination(target.path(u"whole"));
    saveSchedule(u"Under its whole path", kEveryMinutes);
    store(u"ArchiveFileOption", SFT_FoldersByCategory);
    begin();
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    ASSERT_EQ(copyOf("cake"), "first") << paneText();
    forgetItsDisk();

    fs::rename(at("BACKUP1"), at("BACKUP"));
    disks.plugIn({{"E", at("BACKUP")}});
    for (const std::string content : {"second", "the third"}) {
        change("BACKUP/Photos/cake", content);
        waitForNextRun();
        EXPECT_EQ(copyOf("cake"), content) << paneText();
        // The copies stay under the path they were first made with, though the stick is mounted at
        // "BACKUP" by now. A new path in the destination would begin a second copy.
        EXPECT_EQ(target.read("whole" + at("BACKUP1") + "/Photos/cake"), content);
    }
    choose(kOnce);
    chooseSource(at("BACKUP") + "/Photos");
    change("BACKUP/Photos/cake", "by hand");
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_EQ(copyOf("cake"), "by hand");
    EXPECT_THAT(boxes.take(), IsEmpty()) << "the copies are known to be its own";
}

TEST_F(SourceOnStick, ReplacesNoCopyOfAnotherStickThatHadItsPath) {
    const PluggedDisks::Mount backups{"D", target.host()};
    // The destination counts as a disk of its own, D, and is mounted through the whole test. Only
    // the disk of the source changes.
    disks.plugIn({{"E", at("BACKUP1")}, backups});
    forgetItsDisk();
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    changeSticks({backups});

    begin();
    choose(kEveryMinutes);
    willName(u"Other");
    boxes.willPress({IDYES});
    save();
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("already holds a backup of")));
    waitForNextRun();
    // "Other" was allowed to share the folder, but not to take over the copies of the first stick.
    // "cake" exists in both and keeps the content of the first, while "dog" is new and is added.
    EXPECT_EQ(copyOf("cake"), "first");
    EXPECT_EQ(copyOf("dog"), "of the other stick");
}

TEST_F(SourceOnStick, ReplacesNoCopyOfTheStickBeforeThoughItsUserAgreesToThisOne) {
    const auto isOtherDisk = HasSubstr("different disk with the same name");
    const auto isShared = HasSubstr("already holds a backup of");
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    changeSticks();
    // Yes to the other disk and No to sharing its folder: these are two questions, and the second
    // can still stop the backup.
    boxes.willPress({IDYES, IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(isOtherDisk, isShared));

    // The third answer is about the one file that both sticks have. The agreement to share the
    // destination does not cover it.
    boxes.willPress({IDYES, IDYES, kKeepCopy});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isOtherDisk, isShared, HasSubstr("cake")));
    EXPECT_EQ(copyOf("cake"), "first");
    EXPECT_EQ(copyOf("dog"), "of the other stick");
    send(CT_Complete_Done);

    changeSticks();
    change("BACKUP1/Photos/cake", "later");
    boxes.willPress({IDYES});
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    // The first stick is back. It asks about the change of disks, but goes on from copies that are
    // known as its own, so neither the sharing nor "cake" is asked about, and the copy gets the
    // new content.
    EXPECT_THAT(boxes.take(), ElementsAre(isOtherDisk)) << "it goes on from its own copies";
    EXPECT_EQ(copyOf("cake"), "later");
}

TEST_F(SourceOnStick, IsNotTheOneThatHasComeSinceItWasChosen) {
    // The constructor has chosen the folder on stick E, and the exchange comes before anything was
    // copied. The choice already belongs to that disk, so the first backup has to ask.
    changeSticks();
    boxes.willPress({IDNO});
    EXPECT_EQ(backUp(), DLG_None) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("different disk with the same name")));
    EXPECT_TRUE(is_empty(target.host()));
}

TEST_F(SourceOnStick, AsksNothingMoreOnceItsOwnStickIsBackBehindTheQuestion) {
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    changeSticks();
    boxes.will([this](HWND question) {
        // The right stick is back while the box is open, so the Yes is given under other
        // conditions than the question was asked. The run has to look again: it needs no further
        // question and copies from the first stick alone. "dog" therefore has no copy and reads as
        // empty.
        changeSticks();
        change("BACKUP1/Photos/cake", "later");
        PostMessage(question, WM_COMMAND, IDYES);
    });
    EXPECT_EQ(backUp(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("different disk with the same name")));
    EXPECT_EQ(copyOf("cake"), "later");
    EXPECT_EQ(copyOf("dog"), "");
}

TEST_F(SourceOnStick, ReplacesNoCopyOfABackupThatWasStopped) {
    source.write("BACKUP1/Photos/dog", "first");
    target.write("All files/dog", "of nobody");
    // The clash over "dog" opens the box that stops this run, after "cake" has been copied. The
    // part that was made still belongs to the first stick, and the next one has to be told of it.
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(backUp(), DLG_None) << paneText();
    ASSERT_EQ(copyOf("cake"), "first");
    changeSticks();
    boxes.take();
    boxes.willPress({IDYES, IDNO});
    EXPECT_EQ(backUp(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("already holds a backup of")));
}

TEST_F(SourceOnStick, StaysOnItsDiskUntilAnotherHasBeenSaved) {
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    ASSERT_EQ(copyOf("cake"), "first") << paneText();
    changeSticks();
    boxes.take();
    // Yes to the other disk and to the shared folder, then the run is stopped at "cake". As
    // nothing was saved from the second stick, the agreement must not move the backup over to it,
    // and the first goes on without a question.
    boxes.willPress({IDYES, IDYES, IDCANCEL});
    EXPECT_EQ(backUp(), DLG_None) << paneText();
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("different disk with the same name"),
                            HasSubstr("already holds a backup of a different disk with the same"),
                            HasSubstr("a copy of “cake” from a different disk with the same name"),
                            HasSubstr("You stopped the backup")));

    changeSticks();
    change("BACKUP1/Photos/cake", "later");
    waitForNextRun();
    EXPECT_EQ(copyOf("cake"), "later") << paneText();
}

TEST_F(SourceOnStick, ReplacesNoCopyFromAnUnknownDisk) {
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    // Just the path of the stick before is left in the record, so its disk is unknown. The copies
    // may come from another stick and must not be replaced by the files of this one.
    forgetItsDisk();
    changeSticks();
    begin();
    choose(kEveryMinutes);
    willName(u"Other");
    boxes.willPress({IDNO});
    save();
    // A busy disk tells too late for a question at the click, and its schedule finds out by itself.
    if (const auto asked = boxes.take(); asked.size() > 1) {
        EXPECT_THAT(asked, ElementsAre(_, HasSubstr("already holds a backup of")));
        EXPECT_THAT(rows(u"scheduler.listView"), ElementsAre(StartsWith("Often")));
    }
    waitForNextRun();
    EXPECT_EQ(copyOf("cake"), "first") << paneText();
}

TEST_F(SourceOnStick, ReplacesNoPhotosOfTheJobBeforeOnceItWasFilledAgain) {
    // A camera numbers its pictures anew on an emptied card: the same names, but the photos of
    // another job. The content tells whose they are.
    const auto fill = [&](const std::string& job) {
        for (const std::string name : {"1.JPG", "2.JPG", "3.JPG"})
            source.write("BACKUP1/Photos/" + name, job);
    };
    fill("wedding");
    fs::create_directory(target.host() / "whole");
    store(u"ArchiveFileOption", SFT_KeepPathStructure);
    setDestination(target.path(u"whole"));
    saveSchedule(u"Under its whole path", kEveryMinutes);
    store(u"ArchiveFileOption", SFT_FoldersByCategory);
    begin();
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    ASSERT_EQ(copyOf("1.JPG"), "wedding") << paneText();

    fill("christening");
    // Twice, since the second run must not take what the first has found for usual. The old
    // pictures stay in both layouts, the pane tells why, and under the whole path the new ones get
    // a folder of their own with " (E)" at its end.
    for (int run = 0; run < 2; ++run) {
        waitForNextRun();
        EXPECT_THAT(paneText(), AllOf(HasSubstr("are others than at the last backup"),
                                      HasSubstr("Your earlier copies")));
        EXPECT_EQ(copyOf("1.JPG"), "wedding");
        EXPECT_EQ(target.read("whole" + at("BACKUP1") + "/Photos/1.JPG"), "wedding");
        EXPECT_EQ(target.read("whole" + at("BACKUP1") + "/Photos (E)/1.JPG"), "christening");
    }
}

TEST_F(SourceOnStick, SharesADestinationWithAnotherOfItsPathOnceThatIsAgreed) {
    saveSchedule(u"Often", kEveryMinutes);
    changeSticks();
    begin();
    choose(kEveryMinutes);
    willName(u"Other");
    boxes.willPress({IDYES});
    save();
    EXPECT_EQ(boxes.take().size(), 2u);
    // The first stick is in its place again and its schedule runs as before. Then the second takes
    // its turn: "dog" is added, and "cake" stays that of the first. Both share the folder without
    // a question in unattended runs.
    changeSticks();
    waitForNextRun();
    EXPECT_EQ(copyOf("cake"), "first");
    changeSticks();
    waitForNextRun();
    EXPECT_EQ(copyOf("cake"), "first");
    EXPECT_EQ(copyOf("dog"), "of the other stick") << paneText();
}

TEST_F(Scheduled, BelongsToTheDiskThatItsUserHasChosenLast) {
    constexpr LONG kPhotos = 3;
    const std::string stick = "/media/ann/STICK", other = "/media/ann/STICK1";
    const PluggedDisks disks({{"E", other}, {"F", stick}});
    const UsedFolders folders(*archive);
    BackupSchedule backup{.id = kPhotos,
                          .record = {.source = pathOf(stick), .destination = pathOf(stick)}};
    // Notes the given disk for both ends, at its root.
    const auto noteAs = [&](const char* disk) {
        const FolderFacts there{.isThere = true, .state = FolderState::there, .place = {disk, "/"}};
        folders.noteDisks(backup, {.source = there, .destination = there});
    };
    const auto isOn = [&](const std::string& source, const std::string& destination) {
        const BackupRecord today = folders.today(backup);
        EXPECT_EQ(toHostPath(today.source), source);
        EXPECT_EQ(toHostPath(today.destination), destination);
    };
    // The stored path is STICK, but the noted disk E is mounted at STICK1, and so both ends lead
    // there.
    noteAs("E");
    isOn(other, other);
    // Its path is the same.
    backup.chosen.source = placeOfChoice(pathOf(stick));
    // Choosing a folder notes the disk that lies there now, F, even if the text of the path stays
    // the same. It counts for the chosen end alone, and the destination still follows E.
    isOn(stick, other);
    backup.chosen.destination = placeOfChoice(pathOf(stick));
    isOn(stick, stick);
    // With the sticks exchanged F is at STICK1, and both ends follow it. If F is away, the chosen
    // path is shown and not the place of E, though that was noted before.
    disks.plugIn({{"E", stick}, {"F", other}});
    isOn(other, other);
    disks.plugIn({{"E", other}});
    isOn(stick, stick);
    disks.plugIn({{"E", other}, {"F", stick}});
    // After a backup on F the note says the same as the choice, so the choice can be dropped and
    // both ends still follow F.
    noteAs("F");
    backup.chosen = {};
    isOn(stick, stick);
    disks.plugIn({{"E", stick}, {"F", other}});
    isOn(other, other);
}

TEST_F(Scheduled, ADestinationThatAnotherDiskLacksIsMadeOnceItsUserAgrees) {
    const fs::path folder = target.host() / "Backups/Kitchen";
    const BackupRecord record{.source = pathOf(source.host()), .destination = pathOf(folder)};
    // The folder is known on disk E. It does not exist in any of the cases; whether it is made
    // depends on the disk that is there instead.
    const DiskPlaces own{{"E", "/Backups/Kitchen"}};
    const struct {
        const char* when;
        const char* disk;
        int answer;
        FolderState state;
    } cases[] = {{"its own disk", "E", 0, FolderState::gone},
                 {"no disk", "", 0, FolderState::gone},
                 {"another disk", "F", IDNO, FolderState::disconnected},
                 {"another disk", "F", IDYES, FolderState::there}};
    for (const auto& [when, disk, answer, state] : cases) {
        FolderFacts missing{.state = FolderState::gone, .place = {disk, "/"}};
        missing.expectOn(own);
        BackupFolders ends{.source = {.isThere = true, .state = FolderState::there},
                           .destination = missing};
        if (answer) boxes.willPress({answer});
        const std::u16string unwanted = UsedFolders(*archive).askForOwnDisk(record, ends);
        // No gives back the unwanted folder and leaves it as not connected. Yes gives back
        // nothing, creates the folder and reports it as there. For its own disk or none nothing is
        // asked, and the folder stays gone.
        EXPECT_EQ(unwanted, answer == IDNO ? record.destination : u"") << when;
        EXPECT_EQ(boxes.take().empty(), answer == 0) << when;
        EXPECT_EQ(ends.destination.state, state) << when;
        EXPECT_EQ(exists(folder), answer == IDYES) << when;

        // The same for the other end, where making an empty folder would help nobody. The
        // destination has not been looked at yet, so there is nothing to be asked about it either.
        ends = {.source = missing, .destination = FolderFacts::unseen(record.destination)};
        ends.destination.expectOn(own);
        UsedFolders(*archive).askForOwnDisk(record, ends);
        EXPECT_THAT(boxes.take(), IsEmpty())
            << "an empty source is no use, and the other disk sleeps";
    }
}

TEST_F(Scheduled, FollowsNoOtherDiskAtThePathOfItsOwn) {
    saveSchedule(u"Often", kEveryMinutes);
    waitForNextRun();
    const fs::path copy = target.host() / "All files/file";
    ASSERT_EQ(target.read(copy), "first");
    for (const char16_t* const end : {u"BackupSourceDisks", u"BackupDestinationDisks"}) {
        const std::string before = target.read(copy);
        const std::string now = "on another disk than for " + toUtf8(end);
        source.write("file", now);
        // So far it was on a stick.
        std::u16string disks;
        // For the schedule and for the backup by hand, since both are tried below and each goes by
        // its own entry.
        for (const LONG schedule : {idOfRow(0), kNoSchedule})
            disks += format(u"%d<%s<%s>0FA1-22D0|", schedule, pathOf(source.host()),
                            pathOf(target.host()));
        taskHost(kArchiveWindow).set(plugin::PluginSetting<std::u16string>{end}, disks);
        waitForNextRun();
        ASSERT_EQ(pane(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr("different one with the same name"));
        send(CT_Error_Cancel);

        choose(kOnce);
        boxes.willPress({IDNO});
        EXPECT_EQ(backUp(), DLG_None);
        EXPECT_EQ(target.read(copy), before);
        boxes.take();
        boxes.willPress({IDYES});
        // Two backups with a single answer: the Yes is remembered with the disk, and the second
        // run asks nothing.
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(backUp(), DLG_Complete) << paneText();
            send(CT_Complete_Done);
        }
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("different disk with the same name")));
        EXPECT_EQ(target.read(copy), now);
    }
}

TEST_F(Scheduled, ADailyOneWaitsUntilTheUserComesAndAgrees) {
    saveSchedule(u"Day", kDaily);
    select(home);
    // A full day, so that the daily schedule becomes due while its user is at another task. Its
    // question waits until they come, as nobody would see it there.
    launcher.desktop.passTime(24 * 60 * kMinute);
    EXPECT_THAT(boxes.take(), IsEmpty());
    boxes.willPress({IDYES});
    select(kArchiveTaskClass);
    EXPECT_EQ(ended(), DLG_Complete);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“Day” is due")));
    EXPECT_EQ(differences(), "");
}

TEST_F(Scheduled, OneThatIsMutatedIsShownOrPassedOver) {
    saveSchedule(u"Week", kWeekly);
    const LONG id = idOfRow(0);
    // Takes the first file in the folder of stored tasks, so "Week" has to be the only one.
    const fs::path file =
        *fs::directory_iterator(toHostPath(SHGetFolderPath(CSIDL_APPDATA) + u"\\Tovan\\Tasks"));
    const std::string whole = source.read(file);
    // Turns errors that the program would show to its user into failures of this test. The old
    // reporter is kept and put back at the end.
    const ErrorReporter before = setErrorReporter(
        [](const std::exception_ptr& error) { ADD_FAILURE() << toUtf8(errorText(error)); });
    const plugin::TaskHost host = taskHost(kArchiveWindow);
    // Without a seed of its own the generator gives the same sequence each time, so a failing
    // round can be repeated.
    std::mt19937 random;
    int shown = 0;
    for (int round = 0; round < 2000; ++round) {
        source.write(file, mutated(whole, random));
        // A damaged file may be passed over as long as it is not shown. If the schedule is found,
        // selecting it has to go without an error.
        if (!Schedules(host).find(id)) continue;
        shown += SendMessage(control(u"archiveTask.scheduler"), SchedMsgSelect, 0, id) == S_OK;
    }
    // Were every damaged file passed over, the rounds would prove nothing about showing them.
    EXPECT_GT(shown, 0);
    setErrorReporter(before);
    // The whole file again, so that the fixture finds the schedule and can remove it.
    source.write(file, whole);
}

TEST(Closing, IsPossibleWhileADueScheduleWaitsForTheUser) {
    BackupScene scene(std::nullopt);
    const GUID home = scene.launcher.tasks().GetCurrentTaskElement()->guid;
    scene.select(kArchiveTaskClass);
    scene.source.write("file");
    scene.chooseFolders();
    scene.saveSchedule(u"Day", BackupScene::kDaily);
    scene.select(home);
    const HWND frame = scene.frame();
    scene.launcher.desktop.passTime(24 * 60 * kMinute);
    PostMessage(frame, WM_CLOSE);
    // The window goes although the schedule is due and has not asked yet. The empty destination
    // shows that closing has not started it either.
    EXPECT_TRUE(scene.comesTo([&] { return !IsWindowVisible(frame); }));
    EXPECT_TRUE(is_empty(scene.target.host()));
}

TEST(Closing, PutsOffWhatRunsByItselfOnlyIfItsUserSaysSo) {
    for (const bool isInSight : {true, false}) {
        BackupScene scene(std::nullopt);
        const GUID home = scene.launcher.tasks().GetCurrentTaskElement()->guid;
        scene.select(kArchiveTaskClass);
        scene.source.write("file");
        scene.chooseFolders();
        scene.saveSchedule(u"Often", BackupScene::kEveryMinutes);
        const std::u16string due = format(u"%d,", scene.idOfRow(0));
        if (!isInSight) scene.select(home);
        const HWND frame = scene.frame();
        const SleepingDisks disks;
        // One interval makes the schedule due, and the sleeping disks keep its run from ending
        // before the window is closed.
        scene.launcher.desktop.passTime(BackupScene::kInterval * kMinute);
        const auto& task = *scene.launcher.tasks().GetTaskUI(kArchiveTaskClass);
        ASSERT_TRUE(scene.comesTo([&] { return task.GetString(kDoneAgain) == u"Often"; }));
        for (const int answer : {IDNO, IDYES}) {
            scene.boxes.willPress({answer});
            PostMessage(frame, WM_CLOSE);
            // Kept outside the wait, because take() empties the record and a second look would
            // find nothing.
            std::vector<std::string> asked;
            EXPECT_TRUE(scene.comesTo([&] {
                asked = scene.boxes.take();
                return !asked.empty();
            }));
            EXPECT_THAT(asked, ElementsAre(AllOf(HasSubstr("Often"), HasSubstr("next start"))));
            EXPECT_TRUE(scene.comesTo([&] { return IsWindowVisible(frame) == (answer == IDNO); }));
            // In both cases the id is stored. With No the run goes on and is still due in case of
            // a crash, with Yes the next start makes up for it.
            EXPECT_EQ(scene.storedText(u"DueSchedules"), due);
        }
    }
}

/// From the click on, whatever it waits for.
TEST(Restart, TellsOfTheBackupThatWasInterruptedAndOffersItAgain) {
    // Lives outside both scenes, so that the second start finds the folders of the first.
    const TemporaryFolder folders;
    folders.write("from/file");
    fs::create_directory(folders.host() / "to");
    {
        BackupScene scene;
        scene.chooseSource(folders.host() / "from");
        scene.setDestination(folders.path(u"to"));
        const SleepingDisks asleep;
        scene.go();
        EXPECT_TRUE(scene.comesTo([&] { return scene.paneText().starts_with("Waiting for"); }));
        // Cuts the scene off while its backup waits for the disk, as when the session ends. The
        // click was already recorded, so the next start can tell of it.
        SendMessage(scene.frame(), WM_ENDSESSION, true);
    }
    BackupScene scene(std::nullopt);
    EXPECT_THAT(scene.boxes.take(), ElementsAre(ContainsRegex("from\\): This was still waiting")));
    // Writes the record anew, since the first message has used it up. Then the task is started for
    // another reason while its user is elsewhere, and the record must outlast that.
    scene.store(u"RunUnderWay", BackupScene::pathOf(folders.host() / "from"));
    // As when another backup is due.
    ASSERT_TRUE(
        scene.launcher.tasks().RunScheduledTask(StringFromGUID2(kArchiveTaskClass), kNoSchedule));
    EXPECT_NE(scene.storedText(u"RunUnderWay"), u"") << "nobody was there";
    scene.select(kArchiveTaskClass);
    EXPECT_EQ(scene.ended(), DLG_None) << "it has been told";
    EXPECT_FALSE(scene.launcher.tasks().news().hasUnread(kArchiveTaskClass));
    EXPECT_EQ(scene.storedText(u"RunUnderWay"), u"");
    EXPECT_EQ(scene.ui().GetString(TPST_CurrentPath), folders.path(u"to"));
    EXPECT_THAT(scene.text(u"archiveTask.path.edit"), EndsWith("/from"));
    // The form has the folders of the interrupted backup, so pressing the button is enough to make
    // it.
    EXPECT_EQ(scene.backUp(), DLG_Complete);
}

TEST(Restart, ShowsWhatItsUserHasBegunAndNotWhatRanByItself) {
    const TemporaryFolder folders;
    for (const char* const file : {"work/file", "photos/file"}) folders.write(file);
    fs::create_directory(folders.host() / "to");
    {
        BackupScene scene;
        scene.setDestination(folders.path(u"to"));
        scene.chooseSource(folders.host() / "work");
        scene.saveSchedule(u"Often", BackupScene::kEveryMinutes);
        const LONG often = scene.idOfRow(0);
        scene.setDestination(BackupScene::pathOf(scene.target.host()));
        scene.chooseSource(folders.host() / "photos");
        scene.choose(BackupScene::kOnce);
        ASSERT_EQ(scene.backUp(), DLG_Complete) << scene.paneText();
        scene.send(CT_Complete_Done);
        // The schedule runs after the backup by hand and is the last run of this start. The page
        // of the next start has to follow the user and show "photos" all the same.
        scene.send(CT_Scheduled_Task, often);
        ASSERT_TRUE(scene.comesTo([&] { return exists(folders.host() / "to/All files/file"); }));
        EXPECT_EQ(scene.ended(), DLG_None);
    }
    BackupScene scene;
    EXPECT_THAT(scene.text(u"archiveTask.path.edit"), EndsWith("/photos"));
}

/// One start of the program after the other. The folders "from" and "other" are copied to those of
/// the same name in "to".
struct Start : BackupScene {
    using BackupScene::click;
    /// What the settings keep from one to the next.
    struct Kept {
        // Lists the settings that a new scene would otherwise begin without. The values here are
        // those of a first start: no schedule, no run under way and no known disks.
        std::map<std::u16string, LONG> numbers{{u"LastRunTaskID", kNoSchedule},
                                               {u"LastRunChangedTaskID", kNoSchedule}};
        std::map<std::u16string, std::u16string> texts{
            {u"RunUnderWay", u""},   {u"TermsUnderWay", u""},     {u"PlacesUnderWay", u""},
            {u"LastRunPlaces", u""}, {u"BackupSourceDisks", u""}, {u"BackupDestinationDisks", u""},
            {u"BackupTerms0", u""}};
    };

    // Writes the kept settings before the task is selected, as its page is filled from them. Boxes
    // from the start are dropped, so that tests see only what they cause themselves.
    Start(const TemporaryFolder& folders, Kept& kept)
        : BackupScene(std::nullopt), folders_(folders), kept_(kept) {
        for (const auto& [name, value] : kept.numbers) store(name, value);
        for (const auto& [name, value] : kept.texts) store(name, value);
        boxes.take();
        select(kArchiveTaskClass);
        for (const char* const folder : {"from", "other"}) {
            folders.write(folder + "/file"s);
            fs::create_directories(folders.host() / "to" / folder);
        }
    }
    // Reads the settings back into the same object, which the next Start is given. A number that
    // was not stored counts as no schedule.
    ~Start() override {
        for (auto& [name, value] : kept_.numbers) value = storedNumber(name).value_or(kNoSchedule);
        for (auto& [name, value] : kept_.texts) value = storedText(name);
    }

    void choose(const char* folder) {
        chooseSource(folders_.host() / folder);
        setDestination(pathOf(folders_.host() / "to" / folder));
    }
    std::vector<BackupSchedule> schedules() const {
        return Schedules(taskHost(kArchiveWindow)).all();
    }
    /// The schedule that is selected, and the folder of the page.
    std::pair<std::string, std::string> page() const {
        // The name is the row up to its first blank, so "Archive | ..." gives "Archive". Tests
        // that use this have to choose names of a single word. Without a selected row the name is
        // empty.
        const int row = ListView(control(u"scheduler.listView")).nextItem(-1, LVNI_SELECTED);
        const std::string name = row < 0 ? "" : rows(u"scheduler.listView")[row];
        return {name.substr(0, name.find(' ')),
                fs::path(text(u"archiveTask.path.edit")).filename()};
    }
    // To be called in the last scene of a test. The schedules have to survive the earlier ones, so
    // the destructor must not do this.
    void removeSchedules() const {
        const plugin::TaskHost host = taskHost(kArchiveWindow);
        for (const BackupSchedule& each : schedules()) Schedules(host).remove(each.id);
    }

  private:
    const TemporaryFolder& folders_;
    Kept& kept_;
};

TEST(Restart, BringsThePageBackAsWhatItWas) {
    const struct {
        const char* description;
        bool isNew;
        const char* folder;
        std::string selected;
    } cases[] = {{"a schedule", false, "from", "Archive"},
                 {"a schedule with another folder", false, "other", "Archive"},
                 {"a backup of its own", true, "from", ""}};
    for (const bool isCutOff : {false, true}) {
        for (const auto& [description, isNew, folder, selected] : cases) {
            SCOPED_TRACE(description + std::string(isCutOff ? ", cut off" : ""));
            const TemporaryFolder folders;
            Start::Kept kept;
            {
                Start scene(folders, kept);
                scene.choose("from");
                scene.saveSchedule(u"Archive", Start::kOnce);
                if (isNew) scene.send(CT_New);
                scene.choose(folder);
                // Cut off means that the session ends while the run waits for its disks. The page
                // has to come back the same way as after a backup that was completed.
                if (isCutOff) {
                    const SleepingDisks asleep;
                    scene.go();
                    EXPECT_TRUE(scene.comesTo([&] { return scene.pane() == DLG_Progress; }));
                    SendMessage(scene.frame(), WM_ENDSESSION, true);
                } else {
                    EXPECT_EQ(scene.backUp(), DLG_Complete) << scene.paneText();
                }
            }
            Start scene(folders, kept);
            EXPECT_EQ(scene.page(), std::pair(selected, std::string(folder)));
            // A schedule goes on with its copies, whatever the options are by now.
            scene.store(u"ArchiveFileOption", SFT_KeepPathStructure);
            EXPECT_EQ(scene.backUp(), DLG_Complete) << scene.paneText();
            const fs::path copies = folders.host() / "to" / folder;
            // By its path for the backup without a schedule, which follows the option of now. The
            // schedule keeps the layout it was saved with, so no such folder appears for it.
            EXPECT_EQ(exists(copies / folders.host().relative_path()), isNew);
            const bool isMade = scene.schedules().at(0).madeAt.has_value();
            // The row counts a backup only when the schedule was made with its own folder, not for
            // one with "other" and not for one without the schedule.
            EXPECT_EQ(isMade, !isNew && folder == "from"s) << "its row follows";
            scene.removeSchedules();
        }
    }
}

TEST(Restart, FindsTheFoldersOfThePageOnTheirDisks) {
    enum Case { failed, cutOff, cutOffOnlyThisTime };
    for (const Case begun : {failed, cutOff, cutOffOnlyThisTime}) {
        SCOPED_TRACE(begun);
        const TemporaryFolder folders;
        const fs::path card = folders.write("CARD/Photos/file").parent_path().parent_path();
        // C holds the pictures. The backup goes to "BOSS/Papers", which is on disk E at this time
        // and not on F.
        const PluggedDisks disks(
            {{"C", card}, {"E", "/media/ann/BOSS"}, {"F", "/media/ann/DRAWER"}});
        Start::Kept kept;
        {
            Start scene(folders, kept);
            scene.send(CT_New);
            scene.chooseSource(card / "Photos");
            scene.setDestination(Start::pathOf("/media/ann/BOSS/Papers"));
            if (begun == cutOffOnlyThisTime) {
                scene.saveSchedule(u"Archive", Start::kOnce);
                scene.clickKind(0);
                // The run has other kinds than the schedule, and No makes them hold for this time
                // alone. Such a page is kept apart from the schedule and has to find its disks as
                // well.
                scene.boxes.willPress({IDNO});
            }
            if (begun == failed) {
                EXPECT_EQ(scene.backUp(), DLG_Error);
                scene.send(CT_Error_Cancel);
            } else {
                const SleepingDisks asleep;
                scene.go();
                EXPECT_TRUE(scene.comesTo([&] { return scene.pane() == DLG_Progress; }));
                SendMessage(scene.frame(), WM_ENDSESSION, true);
            }
        }
        fs::rename(card, folders.host() / "CARD1");
        // All mounts have changed, and E and F have exchanged their names. By the path the page
        // would go to the wrong stick, by the disk it goes to "DRAWER/Papers".
        disks.plugIn({{"C", folders.host() / "CARD1"},
                      {"F", "/media/ann/BOSS"},
                      {"E", "/media/ann/DRAWER"}});
        const Start scene(folders, kept);
        EXPECT_THAT(scene.text(u"archiveTask.path.edit"), EndsWith("/CARD1/Photos"));
        EXPECT_EQ(scene.ui().GetString(TPST_CurrentPath),
                  Start::pathOf("/media/ann/DRAWER/Papers"));
        scene.removeSchedules();
    }
}

TEST(Restart, ShowsNoChoicesThatWereSavedOrWhoseScheduleIsDeleted) {
    const TemporaryFolder folders;
    Start::Kept kept;
    {
        Start scene(folders, kept);
        scene.choose("from");
        scene.saveSchedule(u"Archive", Start::kOnce);
        scene.choose("other");
        EXPECT_EQ(scene.backUp(), DLG_Complete) << scene.paneText();
        scene.send(CT_Complete_Done);
        scene.choose("from");
        // The name and the replacement. With this the choices that differed from the schedule are
        // saved, and the next start must not bring the earlier ones back.
        scene.boxes.willPress({IDOK, IDYES});
        scene.save();
    }
    {
        Start scene(folders, kept);
        EXPECT_EQ(scene.page(), std::pair("Archive"s, "from"s));
        const LONG deleted = scene.idOfRow(0);
        scene.boxes.willPress({IDYES});
        scene.click(u"scheduler.delete.button");
        scene.saveSchedule(u"Another", Start::kOnce);
        // The new schedule has the id of the deleted one. What was kept for the old one under that
        // id would open the wrong schedule at the next start, so no row may be selected there.
        EXPECT_EQ(scene.idOfRow(0), deleted);
    }
    Start scene(folders, kept);
    EXPECT_EQ(scene.page().first, "");
    scene.removeSchedules();
}

TEST(Restart, TellsOfAResultThatHasGivenWayToAnotherUnlessItWasRead) {
    for (const bool isRead : {false, true}) {
        {
            Scheduled scene;
            for (const char16_t* const name : {u"A", u"B"}) {
                scene.setDestination(scene.target.path(name));
                scene.saveSchedule(name, BackupScene::kWeekly);
            }
            launcher::TaskNews& news = scene.launcher.tasks().news();
            const TestWindow elsewhere(popup({0, 0, 9, 9}));
            const auto isPageUnread = [&] {
                return std::ranges::any_of(
                    news.items(), [](const auto& each) { return each.isOnPage() && !each.isRead; });
            };
            for (const int row : {0, 1}) {
                // A result is read only by somebody who has the window in front of them. In the
                // round without reading another window is in the foreground.
                SetForegroundWindow(isRead ? scene.frame() : HWND(elsewhere));
                news.setSessionEnding(false);
                scene.boxes.will([&](HWND question) {
                    // From then on nobody has the time to read.
                    news.setSessionEnding(!isRead);
                    PostMessage(question, WM_COMMAND, IDYES);
                });
                scene.send(CT_Scheduled_Task, scene.idOfRow(row));
                EXPECT_EQ(scene.ended(), DLG_Error);
                // Reading takes a moment.
                EXPECT_TRUE(scene.comesTo([&] { return isPageUnread() == !isRead; }));
            }
            EXPECT_THAT(scene.paneText(), StartsWith("Schedule “B”: "));
            // Ends the first start with "B" on the pane and "A" below it. The next start has to
            // tell of "A" if nobody has read it, and to be silent if somebody has.
            SendMessage(scene.frame(), WM_ENDSESSION, true);
        }
        BackupScene scene(std::nullopt);
        const std::vector<std::string> told = scene.boxes.take();
        if (isRead)
            EXPECT_THAT(told, IsEmpty());
        else
            EXPECT_THAT(told, ElementsAre(HasSubstr("Schedule “A”: ")));
    }
}

TEST(Restart, AsksAboutSchedulesThatAreStillDue) {
    std::u16string due;
    {
        BackupScene scene;
        scene.chooseFolders();
        for (const char16_t* name : {u"A", u"B"}) scene.saveSchedule(name, BackupScene::kDaily);
        due = format(u"%d,%d,", scene.idOfRow(0), scene.idOfRow(1));
    }
    BackupScene scene(std::nullopt);
    scene.store(u"DueSchedules", due);
    // One No for each of the two. They are asked one after the other, in the order of the stored
    // ids.
    scene.boxes.willPress({IDNO, IDNO});
    scene.select(kArchiveTaskClass);
    EXPECT_EQ(scene.ended(), DLG_None);
    EXPECT_THAT(scene.boxes.take(), ElementsAre(HasSubstr("“A” is due"), HasSubstr("“B” is due")));
}

TEST(Restart, TellsThatASchedulesBackupIsStillDue) {
    {
        BackupScene scene(std::nullopt);
        const GUID home = scene.launcher.tasks().GetCurrentTaskElement()->guid;
        scene.select(kArchiveTaskClass);
        scene.chooseFolders();
        scene.saveSchedule(u"Day", BackupScene::kDaily);
        scene.select(home);
        scene.launcher.desktop.passTime(24 * 60 * kMinute);
        // The setting is written when the day has passed, though nobody is at the task. Ending the
        // session before that would leave nothing for the next start to tell.
        EXPECT_TRUE(scene.comesTo([&] { return !scene.storedText(u"DueSchedules").empty(); }));
        SendMessage(scene.frame(), WM_ENDSESSION, true);
    }
    BackupScene scene(std::nullopt);
    EXPECT_THAT(scene.boxes.take(), ElementsAre(HasSubstr("(Day): This is still due.")));
}

TEST(Restart, RepeatsAnInterruptedRunOfAScheduleThatAsksNothing) {
    const TemporaryFolder folders;
    folders.write("from/file", "content");
    fs::create_directory(folders.host() / "to");
    LONG often = 0;
    {
        BackupScene scene;
        scene.chooseSource(folders.host() / "from");
        scene.setDestination(folders.path(u"to"));
        scene.saveSchedule(u"Often", BackupScene::kEveryMinutes);
        often = scene.idOfRow(0);
    }
    BackupScene scene(std::nullopt);
    // Stands for a run that was cut off: the schedule is still listed as due. As it asks nothing,
    // it is made as soon as the task is opened, and it leaves no pane and no box.
    scene.store(u"DueSchedules", format(u"%d,", often));
    scene.select(kArchiveTaskClass);
    EXPECT_TRUE(scene.comesTo([&] { return exists(folders.host() / "to/All files/file"); }));
    EXPECT_EQ(scene.ended(), DLG_None);
    EXPECT_THAT(scene.boxes.take(), IsEmpty());
}

TEST(Restart, MakesUpForMissedRuns) {
    const TemporaryFolder folders;
    folders.write("from/file", "content");
    {
        BackupScene scene;
        scene.chooseSource(folders.host() / "from");
        for (const auto& [name, often] :
             {std::pair(u"day", BackupScene::kDaily), {u"often", BackupScene::kEveryMinutes}}) {
            fs::create_directory(toHostPath(folders.path(name)));
            scene.setDestination(folders.path(name));
            scene.saveSchedule(name, often);
        }
    }
    // Thirty hours ahead, in the steps of a file time: 30 * 3600 seconds times the steps of one
    // second. That is more than a day and more than one short interval, so both schedules have
    // missed a run.
    setTestTime(GetSystemTimeAsFileTime() + 30 * 3600 * kFileTimeStepsPerSecond);
    BackupScene scene(std::nullopt);
    scene.boxes.willPress({IDYES, IDYES});
    const auto isMade = [&](const char* backup) {
        return exists(folders.host() / backup / "All files/file");
    };
    // The unattended one is made up for without anybody coming to the task, the daily one after
    // its user has come and agreed.
    EXPECT_TRUE(scene.comesTo([&] { return isMade("often"); }));
    scene.select(kArchiveTaskClass);
    EXPECT_TRUE(scene.comesTo([&] { return isMade("day"); }));
}

TEST(Restart, InAnotherLanguageBeginsNoSecondCopy) {
    const TemporaryFolder folders;
    folders.write("from/file", "first");
    fs::create_directory(folders.host() / "to");
    const plugin::PluginSetting<std::u16string> known{u"BackupDestinationFolders"};
    std::u16string kept;
    for (const char16_t* const language : {u"ENU", u"DEU"}) {
        BackupScene scene(kArchiveTaskClass, language);
        // Hands on the record that the first start has left about the folders in the destination.
        // With it the German start recognises "All files" as the copy of this source, and goes on
        // there instead of beginning "Alle Dateien".
        scene.store(known.name, kept);
        scene.chooseSource(folders.host() / "from");
        scene.setDestination(folders.path(u"to"));
        EXPECT_EQ(scene.backUp(), DLG_Complete) << scene.paneText();
        kept = scene.taskHost(kArchiveWindow).get(known);
    }
    EXPECT_FALSE(exists(folders.host() / "to/Alle Dateien"));
    EXPECT_TRUE(exists(folders.host() / "to/All files/file"));
}

struct German : BackupScene {
    German() : BackupScene(kArchiveTaskClass, u"DEU") {}
};

TEST_F(German, StoresItsOptionsOnlyWithOK) {
    using Page = BackupOptionPage;
    constexpr int kRestoreDefaults = 102;
    choose(kEveryMinutes);
    keep("backup-german");
    EXPECT_FALSE(IsWindowEnabled(control(u"scheduler.delete.button")));
    // Goes through the options dialog in the same way twice and leaves it by the given button.
    // After Cancel there must be no trace of it, so the second pass finds the same state as the
    // first and can expect the same.
    const auto edit = [&](int button) {
        boxes.will([&, button](HWND dialog) {
            launcher.desktop.then([&, dialog, button] {
                const TreeView tree(GetDlgItem(dialog, kTree));
                SetFocus(tree);
                launcher.desktop.tap(VK_HOME);
                const auto page = [&] { return HWND::from(tree.itemParam(tree.selection())); };
                // Walks down the tree until the selected page has the wanted check box, at most 20
                // rows, so that a missing page ends in a failed check and not in an endless loop.
                for (int row = 0; row < 20 && !GetDlgItem(page(), Page::kVerify); ++row)
                    launcher.desktop.tap(VK_DOWN);
                EXPECT_TRUE(IsDlgButtonChecked(page(), Page::kVerify));
                click(GetDlgItem(page(), Page::kAsInSource));
                // "xyz" and ".XYZ" mean the same and give one entry, "a/b" and an empty text give
                // none, and the last is split at its separators. The list therefore begins with
                // .xyz, .abc and .d, as the row shows at the end.
                for (const char16_t* typed : {u"xyz", u".XYZ", u"a/b", u"", u"*.abc; d,E"}) {
                    SetDlgItemText(page(), Page::kNewExtension, typed);
                    click(GetDlgItem(page(), Page::kAdd));
                }
                const HWND remove = GetDlgItem(page(), Page::kDelete);
                EXPECT_FALSE(IsWindowEnabled(remove));
                SetDlgItemText(page(), Page::kNewExtension, u"zzz");
                click(GetDlgItem(page(), Page::kAdd));
                const ListView extensions(GetDlgItem(page(), Page::kExtensions));
                // Selects the entry added last, "zzz", and removes it. The button is enabled just
                // as long as something is selected, which is checked before and after.
                extensions.setItemState(extensions.itemCount() - 1, LVIS_SELECTED, LVIS_SELECTED);
                click(remove);
                EXPECT_FALSE(IsWindowEnabled(remove));
                SetDlgItemText(page(), Page::kNewExtension, u"def");
                keep("backup-options", dialog);
                // That takes neither the user's kinds of files nor the layout of their backups.
                click(GetDlgItem(dialog, kRestoreDefaults));
                click(GetDlgItem(dialog, button));
            });
        });
        click(u"options.btn");
    };
    edit(IDCANCEL);
    // Seven rows are the fixed kinds. The eighth, for the user's own, appears only after OK.
    EXPECT_EQ(rows(u"archiveTask.listView").size(), 7u);
    edit(IDOK);
    EXPECT_EQ(rows(u"archiveTask.listView").back(), "Eigene Arten | .xyz .abc .d …");
    // The layout chosen by kAsInSource, stored although the defaults were restored after that
    // choice.
    EXPECT_EQ(storedNumber(u"ArchiveFileOption"), 32);
}

}  // namespace
}  // namespace tovan::ferrow
