/*
 * Opens the device of a removable or CD volume by its letter and locks it with repeated attempts.
 */
#include "launcher/foundation/mofs/win_ioctl.h"

#include "launcher/foundation/log.h"
#include "platform/system/volumes.h"

namespace tovan::launcher::mofs {

WinIOCTL::WinIOCTL(char16_t letter) {
    const DriveType type = GetDriveType(std::u16string{letter, u':', u'\\'});
    if (type == DRIVE_REMOVABLE || type == DRIVE_CDROM) {
        device_ = VolumeDevice(letter);
    } else {
        DebugPrintf(u"Cannot eject.  Drive type is incorrect.\n");
    }
}

bool WinIOCTL::Lock() {
    constexpr int kAttempts = 20;
    constexpr DWORD kPause = 500;
    // A device_ that was never opened ends the loop before its first pause, so a refused drive
    // fails at once.
    for (int attempt = 0; device_ && attempt < kAttempts; ++attempt) {
        if (device_.lock()) return true;
        Sleep(kPause);
    }
    return false;
}

}  // namespace tovan::launcher::mofs
