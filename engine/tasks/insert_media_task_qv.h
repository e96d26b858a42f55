#pragma once

#include "engine/tasks/disc_task.h"

namespace tovan::engine {

/// Sees to it that a drive holds a fitting disc.
class InsertMediaTaskQv : public Task<Build::InsertMediaTaskQv> {
  public:
    HRESULT InsertMedia(Build::IDriveQv* drive, NeedMediaType media) override {
        if (!drive) return task_error::noDrive;
        const ComPtr<InsertMediaTaskQv> alive(this);
        // The cast is safe: only DriveQv implements this interface.
        const ComPtr<DriveQv> asked(static_cast<DriveQv*>(drive));
        return resultOf([&] {
            CheckMedia(asked->unit(), {media}, [&] { return OnInsertMedia(*asked, media); });
        });
    }

  private:
    // There is nothing to be started.
    MediaRequirement neededMedia(StartDiscTaskType) override { throw task_error::notPossible; }
    std::unique_ptr<Job> makeJob(StartDiscTaskType) override { throw task_error::notPossible; }
};

}  // namespace tovan::engine
