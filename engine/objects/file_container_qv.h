#pragma once

#include <map>
#include <stop_token>

#include "engine/disclib/file_list.h"
#include "engine/interfaces/file_sources.h"
#include "engine/interfaces/scan_folders.h"
#include "platform/com/event_source.h"
#include "platform/com/object.h"
#include "platform/system/folders.h"
#include "platform/system/pending_answer.h"

namespace tovan::engine {

/// A file or folder as it was when somebody asked for it.
class FileInfoQv : public ComObject<Build::FileInfoQv> {
  public:
    explicit FileInfoQv(std::u16string mediaPath = {}, recorder::CatalogEntry entry = {})
        : mediaPath_(std::move(mediaPath)), entry_(std::move(entry)) {}

    HRESULT get_Name(BSTR* name) override;
    HRESULT get_SourcePath(BSTR* path) override;
    HRESULT get_MediaPath(BSTR* path) override;
    HRESULT get_FileSizeHi(LONG* size) override;
    HRESULT get_FileSizeLo(LONG* size) override;
    HRESULT get_FileSizeKB(LONG* kilobytes) override;
    HRESULT get_WriteTimeHi(LONG* time) override;
    HRESULT get_WriteTimeLo(LONG* time) override;
    HRESULT get_Attributes(FileAttributeType* attributes) override;

  private:
    const std::u16string mediaPath_;
    const recorder::CatalogEntry entry_;
};

/// The files of a data task, for its client to look at and to change. Both use the same list.
class FileContainerQv
    : public ComObject<Build::FileContainerQv, EventSource<Build::IFileContainerQvEvents>,
                       IFileSourcesQv, IScanFoldersQv> {
  public:
    /// Windows can do without their messages for that long, again and again.
    static constexpr std::chrono::milliseconds kOneFile{100};

    FileContainerQv() : FileContainerQv(std::make_shared<FileList>()) {}
    explicit FileContainerQv(std::shared_ptr<FileList> files) : files_(std::move(files)) {}

    HRESULT AddFile(std::u16string_view source, std::u16string_view mediaPath) override;
    HRESULT AddFiles(std::u16string_view mediaFolder, const SAFEARRAY& sources) override;
    HRESULT AddFolder(std::u16string_view mediaPath, LONG attributes, LONG timeLo,
                      LONG timeHi) override;
    HRESULT RenameFile(std::u16string_view mediaPath, std::u16string_view newName) override;
    HRESULT RemoveFile(std::u16string_view mediaPath) override;
    HRESULT RemoveAllFiles() override;
    HRESULT FindFirstFile(std::u16string_view mediaFolder, ComPtr<Build::IFileInfoQv>* file,
                          LONG* handle) override;
    HRESULT FindNextFile(LONG handle, ComPtr<Build::IFileInfoQv>* file) override;
    HRESULT FindClose(LONG handle) override;
    HRESULT GetFileInfo(std::u16string_view mediaPath, ComPtr<Build::IFileInfoQv>* file) override;
    HRESULT GetCounts(LONG* files, LONG* folders, LONG* kilobytes) override;

    HRESULT WaitBy(Wait wait) override;
    HRESULT GetNotAdded(std::vector<NotAdded>* files) override;
    HRESULT GetProject(std::vector<Place>* places) override;
    HRESULT PutBack(const std::vector<Place>& places) override;
    HRESULT MakeAnother(ComPtr<IFileSourcesQv>* container) override;
    HRESULT TakeOver(IFileSourcesQv& other) override;
    HRESULT NoteProjectFile(std::u16string_view file) override;
    HRESULT GetDiscEdits(std::vector<DiscEdit>* edits) override;
    HRESULT PutBackDiscEdits(const std::vector<DiscEdit>& edits) override;
    bool IsOnDiscs(std::u16string_view mediaPath) override;
    HRESULT GetOutdatedEdits(std::vector<DiscEdit>* edits) override;
    HRESULT Renew(SleepingDisks sleeping, const MayUse& mayUse = {}) override;
    HRESULT GetDoubtful(std::vector<std::u16string>* mediaPaths) override;
    HRESULT Settle(const std::vector<std::u16string>& mediaPaths, Doubtful how) override;
    HRESULT GetRemovedFromDisc(std::vector<std::u16string>* mediaPaths) override;
    HRESULT RemoveToo(const std::vector<std::u16string>& mediaPaths) override;
    HRESULT GetLeftOnDisc(std::vector<std::u16string>* mediaPaths) override;
    HRESULT Settle(const std::vector<std::u16string>& mediaPaths, LeftOnDisc how) override;
    HRESULT GetOnlyOnDisc(std::vector<DiscFile>* files) override;
    HRESULT PutBackOnlyOnDisc(const std::vector<DiscFile>& files) override;
    HRESULT TakeNewOnDisc(VARIANT_BOOL* hasNew) override;
    HRESULT NoteChange(std::u16string_view mediaPath, std::uint64_t size,
                       FILETIME lastWrite) override;
    HRESULT AddFoundFile(std::u16string_view mediaPath, const FoundFile& file) override;

    bool IsMadeByScans(std::u16string_view mediaPath) override;
    void ReplaceByNextScan(std::u16string_view mediaPath) override;
    void AskBeforeAdding(std::function<bool()> mayAdd) override;
    void KnowAs(std::u16string_view folder, std::u16string_view before) override;
    std::vector<std::u16string> GetCategoriesWithOlderFiles() override { return withOlderFiles_; }

    const std::shared_ptr<FileList>& files() const { return files_; }
    /// Of a scan, for who tells its user.
    void noteNotAdded(std::vector<NotAdded> files) { notAdded_ = std::move(files); }
    void noteCategoriesWithOlderFiles(std::vector<std::u16string> names) {
        withOlderFiles_ = std::move(names);
    }
    /// Has it count as part of the disc; none when empty. One that is gone is told to who records
    /// it.
    HRESULT noteBootImage(std::u16string_view image);
    /// What only the disks of the files can tell. What lasts longer than `unnoticed` the client
    /// waits for in its own way. Throws E_ABORT when it has given up; the question, which captures
    /// by value, hears of that.
    template <class Question, class Answer = std::invoke_result_t<Question, std::stop_token>>
    Answer askDisks(Question question, std::chrono::milliseconds unnoticed,
                    SleepingDisks sleeping = SleepingDisks::awaited) const {
        std::stop_source stop;
        PendingAnswer<Answer> answer(
            [question, token = stop.get_token()] { return question(token); }, unnoticed);
        if (!answer.await() && sleeping == SleepingDisks::awaited)
            waitUntil([&] { return answer.isThere(); });
        if (answer.isThere()) return answer.take();
        stop.request_stop();
        throw E_ABORT;
    }

  private:
    /// What is still to come of a search.
    struct Search {
        std::u16string folder;
        std::vector<recorder::CatalogEntry> entries;
        std::size_t next = 0;
    };

    void waitUntil(const std::function<bool()>& hasAnswered) const;

    std::shared_ptr<FileList> files_;
    Wait wait_;
    std::vector<NotAdded> notAdded_;
    std::vector<std::u16string> withOlderFiles_;
    std::map<LONG, Search> searches_;
    LONG lastSearch_ = 0;
};

}  // namespace tovan::engine
