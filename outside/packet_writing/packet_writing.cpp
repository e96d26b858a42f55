/*
 * Prepares discs to take files, adds files to them and makes them ordinary again. Each entry point
 * builds a FileDisc for the one call, which reads the disc as it is constructed. To add files,
 * tryToAdd() opens a catalog, takes over what the disc holds, lets a TreeAdder walk each path into
 * it and records the result; when a single file spoils this, add() tries again without it.
 * `lacking` lasts through these attempts and so tells the next one what to leave out. Failures
 * travel as exceptions up to the entry points, which turn them into results.
 */
#include "outside/packet_writing/packet_writing.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>

#include "outside/packet_writing/recording_library.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/own_files.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"

namespace tovan::packet_writing {

namespace {

namespace fs = std::filesystem;

constexpr std::uint32_t kDescriptor = 16;

using Paths = std::vector<std::u16string>;

/// Puts a file, or a folder with all but the suite's own files, into a catalog. What cannot be had
/// is left to `lacking`, and so is what is there already.
class TreeAdder final : public TreeVisitor {
  public:
    TreeAdder(Catalog catalog, std::string source, std::u16string top, const GoesOn& goesOn,
              Paths& lacking)
        : catalog_(catalog),
          source_(std::move(source)),
          top_(std::move(top)),
          goesOn_(goesOn),
          lacking_(lacking) {}

    // A folder goes onto folders_ only once it is in the catalog, so that the back is always the
    // parent of what the walk meets next. leave() takes it off again.
    bool enter(const TreeEntry& folder) override {
        if (own_.isLeftOut(folder.path, source_)) return false;
        std::u16string path = pathOf(folder);
        const bool isIn = add(path, folder, FILE_ATTRIBUTE_DIRECTORY);
        if (isIn) folders_.push_back(std::move(path));
        return isIn;
    }
    void leave() override { folders_.pop_back(); }
    void meet(const TreeEntry& entry) override {
        using enum TreeEntry::Kind;
        if (own_.isLeftOut(entry.path, source_)) return;
        const bool isReadable = entry.kind == file && ::access(entry.path.c_str(), R_OK) == 0;
        // Links are not asked for readability, as access() follows them and would refuse one whose
        // target is gone. What is neither a link nor a readable file is left out.
        if (entry.kind != link && !isReadable) return leaveOut(entry);
        add(pathOf(entry), entry, entry.kind == link ? FILE_ATTRIBUTE_REPARSE_POINT : 0u);
    }
    bool isCancelled() const override { return !goesOn_(0, 0); }

  private:
    // Below the top, names hang on the parent's place in the catalog: under "\Music (2)" the file
    // "a.txt" becomes "\Music (2)\a.txt", whatever the source folder is called.
    std::u16string pathOf(const TreeEntry& entry) const {
        return folders_.empty() ? top_ : folders_.back() + u'\\' + fromHostName(entry.name());
    }
    bool add(const std::u16string& path, const TreeEntry& entry, std::uint32_t attributes) {
        // What an earlier attempt put into `lacking` is not tried again; without this the same
        // file would spoil the next recording too.
        if (std::ranges::count(lacking_, fromHostPath(entry.path)) > 0) return false;
        const bool isIn = qv(library::addKnownEntry, catalog_, path, entry.path, attributes,
                             entry.size, entry.lastWrite) == Result::done;
        if (!isIn) leaveOut(entry);
        return isIn;
    }
    void leaveOut(const TreeEntry& entry) {
        const std::u16string path = fromHostPath(entry.path);
        if (std::ranges::count(lacking_, path) == 0) lacking_.push_back(path);
    }

    const Catalog catalog_;
    const OwnFiles own_;
    const std::string source_;
    const std::u16string top_;
    const GoesOn& goesOn_;
    Paths& lacking_;
    std::vector<std::u16string> folders_;
};

class FileDisc {
  public:
    explicit FileDisc(char16_t letter) {
        qv(library::unitCount);
        unit_ = qv(library::unitOfLetter, letter);
        // Without a disc it stays of no kind.
        qv(library::readDisc, unit_, disc_);
    }

    bool isPrepared() const {
        if (disc_.medium == Medium::none) throw NotDone();
        // An image that was replaced is another disc, whatever it holds.
        if (!disc_.files.iso || !disc_.overwritable) return false;
        // Another program may have written there since the disc was read.
        const Opened reader(library::closeReader, library::openReader, unit_);
        std::array<std::byte, recorder::kDataBlock> block{};
        check(qv(library::readBlocks, *reader, kDescriptor, std::span(block)));
        return std::memcmp(&block[kTakesFilesMarkAt], kTakesFilesMark.data(),
                           kTakesFilesMark.size()) == 0;
    }

    void format() const {
        // A recorder whose discs are images makes a new one, and leaves the others alone.
        constexpr Medium kFitting[] = {Medium::dvdPlusRw};
        const bool isNew = qv(library::changeDisc, unit_, std::span(kFitting), 0u) == Result::done;
        if (!isNew && !traits(disc_.medium).overwritable) throw NotDone();
        if (!isNew && !disc_.blank())
            run([&](Job job) { return qv(library::erase, job, unit_, disc_, true); });
        const Opened catalog(library::closeCatalog, library::openCatalog);
        // disc_ was read before the change, so its label belongs to the old disc and a new one
        // gets none. The catalog is empty, but record() sets takesFiles.
        record(*catalog, isNew ? u"" : disc_.files.label);
    }

    void makeOrdinary() const {
        // Any other disc would be closed for good.
        if (!isPrepared()) throw NotDone();
        // Without a catalog and, unlike in record(), without kLeaveOpen, so that the disc is not
        // kept open for more.
        run([&](Job job) {
            return qv(library::record, job, unit_, Catalog::none, DataOptions(), WriteOptions());
        });
    }

    // Tries until an attempt has recorded or has thrown. Each false answer has put one more file
    // into `lacking`, so the attempts come to an end. newNames is emptied between them, because
    // every attempt chooses the names afresh.
    void add(std::span<const std::u16string> paths, const GoesOn& goesOn, Paths& lacking,
             Paths& newNames) const {
        if (!isPrepared()) throw NotDone();
        while (!tryToAdd(paths, goesOn, lacking, newNames)) newNames.clear();
    }

  private:
    /// False when a file has ended the recording: the others go without it.
    bool tryToAdd(std::span<const std::u16string> paths, const GoesOn& goesOn, Paths& lacking,
                  Paths& newNames) const try {
        const Opened catalog(library::closeCatalog, library::openCatalog);
        takeOver(*catalog);
        const std::uint32_t before = filesIn(*catalog);
        for (const std::u16string& path : paths) {
            const fs::path source = findHostPath(path);
            const std::u16string name = fromHostName(source.filename().native());
            // Chosen only now, when the catalog holds the old files and the paths before this one,
            // so that two sources of the same name get different places.
            const std::u16string place = freePath(*catalog, name);
            TreeAdder adder(*catalog, source, place, goesOn, lacking);
            walkTree(source, adder);
            if (adder.isCancelled()) throw NotDone(Result::cancelled);
            // The place may have stayed empty, when the source itself was left out; then there is
            // no new name to tell.
            if (fileName(place) != name && isThere(*catalog, place))
                newNames.push_back(fileName(place));
        }
        // When the only file has failed, the next attempt adds nothing; this ends it before a
        // recording that would change nothing.
        if (!lacking.empty() && filesIn(*catalog) == before) throw NotDone(Result::fileMissing);
        std::ranges::copy(record(*catalog, disc_.files.label, goesOn), std::back_inserter(lacking));
        return true;
    } catch (const NotDone& failure) {
        const std::u16string& file = failure.unreadable;
        constexpr Result kOfFile[] = {Result::readFailed, Result::fileMissing, Result::diskGone};
        const bool isOfFile = std::ranges::count(kOfFile, failure.reason) > 0;
        // Only a failure that names a file not yet in `lacking` is worth another attempt. A file
        // that is there already would fail the same way for ever, so that goes on to the caller.
        if (!isOfFile || file.empty() || std::ranges::count(lacking, file) > 0) throw;
        lacking.push_back(file);
        return false;
    }

    static std::uint32_t filesIn(Catalog catalog) {
        CatalogCounts counts;
        check(qv(library::counts, catalog, counts));
        return counts.files;
    }

    // The old files must be in the catalog before new ones come: freePath() looks for their names
    // there, and filesIn() counts them as the state before.
    void takeOver(Catalog catalog) const {
        check(qv(library::continueSession, catalog, unit_, 0));
        check(qv(library::importSession, catalog));
    }

    Paths record(Catalog catalog, const std::u16string& label, const GoesOn& goesOn = {}) const {
        const DataOptions data{.label = label.empty() ? u"Files" : label, .takesFiles = true};
        return run(
            [&](Job job) {
                return qv(library::record, job, unit_, catalog, data,
                          WriteOptions{.flags = kLeaveOpen});
            },
            goesOn);
    }

    static bool isThere(Catalog catalog, const std::u16string& path) {
        CatalogEntry there;
        Find find{};
        if (qv(library::findFirst, catalog, path, find, there) != Result::done) return false;
        qv(library::findClose, find);
        return true;
    }

    // When "\a.txt" is there, "\a (2).txt" is tried, then "\a (3).txt", until one is free.
    static std::u16string freePath(Catalog catalog, const std::u16string& name) {
        std::u16string path = u"\\" + name;
        for (int number = 2; isThere(catalog, path); ++number)
            path = tovan::format(u"\\%s (%d)%s", withExtension(name, u""), number, extension(name));
        return path;
    }

    RecordingLibrary library_;
    Unit unit_{};
    Disc disc_;
};

// Keeps exceptions from leaving the module. As it is noexcept, anything thrown that is no
// std::exception would end the program.
template <class Work>
int succeeds(Work work) noexcept {
    try {
        work();
        return 1;
    } catch (const std::exception&) {
        return 0;
    }
}

}  // namespace

}  // namespace tovan::packet_writing

using namespace tovan::packet_writing;

// The drive letter follows the name and its space: in "FORMAT D" it is the character at 7, and
// what comes after it is ignored. An unknown command or a lacking letter gives 0, just as a
// failure does.
MODULE_ENTRY int GvxCommand(std::u16string_view command) {
    struct Command {
        std::u16string_view name;
        void (FileDisc::*run)() const;
    };
    constexpr Command kCommands[] = {{u"FORMAT ", &FileDisc::format},
                                     {u"MAKECOMPATIBLE ", &FileDisc::makeOrdinary}};
    for (const Command& each : kCommands)
        if (command.starts_with(each.name) && command.size() > each.name.size())
            return succeeds([&] { (FileDisc(command[each.name.size()]).*each.run)(); });
    return 0;
}

// False without a disc, because isPrepared() throws then; both numbers stay as they were. A disc
// that is not prepared gives true and a `first` of 0.
MODULE_ENTRY bool GvxStatus(char16_t letter, std::uint32_t& first, std::uint32_t& second) {
    return succeeds([&] {
        first = FileDisc(letter).isPrepared() ? kTakesFiles : 0;
        second = 0;
    });
}

// Added::all tells that the recording went through, not that it holds everything: the caller must
// look into `lacking` for what was left out.
MODULE_ENTRY Added GvxAdd(char16_t letter, std::span<const std::u16string> paths,
                          const GoesOn& goesOn, std::vector<std::u16string>& lacking,
                          std::vector<std::u16string>& newNames) {
    try {
        FileDisc(letter).add(paths, goesOn, lacking, newNames);
        return Added::all;
    } catch (const NotDone& failure) {
        return failure.reason == Result::doesNotFit  ? Added::tooMuch
               : failure.reason == Result::cancelled ? Added::stopped
               : failure.reason == Result::diskFull  ? Added::diskFull
                                                     : Added::nothing;
    } catch (const std::exception&) {
        return Added::nothing;
    }
}
