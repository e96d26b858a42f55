#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>

namespace tovan::engine {

/// How much is done of one piece of work, counted in anything.
struct Done {
    std::uint64_t count = 0;
    std::uint64_t total = 0;
    /// Tells apart the pieces that a job consists of.
    int stage = 0;

    friend bool operator==(const Done&, const Done&) = default;
};

/// How long a piece of work will still take, by what was done of it so far. Another stage, another
/// total or a count that falls are another piece, of which nothing is known yet. Seconds count from
/// whenever the caller likes.
class Countdown {
  public:
    void update(std::optional<Done> done, int now) {
        now_ = now;
        if (!isSamePiece(done)) {
            first_.reset();
            end_.reset();
        }
        if (done == std::exchange(done_, done) || !done || done->count == 0) return;
        // What comes before the first step says nothing of those that follow.
        if (!first_) first_ = Mark{now, done->count};
        const std::uint64_t more = done->count - first_->count;
        const std::uint64_t left = done->total - std::min(done->count, done->total);
        const int passed = now - first_->time;
        if (more > 0 && passed >= kFirstSeconds)
            end_ = now + static_cast<int>(left * passed / more);
    }

    /// 0 while nobody knows.
    int secondsLeft() const { return end_ ? std::max(*end_ - now_, 0) : 0; }

  private:
    static constexpr int kFirstSeconds = 3;

    struct Mark {
        int time;
        std::uint64_t count;
    };

    bool isSamePiece(const std::optional<Done>& next) const {
        return done_ && next && next->stage == done_->stage && next->total == done_->total &&
               next->count >= done_->count;
    }

    std::optional<Done> done_;
    std::optional<Mark> first_;
    std::optional<int> end_;
    int now_ = 0;
};

/// Whether a job goes on, by what it has done at each moment. How long it will still take is told
/// from that, so it is only known as long as the job does go on. Seconds count from its start.
class Pace {
  public:
    /// `done` is missing where nobody can tell how far the work is.
    void update(std::optional<Done> done, int now) {
        now_ = now;
        if (!done || done != done_) {
            if (done_) lost_ += lostNow();
            movedAt_ = now;
            done_ = done;
        }
        countdown_.update(done, worked());
    }

    /// For longer than any drive or disk pauses in between.
    bool standsStill() const { return lostNow() > 0; }
    /// For so long that people want to know.
    bool isStalled() const { return lostNow() >= kPatience; }
    /// Without the time in which the job stood still.
    int worked() const { return now_ - lost_ - lostNow(); }
    /// 0 while nobody knows.
    int secondsLeft() const { return standsStill() ? 0 : countdown_.secondsLeft(); }

  private:
    static constexpr int kPause = 10;
    static constexpr int kPatience = 50;

    int lostNow() const { return std::max(now_ - movedAt_ - kPause, 0); }

    std::optional<Done> done_;
    Countdown countdown_;
    int now_ = 0;
    int movedAt_ = 0;
    int lost_ = 0;
};

}  // namespace tovan::engine
