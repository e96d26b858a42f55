#include "outside/recorder/data/data_image.h"

#include <malloc.h>

#include <array>
#include <cstdlib>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/image_tree.h"
#include "outside/recorder/data/iso_import.h"
#include "outside/recorder/data/volume_head.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kBufferedBlocks = 4096;

void setTexts(IsoImage* image, const DataOptions& options) {
    // A disc that goes on keeps its name unless it gets another.
    const char* const before = iso_image_get_volume_id(image);
    const std::string label = !options.label.empty() ? toUtf8(options.label)
                              : before && before[0]  ? before
                                                     : "DISC";
    iso_image_set_volume_id(image, label.c_str());
    iso_image_set_volset_id(image, label.c_str());
    iso_image_set_publisher_id(image, toUtf8(options.publisher).c_str());
    iso_image_set_data_preparer_id(image, toUtf8(options.preparer).c_str());
    iso_image_set_application_id(image, toUtf8(options.application).c_str());
}

}  // namespace

class DataImage::Parts {
  public:
    Parts(const FileTree& tree, const DataOptions& options, const Place& place,
          const std::stop_token& stop)
        : disc_(place.disc),
          continues_(place.session.has_value()),
          start_(place.block),
          files_(options.refusesChangedFiles) {
        image_ = continues_ ? importSession(*disc_, *place.session) : newIsoImage(Result::invalid);
        {
            const IsoTurn turn;
            addTree(image_.get(), tree, files_, options.useMasteringDate, stop);
        }
        setTexts(image_.get(), options);
        start(options, place);
    }
    ~Parts() {
        source_->cancel(source_);
        source_->free_data(source_);
        std::free(source_);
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
        const int count = source_->read ? source_->read(source_, bytes, size)
                                        : source_->read_xt(source_, bytes, size);
        files_.throwIfFailed();
        if (count != size)
            throw Failure::whileReading(Result::readFailed, "the image ends too early");
        given_ += static_cast<std::uint32_t>(into.size() / kDataBlock);
        if (given_ == blocks()) waitForEnd();
    }

    /// Empty unless the session follows others on a data disc.
    std::vector<std::byte> head() const {
        if (!continues_ || disc_->disc().hasAudio()) return {};
        return headLeadingTo(*disc_, std::as_bytes(std::span(head_)), start_ + blocks());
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

    void start(const DataOptions& options, const Place& place) {
        IsoWriteOpts* raw = nullptr;
        checkIso(iso_write_opts_new(&raw, 0), Result::invalid);
        const Owned<IsoWriteOpts, iso_write_opts_free> owned(raw);
        // Only this level holds files beyond 4 GB.
        iso_write_opts_set_iso_level(raw, 3);
        iso_write_opts_set_rockridge(raw, 1);
        iso_write_opts_set_joliet(raw, options.fileSystems != kIsoLevel3);
        iso_write_opts_set_joliet_longer_paths(raw, 1);
        iso_write_opts_set_joliet_long_names(raw, 1);
        iso_write_opts_set_joliet_utf16(raw, 1);
        iso_write_opts_set_allow_deep_paths(raw, 1);
        iso_write_opts_set_allow_longer_paths(raw, 1);
        iso_write_opts_set_allow_lowercase(raw, (options.fileSystems & kIsoRelaxed) != 0);
        iso_write_opts_set_relaxed_vol_atts(raw, 1);
        // Else only Rock Ridge has a file's time, and the other trees that of the recording.
        constexpr int kInAllTrees = 7;
        iso_write_opts_set_dir_rec_mtime(raw, kInAllTrees);
        iso_write_opts_set_output_charset(raw, "UTF-8");
        iso_write_opts_set_fifo_size(raw, kBufferedBlocks);
        iso_write_opts_set_tail_blocks(raw, place.padding);
        iso_write_opts_set_appendable(raw, continues_);
        iso_write_opts_set_ms_block(raw, place.block);
        if (place.block > 0) iso_write_opts_set_overwrite_buf(raw, head_.data());
        const IsoTurn turn;
        checkIso(iso_image_create_burn_source(image_.get(), raw, &source_), Result::invalid);
    }

    std::shared_ptr<DiscReader> disc_;
    bool continues_;
    std::uint32_t start_;
    SourceFiles files_;
    std::array<std::uint8_t, kHeadBlocks * kDataBlock> head_{};
    IsoImagePointer image_;
    burn_source* source_ = nullptr;
    std::uint32_t given_ = 0;
};

namespace {

/// Reads from an image that it keeps alive.
template <class Parts>
class ImageBlocks : public BlockSource {
  public:
    explicit ImageBlocks(std::shared_ptr<Parts> parts) : parts_(std::move(parts)) {}
    ~ImageBlocks() override { parts_->files().setProgress(nullptr); }
    void read(std::span<std::byte> into) override { parts_->read(into); }

  private:
    std::shared_ptr<Parts> parts_;
};

}  // namespace

DataImage::DataImage(const FileTree& tree, const DataOptions& options, const Place& place,
                     const std::stop_token& stop)
    : title_(options.label), parts_(std::make_shared<Parts>(tree, options, place, stop)) {}

std::uint32_t DataImage::blocks() const {
    return parts_->blocks();
}

Recording DataImage::recording(Progress& progress) const {
    Recording recording;
    recording.title = title_;
    recording.start = parts_->start();
    recording.head = parts_->head();
    parts_->files().setProgress(&progress);
    NewTrack track;
    track.track.length = blocks();
    track.blocks = std::make_unique<ImageBlocks<Parts>>(parts_);
    recording.tracks.push_back(std::move(track));
    return recording;
}

}  // namespace tovan::recorder
