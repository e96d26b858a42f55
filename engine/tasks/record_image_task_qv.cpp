/*
 * Answers questions about an image file and makes the job that records it. The getters go through
 * answer(), which opens the file when first needed and keeps the result in image_ until a path is
 * set. A run does not rely on that: original() reads the file anew, and makeCopyJob() reads it
 * once more and compares.
 */
#include "engine/tasks/record_image_task_qv.h"

#include "engine/disclib/disc_jobs.h"
#include "engine/disclib/disc_kinds.h"

namespace tovan::engine {

// With another path, looking_ gets a fresh source before the old one is stopped, so the next look
// does not start out cancelled.
HRESULT RecordImageTaskQv::put_ImageFilePath(std::u16string_view path) {
    if (isRunning()) return task_error::busy;
    // Nobody wants to know of the one before.
    if (path_ != path) std::exchange(looking_, {}).request_stop();
    path_ = path;
    // Dropped even if the path is the same, so that setting it again makes the next question read
    // the file anew.
    image_.reset();
    blame({});
    return S_OK;
}
HRESULT RecordImageTaskQv::get_ImageFilePath(BSTR* path) {
    *path = path_;
    return S_OK;
}
HRESULT RecordImageTaskQv::put_EnableExtendedImageFormats(VARIANT_BOOL enable) {
    takesSheets_ = enable;
    return S_OK;
}

// Image and blame are replaced together, so that neither outlasts the try it came from.
void RecordImageTaskQv::take(DiscImage::Opened opened) {
    image_ = std::move(opened.image);
    blame(std::move(opened.unusable));
}

template <class To, class Tell>
HRESULT RecordImageTaskQv::answer(To* to, Tell tell) {
    // After a failure image_ stays empty, and the next question tries again.
    if (!image_) take(DiscImage::open(path_, looking_.get_token()));
    *to = image_ ? static_cast<To>(tell(*image_)) : To();
    return image_ ? S_OK : task_error::badImage;
}

HRESULT RecordImageTaskQv::get_ImageType(FileImageType* type) {
    return answer(type, [](const DiscImage& image) { return image.type; });
}
HRESULT RecordImageTaskQv::get_ImageDVD(VARIANT_BOOL* dvd) {
    return answer(
        dvd, [](const DiscImage& image) { return image.disc.family() == recorder::Family::dvd; });
}
HRESULT RecordImageTaskQv::get_UsedKB(LONG* kilobytes) {
    // Blocks count as 2 KB each: 1,000 of them give 2,000.
    return answer(kilobytes, [](const DiscImage& image) { return image.disc.used() * 2; });
}
HRESULT RecordImageTaskQv::get_ImageLogicalType(MediaLogicalType* type) {
    return answer(type, [](const DiscImage& image) { return logicalType(image.disc); });
}
HRESULT RecordImageTaskQv::get_Finalized(VARIANT_BOOL* finalized) {
    return answer(finalized, [](const DiscImage& image) {
        return image.disc.state == recorder::DiscState::closed;
    });
}
HRESULT RecordImageTaskQv::get_ImageDVD9(VARIANT_BOOL* dvd9) {
    return answer(dvd9, [](const DiscImage& image) {
        return image.disc.family() == recorder::Family::dvd && hasTwoLayers(image.disc);
    });
}

HRESULT RecordImageTaskQv::get_FitsAnyMedium(VARIANT_BOOL* fits) {
    return answer(fits, [](const DiscImage& image) { return fitsAnyMedium(image.disc); });
}

HRESULT RecordImageTaskQv::get_ImageTitle(BSTR* title) {
    return answer(title, [](const DiscImage& image) {
        const recorder::Disc& disc = image.disc;
        return disc.files.label.empty() ? recorder::shownText(disc).title : disc.files.label;
    });
}

HRESULT RecordImageTaskQv::get_ImageTrackCount(LONG* count) {
    return answer(count, [](const DiscImage& image) { return image.disc.tracks.size(); });
}

DiscImage::Opened RecordImageTaskQv::openForRun() {
    // Bound to the stop token of the run and not to looking_, which belongs to the questions of
    // the client.
    return lookInto(path_, [&] { return DiscImage::open(path_, stopToken()); });
}

recorder::Disc RecordImageTaskQv::original() {
    take(openForRun());
    if (!image_) throw task_error::badImage;
    // The getters still answer for such an image; only recording it needs the consent of
    // put_EnableExtendedImageFormats().
    if (image_->type == FIT_BinCue && !takesSheets_) {
        blame({path_, FileTrouble::unsupported});
        throw task_error::badImage;
    }
    return image_->disc;
}

std::unique_ptr<Job> RecordImageTaskQv::makeCopyJob(const WriteSettings& settings) {
    // Verifying alone takes no second look at the file, and the job gets an empty image.
    if (phase() == SDTT_VerifyDataOnly)
        return std::make_unique<ImageToDiscJob>(path_, DiscImage(), drive().sharedUnit(), settings);
    DiscImage::Opened now = openForRun();
    // Its user may have moved or replaced it while they were asked about the disc.
    if (now.image != image_) {
        blame(now.image ? UnusableFile{path_, FileTrouble::changed} : std::move(now.unusable));
        // A cancelled look may end without an image too, and must not be reported as a lost
        // source.
        throw stopToken().stop_requested() ? kJobCancelled : task_error::sourceGone;
    }
    // Two absent images are equal as well, so there may be none here; the job then gets an empty
    // one.
    return std::make_unique<ImageToDiscJob>(path_, std::move(now.image).value_or(DiscImage()),
                                            drive().sharedUnit(), settings);
}

HRESULT RecordImageTaskQv::OnJobEnd(Job& job, HRESULT result) {
    // The same result outside of reading is passed on as it is, without blaming the file.
    const bool isOfImage = result == QvResultToHResult(recorder::Result::notPossible) &&
                           job.GetErrorInfo().whileReading;
    if (!isOfImage) return result;
    blame({path_, FileTrouble::unsupported});
    return task_error::unknownContent;
}

}  // namespace tovan::engine
