#pragma once

#include <functional>

namespace tovan::display {

/// When the connection to the display or the session manager breaks, their libraries end the
/// process on the spot. As long as this exists `lost` is called instead, on the thread that
/// notices; it must not return.
class DisplayLoss {
  public:
    explicit DisplayLoss(std::function<void()> lost);
    DisplayLoss(const DisplayLoss&) = delete;
    DisplayLoss& operator=(const DisplayLoss&) = delete;
    ~DisplayLoss();
};

}  // namespace tovan::display
