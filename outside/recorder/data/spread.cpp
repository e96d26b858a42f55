#include "outside/recorder/data/spread.h"

#include "outside/recorder/base/blocks.h"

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

std::uint64_t spaceOf(std::string_view name, const FileTree::Node& node) {
    if (node.isFolder()) return 4 * kDataBlock + 2 * spaceOfEntry(name);
    const std::uint64_t blocks = node.onDisc ? 0 : (node.size + kDataBlock - 1) / kDataBlock;
    return blocks * kDataBlock + spaceOfEntry(name);
}

std::uint64_t spaceOf(const FileTree::Nodes& nodes) {
    std::uint64_t space = 0;
    for (const auto& [name, node] : nodes) {
        space += spaceOf(name, node);
        if (node.isFolder()) space += spaceOf(*node.children);
    }
    return space;
}

class Spreading {
  public:
    explicit Spreading(std::uint32_t blocks) : size_(std::uint64_t{blocks} * kDataBlock) {}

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

    DiscSet finish() { return std::move(set_); }

  private:
    struct Step {
        std::string path;
        const FileTree::Node* node;
    };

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
        if (set_.discs.empty() || used_ + spaceOfPath() > size_) {
            made_ = 0;
            if (kEmptyDisc + spaceOfPath() > size_) {
                set_.tooLarge.push_back(path_.back().path);
                // The disc at work goes on with the next file.
                made_ = madeBefore();
                return;
            }
            set_.discs.emplace_back();
            used_ = kEmptyDisc;
        }
        used_ += spaceOfPath();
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

    const std::uint64_t size_;
    std::uint64_t used_ = 0;
    /// From the root to what is being placed, and how many of these the disc at work has.
    std::vector<Step> path_;
    std::size_t made_ = 0;
    DiscSet set_;
};

}  // namespace

std::uint64_t blocksAtMost(const FileTree& tree) {
    if (tree.root().empty()) return 0;
    const std::uint64_t space = kEmptyDisc + tree.boot().size + spaceOf(tree.root());
    return (space + kDataBlock - 1) / kDataBlock;
}

DiscSet spread(const FileTree& tree, std::uint32_t blocks) {
    if (!tree.root().empty() && blocksAtMost(tree) <= blocks) {
        DiscSet one;
        one.discs.push_back(tree.copy());
        return one;
    }
    Spreading spreading(blocks);
    spreading.add(tree.root());
    DiscSet set = spreading.finish();
    if (!set.discs.empty()) set.discs.front().setBoot(tree.boot());
    return set;
}

}  // namespace tovan::recorder
