#include "outside/packet_writing/packet_writing.h"

#include <array>
#include <cstring>
#include <filesystem>

#include "outside/packet_writing/recording_library.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::packet_writing {

namespace {

namespace fs = std::filesystem;

/// Stands in the disc's first descriptor, where programs may name themselves.
constexpr std::string_view kMark = "FILES ARE ADDED ONE BY ONE";
constexpr std::uint32_t kDescriptor = 16;
constexpr std::size_t kApplicationAt = 574;

class FileDisc {
  public:
    explicit FileDisc(char16_t letter) {
        qv(library::unitCount);
        unit_ = qv(library::unitOfLetter, letter);
        check(qv(library::readDisc, unit_, disc_));
    }

    bool isPrepared() const {
        if (!disc_.files.iso) return false;
        const Opened reader(library::closeReader, library::openReader, unit_);
        std::array<std::byte, recorder::kDataBlock> block{};
        return qv(library::readBlocks, *reader, kDescriptor, std::span(block)) == Result::done &&
               std::memcmp(&block[kApplicationAt], kMark.data(), kMark.size()) == 0;
    }

    void format() const {
        if (!traits(disc_.medium).overwritable) throw NotDone();
        if (!disc_.blank()) run([&](Job job) { return qv(library::erase, job, unit_, true); });
        const Opened catalog(library::closeCatalog, library::openCatalog);
        record(*catalog, kMark);
    }

    void makeOrdinary() const {
        const Opened catalog(library::closeCatalog, library::openCatalog);
        takeOver(*catalog);
        record(*catalog, "");
    }

    void add(std::span<const std::u16string> paths) const {
        if (!isPrepared()) throw NotDone();
        const Opened catalog(library::closeCatalog, library::openCatalog);
        takeOver(*catalog);
        for (const std::u16string& path : paths) {
            const fs::path source = toHostPath(path);
            addTree(*catalog, freeName(*catalog, fromHostName(source.filename().native())), source);
        }
        record(*catalog, kMark);
    }

  private:
    void takeOver(Catalog catalog) const {
        check(qv(library::continueSession, catalog, unit_, 0));
        check(qv(library::importSession, catalog));
    }

    void record(Catalog catalog, std::string_view mark) const {
        const DataOptions data{.label = disc_.files.label.empty() ? u"Files" : disc_.files.label,
                               .application = fromUtf8(mark)};
        run([&](Job job) {
            return qv(library::record, job, unit_, catalog, data,
                      WriteOptions{.flags = kLeaveOpen});
        });
    }

    std::u16string freeName(Catalog catalog, const std::u16string& name) const {
        std::u16string path = u"\\" + name;
        CatalogEntry there;
        Find find{};
        for (int number = 2; qv(library::findFirst, catalog, path, find, there) == Result::done;
             ++number) {
            qv(library::findClose, find);
            path = tovan::format(u"\\%s (%d)%s", withExtension(name, u""), number, extension(name));
        }
        return path;
    }

    void addTree(Catalog catalog, const std::u16string& path, const fs::path& source) const {
        if (!fs::is_directory(source)) {
            check(qv(library::addFile, catalog, path, fromHostPath(source.native())));
            return;
        }
        check(qv(library::addFolder, catalog, path, 0, 0));
        for (const fs::directory_entry& each : fs::directory_iterator(source))
            addTree(catalog, path + u"\\" + fromHostName(each.path().filename().native()),
                    each.path());
    }

    RecordingLibrary library_;
    Unit unit_{};
    Disc disc_;
};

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

MODULE_ENTRY bool GvxStatus(char16_t letter, std::uint32_t& first, std::uint32_t& second) {
    return succeeds([&] {
        first = FileDisc(letter).isPrepared() ? kTakesFiles : 0;
        second = 0;
    });
}

MODULE_ENTRY int GvxAdd(char16_t letter, std::span<const std::u16string> paths) {
    return succeeds([&] { FileDisc(letter).add(paths); });
}
