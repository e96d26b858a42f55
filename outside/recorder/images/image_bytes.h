#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/origin.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/sound/song.h"

namespace tovan::recorder {

/// What a file gives to an image: its own bytes, or its sound as a CD holds it. Read it within
/// readFrom().
class ImageBytes {
  public:
    virtual ~ImageBytes() = default;
    virtual std::uint64_t size() const = 0;
    /// The same without zeros that take no room.
    virtual std::uint64_t storedSize() const { return size(); }
    /// How much was there, up to the end. Sound is read in whole samples.
    virtual std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) = 0;
    /// The file, if somebody has written to it since it was opened.
    virtual std::filesystem::path changedFile() const = 0;
    /// Throws for damage that only decoding shows. From then on it is read for that job.
    virtual void check(Progress& progress) = 0;
    /// As DiscReader has it.
    virtual void turnDown(const Progress&) {}
    /// Of the file that holds the byte there.
    virtual const Origin& originAt(std::uint64_t at) const = 0;
};

/// Does what reads a file. A failure then names the file, and tells why it could not be read.
void readFrom(const ImageBytes& file, const std::function<void()>& work);

/// As for any file that is read, but `noImage` for one that is gone.
Result whyNoImage(const Origin& file, Result told);

/// Opens a file of an image. Throws why it can't.
HostFile openImageFile(const std::filesystem::path& path);

std::shared_ptr<ImageBytes> plainBytes(const std::filesystem::path& path, HostFile file);
/// Of big-endian samples.
std::shared_ptr<ImageBytes> swappedBytes(const std::filesystem::path& path, HostFile file);
/// One behind the other, without a gap.
std::shared_ptr<ImageBytes> soundBytes(std::vector<std::shared_ptr<Song>> songs);

}  // namespace tovan::recorder
