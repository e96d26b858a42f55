#pragma once

#include <string>
#include <utility>

#include "platform/base/types.h"

namespace tovan::launcher {

/// The dots behind a text that say that something is going on: none, one, two, three, none again.
class MovingDots {
  public:
    static constexpr int kMost = 3;
    static constexpr WPARAM kTimer = 1;
    static constexpr DWORD kStepMilliseconds = 500;

    explicit MovingDots(int first = 0) : count_(first) {}

    std::u16string next() {
        return std::u16string(std::exchange(count_, (count_ + 1) % (kMost + 1)), u'.');
    }

  private:
    int count_;
};

}  // namespace tovan::launcher
