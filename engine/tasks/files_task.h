#pragma once

#include "engine/disclib/file_check_job.h"
#include "engine/interfaces/playlist_names.h"
#include "engine/objects/file_container_qv.h"
#include "engine/tasks/disc_format.h"
#include "engine/tasks/disc_task.h"
#include "engine/tasks/generated_file.h"

namespace tovan::engine {

/// Base of the tasks that record files: what a client puts together in the container is looked at
/// once more and then written. The client's container stays as it is, whatever is left out.
template <class Interface, class Events>
class FilesTask : public Task<Interface, Events> {
  public:
    HRESULT put_VolumeLabel(std::u16string_view label) override;
    HRESULT put_Publisher(std::u16string_view publisher) override;
    HRESULT put_DataPreparer(std::u16string_view preparer) override;
    HRESULT put_ApplicationID(std::u16string_view application) override;
    HRESULT put_UseMasteringDate(VARIANT_BOOL use) override;
    HRESULT put_FileSystemCD(FileSystemTypeQv systems) override;
    HRESULT put_FileSystemDVD(FileSystemTypeQv systems) override;
    HRESULT put_RecordModeCD(RecordModeType mode) override;
    HRESULT put_RecordModeDVD(RecordModeType mode) override;
    HRESULT get_FileContainer(ComPtr<Build::IFileContainerQv>* files) override;
    HRESULT get_TaskKBSize(LONG* size) override;

    // Not every interface has these.
    HRESULT put_FileSystemBD(FileSystemTypeQv systems);
    HRESULT put_FileSystemHD(FileSystemTypeQv systems);
    HRESULT put_RecordModeBD(RecordModeType mode);
    HRESULT put_RecordModeHD(RecordModeType mode);
    HRESULT get_TaskKBSizeFromTooFullError(LONG* size);

  protected:
    FilesTask() = default;

    MediaRequirement neededMedia(StartDiscTaskType what) override;
    std::unique_ptr<Job> makePreparation(StartDiscTaskType phase, int done) override;
    std::unique_ptr<Job> makeJob(StartDiscTaskType phase) override;
    HRESULT OnJobEnd(Job& job, HRESULT result) override;

    /// What the next run records.
    virtual std::shared_ptr<FileList> filesToRecord() { return files(); }
    /// Whether those were looked at a moment ago, so that no check is needed.
    virtual bool areFreshlyChecked() const { return false; }
    /// Whether the task itself adds a file to the disc, about those that are on it.
    virtual bool generatesFile() const = 0;
    /// May rename them to what every reader of that file can find.
    virtual GeneratedFile generateFile(FileList& files) = 0;
    /// What of that file is made ahead, while the files are checked.
    virtual FileCheckJob::Listing prepareFile() { return {}; }

    const std::shared_ptr<FileList>& files() const { return container_->files(); }
    /// Only what is beyond doubt; the recorder knows exactly.
    static std::uint32_t leastRoom(const FileList& files);
    /// Throws when there is no room for them, and remembers how much they need.
    void checkRoom(const FileList& files, std::uint32_t blocks);
    /// Of a folder to which they are copied.
    void noteMissingRoom(std::uint64_t bytes) { blocksNeeded_ = bytes / recorder::kDataBlock + 1; }
    /// The list with its generated file, ready to be written.
    const std::shared_ptr<FileList>& recorded();
    void forgetRecorded();
    /// Tells of the check of the files.
    FileCheckJob::Client tellChecks();
    static FileProblem problemOf(const std::u16string& source, FileErrorType reason);
    struct CheckEvents {
        Event<Events> begin;
        Event<Events, LONG, VARIANT_BOOL*> progress;
        Event<Events, FileErrorType, Build::IFileInfoQv*, VARIANT_BOOL*> problem;
        Event<Events, VARIANT_BOOL*> end;
    };
    FileCheckJob::Client checkCallbacks(const CheckEvents& events);

    DiscFormat format_;
    ComPtr<FileContainerQv> container_ = makeObject<FileContainerQv>();

  private:
    void refuseEmptyDisc();

    /// Kept after the run: a client may ask to verify it later.
    std::shared_ptr<FileList> recorded_;
    StagedFile generated_;
    std::uint64_t blocksNeeded_ = 0;
};

extern template class FilesTask<Build::DataDiscTaskQv, Build::IDataDiscTaskQvEvents>;
extern template class FilesTask<PlaylistNames<Build::PlaylistTaskQv>, Build::IPlaylistTaskQvEvents>;

}  // namespace tovan::engine
