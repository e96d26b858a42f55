#pragma once

#include "engine/tasks/disc_task.h"

namespace tovan::engine {

/// Saves a disc as an image file.
class CreateImageTaskQv : public Task<Build::CreateImageTaskQv> {
  public:
    HRESULT get_ImageFilePath(BSTR* path) override;
    HRESULT put_ImageFilePath(std::u16string_view path) override;
    HRESULT put_ImageType(FileImageType type) override;
    HRESULT get_UsedKB(LONG* kilobytes) override;
    HRESULT get_NeededKB(LONG* kilobytes) override;
    HRESULT put_GenerateImagePath(VARIANT_BOOL generate) override;

  private:
    MediaRequirement neededMedia(StartDiscTaskType what) override;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) override;
    void OnFinished(HRESULT result) override;

    void checkRoom();

    std::u16string path_;
    FileImageType type_ = FIT_GI;
    bool findsPath_ = false;
    /// The file of that path is only there to keep the name.
    bool hasEmptyFile_ = false;
    LONG neededKB_ = 0;
};

}  // namespace tovan::engine
