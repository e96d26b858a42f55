#include "outside/recorder/data/iso_import.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <map>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "platform/base/time.h"

namespace tovan::recorder {

namespace {

/// Units are slow with single blocks, and folders are read in small steps here and there.
class CachedBlocks {
  public:
    CachedBlocks(DiscReader& reader, const Track& track) : reader_(reader), track_(track) {}

    void read(std::uint32_t block, std::uint8_t* into) {
        const std::uint32_t group = block / kGroup;
        auto found = groups_.find(group);
        if (found == groups_.end()) {
            if (groups_.size() >= kMostGroups) groups_.clear();
            found = groups_.emplace(group, load(group * kGroup)).first;
        }
        const std::size_t at = block % kGroup * kDataBlock;
        if (at >= found->second.size()) throw Failure::whileReading(Result::readFailed);
        std::memcpy(into, &found->second[at], kDataBlock);
    }

  private:
    static constexpr std::uint32_t kGroup = 32;
    static constexpr std::size_t kMostGroups = 256;

    std::vector<std::byte> load(std::uint32_t first) {
        const std::uint32_t end = std::max(track_.end(), first + 1);
        std::vector<std::byte> blocks(std::min(kGroup, end - first) * kDataBlock);
        reader_.read(track_, first, blocks);
        return blocks;
    }

    DiscReader& reader_;
    Track track_;
    std::map<std::uint32_t, std::vector<std::byte>> groups_;
};

CachedBlocks& of(IsoDataSource* source) {
    return *static_cast<CachedBlocks*>(source->data);
}

int succeed(IsoDataSource*) {
    return 1;
}

int readBlock(IsoDataSource* source, std::uint32_t block, std::uint8_t* into) {
    try {
        of(source).read(block, into);
        return 1;
    } catch (const std::exception&) {
        return ISO_DATA_SOURCE_FAILURE;
    }
}

void release(IsoDataSource* source) {
    delete &of(source);
}

void fillFolder(IsoDir* folder, const std::string& path, FileTree& tree) {
    IsoDirIter* raw = nullptr;
    checkIso(iso_dir_get_children(folder, &raw), Result::importFailed);
    const std::unique_ptr<IsoDirIter, Releases<iso_dir_iter_free>> children(raw);
    IsoNode* node = nullptr;
    while (iso_dir_iter_next(children.get(), &node) == 1) {
        const std::string name = path + "/" + iso_node_get_name(node);
        const std::uint64_t time = fromUnixTime(iso_node_get_mtime(node));
        const IsoNodeType type = iso_node_get_type(node);
        if (type == LIBISO_DIR) {
            tree.addFolder(name, 0, time);
            fillFolder(reinterpret_cast<IsoDir*>(node), name, tree);
        } else {
            const off_t size =
                type == LIBISO_FILE ? iso_file_get_size(reinterpret_cast<IsoFile*>(node)) : 0;
            tree.addFile(name, name, static_cast<std::uint64_t>(size), time, 0, true);
        }
    }
}

}  // namespace

IsoImagePointer importSession(DiscReader& reader, const Track& session) {
    startIsoLibrary();
    IsoImage* image = nullptr;
    checkIso(iso_image_new("", &image), Result::importFailed);
    IsoImagePointer owned(image);

    auto* const source = static_cast<IsoDataSource*>(std::calloc(1, sizeof(IsoDataSource)));
    if (!source) throw std::bad_alloc();
    source->refcount = 1;
    source->open = succeed;
    source->close = succeed;
    source->read_block = readBlock;
    source->free_data = release;
    source->data = new CachedBlocks(reader, session);
    const std::unique_ptr<IsoDataSource, Releases<iso_data_source_unref>> ownedSource(source);

    IsoReadOpts* options = nullptr;
    checkIso(iso_read_opts_new(&options, 0), Result::importFailed);
    const std::unique_ptr<IsoReadOpts, Releases<iso_read_opts_free>> ownedOptions(options);
    iso_read_opts_set_start_block(options, session.start);
    iso_read_opts_set_no_aaip(options, 1);
    iso_read_opts_set_no_md5(options, 1);
    checkIso(iso_image_import(image, source, options, nullptr), Result::importFailed);
    return owned;
}

void fillTree(IsoImage* image, FileTree& tree) {
    fillFolder(iso_image_get_root(image), "", tree);
}

}  // namespace tovan::recorder
