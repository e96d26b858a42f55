/*
 * Lets callers build, search and measure the file tree of a data disc through handles. Callers
 * write paths in UTF-16 with backslashes; discPath turns them into the host's form before a tree
 * sees them, and callersPath turns results back. Changes to entries reach the tree through
 * withTree of the catalog's project, within answer. A search remembers the name it gave last, so
 * findNext works on the handle that findFirst made. Counts and measured blocks stay with the
 * catalog and are worked out again when the tree's revision differs, the blocks also for other
 * options.
 */
#include <algorithm>
#include <chrono>

#include "outside/recorder/data/file_stream.h"
#include "outside/recorder/data/sources.h"
#include "outside/recorder/data/spread.h"
#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"

/// Catalogs: what shall be on a data disc.

namespace tovan::recorder {

namespace {

/// A path of a disc as callers have it, with the names that its files really get.
std::string discPath(std::u16string_view path) {
    std::string result;
    result.reserve(path.size());
    while (!path.empty()) {
        path.remove_prefix(std::min(path.find_first_not_of(u'\\'), path.size()));
        if (path.empty()) break;
        const std::u16string_view name = path.substr(0, path.find(u'\\'));
        path.remove_prefix(name.size());
        result += '/';
        result += toHostName(name);
    }
    return result;
}

/// The other way round.
std::u16string callersPath(std::string_view path) {
    // Takes what discPath makes, with a slash before each name, so /a/b becomes \a\b. The first
    // character goes unread, hence a path must begin with a slash.
    std::u16string result;
    while (!path.empty()) {
        path.remove_prefix(1);
        const std::string_view name = path.substr(0, path.find('/'));
        path.remove_prefix(name.size());
        result += u'\\' + fromHostName(name);
    }
    return result;
}

template <class Use>
Result change(Catalog catalog, Use use) {
    return answer([&] { return state()->catalogs.get(catalog)->project->withTree(use); });
}

// Empty for what is on the disc already or has no source. Many files share a folder, so its path
// is converted once per search and kept in find, where an empty string means not yet converted.
std::u16string sourceOf(const std::string& name, const FileTree::Node& node, FindObject& find) {
    if (node.onDisc || !node.sourceFolder) return {};
    std::u16string& folder = find.sourcePaths[*node.sourceFolder];
    if (folder.empty()) {
        folder = fromHostPath(*node.sourceFolder + "/");
        if (!folder.ends_with(u'\\')) folder += u'\\';
    }
    return folder + fromHostName(node.nameAtSource(name));
}

CatalogEntry toEntry(const FileTree::Entry& from, FindObject& find) {
    const auto& [name, node] = from;
    CatalogEntry entry;
    entry.name = fromHostName(name);
    entry.source = sourceOf(name, node, find);
    entry.folder = node.isFolder();
    entry.onDisc = node.onDisc;
    entry.block = node.block;
    entry.attributes = node.attributes | (node.isFolder() ? FILE_ATTRIBUTE_DIRECTORY : 0u);
    entry.size = node.size;
    entry.lastWrite = node.lastWrite;
    return entry;
}

// Hidden is what has a dot at the start of its last part: /home/.x gets the flag, /home/.x/a does
// not. Without a slash npos + 1 wraps to 0, and the whole text is the name.
std::uint32_t attributesOf(std::string_view source) {
    return source.substr(source.rfind('/') + 1).starts_with('.') ? FILE_ATTRIBUTE_HIDDEN : 0u;
}

std::uint64_t timeOf(const FileFacts& file) {
    return fromUnixTime(file.modified / 1'000'000'000);
}

/// For what its caller has seen.
template <class Add>
Result changeKnown(Catalog catalog, std::u16string_view path, Add add) {
    return answer([&] {
        const std::shared_ptr<CatalogObject> object = state()->catalogs.get(catalog);
        return object->project->withTree([&](FileTree& tree) {
            // A caller who gives the facts of an entry has found it, so it is no longer one to do
            // without. The set is used within withTree here, as in counts and doWithout.
            if (!object->without.empty()) object->without.erase(discPath(path));
            return add(tree);
        });
    });
}

Result addKnown(FileTree& tree, std::u16string_view path, std::string_view source,
                std::uint32_t attributes, std::uint64_t size, std::uint64_t lastWrite) {
    if (source.empty()) return Result::invalid;
    attributes |= attributesOf(source);
    // The caller's flag for folders decides which kind is added, and a folder ignores the size.
    // attributesOf gives the hidden flag at most, so it cannot turn a file into a folder.
    return attributes & FILE_ATTRIBUTE_DIRECTORY
               ? tree.addFolder(discPath(path), attributes, lastWrite, source)
               : tree.addFile(discPath(path), std::string(source), size, lastWrite, attributes);
}

/// A name of the host may hold any byte, which callers know by a look-alike. The character itself
/// they could not use in a path.
Result checkCallersName(std::u16string_view name) {
    // Tested before the conversion, since toHostName may turn a look-alike into the very character
    // that is refused here.
    const bool isPlain =
        std::ranges::none_of(name, [](char16_t c) { return c < u' ' || c == u'\\'; });
    return isPlain ? FileTree::checkName(toHostName(name)) : Result::nameInvalid;
}

/// The next entry of a search; by name, so that entries may go and come meanwhile.
Result findAfter(FindObject& find, CatalogEntry& entry) {
    if (find.over) return Result::notFound;
    return find.catalog->project->withTree([&](const FileTree& tree) {
        // Goes on behind the name given last and keeps no pointer between calls. If b was last and
        // is removed meanwhile, c still comes next.
        const FileTree::Entry* const next = tree.after(find.folder, find.last);
        if (!next) return Result::notFound;
        entry = toEntry(*next, find);
        find.last = next->first;
        return Result::done;
    });
}

}  // namespace

Result entries::openCatalog(Catalog& catalog) {
    return answer([&] { catalog = state()->catalogs.add(std::make_shared<CatalogObject>()); });
}

Result entries::closeCatalog(Catalog catalog) {
    // An open search holds the catalog's object itself, so it can go on after this.
    return answer([&] { state()->catalogs.remove(catalog); });
}

Result entries::addFolder(Catalog catalog, std::u16string_view path, std::uint32_t attributes,
                          std::uint64_t lastWrite) {
    return change(catalog, [&](FileTree& tree) {
        return tree.addFolder(discPath(path), attributes, lastWrite);
    });
}

Result entries::addFile(Catalog catalog, std::u16string_view path, std::u16string_view source) {
    return answer([&] {
        const SourceFile file = lookAt(findHostPath(source));
        return change(catalog, [&](FileTree& tree) {
            return tree.addFile(discPath(path), file.path, file.size, timeOf(file),
                                attributesOf(file.path));
        });
    });
}

Result entries::addKnownFile(Catalog catalog, std::u16string_view path, std::string_view source,
                             std::uint64_t size, std::uint64_t lastWrite) {
    return addKnownEntry(catalog, path, source, 0, size, lastWrite);
}

Result entries::addKnownEntry(Catalog catalog, std::u16string_view path, std::string_view source,
                              std::uint32_t attributes, std::uint64_t size,
                              std::uint64_t lastWrite) {
    return changeKnown(catalog, path, [&](FileTree& tree) {
        return addKnown(tree, path, source, attributes, size, lastWrite);
    });
}

Result entries::replaceByKnownEntry(Catalog catalog, std::u16string_view path,
                                    std::string_view source, std::uint32_t attributes,
                                    std::uint64_t size, std::uint64_t lastWrite) {
    return changeKnown(catalog, path, [&](FileTree& tree) {
        // The new entry is added from within replace, so that the tree can tie it to the one it
        // replaces. What a former session recorded there stays if the new source is gone at
        // recording.
        return tree.replace(discPath(path), [&] {
            return addKnown(tree, path, source, attributes, size, lastWrite);
        });
    });
}

Result entries::noteSourceDisk(Catalog catalog, std::string_view folder, std::uint64_t disk) {
    return change(catalog, [&](FileTree& tree) {
        tree.noteSourceDisk(std::string(folder), disk);
        return Result::done;
    });
}

Result entries::setBootImage(Catalog catalog, BootMedia media, std::u16string_view image,
                             int loadSegment, int sectors) {
    return answer([&] {
        FileTree::Boot boot;
        // For none an empty Boot goes to the tree and takes the place of an earlier one; image is
        // not looked at then.
        if (media != BootMedia::none) {
            const SourceFile file = lookAt(findHostPath(image));
            boot = {media, file.path, file.size, loadSegment, sectors};
        }
        // Windows ask for the tree meanwhile.
        return change(catalog, [&](FileTree& tree) {
            tree.setBoot(std::move(boot));
            return Result::done;
        });
    });
}

Result entries::checkName(std::u16string_view name) {
    return answer([&] { return checkCallersName(name); });
}

Result entries::findFirst(Catalog catalog, std::u16string_view pattern, Find& find,
                          CatalogEntry& entry) {
    return answer([&] {
        auto search = std::make_shared<FindObject>();
        search->catalog = state()->catalogs.get(catalog);
        constexpr std::u16string_view kAll = u"\\*";
        Result result = Result::done;
        // \music\* lists the folder /music, while \music alone gives that one entry.
        if (pattern.ends_with(kAll)) {
            search->folder = discPath(pattern.substr(0, pattern.size() - kAll.size()));
            result = findAfter(*search, entry);
        } else {
            result = search->catalog->project->withTree([&](const FileTree& tree) {
                const FileTree::Entry* const found = tree.find(discPath(pattern));
                if (!found) return Result::notFound;
                entry = toEntry(*found, *search);
                search->over = true;
                return Result::done;
            });
        }
        // A handle comes only with a first entry. An empty folder gives notFound and leaves find
        // as it was, so there is nothing to close.
        if (result == Result::done) find = state()->finds.add(std::move(search));
        return result;
    });
}

Result entries::findNext(Find find, CatalogEntry& entry) {
    return answer([&] { return findAfter(*state()->finds.get(find), entry); });
}

Result entries::findClose(Find find) {
    return answer([&] { state()->finds.remove(find); });
}

Result entries::rename(Catalog catalog, std::u16string_view path, std::u16string_view newName) {
    // A bad name is answered before the catalog is asked for. As a backslash is refused, a renamed
    // entry keeps its folder.
    if (const Result check = entries::checkName(newName); check != Result::done) return check;
    return change(catalog,
                  [&](FileTree& tree) { return tree.rename(discPath(path), toHostName(newName)); });
}

Result entries::remove(Catalog catalog, std::u16string_view path) {
    return change(catalog, [&](FileTree& tree) { return tree.remove(discPath(path)); });
}

Result entries::counts(Catalog catalog, CatalogCounts& counts) {
    return answer([&] {
        const std::shared_ptr<CatalogObject> object = state()->catalogs.get(catalog);
        counts = object->project->withTree([&](const FileTree& tree) {
            // exchange stores the new revision and gives the old one, so files are counted again
            // only after a change. A countedRevision without a value differs from each revision
            // and forces a count.
            if (std::exchange(object->countedRevision, tree.revision()) != tree.revision())
                object->counts = countsOf(tree, object->without);
            return object->counts;
        });
    });
}

Result entries::doWithout(Catalog catalog, const std::set<std::u16string>& paths) {
    return answer([&] {
        DiscPaths without;
        for (const std::u16string& path : paths) without.insert(discPath(path));
        const std::shared_ptr<CatalogObject> object = state()->catalogs.get(catalog);
        object->project->withTree([&](const FileTree&) {
            // The new set takes the place of the former one, and an empty set brings all back. The
            // tree's revision stays the same, so without the reset counts would give the old
            // numbers.
            object->without = std::move(without);
            object->countedRevision.reset();
        });
    });
}

Result entries::checkFiles(Catalog catalog, const DiskLooks& looks, const GoesOn& goesOn,
                           std::vector<std::u16string>& doubtful,
                           std::vector<ChangedSource>& changed) {
    return answer([&] {
        const std::shared_ptr<CatalogObject> object = state()->catalogs.get(catalog);
        const auto found = [&] {
            const DataProject::TreeInUse tree(*object->project);
            return SourceCheck(*tree).find(looks, goesOn);
        }();
        for (const std::string& path : found.doubtful) doubtful.push_back(callersPath(path));
        for (const auto& [path, file] : found.changed)
            changed.push_back({callersPath(path), file.size, timeOf(file)});
    });
}

Result entries::spread(Catalog catalog, std::uint32_t blocks, std::vector<Catalog>& discs,
                       std::vector<std::u16string>& tooLarge) {
    return answer([&] {
        DiscSet set = state()->catalogs.get(catalog)->project->withTree(
            [&](const FileTree& tree) { return spread(tree, blocks); });
        for (FileTree& disc : set.discs) {
            const auto made = std::make_shared<CatalogObject>();
            // Each disc becomes a catalog of its own, which the caller closes; the first catalog
            // is only read. Handles and paths are appended to what the vectors hold.
            made->project->withTree([&](FileTree& tree) { tree = std::move(disc); });
            discs.push_back(state()->catalogs.add(made));
        }
        for (const std::string& path : set.tooLarge) tooLarge.push_back(callersPath(path));
    });
}

Result entries::continueSession(Catalog catalog, Unit unit, int track) {
    return answer([&] {
        // Comes before importSession, which takes no unit and relies on the one given here.
        return state()->catalogs.get(catalog)->project->continueSession(state()->units.drive(unit),
                                                                        track);
    });
}

Result entries::importSession(Catalog catalog) {
    return answer([&] { return state()->catalogs.get(catalog)->project->importSession(); });
}

Result entries::blocksNeeded(Catalog catalog, const DataOptions& data, std::uint32_t& blocks) {
    return answer([&] {
        const std::shared_ptr<CatalogObject> object = state()->catalogs.get(catalog);
        // Held through the wait too, so two callers do not start or read a measurement at the same
        // time.
        std::scoped_lock lock(object->measuring);
        const std::uint64_t revision = object->project->revision();
        // A result is good for one revision and one set of options. The revision is read before
        // the work starts, so a tree that changes meanwhile has a newer one at the next call and
        // is measured again.
        if (object->measuredRevision != revision || object->measuredOptions != data) {
            object->measurement.cancel();
            // Each measurement has a number of its own, so one that was cancelled and still ends
            // cannot write over that of its successor.
            const auto blocks = std::make_shared<std::uint32_t>();
            const bool started =
                object->measurement.start([project = object->project, blocks, data](Progress&) {
                    *blocks = project->blocksNeeded(data);
                });
            // Revision and options are not noted yet, so the next call tries to start again.
            if (!started) return Result::later;
            object->blocks = blocks;
            object->measuredRevision = revision;
            object->measuredOptions = data;
        }
        // Most are quickly done, and callers need not come again for those.
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(100);
        while (object->measurement.result() == Result::running) {
            if (std::chrono::steady_clock::now() > end) return Result::later;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        const Result result = object->measurement.result();
        // A failure is told once: UINT64_MAX matches no revision that a tree reaches in practice,
        // so the next call measures anew.
        if (result == Result::done)
            blocks = *object->blocks;
        else
            object->measuredRevision = UINT64_MAX;
        return result;
    });
}

Result entries::addFolderUtf8(Catalog catalog, std::string_view path, std::uint32_t attributes,
                              std::uint64_t lastWrite) {
    return addFolder(catalog, fromUtf8(path), attributes, lastWrite);
}

Result entries::addFileUtf8(Catalog catalog, std::string_view path, std::string_view source) {
    return addFile(catalog, fromUtf8(path), fromUtf8(source));
}

Result entries::findFirstUtf8(Catalog catalog, std::string_view pattern, Find& find,
                              CatalogEntry& entry) {
    // The entry still has its names in UTF-16; just the pattern is converted.
    return findFirst(catalog, fromUtf8(pattern), find, entry);
}

Result entries::findNextUtf8(Find find, CatalogEntry& entry) {
    return findNext(find, entry);
}

Result entries::renameUtf8(Catalog catalog, std::string_view path, std::string_view newName) {
    return rename(catalog, fromUtf8(path), fromUtf8(newName));
}

Result entries::removeUtf8(Catalog catalog, std::string_view path) {
    return remove(catalog, fromUtf8(path));
}

}  // namespace tovan::recorder
