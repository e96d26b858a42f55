/*
 * Holds the engine and the drives of a task until it is destroyed. A drive must go through use()
 * first: relyOn() looks for it in drives_ and does nothing if it is not there. The connection
 * noted then is what unpluggedDrive() compares with.
 */
#include "engine/tasks/running_task.h"

#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"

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
    // Comes first because it may throw: the destructor lowers tasks_ only for what is in drives_.
    Drive::Use use = Drive::Use::begin(drive.sharedUnit(), engine_->appName(), stop);
    ++drive.tasks_;
    drives_.push_back({&drive, std::move(use)});
}

void RunningTask::relyOn(const DriveQv& drive) {
    for (UsedDrive& used : drives_) {
        if (used.drive.get() == &drive) used.connection = drive.unit().state().connection;
    }
}

void RunningTask::relyOnlyOn(const DriveQv& drive) {
    for (UsedDrive& used : drives_) {
        if (used.drive.get() != &drive) used.connection = 0;
    }
}

const DriveQv* RunningTask::unpluggedDrive() const {
    // The media monitor looks only now and then.
    qv(library::findNewUnits);
    // A drive noted with connection 5 that is back with 6 was unplugged in between.
    const auto found = std::ranges::find_if(drives_, [](const UsedDrive& used) {
        const recorder::UnitState now = used.drive->unit().state();
        return used.connection != 0 &&
               (now.status == recorder::UnitStatus::gone || now.connection != used.connection);
    });
    return found == drives_.end() ? nullptr : found->drive.get();
}

void RunningTask::ReleaseDrives(bool unlock, bool eject) {
    for (const UsedDrive& used : drives_) {
        Drive& unit = used.drive->unit();
        // The count includes this task, so more than 1 means another one.
        if (used.drive->tasks_ > 1 || unit.isBusy()) continue;
        if (unlock) unit.LockTray(false);
        if (eject) unit.Eject();
    }
}

}  // namespace tovan::engine
