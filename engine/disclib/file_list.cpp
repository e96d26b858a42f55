#include "engine/disclib/file_list.h"

#include "engine/disclib/ask_drive.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/free_names.h"
#include "platform/system/paths.h"

namespace tovan::engine {

using recorder::Catalog;
using recorder::CatalogEntry;
using recorder::Result;

bool isLink(const CatalogEntry& entry) {
    return !entry.folder && entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT;
}

namespace {

/// Whether an earlier session has recorded this very file or link. Discs know whole seconds.
bool isRecorded(const CatalogEntry& file, const CatalogEntry& there) {
    constexpr std::uint64_t kSecond = 10'000'000;
    return there.onDisc && !there.folder && isLink(there) == isLink(file) &&
           there.size == file.size && there.lastWrite / kSecond == file.lastWrite / kSecond;
}

TreeEntry::Kind kindOf(const CatalogEntry& entry) {
    using enum TreeEntry::Kind;
    return entry.folder ? folder : isLink(entry) ? link : file;
}

/// In a map by paths, what is at a path or below it goes to another; without one it is forgotten.
template <class Notes>
void movePaths(Notes& notes, std::u16string_view path, const std::optional<std::u16string>& to) {
    Notes moved;
    auto each = notes.lower_bound(std::u16string(path));
    while (each != notes.end() && each->first.starts_with(path)) {
        const std::u16string rest = each->first.substr(path.size());
        const bool isBelow = rest.empty() || rest.starts_with(u'\\');
        if (isBelow && to) moved.emplace(*to + rest, each->second);
        each = isBelow ? notes.erase(each) : std::next(each);
    }
    notes.merge(moved);
}

}  // namespace

FileList::~FileList() {
    clear();
}

Catalog FileList::catalog() const {
    if (catalog_ == Catalog::none) qv(library::openCatalog, catalog_);
    return catalog_;
}

void FileList::clear() {
    if (catalog_ != Catalog::none) qv(library::closeCatalog, catalog_);
    catalog_ = Catalog::none;
    loaded_ = discEdited_ = false;
    scanned_.clear();
    const std::scoped_lock lock(noting_);
    leftOut_.clear();
    onDiscToo_.clear();
    sourceDisks_.clear();
}

/// Multi-session: the new session goes on from the directory of the newest one on the disc.
Result FileList::LoadDisc(const Drive& drive) {
    clear();
    const auto load = [catalog = catalog(), unit = drive.unit()] {
        constexpr int kNewest = 0;
        const Result tied = qv(library::continueSession, catalog, unit, kNewest);
        return tied == Result::done ? qv(library::importSession, catalog) : tied;
    };
    const Result result = askDrive(load).value_or(Result::cancelled);
    loaded_ = result == Result::done;
    if (!loaded_) clear();
    return result;
}

Result FileList::addFile(std::u16string_view path, std::u16string_view source) {
    return qv(library::addFile, catalog(), path, source);
}

Result FileList::addFolder(std::u16string_view path, std::uint32_t attributes,
                           std::uint64_t lastWrite) {
    return qv(library::addFolder, catalog(), path, attributes, lastWrite);
}

Result FileList::add(std::u16string_view path, const TreeEntry& entry) {
    return addBy(library::addKnownEntry, path, entry);
}

Result FileList::replace(std::u16string_view path, const TreeEntry& entry) {
    noteEdit(path);
    moveNotes(path, {});
    return addBy(library::replaceByKnownEntry, path, entry);
}

Result FileList::addBy(const AddEntry& way, std::u16string_view path, const TreeEntry& entry) {
    using enum TreeEntry::Kind;
    if (entry.kind != file && entry.kind != folder && entry.kind != link) {
        const bool isGone = entry.error == ERROR_FILE_NOT_FOUND;
        leaveOut(path, entry.path, isGone ? FET_MissingFile : FET_BusyFile);
        return Result::readFailed;
    }
    std::uint32_t attributes = 0;
    if (entry.kind == folder) attributes = FILE_ATTRIBUTE_DIRECTORY;
    if (entry.kind == link) attributes = FILE_ATTRIBUTE_REPARSE_POINT;
    const Result result =
        qv(way, catalog(), path, entry.path, attributes, entry.size, entry.lastWrite);
    if (result == Result::done) {
        const std::scoped_lock lock(noting_);
        if (!leftOut_.empty()) leftOut_[std::u16string(path)].erase(entry.path);
    } else if (result != Result::exists) {
        leaveOut(path, entry.path,
                 result == Result::nameTooLong ? FET_FileNameTooLong : FET_InvalidFileName);
    }
    return result;
}

void FileList::noteSourceDisk(std::string_view folder, std::uint64_t disk) const {
    {
        const std::scoped_lock lock(noting_);
        sourceDisks_.insert_or_assign(std::string(folder), disk);
    }
    qv(library::noteSourceDisk, catalog(), folder, disk);
}

void FileList::leaveOut(std::u16string_view path, const std::string& source, FileErrorType reason) {
    const std::scoped_lock lock(noting_);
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

void FileList::moveNotes(std::u16string_view path, const std::optional<std::u16string>& to) {
    while (path.ends_with(u'\\')) path.remove_suffix(1);
    const std::scoped_lock lock(noting_);
    movePaths(leftOut_, path, to);
    movePaths(onDiscToo_, path, to);
}

// The project

std::optional<CatalogEntry> FileList::chosen(const std::u16string& path,
                                             const CatalogEntry& entry) const {
    if (!entry.onDisc) return entry;
    const std::scoped_lock lock(noting_);
    const auto found = onDiscToo_.find(path);
    return found == onDiscToo_.end() ? std::nullopt : std::optional(found->second);
}

std::vector<FileList::Chosen> FileList::project() const {
    std::vector<Chosen> project;
    addProjectIn(u"\\", project);
    for (const FileProblem& each : leftOut()) project.push_back({each.mediaPath, each.file.source});
    return project;
}

void FileList::addProjectIn(const std::u16string& folder, std::vector<Chosen>& project) const {
    for (const CatalogEntry& entry : entries(folder)) {
        const std::u16string path = folder + entry.name;
        if (const auto own = chosen(path, entry))
            project.push_back({path, entry.folder ? u"" : own->source});
        if (entry.folder) addProjectIn(path + u'\\', project);
    }
}

void FileList::merge(const FileList& other) {
    for (const auto& [folder, disk] : other.sourceDisks_) noteSourceDisk(folder, disk);
    merge(other, u"\\", u"\\");
    const std::scoped_lock lock(noting_, other.noting_);
    for (const auto& [path, sources] : other.leftOut_)
        leftOut_[path].insert(sources.begin(), sources.end());
}

void FileList::merge(const FileList& other, const std::u16string& folder,
                     const std::u16string& into) {
    FreeNames names;
    for (const CatalogEntry& entry : entries(into)) names.take(entry.name);
    for (const CatalogEntry& entry : other.entries(folder)) {
        const auto own = other.chosen(folder + entry.name, entry);
        if (!own && !entry.folder) continue;
        const auto there = find(into + entry.name);
        const bool isThere = there && (entry.folder ? there->folder : isRecorded(*own, *there));
        const std::u16string place = into + (isThere ? entry.name : names.take(entry.name));
        if (own && !isThere) {
            put(place, *own);
        } else if (own && there->onDisc) {
            const std::scoped_lock lock(noting_);
            onDiscToo_.emplace(place, *own);
        }
        if (entry.folder) merge(other, folder + entry.name + u'\\', place + u'\\');
    }
}

void FileList::put(const std::u16string& path, const CatalogEntry& entry) {
    if (entry.source.empty()) {
        addFolder(path, entry.attributes, entry.lastWrite);
    } else {
        add(path, {.kind = kindOf(entry),
                   .path = toHostPath(entry.source),
                   .size = entry.size,
                   .lastWrite = entry.lastWrite});
    }
}

// Changing it

void FileList::noteEdit(std::u16string_view path) {
    if (!loaded_ || discEdited_) return;
    const auto entry = find(path);
    discEdited_ = entry && isOfDiscAlone(std::u16string(path), *entry);
}

bool FileList::isOfDiscAlone(const std::u16string& path, const CatalogEntry& entry) const {
    if (!chosen(path, entry)) return true;
    if (!entry.folder) return false;
    return std::ranges::any_of(entries(path), [&](const CatalogEntry& each) {
        return isOfDiscAlone(joinPath(path, each.name), each);
    });
}

Result FileList::rename(std::u16string_view path, std::u16string_view newName) {
    noteEdit(path);
    const Result result = qv(library::rename, catalog(), path, newName);
    if (result == Result::done) moveNotes(path, joinPath(parentFolder(path), newName));
    return result;
}

Result FileList::remove(std::u16string_view path) {
    noteEdit(path);
    moveNotes(path, {});
    return qv(library::remove, catalog(), path);
}

std::optional<CatalogEntry> FileList::find(std::u16string_view path) const {
    recorder::Find find{};
    CatalogEntry entry;
    if (qv(library::findFirst, catalog(), path, find, entry) != Result::done) return std::nullopt;
    qv(library::findClose, find);
    return entry;
}

std::vector<CatalogEntry> FileList::entries(std::u16string_view folder) const {
    const std::u16string pattern = joinPath(folder, u"*");
    recorder::Find find{};
    CatalogEntry entry;
    if (qv(library::findFirst, catalog(), pattern, find, entry) != Result::done) return {};
    std::vector<CatalogEntry> found;
    do {
        found.push_back(std::move(entry));
        entry = {};
    } while (qv(library::findNext, find, entry) == Result::done);
    qv(library::findClose, find);
    return found;
}

recorder::CatalogCounts FileList::GetCatalogCounts() const {
    recorder::CatalogCounts counts;
    qv(library::counts, catalog(), counts);
    return counts;
}

Result FileList::setBootImage(recorder::BootMedia media, std::u16string_view image) {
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
        discs.push_back(std::make_shared<FileList>());
        discs.back()->catalog_ = each;
    }
    return discs;
}

}  // namespace tovan::engine
