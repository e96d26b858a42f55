#pragma once

#include <cstdlib>
#include <ctime>
#include <optional>
#include <string>

#include "platform/base/time.h"

namespace tovan {

inline FILETIME utc(WORD year, WORD month, WORD day, WORD hour = 0, WORD minute = 0) {
    return SystemTimeToFileTime({year, month, 0, day, hour, minute}).value();
}

/// Central European time, with its summer time, and a wall clock that the test sets.
class TestClock {
  public:
    TestClock() { setZone("CET-1CEST,M3.5.0,M10.5.0/3"); }
    ~TestClock() {
        setTestTime(std::nullopt);
        setZone(before_ ? before_->c_str() : nullptr);
    }

    /// As the TZ variable has it; null for that of the machine.
    static void setZone(const char* zone) {
        zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
        tzset();
    }

  private:
    std::optional<std::string> before_ =
        std::getenv("TZ") ? std::optional<std::string>(std::getenv("TZ")) : std::nullopt;
};

}  // namespace tovan
