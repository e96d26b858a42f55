#pragma once

#include "engine/disclib/disc_image.h"
#include "engine/tasks/copy_task.h"

namespace tovan::engine {

/// Records an image file.
class RecordImageTaskQv : public CopyTask<ImageMedium<Build::RecordImageTaskQv>> {
  public:
    HRESULT put_ImageFilePath(std::u16string_view path) override;
    HRESULT get_ImageFilePath(BSTR* path) override;
    HRESULT get_ImageType(FileImageType* type) override;
    HRESULT get_ImageDVD(VARIANT_BOOL* dvd) override;
    HRESULT get_UsedKB(LONG* kilobytes) override;
    HRESULT get_ImageLogicalType(MediaLogicalType* type) override;
    HRESULT get_Finalized(VARIANT_BOOL* finalized) override;
    HRESULT get_ImageDVD9(VARIANT_BOOL* dvd9) override;
    HRESULT get_FitsAnyMedium(VARIANT_BOOL* fits) override;
    HRESULT get_ImageTitle(BSTR* title) override;
    HRESULT get_ImageTrackCount(LONG* count) override;

    /// Only Ostrel's clients see this.
    HRESULT put_EnableExtendedImageFormats(VARIANT_BOOL enable);

  private:
    recorder::Disc original() override;
    std::unique_ptr<Job> makeCopyJob(const WriteSettings& settings) override;
    HRESULT OnJobEnd(Job& job, HRESULT result) override;

    DiscImage::Opened openForRun();
    void take(DiscImage::Opened opened);
    /// What `tell` says of the image; a failure when there is none.
    template <class To, class Tell>
    HRESULT answer(To* to, Tell tell);

    std::u16string path_;
    /// Read when it is first asked for.
    std::optional<DiscImage> image_;
    /// Until the client has chosen another.
    std::stop_source looking_;
    bool takesSheets_ = false;
};

}  // namespace tovan::engine
