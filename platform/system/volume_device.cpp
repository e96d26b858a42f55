/*
 * Opens the device file of a drive letter, locks it with flock() and has UDisks2 unmount it,
 * turning errno into the last error on failure.
 */
#include "platform/system/volume_device.h"

#include <fcntl.h>
#include <sys/file.h>

#include "platform/system/host_error.h"
#include "platform/system/mounts.h"
#include "platform/system/udisks.h"
#include "platform/system/volumes.h"

namespace tovan {

// O_NONBLOCK lets a disc drive be opened without a disc in it.
VolumeDevice::VolumeDevice(char16_t letter)
    : path_(findVolume(letter).value_or(Volume()).device),
      device_(open(path_.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)) {}

bool VolumeDevice::lock() {
    return flock(device_.get(), LOCK_EX | LOCK_NB) == 0 ||
           hostFailure(errno == EWOULDBLOCK ? EBUSY : errno);
}

bool VolumeDevice::unlock() {
    return flock(device_.get(), LOCK_UN) == 0 || hostFailure();
}

bool VolumeDevice::dismount() {
    if (!device_) return hostFailure(EBADF);
    // A device that is mounted nowhere counts as dismounted.
    return mountedFolder(path_).empty() || unmountDevice(path_) || hostFailure();
}

}  // namespace tovan
