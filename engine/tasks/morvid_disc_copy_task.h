#pragma once

#include "engine/tasks/disc_task.h"

namespace tovan::engine {

/// Would copy a CD as it is, errors and all. Our recorder writes only blocks that are right, so the
/// answer is that no drive can, and clients make an ordinary copy, which can be verified too.
///
/// Only one engine has this class.
template <class Engine>
class MorvidDiscCopyTask : public Task<typename Engine::MorvidDiscCopyTask> {
  public:
    HRESULT put_SourceDrive(typename Engine::IDriveQv*) override { return S_OK; }
    HRESULT get_DestCanWriteRAW(VARIANT_BOOL* can) override {
        *can = false;
        return S_OK;
    }

  private:
    MediaRequirement neededMedia(StartDiscTaskType) override { throw task_error::notPossible; }
    std::unique_ptr<Job> makeJob(StartDiscTaskType) override { throw task_error::notPossible; }
};

}  // namespace tovan::engine
