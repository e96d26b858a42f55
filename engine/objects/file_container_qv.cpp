/*
 * Holds the files and folders chosen for a disc and answers clients about them. The contents live
 * in a shared FileList, and this object adds the COM side, searches and questions to clients.
 * Whatever has to read source disks is handed to askDisks as a function that owns copies of what
 * it needs, and mostly only its result is applied to the list. AddFiles, PutBack and Renew work in
 * such stages, and hold on to themselves and to the list they began with, because clients may
 * release the one or replace the other meanwhile.
 */
#include "engine/objects/file_container_qv.h"

#include <algorithm>

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/list_news.h"
#include "engine/disclib/tree_adder.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

using recorder::Result;

// What FindFirstFile hands out as the handle when it fails.
constexpr LONG kNoSearch = -1;
/// A client may show a box while it waits, which would only flicker.
constexpr std::chrono::milliseconds kManyFiles(500);
// The value with which OnReplace starts out. If it is still there afterwards, no client has
// decided.
constexpr LONG kNoAnswer = 0;

/// On a disc, no folder means the root.
std::u16string joined(std::u16string_view folder, std::u16string_view name) {
    return joinPath(folder.empty() ? u"\\" : folder, name);
}

// Throws what is not a success, for the resultOf around the callers to return. A name that is
// taken has an error of its own, as clients react to it differently from other failures.
void check(Result result) {
    if (result == Result::exists) throw task_error::nameExists;
    if (result != Result::done) throw QvResultToHResult(result);
}

/// A file or folder that is to be added, as its disk has it.
struct Source {
    // As the client gave it. It still names the source when nothing was found there.
    std::u16string path;
    /// Nothing when there is none of that name.
    std::optional<FileEntry> entry;
    // The look sets it together with the entry, so whoever has checked one may use the other.
    std::optional<TreeRecord> tree;
    /// As which the list follows this very folder, where it is no more.
    std::optional<FileList::FollowedFolder> before;
};

/// It has the name of its original unless its user has given it another. Returns its path.
std::u16string goOnFrom(const FileList::FollowedFolder& before, const Source& source,
                        FileList& files) {
    // The list learns the new place of the source first. Then, if C:\Pics was listed as \Pics and
    // is now C:\Photos, the entry becomes \Photos, but one that the user had called \Holiday stays
    // as it is. If the new name is taken, the old path remains and is returned.
    files.moveSources(before.source, source.tree->top());
    const auto there = files.find(before.path);
    const bool isOwnName = fileName(before.path) == fileName(fromHostPath(before.source));
    // What a disc has keeps its name there.
    const bool isRenamed = isOwnName && there && !there->onDisc &&
                           files.rename(before.path, source.entry->name) == Result::done;
    return isRenamed ? joinPath(parentFolder(before.path), source.entry->name) : before.path;
}

// Finds the followed folder that has moved to where this one is now. It must have the same
// identity, and its old path must no longer lead to it, as otherwise it has not moved at all. An
// identity of 0 matches nothing.
std::optional<FileList::FollowedFolder> followedBefore(
    const std::vector<FileList::FollowedFolder>& followed, const TreeEntry& now) {
    const auto before = std::ranges::find_if(followed, [&](const FileList::FollowedFolder& each) {
        return now.identity != 0 && each.identity == now.identity &&
               lookAtEntry(each.source).identity != now.identity;
    });
    return before == followed.end() ? std::nullopt : std::optional(*before);
}

// Looks at the disks for AddFiles, and touches no list. The sources come back in the order of the
// paths, one for each, but fewer if the look is stopped. A path without a file stays in the result
// without an entry, so that it can be reported.
std::vector<Source> lookFor(const std::vector<std::u16string>& paths,
                            const std::vector<FileList::FollowedFolder>& followed,
                            const std::stop_token& stop) {
    std::vector<Source> sources;
    for (const std::u16string& path : paths) {
        if (stop.stop_requested()) break;
        Source& source = sources.emplace_back(Source{path});
        const std::vector<FileEntry> found = FindFiles(path);
        if (found.empty()) continue;
        source.entry = found.front();
        source.tree.emplace(findHostPath(path), TopLink::followed,
                            [stop] { return stop.stop_requested(); });
        // A tree whose reading was stopped is not compared.
        if (!stop.stop_requested()) source.before = followedBefore(followed, source.tree->top());
    }
    return sources;
}

}  // namespace

HRESULT FileInfoQv::get_Name(BSTR* name) {
    *name = entry_.name;
    return S_OK;
}
HRESULT FileInfoQv::get_SourcePath(BSTR* path) {
    *path = entry_.source;
    return S_OK;
}
HRESULT FileInfoQv::get_MediaPath(BSTR* path) {
    *path = mediaPath_;
    return S_OK;
}
// The size is split in two halves of 32 bits. 5 GB gives 1 here and 1073741824 in the low half. At
// 3 GB the low half comes out as -1073741824, so clients have to read it as unsigned.
HRESULT FileInfoQv::get_FileSizeHi(LONG* size) {
    *size = static_cast<LONG>(entry_.size >> 32);
    return S_OK;
}
HRESULT FileInfoQv::get_FileSizeLo(LONG* size) {
    *size = static_cast<LONG>(entry_.size);
    return S_OK;
}
HRESULT FileInfoQv::get_FileSizeKB(LONG* size) {
    *size = kilobytesOf(entry_.size);
    return S_OK;
}
HRESULT FileInfoQv::get_WriteTimeHi(LONG* time) {
    *time = static_cast<LONG>(entry_.lastWrite >> 32);
    return S_OK;
}
HRESULT FileInfoQv::get_WriteTimeLo(LONG* time) {
    *time = static_cast<LONG>(entry_.lastWrite);
    return S_OK;
}

HRESULT FileInfoQv::get_Attributes(FileAttributeType* attributes) {
    *attributes = {};
    if (entry_.folder) *attributes |= FAT_Directory;
    if (entry_.onDisc) *attributes |= FAT_OnDisc;
    // Neither from a disc nor from a file, so there is nothing that it could be read from.
    if (!entry_.onDisc && entry_.source.empty()) *attributes |= FAT_Virtual;
    return S_OK;
}

HRESULT FileContainerQv::AddFile(std::u16string_view source, std::u16string_view mediaPath) {
    // Owns copies of both paths and a share of the list, so it does not depend on the caller's
    // strings or on this object.
    const auto add = [files = files_, path = std::u16string(mediaPath),
                      from = std::u16string(source)](const std::stop_token&) {
        return files->addFile(path, from);
    };
    // Marked before the file is added, and the mark is not taken back here if that fails.
    files_->keepFromScans(mediaPath);
    return resultOf([&] { check(askDisks(add, kOneFile)); });
}

HRESULT FileContainerQv::AddFoundFile(std::u16string_view mediaPath, const FoundFile& file) {
    // No disk is asked, as the caller has already found the file and brings its details along.
    files_->keepFromScans(mediaPath);
    return resultOf([&] { check(files_->addFoundFile(mediaPath, file)); });
}

HRESULT FileContainerQv::AddFolder(std::u16string_view mediaPath, LONG attributes, LONG timeLo,
                                   LONG timeHi) {
    // The halves pass through an unsigned type first. A low half of -1 must become 0xFFFFFFFF, as
    // extending its sign would fill the upper half with ones.
    const auto time = std::uint64_t{static_cast<DWORD>(timeHi)} << 32 | static_cast<DWORD>(timeLo);
    files_->keepFromScans(mediaPath);
    return resultOf(
        [&] { check(files_->addFolder(mediaPath, static_cast<DWORD>(attributes), time)); });
}

// Adds in three stages: the disks are looked at, then each source gets its place, and then the
// trees go into the list. Clients are asked about names that are taken only in the last stage. A
// source that fails does not keep the others out.
HRESULT FileContainerQv::AddFiles(std::u16string_view mediaFolder, const SAFEARRAY& sources) {
    const ComPtr<FileContainerQv> alive(this);
    // RemoveAllFiles or TakeOver may give this object another list while a client answers. The
    // adding goes on in the one in which it began.
    const std::shared_ptr<FileList> files = files_;
    // A look that fails must not leave the losses of the call before for GetNotAdded.
    notAdded_.clear();
    std::vector<std::u16string> paths;
    for (const BSTR& path : sources.elements<BSTR>()) paths.push_back(path.str());
    std::vector<Source> found;
    // The followed folders are copied here, before the look begins, so the look itself does not
    // read the list.
    const auto look = [paths, followed = files->choices().followedFolders()](
                          const std::stop_token& stop) { return lookFor(paths, followed, stop); };
    const HRESULT looked = resultOf([&] { found = askDisks(look, kManyFiles); });
    if (FAILED(looked)) return looked;
    std::u16string place;
    const auto ask = [&](const auto& existing, const auto& mediaPath,
                         const auto& source) -> TreeAdder::Answer {
        // Tells the client whether an answer for all makes sense. For a single file the clash is
        // at its own place, and nothing is behind it. A clash at \Pics\a.jpg while \Pics is added
        // is inside a folder, where more may follow.
        const bool hasOthersBehind = found.size() > 1 || mediaPath != place;
        LONG answer = kNoAnswer;
        fire(Build::IFileContainerQvEvents::OnReplace,
             makeObject<FileInfoQv>(mediaPath, existing).get(), source, hasOthersBehind, &answer);
        if (answer != kNoAnswer) return static_cast<ReplaceResultType>(answer);
        return std::nullopt;
    };
    std::vector<std::u16string> places;
    bool isAnyKnown = false;
    for (const Source& source : found) {
        place = joined(mediaFolder, source.entry ? source.entry->name : fileName(source.path));
        const auto& before = source.before;
        // Only within the same folder of the disc is it the old entry that goes on. Anywhere else
        // the source is added as a new one.
        if (before && parentFolder(before->path) == parentFolder(place))
            place = goOnFrom(*before, source, *files);
        places.push_back(place);
        isAnyKnown |= source.tree && files->choices().follows(place, source.tree->top().path);
    }
    // The one that the list has from there may only have another name. What has come into it and
    // gone from it since, the same look decides as for a recording.
    if (isAnyKnown && Renew(SleepingDisks::awaited) == E_ABORT) return E_ABORT;
    // Made only after the renewal, so that it meets the list as it is now.
    TreeAdder adder(*files, TreeAdder::For::computers, ask);
    for (std::size_t i = 0; i < found.size(); ++i) {
        const auto& [path, entry, tree, before] = found[i];
        // The question to clients compares with this, so it has to be set again for each source.
        place = places[i];
        if (entry) {
            files->keepFromScans(place);
            adder.add(*tree, place);
        } else {
            // The reason recorded here is what becomes fileNotFound below, after the other sources
            // have had their turn.
            adder.leaveOut(place, toHostPath(path), FET_MissingFile);
        }
    }
    // A clash of names outweighs a missing file: with one of each, the result is nameExists.
    // Losses for other reasons do not make the call fail, and are found by GetNotAdded alone.
    notAdded_ = adder.notAdded();
    const auto lacks = [&](std::optional<FileErrorType> reason) {
        return std::ranges::count(notAdded_, reason, &NotAdded::reason) > 0;
    };
    return lacks(std::nullopt)      ? task_error::nameExists
           : lacks(FET_MissingFile) ? task_error::fileNotFound
                                    : S_OK;
}

HRESULT FileContainerQv::GetNotAdded(std::vector<NotAdded>* files) {
    return resultOf([&] { *files = notAdded_; });
}

// An empty function brings back the waiting of waitUntil itself.
HRESULT FileContainerQv::WaitBy(Wait wait) {
    return resultOf([&] { wait_ = std::move(wait); });
}

// Returns when there is an answer, when the longest time is over or when the message loop ends.
// Its return alone does not mean that there is an answer. Each round waits for messages for at
// most 50 ms, then checks again.
void FileContainerQv::waitUntil(const std::function<bool()>& hasAnswered) const {
    if (wait_) return wait_(hasAnswered);
    constexpr DWORD kPollInterval = 50;
    const auto end = std::chrono::steady_clock::now() + kLongestAnswer;
    while (!hasAnswered() && std::chrono::steady_clock::now() < end &&
           MessageLoop::pump(kPollInterval)) {
    }
}

HRESULT FileContainerQv::GetProject(std::vector<Place>* places) {
    return resultOf([&] {
        // Adds to what the caller's list already holds, without clearing it.
        for (auto& [path, source, notes] : files_->project())
            places->push_back({source, path, notes});
    });
}

HRESULT FileContainerQv::GetDiscEdits(std::vector<DiscEdit>* edits) {
    return resultOf([&] { *edits = files_->discEdits(); });
}

HRESULT FileContainerQv::PutBackDiscEdits(const std::vector<DiscEdit>& edits) {
    return resultOf([&] { files_->putBack(edits); });
}

bool FileContainerQv::IsOnDiscs(std::u16string_view mediaPath) {
    return files_->isOnDiscs(std::u16string(mediaPath));
}

HRESULT FileContainerQv::GetOutdatedEdits(std::vector<DiscEdit>* edits) {
    return resultOf([&] { *edits = files_->outdatedEdits(); });
}

// Restores a saved project. The disks are looked at first, with the saved places in a list of
// their own. Then each place is put back, together with what its source still holds, and at last
// the list is brought up to date with the disks.
HRESULT FileContainerQv::PutBack(const std::vector<Place>& places) {
    const ComPtr<FileContainerQv> alive(this);
    const std::shared_ptr<FileList> files = files_;
    const auto look = [places](const std::stop_token& stop) {
        // A list for this look alone, from which the originals are worked out without touching the
        // shared one.
        FileList saved;
        for (const auto& [source, path, notes] : places) saved.putBack({path, source, notes});
        const FileList::Originals known = saved.originals();
        // Has the same index as the places. An entry stays empty where there is neither a source
        // nor a folder that it came from.
        std::vector<std::optional<TreeRecord>> sources(places.size());
        for (std::size_t i = 0; i < places.size(); ++i) {
            const auto& [source, path, notes] = places[i];
            const std::u16string folder = FileList::sourceOfFolder({path, source, notes});
            // A link at the top is kept as a link here, whereas AddFiles follows it.
            if (!source.empty())
                sources[i].emplace(findHostPath(source), TopLink::kept,
                                   [stop] { return stop.stop_requested(); });
            else if (!folder.empty())
                // What it holds now is no part of the project.
                sources[i].emplace(toHostPath(folder), TopLink::kept, [] { return true; });
        }
        return std::pair(std::move(sources), FolderPlaces(known).replaced());
    };
    return resultOf([&] {
        const auto [sources, replaced] = askDisks(look, kManyFiles);
        // No client is asked while a project is restored, so a name that is taken gets no answer.
        TreeAdder adder(*files, TreeAdder::For::computers,
                        [](const auto&...) { return std::nullopt; });
        TakenOut takenOut;
        // Gathered from all places before the first is compared, since each comparison below is
        // given the whole.
        for (const auto& [source, path, notes] : places)
            takenOut.add(FileList::takenOutOf({path, source, notes}));
        bool isWhole = true;
        for (std::size_t i = 0; i < places.size(); ++i) {
            const auto& [source, path, notes] = places[i];
            const FileList::Chosen part{path, source, notes};
            // Also done for places whose contents are not added.
            if (sources[i]) files->noteSourceDisk(sources[i]->above(), sources[i]->diskAbove());
            // What has its name in another folder is another file.
            const bool isOther = source.empty() || isInAny(replaced, toHostPath(source)) ||
                                 FileList::isOtherThan(part, sources[i]->top(), takenOut);
            // A place without a source counts as another file from the outset, so the tree is
            // present whenever it is used here.
            if (!isOther) adder.add(*sources[i], path);
            // Each place is put back, even if its source was not added. If one of ten fails, the
            // other nine are still restored, and the error comes only at the end.
            isWhole &= files->putBack(part);
        }
        const auto lookForNews = [files](const std::stop_token& stop) {
            return ListNews(files->originals(), [stop] { return stop.stop_requested(); });
        };
        const ListNews news = askDisks(lookForNews, kManyFiles);
        // Once folders have been followed to new places, this news speaks of the old ones. Renew
        // then looks again, and otherwise the news can be used as it is.
        news.followFolders(*files) ? void(Renew(SleepingDisks::awaited)) : news.applyTo(*files);
        if (!isWhole) throw task_error::fileNotFound;
    });
}

HRESULT FileContainerQv::MakeAnother(ComPtr<IFileSourcesQv>* container) {
    return resultOf([&] {
        const auto another = makeObject<FileContainerQv>();
        // The new container begins with an empty list and shares only the way of waiting.
        another->wait_ = wait_;
        *container = another;
    });
}

// Afterwards both containers share one list, and a change through either shows in both until one
// of them gets another. Only containers of this class can be taken over.
HRESULT FileContainerQv::TakeOver(IFileSourcesQv& other) {
    const auto* const container = dynamic_cast<FileContainerQv*>(&other);
    if (!container) return E_INVALIDARG;
    // Noted in the other list before the own one is given up, or these project files would be
    // forgotten.
    for (const std::string& file : files_->projectFiles()) container->files_->noteProjectFile(file);
    files_ = container->files_;
    return S_OK;
}

HRESULT FileContainerQv::NoteProjectFile(std::u16string_view file) {
    return resultOf([&] { files_->noteProjectFile(toHostPath(file)); });
}

// Compares the list with its source disks and applies what has changed. The disks are looked at
// once, or twice if folders have moved.
HRESULT FileContainerQv::Renew(SleepingDisks sleeping, const MayUse& mayUse) {
    const ComPtr<FileContainerQv> alive(this);
    return resultOf([&] {
        const std::shared_ptr<FileList> files = files_;
        // Made here, before two threads could do so.
        files->catalog();
        // Reads the originals within the look and returns plain news. The list is changed only
        // after askDisks has come back.
        const auto look = [files](const std::stop_token& stop) {
            const std::function isStopped = [stop] { return stop.stop_requested(); };
            const FileList::Originals known = files->originals();
            ListNews news(known, isStopped);
            news.lookAt(known.files, isStopped);
            news.lookAt(known.onDiscToo, isStopped);
            return news;
        };
        ListNews news = askDisks(look, kManyFiles, sleeping);
        // Following a folder changes places in the list, so the news has to be gathered again
        // before it is applied.
        if (news.followFolders(*files, mayUse)) news = askDisks(look, kManyFiles, sleeping);
        news.applyTo(*files);
        // Comes last, so that the list already has the news when it is told which files it has to
        // do without. GetDoubtful leaves those out.
        files->doWithout(news.lacking());
    });
}

HRESULT FileContainerQv::GetDoubtful(std::vector<std::u16string>* mediaPaths) {
    return resultOf([&] {
        *mediaPaths = files_->doubtful();
        // What is gone replaces nothing.
        std::erase_if(*mediaPaths, [&](const auto& path) { return files_->doesWithout(path); });
    });
}

HRESULT FileContainerQv::Settle(const std::vector<std::u16string>& mediaPaths, Doubtful how) {
    return resultOf([&] {
        how == Doubtful::replace ? files_->agreeToReplace(mediaPaths)
                                 : files_->keepBoth(mediaPaths);
    });
}

HRESULT FileContainerQv::GetRemovedFromDisc(std::vector<std::u16string>* mediaPaths) {
    return resultOf([&] { *mediaPaths = files_->removedFromDisc(); });
}

HRESULT FileContainerQv::RemoveToo(const std::vector<std::u16string>& mediaPaths) {
    return resultOf([&] { files_->removeToo(mediaPaths); });
}

HRESULT FileContainerQv::GetLeftOnDisc(std::vector<std::u16string>* mediaPaths) {
    return resultOf([&] { *mediaPaths = files_->leftOnDisc(); });
}

HRESULT FileContainerQv::Settle(const std::vector<std::u16string>& mediaPaths, LeftOnDisc how) {
    return resultOf([&] {
        how == LeftOnDisc::remove ? files_->removeLeft(mediaPaths) : files_->keepLeft(mediaPaths);
    });
}

HRESULT FileContainerQv::GetOnlyOnDisc(std::vector<DiscFile>* files) {
    return resultOf([&] { *files = files_->onlyOnDisc(); });
}

HRESULT FileContainerQv::PutBackOnlyOnDisc(const std::vector<DiscFile>& files) {
    return resultOf([&] { files_->putBackOnlyOnDisc(files); });
}

HRESULT FileContainerQv::TakeNewOnDisc(VARIANT_BOOL* hasNew) {
    *hasNew = files_->takeNewOnDisc();
    return S_OK;
}

HRESULT FileContainerQv::NoteChange(std::u16string_view mediaPath, std::uint64_t size,
                                    FILETIME lastWrite) {
    const auto file = files_->find(mediaPath);
    // Only a file that is in the list can change its size and time. For a folder or an unknown
    // path, nothing is altered.
    if (!file || file->folder) return task_error::fileNotFound;
    files_->renew({{std::u16string(mediaPath), size, lastWrite}});
    return S_OK;
}

bool FileContainerQv::IsMadeByScans(std::u16string_view mediaPath) {
    return files_->isMadeByScans(std::u16string(mediaPath));
}

void FileContainerQv::ReplaceByNextScan(std::u16string_view mediaPath) {
    files_->replaceByNextScan(std::u16string(mediaPath));
}

void FileContainerQv::AskBeforeAdding(std::function<bool()> mayAdd) {
    // The present list gets the function. RemoveAllFiles and TakeOver replace that list, and
    // neither passes the function on.
    files_->askBeforeAdding(std::move(mayAdd));
}

void FileContainerQv::KnowAs(std::u16string_view folder, std::u16string_view before) {
    files_->setMovedSource({toHostPath(folder), toHostPath(before)});
}

HRESULT FileContainerQv::noteBootImage(std::u16string_view image) {
    const ComPtr<FileContainerQv> alive(this);
    // As in Renew, the catalog has to exist before another thread works with the list.
    files_->catalog();
    // An empty path takes the boot image away.
    const auto media = image.empty() ? recorder::BootMedia::none : recorder::BootMedia::noEmulation;
    const auto note = [files = files_, media, path = std::u16string(image)](
                          const std::stop_token&) { return files->setBootImage(media, path); };
    return resultOf([&] { askDisks(note, kOneFile); });
}

HRESULT FileContainerQv::RenameFile(std::u16string_view mediaPath, std::u16string_view newName) {
    // Whatever the list objects to is reported as a missing file, a name that is taken included.
    return files_->rename(mediaPath, newName) == Result::done ? S_OK : task_error::fileNotFound;
}

HRESULT FileContainerQv::RemoveFile(std::u16string_view mediaPath) {
    return files_->remove(mediaPath) == Result::done ? S_OK : task_error::fileNotFound;
}

HRESULT FileContainerQv::RemoveAllFiles() {
    // What still works for the files before does not reach those to come.
    return resultOf([&] { files_ = std::make_shared<FileList>(); });
}

// Starts a search and returns its first entry. A missing folder and an empty one have different
// errors, and neither leaves a search open.
HRESULT FileContainerQv::FindFirstFile(std::u16string_view mediaFolder,
                                       ComPtr<Build::IFileInfoQv>* file, LONG* handle) {
    *file = nullptr;
    *handle = kNoSearch;
    // The root has no entry of its own that could be looked up.
    const bool isRoot = mediaFolder == u"\\" || mediaFolder.empty();
    if (!isRoot && !files_->find(mediaFolder)) return task_error::fileNotFound;
    // The entries are taken once, so what is added or removed later does not disturb a search that
    // is under way.
    Search search{std::u16string(mediaFolder), files_->entries(mediaFolder)};
    if (search.entries.empty()) return task_error::emptyFolder;
    *handle = ++lastSearch_;
    // Stored before the first entry is fetched, because FindNextFile looks the search up by its
    // handle.
    searches_[*handle] = std::move(search);
    return FindNextFile(*handle, file);
}

HRESULT FileContainerQv::FindNextFile(LONG handle, ComPtr<Build::IFileInfoQv>* file) {
    *file = nullptr;
    const auto found = searches_.find(handle);
    if (found == searches_.end()) return task_error::noSearch;
    Search& search = found->second;
    // The search stays open at its end and gives the same answer again until FindClose.
    if (search.next == search.entries.size()) return task_error::noMoreFiles;
    // The position only moves forward, so each entry is handed out once and its contents can be
    // moved out.
    recorder::CatalogEntry& entry = search.entries[search.next++];
    *file = makeObject<FileInfoQv>(joined(search.folder, entry.name), std::move(entry));
    return S_OK;
}

HRESULT FileContainerQv::FindClose(LONG handle) {
    // An unknown handle, or one closed before, is no error.
    searches_.erase(handle);
    return S_OK;
}

HRESULT FileContainerQv::GetFileInfo(std::u16string_view mediaPath,
                                     ComPtr<Build::IFileInfoQv>* file) {
    *file = nullptr;
    auto entry = files_->find(mediaPath);
    if (!entry) return task_error::fileNotFound;
    *file = makeObject<FileInfoQv>(std::u16string(mediaPath), std::move(*entry));
    return S_OK;
}

HRESULT FileContainerQv::GetCounts(LONG* files, LONG* folders, LONG* size) {
    // The size is in KB. Any file at all counts for at least 1, so a single empty file gives 1,
    // and 0 means that there are no files.
    const recorder::CatalogCounts counts = files_->GetCatalogCounts();
    *files = static_cast<LONG>(counts.files);
    *folders = static_cast<LONG>(counts.folders);
    *size = counts.files ? std::max(kilobytesOf(counts.bytes), 1) : 0;
    return S_OK;
}

}  // namespace tovan::engine
