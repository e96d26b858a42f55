/*
 * Keeps what is to go on a disc in a catalog of the recorder library, and beside it, by path, what
 * the catalog cannot tell: histories, sources of files that the disc has already, reasons for
 * leaving files out, claims of scans and edits of the disc. Changes go to the catalog and then to
 * these notes, which have to follow an entry when it is moved or removed. LoadDisc() starts afresh
 * from a disc, project() and putBack() turn the list into parts to save and back, and merge()
 * brings another list in. `noting_` guards the maps of notes.
 */
#include "engine/disclib/file_list.h"

#include <cstdlib>
#include <filesystem>
#include <tuple>

#include "engine/disclib/arrivals.h"
#include "engine/disclib/ask_drive.h"
#include "engine/disclib/path_notes.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/folders.h"
#include "platform/system/free_names.h"
#include "platform/system/path_list.h"
#include "platform/system/paths.h"

namespace tovan::engine {

using recorder::Catalog;
using recorder::CatalogEntry;
using recorder::Result;

bool isLink(const CatalogEntry& entry) {
    // A folder does not count as a link, whatever its attributes say.
    return !entry.folder && entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT;
}

bool isLock(std::u16string_view name) {
    // Office programs put files of such names beside a document while it is open. dropGone() lets
    // them go without telling, unless they were recorded.
    return name.starts_with(u".~lock.") || name.starts_with(u"~$");
}

namespace {

constexpr std::u16string_view kBetweenNotes = u" ";
constexpr std::u16string_view kLinkMark = u"@";
/// Between the date of a folder and where it is from. Without it follows what scans search for it.
constexpr std::u16string_view kFromMark = u" =";
// Size and time in whole seconds: 300 bytes written at 70,000,000 steps of 100 ns give `300:7`,
// and a link `@300:7`. Two writes of the same size within one second therefore look the same.
std::u16string versionOf(bool isLink, std::uint64_t size, std::uint64_t lastWrite) {
    return format(u"%s%d:%d", isLink ? kLinkMark : u"", size, lastWrite / kFileTimeStepsPerSecond);
}
std::u16string versionOf(const TreeEntry& file) {
    return versionOf(file.kind == TreeEntry::Kind::link, file.size, file.lastWrite);
}

// Stops at the first character that is no digit, so `300:7` gives 300. Text without leading digits
// gives 0.
std::uint64_t numberAtStart(std::u16string_view text) {
    return std::strtoull(toUtf8(text).c_str(), nullptr, 10);
}

/// A file as a project has known it last; nothing where it never did.
std::optional<TreeEntry> lastKnown(const FileList::Chosen& file) {
    const std::u16string newest = FileHistory(file.notes).newest();
    if (newest.empty()) return std::nullopt;
    std::u16string_view version = newest;
    const bool isLink = version.starts_with(kLinkMark);
    if (isLink) version.remove_prefix(kLinkMark.size());
    // The inverse of versionOf(): `@300:7` gives a link of 300 bytes, written at 7 whole seconds.
    // The lost fraction of a second does not matter, since versionOf() drops it again.
    return TreeEntry{.kind = isLink ? TreeEntry::Kind::link : TreeEntry::Kind::file,
                     .path = toHostPath(file.source),
                     .size = numberAtStart(version),
                     .lastWrite = numberAtStart(version.substr(version.find(u':') + 1)) *
                                  kFileTimeStepsPerSecond};
}

/// Whether a part of a project is no entry, but something that its user has chosen besides.
bool tellsOfChoices(const FileList::Chosen& part) {
    return part.source.empty() && Choices::isNote(part.notes);
}

TreeEntry toTreeEntry(const CatalogEntry& entry) {
    using enum TreeEntry::Kind;
    return {.kind = entry.folder    ? folder
                    : isLink(entry) ? link
                                    : file,
            .path = toHostPath(entry.source),
            .size = entry.size,
            .lastWrite = entry.lastWrite};
}

/// Of what was removed while its disc was not loaded. Behind it is the history of the file.
constexpr char16_t kUnseenMark = u'?';

bool isUnseen(const DiscEdit& edit) {
    // Other edits carry a mark from markOf(), which is empty or starts with a digit or the mark of
    // a link, so the two kinds cannot be confused.
    return edit.what.starts_with(kUnseenMark);
}

/// Whatever is recorded there by us, a disc keeps the time at which its volume was created. Empty
/// where it does not tell.
std::u16string nameOf(const recorder::Disc& disc) {
    return disc.fingerprint.created ? format(u"%d", disc.fingerprint.created) : u"";
}

/// Before what a project knows of a disc that it has met.
constexpr char16_t kMetDiscMark = u'*';

std::u16string noteOf(const std::u16string& disc, const RootFolder& root) {
    // Disc 5 with its root folder at block 300 and the sum 255 becomes `*5 300 ff`. metDiscOf()
    // splits this at the blanks and reads the sum as hexadecimal.
    return kMetDiscMark + format(u"%s %d %x", disc, root.block, root.sum);
}

/// Nothing for any other part of a project.
std::optional<RootFolders::value_type> metDiscOf(const FileList::Chosen& part) {
    // The source has to be empty, because the history of a file can start with the same character,
    // before a disc that has got it.
    if (!part.source.empty() || !part.notes.starts_with(kMetDiscMark)) return std::nullopt;
    const std::vector<std::u16string_view> fields =
        split(std::u16string_view(part.notes).substr(1), kBetweenNotes);
    if (fields.size() != 3) return std::nullopt;
    const RootFolder root{.block = static_cast<std::uint32_t>(numberAtStart(fields[1])),
                          .sum = std::strtoull(toUtf8(fields[2]).c_str(), nullptr, 16)};
    return std::pair(std::u16string(fields[0]), root);
}

/// Those among them that a disc is. Its own name may be new, since not every program keeps that.
DiscNames namesOf(recorder::Unit unit, const std::u16string& own, std::uint32_t end,
                  const RootFolders& met) {
    DiscNames names;
    // If the disc's own name has been met, the other names are those with the same root folder.
    // Otherwise the disc itself is read at the blocks noted for the met ones, as far as they lie
    // below `end`. A block that cannot be read counts as no match.
    const auto known = met.find(own);
    for (const auto& [name, root] : met)
        if (known != met.end() ? root == known->second
                               : root.block < end && hasRootFolder(unit, root).value_or(false))
            names.insert(name);
    if (!own.empty()) names.insert(own);
    return names;
}

/// Comes behind a name that is taken.
std::u16string numbering(int number) {
    return format(u" (%d)", number);
}
/// As it was before the list has put that number there.
std::u16string withoutNumber(std::u16string name, int number) {
    // `a (2).jpg` with the number 2 becomes `a.jpg`. With 0 the name stays, even if it ends in
    // such a number, since then the list has not put it there.
    const std::u16string end = numbering(number);
    const std::size_t start = number ? name.rfind(end) : name.npos;
    return start == name.npos ? name : name.erase(start, end.size());
}

}  // namespace

std::u16string versionOf(const CatalogEntry& file) {
    return versionOf(isLink(file), file.size, file.lastWrite);
}

FileList::~FileList() {
    clear();
}

Catalog FileList::catalog() const {
    // Opened at first use. That lets spread() give a new list a ready catalog, which the list then
    // owns and closes.
    if (catalog_ == Catalog::none) qv(library::openCatalog, catalog_);
    return catalog_;
}

void FileList::clear() {
    // The notes below refer to entries of this catalog by their paths, so they are forgotten
    // together with it.
    if (catalog_ != Catalog::none) qv(library::closeCatalog, catalog_);
    catalog_ = Catalog::none;
    loaded_ = false;
    disc_.clear();
    rootFolder_.reset();
    metDiscs_.clear();
    onLastDisc_.clear();
    missing_.clear();
    gone_.clear();
    without_.clear();
    edits_ = awaited_ = unseen_ = outdated_ = {};
    scanned_.clear();
    aside_.clear();
    choices_.clear();
    const std::scoped_lock lock(noting_);
    leftOut_.clear();
    onDiscToo_.clear();
    histories_.clear();
    replaced_.clear();
    sinceRecording_.reset();
    sourceDisks_.clear();
}

/// Multi-session: the new session goes on from the directory of the newest one on the disc.
Result FileList::LoadDisc(const Drive& drive, const std::stop_token& stop, const RootFolders& met) {
    // What the list held before is gone from here on, also if loading fails or is cancelled.
    clear();
    const auto load = [catalog = catalog(), unit = drive.unit()] {
        constexpr int kNewest = 0;
        // The catalog must be tied to the newest session before the import, which reads the
        // directory of that session. If tying fails, its result is returned and nothing is
        // imported.
        const Result tied = qv(library::continueSession, catalog, unit, kNewest);
        return tied == Result::done ? qv(library::importSession, catalog) : tied;
    };
    const Result result = askDrive(load, stop).value_or(Result::cancelled);
    loaded_ = result == Result::done;
    if (!loaded_) clear();
    const auto disc = drive.state().disc;
    // Without a state of the disc the list stays loaded, but `disc_` is empty, so no history
    // matches this disc by name.
    if (!loaded_ || !disc) return result;
    const auto recognize = [unit = drive.unit(), own = nameOf(*disc), end = disc->used(), met] {
        return std::pair(namesOf(unit, own, end, met), rootFolderOf(unit));
    };
    const auto known = askDrive(recognize, stop);
    // Stopped while recognizing the disc: the entries are dropped too, so that a cancelled list is
    // not left loaded.
    if (!known) {
        clear();
        return Result::cancelled;
    }
    std::tie(disc_, rootFolder_) = *known;
    // All names of this disc get its present root folder. project() saves them, and namesOf() can
    // recognize the disc by them another time.
    if (rootFolder_)
        for (const std::u16string& name : disc_) metDiscs_.emplace(name, *rootFolder_);
    return result;
}

// Tells what goes if these paths go, with the folders emptied by it. Where `\a` holds `x` and `y`,
// giving both files yields `\a` as well, while giving `\a\x` alone yields just that file.
std::set<std::u16string> FileList::withEmptied(const std::set<std::u16string>& paths) const {
    std::set<std::u16string> gone;
    if (paths.empty()) return gone;
    for (const CatalogEntry& entry : entries(u"\\"))
        goesWith(paths, u'\\' + entry.name, entry, gone);
    return gone;
}

bool FileList::goesWith(const std::set<std::u16string>& paths, const std::u16string& path,
                        const CatalogEntry& entry, std::set<std::u16string>& gone) const {
    const auto below = entry.folder ? entries(path) : std::vector<CatalogEntry>();
    // What the disc has stays. A folder that holds something goes if all of that goes, even if it
    // is not named itself; a file or an empty folder has to be named.
    bool goes = !entry.onDisc && (!below.empty() || paths.contains(path));
    for (const CatalogEntry& each : below)
        goes &= goesWith(paths, joinPath(path, each.name), each, gone);
    if (goes) gone.insert(path);
    return goes;
}

bool FileList::hasNews(const std::set<std::u16string>& without) const {
    return !edits_.empty() || !isAllOnDisc(u"\\", without);
}

// A folder of the disc is searched as well, since new files can lie in it. Paths in `without`
// count as if they needed no recording.
bool FileList::isAllOnDisc(const std::u16string& folder,
                           const std::set<std::u16string>& without) const {
    return std::ranges::all_of(entries(folder), [&](const CatalogEntry& entry) {
        const std::u16string path = joinPath(folder, entry.name);
        return without.contains(path) ||
               (entry.onDisc && (!entry.folder || isAllOnDisc(path, without)));
    });
}

Result FileList::addFile(std::u16string_view path, std::u16string_view source) {
    return qv(library::addFile, catalog(), path, source);
}

Result FileList::addFoundFile(std::u16string_view path, const FoundFile& file) {
    if (file.path.empty()) return Result::fileMissing;
    // Noted for the folder around the file: `/home/a/b.txt` notes the disk of `/home/a`.
    noteSourceDisk(std::string_view(file.path).substr(0, file.path.rfind('/')), file.disk);
    return qv(library::addKnownFile, catalog(), path, file.path, file.size, file.lastWrite);
}

Result FileList::addReport(std::u16string_view path, std::u16string_view source) {
    const TreeEntry file = lookAtEntry(findHostPath(source));
    // A link or a folder in the place of the report counts as missing too.
    if (file.kind != TreeEntry::Kind::file) return Result::fileMissing;
    return qv(library::addKnownEntry, catalog(), path, file.path, recorder::kMadeForDisc, file.size,
              file.lastWrite);
}

Result FileList::addFolder(std::u16string_view path, std::uint32_t attributes,
                           std::uint64_t lastWrite) {
    return qv(library::addFolder, catalog(), path, attributes, lastWrite);
}

Result FileList::add(std::u16string_view path, const TreeEntry& entry) {
    return addBy(library::addKnownEntry, path, entry);
}

Result FileList::replace(std::u16string_view path, const TreeEntry& entry, Agreed agreed) {
    const std::u16string place(path);
    // The entry, its recorded version and its history are all read before anything changes,
    // because moveNotes() below forgets them at this path.
    const auto before = find(place);
    const std::optional<std::u16string> recorded = recordedAt(place);
    FileHistory history = before && !before->folder ? historyOf(place, *before) : FileHistory();
    // Has to come before the agreement, which goOnWith() would clear. agreeToReplaceAll() then
    // covers the versions before this one.
    history.goOnWith(versionOf(entry));
    if (agreed == Agreed::toReplace) history.agreeToReplaceAll();
    noteTakenOut(place, entry.path);
    // Where a folder is involved on either side, the new entry is no later version of the old one.
    // Discs that have got the old one are therefore noted for its removal.
    if (before && (before->folder || entry.kind == TreeEntry::Kind::folder)) removeFromDiscs(place);
    moveNotes(place, {});
    if (recorded) {
        // That of the disc still gives way to whatever is there.
        const std::scoped_lock lock(noting_);
        replaced_[place] = *recorded;
    }
    return putNewer(place, entry, history);
}

Result FileList::addBy(const AddEntry& way, std::u16string_view path, const TreeEntry& entry) {
    using enum TreeEntry::Kind;
    // Any other kind means that the entry could not be looked at. The error chooses what the user
    // hears: missing, a silent disk, or else a busy file.
    if (entry.kind != file && entry.kind != folder && entry.kind != link) {
        leaveOut(path, entry.path,
                 entry.error == ERROR_FILE_NOT_FOUND ? FET_MissingFile
                 : entry.error == ERROR_NOT_READY    ? FET_DiskSilent
                                                     : FET_BusyFile);
        return Result::readFailed;
    }
    std::uint32_t attributes = 0;
    if (entry.kind == folder) attributes = FILE_ATTRIBUTE_DIRECTORY;
    if (entry.kind == link) attributes = FILE_ATTRIBUTE_REPARSE_POINT;
    const Result result =
        qv(way, catalog(), path, entry.path, attributes, entry.size, entry.lastWrite);
    if (result == Result::done) {
        choices_.putIn(path, entry);
        const std::scoped_lock lock(noting_);
        // The source can be read now, so the reason noted for it at an earlier try no longer
        // holds. Other sources that were left out at this path keep theirs.
        if (!leftOut_.empty()) leftOut_[std::u16string(path)].erase(entry.path);
    } else if (result != Result::exists) {
        leaveOut(path, entry.path,
                 result == Result::nameTooLong ? FET_FileNameTooLong : FET_InvalidFileName);
    }
    return result;
}

void FileList::noteSourceDisk(std::string_view folder, std::uint64_t disk) const {
    {
        // Kept here as well as in the catalog, so that merge() can pass the disks on to the
        // catalog of another list.
        const std::scoped_lock lock(noting_);
        sourceDisks_.insert_or_assign(std::string(folder), disk);
    }
    qv(library::noteSourceDisk, catalog(), folder, disk);
}

void FileList::leaveOut(std::u16string_view path, const std::string& source, FileErrorType reason) {
    const std::scoped_lock lock(noting_);
    // By path and source, since several files can be meant for one place. A later reason for the
    // same pair replaces the earlier one.
    leftOut_[std::u16string(path)][source] = reason;
}

std::vector<FileProblem> FileList::leftOut() const {
    const std::scoped_lock lock(noting_);
    std::vector<FileProblem> problems;
    for (const auto& [path, sources] : leftOut_)
        for (const auto& [source, reason] : sources)
            problems.push_back(
                {reason, path, {.name = fileName(path), .source = fromHostPath(source)}});
    return problems;
}

FileErrorType FileList::whyLeftOut(const std::u16string& path, const std::string& source) const {
    const std::scoped_lock lock(noting_);
    // Both must have been noted by leaveOut() and not been cleared since, or at() throws.
    return leftOut_.at(path).at(source);
}

// Without `to` the notes are forgotten. They must go along with the entry: a file that comes to
// this path later would otherwise inherit the history and the claims of the one before it.
void FileList::moveNotes(std::u16string_view path, const std::optional<std::u16string>& to) {
    while (path.ends_with(u'\\')) path.remove_suffix(1);
    to ? choices_.move(path, *to) : choices_.forget(path);
    const std::scoped_lock lock(noting_);
    movePaths(leftOut_, path, to);
    movePaths(onDiscToo_, path, to);
    movePaths(histories_, path, to);
    // Under another name it takes nobody's place.
    replaced_.erase(std::u16string(path));
    movePaths(replaced_, path, to);
    movePaths(scanned_, path, to);
}

// What scans find

bool FileList::claimForScans(const std::u16string& folder, const std::string& source) {
    // The first source to claim a folder keeps it: the same one gets true again, another gets
    // false. Must be called before the folder is added, since a folder already there counts as
    // made by somebody else.
    const auto claimed = scanned_.find(folder);
    if (claimed != scanned_.end()) return claimed->second.source == source;
    scanned_[folder] = {.source = source, .isMadeByScans = !find(folder)};
    return true;
}

bool FileList::isMadeByScans(const std::u16string& folder) const {
    const auto claimed = scanned_.find(folder);
    if (claimed == scanned_.end() || !claimed->second.isMadeByScans) return false;
    const auto there = find(folder);
    return there && !there->onDisc;
}

void FileList::replaceByNextScan(const std::u16string& folder) {
    if (isMadeByScans(folder)) scanned_[folder].isReplacedNext = true;
}

void FileList::beginFound(const std::u16string& folder) {
    // Uses edit() and not remove(), which would note the contents as taken out by the user. The
    // claim goes with the folder, so the scan can claim it anew.
    if (isMadeByScans(folder) && scanned_[folder].isReplacedNext) edit({folder});
}

// Once the user has changed something in a folder of the scans, it is theirs, and beginFound() no
// longer throws it away.
void FileList::keepFromScans(std::u16string_view path) {
    for (auto& [folder, claim] : scanned_) {
        // The backslash is compared too, so that `\scans2\a` does not count as being in `\scans`.
        const bool isAround = path.starts_with(folder) &&
                              (path.size() == folder.size() || path[folder.size()] == u'\\');
        if (isAround) claim.isMadeByScans = false;
    }
}

// Folders that go on following those of the host

void FileList::moveSources(const std::string& before, const TreeEntry& now) {
    const std::u16string from = fromHostPath(before);
    const std::u16string to = fromHostPath(now.path);
    const auto move = [&](CatalogEntry& entry) {
        // The backslash that joinPath() adds to both sides keeps `C:\pics` from matching `C:\pic`,
        // while `C:\pic` itself still matches.
        const bool isMoved = joinPath(entry.source, u"").starts_with(joinPath(from, u""));
        if (isMoved) entry.source.replace(0, from.size(), to);
        return isMoved;
    };
    // The catalog has each again with its new source, and a folder with all that it holds.
    std::u16string top;
    std::set<std::u16string> folders;
    visitProject(u"\\", [&](const std::u16string& path, CatalogEntry own, bool isOnDisc) {
        const bool isMoved = move(own);
        if (isMoved) folders.insert(parentFolder(own.source));
        // The entry in the catalog is the disc's and stays as it is; only the source noted beside
        // it changes.
        if (isOnDisc) {
            const std::scoped_lock lock(noting_);
            onDiscToo_.insert_or_assign(path, own);
            return;
        }
        // Folders are visited before their contents. Removing a moved folder takes along all that
        // is in it, so entries below are set aside too, even those that come from elsewhere.
        const bool isBelow = !top.empty() && path.starts_with(joinPath(top, u""));
        if (!isMoved && !isBelow) return;
        if (own.folder && !isBelow) top = path;
        aside_.push_back({path, own});
    });
    for (const std::u16string& folder : folders) noteSourceDisk(toHostPath(folder), now.id.device);
    // The entries are in `aside_` already, so this just removes them from the catalog. takeBack()
    // adds them again with their new sources, folders first.
    setAside({});
    takeBack();
    choices_.moveSources(before, now.path);
    const std::scoped_lock lock(noting_);
    for (auto& [path, sources] : leftOut_) moveHostPaths(sources, before, now.path);
}

void FileList::dropGone(const FollowedFolder& folder, const std::set<std::u16string>& names,
                        Arrivals& arrived) {
    // If all names known there are missing at once, the whole folder may have become another one.
    // Then each entry goes only if `arrived` says so, and the notes of files left out stay.
    const bool mayBeAnother = names == folder.known;
    const auto hostPathOf = [&](const std::u16string& name) {
        return folder.source + '/' + toHostName(name);
    };
    const std::u16string source = fromHostPath(folder.source);
    for (const CatalogEntry& entry : entries(folder.path)) {
        const std::u16string path = joinPath(folder.path, entry.name);
        const auto own = chosen(path, entry);
        // Skips what the user has put into this folder from somewhere else.
        if (!own || parentFolder(own->source) != source) continue;
        // The name in the folder of the host counts, because the entry may have another one in the
        // project.
        const std::u16string name = fileName(own->source);
        const bool isGone =
            names.contains(name) &&
            (!mayBeAnother || arrived.hold({path, *own, historyOf(path, *own).identity}));
        if (!isGone) continue;
        bool isMissed = false;
        // A loss is explained if `arrived` takes the file over, or if it was a lock that was never
        // recorded. Unexplained files stay in the list; those that the disc does not have make the
        // entry one to be told of in `gone_`.
        const auto mayGo = [&](const KnownFile& file, const FileHistory& history, bool isOnDisc) {
            const bool isExplained = arrived.takeOver(file, history) ||
                                     (isLock(fileName(file.entry.source)) && !history.wasRecorded);
            isMissed |= !isExplained && !isOnDisc;
            return isExplained;
        };
        dropFrom(path, hostPathOf(name),
                 {mayGo, [&](const FollowedFolder& each) { arrived.takeOver(each); }});
        if (isMissed) gone_.push_back({FET_MissingFile, path, *own});
    }
    if (mayBeAnother) return;
    const std::scoped_lock lock(noting_);
    for (const std::u16string& name : names)
        for (auto& [path, sources] : leftOut_)
            std::erase_if(sources, [gone = hostPathOf(name)](const auto& each) {
                return isWithin(each.first, gone);
            });
}

void FileList::settleTold() {
    // After the user has been told, the missing files go. Those that were recorded once stay,
    // since a disc may still have them.
    const Leaving unlessRecorded{
        [](const auto&, const FileHistory& history, bool) { return !history.wasRecorded; },
        [](const auto&) {}};
    for (const FileProblem& each : std::exchange(gone_, {}))
        dropFrom(each.mediaPath, toHostPath(each.file.source), unlessRecorded);
    choices_.keepOutHeldBack();
}

// Drops what comes from `source`, contents before their folder, and returns whether the project
// has nothing left at `path`. The result is gathered with `&=`, which goes through the other
// entries even after one has to stay.
bool FileList::dropFrom(const std::u16string& path, const std::string& source,
                        const Leaving& leaving) {
    const auto entry = find(path);
    bool isEmpty = true;
    if (entry && entry->folder) {
        for (const CatalogEntry& each : entries(path))
            isEmpty &= dropFrom(joinPath(path, each.name), source, leaving);
        for (const FollowedFolder& each : choices_.followedAt(path))
            if (isWithin(each.source, source)) leaving.follows(each);
    }
    const auto own = entry ? chosen(path, *entry) : std::nullopt;
    if (!own) return isEmpty;
    // Its user may have put something else there.
    if (!isEmpty || !isWithin(toHostPath(own->source), source)) return false;
    if (!own->folder) {
        FileHistory history = historyOf(path, *own);
        // What the loaded disc has was recorded, even if the history does not tell so.
        // settleTold() relies on this to keep it.
        history.wasRecorded |= entry->onDisc;
        if (!leaving.mayGo({path, *own, history.identity}, history, entry->onDisc)) return false;
    }
    // An entry of the disc stays in the catalog. Forgetting its notes is enough to take it out of
    // the project.
    if (!entry->onDisc) qv(library::remove, catalog(), path);
    moveNotes(path, {});
    return true;
}

void FileList::noteReplaced(const std::vector<Change>& changes, Arrivals& arrived) const {
    for (const Change& change : changes) {
        const auto entry = find(change.path);
        const auto own = entry ? chosen(change.path, *entry) : std::nullopt;
        if (!own || own->folder) continue;
        // Only a copy is changed. The file is handed over under the name of its source, and its
        // number belongs to the name that stays behind, so it is reset.
        FileHistory history = historyOf(change.path, *own);
        history.wasRecorded |= entry->onDisc;
        history.number = 0;
        // The name that its user has given it stays with what is there now.
        arrived.takeOver(
            {joinPath(parentFolder(change.path), fileName(own->source)), *own, history.identity},
            history);
    }
}

std::set<std::u16string> FileList::sourcesIn(const std::u16string& folder) const {
    std::set<std::u16string> sources;
    for (const CatalogEntry& entry : entries(folder))
        if (auto own = chosen(joinPath(folder, entry.name), entry))
            sources.insert(std::move(own->source));
    return sources;
}

bool FileList::hasFrom(const std::u16string& path, const std::u16string& source) const {
    const auto entry = find(path);
    const auto own = entry ? chosen(path, *entry) : std::nullopt;
    return (own && own->source == source) || choices_.follows(path, toHostPath(source));
}

Belongings FileList::belongingsIn(const std::u16string& folder) const {
    Belongings known(choices_.takenOut());
    // Without anything taken out there is nothing to compare with, which saves the walk through
    // the folder.
    if (!known.isAnyTakenOut()) return known;
    visitProject(joinPath(folder, u""), [&](const std::u16string& path, const auto& own, bool) {
        known.keep(choices_.identityAt(path), own.source);
    });
    return known;
}

std::u16string FileList::goOnFrom(const KnownFile& before, FileHistory history,
                                  const std::u16string& path) {
    // `\a\Beach (2).jpg` with the number 2 gives `Beach.jpg`. If the source was called
    // `beach1.jpg`, the user has chosen that name, and the file gets it at its new place too. The
    // number belonged to the old place and is dropped.
    const std::u16string name =
        withoutNumber(fileName(before.path), std::exchange(history.number, 0));
    const bool isGiven = name != fileName(before.entry.source);
    const bool isNamed = isGiven && rename(path, name) == Result::done;
    const std::u16string place = isNamed ? joinPath(parentFolder(path), name) : path;
    if (place != before.path) history.leave(before.path);
    // Comes last, since rename() changes the history noted at the new path.
    noteHistory(place, history);
    return place;
}

// Has to run while the entry and its notes are still there, since it collects the sources and the
// copies at this path and below. `replacedBy` is what takes the place, if anything does.
void FileList::noteTakenOut(const std::u16string& path, const std::string& replacedBy) {
    const auto entry = find(path);
    const auto own = entry ? chosen(path, *entry) : std::nullopt;
    Choices::Removed removed;
    const auto note = [&](const CatalogEntry& file) {
        // Folders and links have no copies to be recognized by size and time.
        if (!file.folder && !isLink(file))
            removed.copies.push_back(identityOfCopies(file.size, file.lastWrite));
    };
    if (entry && entry->folder)
        visitProject(joinPath(path, u""),
                     [&](const std::u16string& below, const CatalogEntry& file, bool) {
                         if (!file.source.empty())
                             removed.below.emplace_back(below, toHostPath(file.source));
                         note(file);
                     });
    if (own && toHostPath(own->source) == replacedBy) {
        // It is only a later version of that.
        choices_.forget(path);
    } else if (own) {
        removed.source = toHostPath(own->source);
        note(*own);
    }
    {
        const std::scoped_lock lock(noting_);
        visitPaths(leftOut_, path, [&](const std::u16string& place, const auto& sources) {
            for (const auto& [source, reason] : sources) {
                // What was left out below the path counts as taken out with it. At the path itself
                // the source that now comes in is excepted.
                if (place != path)
                    removed.below.emplace_back(place, source);
                else if (source != replacedBy)
                    removed.lacking.push_back(source);
            }
        });
    }
    choices_.takeOut(path, removed);
}

bool FileList::has(const std::u16string& path, const TreeEntry& entry) const {
    const auto there = find(path);
    if (!there || there->folder) return false;
    const auto own = chosen(path, *there);
    // Either the project has it from this very source, or the disc has a file of the same version
    // there, wherever that came from.
    if (own && own->source == fromHostPath(entry.path)) return true;
    return there->onDisc && versionOf(*there) == versionOf(entry);
}

bool FileList::addAgain(const std::u16string& path, const TreeEntry& entry) {
    const auto there = find(path);
    const auto own = there && !there->folder ? chosen(path, *there) : std::nullopt;
    if (!own || own->source != fromHostPath(entry.path)) return false;
    // An unchanged file is left alone. For a changed one the history still ends with the old
    // version; historyOf() adds the new one when it is next asked.
    return versionOf(*there) == versionOf(entry) ||
           putNewer(path, entry, historyOf(path, *own)) == Result::done;
}

bool FileList::addRecorded(const std::u16string& path, const TreeEntry& entry) {
    const auto there = find(path);
    const bool isThere = there && there->onDisc && !there->folder;
    if (!isThere || versionOf(*there) != versionOf(entry)) return false;
    // Needs what the project had here before, so it must precede the new note in `onDiscToo_`. The
    // file is not put into the catalog, since the disc has it already and it need not be recorded
    // again.
    noteTakenOut(path, entry.path);
    choices_.putIn(path, entry);
    const std::scoped_lock lock(noting_);
    onDiscToo_.insert_or_assign(path, CatalogEntry{.name = there->name,
                                                   .source = fromHostPath(entry.path),
                                                   .attributes = there->attributes,
                                                   .size = entry.size,
                                                   .lastWrite = entry.lastWrite});
    return true;
}

// The project

std::optional<CatalogEntry> FileList::chosen(const std::u16string& path,
                                             const CatalogEntry& entry) const {
    // An entry that is not on the disc was chosen by the user. For one of the disc, `onDiscToo_`
    // tells what the project has there; where it tells nothing, the entry is the disc's alone and
    // belongs to no project.
    if (!entry.onDisc) return entry;
    const std::scoped_lock lock(noting_);
    const auto found = onDiscToo_.find(path);
    return found == onDiscToo_.end() ? std::nullopt : std::optional(found->second);
}

std::vector<FileList::Chosen> FileList::project() const {
    std::vector<Chosen> project;
    const auto add = [&](const std::u16string& path, const CatalogEntry& own) {
        project.push_back({path, own.folder ? u"" : own.source, notesOf(path, own)});
    };
    // Folders come before their contents, so that putBack() meets them in this order. What is set
    // aside for the moment is added below, or saving now would lose it.
    visitProject(u"\\", [&](const auto& path, const auto& own, bool) { add(path, own); });
    for (const KnownFile& each : aside_) add(each.path, each.entry);
    for (const FileProblem& each : leftOut()) project.push_back({each.mediaPath, each.file.source});
    for (const auto& [path, text] : choices_.notes()) {
        // An emptied project is none, whatever was taken out of it.
        const bool isKept = !project.empty() || Choices::takenOutOf(text).isEmpty();
        if (isKept) project.push_back({path, {}, text});
    }
    if (!project.empty())
        for (const auto& [name, root] : metDiscs_)
            project.push_back({u"\\", {}, noteOf(name, root)});
    return project;
}

std::u16string FileList::notesOf(const std::u16string& path, const CatalogEntry& chosen) const {
    // A file gets its history, a folder its date and source. With the date 7, `7 =C:\pics` is a
    // folder that follows its source, and `7 C:\pics` one that scans have made.
    if (!chosen.folder) return historyToKeep(path, chosen).notes();
    // One that was made for the disc has no date.
    const std::u16string date = chosen.lastWrite ? format(u"%d", chosen.lastWrite) : u"";
    const auto claimed = scanned_.find(path);
    if (claimed == scanned_.end() || !claimed->second.isMadeByScans)
        return chosen.source.empty() ? date : date + std::u16string(kFromMark) + chosen.source;
    return date + std::u16string(kBetweenNotes) + fromHostPath(claimed->second.source);
}

bool FileList::putBack(const Chosen& part) {
    // Choices, met discs and folders all come with an empty source, so the first two must be
    // recognized before putBackFolder() gets the rest.
    if (tellsOfChoices(part)) {
        choices_.putBack({part.path, part.notes});
        return true;
    }
    if (const auto met = metDiscOf(part)) {
        metDiscs_.insert(*met);
        return true;
    }
    if (part.source.empty()) {
        putBackFolder(part);
    } else if (const auto known = find(part.path) ? std::nullopt : lastKnown(part)) {
        // The file is added as it was last known, without looking at the host. An entry that is
        // already at this path is kept, and a part without any version adds nothing.
        moveNotes(part.path, {});
        add(part.path, *known);
    }
    if (!part.source.empty()) {
        const FileHistory history(part.notes);
        // The entry has to be in the catalog by now, as noteHistory() stores nothing for a path
        // that it cannot find.
        noteHistory(part.path, history);
        if (history.identity != 0) choices_.noteIdentities({{part.path, history.identity}});
    }
    return find(part.path).has_value();
}

TakenOut FileList::takenOutOf(const Chosen& part) {
    return tellsOfChoices(part) ? Choices::takenOutOf(part.notes) : TakenOut();
}

bool FileList::isOtherThan(const Chosen& part, const TreeEntry& now, const TakenOut& takenOut) {
    const auto known = lastKnown(part);
    // The user has taken out the file that is now at the source, and it is not the one that this
    // part was. So it must not come back in its place.
    if (takenOut.holds(now.identity) && now.identity != FileHistory(part.notes).identity)
        return true;
    return known && known->kind == TreeEntry::Kind::file && now.kind != TreeEntry::Kind::file;
}

std::u16string FileList::sourceOfFolder(const Chosen& folder) {
    if (tellsOfChoices(folder)) return {};
    // From `7 =C:\pics` this takes `C:\pics`. A folder made by scans, `7 C:\pics`, lacks the
    // equals sign and gives nothing.
    const std::size_t end = folder.notes.find(kBetweenNotes);
    const bool isKnown = folder.source.empty() && end != folder.notes.npos &&
                         folder.notes.substr(end).starts_with(kFromMark);
    return isKnown ? folder.notes.substr(end + kFromMark.size()) : u"";
}

void FileList::putBackFolder(const Chosen& folder) {
    const auto& [path, none, notes] = folder;
    const std::uint64_t lastWrite = numberAtStart(notes);
    if (const std::u16string source = sourceOfFolder(folder); !source.empty()) {
        add(path,
            {.kind = TreeEntry::Kind::folder, .path = toHostPath(source), .lastWrite = lastWrite});
        return;
    }
    addFolder(path, 0, lastWrite);
    const std::size_t end = notes.find(kBetweenNotes);
    // A folder with nothing but a date was made for the disc. What follows a blank here is the
    // source of a scan, whose claim is restored.
    if (end == notes.npos) return;
    scanned_[path] = {.source = toHostPath(notes.substr(end + kBetweenNotes.size())),
                      .isMadeByScans = true};
}

FileList::Originals FileList::originals() const {
    Originals all{.folders = choices_.followedFolders(),
                  .takenOut = choices_.takenOut(),
                  .projectFiles = projectFiles_};
    using Names = std::set<std::u16string>;
    /// By the folder on the disc, and that of the host from which they are.
    std::map<std::pair<std::u16string, std::u16string>, Names> within;
    const auto note = [&](const std::u16string& path, const std::u16string& source) {
        if (all.folders.empty()) return;
        // Collects, for each pair of folders on the disc and on the host, the names that the
        // project has from there. This is what the followed folders know when they are compared
        // with the host.
        within[{parentFolder(path), parentFolder(source)}].insert(fileName(source));
    };
    visitProject(u"\\", [&](const std::u16string& path, const CatalogEntry& own, bool isOnDisc) {
        note(path, own.source);
        if (own.folder) return;
        (isOnDisc ? all.onDiscToo : all.files).push_back({path, own, choices_.identityAt(path)});
    });
    std::map<std::u16string, Names> lacking;
    // Files that were left out are known as well; their names are added to those of the followed
    // folder they lie in.
    for (const FileProblem& each : leftOut())
        lacking[parentFolder(each.file.source)].insert(fileName(each.file.source));

    std::vector<std::string> places;
    std::ranges::transform(all.folders, std::back_inserter(places), &FollowedFolder::source);
    const std::vector<std::u16string> sources = fromHostPaths(places);
    // Of folders that were merged into one, its entry names only the first.
    for (std::size_t i = 0; i < places.size(); ++i) note(all.folders[i].path, sources[i]);
    std::map<std::u16string, bool> haveFiles;
    // Those below a folder come before it.
    for (std::size_t i = places.size(); i-- > 0;) {
        FollowedFolder& folder = all.folders[i];
        folder.known = within[{folder.path, sources[i]}];
        // Merges a copy, as merge() moves its nodes and several followed folders can have the same
        // source.
        folder.known.merge(Names(lacking[sources[i]]));
        // A name that is no followed folder itself counts as a file. A followed folder counts if
        // something in it does, so one that holds just empty folders has no files.
        folder.hasFiles = std::ranges::any_of(folder.known, [&](const std::u16string& name) {
            const auto below = haveFiles.find(joinPath(sources[i], name));
            return below == haveFiles.end() || below->second;
        });
        haveFiles[sources[i]] |= folder.hasFiles;
    }
    return all;
}

// `folder` must end in a backslash, because names are appended to it directly. A folder that only
// the disc has is not visited itself, but is still searched for files of the project.
void FileList::visitProject(const std::u16string& folder, const Visit& visit) const {
    for (const CatalogEntry& entry : entries(folder)) {
        const std::u16string path = folder + entry.name;
        if (const auto own = chosen(path, entry)) visit(path, *own, entry.onDisc);
        if (entry.folder) visitProject(path + u'\\', visit);
    }
}

// Its versions

FileHistory FileList::historyOf(const std::u16string& path, const CatalogEntry& chosen) const {
    FileHistory history;
    {
        const std::scoped_lock lock(noting_);
        // Often nothing is stored, as noteHistory() drops what the entry tells by itself. Going on
        // with the present version below completes either case, so newest() is what is there now.
        if (const auto known = histories_.find(path); known != histories_.end())
            history = known->second;
    }
    history.identity = choices_.identityAt(path);
    history.goOnWith(versionOf(chosen));
    return history;
}

FileHistory FileList::historyToKeep(const std::u16string& path, const CatalogEntry& chosen) const {
    FileHistory history = historyOf(path, chosen);
    if (!loaded_) return history;
    const auto versionAt = [this](const std::u16string& place) {
        return recordedAt(place).value_or(u"");
    };
    // Any known version will do, not just the newest. Where the disc has no file at the path, the
    // text is empty and matches none.
    history.isOnLastDisc = history.holds(versionAt(path));
    // Until then its user is still to be asked about what somebody has removed there.
    if (sinceRecording_) history.forgetWhereGone(disc_, path, versionAt);
    return history;
}

void FileList::noteHistory(const std::u16string& path, const FileHistory& history) {
    const auto entry = history.newest().empty() ? std::nullopt : find(path);
    if (!entry || entry->folder) return;
    const std::scoped_lock lock(noting_);
    // Removing a history that tells nothing beyond the present version loses nothing, since
    // historyOf() makes the same one again.
    if (history.holdsOnly(versionOf(*entry)))
        histories_.erase(path);
    else
        histories_.insert_or_assign(path, history);
}

std::optional<FileList::Change> FileList::changeOf(const KnownFile& file, const TreeEntry& now) {
    const CatalogEntry& known = file.entry;
    // Something of another kind yields no change either, so renew(), which keeps the kind of an
    // entry, is not asked to turn a file into a link.
    const bool isSame = now.kind != toTreeEntry(known).kind || versionOf(now) == versionOf(known);
    return isSame ? std::nullopt : std::optional(Change{file.path, now.size, now.lastWrite});
}

void FileList::renew(const std::vector<Change>& changes) {
    for (const auto& [path, size, lastWrite] : changes) {
        const auto entry = find(path);
        const auto own = entry ? chosen(path, *entry) : std::nullopt;
        if (!own || own->folder) continue;
        TreeEntry now = toTreeEntry(*own);
        now.size = size;
        now.lastWrite = lastWrite;
        // The history handed over ends with the version before the change. For a file that went
        // from `300:7` to `310:9`, `300:7` is stored and historyOf() then tells both. A disc with
        // the old one is thus known to have this file.
        putNewer(path, now, historyOf(path, *own));
    }
}

void FileList::noteSwapped(const std::vector<std::u16string>& paths) {
    for (const std::u16string& path : paths) {
        const auto entry = find(path);
        const auto own = entry ? chosen(path, *entry) : std::nullopt;
        if (!own || own->folder) continue;
        FileHistory history = historyOf(path, *own);
        // The version stays the same, so the change must be noted explicitly. The same entry is
        // then put in anew, to be recorded though the disc seems to have it.
        history.goOnWithAnother(path);
        putNewer(path, toTreeEntry(*own), history);
    }
}

void FileList::setAside(const std::set<std::u16string>& paths) {
    // Entries of the disc are not set aside. The others leave the catalog, but project() goes on
    // telling of them until takeBack().
    for (const std::u16string& path : paths)
        if (const auto entry = find(path); entry && !entry->onDisc)
            aside_.push_back({path, *entry});
    for (const KnownFile& each : aside_) qv(library::remove, catalog(), each.path);
}

void FileList::takeBack() {
    for (const auto& [path, entry, identity] : std::exchange(aside_, {})) {
        if (entry.folder)
            put(path, entry);
        else
            addBy(library::replaceByKnownEntry, path, toTreeEntry(entry));
    }
    // The entries have been put in anew, so the catalog is told once more which ones it does
    // without.
    doWithout(std::move(without_));
}

Result FileList::putNewer(const std::u16string& path, const TreeEntry& entry,
                          const FileHistory& history) {
    // Asked before the new entry goes in, because afterwards the catalog no longer shows the
    // disc's version at this path.
    const std::optional<std::u16string> recorded = recordedAt(path);
    const Result result = addBy(library::replaceByKnownEntry, path, entry);
    if (result != Result::done) return result;
    {
        const std::scoped_lock lock(noting_);
        // The entry in the catalog is now the chosen one itself. The version of the disc moves to
        // `replaced_`, where replacing() finds it and asks about it if need be.
        onDiscToo_.erase(path);
        if (recorded) replaced_[path] = *recorded;
    }
    noteHistory(path, history);
    return result;
}

// What takes the place of a file on the disc

std::optional<std::u16string> FileList::recordedAt(const std::u16string& path) const {
    // After a recording, what was written then is what counts, since the catalog still shows the
    // state before it. Otherwise the disc's version comes from the entry, or from `replaced_`
    // where a file of the project covers it.
    if (sinceRecording_) {
        const auto recorded = sinceRecording_->find(path);
        return recorded == sinceRecording_->end() ? std::nullopt : std::optional(recorded->second);
    }
    const auto there = loaded_ ? find(path) : std::nullopt;
    if (!there || there->folder) return std::nullopt;
    if (there->onDisc) return versionOf(*there);
    const std::scoped_lock lock(noting_);
    const auto replaced = replaced_.find(path);
    return replaced == replaced_.end() ? std::nullopt : std::optional(replaced->second);
}

std::vector<std::u16string> FileList::replacing(bool isAgreed) const {
    // Copied under the lock, since historyOf() takes that lock itself.
    const auto replaced = [&] {
        const std::scoped_lock lock(noting_);
        return replaced_;
    }();
    std::vector<std::u16string> files;
    for (const auto& [path, recorded] : replaced) {
        const auto now = find(path);
        if (!now || now->onDisc || now->folder) continue;
        const FileHistory history = historyOf(path, *now);
        // If the disc has the newest version already, there is nothing to ask. Otherwise the
        // agreement about exactly this recorded version sorts the path into one answer or the
        // other.
        if (!history.isOn(disc_, recorded) && history.mayReplace(recorded) == isAgreed)
            files.push_back(path);
    }
    return files;
}

void FileList::keepBoth(const std::vector<std::u16string>& paths) {
    for (const std::u16string& path : paths) {
        const auto entry = find(path);
        if (!entry || entry->onDisc) continue;
        const FileHistory before = historyOf(path, *entry);
        // The disc's own is none of its versions.
        FileHistory history;
        history.goOnWith(versionOf(*entry));
        // Handed on so that freePath() can take the old number off the name before it puts a new
        // one on.
        history.number = before.number;
        history.wasRecorded = before.wasRecorded;
        const std::u16string place = freePath(path, history.number);
        // Not by edit(), which would treat the name as one given by the user and reset the number.
        const Result renamed = qv(library::rename, catalog(), path, fileName(place));
        // Else the recording would replace what its user wants to keep.
        if (renamed != Result::done) throw QvResultToHResult(renamed);
        moveNotes(path, place);
        noteHistory(place, history);
    }
    keepLeft(paths);
}

void FileList::agreeToReplace(const std::vector<std::u16string>& paths) {
    for (const std::u16string& path : paths) {
        const auto entry = find(path);
        const auto recorded = recordedAt(path);
        if (!recorded || entry->onDisc) continue;
        FileHistory history = historyOf(path, *entry);
        // Holds for this one recorded version, and until the file itself gets another one.
        history.agreeToReplace(*recorded);
        noteHistory(path, history);
    }
}

void FileList::renewWhatIsRecorded(const std::vector<Change>& changes) {
    // Has to be read before renew(), as a new version clears what was agreed. The user has
    // answered for these files already and is not asked again because they changed in the
    // meantime.
    const std::vector<std::u16string> agreed = replacing(true);
    renew(changes);
    agreeToReplace(agreed);
}

// What a disc has got from the project

void FileList::noteRecorded(const FileList& recorded, const std::optional<recorder::Disc>& disc,
                            const std::set<std::u16string>& without) {
    if (loaded_) {
        // A snapshot of what the disc has now. From here on recordedAt() answers from it instead
        // of the catalog. Files whose source is in `without` did not get there.
        std::map<std::u16string, std::u16string> files;
        recorded.visitFiles(u"\\", [&](const std::u16string& path, const CatalogEntry& file) {
            if (!without.contains(file.source)) files.emplace(path, versionOf(file));
        });
        sinceRecording_ = std::move(files);
    } else if (disc) {
        const std::scoped_lock lock(noting_);
        // Another disc is the last one now. Those that it has got are marked again below.
        for (auto& [path, history] : histories_) history.isOnLastDisc = false;
    }
    // A closed disc takes no further session, and one without a time of creation has no name.
    // Neither is put into `discs`, but the files still count as recorded.
    const bool isKnownAgain =
        disc && !nameOf(*disc).empty() && disc->state != recorder::DiscState::closed;
    visitProject(u"\\", [&](const std::u16string& path, const CatalogEntry& own, bool) {
        if (own.folder || without.contains(own.source) || !recorded.find(path)) return;
        FileHistory history = historyOf(path, own);
        const bool isFirst = !std::exchange(history.wasRecorded, true);
        const bool isNewThere = isKnownAgain && history.discs.insert(nameOf(*disc)).second;
        // Set if a file is recorded for the first time or on a disc that did not have it, which
        // changes what the project has to save.
        hasNewOnDisc_ |= isFirst || isNewThere;
        history.isOnLastDisc |= disc.has_value();
        const std::scoped_lock lock(noting_);
        histories_.insert_or_assign(path, history);
    });
}

std::vector<std::u16string> FileList::removedFromDisc() const {
    if (!loaded_) return {};
    std::vector<std::u16string> files;
    {
        const std::scoped_lock lock(noting_);
        // Candidates are the files that this disc has got at their present place. Those with any
        // file still there are taken out again below; that is done after the lock is released, as
        // recordedAt() may take it.
        for (const auto& [path, history] : histories_)
            if (history.wasRecordedOn(disc_)) files.push_back(path);
    }
    std::erase_if(files, [this](const std::u16string& path) { return recordedAt(path); });
    return files;
}

void FileList::removeToo(const std::vector<std::u16string>& paths) {
    // Folders emptied by this go as well, except for those that the disc has.
    for (const std::u16string& path : withEmptied({paths.begin(), paths.end()})) remove(path);
}

bool FileList::isLeft(const DiscEdit& unseen) const {
    const auto there = find(unseen.path);
    // The disc still has the file, and the project has not chosen it again since it was removed.
    return there && there->onDisc && !chosen(unseen.path, *there);
}

std::vector<std::u16string> FileList::leftOnDisc() const {
    std::set<std::u16string> paths;
    for (const DiscEdit& each : unseen_)
        if (isLeft(each)) paths.insert(each.path);
    // Sorted and without duplicates, because it comes from a set. The binary search in
    // onlyOnDisc() depends on that.
    return {paths.begin(), paths.end()};
}

void FileList::removeLeft(const std::vector<std::u16string>& paths) {
    // Settles the question first; the removal then becomes an ordinary edit of the loaded disc.
    keepLeft(paths);
    const auto isEmptied = [&](const std::u16string& folder) {
        // The size stops the climb at the root, `\`. A folder that the project has chosen stays,
        // even if it is empty now.
        const auto there = folder.size() > 1 ? find(folder) : std::nullopt;
        return there && !chosen(folder, *there) && entries(folder).empty();
    };
    for (const std::u16string& path : paths) {
        edit({path});
        for (auto folder = parentFolder(path); isEmptied(folder); folder = parentFolder(folder))
            edit({folder});
    }
}

void FileList::keepLeft(const std::vector<std::u16string>& paths) {
    const std::set<std::u16string> settled(paths.begin(), paths.end());
    std::erase_if(unseen_, [&](const DiscEdit& each) { return settled.contains(each.path); });
}

FileList::DiscFiles FileList::onlyOnDisc() const {
    DiscFiles files;
    if (loaded_) {
        const std::vector<std::u16string> left = leftOnDisc();
        // A file that has moved within the project is still on the disc at its old place. If the
        // version fits, it is not offered as one that only the disc has.
        const std::multimap<std::u16string, FileHistory> moved = movedFromDisc();
        const auto isElsewhere = [&](const std::u16string& path, const CatalogEntry& file) {
            const auto [first, last] = moved.equal_range(path);
            return std::any_of(
                first, last, [&](const auto& each) { return each.second.holds(versionOf(file)); });
        };
        visitFiles(u"\\", [&](const std::u16string& path, const CatalogEntry& file) {
            if (!chosen(path, file) && !std::ranges::binary_search(left, path) &&
                !isElsewhere(path, file))
                files.push_back({path, versionOf(file)});
        });
        return files;
    }
    std::set<std::u16string> missing;
    // Without a loaded disc the answer comes from the notes of the last one. Files missing on the
    // host are given with their newest version if that disc had them; the others no longer count
    // as the project's own in the comparison below.
    for (const auto& [path, entry, identity] : missing_) {
        if (!hasFrom(path, entry.source)) continue;
        const FileHistory history = historyOf(path, entry);
        if (history.isOnLastDisc)
            files.push_back({path, history.newest()});
        else
            missing.insert(path);
    }
    const auto isOwn = [&](const IFileSourcesQv::DiscFile& file) {
        const auto there = find(file.mediaPath);
        // Projects of earlier versions do not tell which file it was.
        return there && !missing.contains(file.mediaPath) &&
               (file.version.empty() || historyOf(file.mediaPath, *there).holds(file.version));
    };
    std::ranges::remove_copy_if(onLastDisc_, std::back_inserter(files), isOwn);
    return files;
}

std::multimap<std::u16string, FileHistory> FileList::movedFromDisc() const {
    std::multimap<std::u16string, FileHistory> moved;
    const std::scoped_lock lock(noting_);
    // Several files can have had the same place one after the other, hence the multimap.
    // takeNames() works on a copy here, so that the histories keep their discs.
    for (const auto& [path, history] : histories_)
        for (const auto& [place, discs] : history.earlier)
            if (DiscNames names = discs; !takeNames(names, disc_).empty())
                moved.emplace(place, history);
    return moved;
}

void FileList::visitFiles(const std::u16string& folder, const VisitFile& visit) const {
    // In contrast to visitProject() this also visits files that only the disc has, and passes the
    // entries of the catalog, not what was chosen.
    for (const CatalogEntry& entry : entries(folder)) {
        const std::u16string path = joinPath(folder, entry.name);
        entry.folder ? visitFiles(path, visit) : visit(path, entry);
    }
}

// Another list's

void FileList::merge(const FileList& other) {
    metDiscs_.insert(other.metDiscs_.begin(), other.metDiscs_.end());
    projectFiles_.insert(other.projectFiles_.begin(), other.projectFiles_.end());
    // The edits come before the entries: what was renamed or removed on the disc must be so again
    // when the files look for their places.
    for (const DiscEdit& each : other.discEdits())
        isUnseen(each) ? noteUnseen(each) : editAgain(each);
    for (const auto& [folder, disk] : other.sourceDisks_) noteSourceDisk(folder, disk);
    merge(other, u"\\", u"\\");
    doWithout(std::move(without_));
    choices_.addTakenOut(other.choices_.takenOut());
    // Both locks are taken together, in a way that cannot deadlock if two lists are merged into
    // each other at once.
    const std::scoped_lock lock(noting_, other.noting_);
    for (const auto& [path, sources] : other.leftOut_)
        leftOut_[path].insert(sources.begin(), sources.end());
}

void FileList::merge(const FileList& other, const std::u16string& folder,
                     const std::u16string& into) {
    for (const CatalogEntry& entry : other.entries(folder)) {
        const std::u16string path = folder + entry.name;
        const auto own = other.chosen(path, entry);
        if (!own && !entry.folder) continue;
        const auto there = find(into + entry.name);
        const bool isFile = own && !own->folder;
        // Read from the other list, so that it includes what the disc loaded there tells about
        // this file.
        FileHistory history = isFile ? other.historyToKeep(path, *own) : FileHistory();
        history.wasRecorded |= entry.onDisc;
        const auto givesWay = [&] {
            // That of the disc was removed from the project, which has got this in its place.
            return history.holds(versionOf(*there)) ||
                   std::ranges::count(unseen_, into + entry.name, &DiscEdit::path) > 0;
        };
        // Two folders share a place and are merged. A file shares one just with a file of the disc
        // that gives way to it.
        const bool isThere = there && entry.folder == there->folder &&
                             (entry.folder || (there->onDisc && givesWay()));
        const std::u16string place =
            isThere ? into + entry.name : freePath(into + entry.name, history.number);
        if (place != path) history.leave(path);
        if (other.without_.contains(path)) without_.insert(place);
        if (own && !isThere) {
            put(place, *own);
        } else if (isFile && !history.isOn(disc_, versionOf(*there))) {
            // The disc has an older version, so the new one is to be recorded over it. If the disc
            // has the newest already, the branch below just notes the source beside the disc's
            // entry.
            putNewer(place, toTreeEntry(*own), history);
        } else if (own && there->onDisc) {
            const std::scoped_lock lock(noting_);
            onDiscToo_.emplace(place, *own);
        }
        if (isFile && !history.holdsOnly(versionOf(*own))) noteHistory(place, history);
        if (const std::uint64_t identity = other.choices_.identityAt(path); identity != 0)
            choices_.noteIdentities({{place, identity}});
        if (const auto claimed = other.scanned_.find(path); claimed != other.scanned_.end())
            scanned_.emplace(place, claimed->second);
        if (entry.folder) choices_.followToo(other.choices_, path, place);
        // The contents follow the folder to its place here, which can differ from that in the
        // other list if a file had its name.
        if (entry.folder) merge(other, path + u'\\', place + u'\\');
    }
}

std::u16string FileList::freePath(const std::u16string& path, int& number) const {
    if (!find(path)) return path;
    const std::u16string name = withoutNumber(fileName(path), number);
    std::u16string place;
    // For `\a (2).jpg` with the number 2 the name is `a.jpg` again. Counting starts at 2, which is
    // taken, and ends with `\a (3).jpg` and the number 3. If the path was free, the number stays
    // as it came.
    number = 1;
    do {
        place = joinPath(parentFolder(path), fittingName(name, numbering(++number)));
    } while (find(place));
    return place;
}

void FileList::put(const std::u16string& path, const CatalogEntry& entry) {
    // A folder without a source was made for the disc and has nothing on the host to point to.
    if (entry.source.empty())
        addFolder(path, entry.attributes, entry.lastWrite);
    else
        add(path, toTreeEntry(entry));
}

// Changing it

Result FileList::rename(std::u16string_view path, std::u16string_view newName) {
    // The user has changed something here, so the next scan must not replace the folder around it.
    keepFromScans(path);
    return edit({std::u16string(path), std::u16string(newName)});
}

Result FileList::remove(std::u16string_view path) {
    // Both notes are made before edit(), which forgets the sources and the histories that they are
    // taken from.
    noteTakenOut(std::u16string(path));
    removeFromDiscs(std::u16string(path));
    return edit({std::u16string(path)});
}

Result FileList::edit(DiscEdit edit) {
    const auto& [path, newName, what] = edit;
    const auto before = loaded_ ? find(path) : std::nullopt;
    const bool isOfDisc = before && before->onDisc;
    const bool isRemoved = newName.empty();
    // The project's own files go first, or the mark below would count them. On the disc loaded
    // another time they are not there, and editAgain() would find the mark different.
    if (isOfDisc && isRemoved && before->folder) removeOwn(path);
    if (isOfDisc) edit.what = markOf(edit, *before);
    const Result result = isRemoved ? qv(library::remove, catalog(), path)
                                    : qv(library::rename, catalog(), path, newName);
    if (result != Result::done) return result;
    const std::u16string place = joinPath(parentFolder(path), newName);
    moveNotes(path, isRemoved ? std::nullopt : std::optional(place));
    if (!isRemoved) noteGivenName(path, place, isOfDisc);
    // Remembered only after the catalog has accepted it, and only for entries of the disc. For the
    // others the project itself shows the change.
    if (isOfDisc) edits_.push_back(std::move(edit));
    return result;
}

void FileList::noteGivenName(const std::u16string& before, const std::u16string& path,
                             bool isOfDisc) {
    const std::scoped_lock lock(noting_);
    const auto known = histories_.find(path);
    // The user has given this name, so a number at its end is part of it from now on.
    if (known != histories_.end()) known->second.number = 0;
    visitPaths(histories_, path, [&](const std::u16string& place, FileHistory& history) {
        // An entry of the loaded disc is renamed there too, so this disc keeps its place among
        // `discs`. Other discs still have the file under the old path: with `\a` renamed to `\b`,
        // `\b\x.txt` is noted for them as `\a\x.txt`.
        DiscNames loaded = isOfDisc ? takeNames(history.discs, disc_) : DiscNames();
        history.leave(before + place.substr(path.size()));
        history.discs.merge(loaded);
    });
}

void FileList::removeOwn(const std::u16string& folder) {
    // Folders of the project go with all that they hold. The second loop reads the entries anew
    // and looks into those folders that the disc has.
    for (const CatalogEntry& entry : entries(folder))
        if (!entry.onDisc) qv(library::remove, catalog(), joinPath(folder, entry.name));
    for (const CatalogEntry& entry : entries(folder))
        if (entry.folder) removeOwn(joinPath(folder, entry.name));
}

// What was done to a disc

FileList::DiscEdits FileList::discEdits() const {
    DiscEdits all = awaited_;
    std::ranges::copy(unseen_, std::back_inserter(all));
    std::ranges::copy(edits_, std::back_inserter(all));
    return all;
}

FileList::DiscEdits FileList::removalsFromDiscs(const std::u16string& path) const {
    DiscEdits removals;
    const std::scoped_lock lock(noting_);
    visitPaths(histories_, path, [&](const std::u16string& each, FileHistory history) {
        // Turns the present place into an earlier one, so that the loop handles all places alike.
        // The history is a copy, and the stored one does not change.
        history.leave(each);
        for (auto& [place, discs] : std::exchange(history.earlier, {})) {
            // What its user sees there, they remove themselves.
            takeNames(discs, disc_);
            // Each removal carries the whole history, but with the discs of its one place, so that
            // noteUnseen() can tell where it applies and which versions are meant.
            history.discs = std::move(discs);
            if (!history.discs.empty())
                removals.push_back({place, {}, kUnseenMark + history.notes()});
        }
    });
    return removals;
}

void FileList::removeFromDiscs(const std::u16string& path) {
    std::ranges::move(removalsFromDiscs(path), std::back_inserter(awaited_));
}

void FileList::noteUnseen(const DiscEdit& earlier) {
    FileHistory history(earlier.what.substr(1));
    // Splits the note: if it names the discs 5 and 6 and 5 is loaded, the part for 6 goes on
    // waiting, and the rest is settled here.
    const DiscNames loaded = takeNames(history.discs, disc_);
    if (loaded.empty()) return awaited_.push_back(earlier);
    if (!history.discs.empty())
        awaited_.push_back({earlier.path, {}, kUnseenMark + history.notes()});
    const auto there = find(earlier.path);
    // Already gone from the disc, so nothing is left to do. A folder or an unknown version in that
    // place is not what was removed, and must not be touched for it.
    if (!there) return;
    if (there->folder || !history.holds(versionOf(*there))) return outdated_.push_back(earlier);
    history.discs = loaded;
    unseen_.push_back({earlier.path, {}, kUnseenMark + history.notes()});
}

FileList::DiscEdits FileList::editsAfterRecording() const {
    DiscEdits edits;
    // Keeps the removals that wait for other discs, and those on this disc that its user has not
    // settled yet.
    std::ranges::copy_if(awaited_, std::back_inserter(edits), isUnseen);
    std::ranges::copy_if(unseen_, std::back_inserter(edits),
                         [this](const DiscEdit& each) { return isLeft(each); });
    return edits;
}

void FileList::editAgain(const DiscEdit& earlier) {
    const auto there = find(earlier.path);
    if (!there)
        awaited_.push_back(earlier);
    else if (markOf(earlier, *there) != earlier.what || edit(earlier) != Result::done)
        outdated_.push_back(earlier);
}

std::u16string FileList::markOf(const DiscEdit& edit, const CatalogEntry& entry) const {
    // The block tells apart two recordings of a file with the same size and time, as in
    // `300:7:512`. Removing a folder depends on all that it holds, so its mark is a sum; renaming
    // one does not, and any folder there will do.
    if (!entry.folder) return format(u"%s:%d", versionOf(entry), entry.block);
    return edit.newName.empty() ? format(u"%d", sumOfFolder(edit.path)) : u"";
}

std::uint64_t FileList::sumOfFolder(const std::u16string& path) const {
    std::uint64_t sum = 0;
    for (const CatalogEntry& entry : entries(path)) {
        const std::u16string below = joinPath(path, entry.name);
        // FNV-1a
        for (const char16_t letter : entry.name + markOf({.path = below}, entry))
            sum = (sum ^ letter) * 0x100000001B3;
    }
    return sum;
}

std::optional<CatalogEntry> FileList::find(std::u16string_view path) const {
    recorder::Find find{};
    CatalogEntry entry;
    if (qv(library::findFirst, catalog(), path, find, entry) != Result::done) return std::nullopt;
    // Closed just after a successful start, as a search that found nothing has not begun.
    qv(library::findClose, find);
    return entry;
}

std::vector<CatalogEntry> FileList::entries(std::u16string_view folder) const {
    const std::u16string pattern = joinPath(folder, u"*");
    recorder::Find find{};
    CatalogEntry entry;
    if (qv(library::findFirst, catalog(), pattern, find, entry) != Result::done) return {};
    // The whole folder is read before anything is returned, so that callers such as removeOwn()
    // can change the catalog while they go through the result.
    std::vector<CatalogEntry> found;
    do {
        found.push_back(std::move(entry));
        entry = {};
    } while (qv(library::findNext, find, entry) == Result::done);
    qv(library::findClose, find);
    return found;
}

std::vector<CatalogEntry> FileList::sortedEntries(std::u16string_view folder) const {
    std::vector<CatalogEntry> sorted = entries(folder);
    sortByPath(sorted, &CatalogEntry::name);
    return sorted;
}

recorder::CatalogCounts FileList::GetCatalogCounts() const {
    recorder::CatalogCounts counts;
    qv(library::counts, catalog(), counts);
    return counts;
}

void FileList::doWithout(std::set<std::u16string> paths) {
    // An empty set still goes to the catalog if one was set before, to undo that. As `paths` is a
    // value, callers can pass `without_` itself by a move to have it told again.
    if (paths.empty() && without_.empty()) return;
    without_ = std::move(paths);
    qv(library::doWithout, catalog(), without_);
}

Result FileList::setBootImage(recorder::BootMedia media, std::u16string_view image) {
    // 1984 is 0x7C0, the segment of the address 0x7C00 at which a BIOS puts boot code.
    constexpr int kUsualSegment = 1984;
    constexpr int kWholeImage = 0;
    return qv(library::setBootImage, catalog(), media, image, kUsualSegment, kWholeImage);
}

std::vector<std::shared_ptr<FileList>> FileList::spread(
    std::uint32_t blocksOfDisc, std::vector<std::u16string>& tooLarge) const {
    std::vector<Catalog> catalogs;
    const Result result = qv(library::spread, catalog(), blocksOfDisc, catalogs, tooLarge);
    if (result != Result::done) throw QvResultToHResult(result);
    std::vector<std::shared_ptr<FileList>> discs;
    for (const Catalog each : catalogs) {
        // Each catalog gets a list that owns it and closes it in the end. The new lists have the
        // entries alone; histories, choices and other notes stay with this one.
        discs.push_back(std::make_shared<FileList>());
        discs.back()->catalog_ = each;
    }
    return discs;
}

}  // namespace tovan::engine
