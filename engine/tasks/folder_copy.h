#pragma once

#include "engine/disclib/copy_file_job.h"
#include "engine/disclib/file_list.h"
#include "engine/tasks/running_task.h"

namespace tovan::engine {

/// A copy to a folder that goes on by itself, with its client hearing of it.
class FolderCopy : public std::enable_shared_from_this<FolderCopy> {
  public:
    struct Client {
        CopyFileJob::Questions questions;
        /// True cancels.
        std::function<bool(const JobStatus& status)> progress;
        std::function<void(HRESULT result, const std::vector<CopyFileJob::Skipped>& skipped)> ended;
    };

    /// As for CopyFileJob.
    FolderCopy(std::u16string folder, std::vector<CopyPlace> places, bool isSync, Client client,
               MovedFolder source);

    /// What the copy keeps busy, and where it can have drives for itself.
    RunningTask& task() { return task_; }
    /// Returns at once. The copy lives until it has ended, and so does its client.
    HRESULT start();
    void cancel() { job_.Cancel(); }
    /// As JobStatus has it.
    const std::u16string& awaited() { return job_.GetStatus().awaited; }

  private:
    void followLater(DWORD pause);
    void follow(DWORD pause);

    RunningTask task_{EngineQv::ofProcess()};
    const Client client_;
    CopyFileJob job_;
};

/// Where all of a list goes in a folder, but for what comes from `ownCopy`: a backup does not hold
/// its earlier self.
std::vector<CopyPlace> placesIn(const std::u16string& folder, const FileList& files,
                                const std::u16string& ownCopy);

/// Makes a folder with those above it; false when something else stands there.
bool makeFolder(const std::u16string& folder);

}  // namespace tovan::engine
