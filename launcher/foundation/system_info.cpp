#include "launcher/foundation/system_info.h"

#include "platform/system/environment.h"

namespace tovan::launcher {

static_assert(DriveLetterFromMask(0x14) == u'C' && DriveLetterFromMask(0) == u'[');

bool IsInternetConnected() {
    return InternetGetConnectedState();
}

std::optional<FileVersion> GetFileVersion(std::u16string_view path) {
    return GetFileVersionInfo(path);
}

}  // namespace tovan::launcher
