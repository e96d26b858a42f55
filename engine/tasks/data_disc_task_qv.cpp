#include "engine/tasks/data_disc_task_qv.h"

#include "engine/disclib/disc_jobs.h"
#include "engine/tasks/file_report.h"
#include "platform/base/format.h"
#include "platform/system/free_names.h"
#include "platform/system/paths.h"

/// What a client says of the disc, and the recording itself.

namespace tovan::engine {

using recorder::Family;
using recorder::Medium;

HRESULT DataDiscTaskQv::AddFilesAndStart(StartDiscTaskType what, const SAFEARRAY& files) {
    const HRESULT added = container_->AddFiles(u"\\", files);
    return FAILED(added) ? added : Start(what);
}

HRESULT DataDiscTaskQv::Cancel() {
    if (const auto saving = saving_.lock()) saving->cancel();
    return DiscTask::Cancel();
}

HRESULT DataDiscTaskQv::put_ReportFileName(std::u16string_view name) {
    reportName_ = name;
    return S_OK;
}
HRESULT DataDiscTaskQv::put_ReportDiscTitle(std::u16string_view title) {
    discTitle_ = title;
    return S_OK;
}

HRESULT DataDiscTaskQv::get_RecordModeCD(RecordModeType* mode) {
    *mode = format_.of(Family::cd).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_RecordModeDVD(RecordModeType* mode) {
    *mode = format_.of(Family::dvd).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_RecordModeBD(RecordModeType* mode) {
    *mode = format_.of(Family::bluRay).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_RecordModeHD(RecordModeType* mode) {
    *mode = format_.of(Family::hdDvd).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_FileSystemHD(FileSystemTypeQv* systems) {
    *systems = format_.of(Family::hdDvd).systems;
    return S_OK;
}

HRESULT DataDiscTaskQv::put_BootablePath(std::u16string_view path) {
    bootPath_ = path;
    return S_OK;
}
HRESULT DataDiscTaskQv::put_BootableType(BootImageType type) {
    bootType_ = type;
    return S_OK;
}
HRESULT DataDiscTaskQv::ClearBootable() {
    bootPath_.clear();
    bootType_ = BIT_None;
    return S_OK;
}

void DataDiscTaskQv::setBootImage(FileList& files) const {
    auto media = static_cast<recorder::BootMedia>(bootType_);
    if (bootPath_.empty()) media = recorder::BootMedia::none;
    constexpr int kKnown[] = {0, 1, BIT_Floppy144, BIT_Floppy288, BIT_HardDrive, BIT_NoEmulation};
    if (std::ranges::find(kKnown, static_cast<int>(media)) == std::end(kKnown)) {
        throw task_error::badBootType;
    }
    const recorder::Result result = files.setBootImage(media, bootPath_);
    if (result != recorder::Result::done) throw toHResult(result);
}

HRESULT DataDiscTaskQv::EstimateDiscCount(LONG mediaSize, LONG* count) {
    *count = 0;
    if (mediaSize <= 0) return E_INVALIDARG;
    const std::uint64_t size = files()->counts().blocks * 2;
    const auto room = static_cast<std::uint64_t>(mediaSize);
    *count = static_cast<LONG>((size + room - 1) / room);
    return S_OK;
}

std::shared_ptr<FileList> DataDiscTaskQv::filesToRecord() {
    return disc_ ? discs_[*disc_] : files();
}

MediaRequirement DataDiscTaskQv::neededMedia(StartDiscTaskType what) {
    MediaRequirement required = FilesTask::neededMedia(what);
    // Each disc of a set has to take its part.
    required.refusesSmaller = disc_.has_value();
    return required;
}

std::unique_ptr<Job> DataDiscTaskQv::makePreparation(StartDiscTaskType phase, int done) {
    std::unique_ptr<Job> preparation = FilesTask::makePreparation(phase, done);
    if (preparation && disc_.value_or(0) == 0) setBootImage(*filesToRecord());
    return preparation;
}

std::unique_ptr<Job> DataDiscTaskQv::makeJob(StartDiscTaskType phase) {
    if (!image_) return FilesTask::makeJob(phase);
    return std::make_unique<FilesToImageJob>(
        image_->path, image_->type, image_->medium, recorded(),
        format_.options(recorder::traits(image_->medium).family));
}

void DataDiscTaskQv::finished(HRESULT result) {
    isRecorded_ = SUCCEEDED(result);
    disc_.reset();
    image_.reset();
}

GeneratedFile DataDiscTaskQv::generateFile(const FileList& files) const {
    std::u16string title = format_.texts.label;
    if (discs_.size() > 1 && disc_) {
        title += u" - " + discTitle_ +
                 format(u" %d/%d", static_cast<int>(*disc_) + 1, static_cast<int>(discs_.size()));
    }
    return {reportName_, fileReport(files, title)};
}

HRESULT DataDiscTaskQv::SaveToImage(FileImageType type, std::u16string_view path) {
    if (path.empty()) return task_error::noImagePath;
    if (files()->isLoaded()) return task_error::imageOfLoadedDisc;
    const std::uint64_t blocks = files()->counts().blocks;
    if (blocks == 0) return task_error::noFilesForImage;
    const auto attributes = GetFileAttributes(path);
    if (attributes && *attributes & (FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_READONLY)) {
        return task_error::imageInTheWay;
    }
    if (isRunning()) return task_error::busy;
    const auto counted = static_cast<std::uint32_t>(std::min<std::uint64_t>(blocks, UINT32_MAX));
    const Medium medium = recorder::smallestDiscFor(counted).medium;
    image_ = {std::u16string(path),
              type == FIT_ISO ? recorder::ImageType::iso : recorder::ImageType::gi, medium};
    forgetRecorded();
    return startWithoutDisc(SDTT_Write);
}

// --- A disc that is added to ---

HRESULT DataDiscTaskQv::LoadDisc() {
    if (files()->isLoaded()) return task_error::alreadyLoaded;
    const auto loaded = makeObject<FileContainerQv>();
    const HRESULT result = withDisc({NMT_DISC | NMT_NONBLANK | NMT_APPEND}, [&] {
        const recorder::Result read = loaded->files()->loadDisc(drive().unit());
        if (read == recorder::Result::importFailed) throw Build::loadFailed;
        if (read != recorder::Result::done) throw toHResult(read);
        takeProject(*files(), *loaded->files());
        loadedDrive_ = Drive::Use::begin(drive().sharedUnit(), engine().appName());
        drive().unit().lockTray(true);
    });
    if (FAILED(result)) return result;
    container_ = loaded;
    fire(Events::OnLoadDisc, loaded.get());
    return S_OK;
}

/// What was put together before the disc came in goes to it as well, beside what it holds.
void DataDiscTaskQv::takeProject(const FileList& project, FileList& loaded) {
    using Path = const std::u16string&;
    const std::function<void(Path, Path)> take = [&](Path folder, Path into) {
        FreeNames names;
        for (const recorder::CatalogEntry& entry : loaded.entries(into)) names.take(entry.name);
        for (const recorder::CatalogEntry& entry : project.entries(folder)) {
            if (entry.onDisc) continue;
            const auto there = loaded.find(into + entry.name);
            const bool joins = entry.folder && there && there->folder;
            const std::u16string place = into + (joins ? entry.name : names.take(entry.name));
            if (!entry.folder) {
                loaded.addKnownFile(place, toHostPath(entry.source), entry.size, entry.lastWrite);
                continue;
            }
            loaded.addFolder(place, entry.attributes, entry.lastWrite);
            take(folder + entry.name + u'\\', place + u'\\');
        }
    };
    take(u"\\", u"\\");
}

HRESULT DataDiscTaskQv::UnloadDisc() {
    if (!files()->isLoaded()) return S_OK;
    if (isRunning()) return task_error::busy;
    container_ = makeObject<FileContainerQv>();
    forgetRecorded();
    if (hasDrive()) drive().unit().lockTray(false);
    loadedDrive_ = {};
    return S_OK;
}

/// The disc has changed, so nothing can be added to the list that was loaded from it. What could
/// not be recorded is still there for the next run.
void DataDiscTaskQv::settled() {
    const std::shared_ptr<FileList> before = files();
    UnloadDisc();
    if (before != files() && !isRecorded_) takeProject(*before, *files());
}

HRESULT DataDiscTaskQv::get_DiscLoaded(VARIANT_BOOL* loaded) {
    *loaded = files()->isLoaded();
    return S_OK;
}

}  // namespace tovan::engine
