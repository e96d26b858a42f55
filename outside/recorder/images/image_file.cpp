#include "outside/recorder/images/image_file.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/images/cue_sheet.h"
#include "outside/recorder/images/disc_text.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"

namespace tovan::recorder {

namespace {

constexpr std::uint64_t kLongestSheet = 1u << 20;

std::string beginning(const HostFile& file, std::size_t most) {
    std::string text(most, '\0');
    text.resize(file.readUpTo(0, std::as_writable_bytes(std::span(text))));
    return text;
}

/// The last block of a piece may be there in part; the rest of it is nothing.
void readFilledUp(const ImagePiece& piece, std::uint64_t at, std::span<std::byte> into) {
    const std::size_t count = piece.file->readUpTo(at, into);
    const bool atEnd = at + into.size() == piece.at + std::uint64_t{piece.count} * piece.size;
    if (into.size() - count >= (atEnd ? piece.size : 1))
        throw Failure::whileReading(Result::readFailed, "the image ends too early");
    std::ranges::fill(into.subspan(count), std::byte{});
}

}  // namespace

ImageFile::ImageFile(const std::filesystem::path& path, Unknown unknown) {
    const auto file = std::make_shared<HostFile>(HostFile::open(path));
    if (!*file) throw Failure(Result::noImage, path);
    if (!openGi(file) && !openSheet(path, *file) && !openData(file, unknown))
        throw Failure(Result::damagedImage, path);
}

bool ImageFile::openGi(const std::shared_ptr<HostFile>& file) {
    std::string text = beginning(*file, kGiBlocksAt);
    if (!text.starts_with(kGiMagic)) return false;
    text.erase(0, kGiMagic.size());
    text.resize(text.find_last_not_of('\0') + 1);
    const auto disc = readDescription(text);
    if (!disc) return false;
    const bool raw = disc->hasAudio();
    if (file->size() < kGiBlocksAt + std::uint64_t{disc->used()} * blockSize(raw)) return false;
    type_ = ImageType::gi;
    disc_ = *disc;
    pieces_ = {{0, disc_.used(), file, kGiBlocksAt, static_cast<std::uint32_t>(blockSize(raw)),
                static_cast<std::uint32_t>(raw ? kRawHeader : 0)}};
    return true;
}

bool ImageFile::openSheet(const std::filesystem::path& path, const HostFile& file) {
    if (file.size() > kLongestSheet) return false;
    auto sheet = readCueSheet(beginning(file, kLongestSheet), path.parent_path());
    if (!sheet) return false;
    type_ = ImageType::cue;
    disc_ = std::move(sheet->disc);
    pieces_ = std::move(sheet->pieces);
    return true;
}

bool ImageFile::openData(const std::shared_ptr<HostFile>& file, Unknown unknown) {
    const std::uint64_t blocks = (file->size() + kDataBlock - 1) / kDataBlock;
    if (blocks == 0 || blocks > UINT32_MAX) return false;
    const auto count = static_cast<std::uint32_t>(blocks);
    pieces_ = {{0, count, file, 0, kDataBlock, 0}};
    disc_ = smallestDiscFor(count);
    disc_.tracks = {{.length = count}};
    disc_.state = DiscState::closed;
    disc_.files = findFileSystems(*this, disc_.tracks.front());
    return disc_.files.iso || disc_.files.udf || unknown == Unknown::taken;
}

void ImageFile::read(const Track& track, std::uint32_t block, std::span<std::byte> into) {
    const std::size_t size = blockSize(track.audio);
    while (!into.empty()) {
        const auto piece = std::ranges::find_if(pieces_, [&](const ImagePiece& each) {
            return block >= each.first && block - each.first < each.count;
        });
        if (piece == pieces_.end())
            throw Failure::whileReading(Result::readFailed, "no such block");
        const std::uint64_t at = piece->at + std::uint64_t{block - piece->first} * piece->size;
        std::size_t count = 1;
        if (piece->size == size) {
            count = std::min<std::size_t>(into.size() / size, piece->first + piece->count - block);
            readFilledUp(*piece, at, into.first(count * size));
        } else if (track.audio) {
            throw Failure::whileReading(Result::readFailed, "no sound in this block");
        } else {
            piece->file->read(at + piece->header, into.first(size));
        }
        block += static_cast<std::uint32_t>(count);
        into = into.subspan(count * size);
    }
}

}  // namespace tovan::recorder
