#include "outside/recorder/data/image_tree.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <unordered_map>
#include <vector>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/origin.h"
#include "outside/recorder/data/sources.h"
#include "platform/base/time.h"

namespace tovan::recorder {

namespace {

constexpr int kHiddenButWritten = LIBISO_HIDE_ON_RR | LIBISO_HIDE_ON_JOLIET | LIBISO_HIDE_BUT_WRITE;

/// What a disk is asked for while a tree is built. It may sleep, or never answer, and trees of
/// other disks go on meanwhile.
template <class Question>
auto askDisk(Question question) {
    const IsoTurn others(false);
    return question();
}

/// El Torito emulates floppies of three sizes. Nobody fills an image up to the oldest.
std::size_t floppySizeFor(std::uint64_t size) {
    constexpr std::size_t k120 = 1'228'800, k144 = 1'474'560, k288 = 2'949'120;
    if (size > k288) throw Failure(Result::notPossible, "larger than a floppy");
    return size == k120 ? k120 : size <= k144 ? k144 : k288;
}

IsoStream* newFloppyStream(const SourceFile& source) {
    const std::size_t size = floppySizeFor(source.size);
    Owned<unsigned char, std::free> bytes(static_cast<unsigned char*>(std::calloc(size, 1)));
    if (!bytes) throw std::bad_alloc();
    const auto content = std::as_writable_bytes(std::span(bytes.get(), source.size));
    askDisk([&] { HostFile::open(source.path).read(0, content); });
    IsoStream* stream = nullptr;
    checkIso(iso_memory_stream_new(bytes.release(), size, &stream), Result::invalid);
    return stream;
}

/// Puts the tree into the library's own. Its folders are lists in the order of names, searched from
/// the front, so entries go in from the last to the first.
class TreeBuilder {
  public:
    TreeBuilder(const FileTree& tree, IsoImage* image, SourceFiles& files, bool timeOfRecording,
                std::stop_token stop)
        : tree_(tree),
          image_(image),
          files_(files),
          now_(timeOfRecording ? std::time(nullptr) : 0),
          stop_(std::move(stop)) {}
    ~TreeBuilder() {
        for (const auto& [path, node] : old_) iso_node_unref(node);
    }

    ReplacedFiles build() {
        IsoDir* const root = iso_image_get_root(image_);
        const std::vector<IsoNode*> bootFiles = visibleBootFiles();
        lookAtFiles();
        takeOldFiles(root, "");
        addAll(root, tree_.root());
        if (!missing_.empty() && !hasAny_)
            throw askDisk(
                [&] { return readingFailure(originOf(missing_.front()), Result::fileMissing); });
        for (const std::string& path : missing_) files_.noteChange(path);
        // A disc no longer starts a computer once the user has removed what it started.
        if (!std::ranges::all_of(bootFiles, iso_node_get_parent))
            iso_image_remove_boot_image(image_);
        if (tree_.boot().media != BootMedia::none) addBoot(tree_.boot());
        return std::move(replaced_);
    }

  private:
    static void collect(const FileTree::Nodes& nodes, std::vector<Source>& sources) {
        for (const auto& [name, node] : nodes) {
            if (node.isFolder())
                collect(*node.children, sources);
            else if (!node.onDisc && !node.isLink())
                sources.push_back({node.sourceFolder, &node.nameAtSource(name)});
        }
    }

    void lookAtFiles() {
        std::vector<Source> sources;
        collect(tree_.root(), sources);
        facts_ = askDisk([&] {
            return lookAtAll(sources, files_.looks(),
                             [this](std::uint32_t) { return !stop_.stop_requested(); });
        });
    }

    /// Files of the earlier session are taken out of its folders, to be put where the tree has
    /// them.
    void takeOldFiles(IsoDir* folder, const std::string& path) {
        IsoDirIter* raw = nullptr;
        checkIso(iso_dir_get_children(folder, &raw), Result::importFailed);
        const Owned<IsoDirIter, iso_dir_iter_free> children(raw);
        IsoNode* node = nullptr;
        while (iso_dir_iter_next(raw, &node) == 1) {
            const std::string name = path + "/" + iso_node_get_name(node);
            if (iso_node_get_type(node) == LIBISO_DIR) {
                takeOldFiles(reinterpret_cast<IsoDir*>(node), name);
                iso_dir_iter_remove(raw);
            } else {
                iso_dir_iter_take(raw);
                old_.emplace(name, node);
            }
        }
    }

    void addAll(IsoDir* folder, const FileTree::Nodes& nodes) {
        for (auto entry = nodes.rbegin(); entry != nodes.rend(); ++entry) {
            if (stop_.stop_requested()) throw Failure(Result::cancelled);
            const auto& [name, node] = *entry;
            if (node.isFolder())
                addAll(addFolder(folder, name, node), *node.children);
            else if (node.onDisc)
                addOld(folder, name, node);
            else if (node.isLink())
                addLink(folder, name, node);
            else
                addFile(folder, name, node);
        }
    }

    void setTime(IsoNode* node, std::int64_t time) const {
        // ISO 9660 counts the years from 1900 in one byte.
        constexpr std::int64_t kEarliest = -2'208'902'400, kLatest = 5'869'497'599;
        time = now_ ? now_ : std::clamp(time, kEarliest, kLatest);
        iso_node_set_mtime(node, time);
        iso_node_set_ctime(node, time);
        iso_node_set_atime(node, time);
    }

    IsoDir* addFolder(IsoDir* parent, const std::string& name, const FileTree::Node& node) {
        IsoDir* folder = nullptr;
        checkIso(iso_tree_add_new_dir(parent, name.c_str(), &folder), Result::nameInvalid);
        auto* const made = reinterpret_cast<IsoNode*>(folder);
        iso_node_set_permissions(made, 0555);
        // A folder that was made for the disc has no time of its own.
        setTime(made, node.lastWrite ? toUnixTime(node.lastWrite) : std::time(nullptr));
        return folder;
    }

    /// Only Rock Ridge has links; the other trees of the disc leave them out.
    void addLink(IsoDir* parent, const std::string& name, const FileTree::Node& node) {
        std::error_code failed;
        const std::string text =
            askDisk([&] { return std::filesystem::read_symlink(node.source(name), failed); });
        if (failed) return leaveOut(parent, name, node);
        IsoSymlink* link = nullptr;
        checkIso(iso_tree_add_new_symlink(parent, name.c_str(), text.c_str(), &link),
                 Result::nameInvalid);
        auto* const made = reinterpret_cast<IsoNode*>(link);
        iso_node_set_permissions(made, 0777);
        setTime(made, toUnixTime(node.lastWrite));
        hasAny_ = true;
    }

    IsoNodePointer takeOld(const std::string& name, const FileTree::Node& node) {
        const auto found = old_.find(node.source(name));
        if (found == old_.end()) throw Failure(Result::importFailed, name);
        IsoNodePointer old(found->second);
        old_.erase(found);
        if (name != iso_node_get_name(old.get()))
            checkIso(iso_node_set_name(old.get(), name.c_str()), Result::nameInvalid);
        return old;
    }

    void addOld(IsoDir* parent, const std::string& name, const FileTree::Node& node) {
        auto old = takeOld(name, node);
        checkIso(iso_dir_add_node(parent, old.get(), ISO_REPLACE_NEVER), Result::importFailed);
        old.release();
    }

    IsoFile* addFile(IsoDir* parent, const std::string& name, const SourceFile& source,
                     IsoStream* stream) {
        IsoFile* file = nullptr;
        checkIso(iso_tree_add_new_file(parent, name.c_str(), stream, &file), Result::nameInvalid);
        auto* const made = reinterpret_cast<IsoNode*>(file);
        iso_node_set_permissions(made, source.executable ? 0555 : 0444);
        setTime(made, source.modified / 1'000'000'000);
        return file;
    }

    void addFile(IsoDir* parent, const std::string& name, const FileTree::Node& node) {
        std::optional<FileFacts> facts = facts_.back();
        facts_.pop_back();
        const std::string path = node.source(name);
        // The first look passes over long paths.
        if (!facts) facts = askDisk([&] { return factsOf(AT_FDCWD, path); });
        if (!facts) return leaveOut(parent, name, node);
        const SourceFile source{*facts, path, node.isMadeForDisc()};
        IsoFile* const file = addFile(parent, name, source, newFileStream(source, files_));
        const FileTree::Node* const old = oldOf(node);
        if (old && !old->isFolder())
            replaced_.emplace(reinterpret_cast<IsoNode*>(file), takeOld(name, *old));
        hasAny_ = true;
    }

    /// What an earlier session has recorded under the name of a node.
    static const FileTree::Node* oldOf(const FileTree::Node& node) {
        const FileTree::Node* old = &node;
        while (old && !old->onDisc) old = old->replaced.get();
        return old;
    }

    /// Programs remove files and folders of their own at any time, also while a user is still being
    /// asked about others. But all that was on a disk goes when it is unplugged.
    void leaveOut(IsoDir* parent, const std::string& name, const FileTree::Node& node) {
        const std::string path = node.source(name);
        const Origin origin{path, tree_.diskOf(node)};
        if (askDisk([&] { return isDiskGone(origin); }))
            throw readingFailure(origin, Result::fileMissing);
        missing_.push_back(path);
        addBack(parent, name, node);
    }

    /// What an earlier session recorded there, without what was to be added to it since.
    void addBack(IsoDir* parent, const std::string& name, const FileTree::Node& node) {
        const FileTree::Node* const old = oldOf(node);
        if (!old) return;
        if (!old->isFolder()) return addOld(parent, name, *old);
        IsoDir* const folder = addFolder(parent, name, *old);
        for (auto entry = old->children->rbegin(); entry != old->children->rend(); ++entry)
            addBack(folder, entry->first, entry->second);
    }

    /// Of an earlier session. Hidden ones are in no folder, and nobody can remove them.
    std::vector<IsoNode*> visibleBootFiles() const {
        IsoFile* file = nullptr;
        IsoBoot* catalog = nullptr;
        if (iso_image_get_boot_image(image_, nullptr, &file, &catalog) != 1) return {};
        std::vector nodes{reinterpret_cast<IsoNode*>(file), reinterpret_cast<IsoNode*>(catalog)};
        std::erase_if(nodes, [](IsoNode* node) { return !node || !iso_node_get_parent(node); });
        return nodes;
    }

    /// For a hidden file in the root, where the user's own may have any name.
    std::string freePath(std::string path) const {
        while (iso_tree_path_to_node(image_, path.c_str(), nullptr) == 1) path += '_';
        return path;
    }

    void addBoot(const FileTree::Boot& boot) {
        // That of an earlier session gives way.
        iso_image_remove_boot_image(image_);
        const std::string image = freePath("/boot.img");
        const std::string catalog = freePath("/boot.cat");
        SourceFile source = askDisk([&] { return lookAt(boot.image); });
        source.isOfDisc = true;
        const std::uint64_t sectors = (source.size + 511) / 512;
        const bool floppy =
            boot.media == BootMedia::floppy144 || boot.media == BootMedia::floppy288;
        IsoFile* const file =
            addFile(iso_image_get_root(image_), image.substr(1), source,
                    floppy ? newFloppyStream(source) : newFileStream(source, files_));
        iso_node_set_hidden(reinterpret_cast<IsoNode*>(file), kHiddenButWritten);

        const eltorito_boot_media_type type = floppy ? ELTORITO_FLOPPY_EMUL
                                              : boot.media == BootMedia::hardDisk
                                                  ? ELTORITO_HARD_DISC_EMUL
                                                  : ELTORITO_NO_EMUL;
        ElToritoBootImage* made = nullptr;
        checkIso(iso_image_set_boot_image(image_, image.c_str(), type, catalog.c_str(), &made),
                 Result::invalid);
        iso_image_set_boot_catalog_hidden(image_, kHiddenButWritten);
        el_torito_set_load_seg(made, static_cast<short>(boot.loadSegment));
        if (type == ELTORITO_NO_EMUL)
            el_torito_set_load_size(
                made, static_cast<short>(boot.sectors ? boot.sectors
                                                      : std::min<std::uint64_t>(sectors, 0xFFFF)));
    }

    const FileTree& tree_;
    IsoImage* image_;
    SourceFiles& files_;
    std::time_t now_;
    std::stop_token stop_;
    /// Of the files that are still to go in, in the order of their paths.
    std::vector<std::optional<FileFacts>> facts_;
    std::vector<std::string> missing_;
    /// Whether anything of the host is there.
    bool hasAny_ = false;
    std::unordered_map<std::string, IsoNode*> old_;
    ReplacedFiles replaced_;
};

}  // namespace

ReplacedFiles addTree(IsoImage* image, const FileTree& tree, SourceFiles& files,
                      bool timeOfRecording, const std::stop_token& stop) {
    return TreeBuilder(tree, image, files, timeOfRecording, stop).build();
}

}  // namespace tovan::recorder
