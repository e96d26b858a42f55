/*
 * Tests dialogs from the user's side, on a desktop in memory that takes simulated keys and clicks.
 * Most tests call run(), which queues steps and then blocks in DoModal(), whose message loop
 * carries them out; the steps must therefore end the dialog themselves. Others show a dialog
 * without a modal loop, on a second stack or on a second thread. All dialogs here share one
 * description, parsed once from the XML text below.
 */
#include "platform/dialogs/dialog.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/base/hresult.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/list_box.h"
#include "platform/dialogs/modal_run.h"
#include "platform/resources/resource_text.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_arguments.h"
#include "platform/window/metrics.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

// The label takes no focus, so check box 11 is the first tab stop and button 2 the last. Many
// expectations below rest on this order.
constexpr std::string_view kTexts = R"(<dialogs>
  <dialog id="1" title="Erase" width="120" height="60">
    <label id="10" x="5" y="5" width="110" height="10">&amp;Name</label>
    <checkBox id="11" x="5" y="20" width="110" height="10">&amp;Quickly</checkBox>
    <comboBox id="12" x="5" y="32" width="50" height="60"><entry>CD</entry><entry>DVD</entry></comboBox>
    <listBox id="13" x="60" y="32" width="50" height="10"><entry>CD-RW</entry></listBox>
    <defaultButton id="1" x="5" y="40" width="50" height="15">Erase</defaultButton>
    <button id="2" x="60" y="40" width="50" height="15">Cancel</button>
  </dialog>
</dialogs>)";

const DialogTemplate& description() {
    // Static, because CDialogImpl keeps a reference and the description must outlive every dialog.
    static const DialogTemplate read = [] {
        ResourceTexts texts;
        texts.read(std::as_bytes(std::span(kTexts)));
        return texts.dialogs.at(1);
    }();
    return read;
}

/// Does at its beginning what the test says.
class EraseDialog : public CDialogImpl {
  public:
    explicit EraseDialog(std::function<void(EraseDialog&)> begin = {})
        : CDialogImpl(description()), begin_(std::move(begin)) {}

    HWND item(int id) const { return GetDlgItem(hwnd(), id); }

  protected:
    const MessageMap& messages() const override {
        // This names the start() below, which has nothing to do with the private one of
        // CDialogImpl.
        static const MessageMap map{on<WM_INITDIALOG>(&EraseDialog::start)};
        return map;
    }

  private:
    void start() {
        if (begin_) begin_(*this);
    }

    std::function<void(EraseDialog&)> begin_;
};

class Dialogs : public testing::Test {
  protected:
    /// Shows the dialog, does the steps in it and returns its result.
    int run(std::function<void()> steps) {
        // Queued before DoModal(), which does not return until the dialog has ended.
        desktop.then(std::move(steps));
        return dialog.DoModal(frame);
    }

    // Declared first, so that it is destroyed after the windows that live on it.
    MemoryDesktop desktop;
    TestWindow frame{popup({100, 100, 700, 500})};
    EraseDialog dialog;
};

TEST_F(Dialogs, AreUsedByKeyboard) {
    const int result = run([&] {
        EXPECT_EQ(GetWindowText(dialog), u"Erase");
        EXPECT_EQ(GetFocus(), dialog.item(11));
        desktop.tap(VK_SPACE);
        EXPECT_TRUE(IsDlgButtonChecked(dialog, 11));
        desktop.type(u"q");
        EXPECT_TRUE(IsDlgButtonChecked(dialog, 11)) << "Letters alone press nothing.";
        desktop.tap('Q', {VK_MENU});
        EXPECT_FALSE(IsDlgButtonChecked(dialog, 11));
        // The focus is on the check box, so Enter presses the default button 1.
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_FALSE(dialog.hwnd());

    EXPECT_EQ(run([&] {
                  // Going back from the first tab stop wraps round to the last. Enter then presses
                  // the button with the focus, not the one the description made the default.
                  desktop.tap(VK_TAB, {VK_SHIFT});
                  EXPECT_EQ(GetFocus(), dialog.item(IDCANCEL));
                  desktop.tap(VK_RETURN);
              }),
              IDCANCEL);
    EXPECT_EQ(run([&] { desktop.tap(VK_ESCAPE); }), IDCANCEL);
    EXPECT_EQ(run([&] { SendMessage(dialog, WM_CLOSE); }), IDCANCEL);
}

TEST_F(Dialogs, TellWhatTheyAskBeforeTheyAreShown) {
    EXPECT_EQ(EraseDialog().firstText(), u"Name");
}

TEST_F(Dialogs, HaveTheirControlsInPixelsAndWithWhatTheyHold) {
    run([&] {
        const TEXTMETRIC font = MemoryDC().GetTextMetrics();
        const RECT place = GetPlace(dialog.item(IDCANCEL));
        // 60 quarters are exactly 15 character widths, so the rounding in toPixels() plays no part
        // here.
        EXPECT_EQ(place.left, 60 * font.averageCharWidth / 4);
        EXPECT_EQ(place.height(), 15 * font.height / 8);
        EXPECT_EQ(GetClientRect(dialog).right, 120 * font.averageCharWidth / 4);
        EXPECT_EQ(ComboBox(dialog.item(12)).text(1), u"DVD");
        EXPECT_EQ(ListBox(dialog.item(13)).text(0), u"CD-RW");
        EndDialog(dialog, 0);
    });
}

TEST_F(Dialogs, KeepTheOwnerWaiting) {
    TestWindow field(child(frame, {0, 0, 50, 50}));
    SetFocus(field);
    run([&] {
        EXPECT_FALSE(IsWindowEnabled(frame));
        // This point is in the corner of the owner, inside its field and away from the centred
        // dialog.
        desktop.click({110, 110});
        EXPECT_EQ(GetActiveWindow(), dialog);
        desktop.tap(VK_ESCAPE);
    });
    EXPECT_TRUE(IsWindowEnabled(frame));
    EXPECT_EQ(GetActiveWindow(), frame);
    EXPECT_EQ(GetFocus(), field);

    // An owner that was disabled before must stay so: the dialog restores the earlier state and
    // does not simply enable it.
    EnableWindow(frame, false);
    run([&] { desktop.tap(VK_ESCAPE); });
    EXPECT_FALSE(IsWindowEnabled(frame));
}

TEST_F(Dialogs, GiveTheKeyboardBackToWhoHadIt) {
    const auto minimizeAndRestore = [&] {
        ShowWindow(dialog, Show::minimize);
        // Window managers hand over the keyboard first.
        desktop.switchTo(dialog);
        ShowWindow(dialog, Show::restore);
    };
    const auto useAnotherProgram = [&] {
        desktop.switchTo({});
        desktop.switchTo(frame);
    };
    // The inner question runs its own loop and takes the Escape key, so the outer dialog stays
    // open.
    const auto answerAQuestion = [&] {
        EraseDialog question;
        desktop.then([&] { desktop.tap(VK_ESCAPE); });
        question.DoModal(dialog);
    };
    // Here the control with the focus is itself disabled for a while, and becomes usable before
    // its dialog does.
    const auto waitUntilItIsUsableAgain = [&] {
        EnableWindow(dialog, false);
        EnableWindow(dialog.item(IDCANCEL), false);
        EnableWindow(dialog.item(IDCANCEL), true);
        EnableWindow(dialog, true);
    };
    for (const std::function<void()>& leaveAndReturn : std::initializer_list<std::function<void()>>{
             minimizeAndRestore, useAnotherProgram, answerAQuestion, waitUntilItIsUsableAgain}) {
        const int result = run([&] {
            // Button 2 is not the first tab stop, so a focus that was merely set anew would land
            // on 11 and be noticed.
            SetFocus(dialog.item(IDCANCEL));
            leaveAndReturn();
            EXPECT_EQ(GetFocus(), dialog.item(IDCANCEL));
            desktop.tap(VK_RETURN);
        });
        EXPECT_EQ(result, IDCANCEL);
    }

    // Among buttons it goes to the one that Enter presses anyway.
    run([&] {
        for (const int id : {11, 12, 13}) EnableWindow(dialog.item(id), false);
        SendMessage(dialog, DM_SETDEFID, IDCANCEL);
        // The first tab stop is now button 1, which DM_SETDEFID has just made a plain one.
        // focusCame() therefore looks for the default button and finds 2.
        SetFocus(dialog);
        EXPECT_EQ(GetFocus(), dialog.item(IDCANCEL));
        EndDialog(dialog, 0);
    });
}

TEST_F(Dialogs, HandTheKeyboardToNobodyElseThanWhoHadIt) {
    // This window is not the owner of the dialog, yet it had the keyboard and must get it back.
    TestWindow player(popup({0, 0, 90, 90}));
    TestWindow volume(child(player, {0, 0, 50, 50}));
    SetFocus(volume);
    run([&] { desktop.tap(VK_ESCAPE); });
    EXPECT_EQ(GetFocus(), volume);

    // A window that nobody sees takes nothing from the one in use.
    EraseDialog hidden;
    hidden.create(frame);
    // The hidden dialog only remembers this choice; it takes effect when the window is shown.
    SetFocus(hidden.item(IDCANCEL));
    EXPECT_EQ(GetFocus(), volume);
    ShowWindow(hidden, Show::show);
    EXPECT_EQ(GetFocus(), hidden.item(IDCANCEL));
}

TEST_F(Dialogs, MayEndAtAnyTime) {
    // The end comes during WM_INITDIALOG, before the modal loop has started. The result need not
    // be the number of a button.
    EraseDialog early([](EraseDialog& self) { EndDialog(self, -1); });
    EXPECT_EQ(early.DoModal(frame), -1);

    // Destroyed without EndDialog(), the dialog has no result of its own and answers IDCANCEL.
    EXPECT_EQ(run([&] { DestroyWindow(dialog); }), IDCANCEL);
}

TEST_F(Dialogs, CanBePutOffForAClickOnTheirOwner) {
    // A click on the disabled owner reaches it as WM_SETCURSOR with HTERROR. That is where it asks
    // for the dialog to be put off.
    frame.answer = [](const MSG& m) {
        const bool isKeptOut = m.message == WM_SETCURSOR &&
                               std::get<int>(MessageArguments<WM_SETCURSOR>::unpack(m)) == HTERROR;
        if (isKeptOut) putOffDialog();
        return passOn();
    };
    TestWindow next(popup({0, 0, 90, 90}));
    bool mayComeBack = false;
    int result = 0;
    const auto ask = [&] {
        // Called while the dialog is put off: it waits until the dialog may return and names the
        // window that will own it then. When the loop ends before that, E_ABORT breaks off the
        // wait.
        const PostponableDialogs mayBeLeft([&]() -> HWND {
            if (!MessageLoop::runUntil([&] { return mayComeBack; })) throw E_ABORT;
            return next;
        });
        result = dialog.DoModal(frame);
    };
    constexpr POINT kOnOwner{110, 110};
    const auto presses = [&] { return frame.taken({WM_LBUTTONDOWN, WM_LBUTTONUP}); };

    desktop.then([&] {
        desktop.click(kOnOwner);
        EXPECT_TRUE(IsWindowVisible(dialog)) << "The owner's code below it could not go on.";
        EXPECT_THAT(presses(), ElementsAre());
        EndDialog(dialog, IDOK);
    });
    // Called directly, the dialog lies on the stack of the code that asked, so the click changes
    // nothing.
    ask();

    result = 0;
    // On a stack of its own the dialog can be left waiting, and the lines below run while its
    // DoModal() has not returned.
    runOnOwnStack(ask);
    // Checks box 11, by which the same dialog is recognised when it comes back.
    desktop.tap(VK_SPACE);
    desktop.click(kOnOwner);
    EXPECT_FALSE(IsWindowVisible(dialog));
    EXPECT_TRUE(IsWindowEnabled(frame));
    EXPECT_THAT(presses(), ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));

    mayComeBack = true;
    // An empty message wakes the waiting loop, so that it looks at mayComeBack again.
    PostMessage({}, WM_NULL);
    MessageLoop::pump(0);
    EXPECT_TRUE(IsWindowVisible(dialog) && IsDlgButtonChecked(dialog, 11));
    EXPECT_EQ(GetOwner(dialog), next);
    EXPECT_TRUE(IsWindowEnabled(frame) && !IsWindowEnabled(next));
    // The dialog is visible again but still unanswered, so DoModal() has not returned.
    EXPECT_EQ(result, 0);
    desktop.click({(GetWindowRect(dialog).left + 3), GetWindowRect(dialog).top + 3});
    desktop.tap(VK_RETURN);
    EXPECT_EQ(result, IDOK);
    EXPECT_TRUE(IsWindowEnabled(next));
}

TEST_F(Dialogs, StandInTheMiddleOfWhatIsSeen) {
    const auto middle = [](const RECT& place) {
        return POINT{(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    };
    const auto place = [&] {
        POINT at;
        run([&] {
            at = middle(GetWindowRect(dialog));
            EndDialog(dialog, 0);
        });
        return at;
    };
    EXPECT_EQ(place(), middle(GetWindowRect(frame)));
    ShowWindow(frame, Show::minimize);
    EXPECT_EQ(place(), middle(GetWorkArea()));
    ShowWindow(frame, Show::restore);
    // The frame ends at the left edge of the screen. The middle would be negative, and
    // CenterWindow() limits it to 0.
    MoveWindow(frame, {-300, 0, 0, 100});
    run([&] {
        EXPECT_EQ(GetWindowRect(dialog).left, 0);
        EndDialog(dialog, 0);
    });

    // Who reads the question wants to see what it is about.
    const auto beside = [&](const RECT& frameAt) {
        RECT at;
        MoveWindow(frame, frameAt);
        run([&] {
            at = GetWindowRect(dialog);
            EndDialog(dialog, 0);
        });
        return at;
    };
    // The frame is only 80 high, so the dialog would cover it. It goes below, to 180 + 40 = 220.
    EXPECT_GT(beside({100, 100, 700, 180}).top, 180);
    const LONG bottom = GetWorkArea().bottom;
    // At the bottom of the screen there is no room below, so the dialog ends where the frame
    // begins.
    EXPECT_EQ(beside({100, bottom - 80, 700, bottom}).bottom, bottom - 80);

    EraseDialog grown([](EraseDialog& self) {
        // SWP_NOMOVE keeps the origin, and so start() centres the dialog a second time: (1000 -
        // 600) / 2 = 200 and (800 - 400) / 2 = 200.
        SetWindowPos(self, {}, {0, 0, 600, 400}, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    });
    MoveWindow(frame, {0, 0, 1000, 800});
    desktop.then([&] {
        EXPECT_EQ(GetWindowRect(grown), (RECT{200, 200, 800, 600}));
        EndDialog(grown, 0);
    });
    grown.DoModal(frame);
}

TEST_F(Dialogs, WithoutAModalLoopUseTheProgramsOwn) {
    dialog.create(frame);
    EXPECT_FALSE(IsWindowVisible(dialog));
    ShowWindow(dialog, Show::show);
    EXPECT_TRUE(IsWindowEnabled(frame));
    // The keys work without a modal loop because make() has installed a filter for them.
    desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), dialog.item(12));
    desktop.tap(VK_ESCAPE);
    EXPECT_FALSE(dialog.hwnd());
}

TEST_F(Dialogs, BecomePagesOfOthers) {
    EraseDialog page;
    const int result = run([&] {
        page.create(dialog);
        // As a child the page no longer handles dialog keys itself; the dialog around it does, and
        // Tab leads from its last button into the page.
        ModifyStyle(page, WS_POPUP | WS_CAPTION | WS_SYSMENU, WS_CHILD | WS_TABSTOP);
        SetParent(page, dialog);
        ShowWindow(page, Show::show);
        SetFocus(dialog.item(IDCANCEL));
        desktop.tap(VK_TAB);
        EXPECT_EQ(GetFocus(), page.item(11));
        // A page passes the command on instead of ending, so its window must still be there.
        SendMessage(page, WM_COMMAND, IDOK);
        EXPECT_TRUE(page.hwnd());
        desktop.tap(VK_ESCAPE);
    });
    EXPECT_EQ(result, IDCANCEL);
    EXPECT_FALSE(page.hwnd());
}

class StubbornDialog final : public EraseDialog {
  private:
    const MessageMap& messages() const override {
        // This map replaces the one of EraseDialog, so begin_ is not called. An empty handler is
        // enough to answer the commands before the dialog class sees them.
        static const MessageMap map{onCommandRange(1, 7, &StubbornDialog::stay)};
        return map;
    }
    void stay() {}
};

TEST_F(Dialogs, EndOnlyAsTheirMapAllows) {
    StubbornDialog stubborn;
    desktop.then([&] {
        desktop.tap(VK_ESCAPE);
        desktop.tap(VK_RETURN);
        SendMessage(stubborn, WM_CLOSE);
        // EndDialog() does not go through the map and works even here.
        EndDialog(stubborn, 42);
    });
    EXPECT_EQ(stubborn.DoModal(frame), 42);
}

class FailingDialog final : public EraseDialog {
  private:
    const MessageMap& messages() const override {
        static const MessageMap map{onCommandRange(1, 7, &FailingDialog::fail)};
        return map;
    }
    void fail() { throw std::runtime_error("no"); }
};

TEST_F(Dialogs, KeepWhatWasEnteredWhenTheirOkFailsButCanAlwaysBeLeft) {
    int reported = 0;
    // The reporter refers to a local variable, so the previous one is put back at the end.
    const ErrorReporter before = setErrorReporter([&](std::exception_ptr) { ++reported; });
    FailingDialog failing;
    desktop.then([&] {
        desktop.tap(VK_SPACE);
        desktop.tap(VK_RETURN);
        EXPECT_EQ(reported, 1);
        EXPECT_TRUE(IsDlgButtonChecked(failing, 11));
        // The handler for IDCANCEL throws as well and is reported, but this command ends the
        // dialog all the same.
        desktop.tap(VK_ESCAPE);
    });
    EXPECT_EQ(failing.DoModal(frame), IDCANCEL);
    EXPECT_EQ(reported, 2);
    setErrorReporter(before);
}

TEST_F(Dialogs, LeaveTheEndOfTheProgramToItsLoop) {
    EXPECT_EQ(run([] { PostQuitMessage(3); }), IDCANCEL);
    // The modal loop must leave the quit message for the outer loop, which returns its code.
    EXPECT_EQ(MessageLoop::run(), 3);
}

TEST_F(Dialogs, AnswerOtherThreadsMeanwhile) {
    frame.answer = [](const MSG& m) { return m.message == WM_APP ? Answer(5) : passOn(); };
    LRESULT answer = 0;
    std::thread worker;
    run([&] {
        worker = std::thread([&] {
            // The worker waits here until the modal loop answers for the frame. Without that
            // answer it would never reach EndDialog(), and run() would not return.
            answer = SendMessage(frame, WM_APP);
            EndDialog(dialog, IDOK);
        });
    });
    worker.join();
    EXPECT_EQ(answer, 5);
}

TEST_F(Dialogs, LiveOnASecondThread) {
    HWND splash;
    std::atomic<bool> shown = false;
    std::atomic<bool> stop = false;
    std::thread second([&] {
        EraseDialog own;
        splash = own.create({});
        ShowWindow(splash, Show::show);
        // Set after splash is written, so the first thread reads a valid handle once its wait is
        // over.
        shown = true;
        shown.notify_one();
        // The window belongs to this thread, and its text can be asked for from outside only while
        // this loop runs.
        MessageLoop::runUntil([&] { return stop.load(); });
    });
    shown.wait(false);
    EXPECT_TRUE(IsWindowVisible(splash));
    EXPECT_EQ(GetDlgItemText(splash, IDOK), u"Erase");
    stop = true;
    // Wakes the loop, which otherwise might not look at stop again.
    PostMessage(splash, WM_NOTIFY);
    second.join();
    // The dialog object was local to the thread and took its window with it.
    EXPECT_FALSE(IsWindow(splash));
}

TEST(MissingDialogs, AreErrors) {
    EXPECT_THROW(CDialogImpl({}, 1), std::runtime_error);
}

}  // namespace
}  // namespace tovan
