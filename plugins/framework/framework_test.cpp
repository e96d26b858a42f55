/*
 * Tests the helpers by themselves, the hooks of a sample task, and whole recordings in the
 * launcher with a simulated recorder. The fixture Recording makes a playlist task with one file
 * and an EngineRun for it; record begins and starts that run and returns the pane that is left,
 * while ends collects how the runs ended. Tests steer the drive by its faults and answer message
 * boxes through boxes. Where they add a drive, they settle and empty the boxes first, so that
 * later comparisons see only what the run itself has shown.
 */
#include <gmock/gmock.h>

#include <latch>
#include <thread>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/tasks/task_properties.h"
#include "launcher/testing/scripted_plugin.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/format.h"
#include "platform/com/activation.h"
#include "plugins/framework/disk_question.h"
#include "plugins/framework/engine_run.h"
#include "plugins/framework/far_east_text.h"
#include "plugins/framework/file_names.h"
#include "plugins/framework/files.h"
#include "plugins/framework/own_image.h"
#include "plugins/framework/plugin_task.h"
#include "plugins/framework/plugin_wnd_entry.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::plugin {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

TEST(Helpers, TellLettersOfTheFarEastFromOthers) {
    // The last text is a single ideograph outside the basic plane. UTF-16 stores it as two units,
    // and its high surrogate D842 falls into the block from D840 to D8BF.
    for (const auto* text : {u"a夏", u"なつ", u"여름", u"ฤดู", u"𠮷"}) {
        EXPECT_TRUE(HasDBCSLeadByte(text)) << toUtf8(text);
    }
    // The note is a surrogate pair as well, but it begins with D83C, just below that block. The
    // dash and the curly quotes, 2013 to 201D, lie in the gap between 11FF and 2E80.
    for (const auto* text : {u"", u"Été", u"Лето", u"“a” – 🎵"}) {
        EXPECT_FALSE(HasDBCSLeadByte(text)) << toUtf8(text);
    }
}

// The long name is measured in UTF-8: 125 letters of two bytes and the four of .mp3 make 254, and
// one more letter would make 256. The extension survives, and the letters before it are cut.
TEST(Helpers, CutNamesOnlyAndCountMissingRoom) {
    // The only dot is in the folder's name. Cutting at the last dot of the whole path would leave
    // C:\a here.
    EXPECT_EQ(RemoveFileExtension(u"C:\\a.b\\song"), u"C:\\a.b\\song");
    EXPECT_EQ(GetFileExtension(u"C:\\a.b\\song"), u"");
    EXPECT_EQ(GetFileExtension(u"C:\\a.b\\song.flac"), u"flac");
    // Invalid characters are dropped and not replaced, so A/B becomes AB, and the line break
    // leaves just the space that follows it.
    EXPECT_EQ(RemoveInvalidFileNameChars(u"A/B: who?\n <1>.mp3"), u"AB who 1.mp3");
    // Two bytes each, and a name has at most 255.
    EXPECT_EQ(RemoveInvalidFileNameChars(std::u16string(200, u'ü') + u".mp3"),
              std::u16string(125, u'ü') + u".mp3");

    LONG missing = 0;
    EXPECT_TRUE(HasFreeDiskSpace(TemporaryFolder().path(u""), 0, &missing));
    // A folder that cannot be asked counts as having 0 bytes free, so the whole amount is missing.
    // In bytes it exceeds 32 bits, which makes a calculation in LONG show up as a wrong number.
    EXPECT_FALSE(HasFreeDiskSpace(u"Q:\\none", 3'000'000, &missing));
    EXPECT_EQ(missing, 3'000'000);
}

// Has just enough hooks to show which answers reach the launcher: it refuses to close, returns 42
// for command 1, and records what it hears about its options.
class SampleTask final : public PluginTask<IUnknown> {
  public:
    static constexpr GUID kClassId = "{5A3F0021-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;

    SampleTask() : PluginTask(kClassId) {}
    HRESULT ExecCmd(CmdType, const VARIANT&, LONG*) override { return S_OK; }

    std::vector<bool> optionsSaved;

  private:
    std::u16string_view windowClassName() const override { return u"Sample"; }
    const MessageMap& messages() const override {
        static const MessageMap map{onCommand(1, &SampleTask::OnFirst)};
        return map;
    }
    LRESULT OnFirst() { return 42; }
    void OnOptionsClosed(bool saved) override { optionsSaved.push_back(saved); }
    bool OnQueryClose() override { return false; }
};

// One class serves two ids. The entry without an id belongs to the class's own, which the task has
// from its constructor; after SetTaskID the other entry supplies the name.
TEST(Task, KnowsItsWindowAndAnswersByItsHooks) {
    constexpr GUID kSecond = "{5A3F0022-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid;
    const PluginWndEntry<SampleTask> usual(u"Copy");
    const PluginWndEntry<SampleTask> second(kSecond, u"CopyInAudio");
    const auto task = makeObject<SampleTask>();
    EXPECT_EQ(task->taskWindowName(), u"Copy");
    task->SetTaskID(kSecond);
    EXPECT_EQ(task->taskWindowName(), u"CopyInAudio");

    const auto answer = [&](TaskNotifyType type, const VARIANT& data = {}) {
        // The 7 marks a result that nobody has written, which tells a notification without an
        // answer from one answered with 0 or 1.
        LONG result = 7;
        task->NotifyTask(type, data, &result);
        return result;
    };
    EXPECT_EQ(answer(TNT_QueryClose), 0);
    EXPECT_EQ(answer(TNT_CanSaveTasks), 1);
    EXPECT_EQ(answer(TNT_OptionsClosed, true), 7);
    // The number 1 is not the boolean true, so the hook hears of options that were not saved.
    answer(TNT_OptionsClosed, LONG{1});
    EXPECT_THAT(task->optionsSaved, ElementsAre(true, false));

    for (const WPARAM command : {1, 2}) {
        LRESULT result = 0;
        // Has no value yet: ProcessPluginWndMsg must also write it for command 2, which the
        // message map does not contain.
        VARIANT_BOOL processed;
        task->ProcessPluginWndMsg({}, {}, WM_COMMAND, command, 0, &result, &processed);
        EXPECT_EQ(processed ? result : -1, command == 1 ? 42 : -1);
    }
}

// A base class and not a member of Recording, because bases are constructed first and in their
// order. PluginScene's constructor is given the id of a scripted task, so scripted must exist by
// then.
struct WithPlugin {
    launcher::ScriptedPlugin scripted;
};

/// Records a data disc in the name of a task that does nothing itself.
class Recording : private WithPlugin, public PluginScene {
  protected:
    Recording() : PluginScene({.task = scripted[u"burn"].id}) {
        CheckError(CoCreateInstance(Ostrel::kPlaylistTaskQv, &task));
        launcher.folder.write("song.mp3", std::string(3'000'000, 'x'));
        task->AddFilter(u".mp3");
        CheckError(task->AddItem(u"song.mp3", launcher.folder.path(u"song.mp3"), 0));
        run.emplace(host, task.get(),
                    RunScript{.records = true,
                              .prompt = {.noWritableMedia = u"none", .advice = u"Take a new one."},
                              .progress = [](const Progress&) { return ProgressText{u"Writing"}; },
                              .completion = [] { return Completion{u"Ready."}; },
                              .ended = [this](Outcome outcome) { ends.push_back(outcome); }});
    }

    // When begin refuses, nothing is started, and finish just reports the pane that is there:
    // DLG_None for a missing drive.
    DialogType record(std::u16string_view path) {
        if (run->begin(findDrive(*launcher.suite().GetEngine(), path))) run->start(SDTT_Write);
        return finish();
    }

    const TaskHost host = taskHost(u"burn");
    ComPtr<Ostrel::IPlaylistTaskQv> task;
    std::vector<Outcome> ends;
    // Declared last and so destroyed first: it was given the task's plain pointer, and its
    // callback writes to ends.
    std::optional<EngineRun<Ostrel>> run;
};

// A single EngineRun goes through a missing drive, a write error, a cancel and a success. Each
// must add exactly one outcome to ends, and none may keep the next from working.
TEST_F(Recording, EndsOnceWhateverHappensAndTheNextOneWorks) {
    EXPECT_EQ(record(u"Q:\\"), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("The drive for this task is not connected")));

    setFaults({.writeErrorAfter = 100});
    EXPECT_EQ(record(launcher.drivePath()), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("disc image could not be finished"));
    // Only the start is compared, since the number of the block follows.
    EXPECT_THAT(toUtf8(ui().errorPane().GetString(launcher::error_prop::kAdvancedText)),
                StartsWith("It failed while writing.\r\nReason: the drive could not write\r\n"
                           "Drive: Disc Image Recorder\r\nBlock "));

    // A drive that stalls keeps the run in its writing step until the cancel arrives.
    setFaults({.stallsAfter = 100});
    ASSERT_TRUE(run->begin(findDrive(*launcher.suite().GetEngine(), launcher.drivePath())));
    run->start(SDTT_Write);
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Writing"); }));
    cancel();
    EXPECT_EQ(finish(), DLG_None);
    // The first box asks whether to stop, the second tells what came of it.
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("No disc image will"), HasSubstr("no disc image was")));

    setFaults({});
    EXPECT_EQ(record(launcher.drivePath()), DLG_Complete);
    EXPECT_THAT(paneText(), testing::ContainsRegex("Ready.\nSaved as [~/]"));
    EXPECT_THAT(ends, ElementsAre(Outcome::failed, Outcome::failed, Outcome::cancelled,
                                  Outcome::completed));
}

TEST_F(Recording, HasAPaneWithCancelFromItsBeginToItsResult) {
    const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
    const auto isUp = [&] { return pane() == DLG_Progress; };
    // Plays a slow disk: the question waits on a latch that a timer of this thread's window
    // releases, so it can only end well if messages are handled during the wait. The latch is
    // shared with the question's function, which may still hold it when await has returned.
    const auto wait = [&] {
        const auto disk = std::make_shared<std::latch>(1);
        MessageWindow wakes;
        wakes.later(1000, [&] { disk->count_down(); });
        return DiskQuestion(host).await([=] { return disk->wait(), true; });
    };
    // One wait after the other, and no gap through which a click could fall.
    ASSERT_TRUE(run->begin(drive));
    EXPECT_TRUE(wait());
    EXPECT_TRUE(isUp());
    // Comes while nothing is waiting. The click must be remembered all the same, so that the next
    // wait gives up at once and start returns E_ABORT.
    click(u"actionCancel.btn");
    EXPECT_FALSE(wait()) << "the user has given up before";
    EXPECT_EQ(run->start(SDTT_Write), E_ABORT);
    EXPECT_EQ(pane(), DLG_None);

    // What the engine waits for behind a question, it waits for in sight.
    ASSERT_TRUE(run->begin(drive));
    // This start runs a function in place of a disc task. Its question is answered with Yes, and
    // the wait after it must show in the pane and offer a cancel. The function then returns an
    // error, yet the run has to end as cancelled, since the user stopped it first.
    run->start([&] {
        run->ask([&] {
            boxes.willPress({IDYES});
            host.messageBox(u"Replace it?", MB_YESNO);
        });
        EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for "); }));
        click(u"actionCancel.btn");
        EXPECT_TRUE(comesTo([&] { return host.panes().isAborted(); }));
        return task_error::discRefused;
    });
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(ends, ElementsAre(Outcome::cancelled, Outcome::cancelled));
}

TEST_F(Recording, GivesItsPlaceToItsResultWithoutAMomentOfRest) {
    // Notes the pane at each change of a property and skips repeats. A moment without a pane
    // between progress and result would add a DLG_None in the middle of the list.
    struct Panes : launcher::PropChangeListener {
        explicit Panes(std::function<DialogType()> pane) : pane(std::move(pane)) {}
        void OnPropChange(launcher::NotifierType, const GUID&, launcher::PropBag&,
                          launcher::PropertyId) override {
            if (seen.empty() || seen.back() != pane()) seen.push_back(pane());
        }
        const std::function<DialogType()> pane;
        std::vector<DialogType> seen;
    };
    const auto panesOfRun = [&] {
        // Takes away the result of the run before, or the second list would begin with
        // DLG_Complete.
        host.panes().hide();
        Panes panes([this] { return pane(); });
        const auto listening = launcher.tasks().AddPropChangeListener(panes);
        record(launcher.drivePath());
        return panes.seen;
    };
    EXPECT_THAT(panesOfRun(), ElementsAre(DLG_None, DLG_Progress, DLG_Complete));
    setFaults({.writeErrorAfter = 100});
    EXPECT_THAT(panesOfRun(), ElementsAre(DLG_None, DLG_Progress, DLG_Error));
}

TEST_F(Recording, ADiscIsSpoiltFromItsFirstBlockOn) {
    // A simulated drive that passes for a real one, so that the messages speak of a disc and not
    // of a disc image.
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    const auto drive = findDrive(*launcher.suite().GetEngine(),
                                 qv(library::letter, unit) + std::u16string(u":\\"));
    settle();
    boxes.take();
    // The three cases stop at different costs. While another drive writes, this disc has not been
    // touched and stays unchanged. After the stall it has been written to: a CD-R is left
    // incomplete, whereas a CD-RW ends up blank and usable.
    const struct {
        recorder::SimulatedFaults faults;
        std::string step;
        bool isSpoilt;
        std::string question;
        std::string end;
        recorder::Medium medium = recorder::Medium::cdR;
    } cases[] = {
        {{.otherWrites = true},
         "Waiting for the other drive",
         false,
         "stay as they are.",
         "The disc is unchanged."},
        {{.stallsAfter = 100}, "Writing", true, "may be unusable", "the disc is incomplete"},
        {{.stallsAfter = 100},
         "Writing",
         true,
         "unless it is rewritable",
         "The disc is blank and can be used.",
         recorder::Medium::cdRw},
    };
    for (const auto& [faults, step, isSpoilt, question, end, medium] : cases) {
        ASSERT_EQ(qv(library::insertDisc, unit, recorder::SimulatedDisc{medium}),
                  recorder::Result::done);
        settle();
        qv(library::setFaults, unit, faults);
        ASSERT_TRUE(run->begin(drive));
        ASSERT_EQ(run->start(SDTT_Write), S_OK);
        // Text and flag must both have arrived before the cancel, since the question it brings
        // depends on whether the disc is already being written.
        ASSERT_TRUE(comesTo([&] {
            return paneText().find(step) != std::string::npos &&
                   ui().progressPane().hasFlag(PSFT_WritesDisc) == isSpoilt;
        }));
        cancel();
        EXPECT_EQ(finish(), DLG_None);
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr(question), HasSubstr(end)));
    }

    // The error comes at the very start of writing. A CD-R may be lost even so, while the
    // rewritable disc is blank again and can be used.
    qv(library::setFaults, unit, recorder::SimulatedFaults{.writeErrorAfter = 0});
    for (const auto& [medium, end] :
         {std::pair(recorder::Medium::cdR, "may now be unusable"),
          std::pair(recorder::Medium::cdRw,
                    "could not write to this disc. The disc is blank and can be used.")}) {
        // Each round needs a fresh disc, because the one before has been used up by the failure.
        ASSERT_EQ(qv(library::insertDisc, unit, recorder::SimulatedDisc{medium}),
                  recorder::Result::done);
        settle();
        EXPECT_EQ(record(valueOf(drive, &Ostrel::IDriveQv::get_Path).str()), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr(end));
    }
}

TEST_F(Recording, SaysWhatItsDiscNeedsAfterAStop) {
    launcher.add({.passesForReal = true});
    // No EngineRun takes part here. The test sets the running state and the pane by hand, which is
    // why it also has to take both back at the end.
    host.set(TPBT_Running, true);
    host.panes().showProgress({u"Writing"});
    settle();
    cancel();
    boxes.take();
    ProgressText step;
    const Progress progress{.phase = JobPhase::withdrawing};
    tellWorkBesideWriting(host, progress, DiscFate::begun, step);
    // The same step is shown under two rules. With the plain flag for writing, the sentence about
    // a blank disc must be absent; with the rule that stopRule derives for a disc being withdrawn,
    // it must be there.
    for (const auto& [rule, isTold] : {std::pair(PSFT_WritesDisc, false),
                                       std::pair(stopRule(progress, DiscFate::begun), true)}) {
        host.panes().setStopRule(rule);
        host.panes().showProgress(step);
        settle();
        EXPECT_EQ(ui().progressPane().step(), u"Stopping");
        EXPECT_EQ(paneText().find("until it is blank again") != std::string::npos, isTold);
    }
    host.panes().hide();
    host.set(TPBT_Running, false);
}

TEST_F(Recording, IsNotStoppedOnceItsDiscIsBeingClosed) {
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    const auto drive = findDrive(*launcher.suite().GetEngine(),
                                 qv(library::letter, unit) + std::u16string(u":\\"));
    settle();
    boxes.take();
    const auto isClosing = [&] {
        return paneText() == "Finishing\nLeave the disc in the drive. This cannot be stopped." &&
               ui().progressPane().hasFlag(PSFT_DisableCancel);
    };
    // Holds the run in its writing step, so that the click below still brings up the question
    // whether to stop.
    qv(library::setFaults, unit, recorder::SimulatedFaults{.stallsAfter = 100});
    ASSERT_TRUE(run->begin(drive));
    ASSERT_EQ(run->start(SDTT_Write), S_OK);
    ASSERT_TRUE(comesTo([&] { return ui().progressPane().hasFlag(PSFT_WritesDisc); }));
    // Nobody answers: the question goes away.
    boxes.will([&](HWND) {
        // Lets the drive go on from its stall to the closing and then stay there, which leaves
        // time to see the pane change while the question is open.
        qv(library::setFaults, unit, recorder::SimulatedFaults{.closesForEver = true});
        EXPECT_TRUE(comesTo(isClosing));
    });
    click(u"actionCancel.btn");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("may be unusable")));

    // One that was agreed to just before comes too late.
    run->cancel();
    // Lifts the endless closing, or finish would have nothing to wait for. The late cancel must
    // neither change the result nor bring up another box.
    qv(library::setFaults, unit, recorder::SimulatedFaults());
    EXPECT_EQ(finish(), DLG_Complete);
    EXPECT_EQ(fateOfDisc(task.get()), DiscFate::complete);
    EXPECT_THAT(boxes.take(), ElementsAre());
}

TEST_F(Recording, BeginsOnNoDiscWhileItsUserDecidesWhetherToStop) {
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    const auto drive = findDrive(*launcher.suite().GetEngine(),
                                 qv(library::letter, unit) + std::u16string(u":\\"));
    settle();
    boxes.take();
    for (const int answer : {IDYES, IDNO}) {
        // Another drive's writing makes this run wait before its first block, so the question
        // comes up while the disc is still unchanged.
        qv(library::setFaults, unit, recorder::SimulatedFaults{.otherWrites = true});
        ASSERT_TRUE(run->begin(drive));
        ASSERT_EQ(run->start(SDTT_Write), S_OK);
        const auto waits = [&] { return paneText().find("Waiting for the") != std::string::npos; };
        ASSERT_TRUE(comesTo(waits));
        boxes.will([&](HWND question) {
            // The way is free now, with the question still open. The recording must hold back
            // until the user has answered.
            qv(library::setFaults, unit, recorder::SimulatedFaults());
            EXPECT_TRUE(comesTo([&] { return !waits(); }));
            // Ten rounds of 20 ms and a pump give a recording that started too early the time to
            // change the disc's fate, which is checked next.
            for (int step = 0; step < 10; ++step) {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                MessageLoop::pump(250);
            }
            EXPECT_EQ(fateOfDisc(task.get()), DiscFate::unchanged);
            EXPECT_EQ(pane(), DLG_Progress);
            // Yes leaves the disc as it was; No lets the held recording run to its end.
            PostMessage(question, WM_COMMAND, static_cast<WPARAM>(answer));
        });
        click(u"actionCancel.btn");
        EXPECT_EQ(finish(), answer == IDYES ? DLG_None : DLG_Complete);
        EXPECT_EQ(fateOfDisc(task.get()),
                  answer == IDYES ? DiscFate::unchanged : DiscFate::complete);
    }
    // Yes brings the question and then a message, No only the question, which makes three boxes
    // for the two rounds.
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("stay as they are"), HasSubstr("The disc is unchanged."),
                            HasSubstr("stay as they are")));
}

TEST_F(Recording, TellsOfAStopDuringThePreparation) {
    ASSERT_TRUE(run->begin(findDrive(*launcher.suite().GetEngine(), launcher.drivePath())));
    EXPECT_TRUE(comesTo([&] {
        // Called again and again until the pane names the file as what is being waited for in
        // place of the step.
        run->showStep({u"Checking"}, 0, 90, u"/srv/nas/song.mp3");
        return paneText().starts_with("Waiting for /srv/nas/song.mp3");
    }));
    EXPECT_EQ(ui().progressPane().GetLong(launcher::progress_prop::kSecondsRemaining), 0)
        << "nobody knows how long a disk takes";
    run->showStep({u"Checking"});
    EXPECT_THAT(paneText(), StartsWith("Checking"));
    settle();
    cancel();
    ASSERT_TRUE(run->showStep({u"Checking"}));
    boxes.will([&](HWND box) {
        EXPECT_TRUE(ui().GetBool(TPBT_Running)) << "the launcher could end under the box";
        PostMessage(box, WM_CLOSE);
    });
    // The code is that of a refused disc, but the user had agreed to stop, so the second box
    // speaks of a stop. The run counts as going on until that box is closed.
    run->fail(task_error::discRefused);
    EXPECT_FALSE(ui().GetBool(TPBT_Running));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("stay as they are"), HasSubstr("was stopped")));
}

TEST_F(Recording, TheQuestionWhetherToStopGoesWithTheRun) {
    host.set(TPBT_Running, true);
    host.panes().showProgress({u"Recording"});
    settle();
    bool wasLeftOpen = false;
    boxes.will([&](HWND question) {
        // The run ends while the question is still open, which leaves it nothing to ask about.
        host.panes().showComplete({u"Ready."});
        launcher.desktop.then([&] { settle(); });
        // Looks only after the launcher has settled. Should the question still be there, the No
        // closes it, so that the test fails instead of hanging.
        launcher.desktop.then([&, question] {
            wasLeftOpen = IsWindowVisible(question);
            PostMessage(question, WM_COMMAND, IDNO);
        });
    });
    click(u"actionCancel.btn");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("stop this task")));
    EXPECT_FALSE(wasLeftOpen);
    EXPECT_EQ(pane(), DLG_Complete);
    host.set(TPBT_Running, false);
}

TEST_F(Recording, NamesTheButtonsOfOneQuestion) {
    std::vector<std::u16string> names;
    const auto read = [&](HWND box) {
        names.push_back(GetDlgItemText(box, IDYES) + GetDlgItemText(box, IDNO));
        PostMessage(box, WM_COMMAND, IDYES);
    };
    // The launcher's verb renames both buttons, a single word of one's own only the first, and
    // empty verbs none. Coming last, the empty ones also show that names do not stay behind for
    // the next box.
    for (const Verbs& verbs : {host.verbs(hub_text::kVerbErase), Verbs{u"Eat"}, Verbs{}}) {
        boxes.will(read);
        EXPECT_EQ(host.messageBox(u"Well?", MB_YESNO, verbs), IDYES);
    }
    EXPECT_THAT(names, ElementsAre(u"&EraseCancel", u"Eat&No", u"&Yes&No"));
}

TEST_F(Recording, AsksForADiscAndIsSilentOnlyWhenTheUserGivesUp) {
    const std::u16string drive = qv(library::letter, launcher.add()) + std::u16string(u":\\");
    settle();
    // Uses up the disc, so that the second recording finds none it can write to and has to ask.
    // The box then names the media and ends with the advice from the RunScript.
    ASSERT_EQ(record(drive), DLG_Complete);
    EXPECT_EQ(record(drive), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("CD-R, "), HasSubstr("a new one."))));

    run->fail(E_ACCESSDENIED);
    EXPECT_EQ(pane(), DLG_Error);
    EXPECT_THAT(toUtf8(ui().errorPane().GetString(launcher::error_prop::kAdvancedText)),
                HasSubstr("0x80070005"));
    const auto hasDetails = [&] {
        return (ui().errorPane().GetLong(launcher::error_prop::kFlags) & EFT_ShowAdvanced) != 0;
    };
    // Both failures ask for the same buttons and differ in their code alone, which decides whether
    // the details are offered.
    for (const auto& [code, isKnown] :
         {std::pair(E_ACCESSDENIED, true), std::pair(task_error::jobFailed, false)}) {
        run->fail(Failure{.text = u"It failed: " + format(u"%d", code),
                          .buttons = Failure::kMayRetryWithDetails,
                          .code = code});
        EXPECT_EQ(hasDetails(), isKnown) << "a number alone tells nobody anything";
    }
    // Five outcomes: the two recordings, the second of them given up at the question, and the
    // three calls of fail, which count even without a begin.
    EXPECT_THAT(ends, ElementsAre(Outcome::completed, Outcome::cancelled, Outcome::failed,
                                  Outcome::failed, Outcome::failed));
}

TEST_F(Recording, TellsAnImageThatIsGoneFromOneWhoseDiskIs) {
    const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
    OwnImage image(host);
    // The first path lies below a mount folder that does not exist, so its disk is to blame. The
    // folder of the second exists and only the file is missing.
    for (const auto& [path, why] :
         {std::pair(fromHostPath("/media/nobody/STICK/a.iso"), "its disk was disconnected"),
          std::pair(launcher.folder.path(u"a.iso"), "is not there any more")}) {
        image.set(path);
        const auto whyNot = image.putIn(drive.get());
        ASSERT_TRUE(whyNot);
        EXPECT_THAT(toUtf8(whyNot->failure.text), HasSubstr(why));
    }
}

TEST_F(Recording, HasWordsForDrivesSpeedsAndFiles) {
    const auto media = [&](MediaPhysicalType writes, MediaPhysicalType blank) {
        return toUtf8(DescribeWritableMedia(host, {.writes = writes, .blankDisc = blank}, u"none"));
    };
    EXPECT_THAT(media(MPT_CDRW | MPT_DVDPR, MPT_None), EndsWith(": CD-RW, DVD+R"));
    // The blank disc is of a kind that the drive does not write, and the text must name that kind
    // instead of only listing what would fit.
    EXPECT_THAT(media(MPT_DVDPR, MPT_DVDMR), HasSubstr("cannot record DVD-R"));
    EXPECT_THAT(media(MPT_DVDMRW, MPT_DVDPR9), HasSubstr("cannot record DVD+R"));
    EXPECT_THAT(media(MPT_None, MPT_None), EndsWith(": none"));
    // Who needs a CD reads of no others, unless the drive records none.
    for (const auto& [writes, listed] : {std::pair(MPT_CDR | MPT_CDRW | MPT_DVDPR, ": CD-R, CD-RW"),
                                         {MPT_DVDPR | MPT_BDR, ": DVD+R, BD-R"}})
        EXPECT_THAT(
            toUtf8(DescribeWritableMedia(host, {.writes = writes}, u"none", MPT_CDR | MPT_CDRW)),
            EndsWith(listed));

    EXPECT_EQ(speedLines(host, {}), u"\nSpeed: not known yet");
    // Speeds are given in hundredths: 1205 reads 12.05x, while 1600 drops its last zero and reads
    // 16.0x. For an image the lines are left out, even with a speed chosen.
    EXPECT_EQ(speedLines(host, {.currentSpeed = 1205, .targetSpeed = 1600}),
              u"\nChosen speed: 16.0x\nSpeed: 12.05x");
    EXPECT_EQ(speedLines(host, {.targetSpeed = 5200, .form = DiscForm::image}), u"");
    EXPECT_THAT(toUtf8(commonFailure(host, task_error::notBlank, {}, DiscFate::unchanged)->text),
                AllOf(HasSubstr("disc was changed"), HasSubstr("left as it is")));
    // Who only reads a disc need not fear for it.
    for (const HRESULT reason : {task_error::driveGone, task_error::discGone})
        EXPECT_THAT(toUtf8(commonFailure(host, reason, {.form = DiscForm::real}, {})->text),
                    HasSubstr("The disc is unchanged."));
    // An erase that has failed halfway costs its content, whatever was the matter.
    for (const HRESULT reason : {task_error::driveGone, task_error::discGone,
                                 task_error::writeFailed, task_error::eraseFailed})
        EXPECT_THAT(toUtf8(commonFailure(host, reason, {}, DiscFate::erasing)->text),
                    HasSubstr("probably lost"));
    // Only some texts have wording of their own for images; the others must come back the same as
    // for a disc.
    const PluginHost ofImages = host.about(DiscForm::image);
    EXPECT_EQ(ofImages.hubText(hub_text::kDiscReady), u"Your disc image is ready.");
    EXPECT_EQ(ofImages.hubText(hub_text::kRecording), host.hubText(hub_text::kRecording));
    // Goes through the values from 0 to FET_DamagedAudioFile, so a type in between without words
    // is noticed. One added after it is covered only when this bound moves along.
    for (LONG reason = 0; reason <= FET_DamagedAudioFile; ++reason) {
        EXPECT_NE(fileErrorText(host, FileErrorType{reason}), u"");
    }
}

}  // namespace
}  // namespace tovan::plugin
