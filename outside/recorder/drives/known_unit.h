#pragma once

#include <atomic>
#include <mutex>

#include "outside/recorder/drives/drive.h"
#include "outside/recorder/unit_state.h"

namespace tovan::recorder {

/// What was last seen of a unit, for everybody who must not wait for it: a drive may take half a
/// minute or hang, and the image of a simulated disc may lie on a disk that does. Any thread may
/// look. One that hangs stands in nobody's way, and what it finds in the end is news no more.
class KnownUnit {
  public:
    UnitState state() const;
    /// Once it is over, state() tells of what it has found or of something newer.
    void look(Drive& drive);
    /// Or somebody has put another disc in: what is known by now is no news any more.
    void trayMoved(UnitStatus now);

  private:
    struct Seen {
        UnitState state;
        // The unit's discStamp() and discNumber() from just before the last reading.
        std::uint64_t stamp = 0;
        std::uint64_t number = 0;
    };

    Seen lookAt(Drive& drive, const Seen& before, std::uint64_t look);
    void tellThatItReads(std::uint64_t look);
    void tell(const Seen& seen, std::uint64_t look);

    /// Of all units: one that was plugged in anew must not take a disc for the one before.
    static inline std::atomic<std::uint64_t> lastLook_ = 0;

    mutable std::mutex changing_;
    Seen seen_;
    /// That `seen_` is from.
    std::uint64_t toldBy_ = 0;
};

}  // namespace tovan::recorder
