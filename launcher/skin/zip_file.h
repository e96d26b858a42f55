#pragma once

#include "platform/formats/zip_archive.h"

namespace tovan::launcher {

/// A skin package.
class ZipFile {
  public:
    /// Throws a TovanWin32Err when the file is missing or no package.
    explicit ZipFile(std::u16string_view path);

    /// 0 for an entry that is not there.
    std::uint64_t SizeOf(std::u16string_view name) const {
        return archive_.sizeOf(name).value_or(0);
    }
    /// The whole entry, found without regard to case. Nothing when the package lacks it; throws a
    /// TovanUIErr when it is damaged or larger than the limit.
    std::optional<std::vector<std::byte>> ReadEntry(std::u16string_view name,
                                                    std::uint32_t limit = 64u << 20) const;

  private:
    ZipArchive archive_;
};

}  // namespace tovan::launcher
