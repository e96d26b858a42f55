#pragma once

#include <fcntl.h>

#include <cerrno>
#include <cstdint>

#include "platform/system/descriptor.h"

/// Locks on single bytes of a file, which need not be there. They belong to the open descriptor:
/// another one stands against them even in the same process, and the host frees them when it is
/// closed or its process dies. What fails says why in errno.
namespace tovan {

enum class ByteLock : short { none = F_UNLCK, shared = F_RDLCK, exclusive = F_WRLCK };

namespace detail {

inline bool changeLock(const Descriptor& file, int how, std::int64_t byte, ByteLock lock) {
    struct flock wanted {
        .l_type = static_cast<short>(lock), .l_whence = SEEK_SET, .l_start = byte, .l_len = 1
    };
    int result;
    do {
        result = fcntl(file.get(), how, &wanted);
    } while (result != 0 && errno == EINTR);
    return result == 0;
}

}  // namespace detail

/// Changes the lock once nobody stands against it.
inline bool setLock(const Descriptor& file, std::int64_t byte, ByteLock lock) {
    return detail::changeLock(file, F_OFD_SETLKW, byte, lock);
}

/// The same without waiting: EAGAIN when somebody stands against it.
inline bool trySetLock(const Descriptor& file, std::int64_t byte, ByteLock lock) {
    return detail::changeLock(file, F_OFD_SETLK, byte, lock);
}

/// Whether another descriptor has a lock on the byte.
inline bool isLockedByOthers(const Descriptor& file, std::int64_t byte) {
    struct flock found {
        .l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = byte, .l_len = 1
    };
    return fcntl(file.get(), F_OFD_GETLK, &found) == 0 && found.l_type != F_UNLCK;
}

/// Frees all locks of the descriptor, which closing alone puts off while a program that is just
/// being started still has a copy of it.
inline void freeLocks(const Descriptor& file) {
    struct flock all {
        .l_type = F_UNLCK, .l_whence = SEEK_SET
    };
    fcntl(file.get(), F_OFD_SETLK, &all);
}

}  // namespace tovan
