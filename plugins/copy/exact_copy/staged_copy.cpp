/*
 * Copies a disc in two stages: an engine task reads it into a temporary image, and an
 * ImageRecording then writes that image to the recorder. start() drops what an earlier copy left,
 * takes both drives and begins the read; the read reports back through acceptsDiscs(), OnPreEnd()
 * and OnReadingEnd(), and the last of these passes on to recordAgain(). image_ and isRead_
 * together say whether there is something to record. They outlast a recording that completed or
 * failed, so recordAgain() can be called again without a second read, until Finish() or the
 * destructor deletes the file.
 */
#include "plugins/copy/exact_copy/staged_copy.h"

#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "plugins/copy/common/failures.h"
#include "plugins/copy/common/prompts.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/files.h"

namespace tovan::caddeck {
namespace {

using ImageTask = Ostrel::ICreateImageTaskQv;

// A CD in the source gives false whatever the recorder can do; the answer is true just for a DVD
// with a recorder that does not report writing DVDs.
bool lacksDvdRecorder(const Drive& source, const Drive& recorder) {
    return isSet(discIn(source), &Ostrel::IDiscQv::get_DVD) &&
           !isSet(recorder, &Ostrel::IDriveQv::get_DVDRecorder);
}

}  // namespace

StagedCopy::StagedCopy(const TaskHost& host, ReadOriginals& originals, Afterword afterword,
                       std::function<bool()> readsOriginal, std::function<void(Outcome)> ended)
    : host_(host),
      originals_(originals),
      readsOriginal_(std::move(readsOriginal)),
      ended_(std::move(ended)),
      task_(createEngineObject<ImageTask>(Ostrel::kCreateImageTaskQv)),
      reading_(host, task_.get(), readingScript()),
      recording_(host, std::move(afterword), std::bind_front(&StagedCopy::OnEnd, this), &originals),
      preEndEvents_(this, onEvent(Ostrel::IDiscTaskQvEvents2::OnPreEnd, &StagedCopy::OnPreEnd)) {
    CheckError(preEndEvents_.advise(task_.get()));
    task_->put_ImageType(FIT_GI);
    task_->put_GenerateImagePath(true);
}

// The callbacks bind this while source_, recorder_ and room_ are not yet constructed, so building
// the script must not read them.
plugin::RunScript StagedCopy::readingScript() {
    return {.askForDisc = std::bind_front(&StagedCopy::OnInsertMedia, this),
            .acceptsDiscs = std::bind_front(&StagedCopy::acceptsDiscs, this),
            .progress =
                [this](const plugin::Progress& progress) {
                    return plugin::ProgressText{host_.ownText(text::kReading),
                                                progressDetails(host_, progress)};
                },
            .failure = std::bind_front(&StagedCopy::failure, this),
            .goesOn = [](HRESULT result) { return SUCCEEDED(result); },
            .ended = std::bind_front(&StagedCopy::OnReadingEnd, this)};
}

// Reading

void StagedCopy::start(const Drive& source, const Drive& recorder) {
    Finish();
    source_ = source;
    recorder_ = recorder;
    // Both drives are taken before anything runs; if either is refused, the return leaves neither
    // an image nor a running read behind.
    if (!reading_.begin(recorder) || !reading_.begin(source)) return;
    reading_.start([this] {
        // acceptsDiscs() may not be reached this time, and a shortage left from an earlier run
        // would then be reported as this one's.
        room_ = {};
        const HRESULT result = reading_.discTask().Start(SDTT_Read);
        // acceptsDiscs() can answer just yes or no, so its reasons are worked out again here; a no
        // from readsOriginal_ keeps the plain code.
        if (result == task_error::discRefused) {
            if (lacksDvdRecorder(source_, recorder_)) return task_error::writesNoDvd;
            if (room_.missingKB > 0) return task_error::noRoomForCopy;
        }
        if (FAILED(result)) return result;
        // The file belongs to image_ from here on; a start that failed has left image_ empty.
        image_.emplace(imagePath());
        return result;
    });
}

bool StagedCopy::OnInsertMedia(IUnknown& drive, NeedMediaType needed) const {
    return plugin::insist(host_, [&] { return askForDisc(host_, drive, recorder_, needed); });
}

std::u16string StagedCopy::imagePath() const {
    return valueOf(task_, &ImageTask::get_ImageFilePath).str();
}

bool StagedCopy::acceptsDiscs() {
    originals_.add(source_, recorder_);
    // What would else come out only when the original has been read
    room_ = plugin::roomForCopy(recorder_.get(), parentFolder(imagePath()),
                                valueOf(task_, &ImageTask::get_UsedKB));
    // readsOriginal_ comes last because && stops early: it is not called for a disc that is
    // refused anyway.
    return !lacksDvdRecorder(source_, recorder_) && room_.missingKB == 0 && readsOriginal_();
}

void StagedCopy::OnPreEnd(LONG result) {
    // The original makes room for the blank disc.
    reading_.discTask().put_EjectWhenDone(source_ == recorder_ || FAILED(result));
}

std::optional<Failure> StagedCopy::failure(HRESULT code, bool atStart) const {
    if (!atStart) {
        return readingFailure(host_, code, source_, task_.get(),
                              valueOf(task_, &ImageTask::get_UsedKB),
                              Failure::kMayRetryWithDetails);
    }
    if (auto original = originalFailure(host_, code, source_, task_.get())) return original;
    switch (code) {
        case task_error::noDrive:
        case task_error::placeholderDrive:
        case task_error::driveBusy:
        case task_error::noPermission:
            return {};
        case task_error::notPossible:
            return Failure{unreadableOriginal(host_, source_, task_.get())};
        case task_error::noRoomForCopy:
            return Failure{noRoomText(), Failure::kMayRetry};
        case task_error::noTemporaryName:
            return Failure{host_.ownText(text::kNoTemporaryFile), Failure::kMayRetry};
    }
    // Codes without a case above, such as writesNoDvd, end here.
    return Failure{host_.ownText(text::kCannotCopyHere)};
}

std::u16string StagedCopy::noRoomText() const {
    const std::u16string needed = host_.formatKB(room_.neededKB);
    const std::u16string missing = host_.formatMissingKB(room_.missingKB);
    return room_.imageFolder.empty()
               ? host_.hubText(hub_text::kNotEnoughDiskSpace, needed, missing)
               : host_.ownText(text::kNoRoomForNewImage, needed, missing, room_.imageFolder);
}

void StagedCopy::OnReadingEnd(Outcome outcome) {
    if (outcome != Outcome::completed) {
        // Cleared before ended_ is called, so that hasImage() is already false for whoever hears
        // of the end.
        Finish();
        return ended_(outcome);
    }
    isRead_ = true;
    // A cancel in the last moment must not cost a blank disc.
    if (reading_.showStep({host_.ownText(text::kOriginalRead)}, 100)) {
        return reading_.fail(task_error::discRefused);
    }
    recordAgain(recorder_);
}

// Recording

bool StagedCopy::hasImage() const {
    // isRead_ guards the access: it is set after start() has filled image_, and Finish() clears
    // both.
    return isRead_ && plugin::FileExists(image_->path());
}

void StagedCopy::recordAgain(const Drive& recorder) {
    recording_.StartImageRecording(image_->path(), recorder, ImageRecording::Origin::staged);
}

void StagedCopy::OnEnd(Outcome outcome) {
    // The other ends leave a pane that offers to record the image once more.
    if (outcome == Outcome::cancelled) Finish();
    ended_(outcome);
}

void StagedCopy::Finish() {
    isRead_ = false;
    image_.reset();
    recording_.forgetBluRayKind();
}

}  // namespace tovan::caddeck
