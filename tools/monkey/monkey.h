#pragma once

#include <atomic>
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <optional>

#include "launcher/testing/running_launcher.h"
#include "tools/monkey/belongings.h"

namespace tovan::monkey {

/// Says what is wrong and aborts, so that a debugger shows where the program stands.
[[noreturn]] void fail(const std::string& finding);

/// What lasts from one start of the launcher to the next.
struct Stretch {
    Dice dice;
    Belongings belongings;
    /// Of a hundred steps, so many more open a damaged file.
    int damage = 0;
    int steps = 0;
    /// How often each control has been aimed at.
    std::map<std::string, int> tries;
    std::atomic<int> stepsTaken = 0;
    /// Counts up whenever the program waits for its user.
    std::atomic<unsigned> pulse = 0;
};

/// Starts the launcher with all plug-ins and uses it at random, until it happens to close it or the
/// stretch is over. Every step is a line on the standard output.
class Monkey {
  public:
    explicit Monkey(Stretch& stretch);
    void run();

  private:
    using Clock = std::chrono::steady_clock;

    void takeTurn();
    void planStep();
    void planLeaving();
    void expectLife(bool alive);
    void say(const std::string& what) const;
    /// Each move may open a dialog, in which the next one is made.
    void plan(std::function<void()> move) { moves_.push_back(std::move(move)); }
    void planClick(POINT at, MouseButton button);
    void planKey(int key, int held = 0);
    POINT anyPlace();
    bool isAtFrame() const;

    // The steps
    void click();
    void doubleClick();
    void rightClick();
    void drag();
    void turnWheel();
    void pressKey();
    void pressShortcut();
    void type();
    void drop();
    void resize();
    void close();
    void wait();
    void changeDisc();
    void causeFault();
    // Short cuts to where chance alone would seldom lead
    void goToTask();
    void pressBigButton();
    void pressButton(std::u16string_view id);
    void saveProject();
    void openFile();
    void openDamagedFile();
    void open(const std::u16string& path);

    Stretch& stretch_;
    Dice& dice_ = stretch_.dice;
    launcher::RunningLauncher launcher_;
    MemoryDesktop& desktop_ = launcher_.desktop;
    std::vector<recorder::Unit> units_;
    std::deque<std::function<void()>> moves_;
    /// Where the present step happens.
    HWND window_;
    std::optional<Clock::time_point> deadSince_;
    std::optional<Clock::time_point> leavingSince_;
    bool over_ = false;
};

}  // namespace tovan::monkey
