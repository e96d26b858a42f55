#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <map>

#include "launcher/testing/running_launcher.h"
#include "platform/window/message_loop.h"
#include "tools/monkey/belongings.h"
#include "tools/monkey/patience.h"
#include "tools/monkey/tally.h"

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
    std::string lastTried;
    Tally tally;
    std::atomic<int> stepsTaken = 0;
    /// Counts up whenever the program waits for its user.
    std::atomic<unsigned> pulse = 0;
};

/// Starts the launcher with all plug-ins and uses it at random, until it happens to close it or has
/// had enough. Every step is a line on the standard output.
class Monkey {
  public:
    explicit Monkey(Stretch& stretch);
    void run();

  private:
    using Step = void (Monkey::*)();

    void takeTurn();
    void planStep();
    Step anyHabit();
    bool skipsPainting(const MSG& message) const;
    void planLeaving();
    void expectLife(bool alive);
    void say(const std::string& what) const;
    /// Each move may open a dialog, in which the next one is made.
    void plan(std::function<void()> move) { moves_.push_back(std::move(move)); }
    void planClick(POINT at, MouseButton button);
    void planKey(int key, int held = 0);
    POINT anyPlace();
    bool isAtFrame() const;
    void mendDrives();

    // The steps
    void click();
    void answer();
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
    void select(const GUID& task);
    void dropOn(POINT at, const std::vector<std::u16string>& paths);
    // An errand is the steps to a disc or a backup, with others in between.
    void beginErrand();
    void dismissPane();
    void insertOriginals();
    void dropMusic();
    void openImage();
    void agreeOrWait();

    Stretch& stretch_;
    Dice& dice_ = stretch_.dice;
    launcher::RunningLauncher launcher_;
    MemoryDesktop& desktop_ = launcher_.desktop;
    std::vector<recorder::Unit> units_;
    const int lastStep_;
    std::deque<std::function<void()>> moves_;
    std::deque<Step> errand_;
    /// Where the present step happens.
    HWND window_;
    bool paints_ = true;
    const MessageFilter filter_{[this](const MSG& message) { return skipsPainting(message); }};
    Patience withoutWindow_;
    Patience leaving_;
    bool over_ = false;
};

}  // namespace tovan::monkey
