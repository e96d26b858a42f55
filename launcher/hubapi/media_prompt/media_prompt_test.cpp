/*
 * Checks how the launcher asks for a disc, at two levels. The MediaRequest and EraseOffer tests
 * call text functions on situations built by hand and need only the suite's strings. The
 * MediaPrompt tests run a whole launcher with a simulated recorder, and a BoxReader plays the
 * user. Its reactions are queued before the prompt is called, since the prompt returns only when
 * its boxes have been answered; take() then gives what the boxes said, in order.
 */
#include "launcher/hubapi/media_prompt/media_prompt.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/medium_texts.h"
#include "launcher/hubapi/media_prompt/erase_offer.h"
#include "launcher/hubapi/media_prompt/media_request.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/suite_texts.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

using namespace text;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// Builds the expected text from the same string resources that the code under test loads, so a
// test checks which text is chosen and what is inserted, not how it is worded.
template <class... Inserts>
std::u16string say(int id, Inserts... inserts) {
    return FormatMessage(LoadResString(id), {inserts...});
}

// A drive that has answered about its disc and has no plug-in text and no size to meet. A test
// about one of those sets it afterwards.
MediaSituation situation(NeedMediaType needed, const InsertedDisc& disc) {
    return {.needed = needed,
            .driveDescription = u"D:",
            .recordableMedia = MediaPhysicalType{2566},
            .discExamined = true,
            .disc = disc};
}

// A recorded disc whose flags follow from its type. What is neither CD nor Blu-ray counts as a
// DVD, even MPT_None, so the row with MPT_None below is a valid disc of unknown type.
InsertedDisc written(MediaPhysicalType type) {
    const bool bluRay = type & (MPT_BDR | MPT_BDRE);
    const bool cd = type & (MPT_CDR | MPT_CDRW);
    return {.valid = true,
            .erasable = (type & (MPT_CDRW | MPT_DVDMRW | MPT_DVDPRW | MPT_BDRE)) != 0,
            .cd = cd,
            .dvd = !cd && !bluRay,
            .bluRay = bluRay,
            .logicalType = MLT_Data,
            .physicalType = type};
}

TEST(MediaRequest, ABlankDiscIsAskedForByItsKind) {
    const SuiteTexts texts;
    // kOtherKind expects the disc to be called unsuitable, kSameKind expects it to be called not
    // blank, and kErase expects an offer to erase instead of any request, so those rows have no
    // text.
    enum Outcome { kOtherKind, kSameKind, kErase };
    // The kind goes in before the drive, in the order in which blankRequest passes them.
    const auto named = [](int id, const char16_t* kind) { return say(id, kind, u"D:"); };
    // Some rows pin down the order of the rules. A DVD+RW does not serve NMT_DVDPlus | NMT_DVDAO,
    // because the write-once rule comes before the one that accepts rewritable discs. NMT_DVDR
    // with a DVD-RW in the drive names no kind, and NMT_AUDIO fits no rule at all, so both end at
    // kInsertOtherKind.
    const std::tuple<NeedMediaType, MediaPhysicalType, Outcome, std::u16string> cases[] = {
        {NMT_DISC | NMT_CD, MPT_DVDPR, kSameKind, say(kInsertBlankDisc, u"D:")},
        {NMT_DISC, MPT_None, kSameKind, say(kInsertBlankDisc, u"D:")},
        {NMT_CD, MPT_CDRW, kErase, {}},
        {NMT_CD, MPT_BDRE, kOtherKind, say(kInsertBlankCd, u"D:")},
        {NMT_DVD9 | NMT_DVDPlus, MPT_DVDPRW, kOtherKind, say(kInsertDoubleLayerPlus, u"D:")},
        {NMT_DVD | NMT_RW, MPT_DVDMR, kOtherKind, named(kInsertBlankOrErasable, u"DVD RW")},
        {NMT_DVDPlus | NMT_DVDAO, MPT_DVDPRW, kOtherKind, named(kInsertWriteOnce, u"DVD+R")},
        {NMT_DVDPlus, MPT_DVDPR, kSameKind, named(kInsertBlankOrErasable, u"DVD+R/RW")},
        {NMT_DVDPlus | NMT_RW, MPT_DVDMRW, kOtherKind, named(kInsertBlankOrErasable, u"DVD+RW")},
        {NMT_DVDMinus | NMT_RW, MPT_DVDMRW, kErase, {}},
        {NMT_DVDR | NMT_DVDPR, MPT_DVDPR, kSameKind, named(kInsertWriteOnce, u"DVD R")},
        {NMT_DVDR, MPT_DVDMRW, kOtherKind, say(kInsertOtherKind)},
        {NMT_DVD, MPT_CDRW, kOtherKind, say(kInsertBlankDvd, u"D:")},
        {Ostrel::NMT_BD, MPT_BDRE, kErase, {}},
        {Ostrel::NMT_BD | NMT_AO, MPT_BDRE, kOtherKind, named(kInsertBlankOrErasable, u"BD-R")},
        {NMT_HD, MPT_CDRW, kOtherKind, named(kInsertBlankOrErasable, u"HD DVD-R")},
        {NMT_AUDIO, MPT_CDRW, kOtherKind, say(kInsertOtherKind)},
    };
    for (const auto& [needed, type, outcome, request] : cases) {
        // NMT_BLANK is added here for every row: without it erasingWouldDo is false whatever the
        // disc.
        const MediaSituation now = situation(NMT_BLANK | needed, written(type));
        EXPECT_EQ(erasingWouldDo(now), outcome == kErase) << needed;
        if (outcome == kErase) continue;
        // The objection comes first, then an empty line, the request and the start of the media
        // list. What the list holds is left to the next test.
        const std::u16string wrong = say(outcome == kSameKind ? kDiscNotBlank : kDiscUnsuitable,
                                         LoadResString(mediumName(type)));
        EXPECT_THAT(toUtf8(mediaRequest(now)),
                    StartsWith(toUtf8(wrong + u"\n\n" + request + u"\nThis drive records: ")));
    }
}

TEST(MediaRequest, OfTheMediaOfADriveThoseAreListedThatWillDo) {
    const SuiteTexts texts;
    // The last row asks for a Blu-ray disc, which this drive cannot record. The list then names
    // everything the drive does record, as an empty one would explain nothing.
    const std::pair<NeedMediaType, const char*> cases[] = {
        {NMT_DISC, "CD-R, CD-RW, DVD-R, DVD+R"},
        {NMT_CD, "CD-R, CD-RW"},
        {NMT_DVD, "DVD-R, DVD+R"},
        {NMT_DVDPlus, "DVD+R"},
        {Ostrel::NMT_BD, "CD-R, CD-RW, DVD-R, DVD+R"},
    };
    for (const auto& [needed, media] : cases) {
        MediaSituation now = situation(NMT_BLANK | needed, {});
        // An examined drive without a disc would add the note that none was found after the list,
        // and EndsWith would fail.
        now.discExamined = false;
        EXPECT_THAT(toUtf8(mediaRequest(now)), EndsWith(std::string("records: ") + media));
    }
    // With a drive that records two layers, a need for DVD-R or DVD+R also lists the double-layer
    // disc of that sort, unless NMT_SINGLELAYER rules it out. NMT_DVD9 lists the double-layer ones
    // alone.
    const std::pair<NeedMediaType, const char*> withTwoLayers[] = {
        {NMT_DVD, "DVD-R, DVD+R, DVD-R DL, DVD+R DL"},
        {NMT_DVD | NMT_SINGLELAYER, "DVD-R, DVD+R"},
        {NMT_DVDPlus, "DVD+R, DVD+R DL"},
        {NMT_DVD9, "DVD-R DL, DVD+R DL"},
        {NMT_DVD9 | NMT_DVDPlus, "DVD+R DL"},
    };
    for (const auto& [needed, media] : withTwoLayers) {
        MediaSituation now = situation(NMT_BLANK | needed, {});
        now.recordableMedia = MPT_CDR | MPT_DVDMR | MPT_DVDPR | MPT_DVDR9 | MPT_DVDPR9;
        now.discExamined = false;
        EXPECT_THAT(toUtf8(mediaRequest(now)), EndsWith(std::string("records: ") + media));
    }
}

TEST(MediaRequest, ADiscThatWouldStayTooSmallIsNotErased) {
    const SuiteTexts texts;
    MediaSituation now = situation(NMT_BLANK | NMT_CD, written(MPT_CDRW));
    // Without this flag the CD-RW would be accepted for an erase, as it is in the first test.
    now.disc.tooSmall = true;
    // 900,000 KB divided by 1024 is 878.9 MB, which the text rounds to 879.
    now.neededKB = 900'000;
    EXPECT_FALSE(erasingWouldDo(now));
    EXPECT_THAT(
        toUtf8(mediaRequest(now)),
        StartsWith("The CD-RW in the drive is too small. This task needs a disc that holds 879"));
}

TEST(MediaRequest, ThePluginsTextOnlyAsksForBlankDiscs) {
    const SuiteTexts texts;
    MediaSituation now = situation(NMT_BLANK | NMT_CD, {});
    // The plug-in's text takes the place of the request and of the media list, but the note about
    // the empty drive still follows it.
    now.pluginText = u"Next, please.";
    EXPECT_EQ(mediaRequest(now), u"Next, please.\n\n" + say(kNoteNoDiscFound));
    now.discExamined = false;
    EXPECT_EQ(mediaRequest(now), u"Next, please.");

    now.recordsBluRay = true;
    // The disc is not marked valid, so no objection precedes the request. Being blank, it turns
    // the plain NMT_DISC case into a request for a recorded disc.
    now.disc = {.blank = true, .erasable = true};
    for (const auto& [needed, request] :
         {std::pair{NMT_FINALIZABLE | NMT_APPEND, kInsertOpenDiscOrBd},
          {NMT_ERASABLE, kInsertErasable},
          {NMT_APPEND, kInsertAppendable},
          {NMT_DISC, kInsertRecordedDisc}}) {
        // The plug-in's text is still set, but none of these needs holds NMT_BLANK, so it must not
        // show up. The first row also shows that NMT_FINALIZABLE goes before NMT_APPEND.
        now.needed = needed;
        EXPECT_FALSE(erasingWouldDo(now));
        EXPECT_EQ(mediaRequest(now), say(request, u"D:"));
    }
}

// A running launcher with a DVD-RW in its simulated recorder, and the engine's object for that
// drive. Each test gets its own, so faults, locks and discs do not carry over.
class MediaPrompt : public testing::Test {
  protected:
    // A need that the DVD-RW of the fixture meets only after an erase: the rule for NMT_DVDMinus
    // with NMT_RW accepts that disc and no other type.
    static constexpr NeedMediaType kFullyErased =
        NMT_BLANK | NMT_RW | NMT_DVDMinus | Ostrel::NMT_FULLERASENEEDED;

    MediaPrompt() {
        launcher.insert({.medium = recorder::Medium::dvdMinusRw});
        CheckError(launcher.suite().GetEngine()->get_Drive(launcher.drivePath(), &drive));
    }
    // Shows whether the prompt still holds on to the disc: the tray is locked while the user
    // decides, and stays so only if the erase succeeds.
    bool trayLocked() {
        VARIANT_BOOL locked;
        drive->get_LockTray(&locked);
        return locked;
    }

    // Declared first and therefore destroyed last, so that the drive is released and the reader is
    // gone before the launcher ends.
    RunningLauncher launcher;
    BoxReader person;
    ComPtr<Ostrel::IDriveQv> drive;
};

TEST_F(MediaPrompt, AnErasedDiscStaysLockedInForTheTask) {
    person.willPress({IDYES});
    person.will([](HWND) {});  // The erase dialog ends by itself.
    // PMR_Retry tells the task to look at the drive again. The lock has to outlast the prompt, or
    // the user could take out the erased disc before the task uses it.
    EXPECT_EQ(promptForMedia(drive.get(), kFullyErased), PMR_Retry);
    EXPECT_THAT(person.take().at(0), StartsWith(toUtf8(say(kAskFullErase))));
    EXPECT_TRUE(trayLocked());
}

TEST_F(MediaPrompt, OnlyTheDiscThatWasAskedAboutIsErased) {
    // One disc that cannot be erased and one that can: the second shows that being erasable is not
    // enough, it has to be the disc in the question.
    for (const auto medium : {recorder::Medium::dvdMinusR, recorder::Medium::dvdPlusRw}) {
        person.will([&](HWND question) {
            EXPECT_TRUE(trayLocked());
            launcher.insert({.medium = medium});
            // The yes is posted and not sent, so it reaches the box after the discs have been
            // exchanged and this reaction has returned.
            PostMessage(question, WM_COMMAND, IDYES);
        });
        EXPECT_EQ(promptForMedia(drive.get(), kFullyErased), PMR_Cancel);
        const std::vector<std::string> said = person.take();
        // The yes leads to a message about the other disc. After that the prompt asks for a DVD-RW
        // again, which is the last text.
        EXPECT_THAT(said, testing::Contains(toUtf8(say(hub_text::kEraseOtherDisc))));
        EXPECT_THAT(said.back(), HasSubstr("DVD-RW"));
        EXPECT_FALSE(trayLocked());
        // The next round needs the DVD-RW back, as the question appears only for a disc that an
        // erase would make suitable.
        launcher.insert({.medium = recorder::Medium::dvdMinusRw});
    }
}

TEST(EraseOffer, NamesTheDiscAndBlamesItOnlyWhereItIsAtFault) {
    const SuiteTexts texts;
    // The label replaces the type of the medium where there is one, and a single session is not
    // mentioned. Sizes come in KB: 655,360 / 1024 is 640 MB.
    EXPECT_EQ(toUtf8(describe({u"Holiday 2019", u"CD-RW", 3, 655'360})),
              "“Holiday 2019”, 3 sessions, 640 MB");
    EXPECT_EQ(toUtf8(describe({{}, u"CD-RW", 1, 2048})), "CD-RW, 2 MB");

    const DriveUse free{.drive = u"D:"};
    const DriveUse used{.drive = u"D:", .program = u"Player"};
    using enum DiscFate;
    // The same result reads differently by the fate of the disc: writeFailed says that the
    // recordings are probably lost once erasing has begun, and that the disc is unchanged before
    // that. A busy drive names the program that uses it where that is known.
    const std::tuple<HRESULT, DiscFate, DriveUse, const char*> cases[] = {
        {task_error::writeFailed, erasing, free,
         "probably lost. The disc may be dirty or worn out"},
        {task_error::writeFailed, unchanged, free, "The disc is unchanged"},
        {task_error::discUnusable, erasing, free, "probably lost"},
        {task_error::mounted, unchanged, free, "still mounted"},
        {task_error::discGone, unchanged, free, "so it was not erased"},
        {task_error::discRefused, unchanged, free, "so it was not erased"},
        {task_error::discGone, erasing, free, "probably lost"},
        {task_error::driveGone, erasing, free, "probably lost"},
        {task_error::driveGone, unchanged, free, "The disc is unchanged"},
        {task_error::driveBusy, unchanged, used, "D: is in use by “Player”"},
        {task_error::driveBusy, unchanged, free, "Close other programs"},
        {task_error::noPermission, unchanged, free, "administrator"},
        {task_error::jobFailed, erasing, free, "or use another disc. Whatever was on the disc is"},
    };
    for (const auto& [result, fate, use, told] : cases)
        EXPECT_THAT(toUtf8(eraseFailure(result, fate, use)), HasSubstr(told));
}

TEST_F(MediaPrompt, ADiscWhoseRecordingsWereLeftOpenDoesNotPassForEmpty) {
    // Answers no, so the disc stays as it is and can be asked about a second time.
    const auto asked = [&] {
        person.willPress({IDNO});
        EXPECT_FALSE(offerErase(drive.get()));
        return person.take().at(0);
    };
    EXPECT_THAT(asked(), Not(HasSubstr("may hold recordings")));
    // Asserted, since without the simulated fault the second question would say the same as the
    // first.
    ASSERT_EQ(qv(recorder::library::setFaults, launcher.unit(),
                 recorder::SimulatedFaults{.discIncomplete = true}),
              recorder::Result::done);
    EXPECT_THAT(asked(), EndsWith("DVD-RW\nNot finalized, may hold recordings"));
}

TEST_F(MediaPrompt, WhoIsAskedHearsAtOnceOfATaskThatWaitsToReadTheDisc) {
    HubTaskUI& reader =
        *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    ComPtr<Ostrel::IDiscQv> disc;
    drive->get_Disc(DIT_Normal, &disc);
    // The yes was meant for what the question said before.
    person.will([&](HWND question) {
        // The task starts to wait while the question is already on the screen, and only then comes
        // the yes. It must not count, because the user has not yet read about the waiting task.
        reader.AwaitDisc(launcher.drivePath(), disc.get());
        PostMessage(question, WM_COMMAND, IDYES);
    });
    // The end of the wait brings the plain question back, and that one gets the no. Hence the
    // three texts below: plain, with the waiting task, plain.
    person.will([&](HWND) { reader.AwaitDisc(launcher.drivePath(), nullptr); });
    person.willPress({IDNO});
    EXPECT_FALSE(offerErase(drive.get()));
    const auto asks = StartsWith(toUtf8(say(kAskErase)));
    EXPECT_THAT(person.take(), testing::ElementsAre(
                                   asks, HasSubstr("” is still waiting to read this disc"), asks));
}

TEST_F(MediaPrompt, ADiscThatTheUserKeepsIsGivenBack) {
    // Return presses the default button. That the next box asks for another disc shows that the
    // default is to keep this one.
    person.will([&](HWND) { launcher.desktop.tap(VK_RETURN); });
    person.willPress({IDCANCEL});
    EXPECT_EQ(promptForMedia(drive.get(), NMT_BLANK | NMT_DVD), PMR_Cancel);
    EXPECT_THAT(person.take(), testing::ElementsAre(StartsWith(toUtf8(say(kAskErase))),
                                                    HasSubstr("blank or rewritable DVD")));
    // A cancelled prompt must leave the user able to take the disc out: unlocked, and with the
    // tray open.
    EXPECT_FALSE(trayLocked());
    TrayStateType tray{};
    drive->get_TrayState(&tray);
    EXPECT_EQ(tray, TST_Open);
}

TEST_F(MediaPrompt, ASimulatedRecorderTakesAnImageAndReportsABadOne) {
    launcher.folder.write("bad.cue", "no cue sheet");
    std::string image(32 * 2048, '\0');
    // In an ISO 9660 image the volume descriptors start at sector 16. Seven bytes are enough here:
    // the type 1, the identifier CD001 and the version 1.
    image.replace(16 * 2048, 7, "\1CD001\1");
    launcher.folder.write("good.iso", image);
    const auto choose = [&](std::u16string_view name) {
        // The path is captured by value, because the reaction runs long after choose has returned.
        person.will([this, path = launcher.folder.path(name)](HWND) {
            launcher.desktop.then([this, path] {
                launcher.desktop.type(path);
                launcher.desktop.tap(VK_RETURN);
            });
        });
    };
    // The unusable file brings up a box that names it, and after its OK the user may choose again.
    // The refusal is the second text, after that of the first file dialog.
    choose(u"bad.cue");
    person.willPress({IDOK});
    choose(u"good.iso");
    EXPECT_EQ(promptForMedia(drive.get(), NMT_DISC | NMT_NONBLANK), PMR_Retry);
    EXPECT_THAT(person.take().at(1), HasSubstr("bad.cue"));
    ComPtr<Ostrel::IDiscQv> disc;
    drive->get_Disc(DIT_Normal, &disc);
    LONG used = 0;
    disc->get_UsedKB(&used);
    // The image has 32 sectors of 2048 bytes, which is 65,536 bytes or 64 KB.
    EXPECT_EQ(used, 64);

    person.willPress({IDCANCEL});
    EXPECT_EQ(promptForMedia(drive.get(), NMT_DISC), PMR_Cancel);

    // Once a disk has woken up, the box that offered to stop keeps nobody from the frame.
    const auto sleepIn = [&](std::u16string folder) {
        // Any image in this folder is slow to open until the call is repeated with an empty
        // folder.
        qv(recorder::library::setFaults, launcher.unit(),
           recorder::SimulatedFaults{.sleepingFolder = std::move(folder)});
    };
    sleepIn(fromHostPath(launcher.folder.host().native()));
    const std::jthread disk([&] {
        // Longer than the 300 ms after which the insertion offers to stop, so that box does appear
        // before the disk wakes.
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        sleepIn({});
    });
    choose(u"good.iso");
    EXPECT_EQ(promptForMedia(drive.get(), NMT_DISC), PMR_Retry);
    EXPECT_TRUE(IsWindowEnabled(GetSkinApp().GetMainWindow()));

    // A task may also ask while it is not on the screen, as in mini mode.
    const GUID owner = launcher.tasks().GetCategoryTask(u"Home", 0)->guid;
    BSTR name;
    VARIANT_BOOL granted;
    // From here on the Home task has the drive. It may still change the disc when it asks under
    // its own GUID, while a prompt that names no task is refused.
    launcher.tasks().GetTaskUI(owner)->UsePath(launcher.drivePath(), &name, &granted);
    choose(u"good.iso");
    EXPECT_EQ(promptForMedia(drive.get(), NMT_DISC, {}, owner), PMR_Retry);
    // Drops the texts so far, so that the last check sees the refusal alone.
    person.take();
    EXPECT_EQ(promptForMedia(drive.get(), NMT_DISC), PMR_Cancel);
    EXPECT_THAT(person.take(), testing::ElementsAre(HasSubstr("” is using this drive")));
}

}  // namespace
}  // namespace tovan::launcher
