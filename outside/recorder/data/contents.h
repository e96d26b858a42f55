#pragma once

#include <unordered_map>
#include <unordered_set>

#include "outside/recorder/data/file_tree.h"

namespace tovan::recorder {

/// The content that a disc has got so far. A file that goes there by several names is recorded
/// once, so whoever counts what a tree takes asks here, and adds up no names.
class Contents {
  public:
    /// Of the files of this tree, which must stay as it is.
    explicit Contents(const FileTree& tree);

    bool has(const std::string& name, const FileTree::Node& file) const;
    /// False for what the disc has already.
    bool add(const std::string& name, const FileTree::Node& file);
    /// For the next disc.
    void clear();

  private:
    using Homes = std::unordered_map<const std::string*, const FileTree::Nodes*>;
    void findShared(const FileTree::Nodes& nodes, Homes& homes);

    /// The files on the disc, by the folder on the host, for those folders of which a file may be
    /// in the tree twice. Mostly there are none, which spares half a million files from being
    /// noted.
    std::unordered_map<const std::string*, std::unordered_set<std::string_view>> shared_;
};

}  // namespace tovan::recorder
