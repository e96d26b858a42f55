/*
 * Reads the disc in a drive into an image file whose path the client sets or the task finds. For a
 * run, neededMedia settles the path, makeJob checks the disc and the room and hands the path to
 * the job, and OnFinished clears up after a failure. They share path_ and hasEmptyFile_, which
 * marks a file that the task made itself and may therefore delete.
 */
#include "engine/tasks/create_image_task_qv.h"

#include "engine/disclib/disc_jobs.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/temporary_files.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::engine {
namespace {

/// What an image of the disc takes. Beside sound, and in a cue sheet's file, data takes as much.
LONG kilobytesOf(const recorder::Disc& disc, FileImageType type) {
    // Other images also describe the disc, in or beside their file.
    const std::uint64_t description = type == FIT_ISO ? 0 : 1024;
    // 1,500 blocks of 2048 bytes make 3,000 KB as an ISO and 4,024 KB as a GI image.
    const std::uint64_t bytesPerBlock = recorder::blockSize(disc.hasAudio() || type == FIT_BinCue);
    return static_cast<LONG>(disc.used() * bytesPerBlock / 1024 + description);
}

}  // namespace

HRESULT CreateImageTaskQv::get_ImageFilePath(BSTR* path) {
    *path = path_;
    return S_OK;
}
HRESULT CreateImageTaskQv::put_ImageFilePath(std::u16string_view path) {
    // The path must stay the same during a run, as OnFinished may delete the file it names.
    if (isRunning()) return task_error::busy;
    path_ = path;
    return S_OK;
}
HRESULT CreateImageTaskQv::put_ImageType(FileImageType type) {
    if (type != FIT_GI && type != FIT_ISO && type != FIT_BinCue) return E_INVALIDARG;
    type_ = type;
    return S_OK;
}
HRESULT CreateImageTaskQv::put_GenerateImagePath(VARIANT_BOOL generate) {
    findsPath_ = generate;
    return S_OK;
}

HRESULT CreateImageTaskQv::get_UsedKB(LONG* kilobytes) {
    // The disc in the drive counts first; without one, the need worked out for the last run is
    // given.
    const auto disc = hasDrive() ? drive().unit().state().disc : std::nullopt;
    *kilobytes = disc ? kilobytesOf(*disc, type_) : neededKB_;
    return S_OK;
}
HRESULT CreateImageTaskQv::get_NeededKB(LONG* kilobytes) {
    *kilobytes = neededKB_;
    return S_OK;
}

MediaRequirement CreateImageTaskQv::neededMedia(StartDiscTaskType what) {
    if (what != SDTT_Read) throw E_INVALIDARG;
    if (findsPath_) {
        // Clients may ask for it as soon as they hear of the disc.
        path_ = GetTempFileName(engine().stagingFolder(), u"QVI");
        if (path_.empty()) throw task_error::noTemporaryName;
        // Finding a name leaves an empty file there that holds it until the image comes.
        hasEmptyFile_ = true;
    } else if (path_.empty()) {
        throw task_error::noImagePath;
    }
    return {NMT_DISC | NMT_NONBLANK};
}

std::unique_ptr<Job> CreateImageTaskQv::makeJob(StartDiscTaskType) {
    if (disc().tracks.empty()) throw task_error::unknownContent;
    if (disc().copyProtected) throw task_error::protectedDisc;
    if (type_ == FIT_ISO && disc().hasAudio()) throw task_error::noPlainData;
    checkRoom();
    return std::make_unique<DiscToImageJob>(drive().sharedUnit(), path_,
                                            static_cast<recorder::ImageType>(type_));
}

void CreateImageTaskQv::checkRoom() {
    // Stored before the check, so that clients can read the need after a refusal too.
    neededKB_ = kilobytesOf(disc(), type_);
    const std::u16string folder = findsPath_ ? engine().stagingFolder() : parentFolder(path_);
    const std::uint64_t needed = static_cast<std::uint64_t>(neededKB_) * 1024;
    // Captures copies, so it depends on neither the task nor this call. An unknown amount of space
    // doesn't refuse by itself; canMakeFilesIn then decides.
    const auto takesImage = [=] {
        const auto space = spaceForNewFiles(folder);
        return (!space || space->available >= needed) && canMakeFilesIn(folder, needed);
    };
    // Without an answer there is no room that could be counted on.
    const HRESULT refusal = findsPath_ ? task_error::noRoomForCopy : task_error::diskFull;
    if (!askDisk(folder, takesImage, refusal)) throw refusal;
}

void CreateImageTaskQv::OnFinished(HRESULT result) {
    // The mark is cleared after a success too. Otherwise a later failure could delete a file at a
    // path the client chose.
    if (std::exchange(hasEmptyFile_, false) && FAILED(result)) {
        DeleteFile(path_);
        path_.clear();
    }
}

}  // namespace tovan::engine
