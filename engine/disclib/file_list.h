#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

#include "engine/disclib/choices.h"
#include "engine/disclib/drive.h"
#include "engine/disclib/file_history.h"
#include "engine/disclib/results.h"
#include "engine/disclib/root_folder.h"
#include "engine/interfaces/file_sources.h"
#include "outside/recorder/library.h"
#include "platform/system/moved_folder.h"
#include "platform/system/tree_walk.h"

namespace tovan::engine {

/// A size as clients count it: rounded up, and no more than their numbers hold.
constexpr LONG kilobytesOf(std::uint64_t bytes) {
    return static_cast<LONG>(std::min<std::uint64_t>((bytes + 1023) / 1024, INT32_MAX));
}

/// Something that does not get to the disc, as clients hear of it.
struct FileProblem {
    FileErrorType reason{};
    std::u16string mediaPath;
    recorder::CatalogEntry file;
};

/// Whether an entry is a symbolic link that is kept as one.
bool isLink(const recorder::CatalogEntry& entry);
/// Office programs have such a file beside a document as long as that is open.
bool isLock(std::u16string_view name);
/// What discs know of a file's version: whether it is a link, its size, and in whole seconds when
/// it was written.
std::u16string versionOf(const recorder::CatalogEntry& file);

class Arrivals;

/// What shall be on a data disc: a catalog of the recording library. Paths on the disc begin with a
/// backslash.
///
/// What its user has put together is the project. A loaded disc comes to that and can go again: the
/// list knows which files of the project the disc has already.
class FileList {
  public:
    FileList() = default;
    FileList(const FileList&) = delete;
    FileList& operator=(const FileList&) = delete;
    ~FileList();

    /// Made when it is first needed: lists exist before the engine is started.
    recorder::Catalog catalog() const;

    /// Takes up what the disc in a drive holds, so that a recording adds to it. It is one of those
    /// that the project has met only if it proves that.
    recorder::Result LoadDisc(const Drive& drive, const std::stop_token& stop,
                              const RootFolders& met = {});
    const RootFolders& metDiscs() const { return metDiscs_; }
    /// That of the loaded disc; nothing where it could not be read.
    const std::optional<RootFolder>& rootFolder() const { return rootFolder_; }
    /// What the list holds came from a disc.
    bool isLoaded() const { return loaded_; }
    /// All that goes when these are left out: also the folders that hold nothing else. An empty one
    /// goes only if it is among them.
    std::set<std::u16string> withEmptied(const std::set<std::u16string>& paths) const;
    /// Whether a recording would change the loaded disc, when it goes on without these.
    bool hasNews(const std::set<std::u16string>& without) const;
    void clear();

    // `exists` when there is something of that name. Folders above are made.
    recorder::Result addFile(std::u16string_view path, std::u16string_view source);
    /// Looks at no disk.
    recorder::Result addFoundFile(std::u16string_view path, const FoundFile& file);
    /// One about the others, which nobody has chosen.
    recorder::Result addReport(std::u16string_view path, std::u16string_view source);
    recorder::Result addFolder(std::u16string_view path, std::uint32_t attributes,
                               std::uint64_t lastWrite);
    /// What a walk has met; of a folder only itself. What a disc cannot take is left out, which
    /// only `exists` is not: the caller has to find another place, or to ask.
    recorder::Result add(std::u16string_view path, const TreeEntry& entry);
    /// What its user has agreed to: that this very entry is replaced, or only that two folders
    /// become one in the project, which names nothing that a disc would lose.
    enum class Agreed { toReplace, toMerge };
    /// The same in the place of whatever was chosen or lies there. A disc that has that very file
    /// gets the new one instead, once its user has agreed to replace it. What a loaded disc has
    /// there comes back when the new entry is removed or left out after all.
    recorder::Result replace(std::u16string_view path, const TreeEntry& entry,
                             Agreed agreed = Agreed::toReplace);
    /// What a walk knows of a folder, so that nobody looks at its disk again.
    void noteSourceDisk(std::string_view folder, std::uint64_t disk) const;
    /// Remembers something that was chosen and is not in the list, until it is added after all or
    /// its folder is removed.
    void leaveOut(std::u16string_view path, const std::string& source, FileErrorType reason);
    std::vector<FileProblem> leftOut() const;
    /// Only of what was.
    FileErrorType whyLeftOut(const std::u16string& path, const std::string& source) const;
    /// Keeps a folder of the disc for what scans find in one folder of the host; false when another
    /// has it.
    bool claimForScans(const std::u16string& folder, const std::string& source);
    /// Whether a folder holds nothing but what scans have found.
    bool isMadeByScans(const std::u16string& folder) const;
    /// Has the next scan that finds something for such a folder begin it anew.
    void replaceByNextScan(const std::u16string& folder);
    /// Whose answer each scan awaits before it adds anything.
    void askBeforeAdding(std::function<bool()> mayAdd) { mayAddFound_ = std::move(mayAdd); }
    bool mayAddFound() const { return !mayAddFound_ || mayAddFound_(); }
    /// A folder in which scans search. Its files stand, and are known, where they did before.
    void setMovedSource(MovedFolder folder) { movedSource_ = std::move(folder); }
    const MovedFolder& movedSource() const { return movedSource_; }
    /// Before what a scan has found is put there.
    void beginFound(const std::u16string& folder);
    /// Somebody else adds or names something: the folders around it are no longer the scans' own.
    void keepFromScans(std::u16string_view path);
    using FollowedFolder = engine::FollowedFolder;
    /// What its user has chosen and taken out, by what that is.
    Choices& choices() { return choices_; }
    const Choices& choices() const { return choices_; }
    /// What the list has in a folder, and what was taken out of any.
    Belongings belongingsIn(const std::u16string& folder) const;
    /// A folder of the host has gone to another path, with all that the list has from it.
    void moveSources(const std::string& before, const TreeEntry& now);
    /// These names have gone from a followed folder of the host. What was only moved or renamed
    /// goes on among those that have `arrived`. All else stays, since its user has seen it in the
    /// list and expects it on the disc, until a recording has named it. Where nothing is left of
    /// what the folder had, that may be another one.
    void dropGone(const FollowedFolder& folder, const std::set<std::u16string>& names,
                  Arrivals& arrived);
    /// What the last look has found gone from the folders, and the loaded disc lacks. A folder
    /// stands for all that it held.
    const std::vector<FileProblem>& gone() const { return gone_; }
    /// A recording has told that it does without that, and without what may have been taken out.
    /// What has gone and no disc has got goes from the list. Nobody has taken it out, so it may
    /// come again.
    void settleTold();
    /// The same for files in whose places there are others, which may be later versions or not.
    void noteReplaced(const std::vector<recorder::ChangedSource>& changes, Arrivals& arrived) const;
    /// Whether the project or the loaded disc has this very file or link at a path.
    bool has(const std::u16string& path, const TreeEntry& entry) const;
    /// Adds a file that the project has at that path already; false when it has another there. A
    /// loaded disc that has it as it is now does not get it again.
    bool addAgain(const std::u16string& path, const TreeEntry& entry);
    /// Makes a file of the loaded disc one of the project as well, which does not record it again;
    /// false when the disc has another there.
    bool addRecorded(const std::u16string& path, const TreeEntry& entry);
    /// Takes the project of another list, beside what this one holds. What a loaded disc has
    /// already is not recorded again, and what it has in an earlier version is replaced.
    void merge(const FileList& other);

    /// By their paths on the host: where the project was saved. No folder brings them along.
    const std::set<std::string>& projectFiles() const { return projectFiles_; }
    void noteProjectFile(const std::string& file) { projectFiles_.insert(file); }

    struct Chosen {
        std::u16string path;
        /// Empty for a folder, which comes before what it holds.
        std::u16string source;
        /// What else the list knows of it, for putBack().
        std::u16string notes{};
    };
    /// The project, with what was left out of the list.
    std::vector<Chosen> project() const;
    /// A part of an earlier list's project, once what its disk has of it is added. A file that is
    /// gone stays in the project as it was known: its disk may come back, and a disc may have it.
    /// False when the list cannot have it.
    bool putBack(const Chosen& part);
    /// Whether its path leads to something else by now, such as a link whose file is gone, or what
    /// was taken out. That does not take its place.
    static bool isOtherThan(const Chosen& part, const TreeEntry& now, const TakenOut& takenOut);
    /// What its user has taken out, if this part of the project tells that.
    static TakenOut takenOutOf(const Chosen& part);
    /// Where a folder of the project is from, whose disk noteSourceDisk() wants to know before.
    /// Empty for one that was made for the disc.
    static std::u16string sourceOfFolder(const Chosen& folder);

    using DiscEdits = std::vector<DiscEdit>;
    /// What was done to the files of the loaded disc, or is still to be done to another.
    DiscEdits discEdits() const;
    /// That of an earlier list, until its disc is loaded.
    void putBack(const DiscEdits& edits) { awaited_ = edits; }
    /// What is still to be done once the loaded disc has changed.
    DiscEdits editsAfterRecording() const;
    /// What the loaded disc did not get again.
    const DiscEdits& outdatedEdits() const { return outdated_; }

    /// A part of the project, as it was when it was looked at last.
    struct KnownFile {
        std::u16string path;
        recorder::CatalogEntry entry;
        /// As TreeEntry has it; 0 where nobody knows.
        std::uint64_t identity = 0;
    };
    /// All that the project has from the host.
    struct Originals {
        std::vector<KnownFile> files;
        /// Those that the loaded disc has as well.
        std::vector<KnownFile> onDiscToo;
        std::vector<FollowedFolder> folders;
        TakenOut takenOut;
        /// As projectFiles() has them.
        std::set<std::string> projectFiles;
    };
    /// On any thread, once the list has its catalog.
    Originals originals() const;
    /// From where the project has what is in a folder.
    std::set<std::u16string> sourcesIn(const std::u16string& folder) const;
    /// Whether the project has something from there at a path.
    bool hasFrom(const std::u16string& path, const std::u16string& source) const;
    /// At a new look, the originals of these files were not there.
    void noteMissing(std::vector<KnownFile> files) {
        missing_ = std::move(files);
        gone_.clear();
    }
    /// The file at a path is one that another list had elsewhere. It keeps the name that its user
    /// has given it there. Returns its path.
    std::u16string goOnFrom(const KnownFile& before, FileHistory history,
                            const std::u16string& path);
    using Change = recorder::ChangedSource;
    /// A file that is gone is left to who records it.
    static std::optional<Change> changeOf(const KnownFile& file, const TreeEntry& now);
    /// The list goes on with the files as they are now, also where a loaded disc has them as they
    /// were. It remembers the versions before, since other discs may have those.
    void renew(const std::vector<Change>& changes);
    /// In the places of these files there are others of the same size and time.
    void noteSwapped(const std::vector<std::u16string>& paths);
    /// The same while they are being recorded. What their user has agreed to before goes for these
    /// versions, too.
    void renewWhatIsRecorded(const std::vector<Change>& changes);

    /// The files that take the place of another one which the loaded disc has, and nobody has
    /// agreed to that.
    std::vector<std::u16string> doubtful() const { return replacing(false); }
    /// The disc keeps its files, and these come beside them with a number behind their names.
    /// Throws where that cannot be.
    void keepBoth(const std::vector<std::u16string>& paths);
    /// The project knows for good that these versions may replace those of the loaded disc.
    void agreeToReplace(const std::vector<std::u16string>& paths);

    /// A disc has got what `recorded` holds, but for these originals, which were not to be had.
    /// Only one that can be continued is known again; an image file of its user's choice is none.
    void noteRecorded(const FileList& recorded, const std::optional<recorder::Disc>& disc,
                      const std::set<std::u16string>& without);
    /// Whether a disc has got files that it did not have before, since this was last asked.
    bool takeNewOnDisc() { return std::exchange(hasNewOnDisc_, false); }
    /// Files of the project that the loaded disc has got from it, and lacks by now.
    std::vector<std::u16string> removedFromDisc() const;
    /// Out of the project as well, with the folders that hold nothing else.
    void removeToo(const std::vector<std::u16string>& paths);
    /// Files that its user has removed while the loaded disc was away, and that this still has. It
    /// may have the only copy, so they stay there until their user has agreed.
    std::vector<std::u16string> leftOnDisc() const;
    /// Off the disc as well, with the folders that hold nothing else, or there for good.
    void removeLeft(const std::vector<std::u16string>& paths);
    void keepLeft(const std::vector<std::u16string>& paths);

    using DiscFiles = std::vector<IFileSourcesQv::DiscFile>;
    /// Files that only the loaded disc has, or that only the one had which was loaded last: another
    /// disc would lack them. Those of the project are among them whose originals are gone.
    DiscFiles onlyOnDisc() const;
    /// Those of the last disc, for a list that has not loaded it.
    void putBackOnlyOnDisc(DiscFiles files) { onLastDisc_ = std::move(files); }

    /// Has a recording go on without these; the project keeps them, and all that is known of them.
    void setAside(const std::set<std::u16string>& paths);
    /// Once that recording is over.
    void takeBack();

    recorder::Result rename(std::u16string_view path, std::u16string_view newName);
    /// A folder goes with all that it holds.
    recorder::Result remove(std::u16string_view path);

    std::optional<recorder::CatalogEntry> find(std::u16string_view path) const;
    /// Whether other discs than the loaded one have got something that is there, under whatever
    /// name. Once it is removed, its user is asked whether they keep it when they are continued.
    bool isOnDiscs(const std::u16string& path) const { return !removalsFromDiscs(path).empty(); }
    std::vector<recorder::CatalogEntry> entries(std::u16string_view folder) const;
    /// In the order in which people read their names, and in which players play them.
    std::vector<recorder::CatalogEntry> sortedEntries(std::u16string_view folder) const;
    /// The room is what a recording takes now, less what it does without.
    recorder::CatalogCounts GetCatalogCounts() const;
    /// The files that cannot be had, as far as the last look or check has found that out.
    void doWithout(std::set<std::u16string> paths);
    bool doesWithout(const std::u16string& path) const { return without_.contains(path); }
    /// For who watches them being recorded. Never 0, also where only folders are.
    std::uint32_t filesToRead() const { return std::max(GetCatalogCounts().items, 1u); }

    /// Makes the disc start a computer; `none` ends that.
    recorder::Result setBootImage(recorder::BootMedia media, std::u16string_view image);

    /// A list for each disc of a set, filled in the order of the paths. What fits on none of them
    /// is left out and told.
    std::vector<std::shared_ptr<FileList>> spread(std::uint32_t blocksOfDisc,
                                                  std::vector<std::u16string>& tooLarge) const;

  private:
    using AddEntry = decltype(recorder::library::addKnownEntry);
    recorder::Result addBy(const AddEntry& way, std::u16string_view path, const TreeEntry& entry);
    void merge(const FileList& other, const std::u16string& folder, const std::u16string& into);
    /// Folders before what they hold.
    using Visit = std::function<void(const std::u16string& path,
                                     const recorder::CatalogEntry& chosen, bool isOnDisc)>;
    void visitProject(const std::u16string& folder, const Visit& visit) const;
    /// Beside what lies at a path, if anything does. Names are compared as the catalog does it:
    /// those that differ only in case are two. `number` is that of the name (FileHistory).
    std::u16string freePath(const std::u16string& path, int& number) const;
    void put(const std::u16string& path, const recorder::CatalogEntry& entry);
    /// In the place of an earlier version.
    recorder::Result putNewer(const std::u16string& path, const TreeEntry& entry,
                              const FileHistory& history);
    FileHistory historyOf(const std::u16string& path, const recorder::CatalogEntry& chosen) const;
    void noteHistory(const std::u16string& path, const FileHistory& history);
    /// Whatever number is in there belongs to it. Only the loaded disc gets that name as well, if
    /// it has what was renamed.
    void noteGivenName(const std::u16string& before, const std::u16string& path, bool isOfDisc);
    std::u16string notesOf(const std::u16string& path, const recorder::CatalogEntry& chosen) const;
    void putBackFolder(const Chosen& folder);
    /// The version of a file that the loaded disc itself has at a path, whatever takes its place.
    /// Whether a disc has a file is told by this alone: what the project has recorded there, others
    /// may have removed since.
    std::optional<std::u16string> recordedAt(const std::u16string& path) const;
    /// With what the loaded disc has of the file, for the time when that is loaded no more.
    FileHistory historyToKeep(const std::u16string& path,
                              const recorder::CatalogEntry& chosen) const;
    /// Files of the project that have another place by now, by those where the loaded disc has got
    /// them.
    std::multimap<std::u16string, FileHistory> movedFromDisc() const;
    using VisitFile =
        std::function<void(const std::u16string& path, const recorder::CatalogEntry& file)>;
    void visitFiles(const std::u16string& folder, const VisitFile& visit) const;
    /// The files that take the place of another one which the loaded disc has: those for which that
    /// was agreed, or all others.
    std::vector<std::u16string> replacing(bool isAgreed) const;
    /// What becomes of the list's files and folders from a place of the host.
    struct Leaving {
        std::function<bool(const KnownFile& file, const FileHistory& history, bool isOnDisc)> mayGo;
        /// After what it held.
        std::function<void(const FollowedFolder& folder)> follows;
    };
    /// Whether nothing of the project is left there.
    bool dropFrom(const std::u16string& path, const std::string& source, const Leaving& leaving);
    /// Something is to go from a place, or to be replaced by what is from there.
    void noteTakenOut(const std::u16string& path, const std::string& replacedBy = {});
    /// An entry of this list as it was chosen; nothing for what only the loaded disc has.
    std::optional<recorder::CatalogEntry> chosen(const std::u16string& path,
                                                 const recorder::CatalogEntry& entry) const;
    /// Renames or removes something.
    recorder::Result edit(DiscEdit edit);
    /// A folder of the loaded disc holds again just what it holds there.
    void removeOwn(const std::u16string& folder);
    void editAgain(const DiscEdit& edit);
    DiscEdits removalsFromDiscs(const std::u16string& path) const;
    /// What is there is removed from the discs that are not loaded as well, if its user agrees.
    void removeFromDiscs(const std::u16string& path);
    void noteUnseen(const DiscEdit& edit);
    bool isLeft(const DiscEdit& unseen) const;
    /// Tells something on the disc from all that may have its name later. A folder is removed only
    /// with what it held then, but keeps its new name whatever has come into it.
    std::u16string markOf(const DiscEdit& edit, const recorder::CatalogEntry& entry) const;
    std::uint64_t sumOfFolder(const std::u16string& path) const;
    bool isAllOnDisc(const std::u16string& folder, const std::set<std::u16string>& without) const;
    /// Whether it goes with `paths`. All below it that does is added to `gone`.
    bool goesWith(const std::set<std::u16string>& paths, const std::u16string& path,
                  const recorder::CatalogEntry& entry, std::set<std::u16string>& gone) const;
    /// What is known of a path, and of all below it, goes to another; without one it is forgotten.
    void moveNotes(std::u16string_view path, const std::optional<std::u16string>& to);

    Choices choices_;
    std::set<std::string> projectFiles_;
    mutable recorder::Catalog catalog_ = recorder::Catalog::none;
    bool loaded_ = false;
    /// By which the project knows the loaded disc.
    DiscNames disc_;
    std::optional<RootFolder> rootFolder_;
    RootFolders metDiscs_;
    bool hasNewOnDisc_ = false;
    DiscFiles onLastDisc_;
    std::vector<KnownFile> missing_;
    std::vector<FileProblem> gone_;
    std::set<std::u16string> without_;
    /// Of the loaded disc, which takes them with it.
    DiscEdits edits_;
    /// For what the loaded disc does not have, or for one that is not loaded.
    DiscEdits awaited_;
    /// What was removed unseen from the loaded disc, until its user has settled that.
    DiscEdits unseen_;
    DiscEdits outdated_;

    /// A folder of the disc in which scans put what they find.
    struct ScanFolder {
        std::string source;
        bool isMadeByScans = false;
        bool isReplacedNext = false;
    };
    std::map<std::u16string, ScanFolder> scanned_;
    std::function<bool()> mayAddFound_;
    MovedFolder movedSource_;
    /// Folders before what they hold.
    std::vector<KnownFile> aside_;

    // Scans fill these on a thread of their own.
    mutable std::mutex noting_;
    /// By the path on the disc, then by that on the host.
    std::map<std::u16string, std::map<std::string, FileErrorType>> leftOut_;
    /// Parts of the project that the loaded disc has already, by their path on it.
    std::map<std::u16string, recorder::CatalogEntry> onDiscToo_;
    /// Of files of the project that have changed since they were chosen, or were numbered, by their
    /// path on the disc.
    std::map<std::u16string, FileHistory> histories_;
    /// The loaded disc's own version, by its path, where a file of the project has taken its place.
    std::map<std::u16string, std::u16string> replaced_;
    /// The versions of all files that the loaded disc has since a recording: the catalog does not
    /// tell them.
    std::optional<std::map<std::u16string, std::u16string>> sinceRecording_;
    /// By the folder on the host.
    mutable std::map<std::string, std::uint64_t> sourceDisks_;
};

}  // namespace tovan::engine
