/*
 * Lets the launcher's file view work on a container of Quillet. put_FileContainer puts a
 * FileContainerTrans around the container and gives that to the launcher, whose calls then pass
 * through to Quillet. Files found on the way come back inside FileInfoTrans objects. Events take
 * the opposite path: the adapter listens to the container and fires the matching Ostrel event for
 * the launcher. File data and search numbers stay with the container, so the adapters have nothing
 * to keep up to date.
 */
#include "plugins/archive/host_api/hub_view_manager_trans.h"

#include "engine/interfaces/file_sources.h"
#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/quillet_lib.h"
#include "platform/com/event_sink.h"
#include "platform/com/event_source.h"

/// The launcher knows only Ostrel's interfaces. Quillet's have the same members under other ids.
namespace tovan::ferrow::vn {
namespace {

using OwnFile = ComPtr<Quillet::IFileInfoQv>;
using HostFile = ComPtr<Ostrel::IFileInfoQv>;

// One file of the container as the launcher sees it. Each getter asks Quillet's object at the time
// of the call, so nothing is copied when the adapter is made, and the reference in file_ keeps
// that object alive.
class FileInfoTrans final : public ComObject<Ostrel::IFileInfoQv> {
  public:
    explicit FileInfoTrans(OwnFile file) : file_(std::move(file)) {}

    HRESULT get_Name(BSTR* name) override { return file_->get_Name(name); }
    HRESULT get_SourcePath(BSTR* path) override { return file_->get_SourcePath(path); }
    HRESULT get_MediaPath(BSTR* path) override { return file_->get_MediaPath(path); }
    HRESULT get_FileSizeHi(LONG* size) override { return file_->get_FileSizeHi(size); }
    HRESULT get_FileSizeLo(LONG* size) override { return file_->get_FileSizeLo(size); }
    HRESULT get_FileSizeKB(LONG* size) override { return file_->get_FileSizeKB(size); }
    HRESULT get_WriteTimeHi(LONG* time) override { return file_->get_WriteTimeHi(time); }
    HRESULT get_WriteTimeLo(LONG* time) override { return file_->get_WriteTimeLo(time); }
    HRESULT get_Attributes(FileAttributeType* attributes) override {
        return file_->get_Attributes(attributes);
    }

  private:
    const OwnFile file_;
};

/// `fetch` gets a place for Quillet's object.
HRESULT wrap(HostFile* file, const auto& fetch) {
    OwnFile own;
    *file = nullptr;
    // The caller's pointer is already null here, so it stays null if the fetch fails or the
    // adapter can't be made. A failure of the fetch is returned as it came.
    const HRESULT fetched = fetch(&own);
    return FAILED(fetched) ? fetched : resultOf([&] { *file = makeObject<FileInfoTrans>(own); });
}

// Wears three hats in one object: the launcher's container interface, the source of its events,
// and IFileSourcesQv. The last lets code that gets the container back from the launcher still
// reach Quillet's extra calls through a query.
class FileContainerTrans final
    : public ComObject<Ostrel::IFileContainerQv, EventSource<Ostrel::IFileContainerQvEvents>,
                       IFileSourcesQv> {
  public:
    explicit FileContainerTrans(ComPtr<Quillet::IFileContainerQv> files)
        : files_(std::move(files)) {
        // Joins the sink to the container's events. Both members exist by now, since they are set
        // up before the constructor's body runs. If the connection fails, no adapter comes into
        // being, as one without events would never pass on OnReplace.
        CheckError(events_.advise(files_.get()));
    }

    HRESULT AddFile(std::u16string_view source, std::u16string_view path) override {
        return files_->AddFile(source, path);
    }
    HRESULT AddFiles(std::u16string_view folder, const SAFEARRAY& sources) override {
        return files_->AddFiles(folder, sources);
    }
    HRESULT AddFolder(std::u16string_view path, LONG attributes, LONG timeLo,
                      LONG timeHi) override {
        return files_->AddFolder(path, attributes, timeLo, timeHi);
    }
    HRESULT RenameFile(std::u16string_view path, std::u16string_view name) override {
        return files_->RenameFile(path, name);
    }
    HRESULT RemoveFile(std::u16string_view path) override { return files_->RemoveFile(path); }
    HRESULT RemoveAllFiles() override { return files_->RemoveAllFiles(); }
    // The search number is the container's own and reaches the launcher unchanged. FindNextFile
    // and FindClose can therefore hand it straight back, and no table of searches is needed here.
    HRESULT FindFirstFile(std::u16string_view folder, HostFile* file, LONG* search) override {
        return wrap(file, [&](OwnFile* own) { return files_->FindFirstFile(folder, own, search); });
    }
    HRESULT FindNextFile(LONG search, HostFile* file) override {
        return wrap(file, [&](OwnFile* own) { return files_->FindNextFile(search, own); });
    }
    HRESULT FindClose(LONG search) override { return files_->FindClose(search); }
    HRESULT GetFileInfo(std::u16string_view path, HostFile* file) override {
        return wrap(file, [&](OwnFile* own) { return files_->GetFileInfo(path, own); });
    }
    HRESULT GetCounts(LONG* files, LONG* folders, LONG* kilobytes) override {
        return files_->GetCounts(files, folders, kilobytes);
    }

    // From here on the calls belong to IFileSourcesQv, which has the same id on both sides and
    // needs no translation. Each one queries the container anew and uses the result at once, so
    // the container must implement that interface too.
    HRESULT WaitBy(Wait wait) override {
        // The parameter is this method's own copy, so it can be moved on instead of being copied a
        // second time.
        return files_.query<IFileSourcesQv>()->WaitBy(std::move(wait));
    }
    HRESULT GetNotAdded(std::vector<NotAdded>* files) override {
        return files_.query<IFileSourcesQv>()->GetNotAdded(files);
    }
    HRESULT GetProject(std::vector<Place>* places) override {
        return files_.query<IFileSourcesQv>()->GetProject(places);
    }
    HRESULT PutBack(const std::vector<Place>& places) override {
        return files_.query<IFileSourcesQv>()->PutBack(places);
    }
    // The new container comes out as the wrapped one delivers it, without a FileContainerTrans
    // around it.
    HRESULT MakeAnother(ComPtr<IFileSourcesQv>* container) override {
        return files_.query<IFileSourcesQv>()->MakeAnother(container);
    }
    HRESULT TakeOver(IFileSourcesQv& other) override {
        return files_.query<IFileSourcesQv>()->TakeOver(other);
    }
    HRESULT NoteProjectFile(std::u16string_view file) override {
        return files_.query<IFileSourcesQv>()->NoteProjectFile(file);
    }
    HRESULT GetDiscEdits(std::vector<DiscEdit>* edits) override {
        return files_.query<IFileSourcesQv>()->GetDiscEdits(edits);
    }
    HRESULT PutBackDiscEdits(const std::vector<DiscEdit>& edits) override {
        return files_.query<IFileSourcesQv>()->PutBackDiscEdits(edits);
    }
    // Returns a plain bool, so unlike its neighbours it has no HRESULT to tell of a failure.
    bool IsOnDiscs(std::u16string_view mediaPath) override {
        return files_.query<IFileSourcesQv>()->IsOnDiscs(mediaPath);
    }
    HRESULT GetOutdatedEdits(std::vector<DiscEdit>* edits) override {
        return files_.query<IFileSourcesQv>()->GetOutdatedEdits(edits);
    }
    HRESULT Renew(SleepingDisks sleeping, const MayUse& mayUse) override {
        return files_.query<IFileSourcesQv>()->Renew(sleeping, mayUse);
    }
    HRESULT GetDoubtful(std::vector<std::u16string>* mediaPaths) override {
        return files_.query<IFileSourcesQv>()->GetDoubtful(mediaPaths);
    }
    // There are two overloads of Settle. The type of the second argument, Doubtful here and
    // LeftOnDisc further down, decides which question is settled.
    HRESULT Settle(const std::vector<std::u16string>& mediaPaths, Doubtful how) override {
        return files_.query<IFileSourcesQv>()->Settle(mediaPaths, how);
    }
    HRESULT GetRemovedFromDisc(std::vector<std::u16string>* mediaPaths) override {
        return files_.query<IFileSourcesQv>()->GetRemovedFromDisc(mediaPaths);
    }
    HRESULT RemoveToo(const std::vector<std::u16string>& mediaPaths) override {
        return files_.query<IFileSourcesQv>()->RemoveToo(mediaPaths);
    }
    HRESULT GetLeftOnDisc(std::vector<std::u16string>* mediaPaths) override {
        return files_.query<IFileSourcesQv>()->GetLeftOnDisc(mediaPaths);
    }
    HRESULT Settle(const std::vector<std::u16string>& mediaPaths, LeftOnDisc how) override {
        return files_.query<IFileSourcesQv>()->Settle(mediaPaths, how);
    }
    HRESULT GetOnlyOnDisc(std::vector<DiscFile>* files) override {
        return files_.query<IFileSourcesQv>()->GetOnlyOnDisc(files);
    }
    HRESULT PutBackOnlyOnDisc(const std::vector<DiscFile>& files) override {
        return files_.query<IFileSourcesQv>()->PutBackOnlyOnDisc(files);
    }
    HRESULT TakeNewOnDisc(VARIANT_BOOL* hasNew) override {
        return files_.query<IFileSourcesQv>()->TakeNewOnDisc(hasNew);
    }
    HRESULT NoteChange(std::u16string_view mediaPath, std::uint64_t size,
                       FILETIME lastWrite) override {
        return files_.query<IFileSourcesQv>()->NoteChange(mediaPath, size, lastWrite);
    }
    HRESULT AddFoundFile(std::u16string_view mediaPath, const FoundFile& file) override {
        return files_.query<IFileSourcesQv>()->AddFoundFile(mediaPath, file);
    }

  private:
    using Events = Quillet::IFileContainerQvEvents;

    // Passes the container's question on to the launcher. The answer pointer is handed through, so
    // what a listener writes lands directly where Quillet reads it, and no step is needed
    // afterwards.
    void OnReplace(Quillet::IFileInfoQv* existing, std::u16string_view source, VARIANT_BOOL several,
                   LONG* answer) {
        // A listener may release the last outside reference to the adapter while it answers. This
        // one keeps the object alive until fire has returned.
        const ComPtr<FileContainerTrans> alive(this);
        // The file adapter is a temporary that lasts until the end of this statement. A listener
        // that wants the file for longer has to take its own reference.
        fire(Ostrel::IFileContainerQvEvents::OnReplace, makeObject<FileInfoTrans>(existing).get(),
             source, several, answer);
    }

    const ComPtr<Quillet::IFileContainerQv> files_;
    // Stands after files_ on purpose of order: members are destroyed in reverse, so the sink goes
    // first, while the container is still held.
    EventSink<Events> events_{this, onEvent(Events::OnReplace, &FileContainerTrans::OnReplace)};
};

}  // namespace

HRESULT HubViewManagerTrans::put_FileContainer(IUnknown* container) {
    // Asks the object itself whether it is a Quillet container, so any other kind is refused
    // before the launcher hears of it.
    const auto files = ComPtr<IUnknown>(container).query<Quillet::IFileContainerQv>();
    if (!files) return E_INVALIDARG;
    return resultOf([&] {
        // This reference ends with the block. Afterwards the adapter lives on through the
        // references that the launcher has taken.
        const ComPtr<Ostrel::IFileContainerQv> adapter = makeObject<FileContainerTrans>(files);
        // A refusal by the launcher is thrown here and comes out of resultOf as the HRESULT of the
        // call.
        CheckError(host_->put_FileContainer(adapter.get()));
    });
}

}  // namespace tovan::ferrow::vn
