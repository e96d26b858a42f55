#include "engine/tasks/files_task.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "engine/disclib/disc_jobs.h"
#include "engine/disclib/failed_files.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/window/background_question.h"

namespace tovan::engine {
namespace {

using recorder::Family;

using recorder::kDataBlock;

/// One question for all, since their disk may sleep. Then it is taken to have them.
std::set<std::u16string> goneAmong(const std::vector<std::u16string>& files) {
    if (files.empty()) return {};
    const auto look = [files] {
        std::set<std::u16string> gone;
        std::ranges::copy_if(files, std::inserter(gone, gone.end()),
                             [](const auto& file) { return !GetFileAttributes(file); });
        return gone;
    };
    return askAwakeDisk(look).value_or(std::set<std::u16string>());
}

}  // namespace

template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_VolumeLabel(std::u16string_view label) {
    format_.texts.label = label;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_Publisher(std::u16string_view publisher) {
    format_.texts.publisher = publisher;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_DataPreparer(std::u16string_view preparer) {
    format_.texts.preparer = preparer;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_ApplicationID(std::u16string_view application) {
    format_.texts.application = application;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_UseMasteringDate(VARIANT_BOOL use) {
    format_.texts.useMasteringDate = use;
    return S_OK;
}

template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_FileSystemCD(FileSystemTypeQv systems) {
    format_.of(Family::cd).systems = systems;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_FileSystemDVD(FileSystemTypeQv systems) {
    format_.of(Family::dvd).systems = systems;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_FileSystemBD(FileSystemTypeQv systems) {
    format_.of(Family::bluRay).systems = systems;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_FileSystemHD(FileSystemTypeQv systems) {
    format_.of(Family::hdDvd).systems = systems;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_RecordModeCD(RecordModeType mode) {
    format_.of(Family::cd).mode = mode;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_RecordModeDVD(RecordModeType mode) {
    format_.of(Family::dvd).mode = mode;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_RecordModeBD(RecordModeType mode) {
    format_.of(Family::bluRay).mode = mode;
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::put_RecordModeHD(RecordModeType mode) {
    format_.of(Family::hdDvd).mode = mode;
    return S_OK;
}

template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::get_FileContainer(ComPtr<Build::IFileContainerQv>* files) {
    *files = container_;
    return S_OK;
}

template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::get_TaskKBSize(LONG* size) {
    *size = kilobytesOf(files()->GetCatalogCounts().blocks * kDataBlock);
    return S_OK;
}
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::get_TaskKBSizeFromTooFullError(LONG* size) {
    *size = kilobytesOf(blocksNeeded_ * kDataBlock);
    return S_OK;
}

template <class Interface, class Events>
MediaRequirement FilesTask<Interface, Events>::neededMedia(StartDiscTaskType what) {
    if (what == SDTT_VerifyDataOnly) {
        if (!recorded_) throw task_error::nothingToWrite;
        return {NMT_DISC | NMT_NONBLANK};
    }
    forgetRecorded();
    const std::shared_ptr<FileList> list = filesToRecord();
    const recorder::CatalogCounts counts = list->GetCatalogCounts();
    if (counts.blocks == 0) throw task_error::nothingToWrite;
    if (list->isLoaded()) return {NMT_DISC | NMT_APPEND};
    const NeedMediaType usual = NMT_DISC | NMT_BLANK;
    return {this->mediaType() ? this->mediaType() : usual,
            static_cast<std::uint32_t>(std::min<std::uint64_t>(counts.blocks, UINT32_MAX)),
            leastRoom(*list)};
}

template <class Interface, class Events>
std::uint32_t FilesTask<Interface, Events>::leastRoom(const FileList& files) {
    const std::uint64_t blocks = files.GetCatalogCounts().bytes / kDataBlock;
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(blocks, UINT32_MAX));
}

template <class Interface, class Events>
void FilesTask<Interface, Events>::checkRoom(const FileList& files, std::uint32_t blocks) {
    blocksNeeded_ = files.GetCatalogCounts().blocks;
    if (!files.isLoaded() && leastRoom(files) > blocks) throw task_error::doesNotFit;
}

template <class Interface, class Events>
std::unique_ptr<Job> FilesTask<Interface, Events>::makePreparation(StartDiscTaskType, int done) {
    if (recorded_ || done > 0) return nullptr;
    const std::shared_ptr<FileList> list = filesToRecord();
    const bool toImage = this->disc().medium == recorder::Medium::none;
    if (!toImage) checkRoom(*list, this->disc().free);
    // A generated file goes to a list of its own, not to the client's.
    std::optional<std::uint32_t> blocksOfDisc;
    if (generatesFile()) blocksOfDisc = UINT32_MAX;
    FileCheckJob::Client client = tellChecks();
    const std::u16string& label = format_.texts.label;
    const bool isRenamed = list->isLoaded() && !label.empty() && label != this->disc().files.label;
    client.ended = [=, this, ended = client.ended](FileCheckJob::Lists discs) {
        if (discs.empty() && isRenamed) discs = {list};
        if (!discs.empty()) recorded_ = discs.front();
        // The check has found out how large they are by now.
        blocksNeeded_ = list->GetCatalogCounts().blocks;
        return ended({});
    };
    return std::make_unique<FileCheckJob>(list, blocksOfDisc, std::move(client), prepareFile(),
                                          areFreshlyChecked());
}

template <class Interface, class Events>
std::unique_ptr<Job> FilesTask<Interface, Events>::makeJob(StartDiscTaskType) {
    refuseEmptyDisc();
    const Family family = this->disc().family();
    return std::make_unique<FilesToDiscJob>(this->drive().sharedUnit(),
                                            this->writeSettings(format_.of(family).mode),
                                            recorded(), format_.options(family));
}

/// Files were chosen, and the check has left out every one of them.
template <class Interface, class Events>
void FilesTask<Interface, Events>::refuseEmptyDisc() {
    const auto hasFiles = [](const FileList& list) { return list.GetCatalogCounts().files > 0; };
    const bool isLost = !generated_ && recorded_ && !recorded_->isLoaded() &&
                        !hasFiles(*recorded_) && hasFiles(*filesToRecord());
    if (isLost) throw task_error::nothingToWrite;
}

/// The disc is good, but for these files. What changed during a test, the recording after it has.
template <class Interface, class Events>
HRESULT FilesTask<Interface, Events>::OnJobEnd(Job& job, HRESULT result) {
    const std::u16string unreadable = this->unreadableFile(job, result);
    // A disk that was unplugged is as good as before.
    if (!unreadable.empty() && troubleOf(job.GetErrorInfo().result) == FileTrouble::unreadable)
        FailedFiles::ofProcess().note(unreadable);
    if (this->phase() == SDTT_Test) return result;
    const FileCheckJob::Client client = tellChecks();
    const std::vector<std::u16string> changed = job.changedFiles();
    const std::set<std::u16string> gone = goneAmong(changed);
    for (const std::u16string& file : changed)
        client.problem(problemOf(file, gone.contains(file) ? FET_MissingFile : FET_ChangedFile));
    return result;
}

template <class Interface, class Events>
const std::shared_ptr<FileList>& FilesTask<Interface, Events>::recorded() {
    if (!recorded_) throw task_error::nothingToWrite;
    if (generatesFile() && !generated_) generated_.add(generateFile(*recorded_), *recorded_);
    return recorded_;
}

template <class Interface, class Events>
void FilesTask<Interface, Events>::forgetRecorded() {
    recorded_ = nullptr;
    generated_.remove();
}

template <class Interface, class Events>
FileCheckJob::Client FilesTask<Interface, Events>::tellChecks() {
    return checkCallbacks({Events::OnFileCheckStart, Events::OnFileCheckProgress,
                           Events::OnFileError, Events::OnFileCheckEnd});
}

template <class Interface, class Events>
FileProblem FilesTask<Interface, Events>::problemOf(const std::u16string& source,
                                                    FileErrorType reason) {
    return {reason, source, {.name = fileName(source), .source = source}};
}

template <class Interface, class Events>
FileCheckJob::Client FilesTask<Interface, Events>::checkCallbacks(const CheckEvents& events) {
    return {.begun = [this, event = events.begin] { this->fire(event); },
            .progress =
                [this, event = events.progress](int percent) {
                    VARIANT_BOOL cancel = false;
                    this->fire(event, percent, &cancel);
                    return cancel;
                },
            .problem =
                [this, event = events.problem](const FileCheckJob::Problem& problem) {
                    VARIANT_BOOL cancel = false;
                    const auto file = makeObject<FileInfoQv>(problem.mediaPath, problem.file);
                    this->fire(event, problem.reason, file.get(), &cancel);
                    return cancel;
                },
            .ended =
                [this, event = events.end](const FileCheckJob::Lists&) {
                    VARIANT_BOOL cancel = false;
                    this->fire(event, &cancel);
                    return cancel;
                }};
}

template class FilesTask<Build::DataDiscTaskQv, Build::IDataDiscTaskQvEvents>;
template class FilesTask<PlaylistNames<Build::PlaylistTaskQv>, Build::IPlaylistTaskQvEvents>;

}  // namespace tovan::engine
