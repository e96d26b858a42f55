#pragma once

#include "engine/disclib/root_folder.h"
#include "engine/tasks/category_scan.h"
#include "engine/tasks/disc_set.h"
#include "engine/tasks/files_task.h"
#include "engine/tasks/folder_copy.h"

namespace tovan::engine {

/// Records files that its client has put together or that a scan has found: on one disc, on a set
/// of them, as a further session, in an image or in a folder.
class DataDiscTaskQv : public FilesTask<Build::DataDiscTaskQv, Build::IDataDiscTaskQvEvents> {
  public:
    // The disc
    HRESULT AddFilesAndStart(StartDiscTaskType what, const SAFEARRAY& files) override;
    HRESULT put_ReportFileName(std::u16string_view name) override;
    HRESULT put_ReportDiscTitle(std::u16string_view title) override;
    HRESULT get_RecordModeCD(RecordModeType* mode) override;
    HRESULT get_RecordModeDVD(RecordModeType* mode) override;
    HRESULT put_BootablePath(std::u16string_view path) override;
    HRESULT put_BootableType(BootImageType type) override;
    /// Films are files like others.
    HRESULT put_EnableVideoTS(VARIANT_BOOL) override { return S_OK; }
    HRESULT unused28() override { return E_NOTIMPL; }
    HRESULT EstimateDiscCount(LONG mediaSize, LONG* count) override;
    HRESULT Cancel() override;

    // A disc that is added to
    HRESULT LoadDisc() override;
    HRESULT UnloadDisc() override;
    HRESULT get_DiscLoaded(VARIANT_BOOL* loaded) override;

    // The scan
    HRESULT ClearScanCategories() override;
    HRESULT AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                            const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths) override;
    HRESULT Scan(ScanFlagType flags, const SAFEARRAY& paths, LONG timeLo, LONG timeHi) override;

    // A set of discs
    HRESULT put_EnableSpreading(VARIANT_BOOL enable) override;
    HRESULT SetupCatalog(LONG* mediaSize, LONG* discCount) override;
    HRESULT UnsetupCatalog() override;
    HRESULT RecordDisc(StartDiscTaskType what, LONG disc) override;

    // A folder
    HRESULT SaveToPath(std::u16string_view folder) override;

    // Only Quillet's clients see these.
    HRESULT IsCategoryFileFound(std::u16string_view category, VARIANT_BOOL* found);
    HRESULT SaveToImage(FileImageType type, std::u16string_view path);
    HRESULT put_SyncJob(VARIANT_BOOL sync);
    HRESULT get_RecordModeBD(RecordModeType* mode);
    HRESULT get_RecordModeHD(RecordModeType* mode);
    HRESULT get_FileSystemHD(FileSystemTypeQv* systems);
    HRESULT ClearBootable();
    HRESULT put_EnableBDFastWrite(VARIANT_BOOL enable) {
        return RecordSettingsQv::put_EnableBDFastWrite(enable);
    }

  private:
    using Events = Build::IDataDiscTaskQvEvents;

    struct Image {
        std::u16string path;
        recorder::ImageType type{};
    };

    std::unique_ptr<Job> makePreparation(StartDiscTaskType phase, int done) override;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) override;
    MediaRequirement neededMedia(StartDiscTaskType what) override;
    bool OnInsertMedia(DriveQv& drive, NeedMediaType need) override;
    HRESULT OnJobEnd(Job& job, HRESULT result) override;
    void OnFinished(HRESULT result) override;
    bool keepsDisc() const override { return isDiscUnchanged_; }
    void settled() override;
    std::shared_ptr<FileList> filesToRecord() override;
    std::u16string awaitedBesideRuns() const override;
    bool areFreshlyChecked() const override { return set_.isFreshlyChecked(); }
    bool generatesFile() const override { return !reportName_.empty(); }
    GeneratedFile generateFile(FileList& files) override;
    FileCheckJob::Listing prepareFile() override;

    void setBootImage(const std::shared_ptr<FileList>& files) const;
    std::uint32_t roomForFiles() const;

    FolderCopy::Client saver(const std::u16string& folder);
    void tellLeftOut(const FileList& list);
    bool checkForSaving(const std::vector<FileProblem>& problems);

    std::u16string reportName_;
    std::u16string discTitle_;
    /// For the report about the files that were checked last.
    std::optional<std::string> listing_;
    std::u16string bootPath_;
    BootImageType bootType_ = BIT_None;

    /// Others may use its drive, and take it out. The recording finds out whether it is in.
    struct LoadedDisc {
        std::shared_ptr<Drive> drive;
        recorder::Disc disc;
        std::optional<RootFolder> root;
    };
    bool isLoadedDisc();
    void letGoOfDisc();
    std::optional<LoadedDisc> loadedDisc_;
    /// What this run has written to its disc. Which one that is, nobody knows before it has ended.
    struct Written {
        std::shared_ptr<FileList> files;
        std::set<std::u16string> without;
    };
    std::optional<Written> written_;
    /// How the last run ended.
    bool isRecorded_ = false;
    /// Cancelled or refused before anything was written, it leaves the disc as it was loaded.
    bool isDiscUnchanged_ = false;

    CategoryScan scan_;
    DiscSet set_;
    std::optional<Image> image_;
    bool isSync_ = false;
    std::weak_ptr<FolderCopy> saving_;
    /// Its places are still being found.
    bool isPreparing_ = false;
    const DiskLooks preparing_;
};

}  // namespace tovan::engine
