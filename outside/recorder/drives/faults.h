#pragma once

#include <filesystem>
#include <mutex>

#include "outside/recorder/base/progress.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// Carries out the trouble that a test wants from a simulated recorder.
class Faults {
  public:
    void set(const SimulatedFaults& faults);
    SimulatedFaults get() const;

    /// Whether the unit has become ready by now.
    bool isReady();
    /// Throws when the blocks that are to be written next cannot be; takes the time that it takes.
    void beforeWriting(std::uint32_t blocks, Family family, const Progress& progress);
    void awaitOther(Progress& progress) const;
    void whileClosing() const;
    void beforeReading(std::uint32_t blocks, const std::stop_token& stop);
    void beforeLooking(const std::filesystem::path& image) const;

  private:
    bool uses(std::int64_t SimulatedFaults::*left, std::uint32_t blocks);
    void stall(std::int64_t SimulatedFaults::*left, std::uint32_t blocks,
               const std::stop_token& stop);

    mutable std::mutex changing_;
    SimulatedFaults faults_;
};

}  // namespace tovan::recorder
