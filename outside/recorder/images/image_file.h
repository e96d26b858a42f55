#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/images/image_bytes.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// A run of a disc's blocks as it lies in a file.
struct ImagePiece {
    std::uint32_t first = 0;
    std::uint32_t count = 0;
    /// None for silence.
    std::shared_ptr<ImageBytes> file;
    std::uint64_t at = 0;
    /// Of each block in the file.
    std::uint32_t size = kDataBlock;
    /// What precedes the data of each block.
    std::uint32_t header = 0;
};

/// A disc that lies in files: an .iso, a .cue with its .bin, or a .gi image.
///
/// A .gi image holds any disc in one file. It begins with the line "gi disc image", followed by the
/// description of disc_text.h and zeros. At 1 MiB the blocks begin, from block 0 to the last one
/// that was recorded, what lies between sessions included. They have 2048 bytes each, or 2352 when
/// there is a track of sound or of mode 2; data lies in them as on the CD then. So a data disc can
/// be mounted from its image with an offset of 1048576.
class ImageFile : public DiscReader {
  public:
    /// What to do with a file that is none of these: refuse it, or take it for the blocks of a disc
    /// with some other content.
    enum class Unknown { refused, taken };

    /// Throws why it cannot be used; a Failure that names no file means this one.
    explicit ImageFile(const std::filesystem::path& path, Unknown unknown = Unknown::refused);

    Disc disc() override { return disc_; }
    void read(const Track& track, std::uint32_t block, std::span<std::byte> into) override;
    std::uint64_t storedSize() const override;
    TrackForm formOf(const Track& track) override;
    void refuseChanged() override;
    void readRaw(std::uint32_t block, std::span<std::byte> into) override;
    ImageType type() const { return type_; }
    /// Whether all raw blocks of the disc lie in the file of this name, one behind the other.
    bool liesIn(const std::string& fileName) const;
    /// Decodes the sound files of a cue sheet and checks its raw blocks. Throws as read() does:
    /// `fileDamaged`, or `readFailed` for a disk that does not give them.
    void check(Progress& progress) override;
    void turnDown(const Progress& job) override;

  private:
    bool openGi(const std::shared_ptr<ImageBytes>& file);
    bool openSheet(const std::filesystem::path& path, ImageBytes& file);
    bool openData(const std::shared_ptr<ImageBytes>& file, Unknown unknown);
    /// Names the file in which the track begins.
    [[noreturn]] void refuse(const Track& track, Result why, const std::string& what) const;
    void refuseCutVolume(const Track& track);
    bool lacksFiles(const Track& volume);
    /// Whether files hold these blocks as data.
    bool holdsData(std::uint64_t first, std::uint64_t end) const;
    bool mayLackHeader(std::uint32_t block) const;
    void checkRawBlocks(const Track& track, Progress& progress);
    const ImagePiece& pieceOf(std::uint32_t block) const;

    Disc disc_;
    std::vector<TrackForm> forms_;
    ImageType type_ = ImageType::iso;
    std::vector<ImagePiece> pieces_;
};

inline constexpr std::string_view kGiMagic = "gi disc image\n";
inline constexpr std::uint64_t kGiBlocksAt = 1u << 20;

}  // namespace tovan::recorder
