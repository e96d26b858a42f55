#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "outside/recorder/data/file_stream.h"
#include "outside/recorder/data/file_tree.h"

namespace tovan::recorder {

/// Where a file of a tree comes from.
struct Source {
    const std::string* folder = nullptr;
    const std::string* name = nullptr;
};

/// Hears now and then how many files have been looked at; false ends it.
using GoesOn = std::function<bool(std::uint32_t done)>;

/// As lookAt(), for many and on several threads, since most of the time goes into waiting for the
/// host. Nothing for a file that cannot be read or has not been reached.
std::vector<std::optional<FileFacts>> lookAtAll(std::span<const Source> sources,
                                                const DiskLooks& looks, const GoesOn& goesOn);

/// The files that a tree takes from the host. The tree must outlive it.
class SourceCheck {
  public:
    explicit SourceCheck(const FileTree& tree) { add(tree.root(), ""); }

    /// Paths on the disc, in their order.
    struct Findings {
        /// Links, and files that cannot be read.
        std::vector<std::string> doubtful;
        /// Files of which the tree has another version.
        std::vector<std::pair<std::string, FileFacts>> changed;
    };
    Findings find(const DiskLooks& looks, const GoesOn& goesOn) const;

  private:
    struct File {
        /// An index of places_.
        std::uint32_t place;
        bool isLink;
        const std::string* sourceFolder;
        std::string sourceName;
        std::uint64_t size;
        std::uint64_t lastWrite;
    };
    /// A folder of the disc; for a file that is called otherwise there, its whole path.
    struct Place {
        std::string path;
        bool isWhole;
    };

    void add(const FileTree::Nodes& nodes, const std::string& folder);
    std::uint32_t remember(Place place);
    std::string pathOf(const File& file) const;

    std::vector<Place> places_;
    std::deque<File> files_;
};

}  // namespace tovan::recorder
