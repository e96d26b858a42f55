#include "outside/recorder/data/iso_import.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <map>
#include <ranges>
#include <unordered_map>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "platform/base/time.h"
#include "platform/system/folders.h"

namespace tovan::recorder {

namespace {

/// Whether a block holds entries of a folder. Each begins with its place and size, in both orders
/// of bytes.
bool isOfFolder(std::span<const std::byte> block) {
    constexpr std::size_t kPlaceAt = 2, kSizeAt = 10, kNumber = 4;
    const auto isMirrored = [&](std::size_t at) {
        const auto number = block.subspan(at, kNumber);
        return std::ranges::equal(number,
                                  block.subspan(at + kNumber, kNumber) | std::views::reverse);
    };
    return block[0] != std::byte{} && isMirrored(kPlaceAt) && isMirrored(kSizeAt);
}

/// Units are slow with single blocks, and folders are read in small steps here and there.
class CachedBlocks {
  public:
    CachedBlocks(DiscReader& reader, const Track& track) : reader_(reader), track_(track) {}

    /// The library takes a folder that it cannot read for an empty one.
    void throwIfFailed() const {
        if (isEndless_) throw EndlessFolders();
        if (failed_) throw Failure(Result::importFailed, "a folder cannot be read");
    }

    bool read(std::uint32_t block, std::uint8_t* into) {
        try {
            if (failed_ || isEndless_) return false;
            const std::span<const std::byte> found = find(block);
            isEndless_ = ++reads_[block] > (isOfFolder(found) ? kMostReadsOfFolder : kMostReads) ||
                         stackUsed() > kMostStack;
            std::memcpy(into, found.data(), kDataBlock);
        } catch (const std::exception&) {
            failed_ = true;
        }
        return !failed_ && !isEndless_;
    }

  private:
    static constexpr std::uint32_t kGroup = 32;
    /// A Rock Ridge continuation area is read once for each entry in it: 73 times at most.
    static constexpr int kMostReads = 256;
    /// Folders are read up to three times. One that others share, or that holds one of those above
    /// it, makes millions of files of a few blocks.
    static constexpr int kMostReadsOfFolder = 5;
    /// The library calls itself for each folder within a folder. This is enough for some 400.
    static constexpr std::ptrdiff_t kMostStack = 128 << 10;
    static constexpr std::size_t kMostGroups = 256;

    /// Since this was made.
    std::ptrdiff_t stackUsed() const {
        return std::abs(stack_ - static_cast<const char*>(__builtin_frame_address(0)));
    }

    std::span<const std::byte> find(std::uint32_t block) {
        const std::uint32_t group = block / kGroup;
        auto found = groups_.find(group);
        if (found == groups_.end()) {
            if (groups_.size() >= kMostGroups) groups_.clear();
            found = groups_.emplace(group, load(group * kGroup)).first;
        }
        const std::size_t at = block % kGroup * kDataBlock;
        if (at < found->second.size()) return std::span(found->second).subspan(at);
        single_ = {};
        // The library reads one block beyond each folder.
        if (block != track_.end()) reader_.read(track_, block, single_);
        return single_;
    }

    /// Empty when a block of the group cannot be read, as between sessions.
    std::vector<std::byte> load(std::uint32_t first) try {
        std::vector<std::byte> blocks(
            std::min(kGroup, track_.end() - std::min(track_.end(), first)) * kDataBlock);
        reader_.read(track_, first, blocks);
        return blocks;
    } catch (const Failure&) {
        return {};
    }

    DiscReader& reader_;
    Track track_;
    std::map<std::uint32_t, std::vector<std::byte>> groups_;
    std::unordered_map<std::uint32_t, int> reads_;
    std::array<std::byte, kDataBlock> single_{};
    const char* const stack_ = static_cast<const char*>(__builtin_frame_address(0));
    bool failed_ = false;
    bool isEndless_ = false;
};

CachedBlocks& of(IsoDataSource* source) {
    return *static_cast<CachedBlocks*>(source->data);
}

int succeed(IsoDataSource*) {
    return 1;
}

int readBlock(IsoDataSource* source, std::uint32_t block, std::uint8_t* into) {
    const IsoTurn paused(false);
    return of(source).read(block, into) ? 1 : static_cast<int>(ISO_DATA_SOURCE_FAILURE);
}

void release(IsoDataSource* source) {
    delete &of(source);
}

/// Calls `visit` with each node below a folder and its path; folders come before what they hold.
void walk(IsoDir* folder, const std::string& path, const auto& visit) {
    const IsoTurn turn;
    IsoDirIter* raw = nullptr;
    checkIso(iso_dir_get_children(folder, &raw), Result::importFailed);
    const Owned<IsoDirIter, iso_dir_iter_free> children(raw);
    IsoNode* node = nullptr;
    while (iso_dir_iter_next(children.get(), &node) == 1) {
        const std::string name = path + "/" + iso_node_get_name(node);
        visit(node, name);
        if (iso_node_get_type(node) == LIBISO_DIR)
            walk(reinterpret_cast<IsoDir*>(node), name, visit);
    }
}

std::vector<Extent> extentsOf(IsoFile* file) {
    int count = 0;
    iso_file_section* sections = nullptr;
    checkIso(iso_file_get_old_image_sections(file, &count, &sections, 0), Result::importFailed);
    const Owned<iso_file_section, std::free> owned(sections);
    std::vector<Extent> extents;
    for (const auto [block, size] : std::span(sections, count))
        if (size > 0) extents.push_back({block, block + (size + kDataBlock - 1) / kDataBlock});
    return extents;
}

bool isWhole(const std::vector<Extent>& file, const Disc& disc) {
    return std::ranges::all_of(file, [&](Extent part) {
        return std::ranges::any_of(disc.tracks, [&](const Track& track) {
            return track.start <= part.first && part.end <= track.end();
        });
    });
}

Result addNode(IsoNode* node, const std::string& path, const Disc& disc, FileTree& tree) {
    const std::uint64_t time = fromUnixTime(iso_node_get_mtime(node));
    const IsoNodeType type = iso_node_get_type(node);
    if (type == LIBISO_DIR) return tree.addFolder(path, 0, time, {}, true);
    if (type == LIBISO_SYMLINK) {
        const std::string_view to = iso_symlink_get_dest(reinterpret_cast<IsoSymlink*>(node));
        return tree.addFile(path, path,
                            {.size = to.size(),
                             .lastWrite = time,
                             .attributes = FILE_ATTRIBUTE_REPARSE_POINT,
                             .onDisc = true});
    }
    if (type != LIBISO_FILE) return tree.addFile(path, path, {.lastWrite = time, .onDisc = true});
    auto* const file = reinterpret_cast<IsoFile*>(node);
    const std::vector<Extent> extents = extentsOf(file);
    if (!isWhole(extents, disc)) return Result::done;
    const auto size = static_cast<std::uint64_t>(iso_file_get_size(file));
    const std::uint64_t block = extents.empty() ? 0 : extents.front().first;
    return tree.addFile(path, path,
                        {.size = size,
                         .lastWrite = time,
                         .block = static_cast<std::uint32_t>(block),
                         .onDisc = true});
}

}  // namespace

IsoImagePointer importSession(DiscReader& reader, const Track& session) {
    IsoImagePointer image = newIsoImage(Result::importFailed);

    auto* const source = static_cast<IsoDataSource*>(std::calloc(1, sizeof(IsoDataSource)));
    if (!source) throw std::bad_alloc();
    source->refcount = 1;
    source->open = succeed;
    source->close = succeed;
    source->read_block = readBlock;
    source->free_data = release;
    source->data = new CachedBlocks(reader, session);
    const Owned<IsoDataSource, iso_data_source_unref> ownedSource(source);

    IsoReadOpts* options = nullptr;
    checkIso(iso_read_opts_new(&options, 0), Result::importFailed);
    const Owned<IsoReadOpts, iso_read_opts_free> ownedOptions(options);
    iso_read_opts_set_start_block(options, session.start);
    iso_read_opts_set_no_aaip(options, 1);
    iso_read_opts_set_no_md5(options, 1);
    const IsoTurn turn;
    const int imported = iso_image_import(image.get(), source, options, nullptr);
    of(source).throwIfFailed();
    checkIso(imported, Result::importFailed);
    return image;
}

void visitNodes(IsoImage* image, const std::function<void(IsoNode*, const std::string&)>& visit) {
    walk(iso_image_get_root(image), "", visit);
}

void fillTree(IsoImage* image, const Disc& disc, const BrokenFiles& broken, FileTree& tree) {
    walk(iso_image_get_root(image), "", [&](IsoNode* node, const std::string& path) {
        if (iso_node_get_type(node) == LIBISO_FILE &&
            broken.contains(reinterpret_cast<IsoFile*>(node), path))
            return;
        // What is not in the tree would be gone from the next session.
        if (addNode(node, path, disc, tree) != Result::done)
            throw Failure(Result::importFailed, path);
    });
}

std::vector<Extent> fileExtents(IsoImage* image) {
    std::vector<Extent> extents;
    // A hidden boot image is in no folder, and its size is the library's guess.
    IsoFile* boot = nullptr;
    if (iso_image_get_boot_image(image, nullptr, &boot, nullptr) == 1 && boot) {
        extents = extentsOf(boot);
        for (Extent& each : extents) each.end = each.first + 1;
    }
    walk(iso_image_get_root(image), "", [&](IsoNode* node, const std::string&) {
        if (iso_node_get_type(node) != LIBISO_FILE) return;
        std::ranges::copy(extentsOf(reinterpret_cast<IsoFile*>(node)), std::back_inserter(extents));
    });
    return extents;
}

}  // namespace tovan::recorder
