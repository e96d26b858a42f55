#pragma once

#include "launcher/testing/running_launcher.h"
#include "tools/monkey/stretch.h"

namespace tovan::monkey {

/// The launcher's one or two simulated recorders, and what happens to them.
class Drives {
  public:
    Drives(Stretch& stretch, launcher::RunningLauncher& launcher);

    void changeDisc();
    void insertOriginals();
    void causeFault();
    void mend();

  private:
    Stretch& stretch_;
    Dice& dice_ = stretch_.dice;
    std::vector<recorder::Unit> units_;
};

}  // namespace tovan::monkey
