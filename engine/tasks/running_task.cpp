#include "engine/tasks/running_task.h"

namespace tovan::engine {

RunningTask::RunningTask(ComPtr<EngineQv> engine) : engine_(std::move(engine)) {
    engine_->BeginDriveTask();
}

RunningTask::~RunningTask() {
    for (const UsedDrive& used : drives_) {
        --used.drive->tasks_;
        engine_->monitor().forget(*used.drive);
    }
    engine_->EndDriveTask();
}

void RunningTask::use(DriveQv& drive, const std::stop_token& stop) {
    Drive::Use use = Drive::Use::begin(drive.sharedUnit(), engine_->appName(), stop);
    ++drive.tasks_;
    drives_.push_back({&drive, std::move(use)});
}

void RunningTask::ReleaseDrives(bool unlock, bool eject) {
    for (const UsedDrive& used : drives_) {
        Drive& unit = used.drive->unit();
        if (used.drive->tasks_ > 1 || unit.isBusy()) continue;
        if (unlock) unit.LockTray(false);
        if (eject) unit.Eject();
    }
}

}  // namespace tovan::engine
