#pragma once

#include <optional>
#include <vector>

#include "engine/builds.h"
#include "outside/recorder/unit_state.h"
#include "platform/com/com_ptr.h"
#include "platform/system/pending_answer.h"

namespace tovan::engine {

class DriveQv;
class EngineQv;

/// Tells the engine's clients of discs and drives that come and go.
class MediaMonitor {
  public:
    explicit MediaMonitor(EngineQv& engine) : engine_(engine) {}

    bool isEnabled() const { return enabled_; }
    void enable(bool enabled);
    /// Reports the drive again, whatever was known of it: a task has used it.
    void forget(const DriveQv& drive);
    /// The same for all drives, as they are now.
    void restart();

  private:
    enum class Seen { nothing, reading, disc, noDisc, otherProgram };
    struct Watched {
        ComPtr<DriveQv> drive;
        Seen seen = Seen::nothing;
        std::optional<recorder::Disc> disc;
        PendingAnswer<recorder::Result> look;
        // Of what was told last.
        recorder::UnitStatus status = recorder::UnitStatus::becomingReady;
        std::uint64_t reading = 0;
    };

    void pollLater();
    void poll();
    void poll(Watched& watched);
    void read(Watched& watched);
    void found(Watched& watched, std::optional<recorder::Disc> disc);
    void pollDriveLetters();

    EngineQv& engine_;
    std::vector<std::shared_ptr<Watched>> watched_;
    bool enabled_ = false;
    bool waiting_ = false;
    DWORD letters_ = 0;
};

}  // namespace tovan::engine
