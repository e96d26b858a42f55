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
        stop_ = std::stop_source();
        return resultOf([&] {
            CheckMedia(
                asked->unit(), {media}, [&] { return OnInsertMedia(*asked, media); },
                stop_.get_token());
        });
    }
    HRESULT Cancel() override {
        stop_.request_stop();
        return S_OK;
    }

  private:
    // There is nothing to be started.
    MediaRequirement neededMedia(StartDiscTaskType) override { throw task_error::notPossible; }
    std::unique_ptr<Job> makeJob(StartDiscTaskType) override { throw task_error::notPossible; }

    std::stop_source stop_;
};

}  // namespace tovan::engine
