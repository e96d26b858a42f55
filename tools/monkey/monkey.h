#pragma once

#include <deque>
#include <optional>

#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "platform/window/message_loop.h"
#include "tools/monkey/drives.h"
#include "tools/monkey/hands.h"
#include "tools/monkey/timeout.h"

namespace tovan::monkey {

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
    POINT anyPlace();
    bool isAtFrame() const;

    // The steps
    void click();
    void clickBehind();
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
    void minimize();
    void changeMode();
    void workElsewhere();
    void close();
    void wait();
    void changeDisc() { drives_.changeDisc(); }
    void causeFault() { drives_.causeFault(); }
    // Short cuts to where chance alone would seldom lead
    void goToTask();
    void pressBigButton();
    void pressButton(std::u16string_view id);
    void saveProject();
    void openFile();
    void openDamagedFile();
    void open(const std::u16string& path);
    void select(const GUID& task);
    // An errand is the steps to a disc or a backup, with others in between.
    void beginErrand();
    void dismissPane();
    void insertOriginals() { drives_.insertOriginals(); }
    void dropMusic();
    void openImage();
    void agreeOrWait();

    Stretch& stretch_;
    Dice& dice_ = stretch_.dice;
    /// Of what the last session has left to tell. The hands move only once the program has started.
    std::optional<launcher::BoxReader> startBoxes_{std::in_place};
    launcher::RunningLauncher launcher_;
    MemoryDesktop& desktop_ = launcher_.desktop;
    Drives drives_;
    const int lastStep_;
    Hands hands_{desktop_};
    std::deque<Step> errand_;
    /// Where the present step happens.
    HWND window_;
    bool paints_ = true;
    const MessageFilter filter_{[this](const MSG& message) { return skipsPainting(message); }};
    Timeout withoutWindow_;
    Timeout leaving_;
    bool over_ = false;
};

}  // namespace tovan::monkey
