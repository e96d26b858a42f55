#include "tools/monkey/monkey.h"

#include <cstdio>
#include <thread>

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/hub_task_ui.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/text.h"
#include "platform/shell/drag_drop.h"
#include "platform/system/installed_files.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"
#include "tools/monkey/sight.h"

namespace tovan::monkey {
namespace {

using namespace launcher;
using namespace std::chrono_literals;
using recorder::Medium;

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

void fail(const std::string& finding) {
    std::printf("FOUND: %s\n", finding.c_str());
    std::fflush(stdout);
    std::abort();
}

Monkey::Monkey(Stretch& stretch)
    : stretch_(stretch),
      launcher_(withAllPlugins(dice_)),
      units_{launcher_.unit()},
      lastStep_(std::min(stretch.steps, stretch.stepsTaken + 1 + dice_.below(kLongestSession))) {
    if (!dice_.oneIn(3)) units_.push_back(launcher_.add({.model = u"Second recorder"}));
}

void Monkey::run() {
    say("start");
    const ErrorReporter before = setErrorReporter([](const std::exception_ptr& error) {
        fail("an error has left a handler: " + toUtf8(errorText(error)));
    });
    desktop_.then([this] { takeTurn(); });
    MessageLoop::run();
    over_ = true;
    say("end");
    // A start is slow, so what has closed the program is seldom tried again.
    if (stretch_.stepsTaken < lastStep_) stretch_.tries[stretch_.lastTried] += kLongestSession;
    launcher_.shutDown();
    setErrorReporter(before);
}

void Monkey::say(const std::string& what) const {
    std::printf("%d %s\n", stretch_.stepsTaken.load(), what.c_str());
    std::fflush(stdout);
}

// Turns

void Monkey::takeTurn() {
    if (over_) return;
    ++stretch_.pulse;
    desktop_.then([this] { takeTurn(); });
    stretch_.tally.look(launcher_.tasks());
    if (moves_.empty()) planStep();
    const auto move = std::move(moves_.front());
    moves_.pop_front();
    move();
}

void Monkey::planStep() {
    plan([this] { desktop_.passTime(kMillisecondsOfStep); });
    const HWND frame = launcher_.suite().GetMainWindow();
    if (IsIconic(frame)) return plan([frame] { ShowWindow(frame, Show::restore); });
    std::vector<HWND> windows = openWindows();
    expectLife(!windows.empty());
    if (windows.empty()) return;
    window_ = dice_.oneIn(8) ? dice_.among(windows) : windows.front();
    if (!desktop_.activeWindow()) plan([this, last = windows.back()] { desktop_.switchTo(last); });
    if (stretch_.stepsTaken >= lastStep_) return planLeaving();

    ++stretch_.stepsTaken;
    paints_ = dice_.oneIn(kStepsOfPainting);
    if (dice_.below(100) < stretch_.damage && isAtFrame()) return openDamagedFile();
    if (errand_.empty() || dice_.oneIn(6)) errand_.push_front(anyHabit());
    const Step step = errand_.front();
    errand_.pop_front();
    (this->*step)();
}

Monkey::Step Monkey::anyHabit() {
    struct Habit {
        int percent;
        Step step;
    };
    static constexpr Habit kHabits[] = {{39, &Monkey::click},
                                        {4, &Monkey::doubleClick},
                                        {3, &Monkey::rightClick},
                                        {3, &Monkey::drag},
                                        {1, &Monkey::turnWheel},
                                        {13, &Monkey::pressKey},
                                        {5, &Monkey::pressShortcut},
                                        {4, &Monkey::type},
                                        {6, &Monkey::drop},
                                        {1, &Monkey::resize},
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
    int throwOfDice = dice_.below(100);
    return std::ranges::find_if(
               kHabits, [&](const Habit& habit) { return (throwOfDice -= habit.percent) < 0; })
        ->step;
}

bool Monkey::skipsPainting(const MSG& message) const {
    if (paints_ || message.message != WM_PAINT) return false;
    RedrawWindow(message.window, nullptr, RDW_VALIDATE | RDW_FRAME);
    return true;
}

void Monkey::expectLife(bool alive) {
    if (alive) {
        withoutWindow_ = {};
        return;
    }
    if (withoutWindow_.runsOut()) fail("no window takes input");
    std::this_thread::sleep_for(1ms);
}

/// Whatever state the program is in, there must be a way out of it.
void Monkey::planLeaving() {
    if (leaving_.runsOut()) fail("no way out of " + describe(window_));
    mendDrives();
    if (dice_.oneIn(10)) return dice_.oneIn(2) ? click() : goToTask();
    if (!isAtFrame() && !dice_.oneIn(4)) return answer();
    // A task that waits for a disc keeps the program open until it is cancelled.
    TaskMgr& tasks = launcher_.tasks();
    for (const TaskElement* task : tasksOf(tasks)) {
        if (!isAtFrame() || !stretch_.tally.isRunning(*task)) continue;
        if (tasks.IsCurrentTask(task->guid) && !tasks.isMiniMode())
            return pressButton(u"actionCancel.btn");
        return select(task->guid);
    }
    say("leave " + describe(window_));
    planKey(VK_ESCAPE);
    plan([window = window_] { deliver(CloseEvent{window}); });
}

bool Monkey::isAtFrame() const {
    return window_ == launcher_.suite().GetMainWindow() && !GetCapture();
}

// Mouse

POINT Monkey::anyPlace() {
    // Curiosity: of a few controls, the one that has been tried least.
    const std::vector<HWND> controls = controlsOf(window_);
    const auto key = [](HWND control) {
        return describe(control) + std::to_string(GetDlgCtrlID(control));
    };
    const auto tries = [&](HWND control) -> int& { return stretch_.tries[key(control)]; };
    const HWND control = std::ranges::min(
        {dice_.among(controls), dice_.among(controls), dice_.among(controls)}, {}, tries);
    constexpr int kTriesOfLabel = 20;
    tries(control) += isLabel(control) ? kTriesOfLabel : 1;
    stretch_.lastTried = key(control);
    const RECT place = GetWindowRect(control);
    // The rows of a list are at its top.
    constexpr LONG kFirstRows = 90;
    const LONG height = control != window_ && dice_.oneIn(2) ? std::min(kFirstRows, place.size().cy)
                                                             : place.size().cy;
    const POINT at{place.left + dice_.below(place.size().cx), place.top + dice_.below(height)};
    say("  at " + describe(control) + " of " + describe(window_));
    return at;
}

void Monkey::planClick(POINT at, MouseButton button) {
    plan([=, this] { desktop_.moveMouse(at); });
    plan([=, this] { desktop_.press(button); });
    plan([=, this] { desktop_.release(button); });
}

void Monkey::click() {
    say("click");
    planClick(anyPlace(), MouseButton::left);
}

void Monkey::answer() {
    std::vector<HWND> buttons = controlsOf(window_);
    std::erase_if(buttons, [](HWND control) { return GetClassName(control) != u"BUTTON"; });
    if (buttons.empty()) return click();
    const HWND button = dice_.among(buttons);
    say("answer " + describe(button));
    planClick(middleOf(button), MouseButton::left);
}

void Monkey::doubleClick() {
    say("double click");
    const POINT at = anyPlace();
    planClick(at, MouseButton::left);
    planClick(at, MouseButton::left);
}

void Monkey::rightClick() {
    say("right click");
    planClick(anyPlace(), MouseButton::right);
}

void Monkey::drag() {
    say("drag");
    const POINT from = anyPlace();
    const POINT to = anyPlace();
    plan([=, this] { desktop_.moveMouse(from); });
    plan([this] { desktop_.press(); });
    plan([=, this] { desktop_.moveMouse({(from.x + to.x) / 2, (from.y + to.y) / 2}); });
    if (dice_.oneIn(4)) pressKey();
    plan([=, this] { desktop_.moveMouse(to); });
    plan([this] { desktop_.release(); });
}

void Monkey::turnWheel() {
    say("wheel");
    plan([this, at = anyPlace()] { desktop_.moveMouse(at); });
    plan([this] { desktop_.turnWheel(dice_.below(11) - 5); });
}

void Monkey::drop() {
    std::vector<std::u16string> paths(1 + dice_.below(4));
    for (std::u16string& path : paths) {
        path =
            dice_.oneIn(10) ? stretch_.belongings.damaged(dice_) : stretch_.belongings.any(dice_);
        say("drop " + toUtf8(path));
    }
    desktop_.copyFiles(paths);
    if (!isAtFrame()) return type();
    dropOn(anyPlace(), paths);
}

void Monkey::dropOn(POINT at, const std::vector<std::u16string>& paths) {
    moves_.push_front([=] {
        Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY);
        if (drag.move(at, 0) != DROPEFFECT_NONE) drag.drop(at, 0);
    });
}

// Keyboard

void Monkey::planKey(int key, int held) {
    if (held) plan([=, this] { desktop_.pressKey(held); });
    plan([=, this] { desktop_.pressKey(key); });
    plan([=, this] { desktop_.releaseKey(key); });
    if (held) plan([=, this] { desktop_.releaseKey(held); });
}

void Monkey::pressKey() {
    const int key =
        dice_.among({VK_TAB,    VK_TAB,  VK_RETURN, VK_RETURN, VK_ESCAPE,
                     VK_SPACE,  VK_UP,   VK_DOWN,   VK_DOWN,   VK_LEFT,
                     VK_RIGHT,  VK_HOME, VK_END,    VK_PRIOR,  VK_NEXT,
                     VK_DELETE, VK_BACK, VK_INSERT, VK_APPS,   VK_F1 + dice_.below(12)});
    const int held = dice_.oneIn(5) ? dice_.among({VK_SHIFT, VK_CONTROL, VK_MENU}) : 0;
    say("key " + std::to_string(key) + " with " + std::to_string(held) + " in " +
        describe(GetFocus()));
    planKey(key, held);
}

void Monkey::pressShortcut() {
    const char letter = static_cast<char>('A' + dice_.below(26));
    const bool alt = dice_.oneIn(3);
    say((alt ? "Alt+" : "Ctrl+") + std::string(1, letter));
    planKey(letter, alt ? VK_MENU : VK_CONTROL);
}

void Monkey::type() {
    // Elsewhere each letter would be a command, and the rest of the text would come too late.
    if (!equalIgnoringCase(GetClassName(GetFocus()), u"Edit")) return click();
    const std::u16string word = dice_.among<std::u16string>(
        {u"a", u"Holiday", u"0", u"-1", u"99999999999", u"%1 %s %n", u"..", u"*?<|\"", u" ",
         u"Größe 日本", std::u16string(300, u'w')});
    const std::u16string text =
        dice_.among({word, stretch_.belongings.any(dice_), stretch_.belongings.image(dice_)});
    say("type " + toUtf8(text));
    planKey('A', VK_CONTROL);
    plan([=, this] { desktop_.setClipboardText(text); });
    planKey('V', VK_CONTROL);
    plan([this] { desktop_.type(dice_.among({u"", u"", u"", u"7", u"x"})); });
    if (!dice_.oneIn(4)) planKey(VK_RETURN);
}

// The desktop

void Monkey::resize() {
    if (!isAtFrame()) return;
    const SIZE size{kScreen.cx - dice_.below(kScreen.cx / 2),
                    kScreen.cy - dice_.below(kScreen.cy / 2)};
    say("resize");
    if (!launcher_.tasks().isMiniMode())
        plan([=, this] { MoveWindow(window_, RECT::at({}, size)); });
    plan([this] { desktop_.switchTo({}); });
}

void Monkey::close() {
    if (window_ == launcher_.suite().GetMainWindow() && !dice_.oneIn(20)) return;
    say("close " + describe(window_));
    plan([window = window_] { deliver(CloseEvent{window}); });
}

void Monkey::wait() {
    say("wait");
    for (int tick = dice_.below(20); tick > 0; --tick) {
        plan([this] {
            // The recorder works by the real clock.
            if (stretch_.tally.isAnyRunning()) std::this_thread::sleep_for(2ms);
            desktop_.passTime(2 * kMillisecondsOfStep);
        });
    }
}

// Drives

void Monkey::changeDisc() {
    const recorder::Unit unit = dice_.among(units_);
    if (dice_.oneIn(5)) {
        say("eject");
        qv(library::moveDisc, unit, static_cast<std::uint32_t>(recorder::MoveDisc::eject));
        return;
    }
    recorder::SimulatedDisc disc{
        .medium = dice_.among({Medium::cdR, Medium::cdR, Medium::cdRw, Medium::dvdPlusRw})};
    if (dice_.oneIn(6)) disc.capacity = 500;
    if (dice_.oneIn(2)) disc = {.image = stretch_.belongings.image(dice_)};
    say("insert " + toUtf8(disc.image));
    qv(library::insertDisc, unit, disc);
}

void Monkey::causeFault() {
    const int blocks = dice_.below(400);
    const recorder::SimulatedFaults faults[] = {{},
                                                {},
                                                {},
                                                {.writeErrorAfter = blocks},
                                                {.readErrorAfter = blocks},
                                                {.discGoneAfter = blocks},
                                                {.stallsAfter = blocks},
                                                {.speed = 400},
                                                {.slowStarts = 5},
                                                {.heldByOther = true}};
    const int fault = dice_.below(std::size(faults));
    say("fault " + std::to_string(fault));
    qv(library::setFaults, dice_.among(units_), faults[fault]);
}

void Monkey::mendDrives() {
    for (const recorder::Unit unit : units_)
        qv(library::setFaults, unit, recorder::SimulatedFaults{});
}

// Short cuts

void Monkey::goToTask() {
    if (!isAtFrame()) return close();
    const TaskElement* const task = dice_.among(tasksOf(launcher_.tasks()));
    say("go to " + toUtf8(task->windowName));
    select(task->guid);
}

void Monkey::select(const GUID& task) {
    moves_.push_front([=, this] {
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
    say("press " + toUtf8(id));
    planClick(middleOf(*button), MouseButton::left);
}

void Monkey::saveProject() {
    const TaskElement* const task = launcher_.tasks().GetCurrentTaskElement();
    if (!isAtFrame() || !task) return click();
    const std::u16string path = stretch_.belongings.project(dice_);
    say("save " + toUtf8(path));
    moves_.push_front([=, this] { launcher_.tasks().saveProject(task->guid, path); });
}

void Monkey::openFile() {
    open(stretch_.belongings.any(dice_));
}

void Monkey::openDamagedFile() {
    open(stretch_.belongings.damaged(dice_));
}

void Monkey::open(const std::u16string& path) {
    if (!isAtFrame() || launcher_.tasks().isMiniMode()) return click();
    say("open " + toUtf8(path));
    moves_.push_front(
        [=, this] { launcher_.suite().fullFrame()->projects().OpenFile(path, false); });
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
    say("errand " + toUtf8(name));
    const std::vector<const TaskElement*> tasks = tasksOf(launcher_.tasks());
    const auto task = std::ranges::find(tasks, name, &TaskElement::windowName);
    if (task == tasks.end()) fail("there is no " + toUtf8(name));
    select((*task)->guid);
    if (!dice_.oneIn(4)) mendDrives();
    errand_ = {&Monkey::dismissPane, prepare, &Monkey::agreeOrWait, &Monkey::pressBigButton};
    errand_.resize(errand_.size() + dice_.below(8), &Monkey::agreeOrWait);
}

void Monkey::dismissPane() {
    const HubTaskUI* const ui = launcher_.tasks().GetCurrentTaskUI();
    if (!isAtFrame() || !ui) return agreeOrWait();
    if (!ui->completePane().isShown() && !ui->errorPane().isShown()) return wait();
    say("dismiss the pane");
    const CmdType command = ui->errorPane().isShown() ? CT_Error_Cancel : CT_Complete_Done;
    moves_.push_front([=, this] { launcher_.tasks().sendCommand(command); });
}

void Monkey::insertOriginals() {
    const std::u16string image = stretch_.belongings.image(dice_);
    say("insert everywhere " + toUtf8(image));
    for (const recorder::Unit unit : units_)
        qv(library::insertDisc, unit, recorder::SimulatedDisc{.image = image});
}

void Monkey::dropMusic() {
    if (!isAtFrame()) return agreeOrWait();
    const std::u16string music = stretch_.belongings.music(dice_);
    say("drop " + toUtf8(music));
    dropOn(middleOf(window_), {music});
}

void Monkey::openImage() {
    open(stretch_.belongings.image(dice_));
}

void Monkey::agreeOrWait() {
    if (isAtFrame()) return wait();
    if (dice_.oneIn(3)) return answer();
    say("agree to " + describe(window_));
    planKey(VK_RETURN);
}

}  // namespace tovan::monkey
