#pragma once

#include "engine/objects/drive_qv.h"
#include "engine/objects/engine_qv.h"

namespace tovan::engine {

/// What a task has of the engine as long as it runs: the machine stays awake, other programs keep
/// off the drives, and the monitor leaves them alone.
class RunningTask {
  public:
    explicit RunningTask(ComPtr<EngineQv> engine);
    RunningTask(const RunningTask&) = delete;
    RunningTask& operator=(const RunningTask&) = delete;
    ~RunningTask();

    EngineQv& engine() const { return *engine_; }

    /// Throws why it cannot have the drive.
    void use(DriveQv& drive, const std::stop_token& stop);
    /// It holds the disc for the task, and must stay plugged in from here on.
    void relyOn(const DriveQv& drive);
    /// The others have done their part, and may be unplugged from here on.
    void relyOnlyOn(const DriveQv& drive);
    /// The first drive that was unplugged since then, even if it is back by now; mostly null.
    const DriveQv* unpluggedDrive() const;
    /// What happens to the trays in the end. A drive that another task uses by now is left to it.
    void ReleaseDrives(bool unlock, bool eject);

  private:
    struct UsedDrive {
        ComPtr<DriveQv> drive;
        Drive::Use use;
        /// Its UnitState::connection; 0 until the task relies on that.
        std::uint64_t connection = 0;
    };

    const ComPtr<EngineQv> engine_;
    std::vector<UsedDrive> drives_;
};

}  // namespace tovan::engine
