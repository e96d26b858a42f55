#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

namespace tovan::bench {

using Clock = std::chrono::steady_clock;

/// The stopwatch of a work, which sets up what it needs and then runs its laps:
///
///     while (laps.next()) UpdateWindow(list);
///
/// A sample is the mean of as many laps as fill a tenth of a second, so that what only some laps
/// pay for, such as a cache that starts anew, counts too.
class Laps {
  public:
    /// `wantsMore` hears how many samples there are.
    explicit Laps(std::function<bool(std::size_t)> wantsMore) : wantsMore_(std::move(wantsMore)) {}

    bool next() { return --leftInBatch_ > 0 || nextBatch(); }

    /// A part of the lap that does not count.
    template <class Aside>
    void aside(Aside work) {
        const Clock::time_point before = Clock::now();
        work();
        aside_ += Clock::now() - before;
    }

    /// The work has measured this lap itself.
    void tell(std::chrono::duration<double, std::nano> time) { told_ = time.count(); }
    void tellMegabytes(double megabytes) { told_ = megabytes; }

    /// Nanoseconds or megabytes.
    const std::vector<double>& samples() const { return samples_; }

  private:
    /// The clock is read only between batches: it takes longer than some works.
    bool nextBatch();
    bool beginSample();

    std::function<bool(std::size_t)> wantsMore_;
    std::vector<double> samples_;
    std::int64_t leftInBatch_ = 0;
    /// Of the sample at work, like all that follows.
    std::int64_t laps_ = 0;
    Clock::time_point began_;
    Clock::duration aside_{};
    std::optional<double> told_;
};

/// Tells by how much the process has grown at most while this lived.
class PeakMemory {
  public:
    explicit PeakMemory(Laps& laps);
    ~PeakMemory();

  private:
    Laps& laps_;
    double before_;
};

/// Ends the row as failed: a work that was not done would look fast.
void require(bool holds, const char* otherwise);

}  // namespace tovan::bench
