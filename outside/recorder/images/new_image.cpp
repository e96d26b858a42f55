/*
 * Builds a disc image in a new file and gives it its name at the end. The constructor can start
 * from a copy of an earlier image, add() appends a recording, and finish() writes the description
 * and names the files. The disc description and the list of forms grow together, one form for each
 * track in the same order, and both are needed to read blocks back and to describe the image.
 * Whether blocks are raw is settled before the first one is written, since each offset in the file
 * depends on it.
 */
#include "outside/recorder/images/new_image.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/cue_sheet.h"
#include "outside/recorder/images/disc_text.h"
#include "outside/recorder/images/image_file.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"
#include "outside/recorder/images/text_packs.h"

namespace tovan::recorder {

namespace {

// Zero in front and each byte equal to its neighbour means zeros throughout. The data must hold at
// least one byte.
bool isNothing(std::span<const std::byte> data) {
    return data.front() == std::byte{} &&
           std::memcmp(data.data(), data.data() + 1, data.size() - 1) == 0;
}

std::filesystem::path blocksOf(std::filesystem::path path, ImageType type) {
    return type == ImageType::cue ? path.replace_extension(".bin") : path;
}

/// Whoever lets a sheet be replaced means its own files with it, and no others of that name.
std::filesystem::path freeBlocksOf(const std::filesystem::path& sheet) {
    // A sheet that is missing or cannot be read names no files, so then only unused names are
    // free.
    const std::string old = readText(sheet).value_or("");
    const auto isFree = [&](const std::filesystem::path& path) {
        const std::string name = path.filename();
        return path != sheet &&
               (!exists(symlink_status(path)) || old.find('"' + name + '"') != old.npos ||
                old.find("FILE " + name + ' ') != old.npos);
    };
    // For disc.cue this tries disc.bin, then "disc (2).bin" and so on. The .cdt beside it must be
    // free too, because both share the stem.
    for (int number = 1;; ++number) {
        const std::string stem = std::filesystem::path(sheet).replace_extension().native() +
                                 (number > 1 ? " (" + std::to_string(number) + ")" : "");
        if (isFree(stem + ".bin") && isFree(stem + ".cdt")) return stem + ".bin";
    }
}

/// From here on a stop comes too late. So nothing takes the place of an older image while somebody
/// decides whether to stop.
void beginToReplace(const std::filesystem::path& path, Progress& progress) {
    if (std::filesystem::exists(path)) progress.awaitGoAhead();
    progress.beginClosing();
}

}  // namespace

NewImage::NewImage(const std::filesystem::path& folder, ImageType type, const Disc& medium,
                   const std::filesystem::path& previous)
    : file_(folder),
      type_(type),
      disc_(medium),
      raw_(type == ImageType::cue || medium.hasAudio()),
      blocksAt_(type == ImageType::gi ? kGiBlocksAt : 0) {
    if (previous.empty()) return;
    const HostFile old = openImageFile(blocksOf(previous, type));
    file_.file().requireRoom(old.size());
    file_.file().copyFrom(old);
    ImageFile earlier(previous, ImageFile::Unknown::taken);
    // The tracks taken over need their forms as well, or those of new tracks would stand at the
    // wrong index.
    for (const Track& track : disc_.tracks) forms_.push_back(earlier.formOf(track));
}

void NewImage::add(Recording& recording, Progress& progress) {
    // Only the first recording on an empty disc may choose raw blocks and set the texts. Later the
    // blocks already in the file have their size, and changing it would shift them all.
    if (disc_.tracks.empty()) {
        raw_ = raw_ || recording.isRaw();
        disc_.upc = recording.upc;
        disc_.text = recording.text;
        disc_.japanese = recording.japanese;
    }
    if (recording.isRaw() && (!raw_ || type_ == ImageType::iso))
        throw Failure(Result::notPossible, "no place for raw blocks");
    // Comes after the choice above, since the room depends on the size of a block.
    file_.file().requireRoom(roomFor(recording));
    std::size_t placed = placeTracks(disc_, recording);
    for (std::size_t i = 0; i < recording.tracks.size(); ++i, ++placed) {
        const Track& track = disc_.tracks[placed];
        if (track.audio) progress.setItem(static_cast<std::uint32_t>(i + 1));
        forms_.push_back(recording.tracks[i].form);
        // Copying begins with the pregap: a track that starts at block 1000 after a pregap of 150
        // is written from block 850.
        copy(recording.tracks[i], track.start - track.pregap, progress);
    }
    // Zeros at the end are skipped while copying, so the length has to be set to cover them.
    file_.file().resize(blocksAt_ + std::uint64_t{disc_.used()} * blockSize(raw_));
    if (!raw_) file_.file().write(blocksAt_, recording.head);
    // Comes last, because mending reads the image back and needs the new tracks, their forms and
    // the full length in place.
    if (recording.mended) mend(recording, disc_.tracks.back(), progress);
}

/// What the image holds so far. It must outlive this.
class NewImage::Written : public DiscReader {
  public:
    explicit Written(const NewImage& image) : image_(image) {}

    Disc disc() override { return image_.disc_; }
    // Gives plain data even from a raw image, by reading whole raw blocks and cutting out the data
    // of each. The length asked for must be a multiple of kDataBlock.
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override {
        const HostFile& file = image_.file_.file();
        const std::size_t size = blockSize(image_.raw_);
        const std::uint64_t at = image_.blocksAt_ + std::uint64_t{block} * size;
        if (!image_.raw_) return file.read(at, into);
        // The start identifies the track, so it must be one that the image holds; its form decides
        // whether a subheader is skipped too.
        const auto index = std::ranges::find(image_.disc_.tracks, track.start, &Track::start) -
                           image_.disc_.tracks.begin();
        const std::size_t header = kRawHeader + (image_.forms_[index].mode2 ? kSubHeader : 0);
        std::vector<std::byte> raw(into.size() / kDataBlock * size);
        file.read(at, raw);
        for (std::size_t i = 0; i * kDataBlock < into.size(); ++i)
            std::ranges::copy(std::span(raw).subspan(i * size + header, kDataBlock),
                              into.begin() + i * kDataBlock);
    }

  private:
    const NewImage& image_;
};

/// An image gets its name only when it is whole, so nobody ever sees folders with broken files.
void NewImage::mend(const Recording& recording, const Track& track, Progress& progress) {
    const auto mended = recording.mended(std::make_shared<Written>(*this), track);
    if (!mended) return;
    progress.begin(Stage::closing, mended->total());
    // Goes over the track from its start and leaves the pregap as it was.
    copy(mended->tracks.front(), track.start, progress);
    if (!raw_ && !mended->head.empty()) file_.file().write(blocksAt_, mended->head);
}

// Zeros take no room, so the stored size can be enough where it is smaller than all blocks
// together. With wrapping, the full size is needed.
std::uint64_t NewImage::roomFor(const Recording& recording) const {
    const std::uint64_t all = std::uint64_t{recording.total()} * blockSize(raw_);
    // Around data, a raw block is never empty.
    const bool wraps = raw_ && std::ranges::any_of(recording.tracks, [](const NewTrack& track) {
                           return track.bytesPerBlock() == kDataBlock;
                       });
    return wraps ? all : std::min(all, recording.storedSize);
}

void NewImage::copy(const NewTrack& track, std::uint32_t block, Progress& progress) {
    const std::size_t size = track.bytesPerBlock();
    const bool wrap = raw_ && size == kDataBlock;
    std::vector<std::byte> buffer(kChunk * size);
    std::vector<std::byte> wrapped(wrap ? kChunk * kAudioBlock : 0);
    // Goes in chunks, the last of which may be shorter: two and a half chunks of blocks take three
    // rounds.
    for (std::uint32_t left = track.total(); left > 0;) {
        const std::uint32_t count = std::min(left, kChunk);
        std::span<std::byte> data(buffer.data(), count * size);
        {
            // Lasts for the reading alone and ends before anything is written.
            const DiskLook source(DiskLook::kNoDisk);
            track.blocks->read(data);
        }
        if (wrap) {
            for (std::uint32_t i = 0; i < count; ++i)
                encodeRawBlock(
                    block + i,
                    std::span<const std::byte, kDataBlock>(&buffer[i * kDataBlock], kDataBlock),
                    std::span<std::byte, kAudioBlock>(&wrapped[i * kAudioBlock], kAudioBlock));
            data = std::span(wrapped.data(), count * kAudioBlock);
        }
        // Blocks that were never written are zeros, and take no room.
        const std::uint64_t at = blocksAt_ + std::uint64_t{block} * blockSize(raw_);
        if (!isNothing(data)) file_.file().write(at, data);
        file_.file().writeSteadily(at, at + data.size());
        block += count;
        left -= count;
        progress.advance(count);
    }
}

bool NewImage::finish(const std::filesystem::path& path, bool replace, Progress& progress) {
    if (type_ == ImageType::gi) {
        std::string header = std::string(kGiMagic) + describe(disc_, forms_);
        if (header.size() > kGiBlocksAt) throw Failure(Result::notPossible, "too much text");
        // Fills the rest with zeros up to where the blocks begin, which also covers what a longer
        // header of an earlier image left there.
        header.resize(kGiBlocksAt);
        file_.file().write(0, std::as_bytes(std::span(header)));
    }
    if (type_ == ImageType::cue) return finishSheet(path, replace, progress);
    return file_.finish(path, replace, [&] { beginToReplace(path, progress); });
}

/// All files are whole before the first gets its name, so that a full disk leaves none of them.
bool NewImage::finishSheet(const std::filesystem::path& path, bool replace, Progress& progress) {
    // Without leave to replace, the plain name is used and an existing file makes the attempt
    // fail.
    const std::filesystem::path blocks = replace ? freeBlocksOf(path) : blocksOf(path, type_);
    const std::filesystem::path texts = std::filesystem::path(blocks).replace_extension(".cdt");
    const std::string packs = writeTextPacks(disc_);
    const std::string sheet =
        writeCueSheet(disc_, forms_, blocks.filename(), packs.empty() ? "" : texts.filename());

    std::vector<std::pair<std::filesystem::path, NewFile>> described;
    // The texts come before the sheet, and the blocks are named before both. So the sheet appears
    // last, when the files it names are in place.
    for (const auto& [name, text] : {std::pair(texts, &packs), std::pair(path, &sheet)}) {
        if (std::filesystem::is_directory(name))
            throw Failure(Result::fileFailed, "a folder stands at " + name.native());
        // Asked even when there are no texts to write, so an old .cdt is enough to refuse.
        if (!replace && std::filesystem::exists(name)) return false;
        if (text->empty()) continue;
        described.emplace_back(name, NewFile(path.parent_path()));
        described.back().second.file().write(0, std::as_bytes(std::span(*text)));
        described.back().second.file().sync();
    }
    const Progress::Attempt attempt(progress);
    // The go-ahead depends on the sheet, not on the blocks, as the sheet is what the user chose to
    // replace.
    if (!file_.finish(blocks, replace, [&] { beginToReplace(path, progress); })) return false;
    // May replace, because names that were taken have been refused above unless replacing was
    // allowed.
    for (auto& [name, file] : described) file.finish(name, true);
    return true;
}

}  // namespace tovan::recorder
