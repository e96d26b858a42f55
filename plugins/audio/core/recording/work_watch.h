#pragma once

#include "platform/window/background_work.h"
#include "platform/window/message_window.h"

namespace tovan::brantor {

/// Asks ten times a second whether some work goes on, and cancels it when it does not. By the
/// clock, since the search of a large folder tells nothing for a long time.
class WorkWatch {
  public:
    /// To be declared behind the work.
    WorkWatch(BackgroundWork& work, std::function<bool()> goesOn)
        : work_(work), goesOn_(std::move(goesOn)) {
        poll();
    }

  private:
    void poll() {
        constexpr DWORD kMilliseconds = 100;
        if (!work_.running()) return;
        if (!goesOn_()) return work_.cancel();
        clock_.later(kMilliseconds, [this] { poll(); });
    }

    BackgroundWork& work_;
    const std::function<bool()> goesOn_;
    MessageWindow clock_;
};

}  // namespace tovan::brantor
