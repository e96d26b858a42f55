#pragma once

#include <sys/stat.h>

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>

#include "outside/recorder/values.h"
#include "platform/system/descriptor.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::recorder {

FileVersion versionOf(const struct stat& facts);

/// An open file of the host. All of what is asked for happens, or a Failure is thrown.
class HostFile {
  public:
    HostFile() = default;
    explicit HostFile(int descriptor) : descriptor_(descriptor) {}
    explicit HostFile(Descriptor descriptor) : descriptor_(std::move(descriptor)) {}

    /// None when the file cannot be opened for reading, which errno explains. It is EINVAL for what
    /// is neither a regular file nor a block device.
    static HostFile open(const std::filesystem::path& path);
    static HostFile openToChange(const std::filesystem::path& path);

    explicit operator bool() const { return static_cast<bool>(descriptor_); }
    int descriptor() const { return descriptor_.get(); }
    std::uint64_t size() const;
    /// What it takes on its disk, without the zeros that were never written.
    std::uint64_t storedSize() const;
    /// Nothing but zeros for no file.
    FileVersion version() const;

    /// How much was there, up to the end of the file.
    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) const;
    void read(std::uint64_t at, std::span<std::byte> into) const;
    void write(std::uint64_t at, std::span<const std::byte> data) const;
    /// All of it, to an empty file. Shares the blocks where the host can, which takes no time.
    void copyFrom(const HostFile& source) const;
    void resize(std::uint64_t size) const;
    /// Returns once all of it is safe on the disk.
    void sync() const;
    /// Fails at once where writing that much more would fill the disk to its last byte first.
    void requireRoom(std::uint64_t bytes) const;
    /// Has a long file reach its disk as it grows from `before` to `now`.
    void writeSteadily(std::uint64_t before, std::uint64_t now) const;

  private:
    Descriptor descriptor_;
};

/// A file in the making. It has no name until it is whole, so that nothing half-done is left
/// behind, even by a process that is killed.
class NewFile {
  public:
    /// In the folder in which it will stand.
    explicit NewFile(const std::filesystem::path& folder);

    const HostFile& file() const { return file_; }
    /// Puts the file in place once it is safe on the disk. False when there is one of that name and
    /// it must stay. `begin` is called when only the name is left to give, and may throw.
    bool finish(const std::filesystem::path& path, bool replace,
                const std::function<void()>& begin = {});

  private:
    bool takeName(const std::filesystem::path& path);

    std::filesystem::path folder_;
    HostFile file_;
    /// Set where the folder cannot hold files without a name.
    UnfinishedCopy temporary_;
};

/// Does what writes a file into a folder. If that fails, the Failure names the folder and tells why
/// it takes none. All that takes long in there is the folder's disk, as the job will say, but for
/// what has a DiskLook of its own: the reading of what is written.
void writeInto(const std::filesystem::path& folder, const std::function<void()>& work);

/// The device that holds a folder, or would hold it if it were still there.
std::uint64_t diskWith(std::filesystem::path folder);

/// The whole file; nothing when it cannot be read or is larger than a text of ours ever is.
std::optional<std::string> readText(const std::filesystem::path& path);
/// Whoever reads the file meets the old text or the new one.
void writeText(const std::filesystem::path& path, std::string_view text);

}  // namespace tovan::recorder
