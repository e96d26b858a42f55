/*
 * Asks for reading and writing together; failures other than EACCES, such as a missing device
 * file, do not count as forbidden.
 */
#include "platform/system/device_access.h"

#include <unistd.h>

#include <cerrno>

namespace tovan {

bool isDeviceForbidden(const Volume& volume) {
    return !volume.device.empty() && access(volume.device.c_str(), R_OK | W_OK) != 0 &&
           errno == EACCES;
}

}  // namespace tovan
