#include "launcher/skin/zip_file.h"

#include <algorithm>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/skin/skin_errors.h"
#include "launcher/skin/skin_limits.h"
#include "platform/base/last_error.h"
#include "platform/system/files.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

int messageFor(ZipError error) {
    if (error == ZipError::internal) return skin_error::kUnpackingFailed;
    return error == ZipError::checksum ? skin_error::kWrongChecksum : skin_error::kDamaged;
}

std::u16string_view withinLimit(std::u16string_view path) {
    const File file(path, Access::read, Share::read, Disposition::openExisting);
    if (file && file.size() > skin_limit::kPackageSize) {
        LogMessage(u"%s: The package is too large", path);
        throw TovanWin32Err{ERROR_INVALID_DATA};
    }
    return path;
}

}  // namespace

ZipFile::ZipFile(std::u16string_view path) : archive_(withinLimit(path)) {
    if (!archive_) throw TovanWin32Err{ERROR_FILE_NOT_FOUND};
}

std::optional<std::vector<std::byte>> ZipFile::unpack(std::u16string_view name,
                                                      std::uint32_t limit) {
    const std::scoped_lock lock(reading_);
    try {
        return archive_.read(name, limit);
    } catch (ZipError error) {
        throw TovanUIErr{messageFor(error), std::u16string(name)};
    }
}

std::optional<std::vector<std::byte>> ZipFile::ReadEntry(std::u16string_view name,
                                                         std::uint32_t limit) {
    try {
        return unpack(name, limit);
    } catch (const TovanUIErr& error) {
        if (damageTold_.exchange(true)) {
            LogMessage(u"%s", error.GetErrorText());
        } else {
            reportError();
        }
        return std::nullopt;
    }
}

ComPtr<IStream> ZipFile::OpenStream(std::u16string_view name) {
    const auto content = ReadEntry(name);
    if (!content) return nullptr;
    const GlobalMemory block = GlobalMemory::allocate(content->size());
    std::ranges::copy(*content, block.bytes().begin());
    return CreateStreamOnHGlobal(block);
}

}  // namespace tovan::launcher
