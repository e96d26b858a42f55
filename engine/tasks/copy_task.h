#pragma once

#include "engine/interfaces/image_medium.h"
#include "engine/tasks/disc_task.h"

namespace tovan::engine {

/// Base of the tasks that make a disc like one that exists, in another drive or as an image.
template <class Interface, class... Events>
class CopyTask : public Task<Interface, Events...> {
  public:
    // Not every interface has these.
    HRESULT get_CanVerify(VARIANT_BOOL* can);
    HRESULT put_RestrictBDAVCopy(VARIANT_BOOL restrict);
    HRESULT put_AllowBDREVerify(VARIANT_BOOL allow);

  protected:
    CopyTask() = default;

    /// What is copied. Throws when there is nothing to copy.
    virtual recorder::Disc original() = 0;
    virtual std::unique_ptr<Job> makeCopyJob(const WriteSettings& settings) = 0;

  private:
    MediaRequirement neededMedia(StartDiscTaskType what) final;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) final;
    recorder::Disc discWithTexts() const final { return original_; }
    void CheckDisc(const recorder::Disc& target) const;

    recorder::Disc original_;
    bool keepsBluRayKind_ = false;
};

extern template class CopyTask<ImageMedium<Build::RecordImageTaskQv>>;
extern template class CopyTask<Build::DirectDiscCopyTaskQv, Build::IDirectDiscCopyTaskQvEvents>;

}  // namespace tovan::engine
