/*
 * Reads the volume descriptors of a data track and tells from them which file systems it has, its
 * label, how long it is and whether its root is in place. Each question makes a new Search, which
 * does all its reading in the constructor: first the descriptors from kFirstDescriptor on, then
 * UDF's own, but only where ISO 9660 was not found. For a whole disc, newestVolume picks the track
 * first. Nothing is kept between calls, so each of them reads the disc again.
 */
#include "outside/recorder/data/file_systems.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/values.h"
#include "platform/base/code_page.h"

namespace tovan::recorder {

namespace {

// Ends both walks over descriptors, even where damaged data would lead them on.
constexpr std::uint32_t kMostDescriptors = 64;
constexpr std::uint32_t kUdfAnchor = 256;
// Tags of UDF's descriptors.
constexpr std::uint32_t kAnchorTag = 2;
constexpr std::uint32_t kPartitionTag = 5;
constexpr std::uint32_t kLogicalVolumeTag = 6;

// In blocks. Keeps a damaged size of the root from causing endless reads.
constexpr std::uint32_t kLargestRoot = 512;

// One block with readers for the numbers and texts in it. Offsets are not checked, so callers must
// keep them below kDataBlock.
class Block {
  public:
    std::span<std::byte> bytes() { return std::as_writable_bytes(std::span(data_)); }
    std::uint8_t at(std::size_t offset) const { return data_[offset]; }
    // Goes from the last byte down: 55 AA gives 0xAA, then 0xAA55. ISO 9660 has its numbers here
    // in both byte orders, the little one first, so this serves it as well as UDF.
    std::uint32_t little(std::size_t offset, int size = 4) const {
        std::uint32_t value = 0;
        for (int i = size; i-- > 0;) value = value << 8 | at(offset + static_cast<std::size_t>(i));
        return value;
    }
    // Points into this block and must not outlive it.
    std::string_view text(std::size_t offset, std::size_t length) const {
        return {reinterpret_cast<const char*>(data_.data()) + offset, length};
    }
    // Big-endian, as Joliet and UDF have it. An odd last byte is left out: a length of 5 gives two
    // letters.
    std::u16string wide(std::size_t offset, std::size_t length) const {
        std::u16string result;
        for (std::size_t i = 0; i + 1 < length; i += 2)
            result += static_cast<char16_t>(at(offset + i) << 8 | at(offset + i + 1));
        return result;
    }

  private:
    std::array<std::uint8_t, kDataBlock> data_{};
};

std::u16string withoutPadding(std::u16string text) {
    // Without a zero, find gives npos and the size wins. Of a text of spaces only, the next line
    // leaves nothing, as npos + 1 is 0.
    text.resize(std::min(text.find(u'\0'), text.size()));
    text.resize(text.find_last_not_of(u' ') + 1);
    return text;
}

/// Some programs cut a name in the middle of its last letter.
std::u16string withoutCutLetter(std::u16string name) {
    while (name.ends_with(u'\uFFFD')) name.pop_back();
    return name;
}

/// Whether the files in which a disc lies were out of reach. That tells nothing of the disc.
bool isOfFiles(const Failure& failure) {
    constexpr Result kReasons[] = {Result::readFailed, Result::noImage, Result::diskGone,
                                   Result::imageChanged};
    return !failure.file.empty() && std::ranges::count(kReasons, failure.result) > 0;
}

// After a failed read of the disc, found_ is emptied, but the lengths and lacksRoot_ keep what was
// known by then.
class Search {
  public:
    Search(DiscReader& reader, const Track& track) : reader_(reader), track_(track) {
        try {
            run();
        } catch (const Failure& failure) {
            if (isOfFiles(failure)) throw;
            found_ = {};
        }
    }

    const FileSystems& found() const { return found_; }
    /// Also known when the rest of the volume cannot be read.
    std::uint64_t blocks() const { return std::max(blocks_, partitionsEnd_); }
    bool lacksRoot() const { return lacksRoot_; }

  private:
    void run() {
        for (std::uint32_t i = 0; i < kMostDescriptors; ++i) {
            const Block block = read(track_.start + kFirstDescriptor + i);
            // Byte 0 is the type, and these five letters name the standard. The end mark of ISO
            // 9660 has CD001 too and does not stop the walk, since UDF's descriptors follow it.
            const std::string_view name = block.text(1, 5);
            if (name == "CD001")
                isoDescriptor(block);
            else if (name.starts_with("NSR0"))
                found_.udf = true;
            else if (name != "BEA01" && name != "TEA01" && name != "BOOT2")
                break;
        }
        // It would write over the label and the length that ISO 9660 gave.
        if (found_.udf && !found_.iso) udfDescriptors();
    }

    Block read(std::uint32_t number) {
        Block block;
        reader_.read(track_, number, block.bytes());
        return block;
    }

    void isoDescriptor(const Block& block) {
        const int type = block.at(0);
        if (type == 1) {
            found_.iso = true;
            // Blocks times their size, in 64 bits: 3,000,000 of 2048 bytes are more than 6 GB.
            blocks_ = std::uint64_t{block.little(80)} * block.little(128, 2) / kDataBlock;
            found_.label = withoutCutLetter(withoutPadding(fromAnsi(block.text(40, 32))));
            found_.takesFiles =
                block.text(kTakesFilesMarkAt, kTakesFilesMark.size()) == kTakesFilesMark;
            // Set before the read, so that it stays true if the root's block cannot be read.
            lacksRoot_ = true;
            // The root's record begins at byte 156, with its block at 2 and its size in bytes at
            // 10.
            const std::uint32_t root = block.little(158);
            // A folder's first record is the folder itself.
            lacksRoot_ = read(root).little(2) != root;
            found_.video = hasFilm(root, block.little(166));
            if (track_.start == 0) partitionTable(read(0));
        } else if (type == 2 && block.text(88, 2) == "%/") {
            // Other supplementary descriptors have type 2 as well; the escape sequence at byte 88
            // marks Joliet.
            found_.joliet = true;
            // It has room for letters that the first label does without.
            const std::u16string label = withoutPadding(block.wide(40, 32));
            // The 32 bytes hold 16 letters here, so a first label that is longer is the fuller one
            // and stays.
            if (!label.empty() && found_.label.size() <= 16) found_.label = label;
        }
    }

    /// Installers carry their EFI partition behind the volume. One that holds the volume itself
    /// only rounds it up, unless it stands for a GPT.
    void partitionTable(const Block& mbr) {
        constexpr std::size_t kTable = 446, kEntry = 16, kSignatureAt = 510;
        constexpr std::uint32_t kSignature = 0xAA55, kProtective = 0xEE, kActive = 0x80;
        constexpr std::uint64_t kSectorsOfBlock = 4;
        if (mbr.little(kSignatureAt, 2) != kSignature) return;
        for (std::size_t at = kTable; at < kSignatureAt; at += kEntry) {
            // In sectors, four to a block: a start of 8000 and a size of 2000 end at block 2500.
            const std::uint64_t start = mbr.little(at + 8), size = mbr.little(at + 12);
            // An entry's first byte is 0 or 0x80, or it is no partition. A size of all ones is no
            // real length and would put the end far too high.
            if ((mbr.at(at) & ~kActive) != 0 || size == 0 || size == UINT32_MAX) continue;
            if (start > kFirstDescriptor * kSectorsOfBlock || mbr.at(at + 4) == kProtective)
                partitionsEnd_ = std::max(partitionsEnd_, (start + size) / kSectorsOfBlock);
        }
    }

    bool hasFilm(std::uint32_t root, std::uint32_t size) {
        const std::uint32_t blocks = std::min<std::uint32_t>(size / kDataBlock, kLargestRoot);
        for (std::uint32_t i = 0; i < blocks; ++i) {
            if (hasFolder(read(root + i), "VIDEO_TS")) return true;
        }
        return false;
    }

    /// Among the directory records of a block.
    static bool hasFolder(const Block& block, std::string_view name) {
        constexpr std::size_t kFlags = 25, kNameLength = 32, kName = 33;
        constexpr int kDirectory = 2;
        // Each record begins with its own length. A 0 says that the rest of the block is empty,
        // and would also keep the loop in place. The bound takes in the name, so that no read
        // leaves the block.
        for (std::size_t at = 0; at + kName + name.size() <= kDataBlock && block.at(at) != 0;
             at += block.at(at)) {
            if ((block.at(at + kFlags) & kDirectory) && block.at(at + kNameLength) == name.size() &&
                block.text(at + kName, name.size()) == name)
                return true;
        }
        return false;
    }

    void udfDescriptors() {
        const Block anchor = read(track_.start + kUdfAnchor);
        if (anchor.little(0, 2) != kAnchorTag) return;
        // The anchor has the length in bytes at 16 and the first block at 20: 32,768 bytes are 16
        // blocks. That block is taken as it stands, without the track's start.
        const std::uint32_t blocks = std::min(anchor.little(16) / 2048, kMostDescriptors);
        for (std::uint32_t i = 0; i < blocks; ++i) {
            const Block block = read(anchor.little(20) + i);
            const std::uint32_t tag = block.little(0, 2);
            if (tag == kLogicalVolumeTag) found_.label = udfLabel(block);
            // On a disc that is written once, the partition takes in what is still blank.
            constexpr std::uint32_t kReadOnly = 1;
            // Start and length give the end: 257 and 1000 lead to 1257.
            if (tag == kPartitionTag && block.little(184) == kReadOnly)
                blocks_ = std::uint64_t{block.little(188)} + block.little(192);
        }
    }

    /// A compressed text: its first byte tells how wide its letters are, its last the length.
    static std::u16string udfLabel(const Block& block) {
        // The field has 128 bytes, and its count includes the first one. A count of 11 leaves 10
        // bytes: five letters if the first byte is 16, otherwise ten.
        const std::size_t length = std::min<std::size_t>(block.at(84 + 127), 127);
        if (length < 2) return {};
        if (block.at(84) == 16) return block.wide(85, length - 1);
        std::u16string narrow;
        for (const char c : block.text(85, length - 1))
            narrow += static_cast<char16_t>(static_cast<unsigned char>(c));
        return narrow;
    }

    DiscReader& reader_;
    const Track& track_;
    FileSystems found_;
    std::uint64_t blocks_ = 0;
    std::uint64_t partitionsEnd_ = 0;
    bool lacksRoot_ = false;
};

/// Null on a disc without data.
const Track* newestVolume(const Disc& disc) {
    // Changes only with the session, so the first data track of each counts: sessions 1, 1, 2, 2
    // give the third track.
    const Track* newest = nullptr;
    for (const Track& track : disc.tracks)
        if (!track.audio && (!newest || newest->session != track.session)) newest = &track;
    return newest;
}

}  // namespace

FileSystems findFileSystems(DiscReader& reader, const Track& track) {
    return Search(reader, track).found();
}

FileSystems findFileSystems(DiscReader& reader, const Disc& disc) {
    const Track* const newest = newestVolume(disc);
    return newest ? findFileSystems(reader, *newest) : FileSystems();
}

bool isCutOff(DiscReader& reader, const Disc& disc) {
    const Track* const newest = newestVolume(disc);
    if (!newest) return false;
    // Some count from their own beginning, others from that of the disc.
    const std::uint64_t told = volumeBlocks(reader, *newest);
    // For a start of 10,000, a told 3,000 is a length and ends at 13,000, while a told 13,000 is
    // already the end.
    return (told > newest->start ? told : newest->start + told) > disc.used();
}

std::uint64_t volumeBlocks(DiscReader& reader, const Track& track) {
    return Search(reader, track).blocks();
}

bool lacksRoot(DiscReader& reader, const Track& track) {
    return Search(reader, track).lacksRoot();
}

}  // namespace tovan::recorder
