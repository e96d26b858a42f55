/*
 * Turns a file tree into the blocks of a data track with libisofs, and can mend the track's
 * folders afterwards. Parts builds the image, starts the library's burn source and hands out its
 * blocks strictly in order, noting files that break on the way. recording() wraps these blocks as
 * one track and binds mended() to the same Parts, which thus outlives the reading. Once the track
 * is written, mended() imports it, takes the broken files from its folders and gives a second
 * recording for the first blocks alone.
 */
#include "outside/recorder/data/data_image.h"

#include <malloc.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/trace.h"
#include "outside/recorder/data/broken_files.h"
#include "outside/recorder/data/image_tree.h"
#include "outside/recorder/data/iso_import.h"
#include "outside/recorder/data/volume_head.h"
#include "platform/base/text.h"
#include "platform/base/text_boundaries.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kBufferedBlocks = 4096;

/// A volume descriptor (ECMA-119) has so many bytes for its texts.
constexpr std::size_t kVolumeName = 32;
constexpr std::size_t kOtherTexts = 128;

std::string fieldOf(std::u16string_view text, std::size_t bytes) {
    return toUtf8(beginningInUtf8(text, bytes));
}

void setTexts(IsoImage* image, const DataOptions& options) {
    // A disc that goes on keeps its name unless it gets another.
    const char* const before = iso_image_get_volume_id(image);
    // Copied into a string before the id is set, since before points to text that belongs to the
    // image.
    const std::string label = !options.label.empty() ? fieldOf(options.label, kVolumeName)
                              : before && before[0]  ? before
                                                     : "DISC";
    iso_image_set_volume_id(image, label.c_str());
    iso_image_set_volset_id(image, label.c_str());
    iso_image_set_publisher_id(image, fieldOf(options.publisher, kOtherTexts).c_str());
    iso_image_set_data_preparer_id(image, fieldOf(options.preparer, kOtherTexts).c_str());
    const char* const application = iso_image_get_application_id(image);
    // Looked up before the id is overwritten: without a choice in takesFiles, an image that has
    // the mark keeps it, and options.application goes unused.
    const bool tookFiles = application && application == kTakesFilesMark;
    iso_image_set_application_id(image, options.takesFiles.value_or(tookFiles)
                                            ? kTakesFilesMark.data()
                                            : fieldOf(options.application, kOtherTexts).c_str());
}

}  // namespace

// An image with the burn source that reads from it. The source cannot go back, so the blocks can
// be read once, from the first to the last.
class DataImage::Parts {
  public:
    // Needs place.disc whenever place.session is set. The files and texts have to be in the image
    // before start(), which fixes the layout; only then is there a size from which the end and the
    // place of the mark can be counted.
    Parts(const FileTree& tree, const DataOptions& options, const Place& place,
          const std::stop_token& stop, const DiskLooks& looks)
        : options_(options),
          disc_(place.disc),
          continues_(place.session.has_value()),
          created_(continues_ ? disc_->disc().fingerprint.created : 0),
          start_(place.block),
          files_(looks) {
        image_ = continues_ ? importSession(*disc_, *place.session) : newIsoImage(Result::invalid);
        {
            const IsoTurn turn;
            replaced_ = addTree(image_.get(), tree, files_, options.useMasteringDate, stop);
        }
        setTexts(image_.get(), options);
        start(place, BrokenFiles::kBlocks + place.padding);
        end_ = start_ + blocks();
        // The mark lies right before the padding: of 1000 blocks with 10 of padding, it takes 974
        // to 989.
        markAt_ = blocks() - place.padding - BrokenFiles::kBlocks;
    }
    /// Only the folders of a track that `written` has become, without the files that broke.
    Parts(const std::shared_ptr<Parts>& written, std::shared_ptr<DiscReader> disc,
          const Track& track)
        : options_(written->options_),
          disc_(std::move(disc)),
          continues_(true),
          created_(written->created_),
          start_(track.start),
          end_(written->end_),
          written_(written) {
        image_ = importSession(*disc_, track);
        // Has to come before start(), so that the new folders are laid out without these files.
        written_->takeBrokenFrom(image_.get());
        setTexts(image_.get(), options_);
        start({.block = track.start}, 0);
    }
    ~Parts() {
        // The source ends before the image and the replaced nodes, because the library's thread
        // may still be reading them until cancel() has stopped it. The struct itself is the
        // caller's to free.
        source_->cancel(source_);
        source_->free_data(source_);
        std::free(source_);
        replaced_.clear();
        image_.reset();
        // Many files leave hundreds of megabytes, which images made on other threads cannot use.
        ::malloc_trim(0);
    }

    std::uint32_t blocks() const {
        return static_cast<std::uint32_t>(source_->get_size(source_) / off_t{kDataBlock});
    }

    void read(std::span<std::byte> into) {
        auto* const bytes = reinterpret_cast<unsigned char*>(into.data());
        const int size = static_cast<int>(into.size());
        // A burn_source offers either read or read_xt, depending on its version.
        const int count = source_->read ? source_->read(source_, bytes, size)
                                        : source_->read_xt(source_, bytes, size);
        // Asked before the count is checked, so that a file's own failure is reported and not just
        // the early end that it may cause.
        files_.throwIfFailed();
        if (count != size)
            throw Failure::whileReading(Result::readFailed, "the image ends too early");
        if (markAt_ && files_.hasBroken()) putMark(into);
        // Grows only after putMark(), which takes given_ as the first block of this chunk.
        given_ += static_cast<std::uint32_t>(into.size() / kDataBlock);
        if (given_ == blocks()) waitForEnd();
    }

    /// Empty unless the session follows others on a data disc.
    std::vector<std::byte> head() const {
        if (!continues_ || start_ == 0 || disc_->disc().hasAudio()) return {};
        // start() gave head_ to the library to fill; end_ is the end of the whole track even where
        // this image has only its folders.
        return headLeadingTo(*disc_, std::as_bytes(std::span(head_)), end_);
    }
    std::uint32_t start() const { return start_; }
    SourceFiles& files() { return files_; }

  private:
    /// Whether the last file stayed the same is known only after its last block.
    void waitForEnd() const {
        while (iso_image_generator_is_running(image_.get()) == 1)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        files_.throwIfFailed();
    }

    void visitBroken(const std::function<void(IsoNode*, const std::string& path)>& visit) const {
        visitNodes(image_.get(), [&](IsoNode* node, const std::string& path) {
            if (iso_node_get_type(node) == LIBISO_FILE &&
                files_.isBroken(iso_file_get_stream(reinterpret_cast<IsoFile*>(node))))
                visit(node, path);
        });
    }

    /// By the time when the mark's blocks are read, all files have been.
    void putMark(std::span<std::byte> into) {
        // The mark may be spread over several reads. With the mark at 974 and given_ at 970, a
        // chunk of 16 blocks gets the mark's first 12 behind its own first 4, and the next read
        // gets the other 4.
        const std::uint32_t end = given_ + static_cast<std::uint32_t>(into.size() / kDataBlock);
        const std::uint32_t from = std::max(given_, markAt_);
        const std::uint32_t to = std::min(end, markAt_ + BrokenFiles::kBlocks);
        if (from >= to) return;
        BrokenFiles broken;
        visitBroken([&](IsoNode* node, const std::string& path) {
            broken.add(reinterpret_cast<IsoFile*>(node), path);
        });
        const std::vector<std::byte> mark = broken.mark();
        std::copy_n(mark.begin() + (from - markAt_) * kDataBlock, (to - from) * kDataBlock,
                    into.begin() + (from - given_) * kDataBlock);
    }

    /// What an earlier session has of them comes back.
    void takeBrokenFrom(IsoImage* image) {
        const IsoTurn turn;
        // The nodes visited are those of the written image; their paths lead to the counterparts
        // in the imported one.
        visitBroken([&](IsoNode* node, const std::string& path) {
            IsoNode* there = nullptr;
            checkIso(iso_tree_path_to_node(image, path.c_str(), &there), Result::importFailed);
            // The library answers a path that leads nowhere with 0, which is no error code, and
            // leaves the pointer null.
            if (!there) throw Failure(Result::importFailed, path);
            // Fetched first, as the node has no parent once it is removed and may be gone
            // altogether.
            IsoDir* const folder = iso_node_get_parent(there);
            checkIso(iso_node_remove(there), Result::importFailed);
            const auto old = replaced_.find(node);
            if (old == replaced_.end()) return;
            checkIso(iso_dir_add_node(folder, old->second.get(), ISO_REPLACE_NEVER),
                     Result::importFailed);
            // The folder owns the node from here on. Before the check this would lose it if adding
            // failed.
            old->second.release();
        });
    }

    // The tail is what follows the files: room for the mark and the padding in a whole track,
    // nothing for folders alone.
    void start(const Place& place, std::uint32_t tail) {
        IsoWriteOpts* raw = nullptr;
        checkIso(iso_write_opts_new(&raw, 0), Result::invalid);
        const Owned<IsoWriteOpts, iso_write_opts_free> owned(raw);
        // Only this level holds files beyond 4 GB.
        iso_write_opts_set_iso_level(raw, 3);
        iso_write_opts_set_rockridge(raw, 1);
        // Left out only when exactly kIsoLevel3 was asked for; any further flag brings Joliet in.
        iso_write_opts_set_joliet(raw, options_.fileSystems != kIsoLevel3);
        iso_write_opts_set_joliet_longer_paths(raw, 1);
        iso_write_opts_set_joliet_long_names(raw, 1);
        iso_write_opts_set_joliet_utf16(raw, 1);
        iso_write_opts_set_allow_deep_paths(raw, 1);
        iso_write_opts_set_allow_longer_paths(raw, 1);
        iso_write_opts_set_allow_lowercase(raw, (options_.fileSystems & kIsoRelaxed) != 0);
        iso_write_opts_set_relaxed_vol_atts(raw, 1);
        // Else only Rock Ridge has a file's time, and the other trees that of the recording.
        constexpr int kInAllTrees = 7;
        iso_write_opts_set_dir_rec_mtime(raw, kInAllTrees);
        iso_write_opts_set_output_charset(raw, "UTF-8");
        iso_write_opts_set_fifo_size(raw, kBufferedBlocks);
        iso_write_opts_set_tail_blocks(raw, tail);
        iso_write_opts_set_appendable(raw, continues_);
        iso_write_opts_set_ms_block(raw, place.block);
        // The library writes here what belongs at the beginning of the disc, which a session
        // further on cannot reach itself. The buffer must live as long as the source, hence a
        // member.
        if (place.block > 0) iso_write_opts_set_overwrite_buf(raw, head_.data());
        std::string noId;
        iso_write_opts_set_pvd_times(raw, created_, 0, 0, 0, noId.data());
        // With the folders, and not among the files.
        iso_image_set_boot_catalog_weight(image_.get(), 1'000'000'000);
        const IsoTurn turn;
        // From here on the library's own thread produces blocks, so all options have to be set by
        // now.
        checkIso(iso_image_create_burn_source(image_.get(), raw, &source_), Result::invalid);
    }

    const DataOptions options_;
    std::shared_ptr<DiscReader> disc_;
    bool continues_;
    /// By which the disc is known whatever is added to it. 0 for one that is created now.
    std::time_t created_;
    std::uint32_t start_;
    /// That of the track, also where this gives only its beginning.
    std::uint32_t end_ = 0;
    SourceFiles files_;
    // The image that knows which files broke and holds the nodes they replaced; null in an image
    // made from a tree.
    std::shared_ptr<Parts> written_;
    std::array<std::uint8_t, kHeadBlocks * kDataBlock> head_{};
    IsoImagePointer image_;
    ReplacedFiles replaced_;
    burn_source* source_ = nullptr;
    // Blocks handed out so far, and so the place of the next read within the image.
    std::uint32_t given_ = 0;
    /// Where the track tells of broken files; 0 for folders alone.
    std::uint32_t markAt_ = 0;
};

namespace {

/// Reads from an image that it keeps alive.
template <class Parts>
class ImageBlocks : public BlockSource {
  public:
    explicit ImageBlocks(std::shared_ptr<Parts> parts) : parts_(std::move(parts)) {}
    // The files hold a bare pointer to the job's Progress, and the image may live on in the
    // recording's mended function, so the pointer is taken back here.
    ~ImageBlocks() override { parts_->files().setProgress(nullptr); }
    void read(std::span<std::byte> into) override { parts_->read(into); }

  private:
    std::shared_ptr<Parts> parts_;
};

/// The first blocks of a track anew, and then what is there, up to the end of a chunk.
class MendedBlocks : public BlockSource {
  public:
    MendedBlocks(std::unique_ptr<BlockSource> folders, std::uint32_t count,
                 std::shared_ptr<DiscReader> disc, const Track& track)
        : folders_(std::move(folders)), left_(count), disc_(std::move(disc)), track_(track) {}

    // To be asked before the first read, since left_ shrinks with each. With chunks of 32 blocks,
    // 100 new ones make 128, or less where the track ends sooner.
    std::uint32_t total() const {
        return std::min((left_ + kChunk - 1) / kChunk * kChunk, track_.length);
    }

    void read(std::span<std::byte> into) override {
        const auto count = static_cast<std::uint32_t>(into.size() / kDataBlock);
        const std::uint32_t anew = std::min(left_, count);
        std::vector<std::byte> before(into.size());
        // The old blocks are read for the whole chunk, also where new ones replace them: they fill
        // up the rest and give the old descriptors. If 4 of 32 blocks are still to be made anew,
        // the other 28 come from the disc.
        disc_->read(track_, track_.start + done_, before);
        if (anew > 0) folders_->read(into.first(anew * kDataBlock));
        std::ranges::copy(std::span(before).subspan(anew * kDataBlock),
                          into.begin() + anew * kDataBlock);
        // The descriptors lie in the first chunk. The old ones go along because the image of the
        // folders alone is shorter than the track that the disc describes.
        if (done_ == 0 && anew > kFirstDescriptor)
            keepVolumeSizes(into.subspan(kFirstDescriptor * kDataBlock),
                            std::span(before).subspan(kFirstDescriptor * kDataBlock));
        left_ -= anew;
        done_ += count;
    }

  private:
    const std::unique_ptr<BlockSource> folders_;
    std::uint32_t left_;
    const std::shared_ptr<DiscReader> disc_;
    const Track track_;
    std::uint32_t done_ = 0;
};

// Files that lie before the track belong to earlier sessions and do not count. Without any file in
// the track, the answer is the track's end.
std::uint32_t firstFileBlock(DiscReader& disc, const Track& track) {
    std::uint64_t first = track.end();
    for (const Extent& file : fileExtents(importSession(disc, track).get()))
        if (file.first >= track.start) first = std::min(first, file.first);
    return static_cast<std::uint32_t>(first);
}

}  // namespace

DataImage::DataImage(const FileTree& tree, const DataOptions& options, const Place& place,
                     const std::stop_token& stop, const DiskLooks& looks)
    : title_(options.label), parts_(std::make_shared<Parts>(tree, options, place, stop, looks)) {}

std::uint32_t DataImage::blocks() const {
    return parts_->blocks();
}

// Gives null when nothing broke and also when mending fails, so that a track which is otherwise
// complete does not count as a failure.
std::unique_ptr<Recording> DataImage::mended(const std::shared_ptr<Parts>& written,
                                             const std::shared_ptr<DiscReader>& disc,
                                             const Track& track) try {
    if (!written->files().hasBroken()) return nullptr;
    const auto parts = std::make_shared<Parts>(written, disc, track);
    // The folders may reach up to the first file but not into it: from block 1000, 200 blocks fit
    // if that file begins at 1200, and not if it begins at 1199.
    if (track.start + parts->blocks() > firstFileBlock(*disc, track))
        throw Failure(Result::notPossible, "no room for the folders");
    auto blocks = std::make_unique<MendedBlocks>(std::make_unique<ImageBlocks<Parts>>(parts),
                                                 parts->blocks(), disc, track);
    auto recording = std::make_unique<Recording>();
    recording->start = track.start;
    recording->head = parts->head();
    NewTrack folders;
    // Asked before the blocks are moved away and before anyone reads them.
    folders.track.length = blocks->total();
    folders.blocks = std::move(blocks);
    recording->tracks.push_back(std::move(folders));
    return recording;
} catch (const Failure& failure) {
    // All other files are good, and the job names those that broke.
    traceTrouble("mending the folders", failure.what());
    return nullptr;
}

Recording DataImage::recording(Progress& progress) const {
    Recording recording;
    recording.title = title_;
    recording.start = parts_->start();
    recording.head = parts_->head();
    // Kept by address until the track's blocks are destroyed, so progress has to outlive them.
    parts_->files().setProgress(&progress);
    NewTrack track;
    track.track.length = blocks();
    track.blocks = std::make_unique<ImageBlocks<Parts>>(parts_);
    recording.tracks.push_back(std::move(track));
    recording.mended = std::bind_front(&DataImage::mended, parts_);
    return recording;
}

}  // namespace tovan::recorder
