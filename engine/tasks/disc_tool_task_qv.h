#pragma once

#include "engine/tasks/disc_task.h"

namespace tovan::engine {

/// Erases, ends or tests a disc.
class DiscToolTaskQv : public Task<Build::DiscToolTaskQv> {
  public:
    HRESULT put_TaskType(ToolTaskType type) override;

    /// Only Ostrel's clients see this.
    HRESULT get_MediaTestResult(MediaTestResult* result);

  private:
    MediaRequirement neededMedia(StartDiscTaskType what) override;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) override;
    HRESULT OnJobEnd(Job& job, HRESULT result) override;

    ToolTaskType type_ = TTT_None;
    MediaTestResult testResult_ = MTR_Unknown;
};

}  // namespace tovan::engine
