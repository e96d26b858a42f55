#pragma once

#include <atomic>
#include <mutex>

#include "platform/com/stream.h"
#include "platform/formats/zip_archive.h"

namespace tovan::launcher {

/// A skin package. Any thread may read it.
class ZipFile {
  public:
    /// Throws a TovanWin32Err when the file is missing or no package.
    explicit ZipFile(std::u16string_view path);

    /// 0 for an entry that is not there.
    std::uint64_t sizeOf(std::u16string_view name) const {
        return archive_.sizeOf(name).value_or(0);
    }
    /// The whole entry, found without regard to case. Nothing when the package lacks it, or when it
    /// is damaged or larger than the limit. The user is told of the first damage in a package; the
    /// log has the rest, since the remedy is the same.
    std::optional<std::vector<std::byte>> ReadEntry(std::u16string_view name,
                                                    std::uint32_t limit = 64u << 20);
    /// The same as a stream; null for nothing.
    ComPtr<IStream> OpenStream(std::u16string_view name);

  private:
    std::optional<std::vector<std::byte>> unpack(std::u16string_view name, std::uint32_t limit);

    std::mutex reading_;
    ZipArchive archive_;
    std::atomic<bool> damageTold_ = false;
};

}  // namespace tovan::launcher
