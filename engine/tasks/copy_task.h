#pragma once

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

    struct Original {
        recorder::Disc disc;
        /// Any disc with enough room will do, for nobody knows what it came from.
        bool fitsAnyMedium = false;
    };
    /// What is copied. Throws when there is nothing to copy.
    virtual Original original() = 0;
    virtual std::unique_ptr<Job> makeCopyJob(const WriteSettings& settings) = 0;

  private:
    MediaRequirement neededMedia(StartDiscTaskType what) final;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) final;
    recorder::Disc discWithTexts() const final { return original_.disc; }
    void CheckDisc(const recorder::Disc& target) const;

    Original original_;
    bool keepsBluRayKind_ = false;
};

extern template class CopyTask<Build::RecordImageTaskQv>;
extern template class CopyTask<Build::DirectDiscCopyTaskQv, Build::IDirectDiscCopyTaskQvEvents>;

}  // namespace tovan::engine
