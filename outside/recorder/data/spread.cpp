#include "outside/recorder/data/spread.h"

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/data/contents.h"

namespace tovan::recorder {

namespace {

// All sizes are in bytes.

/// Descriptors, the root, and the padding at the end of a CD.
constexpr std::uint64_t kEmptyDisc = 300 * kDataBlock;

/// The disc has two sets of folders, and Unix wants to know more of a file than its name. Entries
/// do not cross the border of a block, which leaves gaps.
constexpr std::uint64_t spaceOfEntry(std::string_view name) {
    return (220 + 3 * name.size()) * 9 / 8;
}

/// Of a file, without its content.
std::uint64_t spaceOf(std::string_view name, const FileTree::Node& node) {
    return node.isFolder() ? 4 * kDataBlock + 2 * spaceOfEntry(name) : spaceOfEntry(name);
}

std::uint64_t spaceOfContent(const FileTree::Node& node) {
    return node.onDisc ? 0 : (node.size + kDataBlock - 1) / kDataBlock * kDataBlock;
}

bool isRead(const FileTree::Node& file) {
    return !file.onDisc && !file.isLink() && !file.isMadeForDisc();
}

class Counting {
  public:
    Counting(const FileTree& tree, const DiscPaths& without) : contents_(tree), without_(without) {
        add(tree.root(), {});
    }

    CatalogCounts counts;
    std::uint64_t space = 0;

  private:
    void add(const FileTree::Nodes& nodes, const std::string& folder) {
        for (const auto& [name, node] : nodes) {
            space += spaceOf(name, node);
            const std::string path = without_.empty() ? std::string() : folder + '/' + name;
            if (node.isFolder()) {
                ++counts.folders;
                add(*node.children, path);
                continue;
            }
            ++counts.files;
            if (without_.contains(path) || !contents_.add(name, node)) continue;
            counts.items += isRead(node);
            counts.bytes += node.size;
            space += spaceOfContent(node);
        }
    }

    Contents contents_;
    const DiscPaths& without_;
};

class Spreading {
  public:
    Spreading(const FileTree& tree, std::uint32_t blocks)
        : contents_(tree), size_(std::uint64_t{blocks} * kDataBlock) {
        add(tree.root());
    }

    DiscSet finish() { return std::move(set_); }

  private:
    struct Step {
        std::string path;
        const FileTree::Node* node;
    };

    void add(const FileTree::Nodes& nodes) {
        for (const auto& [name, node] : nodes) {
            path_.push_back({path_.empty() ? '/' + name : path_.back().path + '/' + name, &node});
            // A folder comes with the first that is in it.
            if (node.isFolder() && !node.children->empty()) {
                add(*node.children);
            } else {
                place(name);
            }
            path_.pop_back();
            made_ = std::min(made_, path_.size());
        }
    }

    /// With the folders around it that the disc lacks.
    std::uint64_t spaceOfPath() const {
        std::uint64_t space = 0;
        for (std::size_t i = made_; i < path_.size(); ++i) {
            const std::string_view path = path_[i].path;
            space += spaceOf(path.substr(path.rfind('/') + 1), *path_[i].node);
        }
        return space;
    }

    void place(const std::string& name) {
        const FileTree::Node& last = *path_.back().node;
        const std::uint64_t content = spaceOfContent(last);
        const std::uint64_t added = contents_.has(name, last) ? 0 : content;
        if (set_.discs.empty() || used_ + spaceOfPath() + added > size_) {
            made_ = 0;
            if (kEmptyDisc + spaceOfPath() + content > size_) {
                set_.tooLarge.push_back(path_.back().path);
                // The disc at work goes on with the next file.
                made_ = madeBefore();
                return;
            }
            set_.discs.emplace_back();
            contents_.clear();
            used_ = kEmptyDisc;
        }
        used_ += spaceOfPath();
        if (contents_.add(name, last)) used_ += content;
        FileTree& disc = set_.discs.back();
        for (; made_ < path_.size(); ++made_) {
            const auto& [path, node] = path_[made_];
            if (node->isFolder()) {
                disc.addFolder(path, node->attributes, node->lastWrite);
            } else {
                disc.addFile(path, node->source(name),
                             {.size = node->size,
                              .lastWrite = node->lastWrite,
                              .block = node->block,
                              .attributes = node->attributes,
                              .onDisc = node->onDisc});
            }
        }
    }

    /// How many of the folders around are on the disc at work.
    std::size_t madeBefore() const {
        std::size_t made = 0;
        while (!set_.discs.empty() && made < path_.size() &&
               set_.discs.back().find(path_[made].path)) {
            ++made;
        }
        return made;
    }

    /// Of the disc at work.
    Contents contents_;
    const std::uint64_t size_;
    std::uint64_t used_ = 0;
    /// From the root to what is being placed, and how many of these the disc at work has.
    std::vector<Step> path_;
    std::size_t made_ = 0;
    DiscSet set_;
};

}  // namespace

CatalogCounts countsOf(const FileTree& tree, const DiscPaths& without) {
    if (tree.root().empty()) return {.bytes = tree.boot().size};
    const Counting counted(tree, without);
    const std::uint64_t space = kEmptyDisc + tree.boot().size + counted.space;
    CatalogCounts counts = counted.counts;
    counts.bytes += tree.boot().size;
    counts.blocks = (space + kDataBlock - 1) / kDataBlock;
    return counts;
}

DiscSet spread(const FileTree& tree, std::uint32_t blocks) {
    if (!tree.root().empty() && countsOf(tree).blocks <= blocks) {
        DiscSet one;
        one.discs.push_back(tree.copy());
        return one;
    }
    DiscSet set = Spreading(tree, blocks).finish();
    if (!set.discs.empty()) set.discs.front().setBoot(tree.boot());
    return set;
}

}  // namespace tovan::recorder
