/*
 * Keeps what is to go on a disc as a tree in which each folder owns a sorted map from names to
 * nodes. A change cuts the path at its last slash, walks from the root to the folder above, and
 * works on that folder's map. Successful changes raise revision_; replace leaves that to the
 * function it is given. Nodes share the paths of their source folders through pointers into
 * sourceFolders_, so a node must not be moved to another tree as it is.
 */
#include "outside/recorder/data/file_tree.h"

#include <algorithm>

#include "outside/recorder/base/host_file.h"
#include "platform/system/folders.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kLongestName = 255;

struct Split {
    std::string_view folder;
    std::string_view name;
};

// "/a/b" gives "/a" and "b", and "/a/" gives "/a" and an empty name. Without a slash the folder is
// empty, which means the root. Both are views into the path and must not outlive it.
Split split(std::string_view path) {
    const std::size_t slash = path.rfind('/');
    if (slash == std::string_view::npos) return {{}, path};
    return {path.substr(0, slash), path.substr(slash + 1)};
}

}  // namespace

// A node does not know its own name, so the caller hands it in. The slash that split took away is
// put back: "/b" has an empty folder and comes out as "/b" again.
std::string FileTree::Node::source(const std::string& name) const {
    return sourceFolder ? *sourceFolder + "/" + nameAtSource(name) : "";
}

bool FileTree::Node::isLink() const {
    return !isFolder() && attributes & FILE_ATTRIBUTE_REPARSE_POINT;
}

FileTree::FileTree() {
    // The walks use the root's children without a check, so they must exist from the start.
    root_.children = std::make_unique<Nodes>();
}

FileTree FileTree::copy() const {
    FileTree made;
    // With their disks, so that nobody looks there again.
    made.sourceFolders_ = sourceFolders_;
    // Called on the new tree, so that the copied nodes point into its own sourceFolders_.
    made.copyInto(*made.root_.children, root());
    made.boot_ = boot_;
    made.revision_ = revision_;
    return made;
}

FileTree::Node FileTree::copyOf(const Node& node) {
    Node made{.size = node.size,
              .lastWrite = node.lastWrite,
              .block = node.block,
              .attributes = node.attributes,
              .onDisc = node.onDisc};
    // The other node's pointer would dangle once its tree is gone.
    if (node.sourceFolder) made.sourceFolder = sourceFolder(*node.sourceFolder, node.onDisc);
    if (node.sourceName) made.sourceName = std::make_unique<std::string>(*node.sourceName);
    if (node.replaced) made.replaced = std::make_unique<Node>(copyOf(*node.replaced));
    if (node.isFolder()) {
        made.children = std::make_unique<Nodes>();
        copyInto(*made.children, *node.children);
    }
    return made;
}

void FileTree::copyInto(Nodes& copies, const Nodes& nodes) {
    // They come in the order of the map, so each belongs at the end and the hint spares a search.
    for (const auto& [name, node] : nodes) copies.emplace_hint(copies.end(), name, copyOf(node));
}

Result FileTree::checkName(std::string_view name) {
    // Rock Ridge takes what the host takes.
    const auto forbidden = [](char c) { return c == '\0' || c == '/'; };
    if (name.empty() || name == "." || name == ".." || std::ranges::any_of(name, forbidden))
        return Result::nameInvalid;
    // Counted in bytes: 128 letters of two bytes each are too long.
    return name.size() > kLongestName ? Result::nameTooLong : Result::done;
}

// Extra slashes do not matter: "/a//b/" and "a/b" lead to the same folder. Null if a part of the
// path is a file, or is missing and cannot be made. Folders made before a later part fails stay in
// the tree.
FileTree::Node* FileTree::folder(std::string_view path, bool make) {
    Node* node = &root_;
    while (!path.empty()) {
        path.remove_prefix(std::min(path.find_first_not_of('/'), path.size()));
        if (path.empty()) break;
        const std::string_view name = path.substr(0, path.find('/'));
        path.remove_prefix(name.size());
        auto found = node->children->find(name);
        if (found == node->children->end()) {
            if (!make || checkName(name) != Result::done) return nullptr;
            Node made;
            made.children = std::make_unique<Nodes>();
            found = node->children->emplace(name, std::move(made)).first;
            ++revision_;
        }
        if (!found->second.isFolder()) return nullptr;
        node = &found->second;
    }
    return node;
}

Result FileTree::add(std::string_view path, Node node) {
    const auto [above, name] = split(path);
    if (const Result check = checkName(name); check != Result::done) return check;
    Node* const parent = folder(above, true);
    if (!parent) return Result::nameInvalid;
    // An entry that is there already is left as it is; replace is the way to put another in its
    // place.
    if (!parent->children->emplace(name, std::move(node)).second) return Result::exists;
    ++revision_;
    return Result::done;
}

Result FileTree::addFolder(std::string_view path, std::uint32_t attributes, std::uint64_t lastWrite,
                           std::string_view source, bool onDisc) {
    // onDisc has to be set before setSource, which goes by it when it decides whether to look for
    // the disk.
    Node node{.onDisc = onDisc};
    if (!source.empty()) setSource(node, path, source);
    node.children = std::make_unique<Nodes>();
    node.attributes = static_cast<std::uint16_t>(attributes);
    node.lastWrite = lastWrite;
    return add(path, std::move(node));
}

// Nodes keep the returned pointer, so entries of sourceFolders_ must stay where they are.
const std::string* FileTree::sourceFolder(std::string_view path, bool onDisc) {
    if (!lastSourceFolder_ || lastSourceFolder_->first != path)
        lastSourceFolder_ = &*sourceFolders_.try_emplace(std::string(path)).first;
    auto& [folder, disk] = *lastSourceFolder_;
    // A folder first named by the disc has no disk yet; it is looked up when a file of the host
    // comes from it.
    if (!disk && !onDisc) disk = diskWith(folder);
    return &folder;
}

void FileTree::setSource(Node& node, std::string_view path, std::string_view source) {
    const auto [folder, name] = split(source);
    node.sourceFolder = sourceFolder(folder, node.onDisc);
    // Stored only where it differs from the name in the tree: "/x/a" added as "/a" needs none.
    if (name != split(path).name) node.sourceName = std::make_unique<std::string>(name);
}

Result FileTree::addFile(std::string_view path, const std::string& source, std::uint64_t size,
                         std::uint64_t lastWrite, std::uint32_t attributes) {
    return addFile(path, source,
                   {.size = size,
                    .lastWrite = lastWrite,
                    .attributes = static_cast<std::uint16_t>(attributes)});
}

Result FileTree::addFile(std::string_view path, std::string_view source, Node node) {
    setSource(node, path, source);
    return add(path, std::move(node));
}

// Takes the old entry out so that `add` finds the name free, and puts it back if `add` fails. On
// success `add` must have left an entry at this very path, as it is looked up without a check.
Result FileTree::replace(std::string_view path, const std::function<Result()>& add) {
    const auto [above, name] = split(path);
    Node* const parent = folder(above, false);
    const auto found = parent ? parent->children->find(name) : Nodes::iterator();
    if (!parent || found == parent->children->end()) return add();
    auto before = parent->children->extract(found);
    const Result result = add();
    if (result != Result::done) {
        parent->children->insert(std::move(before));
        return result;
    }
    Node& old = before.mapped();
    // Only what is on the disc is worth bringing back. If a disc's file gives way to one of the
    // host and that to another, the last still holds the disc's own.
    parent->children->find(name)->second.replaced =
        old.onDisc ? std::make_unique<Node>(std::move(old)) : std::move(old.replaced);
    return result;
}

Result FileTree::rename(std::string_view path, std::string_view newName) {
    if (const Result check = checkName(newName); check != Result::done) return check;
    const auto [above, name] = split(path);
    Node* const parent = folder(above, false);
    if (!parent) return Result::notFound;
    Nodes& nodes = *parent->children;
    const auto found = nodes.find(name);
    if (found == nodes.end()) return Result::notFound;
    // Otherwise the entry would be in its own way and give `exists`.
    if (found->first == newName) return Result::done;
    if (nodes.contains(newName)) return Result::exists;
    auto entry = nodes.extract(found);
    Node& node = entry.mapped();
    // Until now the key was also the name at the source. It must be saved before the key changes,
    // or source() would lead to a file called newName.
    if (node.sourceFolder && !node.sourceName)
        node.sourceName = std::make_unique<std::string>(entry.key());
    // What the node had replaced returns under the old name, which the key still holds here.
    if (const auto replaced = std::move(node.replaced))
        nodes.emplace(entry.key(), std::move(*replaced));
    entry.key() = newName;
    nodes.insert(std::move(entry));
    ++revision_;
    return Result::done;
}

Result FileTree::remove(std::string_view path) {
    const auto [above, name] = split(path);
    Node* const parent = folder(above, false);
    if (!parent) return Result::notFound;
    // The path was empty or ended in a slash: the folder stays and loses its contents, so "/"
    // empties the whole tree.
    if (name.empty()) {
        parent->children->clear();
    } else {
        const auto found = parent->children->find(name);
        if (found == parent->children->end()) return Result::notFound;
        // It belongs to the node that is about to be overwritten or erased, so it is taken out
        // first. The disc's own entry then shows again, and a second call can remove that.
        const auto replaced = std::move(found->second.replaced);
        if (replaced)
            found->second = std::move(*replaced);
        else
            parent->children->erase(found);
    }
    ++revision_;
    return Result::done;
}

// Null for the root too: its name is empty, and checkName lets no entry have such a name.
const FileTree::Entry* FileTree::find(std::string_view path) const {
    const auto [above, name] = split(path);
    // Without `make`, folder changes nothing, so the tree stays as const promises.
    Node* const parent = const_cast<FileTree*>(this)->folder(above, false);
    if (!parent) return nullptr;
    const auto found = parent->children->find(name);
    return found == parent->children->end() ? nullptr : &*found;
}

// Steps through a folder by name: an empty one gives the first entry, and each name the next,
// until null. The name itself need not be there any more, so entries may be removed on the way.
const FileTree::Entry* FileTree::after(std::string_view path, std::string_view name) const {
    Node* const node = const_cast<FileTree*>(this)->folder(path, false);
    if (!node) return nullptr;
    const auto next = node->children->upper_bound(name);
    return next == node->children->end() ? nullptr : &*next;
}

void FileTree::setBoot(Boot boot) {
    boot_ = std::move(boot);
    ++revision_;
}

}  // namespace tovan::recorder
