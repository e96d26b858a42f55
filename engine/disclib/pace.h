#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>

namespace tovan::engine {

/// Whether a job goes on, by what it has done at each moment. How long it will still take is told
/// from that, so it is only known as long as the job does go on. Seconds count from its start.
class Pace {
  public:
    /// `done` may count anything, and is missing where nobody can tell how far the work is.
    void update(std::optional<std::uint64_t> done, int now) {
        now_ = now;
        if (done && done == done_) return;
        if (done_) lost_ += lostNow();
        movedAt_ = now;
        done_ = done;
    }

    /// For longer than any drive or disk pauses in between.
    bool standsStill() const { return lostNow() > 0; }
    /// For so long that people want to know.
    bool isStalled() const { return lostNow() >= kPatience; }
    /// Without the time in which the job stood still.
    int worked() const { return now_ - lost_ - lostNow(); }

  private:
    static constexpr int kPause = 10;
    static constexpr int kPatience = 50;

    int lostNow() const { return std::max(now_ - movedAt_ - kPause, 0); }

    std::optional<std::uint64_t> done_;
    int now_ = 0;
    int movedAt_ = 0;
    int lost_ = 0;
};

}  // namespace tovan::engine
