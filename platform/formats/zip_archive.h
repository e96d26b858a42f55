#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tovan {

/// What can be wrong with a file in an archive. Thrown, since a file that is there but cannot be
/// read is no ordinary case.
enum class ZipError : int {
    /// The data is no zip data, or not what the archive says about it.
    damaged = -103,
    /// The fault is the reader's.
    internal = -104,
    checksum = -105,
};

/// Reads files out of a zip archive, one at a time. The archive itself is kept in memory, so that
/// it may be replaced on the disk meanwhile.
class ZipArchive {
  public:
    /// None when the path is no archive that can be read.
    explicit ZipArchive(std::u16string_view path);

    explicit operator bool() const { return file_ != nullptr; }

    // Names are found without regard to the case of ASCII letters.
    /// Nothing for a file that is not in the archive.
    std::optional<std::uint64_t> sizeOf(std::u16string_view name) const;
    /// The whole file. Nothing when it is not in the archive; throws a ZipError when it is damaged
    /// or larger than the limit.
    std::optional<std::vector<std::byte>> read(std::u16string_view name,
                                               std::uint32_t limit = 64u << 20) const;

  private:
    struct Entry {
        std::uint64_t directoryOffset;
        std::uint64_t number;
        std::uint64_t packedSize;
        std::uint64_t size;
    };
    struct Closer {
        void operator()(void* file) const;
    };

    bool readDirectory();
    const Entry* find(std::u16string_view name) const;

    std::vector<std::byte> content_;
    std::unique_ptr<void, Closer> file_;
    std::map<std::string, Entry, std::less<>> entries_;
};

}  // namespace tovan
