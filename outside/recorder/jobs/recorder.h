#pragma once

#include <memory>

#include "outside/recorder/drives/known_unit.h"
#include "outside/recorder/jobs/checksums.h"
#include "outside/recorder/jobs/work.h"

namespace tovan::recorder {

/// A unit that moves its tray while others go on. It remembers how it was last seen, and what was
/// sent to its disc last, so that this can be checked.
class Recorder {
  public:
    explicit Recorder(std::shared_ptr<Drive> drive) : drive_(std::move(drive)) {}

    const std::shared_ptr<Drive>& drive() const { return drive_; }

    UnitState state() const { return known_.state(); }
    /// Brings state() up to date, however long the unit takes.
    void look();
    /// The same, when somebody has put another disc in without its tray.
    void lookAtNewDisc();

    UnitStatus status();
    /// Comes back at once unless told to wait; then nobody learns whether it worked.
    void moveDisc(MoveDisc move, bool wait);

    // After these the state is up to date.
    void record(Recording recording, WriteOptions options, Progress& progress);
    void erase(const Disc& meant, bool quick, Progress& progress);
    void close(Progress& progress);
    /// Throws `different`, `discGone`, or `notPossible` when nothing was recorded since the unit is
    /// known.
    void verify(Progress& progress);

  private:
    class Change;

    void move(MoveDisc move);
    void eraseFor(const UsedDisc& used, Progress& progress);
    void compare(const Checksums& written, Progress& progress);
    bool reload(const Progress& progress);
    void markDamaged();

    std::shared_ptr<Drive> drive_;
    KnownUnit known_;
    /// Who compares them keeps them: the next recording need not wait for one that was stopped.
    std::atomic<std::shared_ptr<const Checksums>> written_;
    Work tray_;
    std::atomic<bool> isReloading_ = false;
};

}  // namespace tovan::recorder
