/*
 * Uses the launcher at random until it closes or the session's steps are used up. run() queues the
 * first turn, and each turn queues the next, plans a step if the hands are idle and then makes one
 * move. planStep() picks window_ from the windows in sight and calls one member function as the
 * step, which as a rule plans moves or passes on to another step. Steps come from the errand_
 * queue or from the weighted table in anyHabit(). stretch_ outlives the object and carries the
 * dice, the step count and the tries from one session to the next.
 */
#include "tools/monkey/monkey.h"

#include <thread>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/text.h"
#include "platform/system/installed_files.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"
#include "tools/monkey/sight.h"

namespace tovan::monkey {
namespace {

using namespace launcher;
using namespace std::chrono_literals;

constexpr int kLongestSession = 1500;
/// Only one of so many steps is painted, which would else take most of the time.
constexpr int kStepsOfPainting = 6;
constexpr DWORD kMillisecondsOfStep = 120;

RunningLauncher::Options withAllPlugins(Dice& dice) {
    return {.plugins = {{u"Audio\\Brantor.dll", u"Brantor.Plugin"},
                        {u"Copy\\Caddeck.dll", u"Caddeck.Plugin"},
                        {u"Archive\\Ferrow.dll", u"Ferrow.Plugin"}},
            .screen = kScreen,
            .beforeStart = [language = dice.among({u"ENU", u"DEU"})] {
                writeSetting(setting::kBuildLang, language);
                if (!registerLibrary(u"Quillet.dll")) fail("the backup has no engine");
            }};
}

POINT middleOf(HWND window) {
    const RECT place = GetWindowRect(window);
    return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
}

}  // namespace

// Members are built in the order of their declaration, so dice_ is bound to stretch_.dice before
// withAllPlugins() throws it, and startBoxes_ exists before the launcher starts. With 200 steps
// taken and a throw of 49 the session's last step is 250, or stretch.steps if that is less.
Monkey::Monkey(Stretch& stretch)
    : stretch_(stretch),
      launcher_(withAllPlugins(dice_)),
      drives_(stretch, launcher_),
      lastStep_(std::min(stretch.steps, stretch.stepsTaken + 1 + dice_.below(kLongestSession))) {}

void Monkey::run() {
    stretch_.say("start");
    startBoxes_.reset();
    const ErrorReporter before = setErrorReporter([](const std::exception_ptr& error) {
        fail("an error has left a handler: " + toUtf8(errorText(error)));
    });
    desktop_.then([this] { takeTurn(); });
    MessageLoop::run();
    // Set before the shutdown, so that a turn still in the queue returns at once and queues no
    // other.
    over_ = true;
    stretch_.say("end");
    // A start is slow, so what has closed the program is seldom tried again.
    if (stretch_.stepsTaken < lastStep_) stretch_.tries[stretch_.lastTried] += kLongestSession;
    // The reporter above stays in place during the shutdown, so an error that leaves a handler
    // there ends the run as well. The former one comes back only afterwards.
    launcher_.shutDown();
    setErrorReporter(before);
}

// Turns

void Monkey::takeTurn() {
    if (over_) return;
    // main() watches this count from its own thread. A handler that never returns to a message
    // loop leaves it unchanged, which is taken for a hang.
    ++stretch_.pulse;
    // The next turn is queued before the move is made: a move that opens a dialog may not return
    // until the dialog closes, and it takes further turns inside to close it.
    desktop_.then([this] { takeTurn(); });
    stretch_.tally.look(launcher_.tasks());
    // planStep() plans a move before it can return early, so moveOn() finds the queue filled even
    // when no step was chosen.
    if (hands_.areIdle()) planStep();
    hands_.moveOn();
}

void Monkey::planStep() {
    // Moves given to doFirst() go ahead of this one, and so are made in the same turn in which the
    // step is planned.
    hands_.plan([this] { desktop_.passTime(kMillisecondsOfStep); });
    const HWND frame = launcher_.suite().GetMainWindow();
    // Restoring a minimized frame uses up no step, nor does waiting for a window below.
    if (IsIconic(frame)) return hands_.plan([frame] { ShowWindow(frame, Show::restore); });
    std::vector<HWND> windows = openWindows();
    expectLife(!windows.empty());
    if (windows.empty()) return;
    window_ = dice_.oneIn(8) ? dice_.among(windows) : windows.front();
    if (!desktop_.activeWindow())
        hands_.plan([this, last = windows.back()] { desktop_.switchTo(last); });
    // From here on stepsTaken stands still, and each new plan is another attempt to leave.
    if (stretch_.stepsTaken >= lastStep_) return planLeaving();

    ++stretch_.stepsTaken;
    paints_ = dice_.oneIn(kStepsOfPainting);
    // With a damage of 25, the throws 0 to 24 open a damaged file. The errand keeps its place
    // meanwhile.
    if (dice_.below(100) < stretch_.damage && isAtFrame()) return openDamagedFile();
    // During an errand, one step in six is a habit pushed in front. It is taken at once below, and
    // the errand goes on after it.
    if (errand_.empty() || dice_.oneIn(6)) errand_.push_front(anyHabit());
    const Step step = errand_.front();
    // Taken off before the call, because beginErrand() replaces the whole queue.
    errand_.pop_front();
    (this->*step)();
}

Monkey::Step Monkey::anyHabit() {
    struct Habit {
        int percent;
        Step step;
    };
    // The shares must add up to 100. With less, a high throw would find no entry, and the result
    // would be read from past the end of the table.
    static constexpr Habit kHabits[] = {{33, &Monkey::click},
                                        {3, &Monkey::clickBehind},
                                        {4, &Monkey::doubleClick},
                                        {3, &Monkey::rightClick},
                                        {3, &Monkey::drag},
                                        {1, &Monkey::turnWheel},
                                        {13, &Monkey::pressKey},
                                        {5, &Monkey::pressShortcut},
                                        {4, &Monkey::type},
                                        {6, &Monkey::drop},
                                        {1, &Monkey::resize},
                                        {1, &Monkey::minimize},
                                        {1, &Monkey::changeMode},
                                        {1, &Monkey::workElsewhere},
                                        {2, &Monkey::close},
                                        {3, &Monkey::wait},
                                        {2, &Monkey::changeDisc},
                                        {1, &Monkey::causeFault},
                                        {2, &Monkey::goToTask},
                                        {3, &Monkey::pressBigButton},
                                        {1, &Monkey::saveProject},
                                        {1, &Monkey::openFile},
                                        {1, &Monkey::openDamagedFile},
                                        {5, &Monkey::beginErrand}};
    // Each entry takes its share off the throw, and the first to bring it below zero is chosen. A
    // throw of 37 becomes 4 after click, 1 after clickBehind and -3 at doubleClick. This relies on
    // the entries being visited once each and in order.
    int throwOfDice = dice_.below(100);
    return std::ranges::find_if(
               kHabits, [&](const Habit& habit) { return (throwOfDice -= habit.percent) < 0; })
        ->step;
}

bool Monkey::skipsPainting(const MSG& message) const {
    if (paints_ || message.message != WM_PAINT) return false;
    // A WM_PAINT that is merely dropped would come again as long as part of the window is invalid,
    // so the window is marked as valid.
    RedrawWindow(message.window, nullptr, RDW_VALIDATE | RDW_FRAME);
    return true;
}

// One usable window resets the timeout, so only an unbroken spell without any ends the run.
void Monkey::expectLife(bool alive) {
    if (alive) {
        withoutWindow_ = {};
        return;
    }
    if (withoutWindow_.runsOut()) fail("no window takes input" + describeDeadEnd());
    std::this_thread::sleep_for(1ms);
}

/// Whatever state the program is in, there must be a way out of it.
void Monkey::planLeaving() {
    // Unlike withoutWindow_, this timeout isn't reset in between: it spans the whole attempt to
    // leave, with all its dialogs.
    if (leaving_.runsOut()) fail("no way out of " + describe(window_));
    drives_.mend();
    if (dice_.oneIn(10)) return dice_.oneIn(2) ? click() : goToTask();
    // Away from the frame, three plans in four try a button. The fourth passes over every task in
    // the loop below and ends with Escape and a close.
    if (!isAtFrame() && !dice_.oneIn(4)) return answer();
    // A task that waits for a disc keeps the program open until it is cancelled.
    TaskMgr& tasks = launcher_.tasks();
    for (const TaskElement* task : tasksOf(tasks)) {
        if (!isAtFrame() || !stretch_.tally.isRunning(*task)) continue;
        // Only the current task can be cancelled by its button. Another one that runs is selected
        // first, and a later plan presses the button.
        if (tasks.IsCurrentTask(task->guid) && !tasks.isMiniMode())
            return pressButton(u"actionCancel.btn");
        return select(task->guid);
    }
    stretch_.say("leave " + describe(window_));
    hands_.planKey(VK_ESCAPE);
    hands_.plan([window = window_] { deliver(CloseEvent{window}); });
}

// False as well while a window holds the mouse capture, even if window_ is the frame.
bool Monkey::isAtFrame() const {
    return window_ == launcher_.suite().GetMainWindow() && !GetCapture();
}

// Mouse

POINT Monkey::anyPlace() {
    // Curiosity: of a few controls, the one that has been tried least.
    const std::vector<HWND> controls = controlsOf(window_);
    // Made of class, text and id rather than the handle, since the counts in stretch_ must still
    // fit when the next session creates its windows anew.
    const auto key = [](HWND control) {
        return describe(control) + std::to_string(GetDlgCtrlID(control));
    };
    // A control not seen before gets an entry of 0 and so wins over those already tried.
    const auto tries = [&](HWND control) -> int& { return stretch_.tries[key(control)]; };
    // With three draws that have 5, 0 and 2 tries, the second is taken. The same control may be
    // drawn more than once.
    const HWND control = std::ranges::min(
        {dice_.among(controls), dice_.among(controls), dice_.among(controls)}, {}, tries);
    constexpr int kTriesOfLabel = 20;
    // One try of a label weighs as much as 20 of another control, so labels soon fall behind.
    tries(control) += isLabel(control) ? kTriesOfLabel : 1;
    // run() reads this to charge the last control aimed at when the program closes early.
    stretch_.lastTried = key(control);
    const RECT place = GetWindowRect(control);
    // The rows of a list are at its top.
    constexpr LONG kFirstRows = 90;
    // Half of the aims at a control 400 high stay within its top 90. One that is 23 high keeps its
    // full height, and so does the window itself.
    const LONG height = control != window_ && dice_.oneIn(2) ? std::min(kFirstRows, place.size().cy)
                                                             : place.size().cy;
    const POINT at{place.left + dice_.below(place.size().cx), place.top + dice_.below(height)};
    stretch_.say("  at " + describe(control) + " of " + describe(window_));
    return at;
}

void Monkey::click() {
    stretch_.say("click");
    hands_.planClick(anyPlace(), MouseButton::left);
}

/// On the frame that waits for a dialog: some of its buttons put that off.
void Monkey::clickBehind() {
    if (isAtFrame()) return click();
    const HWND control = dice_.among(controlsOf(launcher_.suite().GetMainWindow()));
    stretch_.say("click behind, at " + describe(control));
    hands_.planClick(middleOf(control), MouseButton::left);
}

void Monkey::answer() {
    std::vector<HWND> buttons = controlsOf(window_);
    std::erase_if(buttons, [](HWND control) { return GetClassName(control) != u"BUTTON"; });
    if (buttons.empty()) return click();
    const HWND button = dice_.among(buttons);
    stretch_.say("answer " + describe(button));
    hands_.planClick(middleOf(button), MouseButton::left);
}

// Both clicks share one point and no time is planned between them, so that they can count as a
// double click.
void Monkey::doubleClick() {
    stretch_.say("double click");
    const POINT at = anyPlace();
    hands_.planClick(at, MouseButton::left);
    hands_.planClick(at, MouseButton::left);
}

void Monkey::rightClick() {
    stretch_.say("right click");
    hands_.planClick(anyPlace(), MouseButton::right);
}

void Monkey::drag() {
    stretch_.say("drag");
    const POINT from = anyPlace();
    const POINT to = anyPlace();
    hands_.planMouse(from);
    hands_.plan([this] { desktop_.press(); });
    hands_.planMouse({(from.x + to.x) / 2, (from.y + to.y) / 2});
    // pressKey() plans at the end of the queue, which puts the key between the press and the
    // release of the button.
    if (dice_.oneIn(4)) pressKey();
    hands_.planMouse(to);
    hands_.plan([this] { desktop_.release(); });
}

void Monkey::turnWheel() {
    stretch_.say("wheel");
    hands_.planMouse(anyPlace());
    // From -5 to 5, thrown when the move is made rather than when it is planned.
    hands_.plan([this] { desktop_.turnWheel(dice_.below(11) - 5); });
}

void Monkey::drop() {
    std::vector<std::u16string> paths(1 + dice_.below(4));
    for (std::u16string& path : paths) {
        path =
            dice_.oneIn(10) ? stretch_.belongings.damaged(dice_) : stretch_.belongings.any(dice_);
        stretch_.say("drop " + toUtf8(path));
    }
    // The clipboard gets the files even if no drop follows, so a later Ctrl+V can paste them.
    desktop_.copyFiles(paths);
    if (!isAtFrame()) return type();
    hands_.dropOn(anyPlace(), paths);
}

// Keyboard

void Monkey::pressKey() {
    // A key listed twice comes twice as often: Tab, Return and Down have two of the 20 places
    // each. The function keys F1 to F12 share one.
    const int key =
        dice_.among({VK_TAB,    VK_TAB,  VK_RETURN, VK_RETURN, VK_ESCAPE,
                     VK_SPACE,  VK_UP,   VK_DOWN,   VK_DOWN,   VK_LEFT,
                     VK_RIGHT,  VK_HOME, VK_END,    VK_PRIOR,  VK_NEXT,
                     VK_DELETE, VK_BACK, VK_INSERT, VK_APPS,   VK_F1 + dice_.below(12)});
    const int held = dice_.oneIn(5) ? dice_.among({VK_SHIFT, VK_CONTROL, VK_MENU}) : 0;
    stretch_.say("key " + std::to_string(key) + " with " + std::to_string(held) + " in " +
                 describe(GetFocus()));
    hands_.planKey(key, held);
}

void Monkey::pressShortcut() {
    const char letter = static_cast<char>('A' + dice_.below(26));
    const bool alt = dice_.oneIn(3);
    stretch_.say((alt ? "Alt+" : "Ctrl+") + std::string(1, letter));
    // The virtual key codes of letters are their capitals in ASCII, so the letter serves as the
    // key.
    hands_.planKey(letter, alt ? VK_MENU : VK_CONTROL);
}

void Monkey::type() {
    // Elsewhere each letter would be a command, and the rest of the text would come too late.
    if (!equalIgnoringCase(GetClassName(GetFocus()), u"Edit")) return click();
    const std::u16string word = dice_.among<std::u16string>(
        {u"a", u"Holiday", u"0", u"-1", u"99999999999", u"%1 %s %n", u"..", u"*?<|\"", u" ",
         u"Größe 日本", std::u16string(300, u'w')});
    const std::u16string text =
        dice_.among({word, stretch_.belongings.any(dice_), stretch_.belongings.image(dice_)});
    stretch_.say("type " + toUtf8(text));
    // Selects the old text, so that the paste replaces it.
    hands_.planKey('A', VK_CONTROL);
    hands_.plan([=, this] { desktop_.setClipboardText(text); });
    hands_.planKey('V', VK_CONTROL);
    hands_.plan([this] { desktop_.type(dice_.among({u"", u"", u"", u"7", u"x"})); });
    if (!dice_.oneIn(4)) hands_.planKey(VK_RETURN);
}

// The desktop

void Monkey::resize() {
    if (!isAtFrame()) return;
    // Between just over half of the screen and all of it: 641 to 1280 wide and 513 to 1024 high.
    const SIZE size{kScreen.cx - dice_.below(kScreen.cx / 2),
                    kScreen.cy - dice_.below(kScreen.cy / 2)};
    stretch_.say("resize");
    if (!launcher_.tasks().isMiniMode())
        hands_.plan([=, this] { MoveWindow(window_, RECT::at({}, size)); });
    // This leaves no window active, so the next planStep() plans the switch back.
    hands_.plan([this] { desktop_.switchTo({}); });
}

void Monkey::minimize() {
    if (!isAtFrame()) return workElsewhere();
    stretch_.say("minimize");
    hands_.plan([this] { PostMessage(window_, WM_SYSCOMMAND, SC_MINIMIZE); });
}

void Monkey::changeMode() {
    if (!isAtFrame()) return workElsewhere();
    stretch_.say("change the mode");
    hands_.plan([this] { PostMessage(window_, WM_COMMAND, menu::kMiniMode); });
}

void Monkey::workElsewhere() {
    stretch_.say("write in another program");
    hands_.plan([this] { desktop_.switchTo({}); });
    wait();
    // Checks only after the wait, when a window that pushed itself forward would show as active.
    hands_.plan([this] {
        if (desktop_.activeWindow()) fail("the keyboard was taken from another program");
        desktop_.switchTo(openWindows().empty() ? HWND() : openWindows().front());
    });
    hands_.plan([this] { desktop_.typeBlindly(u"Regards, Ann "); });
}

void Monkey::close() {
    // On the frame, 19 of 20 of these steps do nothing, as closing it ends the session.
    if (window_ == launcher_.suite().GetMainWindow() && !dice_.oneIn(20)) return;
    stretch_.say("close " + describe(window_));
    hands_.plan([window = window_] { deliver(CloseEvent{window}); });
}

void Monkey::wait() {
    stretch_.say("wait");
    // Up to 19 ticks of 240 milliseconds each. Every tick is a move of its own, so the message
    // loop runs in between.
    for (int tick = dice_.below(20); tick > 0; --tick) {
        hands_.plan([this] {
            // The recorder works by the real clock.
            if (stretch_.tally.isAnyRunning()) std::this_thread::sleep_for(2ms);
            desktop_.passTime(2 * kMillisecondsOfStep);
        });
    }
}

// Short cuts

void Monkey::goToTask() {
    if (!isAtFrame()) return close();
    const TaskElement* const task = dice_.among(tasksOf(launcher_.tasks()));
    stretch_.say("go to " + toUtf8(task->windowName));
    select(task->guid);
}

void Monkey::select(const GUID& task) {
    hands_.doFirst([=, this] {
        // The other steps that use fullFrame() turn back in mini mode, so this one leaves that
        // mode first.
        if (launcher_.tasks().isMiniMode()) launcher_.tasks().CloseActiveTask();
        launcher_.suite().fullFrame()->view().taskList().SelectTask(task);
    });
}

void Monkey::pressBigButton() {
    isAtFrame() ? pressButton(u"action.btn") : type();
}

void Monkey::pressButton(std::u16string_view id) {
    if (launcher_.tasks().isMiniMode()) return click();
    const auto* button = launcher_.suite().fullFrame()->view().FindChildWindow(id, true);
    if (!button) return click();
    stretch_.say("press " + toUtf8(id));
    hands_.planClick(middleOf(*button), MouseButton::left);
}

void Monkey::saveProject() {
    const TaskElement* const task = launcher_.tasks().GetCurrentTaskElement();
    if (!isAtFrame() || !task) return click();
    const std::u16string path = stretch_.belongings.project(dice_);
    stretch_.say("save " + toUtf8(path));
    // The task pointer is kept only until this same turn makes the move, as doFirst() puts it in
    // front of everything planned.
    hands_.doFirst([=, this] { launcher_.tasks().saveProject(task->guid, path); });
}

void Monkey::openFile() {
    open(stretch_.belongings.any(dice_));
}

void Monkey::openDamagedFile() {
    open(stretch_.belongings.damaged(dice_));
}

void Monkey::open(const std::u16string& path) {
    if (!isAtFrame() || launcher_.tasks().isMiniMode()) return click();
    stretch_.say("open " + toUtf8(path));
    hands_.doFirst([=, this] { launcher_.suite().fullFrame()->projects().OpenFile(path, false); });
}

// Errands

void Monkey::beginErrand() {
    static constexpr std::pair<std::u16string_view, Step> kPreparations[] = {
        {u"AudioCDTask", &Monkey::dropMusic}, {u"JukeboxCDTask", &Monkey::dropMusic},
        {u"ConvertTask", &Monkey::dropMusic}, {u"ExactCopy", &Monkey::insertOriginals},
        {u"BurnImage", &Monkey::openImage},   {u"SaveImage", &Monkey::insertOriginals},
        {u"archiveTask", &Monkey::changeDisc}};
    if (!isAtFrame()) return close();
    const auto [name, prepare] = dice_.among(kPreparations);
    stretch_.say("errand " + toUtf8(name));
    const std::vector<const TaskElement*> tasks = tasksOf(launcher_.tasks());
    const auto task = std::ranges::find(tasks, name, &TaskElement::windowName);
    // fail() doesn't return, so the iterator below points at a task.
    if (task == tasks.end()) fail("there is no " + toUtf8(name));
    select((*task)->guid);
    if (!dice_.oneIn(4)) drives_.mend();
    // Replaces whatever is left of an earlier errand. A throw of 3 makes seven steps: these four
    // and three more of agreeOrWait(), which answer dialogs that come up late.
    errand_ = {&Monkey::dismissPane, prepare, &Monkey::agreeOrWait, &Monkey::pressBigButton};
    errand_.resize(errand_.size() + dice_.below(8), &Monkey::agreeOrWait);
}

void Monkey::dismissPane() {
    const HubTaskUI* const ui = launcher_.tasks().GetCurrentTaskUI();
    if (!isAtFrame() || !ui) return agreeOrWait();
    if (!ui->completePane().isShown() && !ui->errorPane().isShown()) return wait();
    stretch_.say("dismiss the pane");
    // If both panes are shown, the error is dismissed first.
    const CmdType command = ui->errorPane().isShown() ? CT_Error_Cancel : CT_Complete_Done;
    hands_.doFirst([=, this] { launcher_.tasks().sendCommand(command); });
}

void Monkey::dropMusic() {
    if (!isAtFrame()) return agreeOrWait();
    const std::u16string music = stretch_.belongings.music(dice_);
    stretch_.say("drop " + toUtf8(music));
    hands_.dropOn(middleOf(window_), {music});
}

void Monkey::openImage() {
    open(stretch_.belongings.image(dice_));
}

// On the frame there is nothing to agree to. In a dialog, one time in three a random button is
// pressed instead of Return, so that errands also stray.
void Monkey::agreeOrWait() {
    if (isAtFrame()) return wait();
    if (dice_.oneIn(3)) return answer();
    stretch_.say("agree to " + describe(window_));
    hands_.planKey(VK_RETURN);
}

}  // namespace tovan::monkey
