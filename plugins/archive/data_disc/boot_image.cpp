/*
 * Judges image files by their size and first sector, and copies a floppy into such a file. The
 * copy goes to a temporary path and is moved to its final one only when it is complete.
 * ReadBootImage() frames the work with readStarted() and readEnded(), and between them progress()
 * can stop it; all of this happens within the one call.
 */
#include "plugins/archive/data_disc/boot_image.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>

#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {
namespace {

constexpr std::uint64_t kFloppy144 = 1'474'560;
constexpr std::uint64_t kFloppy288 = 2'949'120;
constexpr std::uint64_t kBootOverhead = 6144;
constexpr int kProgressInterval = 10;

using Sector = std::array<std::byte, 512>;

File openForReading(std::u16string_view path) {
    return File(path, Access::read, Share::readWrite, Disposition::openExisting);
}

/// A File cannot be a device. Whatever else is no file, such as a FIFO, could block.
std::ifstream openFloppy(std::u16string_view drive) {
    const std::filesystem::path host = findHostPath(drive);
    std::error_code unknown;
    const auto kind = std::filesystem::status(host, unknown);
    if (!is_block_file(kind) && !is_regular_file(kind)) return {};
    // Opened at its end, so that tellg() in ReadImage() gives the size.
    return std::ifstream(host, std::ios::binary | std::ios::ate);
}

}  // namespace

std::optional<BootImage> GetImageTypeAndSize(std::u16string_view path) {
    File file = openForReading(path);
    const std::uint64_t size = file ? file.size().value_or(0) : 0;
    if (size == 0) return std::nullopt;
    // Sizes between the two floppies count as the larger: 1,474,560 bytes give BIT_Floppy144, one
    // byte more gives BIT_Floppy288, and BIT_HardDrive begins at 2,949,121.
    const BootImageType type = size > kFloppy288   ? BIT_HardDrive
                               : size > kFloppy144 ? BIT_Floppy288
                                                   : BIT_Floppy144;
    return BootImage{std::u16string(path), type, size + kBootOverhead};
}

bool canBeEmulated(const BootImage& image) {
    // Offsets of the type bytes in the four partition entries of a master boot record, 16 bytes
    // apart; zero marks an unused entry.
    constexpr std::size_t kPartitionTypes[] = {450, 466, 482, 498};
    Sector record{};
    if (openForReading(image.path).read(record) != record.size()) return false;
    if (record[510] != std::byte{0x55} || record[511] != std::byte{0xAA}) return false;
    const auto partitions = std::ranges::count_if(
        kPartitionTypes, [&](std::size_t type) { return record[type] != std::byte{0}; });
    return image.type != BIT_HardDrive || partitions == 1;
}

auto BootImageReader::ReadBootImage(std::u16string_view drive, std::u16string_view temporary,
                                    std::u16string_view final) -> Result {
    readStarted();
    Result result = drive.empty() ? Result::noDrive : ReadImage(drive, temporary);
    if (result == Result::done) {
        // Reached only with a whole copy, so a read that fails or is cancelled leaves an older
        // final file alone.
        DeleteFile(final);
        if (!MoveFile(temporary, final)) result = Result::writeFailed;
    }
    DeleteFile(temporary);
    readEnded(result);
    return result;
}

auto BootImageReader::ReadImage(std::u16string_view drive, std::u16string_view temporary)
    -> Result {
    File image(temporary, Access::write, Share::none, Disposition::createAlways);
    if (!image) return Result::noTemporaryFile;
    std::ifstream floppy = openFloppy(drive);
    if (!floppy.is_open()) return Result::noDrive;
    Sector sector;
    const std::uint64_t size = floppy.tellg();
    floppy.seekg(0);
    // A failed tellg() gives -1, which becomes a huge unsigned number and is refused here too.
    // 1,474,560 bytes pass and make 2880 sectors.
    if (size == 0 || size > kFloppy288 || size % sector.size() != 0) return Result::noGeometry;

    const auto total = static_cast<int>(size / sector.size());
    for (int number = 0; number < total; ++number) {
        if (!floppy.read(reinterpret_cast<char*>(sector.data()), std::ssize(sector)))
            return Result::readFailed;
        if (!image.write(sector)) return Result::writeFailed;
        // Sectors 0, 10, 20 and so on report, so of 2880 the last to do so is 2870.
        if (number % kProgressInterval == 0 && !progress(number, total)) return Result::cancelled;
    }
    return image.close() ? Result::done : Result::writeFailed;
}

}  // namespace tovan::ferrow
