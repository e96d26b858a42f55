/*
 * Runs real boxes on a desktop in memory and checks their answers, their places and what they do
 * to their owners. MessageBox() returns only when it is answered, so the user's steps are queued
 * with desktop.then() beforehand and run while the box waits; a step can queue the next one. Tests
 * about haste stop the clock and pass time by hand. In them tap() is an answer that counts at
 * once, while typeBlindly() and clickBlindly() may come too early and be ignored. Later tests add
 * other stacks, threads and handlers that throw.
 */
#include "platform/dialogs/message_box.h"

#include <gmock/gmock.h>

#include <set>
#include <thread>

#include "platform/dialogs/message_box_buttons.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

/// The names of the buttons, from left to right.
std::vector<std::u16string> buttonNames(HWND box) {
    std::vector<std::u16string> names;
    // Siblings come in the order in which start() created them, which is that of the row. Texts
    // and icons have the id 0 and are passed over; an option would be listed too, as it has an id.
    for (HWND each = GetFirstChild(box); each; each = GetNextSibling(each)) {
        if (GetDlgCtrlID(each)) names.push_back(GetWindowText(each));
    }
    return names;
}

TEST(MessageBoxes, AnswerWithTheButtonThatEnterPresses) {
    MemoryDesktop desktop;
    // MB_YESNO without names has a row for Enter but none for Esc, which would only beep and leave
    // the box open for good.
    const struct {
        UINT type;
        int key;
        int answer;
    } cases[] = {
        {MB_OK, VK_RETURN, IDOK},
        {MB_OK, VK_ESCAPE, IDOK},
        {MB_OKCANCEL, VK_RETURN, IDOK},
        {MB_OKCANCEL, VK_ESCAPE, IDCANCEL},
        {MB_OKCANCEL | MB_DEFBUTTON2, VK_RETURN, IDCANCEL},
        {MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2, VK_RETURN, IDNO},
        {MB_YESNO, VK_RETURN, IDYES},
        {MB_YESNOCANCEL | MB_DEFBUTTON3, VK_RETURN, IDCANCEL},
    };
    for (const auto& [type, key, answer] : cases) {
        // Queued before the call, since the call does not return until the key has been pressed.
        desktop.then([&desktop, key = key] { desktop.tap(key); });
        EXPECT_EQ(MessageBox({}, u"Go on?", u"", type), answer) << std::hex << type;
    }
}

TEST(MessageBoxes, TakeNoAnswerForGranted) {
    MemoryDesktop desktop;
    // One name does not make two verbs, so Esc has no answer. The box must still be there
    // afterwards to show its buttons and to hear Alt+N, the letter of the standard "&No".
    desktop.then([&] {
        desktop.tap(VK_ESCAPE);
        EXPECT_EQ(desktop.beeps(), 1);
        EXPECT_THAT(buttonNames(GetActiveWindow()), ElementsAre(u"Replace", u"&No"));
        desktop.tap('N', {VK_MENU});
    });
    EXPECT_EQ(MessageBox({}, u"Replace it?", u"", MB_YESNO, {u"Replace"}), IDNO);
}

TEST(MessageBoxes, AreDismissedWithTheHarmlessVerb) {
    MemoryDesktop desktop;
    // Enter is among them because with two verbs defaultOf() follows escapeOf(), also when
    // kEscapeIsFirstButton turns it to the first button.
    const std::function<void()> ways[] = {[&] { desktop.tap(VK_ESCAPE); },
                                          [&] { desktop.tap(VK_RETURN); },
                                          [] { PostMessage(GetActiveWindow(), WM_CLOSE); }};
    for (const auto& dismiss : ways) {
        desktop.then(dismiss);
        EXPECT_EQ(MessageBox({}, u"Erase it?", u"", MB_YESNO, {u"Erase", u"Keep"}), IDNO);
        desktop.then(dismiss);
        EXPECT_EQ(
            MessageBox({}, u"Stay?", u"", MB_YESNO | kEscapeIsFirstButton, {u"Stay", u"Leave"}),
            IDYES);
    }
    // With kEnterAgrees Enter leaves the harmless side and goes by the MB_DEFBUTTON flags again.
    // None is set, so it presses the first.
    desktop.then([&] { desktop.tap(VK_RETURN); });
    EXPECT_EQ(MessageBox({}, u"Go on?", u"", MB_YESNO | kEnterAgrees, {u"Go on", u"Cancel"}),
              IDYES);
}

/// Somebody writes a letter while a question comes up.
TEST(MessageBoxes, AreNotAnsweredByWhatWasMeantForSomethingElse) {
    // How long they stop typing after the first words, and the key with which they go on.
    struct Case {
        LONG pause;
        int key;
    };
    MemoryDesktop desktop;
    // The pauses have to be exact, since the shortest and the longest lie on either side of what
    // could pass for reading.
    desktop.stopClock();
    const TestWindow frame(popup({0, 0, 400, 300}));
    // They look for the next word, and begin it with a capital. They correct the last one, or go on
    // to the next field.
    for (const auto& [pause, key] :
         {Case{1'900, VK_SHIFT}, {600, VK_BACK}, {600, VK_TAB}, {600, VK_LEFT}}) {
        SCOPED_TRACE(key);
        // Else the box would be the consequence of the last answer.
        desktop.passTime(2'000);
        // Without it the test would also pass if the typing itself had answered with IDNO.
        bool isOpen = false;
        // Both texts end with a space, which would press the button in focus. Tab and Left would
        // first move the focus to "Replace", so that the space after them would do the harm.
        desktop.then([&, pause = pause, key = key] {
            desktop.typeBlindly(u"Regards, ");
            desktop.passTime(pause);
            for (const bool down : {true, false})
                deliver(KeyEvent{.window = GetActiveWindow(), .key = key, .down = down});
            desktop.typeBlindly(u"Ann ");
        });
        // Now they rest for 2.1 seconds, and the next space counts. That it gives IDNO also shows
        // that neither Tab nor Left has moved the focus away from "Keep".
        desktop.then([&] {
            isOpen = GetActiveWindow() != frame;
            desktop.passTime(2'100);
            desktop.typeBlindly(u" ");
        });
        EXPECT_EQ(MessageBox(frame, u"Replace it?", u"", MB_YESNO, {u"&Replace", u"&Keep"}), IDNO);
        EXPECT_TRUE(isOpen);
    }
}

/// How a question ends for somebody who presses a key again until it works, and how often that is.
struct Pressed {
    int answer = 0;
    int times = 0;

    friend bool operator==(const Pressed&, const Pressed&) = default;
};
// Gives the user one press per step, with the pause that the press itself passes, and counts the
// presses until the box is gone. The standard buttons are used, so a space gives IDYES and Esc
// gives IDCANCEL.
Pressed pressUntilAnswered(const std::function<void(MemoryDesktop& desktop, int time)>& press) {
    MemoryDesktop desktop;
    desktop.stopClock();
    const TestWindow frame(popup({0, 0, 400, 300}));
    int times = 0;
    const std::function<void()> again = [&] {
        // The frame is active again once the box has closed, which ends the chain.
        if (GetActiveWindow() == frame) return;
        press(desktop, ++times);
        // Queues itself for the next wait. The function is captured by reference and lives in this
        // frame, as does the desktop.
        desktop.then(again);
    };
    desktop.then(again);
    const int answer = MessageBox(frame, u"Replace it?", u"", MB_YESNOCANCEL);
    return {answer, times};
}

TEST(MessageBoxes, AreNotCancelledBeforeTheyCanBeRead) {
    // The first Esc comes after 1.9 seconds and is ignored, the second after 1.9 + 0.2 = 2.1
    // seconds and counts. So the time runs from the box and not from the last press.
    const auto pressed = pressUntilAnswered([](MemoryDesktop& desktop, int time) {
        desktop.passTime(time == 1 ? 1'900 : 200);
        for (const bool down : {true, false}) {
            deliver(KeyEvent{.window = GetActiveWindow(), .key = VK_ESCAPE, .down = down});
        }
    });
    EXPECT_EQ(pressed, (Pressed{IDCANCEL, 2}));
}

TEST(MessageBoxes, HearWhoPressesTheSameKeyAgainUntilItWorks) {
    // The presses come 0.9, 1.8 and 2.7 seconds after the box, and the third counts. If an ignored
    // press started the time anew, none ever would.
    const auto pressed = pressUntilAnswered([](MemoryDesktop& desktop, int) {
        desktop.passTime(900);
        desktop.typeBlindly(u" ");
    });
    EXPECT_EQ(pressed, (Pressed{IDYES, 3}));
}

/// A question comes up under the mouse of somebody who clicks again, since nothing seems to happen.
TEST(MessageBoxes, AreAnsweredOnlyByClicksThatWereMeantForThem) {
    // The milliseconds until the second click, how many pixels the mouse is moved aside before it,
    // and whether it may answer. A mouse that has come 60 pixels counts after 700 ms, one that has
    // moved 6 does not even after 1700. A box that came by itself ignores the 60 pixels at 400 ms
    // and takes them at 600.
    struct Case {
        const char* name;
        bool byItself;
        DWORD after;
        LONG way;
        bool counts;
    };
    constexpr Case kCases[] = {
        {"a second click", false, 1000, 0, false},
        {"one of a hand that does not keep still", false, 1700, 6, false},
        {"one after reading, with the mouse in place", false, 2100, 0, true},
        {"one for which the mouse has come", false, 700, 60, true},
        {"one on the way to something else", true, 400, 60, false},
        {"one that answers what came by itself", true, 600, 60, true},
    };
    MemoryDesktop desktop;
    desktop.stopClock();
    const TestWindow frame(popup({0, 0, 800, 600}));
    const auto ask = [&] {
        return MessageBox(frame, u"Erase it?", u"", MB_YESNO, {u"&Erase", u"&Keep"});
    };
    POINT erase;
    // The first box is only there to be measured. The later ones have the same text and buttons,
    // so "Erase" stands in the same place.
    desktop.then([&] {
        const RECT button = GetWindowRect(GetDlgItem(GetActiveWindow(), IDYES));
        erase = button.origin() + POINT{button.width() / 2, button.height() / 2};
        desktop.tap(VK_ESCAPE);
    });
    ask();
    // The case whose box is open, or null between boxes.
    const Case* current = nullptr;
    for (const Case& click : kCases) {
        // Long enough that this click is not taken for a part of the previous case.
        desktop.passTime(5000);
        // Hits the frame, where the button is about to appear, and makes the box a consequence of
        // the click unless comesByItself() says otherwise.
        desktop.click(erase);
        if (click.byItself) comesByItself();
        desktop.then([&] {
            desktop.passTime(click.after);
            desktop.moveMouse(erase + POINT{click.way, 0});
            desktop.clickBlindly(erase);
            // An answer closes the box before that.
            desktop.then([&, asked = &click] {
                // If the click has answered, this step is left over and may run in a later box.
                // Comparing the cases keeps it from dismissing that one.
                if (asked == current) desktop.tap(VK_ESCAPE);
            });
        });
        // Has to be set before ask(), because the steps run inside it.
        current = &click;
        EXPECT_EQ(ask(), click.counts ? IDYES : IDNO) << click.name;
        current = nullptr;
    }
}

/// "Keep" for one file after the other, as fast as people click, and no other answer like that.
TEST(MessageBoxes, TakeTheSameHarmlessAnswerInARow) {
    // The button pressed first in each question and the milliseconds until it is clicked again in
    // the next. Only a button that both Enter and Esc give, in a box with a choice, is marked as
    // harmless. "Record" is a single name, so Enter gives IDOK and Esc gives IDCANCEL, and it is
    // not marked.
    struct Case {
        const char* name;
        int type;
        std::initializer_list<std::u16string_view> buttons;
        int pressed;
        DWORD after;
        bool counts;
    };
    const Case cases[] = {
        {"the harmless answer", MB_YESNO, {u"&Replace", u"&Keep"}, IDNO, 600, true},
        {"a double click", MB_YESNO, {u"&Replace", u"&Keep"}, IDNO, 100, false},
        {"the other answer", MB_YESNO, {u"&Replace", u"&Keep"}, IDYES, 600, false},
        {"a notice", MB_OK, {}, IDOK, 600, false},
        {"what Enter gives, but not Esc",
         MB_YESNOCANCEL,
         {u"Overwrite", u"Keep"},
         IDYES,
         600,
         false},
        {"agreeing", MB_OKCANCEL, {u"Record"}, IDOK, 600, false},
    };
    for (const Case& row : cases) {
        // A desktop of its own for each row, so that no row inherits the clicks of the one before.
        MemoryDesktop desktop;
        desktop.stopClock();
        const TestWindow frame(popup({0, 0, 800, 600}));
        // The number of the question that is open, 0 when none is. It serves the same end as the
        // pointer to the case in the test above.
        int open = 0;
        int number = 0;
        // Asks one question, lets the user act, and tells whether that closed it. If not, the
        // second step finds its own number still open, notes it and presses Esc.
        const auto isAnswered = [&](const std::function<void()>& user) {
            bool isLeftOpen = false;
            open = ++number;
            desktop.then(user);
            desktop.then([&, asked = open] {
                if (asked != open) return;
                isLeftOpen = true;
                desktop.tap(VK_ESCAPE);
            });
            MessageBox(frame, u"Which one?", u"", static_cast<UINT>(row.type), row.buttons);
            open = 0;
            return !isLeftOpen;
        };
        POINT answer;
        // After five seconds the first click counts in every row. It also fixes the place for the
        // clicks that follow.
        EXPECT_TRUE(isAnswered([&] {
            const RECT button = GetWindowRect(GetDlgItem(GetActiveWindow(), row.pressed));
            answer = button.origin() + POINT{button.width() / 2, button.height() / 2};
            desktop.passTime(5000);
            desktop.click(answer);
        })) << row.name;
        // The mouse does not move, so the time and the kind of answer alone decide.
        const auto clickAgain = [&] {
            desktop.passTime(row.after);
            desktop.clickBlindly(answer);
        };
        // Twice, since a third answer in a row has to be treated like the second.
        for (int next = 0; next < 2; ++next)
            EXPECT_EQ(isAnswered(clickAgain), row.counts) << row.name;
    }
}

TEST(MessageBoxes, AreNotAnsweredByAKeyThatIsStillHeld) {
    MemoryDesktop desktop;
    const TestWindow frame(popup({0, 0, 400, 300}));
    // R goes with Alt as the letter of "&Replace"; Enter presses the same button because of
    // kEnterAgrees.
    for (const int key : {int{'R'}, VK_RETURN}) {
        const auto ask = [&](std::u16string_view text) {
            return MessageBox(frame, text, u"", MB_YESNO | kEnterAgrees, {u"&Replace", u"&Keep"});
        };
        // The key goes down and is not released, so it is still held when the second question
        // comes up.
        desktop.then([&] {
            if (key == 'R') desktop.pressKey(VK_MENU);
            desktop.pressKey(key);
        });
        EXPECT_EQ(ask(u"Replace this one?"), IDYES);
        // The second press without a release stands for a key that repeats. Were it heard, the
        // answer would be IDYES; instead the box is still there for Esc.
        desktop.then([&] {
            desktop.pressKey(key);
            desktop.releaseKey(key);
            desktop.releaseKey(VK_MENU);
            desktop.tap(VK_ESCAPE);
        });
        EXPECT_EQ(ask(u"Replace that one?"), IDNO);
    }
}

/// The second question stands where the first was, with other buttons.
TEST(MessageBoxes, TakeNoAnswerForAQuestionThatHasGone) {
    MemoryDesktop desktop;
    desktop.stopClock();
    const TestWindow frame(popup({0, 0, 400, 300}));
    bool matters = true;
    desktop.click({10, 10});
    // The box notices this at its next tick and closes with IDCANCEL, which askWhile() reports to
    // comesByItself().
    desktop.then([&] { matters = false; });
    askWhile([&] { return matters; }, frame, u"Stop it?", u"", MB_YESNO, {u"&Stop", u"&Go on"});
    // The focus is on "Spoil", as kEnterAgrees makes the first verb the default, so a space that
    // counted would give IDYES.
    desktop.then([&] { desktop.typeBlindly(u" "); });
    desktop.then([&] { desktop.tap(VK_ESCAPE); });
    EXPECT_EQ(MessageBox(frame, u"Spoil it?", u"", MB_YESNO | kEnterAgrees, {u"Spoil", u"Go on"}),
              IDNO);
}

TEST(MessageBoxes, HaveTheirButtonsWhereTheQuestionBeforeHadThem) {
    MemoryDesktop desktop;
    // The left edges of the last button of each question. A set keeps equal ones once, so a single
    // entry means that they coincide.
    std::set<LONG> placesOfLast;
    const auto ask = [&](std::u16string_view text, UINT type, int last) {
        desktop.then([&, last] {
            placesOfLast.insert(GetWindowRect(GetDlgItem(GetActiveWindow(), last)).left);
            EndDialog(GetActiveWindow(), last);
        });
        MessageBox({}, text, u"", type);
    };
    // The text is wrapped at 400 at most, so with the icon both boxes are 496 wide, however long
    // their texts are. Without that common width the short one would be narrower and its buttons
    // elsewhere.
    ask(u"This disc looks like the original, or a copy. Do you want to erase it?",
        MB_YESNO | MB_ICONQUESTION, IDNO);
    ask(u"Insert the next disc.", MB_OKCANCEL | MB_ICONINFORMATION, IDCANCEL);
    EXPECT_EQ(placesOfLast.size(), 1u);
}

TEST(MessageBoxes, FitOnTheScreen) {
    MemoryDesktop desktop({800, 600});
    std::u16string text;
    // Far too much for the width of 400 and for the next one of 600, so textSize() has to cut the
    // height.
    for (int i = 0; i < 1000; ++i) text += u"long ";
    desktop.then([&] {
        const RECT place = GetWindowRect(GetActiveWindow());
        // The part within the work area equals the whole only if nothing sticks out.
        EXPECT_EQ(place.intersected(desktop.screen().workArea), place);
        desktop.tap(VK_RETURN);
    });
    MessageBox({}, text);
}

TEST(MessageBoxes, StayInFrontOfADialogThatWasOpenAlready) {
    MemoryDesktop desktop;
    TestWindow frame(popup({0, 0, 500, 500}));
    desktop.then([&] {
        const HWND first = GetActiveWindow();
        // Queued from within the first box, for the second one to run. Though the frame is named
        // as owner, the second box has to belong to the first.
        desktop.then([&desktop, first] {
            EXPECT_EQ(GetOwner(GetActiveWindow()), first);
            EXPECT_FALSE(IsWindowEnabled(first));
            desktop.tap(VK_RETURN);
        });
        MessageBox(frame, u"Work in the background has failed.");
        // The second box has closed, but the first is still open, so the frame must not be enabled
        // yet.
        EXPECT_FALSE(IsWindowEnabled(frame));
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(MessageBox(frame, u"Go on?", u"", MB_YESNO), IDYES);
    EXPECT_TRUE(IsWindowEnabled(frame));
}

TEST(MessageBoxes, OfSeveralStacksAreAnsweredInAnyOrder) {
    MemoryDesktop desktop;
    TestWindow left(popup({0, 0, 500, 500}));
    TestWindow right(popup({500, 0, 1000, 500}));
    std::vector<std::u16string> answered;
    // Returns as soon as the box waits, so it is the active window by then. Frame and text are
    // captured by value because they are needed after that.
    const auto ask = [&](HWND frame, std::u16string text) {
        runOnOwnStack([&answered, frame, text = std::move(text)] {
            try {
                throw std::runtime_error("The disc is full");
            } catch (const std::runtime_error&) {
                // The box waits inside a handler. Three exceptions are thus being handled at once,
                // each on its own stack, and they end in another order than they began.
                MessageBox(frame, text);
                answered.push_back(text);
            }
        });
        return GetActiveWindow();
    };
    const HWND first = ask(left, u"first");
    const HWND second = ask(right, u"second");
    const HWND third = ask(left, u"third");
    for (const HWND box : {first, second, third}) PostMessage(box, WM_CLOSE);
    MessageLoop::pump(0);
    // The first one is covered by the third, and closes only after that.
    EXPECT_THAT(answered, ElementsAre(u"second", u"third", u"first"));
    EXPECT_TRUE(IsWindowEnabled(left));
    EXPECT_TRUE(IsWindowEnabled(right));
}

TEST(MessageBoxes, OutlastTheirOwnHandlers) {
    MemoryDesktop desktop;
    TestWindow frame(popup({0, 0, 500, 500}));
    bool isOpen = true;
    runOnOwnStack([&] {
        MessageBox(frame, u"Go on?");
        isOpen = false;
    });
    const HWND box = GetActiveWindow();
    // A child of the box whose handler ends the dialog and then runs the loop itself. The box must
    // not return while that handler is still at work inside its window.
    TestWindow inside(child(box, {0, 0, 10, 10}), [&](const MSG& m) {
        if (m.message != WM_APP) return passOn();
        EndDialog(box, IDOK);
        MessageLoop::pump(0);
        EXPECT_TRUE(isOpen) << "under a handler that still waits";
        return Answer(0);
    });
    // Posted, so that the handler runs from the loop below; the box goes once it has returned.
    PostMessage(inside, WM_APP);
    MessageLoop::pump(0);
    EXPECT_FALSE(isOpen);
}

TEST(MessageBoxes, ComeFromOtherThreads) {
    MemoryDesktop desktop;
    TestWindow frame(popup({0, 0, 500, 500}));
    int answer = 0;
    std::atomic<bool> done = false;
    // The box is shown from this thread, while the main thread has to keep its loop running for
    // the frame.
    std::thread worker([&] {
        desktop.then([&] {
            EXPECT_FALSE(IsWindowEnabled(frame));
            desktop.tap(VK_RETURN);
        });
        answer = MessageBox(frame, u"Insert a disc");
        done = true;
        // Wakes the loop, which could otherwise sleep on without looking at the flag again. The
        // flag is set after the answer, so the answer is there when it is seen.
        PostMessage(frame, WM_NULL);
    });
    MessageLoop::runUntil([&] { return done.load(); });
    worker.join();
    EXPECT_EQ(answer, IDOK);
    EXPECT_TRUE(IsWindowEnabled(frame));
}

TEST(Errors, OfHandlersAreShownOnceAndTheProgramLivesOn) {
    MemoryDesktop desktop;
    TestWindow frame(popup({0, 0, 500, 500}));
    class Failing final : public CWindowImpl {
      private:
        const MessageMap& messages() const override {
            static const MessageMap map{onMessage(WM_APP, &Failing::fail)};
            return map;
        }
        void fail() { throw std::runtime_error("The disc is full"); }
    } window;
    window.create({.parent = frame});
    int boxes = 0;
    // The second message fails while the box of the first is open. Its error goes to the debug
    // output alone, so this step runs once and the count stays at 1.
    desktop.then([&] {
        ++boxes;
        // For a popup GetParent() gives the owner, here the frame that was active when the handler
        // failed.
        EXPECT_EQ(GetParent(GetActiveWindow()), frame);
        SendMessage(window, WM_APP);
        desktop.tap(VK_RETURN);
    });
    SendMessage(window, WM_APP);
    EXPECT_EQ(boxes, 1);
    EXPECT_EQ(GetActiveWindow(), frame);

    // The flag in showError() was cleared when the first box closed, so the same error gets a box
    // again.
    desktop.then([&] {
        ++boxes;
        desktop.tap(VK_RETURN);
    });
    SendMessage(window, WM_APP);
    EXPECT_EQ(boxes, 2);
}

}  // namespace
}  // namespace tovan
