/*
 * Walks the tree once to find the source folders of which a file may occur twice, and keeps names
 * for those alone. For other files, and those on the disc already, has() says false and add() true
 * each time. clear() empties the sets but keeps the folders.
 */
#include "outside/recorder/data/contents.h"

namespace tovan::recorder {

Contents::Contents(const FileTree& tree) {
    Homes homes;
    findShared(tree.root(), homes);
}

void Contents::findShared(const FileTree::Nodes& nodes, Homes& homes) {
    for (const auto& [name, node] : nodes) {
        if (node.isFolder()) {
            findShared(*node.children, homes);
        } else if (!node.onDisc) {
            // Those that lie side by side here as there, under their own names, are different ones.
            const auto [home, isNew] = homes.try_emplace(node.sourceFolder, &nodes);
            // Files of one source folder met first in /a and then in /b make it shared.
            if (home->second != &nodes || node.sourceName) shared_.try_emplace(node.sourceFolder);
        }
    }
}

bool Contents::has(const std::string& name, const FileTree::Node& file) const {
    const auto folder = file.onDisc ? shared_.end() : shared_.find(file.sourceFolder);
    return folder != shared_.end() && folder->second.contains(file.nameAtSource(name));
}

bool Contents::add(const std::string& name, const FileTree::Node& file) {
    const auto folder = file.onDisc ? shared_.end() : shared_.find(file.sourceFolder);
    return folder == shared_.end() || folder->second.insert(file.nameAtSource(name)).second;
}

void Contents::clear() {
    for (auto& [folder, files] : shared_) files.clear();
}

}  // namespace tovan::recorder
