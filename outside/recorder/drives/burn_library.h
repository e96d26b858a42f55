#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "outside/recorder/base/progress.h"
#include "platform/base/owned.h"

namespace burn {
struct burn_drive;
struct burn_drive_info;
}  // namespace burn

/// What libburn keeps for the whole process: its units, its messages and its threads.
namespace tovan::recorder {

/// A unit that libburn has open, never exclusively. One in which anything has failed is of no
/// further use: libburn refuses it until it is scanned anew.
class Grab {
  public:
    /// Spins the disc up and locks the tray.
    explicit Grab(std::string address);
    Grab(const Grab&) = delete;
    /// Stops the disc and unlocks the tray.
    ~Grab();

    burn::burn_drive* drive() const;
    /// Another program works with the unit by now: its disc must not be stopped.
    void abandon() { abandoned_ = true; }

  private:
    burn::burn_drive_info* info_ = nullptr;
    bool abandoned_ = false;
};

/// The turn to write, erase or format. A process has one at a time, because libburn's list of
/// threads has no lock and its messages do not name their unit.
///
/// Meanwhile a signal that would end the process cancels the job instead, and takes effect when the
/// turn is over: a unit that is left in the middle of a recording stays busy until it is reset.
class BurnTurn {
  public:
    /// Waits for it, as long as the job is not cancelled. Whoever has it gets it again at once.
    explicit BurnTurn(Progress& progress);
    BurnTurn(const BurnTurn&) = delete;
    ~BurnTurn();

    Progress& progress() const { return progress_; }
    /// Takes in signals and libburn's messages.
    void poll();
    /// Whether a writing thread has ended since this last said so. When a unit is lost, libburn
    /// calls it idle well before that.
    bool takeWriterEnded() { return std::exchange(writerEnded_, false); }
    /// Throws what libburn has told of during this turn.
    [[noreturn]] void fail(Result result);

  private:
    void note(const std::string& message);

    Progress& progress_;
    std::unique_lock<std::recursive_timed_mutex> turn_;
    std::vector<int> heldSignals_;
    bool writerEnded_ = false;
    std::string trouble_;
    Sense sense_;
};

}  // namespace tovan::recorder
