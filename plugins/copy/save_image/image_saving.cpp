#include "plugins/copy/save_image/image_saving.h"

#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/shown_path.h"
#include "platform/window/background_question.h"
#include "plugins/copy/common/failures.h"
#include "plugins/copy/common/original.h"
#include "plugins/copy/common/recent_images.h"
#include "plugins/copy/common/recording.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/files.h"
#include "plugins/framework/places.h"

namespace tovan::caddeck {

using Task = Ostrel::ICreateImageTaskQv;

ImageSaving::ImageSaving(const TaskHost& host, std::function<void(Outcome)> ended)
    : host_(host),
      task_(createEngineObject<Task>(Ostrel::kCreateImageTaskQv)),
      run_(host, task_.get(), script(std::move(ended))) {
    run_.discTask().put_EjectWhenDone(false);
}

plugin::RunScript ImageSaving::script(std::function<void(Outcome)> ended) {
    return {.stopRule = PSFT_MakesImage,
            .acceptsDiscs =
                [this] {
                    const Disc disc = discIn(source_);
                    remark_ = remarkOnCopyOf(host_, disc);
                    joinsSessions_ = joinsSessions(disc);
                    return mayReadOriginal(host_, source_);
                },
            .progress =
                [this](const plugin::Progress& progress) {
                    if (host_.panes().isAborted()) return plugin::ProgressText();
                    return plugin::ProgressText{host_.hubText(hub_text::kSaving),
                                                progressDetails(host_, progress)};
                },
            .completion =
                [this] {
                    const std::u16string saved = host_.ownText(text::kImageSaved, shownPath(path_));
                    return plugin::Completion{remark_.empty() ? saved : saved + u' ' + remark_};
                },
            .failure = std::bind_front(&ImageSaving::failure, this),
            .otherFailure = hub_text::kReadingFailed,
            .otherFailureButtons = EFT_ShowCancel,
            .ended =
                [this, ended = std::move(ended)](Outcome outcome) {
                    if (outcome == Outcome::completed) addRecentImage(host_, path_);
                    ended(outcome);
                }};
}

void ImageSaving::start(const Drive& source, std::u16string path, FileImageType type) {
    if (!run_.begin(source)) return;
    source_ = source;
    path_ = std::move(path);
    type_ = type;
    if (const auto unusable = folderFailure()) return run_.fail(*unusable);
    run_.start([&] {
        CheckError(task_->put_ImageType(type));
        CheckError(task_->put_ImageFilePath(path_));
        return run_.discTask().Start(SDTT_Read);
    });
}

std::optional<Failure> ImageSaving::folderFailure() const {
    const std::u16string folder = parentFolder(path_);
    const auto look = [folder] {
        const FolderState state = stateOfFolder(folder);
        return std::pair(state, state == FolderState::there && plugin::CanWriteToFolder(folder));
    };
    const auto found = askAwakeDisk(look);
    // Where its disk sleeps, the engine finds out.
    if (!found || found->second) return {};
    if (found->first == FolderState::disconnected)
        return Failure{host_.hubText(hub_text::kFolderDisconnected, shownPath(folder)),
                       Failure::kMayRetry};
    return Failure{host_.ownText(text::kFolderUnusable, host_.appName())};
}

std::optional<Failure> ImageSaving::failure(HRESULT code, bool atStart) const {
    if (!atStart) {
        // Several sessions of data that cannot be joined are beyond a GI image too.
        if (code == task_error::notPossible && type_ == FIT_ISO && !joinsSessions_) {
            return Failure{host_.ownText(text::kIsoCannotHoldDisc)};
        }
        return readingFailure(host_, code, source_, task_.get(), valueOf(task_, &Task::get_UsedKB),
                              kWithDetails);
    }
    switch (code) {
        case task_error::doesNotFit:
        case task_error::diskFull: {
            const LONG needed = valueOf(task_, &Task::get_NeededKB);
            const auto fits = [folder = parentFolder(path_), needed] {
                return plugin::HasFreeDiskSpace(folder, needed);
            };
            const auto hasRoom = askAwakeDisk(fits);
            if (!hasRoom)
                return Failure{host_.ownText(text::kTargetSilent, shownName(path_)),
                               Failure::kMayRetry};
            return Failure{host_.ownText(*hasRoom ? text::kImageTooLarge : text::kNoRoomForImage,
                                         host_.formatKB(needed)),
                           Failure::kMayRetry};
        }
        case task_error::noPlainData:
            return Failure{host_.ownText(text::kIsoHoldsNoSound)};
        case task_error::notPossible:
            return Failure{unreadableOriginal(host_, source_, task_.get())};
    }
    return originalFailure(host_, code, source_, task_.get());
}

}  // namespace tovan::caddeck
