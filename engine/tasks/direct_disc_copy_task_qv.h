#pragma once

#include "engine/tasks/copy_task.h"

namespace tovan::engine {

/// Copies a disc from one drive to another. The source is read while the copy is written.
class DirectDiscCopyTaskQv
    : public CopyTask<Build::DirectDiscCopyTaskQv, Build::IDirectDiscCopyTaskQvEvents> {
  public:
    HRESULT get_SourceDrive(ComPtr<Build::IDriveQv>* drive) override;
    HRESULT put_SourceDrive(Build::IDriveQv* drive) override;
    HRESULT get_ReaderError(VARIANT_BOOL* error) override;

  private:
    recorder::Disc original() override;
    std::unique_ptr<Job> makeCopyJob(const WriteSettings& settings) override;
    HRESULT OnJobEnd(Job& job, HRESULT result) override;

    ComPtr<DriveQv> source_;
    /// Of the original.
    std::uint64_t reading_ = 0;
    bool readerFailed_ = false;
};

}  // namespace tovan::engine
