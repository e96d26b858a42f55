#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/interfaces/engine_types.h"

/// What a bootable disc starts (El Torito Bootable CD-ROM Format Specification 1.0).
namespace tovan::ferrow {

struct BootImage {
    std::u16string path;
    BootImageType type = BIT_NoEmulation;
    /// On the disc, with the boot record and the boot catalog.
    std::uint64_t bytes = 0;
};

/// By its size alone. Nothing for a file that is empty or cannot be read.
std::optional<BootImage> GetImageTypeAndSize(std::u16string_view path);
/// A computer starts only from a first sector with the mark of one. That of a hard disk has to list
/// exactly one partition.
bool canBeEmulated(const BootImage& image);

/// Copies a floppy into an image file, sector by sector.
class BootImageReader {
  public:
    enum class Result {
        done = 0,
        cancelled = 1,
        /// It has no floppy's size.
        noGeometry = 2,
        noTemporaryFile = 3,
        readFailed = 4,
        writeFailed = 5,
        noDrive = 6,
    };

    virtual ~BootImageReader() = default;

    /// Nothing stays of the temporary file, and the final one is there only when it is whole.
    Result ReadBootImage(std::u16string_view drive, std::u16string_view temporary,
                         std::u16string_view final);

  protected:
    virtual void readStarted() {}
    virtual void readEnded(Result) {}
    /// False cancels.
    virtual bool progress(int /*sector*/, int /*total*/) { return true; }

  private:
    Result ReadImage(std::u16string_view drive, std::u16string_view temporary);
};

}  // namespace tovan::ferrow
