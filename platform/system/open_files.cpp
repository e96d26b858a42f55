#include "platform/system/open_files.h"

#include <fcntl.h>

#include <algorithm>
#include <array>
#include <cstdint>

#include "platform/base/last_error.h"
#include "platform/system/byte_locks.h"
#include "platform/system/host_folders.h"

namespace tovan {
namespace {

/// Every file has its own few bytes among the locks. Who uses the file shares a lock on the byte of
/// each thing that he does and of each thing that he denies the others.
struct Use {
    std::int64_t byte;
    /// Who has a lock here stands against it.
    std::int64_t opponent;
    bool wanted;
};
constexpr std::int64_t kChanging = 0;
constexpr std::int64_t kReading = 1;
constexpr std::int64_t kWriting = 2;
constexpr std::int64_t kDenyingToRead = 3;
constexpr std::int64_t kDenyingToWrite = 4;
constexpr std::uint64_t kBytes = 8;

constexpr bool has(unsigned set, unsigned bit) {
    return (set & bit) != 0;
}

std::array<Use, 4> usesOf(Access access, Share share) {
    const auto does = static_cast<unsigned>(access);
    const auto allows = static_cast<unsigned>(share);
    return {{{kReading, kDenyingToRead, has(does, 1)},
             {kWriting, kDenyingToWrite, has(does, 2)},
             {kDenyingToRead, kReading, !has(allows, 1)},
             {kDenyingToWrite, kWriting, !has(allows, 2)}}};
}

std::int64_t firstByteOf(const struct stat& file) {
    std::uint64_t mixed = file.st_ino * 0x9E3779B97F4A7C15 + file.st_dev;
    mixed = (mixed ^ mixed >> 32) * 0xD6E8FEB86659FD93;
    return static_cast<std::int64_t>((mixed >> 5) * kBytes);
}

Descriptor openLocks() {
    static const std::string path = [] {
        try {
            return runtimeFolder() / "mavelin-open-files";
        } catch (const std::filesystem::filesystem_error&) {
            return std::filesystem::path();
        }
    }();
    return Descriptor(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
}

}  // namespace

OpenFileClaim::OpenFileClaim(const struct stat& file, Access access, Share share)
    : locks_(openLocks()) {
    // Where the user's processes have nothing in common, files still open.
    if (!locks_) return;
    const std::int64_t first = firstByteOf(file);
    const auto uses = usesOf(access, share);

    // One at a time, or two could find each other and both give up.
    setLock(locks_, first + kChanging, ByteLock::exclusive);
    granted_ = std::ranges::none_of(uses, [&](const Use& use) {
        return use.wanted && isLockedByOthers(locks_, first + use.opponent);
    });
    for (const Use& use : uses) {
        if (granted_ && use.wanted) setLock(locks_, first + use.byte, ByteLock::shared);
    }
    setLock(locks_, first + kChanging, ByteLock::none);
    if (!granted_) SetLastError(ERROR_SHARING_VIOLATION);
}

OpenFileClaim::~OpenFileClaim() {
    if (locks_) freeLocks(locks_);
}

}  // namespace tovan
