#pragma once

#include <filesystem>
#include <memory>
#include <span>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

/// What a file gives to an image: its own bytes, or its sound as a CD holds it.
class ImageBytes {
  public:
    virtual ~ImageBytes() = default;
    virtual std::uint64_t size() const = 0;
    /// The same without zeros that take no room.
    virtual std::uint64_t storedSize() const { return size(); }
    /// How much was there, up to the end. Sound is read in whole samples.
    virtual std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) = 0;
    /// Whether somebody has written to it since it was opened.
    virtual bool hasChanged() const { return false; }
    /// Throws for damage that only decoding shows.
    virtual void check(Progress&) {}
};

std::shared_ptr<ImageBytes> plainBytes(HostFile file);
/// Of big-endian samples.
std::shared_ptr<ImageBytes> swappedBytes(HostFile file);
/// Of a file in any format that a codec reads. Throws why it can't.
std::shared_ptr<ImageBytes> decodedBytes(const std::filesystem::path& path);

}  // namespace tovan::recorder
