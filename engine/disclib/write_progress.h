#pragma once

#include "engine/disclib/job.h"
#include "engine/disclib/pace.h"

namespace tovan::engine {

/// Tells how long a recording will take, from what is known beforehand and what is measured on the
/// way. Seconds count from the start of the job.
class WriteProgress {
  public:
    WriteProgress() = default;
    /// The speed may be 0 when nobody knows. Ending the disc takes its own time.
    WriteProgress(int blocksPerSecond, int secondsToEnd)
        : speed_(blocksPerSecond), secondsToEnd_(secondsToEnd) {}

    /// Fills in phase, percentage and time left.
    void update(std::uint32_t done, std::uint32_t total, int now, JobStatus& status);

  private:
    void findPhase(std::uint32_t done, std::uint32_t total, int now);
    void estimate(std::uint32_t done, std::uint32_t total, int now);
    int percent(std::uint32_t done, std::uint32_t total, int now) const;

    struct Mark {
        int time;
        std::uint32_t done;
    };

    int speed_ = 0;
    int secondsToEnd_ = 0;
    JobPhase phase_ = JobPhase::leadIn;
    int secondsBefore_ = 0;
    int expected_ = 0;
    bool measured_ = false;
    std::optional<Mark> mark_;
    std::optional<int> written_;
};

/// The same for an erase.
class EraseProgress {
  public:
    EraseProgress() = default;
    /// The speed is the fastest of the drive for the disc, in hundredths; 0 when nobody knows.
    EraseProgress(const recorder::Disc& disc, bool quick, int speed);

    /// `done` counts thousandths; few drives tell how far they are.
    void update(std::uint32_t done, int now, JobStatus& status);

  private:
    int expected_ = 0;
    std::optional<int> begun_;
    Countdown countdown_;
    /// What is expected holds for drives that say nothing.
    bool tellsProgress_ = false;
};

/// Seconds that an erase should take. `speed` is the fastest of the drive for the disc, in
/// hundredths; 0 when nobody knows.
int secondsToErase(const recorder::Disc& disc, bool quick, int speed);

}  // namespace tovan::engine
