/*
 * Opens a disc image and serves its blocks. The constructor tries the file as a .gi image, then as
 * a cue sheet, then as plain blocks of 2048 bytes; the first attempt that accepts it fills the
 * disc and a list of pieces, runs of blocks that lie in a file or are silence. Reading looks up
 * the piece of a block, fetches the bytes within readFrom() so that a failure names the file, and
 * takes the data out of longer blocks. The pieces have to be set before file systems are searched,
 * because that search reads through the same object.
 */
#include "outside/recorder/images/image_file.h"

#include <algorithm>
#include <array>
#include <set>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/pauses.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/data/iso_import.h"
#include "outside/recorder/images/cue_sheet.h"
#include "outside/recorder/images/disc_text.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/raw_block.h"
#include "platform/base/path_text.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

// 1 MiB. Larger files are not parsed as sheets, so no big image is loaded as text.
constexpr std::uint64_t kLongestSheet = 1u << 20;

// Gives fewer bytes than asked for when the file is shorter. What could not be read is cut off the
// string, not left as zeros.
std::string beginning(ImageBytes& file, std::size_t most) {
    std::string text(std::min<std::uint64_t>(most, file.size()), '\0');
    text.resize(file.readUpTo(0, std::as_writable_bytes(std::span(text))));
    return text;
}

/// The last block of a piece may be there in part; the rest of
/// it is nothing.
void readFilledUp(const ImagePiece& piece, std::uint32_t block, std::span<std::byte> into) {
    // Widened before it is multiplied: block 2,000,000 of 2352 bytes lies at 4,704,000,000, which
    // 32 bits cannot hold.
    const std::uint64_t at = std::uint64_t{block - piece.first} * piece.size;
    const std::size_t count = piece.file ? piece.file->readUpTo(piece.at + at, into) : 0;
    const bool atEnd = at + into.size() == std::uint64_t{piece.count} * piece.size;
    // At the end of a piece less than a block may be missing: with 100 bytes of a last block of
    // 2048, 1948 are missing and become zeros. Elsewhere one missing byte is a failure.
    if (piece.file && into.size() - count >= (atEnd ? piece.size : 1))
        throw Failure::whileReading(Result::fileDamaged, "the image ends too early");
    std::ranges::fill(into.subspan(count), std::byte{});
}

// Only chooses the message for a file that no attempt accepted: damaged if its name promises an
// image, unsupported otherwise.
bool isNamedLikeImage(const std::filesystem::path& path) {
    constexpr const char16_t* kExtensions[] = {u"cue", u"iso", u"gi", u"bin",
                                               u"img", u"udi", u"c2d"};
    const std::u16string name = fromHostPath(path.native());
    return std::ranges::any_of(kExtensions, [&](auto each) { return hasExtension(name, each); });
}

Failure damagedBlock(std::uint32_t block) {
    return Failure::whileReading(Result::fileDamaged, "damaged block " + std::to_string(block));
}

/// Silence has no file that could fail.
void readPiece(const ImagePiece& piece, const std::function<void()>& work) {
    piece.file ? readFrom(*piece.file, work) : work();
}

/// The 2048 bytes of data in a longer block. Without its EDC nobody could see damage any more.
void readData(const ImagePiece& piece, std::uint32_t block, bool mayLackHeader,
              std::span<std::byte> into) {
    // Zeroed, because pieces with shorter blocks fill only the front of it.
    std::array<std::byte, kAudioBlock> raw{};
    readFilledUp(piece, block, std::span(raw).first(piece.size));
    const auto data = std::span(raw).subspan(piece.header);
    // Empty blocks of form 2 fill the gaps of any mode 2 track.
    const bool isMode2 = piece.header % kRawHeader == kSubHeader;
    // The EDC covers a block of mode 2 from its subheader on, one of mode 1 from its first byte.
    // With a header of 24 bytes that is 16 to 2072, with one of 16 it is 0 to 2064.
    const std::size_t coveredFrom = isMode2 ? piece.header - kSubHeader : 0;
    if (isMode2 && isForm2(std::span(raw).subspan(coveredFrom))) {
        // Form 2 holds more than the 2048 bytes that the caller has room for, so it passes only
        // when it is empty, and is then given as zeros.
        if (std::ranges::count(data.first(kForm2Data), std::byte{}) != kForm2Data)
            throw Failure::whileReading(Result::notPossible, "a block of mode 2, form 2");
    } else if (isMode2 || modeOfRawBlock(raw) != 0
                   ? failsEdc(raw, coveredFrom, piece.header + kDataBlock)
                   : !mayLackHeader) {
        // Reached when the EDC fails, or for a block of mode 0, which has none, in the midst of a
        // track.
        throw damagedBlock(block);
    }
    std::ranges::copy(data.first(kDataBlock), into.begin());
}

}  // namespace

ImageFile::ImageFile(const std::filesystem::path& path, Unknown unknown) {
    const auto file = plainBytes(path, openImageFile(path));
    if (file->size() == 0) throw Failure(Result::imageCut, path);
    if (!openGi(file) && !openSheet(path, *file) && !openData(file, unknown))
        throw Failure(isNamedLikeImage(path) ? Result::damagedImage : Result::unsupportedImage,
                      path);
    // Comes last, as read() needs the tracks and pieces that the attempts above have filled in.
    listenToPauses(disc_, std::bind_front(&ImageFile::read, this));
}

bool ImageFile::openGi(const std::shared_ptr<ImageBytes>& file) {
    // False lets the constructor try the next kind. A .gi with a good description but too few
    // blocks throws instead.
    if (beginning(*file, kGiMagic.size()) != kGiMagic) return false;
    std::string text = beginning(*file, kGiBlocksAt);
    text.erase(0, kGiMagic.size());
    // If there are only zeros, npos + 1 wraps to 0 and the text becomes empty.
    text.resize(text.find_last_not_of('\0') + 1);
    std::vector<TrackForm> forms;
    const auto disc = readDescription(text, &forms);
    if (!disc) return false;
    // One track of sound or of mode 2 makes the blocks of the whole image raw, so a block's place
    // needs just one multiplication.
    const bool raw = disc->hasAudio() || std::ranges::any_of(forms, &TrackForm::mode2);
    const auto size = static_cast<std::uint32_t>(blockSize(raw));
    if (file->size() < kGiBlocksAt + std::uint64_t{disc->used()} * size)
        throw Failure(Result::imageCut);
    // Set only when nothing below returns false, so that the next attempt would find the members
    // untouched.
    type_ = ImageType::gi;
    disc_ = *disc;
    forms_ = std::move(forms);
    // A piece begins where the previous track ended, not at its own track's start, and so takes in
    // the pause before it. Tracks at 0 and 450, both 300 long, give the pieces 0 to 300 and 300 to
    // 750.
    for (std::uint32_t first = 0, i = 0; i < forms_.size(); first = disc_.tracks[i++].end()) {
        // Sound in a raw image gets the length of a raw header too. This does no harm to read(),
        // which compares only the block size and passes sound on whole.
        const std::size_t header = (raw ? kRawHeader : 0) + (forms_[i].mode2 ? kSubHeader : 0);
        pieces_.push_back({first, disc_.tracks[i].end() - first, file,
                           kGiBlocksAt + std::uint64_t{first} * size, size,
                           static_cast<std::uint32_t>(header)});
    }
    return true;
}

bool ImageFile::openSheet(const std::filesystem::path& path, ImageBytes& file) {
    if (file.size() > kLongestSheet) return false;
    // Made absolute first, since a bare name such as "a.cue" has an empty parent path.
    auto sheet =
        readCueSheet(beginning(file, kLongestSheet), std::filesystem::absolute(path).parent_path());
    if (!sheet) return false;
    type_ = ImageType::cue;
    disc_ = std::move(sheet->disc);
    forms_ = std::move(sheet->forms);
    pieces_ = std::move(sheet->pieces);
    // Reads through this object, so the tracks and pieces above must be in place.
    disc_.files = findFileSystems(*this, disc_);
    for (const Track& track : disc_.tracks) {
        if (track.audio) continue;
        if (disc_.tracks.size() == 1)
            refuseCutVolume(track);
        else if (!sheet->tellsItsEnd && lacksFiles(track))
            refuse(track, Result::imageCut, "files are missing");
    }
    return true;
}

void ImageFile::refuse(const Track& track, Result why, const std::string& what) const {
    Failure failure(why, what);
    const ImagePiece& piece = pieceOf(track.start);
    if (piece.file) blame(piece.file->originAt(piece.at), failure);
    throw failure;
}

/// For the only track of a disc.
void ImageFile::refuseCutVolume(const Track& track) {
    // The size is taken as the end block. A size of 0 passes, as no track starts before block 0.
    if (!holdsData(track.start, volumeBlocks(*this, track)))
        refuse(track, Result::imageCut, "the volume is longer");
    if (lacksRoot(*this, track))
        refuse(track, Result::damagedImage, "the image was made for a later session");
}

/// Among several tracks a volume's size tells little: it may count pauses that the sheet leaves
/// out, or leave out the tracks of its films.
bool ImageFile::lacksFiles(const Track& volume) {
    const std::uint64_t told = volumeBlocks(*this, volume);
    if (told == 0) return false;
    // If the folders cannot be read, the size decides: for a volume at 11,440, a size of 40 means
    // an end at 11,480, while one of 11,480 is that end itself.
    try {
        // CD-ROM XA gives tracks of sound a name too.
        const bool isXa = formOf(volume).mode2;
        return std::ranges::any_of(
            fileExtents(importSession(*this, volume).get()), [&](Extent file) {
                return isXa ? file.end > disc_.used() : !holdsData(file.first, file.end);
            });
    } catch (const EndlessFolders& endless) {
        throw Failure(Result::damagedImage, endless.what());
    } catch (const Failure&) {
        // Some count from their own beginning, others from that of the disc.
        return !holdsData(volume.start, told > volume.start ? told : volume.start + told);
    }
}

// Moves `first` forward over adjoining pieces and so relies on their rising order. For 10 to 85,
// data pieces of 0 to 40 and 40 to 90 move it to 40, then 90. Were the second silence, it would
// stay at 40 and the answer be false.
bool ImageFile::holdsData(std::uint64_t first, std::uint64_t end) const {
    for (const ImagePiece& piece : pieces_) {
        const bool isSound = piece.size == kAudioBlock && piece.header == 0;
        const std::uint64_t pieceEnd = piece.first + piece.count;
        if (piece.file && !isSound && piece.first <= first) first = std::max(first, pieceEnd);
    }
    return first >= end;
}

/// Pauses, and what a track ends with before the next: its run-out, and that one's pause.
bool ImageFile::mayLackHeader(std::uint32_t block) const {
    return !pieceOf(block).file || std::ranges::none_of(disc_.tracks, [&](const Track& track) {
        const std::uint32_t tail = &track == &disc_.tracks.back() ? kRunOutBlocks : kTrackGap;
        return block >= track.start && block + tail < track.end();
    });
}

bool ImageFile::openData(const std::shared_ptr<ImageBytes>& file, Unknown unknown) {
    // Rounds up: 4097 bytes make 3 blocks.
    const std::uint64_t blocks = (file->size() + kDataBlock - 1) / kDataBlock;
    if (blocks == 0 || blocks > UINT32_MAX) return false;
    const auto count = static_cast<std::uint32_t>(blocks);
    pieces_ = {{0, count, file, 0, kDataBlock, 0}};
    const Track track{.length = count};
    disc_ = smallestDiscFor(count, findFileSystems(*this, track));
    disc_.tracks = {track};
    disc_.state = DiscState::closed;
    refuseCutVolume(disc_.tracks.front());
    // A file of 40 blocks that lacks its last byte still rounds up to 40 and passes the check of
    // the volume's size. Only the remainder gives it away.
    if (file->size() % kDataBlock != 0 && volumeBlocks(*this, disc_.tracks.front()) == count)
        throw Failure(Result::imageCut, "the last block is cut off");
    return disc_.files.iso || disc_.files.udf || unknown == Unknown::taken;
}

const ImagePiece& ImageFile::pieceOf(std::uint32_t block) const {
    const auto piece = std::ranges::find_if(pieces_, [&](const ImagePiece& each) {
        // Subtracts after the comparison, since first + count could wrap.
        return block >= each.first && block - each.first < each.count;
    });
    if (piece == pieces_.end()) throw Failure::whileReading(Result::readFailed, "no such block");
    return *piece;
}

// `into` has to hold whole blocks of the track's kind. Blocks that lie in the file as they are
// asked for come in runs up to the end of the piece, others one by one.
void ImageFile::read(const Track& track, std::uint32_t block, std::span<std::byte> into) {
    const std::size_t size = blockSize(track.audio);
    while (!into.empty()) {
        const ImagePiece& piece = pieceOf(block);
        std::size_t count = 1;
        if (piece.size == size) {
            // For 20 blocks from 290 on, in a piece that ends at 300, this gives 10; the next
            // round takes the rest from the next piece.
            count = std::min<std::size_t>(into.size() / size, piece.first + piece.count - block);
            readPiece(piece, [&] { readFilledUp(piece, block, into.first(count * size)); });
        } else if (track.audio) {
            throw Failure::whileReading(Result::readFailed, "no sound in this block");
        } else {
            readPiece(piece, [&] { readData(piece, block, mayLackHeader(block), into); });
        }
        block += static_cast<std::uint32_t>(count);
        into = into.subspan(count * size);
    }
}

bool ImageFile::liesIn(const std::string& fileName) const {
    return std::ranges::all_of(pieces_, [&](const ImagePiece& piece) {
        return piece.file && piece.file->originAt(piece.at).file.filename() == fileName &&
               piece.size == kAudioBlock && piece.at == std::uint64_t{piece.first} * kAudioBlock;
    });
}

std::uint64_t ImageFile::storedSize() const {
    // A set, so that a file with several pieces counts once.
    std::set<ImageBytes*> files;
    for (const ImagePiece& piece : pieces_) files.insert(piece.file.get());
    std::uint64_t bytes = 0;
    for (const ImageBytes* file : files) bytes += file ? file->storedSize() : 0;
    return bytes;
}

TrackForm ImageFile::formOf(const Track& track) {
    // Found by its start, so a copy of a track will do. Plain data has no forms and gets the
    // default one.
    const std::size_t index =
        std::ranges::find(disc_.tracks, track.start, &Track::start) - disc_.tracks.begin();
    return index < forms_.size() ? forms_[index] : TrackForm();
}

void ImageFile::readRaw(std::uint32_t block, std::span<std::byte> into) {
    for (; !into.empty(); ++block, into = into.subspan(kAudioBlock)) {
        const ImagePiece& piece = pieceOf(block);
        const auto raw = into.first(kAudioBlock);
        // Shorter blocks go to the end of the room, which leaves the front free for the header.
        readPiece(piece, [&] { readFilledUp(piece, block, raw.last(piece.size)); });
        // Some files leave it out. In mode 2 neither EDC nor parity covers it.
        putRawHeader(block, 2, raw);
    }
}

void ImageFile::check(Progress& progress) {
    // Neighbouring pieces of one file are checked once. A file that comes back after another is
    // checked again.
    const ImageBytes* checked = nullptr;
    for (const ImagePiece& piece : pieces_)
        if (piece.file && std::exchange(checked, piece.file.get()) != piece.file.get())
            readFrom(*piece.file, [&] { piece.file->check(progress); });
    for (const Track& track : disc_.tracks)
        if (!track.audio && pieceOf(track.start).header != 0) checkRawBlocks(track, progress);
}

void ImageFile::turnDown(const Progress& job) {
    for (const ImagePiece& piece : pieces_)
        if (piece.file) piece.file->turnDown(job);
}

void ImageFile::refuseChanged() {
    for (const ImagePiece& piece : pieces_) {
        if (!piece.file || piece.file->changedFile().empty()) continue;
        // Thrown within readFrom(), so that the failure names the changed file.
        readFrom(*piece.file, [] { throw Failure::whileReading(Result::imageChanged); });
    }
}

void ImageFile::checkRawBlocks(const Track& track, Progress& progress) {
    const bool isMode2 = formOf(track).mode2;
    std::array<std::byte, kAudioBlock> raw;
    for (std::uint32_t block = track.start; block < track.end(); ++block) {
        progress.throwIfCancelled();
        // For mode 1, read() tests the EDC itself and the data is dropped. Mode 2 is read raw,
        // because read() would refuse filled blocks of form 2.
        if (!isMode2) {
            read(track, block, std::span(raw).first(kDataBlock));
            continue;
        }
        readRaw(block, raw);
        // The file cannot be null here: mayLackHeader() is true for silence.
        if (isDamagedForm1(raw) && !mayLackHeader(block))
            readFrom(*pieceOf(block).file, [&] { throw damagedBlock(block); });
    }
}

}  // namespace tovan::recorder
