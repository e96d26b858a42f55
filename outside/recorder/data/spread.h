#pragma once

#include <set>
#include <string>
#include <vector>

#include "outside/recorder/data/file_tree.h"

namespace tovan::recorder {

using DiscPaths = std::set<std::string>;
/// With the boot image. No recording of the tree takes more blocks, but it may take a few less:
/// these are counted in no time. The files that it does `without` take no room.
CatalogCounts countsOf(const FileTree& tree, const DiscPaths& without = {});

struct DiscSet {
    std::vector<FileTree> discs;
    /// Files that no disc of the size can hold.
    std::vector<std::string> tooLarge;
};

/// Spreads a tree over discs with so many blocks each. They are filled one after the other, in the
/// order of the paths, so that whoever looks for a file knows where; no file is split.
DiscSet spread(const FileTree& tree, std::uint32_t blocks);

}  // namespace tovan::recorder
