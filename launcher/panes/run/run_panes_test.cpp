/*
 * Plays a plug-in that runs, completes or fails a task, and checks what the user then sees and
 * which commands come back. The helpers run(), complete() and fail() set a pane's flags and texts
 * and then show it; the tests press keys or buttons and let the scene's clock pass. Questions in
 * message boxes are answered by what was laid down in `boxes` beforehand, so the answers have to
 * be prepared before the key or command that raises the question. Commands gather in `burn` until
 * commands() takes them out.
 */
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/testing/pane_scene.h"

namespace tovan::launcher {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr std::u16string_view kStatus = u"taskProgress.status.stxt";

class RunPanes : public PaneScene {
  protected:
    RunPanes() { open(u"ENU"); }

    // Also called in the middle of a test to change the language. The old reader of boxes goes
    // before the scene starts again and a new one comes after it. The log is cleared last, so that
    // nothing from starting or selecting is counted as a test's own command.
    void open(std::u16string_view language) {
        boxes.reset();
        start(language);
        boxes.emplace();
        select(burn.id);
        burn.commands.clear();
    }
    HubTaskUI& ui() const { return *tasks().GetTaskUI(burn.id); }
    void run(ProgressScreenFlagType flags = PSFT_Default) {
        ui().progressPane().put_Flags(flags);
        ui().SetPropertyBool(TPBT_Running, true);
        ui().progressPane().Show(true);
    }
    void complete(LONG flags, std::u16string_view text = {}) {
        ui().completePane().put_Flags(static_cast<CompleteFlagType>(flags));
        ui().completePane().put_Text(text);
        ui().completePane().Show(true);
    }
    void fail(LONG flags, std::u16string_view text = u"It went wrong.") {
        ui().errorPane().put_Flags(static_cast<ErrorFlagType>(flags));
        ui().errorPane().put_Text(text);
        ui().errorPane().put_AdvancedText(u"Sense: 03  ASC: 11  ASCQ: 05\r\nqv.dll: 3.4.5.6");
        ui().errorPane().put_ErrorExplainCode(77);
        ui().errorPane().Show(true);
    }
    bool aborted() const { return ui().progressPane().GetBool(progress_prop::kAborted); }
    // Taking the commands empties the log, so the next check sees just what was sent since this
    // one.
    std::vector<CmdType> commands() { return std::exchange(burn.commands, {}); }

    // The members are initialised before the constructor's body runs, which is why open() can
    // already use them there.
    TaskScript& burn = plugin[u"burn"];
    std::optional<BoxReader> boxes;
};

TEST_F(RunPanes, ProgressMovesItsDotsAndKeepsItsTextForAnEmptyOne) {
    run();
    EXPECT_EQ(text(kStatus), "Working");
    ui().progressPane().put_Title(u"Recording");
    ui().progressPane().put_Title(u"");
    ui().progressPane().put_ExtraProgressInfo(u"At 16x");
    EXPECT_EQ(text(u"taskProgress.extraStatus.stxt"), "At 16x");
    EXPECT_EQ(text(kStatus), "Recording");

    for (const std::string dots : {"", ".", "..", "...", ""}) {
        // Steps of 500 ms show no dot, one, two, three and then none again: after the third dot
        // the row starts afresh.
        desktop().passTime(500);
        EXPECT_EQ(text(kStatus), "Recording" + dots);
    }
}

TEST_F(RunPanes, EscapeStopsARunOnlyWhenTheUserMeansIt) {
    run(PSFT_KeepsFinished);
    // The recording begins behind the question, which then has another answer.
    boxes->will([&](HWND) { ui().progressPane().put_Flags(PSFT_WritesDisc); });
    // The first Escape uses up the No, and the run goes on; the Yes is left for the second Escape.
    // By then two texts have been shown, one for a run that keeps what is finished and one for a
    // run that writes a disc.
    boxes->willPress({IDNO, IDYES});
    desktop().tap(VK_ESCAPE);
    // Some of what is finished may have taken the place of older files.
    EXPECT_THAT(boxes->take(),
                ElementsAre(AllOf(HasSubstr("is kept"), Not(HasSubstr("stay as they are"))),
                            HasSubstr("may be unusable")));
    EXPECT_THAT(text(kStatus), HasSubstr("Working"));
    EXPECT_FALSE(aborted());

    desktop().tap(VK_ESCAPE);
    EXPECT_THAT(text(kStatus), HasSubstr("Stopping"));
    EXPECT_TRUE(aborted());
}

TEST_F(RunPanes, APluginMayDoWithoutTheQuestion) {
    run(PSFT_DontShowCancelPrompt);
    // A result other than 0 means that the run is being stopped. The next test gets 0, because
    // there the run is over before the Yes arrives.
    EXPECT_NE(tasks().sendCommand(kCancelRequest), 0);
    EXPECT_THAT(boxes->take(), IsEmpty());
    EXPECT_EQ(text(kStatus), "Stopping");
}

// The run completes while the question is still open, and the Yes is posted so that it is handled
// after that. It must neither stop anything nor take the complete pane away.
TEST_F(RunPanes, ARunThatEndsBehindTheQuestionStaysComplete) {
    run();
    boxes->will([&](HWND box) {
        complete(CFT_ShowDone);
        PostMessage(box, WM_COMMAND, IDYES);
    });
    EXPECT_EQ(tasks().sendCommand(kCancelRequest), 0);
    EXPECT_TRUE(shows(u"taskComplete"));
}

TEST_F(RunPanes, CompleteOffersWhatIsAskedForAndPossible) {
    complete(CFT_ShowMakeAnother | CFT_ShowDiscLabeler, u"Your disc is ready.");
    // The pane takes the focus by a timer of 100 ms. Without this wait, Enter below would not find
    // the Done button focused.
    desktop().passTime(100);
    EXPECT_EQ(text(u"taskComplete.status.stxt"), "Your disc is ready");
    // The flags ask for the labeler, but OnCreate() offers it only if one is installed, and
    // SetFlags() does not bring it back.
    EXPECT_FALSE(shows(u"taskComplete.labeler.btn"));
    desktop().tap(VK_RETURN);
    click(u"taskComplete.makeAnother.btn");
    EXPECT_THAT(commands(), ElementsAre(CT_Complete_Done, CT_Complete_MakeAnother));
    EXPECT_FALSE(shows(u"outcome.long.ctl"));
    EXPECT_TRUE(shows(u"taskComplete.simg") && !shows(u"taskComplete.warning.simg"));

    ui().completePane().Show(false);
    complete(CFT_Incomplete);
    EXPECT_TRUE(shows(u"taskComplete.warning.simg") && !shows(u"taskComplete.simg"));
    // complete() passes an empty text here, which SetText() ignores, so the sentence set by
    // Attach() is seen and not the one of the earlier outcome.
    EXPECT_EQ(text(u"taskComplete.status.stxt"), "Burn: finished");
    EXPECT_FALSE(shows(u"taskComplete.makeAnother.btn"));
}

// The first and last cases have the same flags and differ in the button pressed. With an AsOK flag
// both the caption and the command change to OK.
TEST_F(RunPanes, AnErrorGetsOneAnswerAndTheNextErrorAnother) {
    const struct {
        LONG flags;
        std::u16string_view button;
        std::string caption;
        CmdType sent;
    } cases[] = {
        {EFT_ShowCancel | EFT_ShowRetry, u"taskError.cancel.btn", "Back", CT_Error_Cancel},
        {EFT_ShowCancel | EFT_ShowCancelAsOK, u"taskError.cancel.btn", "OK", CT_Error_OK},
        {EFT_ShowRetry | EFT_ShowRetryAsOK, u"taskError.retry.btn", "OK", CT_Error_OK},
        {EFT_ShowCancel | EFT_ShowRetry, u"taskError.retry.btn", "Try again", CT_Error_Retry},
    };
    for (const auto& [flags, button, caption, sent] : cases) {
        fail(flags);
        EXPECT_EQ(text(button), caption);
        EXPECT_FALSE(shows(u"taskError.explain.btn"));
        click(button);
        // The first click disables the buttons, so the second must add no command. The next round
        // needs them enabled again.
        click(button);
        EXPECT_THAT(commands(), ElementsAre(sent));
        ui().errorPane().Show(false);
        EXPECT_THAT(commands(), ElementsAre(CT_SetInitialFocus));
    }
}

TEST_F(RunPanes, AnErrorExplainsItselfAndShowsDetailsOnRequest) {
    LONG explained = 0;
    burn.onCommand = [&](CmdType command, const VARIANT& data) {
        if (command == CT_Explain) explained = *data.get<LONG>();
        return 0;
    };
    fail(EFT_ShowCancel | EFT_ShowExplain | EFT_ShowAdvanced);
    click(u"taskError.explain.btn");
    EXPECT_THAT(commands(), ElementsAre(CT_Error_Explain, CT_Explain));
    EXPECT_EQ(explained, 77);

    // Each round looks first and clicks afterwards: the details start hidden, the first click
    // shows them and the second hides them.
    for (const bool shown : {false, true, false}) {
        EXPECT_EQ(shows(u"taskError.extraError.ctl"), shown);
        click(u"taskError.showExtra.btn");
    }
}

TEST_F(RunPanes, LongMessagesPushTheButtonsDownButNotOutOfReach) {
    const std::u16string sentence =
        u"The drive cannot use this disc. It may be dirty or of a kind that it does not know. ";
    for (const auto language : {u"ENU", u"DEU"}) {
        open(language);
        run();
        ui().progressPane().put_Title(u"Recording your audio CD");
        ui().progressPane().put_ExtraProgressInfo(u"Track 3 of 12");
        desktop().passTime(1500);
        keep("progress");
        ui().SetPropertyBool(TPBT_Running, false);
        complete(CFT_ShowMakeAnother, u"Your audio CD is ready.\nIt is the file ~/Discs/Mix.cue.");
        keep("complete");
        fail(EFT_ShowCancel | EFT_ShowRetry | EFT_ShowExplain | EFT_ShowAdvanced,
             sentence + sentence + sentence);
        click(u"taskError.showExtra.btn");
        keep("error");
    }
    // Measured with the message of three sentences still up, as the mark below which the flood has
    // to push the button.
    const LONG before = GetWindowRect(at(u"taskError.cancel.btn")).top;
    std::u16string flood;
    // About 8,400 characters, meant to need more than the half of the pane that the details may
    // take, so that the scrolling control has to step in.
    for (int i = 0; i < 100; ++i) flood += sentence;
    fail(EFT_ShowCancel | EFT_ShowRetry, flood);
    EXPECT_GT(GetWindowRect(at(u"taskError.cancel.btn")).top, before);
    EXPECT_FALSE(find(u"taskError.cancel.btn")->IsClipped());
    EXPECT_TRUE(IsWindowVisible(*find(u"taskError")->FindChildWindow(u"outcome.long.ctl")));
    keep("flood");
    EXPECT_EQ(GetWindowRect(at(u"taskError.retry.btn")).top,
              GetWindowRect(at(u"taskError.cancel.btn")).top);
}

}  // namespace
}  // namespace tovan::launcher
