#include "launcher/skin/zip_file.h"

#include "launcher/foundation/errors.h"
#include "platform/base/last_error.h"

namespace tovan::launcher {
namespace {

// Messages of the language library
constexpr int kDamaged = 6003;
constexpr int kWrongChecksum = 6004;

}  // namespace

ZipFile::ZipFile(std::u16string_view path) : archive_(path) {
    if (!archive_) throw TovanWin32Err{ERROR_FILE_NOT_FOUND};
}

std::optional<std::vector<std::byte>> ZipFile::ReadEntry(std::u16string_view name,
                                                         std::uint32_t limit) const {
    try {
        return archive_.read(name, limit);
    } catch (ZipError error) {
        const int message = error == ZipError::checksum ? kWrongChecksum : kDamaged;
        throw TovanUIErr{message, std::u16string(name)};
    }
}

}  // namespace tovan::launcher
