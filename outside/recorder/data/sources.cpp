/*
 * Compares the files that a tree takes from the host with what lies there now. SourceCheck
 * flattens the tree into a list whose entries refer to their places by index; find() passes that
 * list to lookAtAll(), which gathers facts in batches on several threads and gives them back in
 * the same order, so that one index joins file and facts.
 */
#include "outside/recorder/data/sources.h"

#include <fcntl.h>

#include <algorithm>
#include <climits>
#include <utility>

#include "platform/base/time.h"
#include "platform/system/descriptor.h"
#include "platform/system/share_out.h"

namespace tovan::recorder {

namespace {

/// Few enough to be over soon on a network share too.
constexpr std::size_t kBatch = 128;

/// Discs count in these, and others are as exact as their file systems.
constexpr std::int64_t kSecond = 1'000'000'000;

/// By the open folder, which spares the host the way there for each file.
void lookAtBatch(std::span<const Source> sources, const DiskLooks& looks,
                 std::span<std::optional<FileFacts>> facts) {
    const std::string* opened = nullptr;
    Descriptor folder;
    std::optional<DiskLook> look;
    for (std::size_t i = 0; i < sources.size(); ++i) {
        const auto& [path, name] = sources[i];
        // Addresses are compared, not texts: neighbours that share one folder string share its
        // descriptor, and others open their folder anew.
        if (std::exchange(opened, path) != path) {
            look.emplace(looks, *path);
            folder = Descriptor(::open((*path + '/').c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
        }
        // It will be opened by its whole path.
        if (path->size() + 1 + name->size() < PATH_MAX) facts[i] = factsOf(folder.get(), *name);
    }
}

}  // namespace

std::vector<std::optional<FileFacts>> lookAtAll(std::span<const Source> sources,
                                                const DiskLooks& looks, const GoesOn& goesOn) {
    // One slot per file from the start: batches fill separate stretches without a lock, and what
    // is not reached stays empty.
    std::vector<std::optional<FileFacts>> facts(sources.size());
    const auto lookAtNth = [&](std::size_t batch) {
        const std::size_t at = batch * kBatch;
        const std::size_t count = std::min(kBatch, sources.size() - at);
        lookAtBatch(sources.subspan(at, count), looks, std::span(facts).subspan(at, count));
    };
    // With 300 files, 427 / 128 gives 3 batches, the last of 44; progress of 3 * 128 = 384 is cut
    // to 300.
    shareOut((sources.size() + kBatch - 1) / kBatch, 1, lookAtNth, [&](std::size_t batches) {
        return goesOn(static_cast<std::uint32_t>(std::min(batches * kBatch, sources.size())));
    });
    return facts;
}

std::uint32_t SourceCheck::remember(Place place) {
    places_.push_back(std::move(place));
    return static_cast<std::uint32_t>(places_.size() - 1);
}

void SourceCheck::add(const FileTree::Nodes& nodes, const std::string& folder) {
    const std::uint32_t here = remember({folder, false});
    for (const auto& [name, node] : nodes) {
        if (node.isFolder()) {
            add(*node.children, folder + '/' + name);
        } else if (!node.onDisc) {
            // A file with another name at its source keeps its whole path, since pathOf() would
            // otherwise append the source's name; the others share the folder's entry.
            const std::uint32_t place =
                node.sourceName ? remember({folder + '/' + name, true}) : here;
            files_.push_back({place, node.isLink(), node.sourceFolder, node.nameAtSource(name),
                              node.size, node.lastWrite});
        }
    }
}

std::string SourceCheck::pathOf(const File& file) const {
    const auto& [path, isWhole] = places_[file.place];
    return isWhole ? path : path + '/' + file.sourceName;
}

SourceCheck::Findings SourceCheck::find(const DiskLooks& looks, const GoesOn& goesOn) const {
    std::vector<Source> sources;
    sources.reserve(files_.size());
    for (const File& file : files_) sources.push_back({file.sourceFolder, &file.sourceName});
    bool isWanted = true;
    const auto facts =
        lookAtAll(sources, looks, [&](std::uint32_t done) { return isWanted = goesOn(done); });
    // Files that were not reached have no facts either, and would pass for unreadable ones below.
    if (!isWanted) throw Failure(Result::cancelled);

    Findings found;
    for (std::size_t i = 0; i < files_.size(); ++i) {
        const File& file = files_[i];
        // Whole seconds are compared, so 5'900'000'000 ns on the host matches 5 s in the tree.
        if (!facts[i] || file.isLink)
            found.doubtful.push_back(pathOf(file));
        else if (facts[i]->size != file.size ||
                 facts[i]->modified / kSecond != toUnixTime(file.lastWrite))
            found.changed.emplace_back(pathOf(file), *facts[i]);
    }
    return found;
}

}  // namespace tovan::recorder
