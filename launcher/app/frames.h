#pragma once

#include <memory>

#include "platform/window/window_object.h"

namespace tovan::launcher {

class MiniFrame;
class SuiteFrame;

/// The launcher's two top-level windows.
class Frames {
  public:
    /// Makes both, hidden.
    void create();
    void selectStartTask();
    /// The one of the full mode.
    void show();
    void destroy();

    SuiteFrame* full() const;
    MiniFrame* mini() const;
    HWND fullWindow() const;
    HWND miniWindow() const;

  private:
    std::shared_ptr<SuiteFrame> full_;
    std::shared_ptr<MiniFrame> mini_;
};

}  // namespace tovan::launcher
