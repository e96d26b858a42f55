#include "engine/disclib/file_list.h"

#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {

using recorder::Catalog;
using recorder::CatalogEntry;
using recorder::Result;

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
    loaded_ = false;
}

Result FileList::loadDisc(const Drive& drive) {
    clear();
    constexpr int kNewest = 0;
    Result result = qv(library::continueSession, catalog(), drive.unit(), kNewest);
    if (result == Result::done) result = qv(library::importSession, catalog());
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

Result FileList::addKnownFile(std::u16string_view path, std::string_view source, std::uint64_t size,
                              std::uint64_t lastWrite) {
    return qv(library::addKnownFile, catalog(), path, source, size, lastWrite);
}

Result FileList::rename(std::u16string_view path, std::u16string_view newName) {
    return qv(library::rename, catalog(), path, newName);
}

Result FileList::remove(std::u16string_view path) {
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

recorder::CatalogCounts FileList::counts() const {
    recorder::CatalogCounts counts;
    qv(library::counts, catalog(), counts);
    return counts;
}

std::optional<std::uint32_t> FileList::blocksNeeded(const recorder::DataOptions& data) const {
    constexpr DWORD kPollInterval = 20;
    std::uint32_t blocks = 0;
    Result result = Result::later;
    while ((result = qv(library::blocksNeeded, catalog(), data, blocks)) == Result::later) {
        if (!MessageLoop::pump(kPollInterval)) break;
    }
    return result == Result::done ? std::optional(blocks) : std::nullopt;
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
    if (result != Result::done) throw toHResult(result);
    std::vector<std::shared_ptr<FileList>> discs;
    for (const Catalog each : catalogs) {
        discs.push_back(std::make_shared<FileList>());
        discs.back()->catalog_ = each;
    }
    return discs;
}

}  // namespace tovan::engine
