#pragma once

#include <memory>

#include "outside/recorder/drives/drive.h"
#include "outside/recorder/jobs/fingerprints.h"
#include "outside/recorder/jobs/work.h"

namespace tovan::recorder {

/// A unit that moves its tray while others go on, and that remembers what was sent to its disc
/// last, so that this can be checked.
class Recorder {
  public:
    explicit Recorder(std::shared_ptr<Drive> drive) : drive_(std::move(drive)) {}

    const std::shared_ptr<Drive>& drive() const { return drive_; }

    UnitStatus status();
    /// Comes back at once unless told to wait; then nobody learns whether it worked.
    void moveDisc(MoveDisc move, bool wait);

    void record(Recording recording, WriteOptions options, Progress& progress);
    /// Throws `different`, or `notPossible` when nothing was recorded since the unit is known.
    void verify(Progress& progress);

  private:
    std::shared_ptr<Drive> drive_;
    std::unique_ptr<Fingerprints> written_;
    Work tray_;
};

}  // namespace tovan::recorder
