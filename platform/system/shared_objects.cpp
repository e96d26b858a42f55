#include "platform/system/shared_objects.h"

#include <sys/mman.h>
#include <sys/stat.h>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/byte_locks.h"
#include "platform/system/host_error.h"
#include "platform/system/host_folders.h"

namespace tovan {
namespace {

/// Everybody who has an object open shares a lock on the first of these bytes of its file.
constexpr std::int64_t kOpen = 0;
constexpr std::int64_t kOwned = 1;

constexpr std::chrono::milliseconds kBetweenAttempts(5);

std::string lockFileOf(std::u16string_view name) {
    constexpr std::u16string_view kDefault = u"Local\\";
    if (name.starts_with(kDefault)) name.remove_prefix(kDefault.size());
    return runtimeFolder() / ("mavelin-" + toUtf8(name));
}

}  // namespace

SharedName::SharedName(std::u16string_view name, std::size_t size)
    : file_(open(lockFileOf(name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600)) {
    if (file_ && prepare(static_cast<off_t>(size))) return;
    hostFailure();
    file_ = Descriptor();
}

bool SharedName::prepare(off_t size) {
    if (trySetLock(file_, kOpen, ByteLock::exclusive)) {
        // What others left there has died with them. A mutex has no bytes, and may be polled.
        if (size > 0 && (ftruncate(file_.get(), 0) != 0 || ftruncate(file_.get(), size) != 0))
            return false;
    } else if (errno == EAGAIN) {
        existed_ = true;
    } else {
        return false;
    }
    // Waits until whoever has just made the object is ready.
    if (!setLock(file_, kOpen, ByteLock::shared)) return false;
    struct stat found {};
    if (fstat(file_.get(), &found) != 0) return false;
    if (found.st_size < size) errno = EINVAL;
    return found.st_size >= size;
}

SharedName::~SharedName() {
    if (file_) freeLocks(file_);
}

SharedMemory::SharedMemory(std::u16string_view name, std::size_t size) : name_(name, size) {
    if (!name_.file()) return;
    void* const place =
        mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, name_.file().get(), 0);
    if (place == MAP_FAILED) {
        hostFailure();
    } else {
        bytes_ = {static_cast<std::byte*>(place), size};
    }
}

SharedMemory::~SharedMemory() {
    if (*this) munmap(bytes_.data(), bytes_.size());
}

bool NamedMutex::try_lock_for(std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!tryLock()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(kBetweenAttempts);
    }
    return true;
}

bool NamedMutex::tryLock() {
    std::scoped_lock lock(changing_);
    const auto self = std::this_thread::get_id();
    if (owner_ != self) {
        if (depth_ > 0 || !trySetLock(name_.file(), kOwned, ByteLock::exclusive)) return false;
        owner_ = self;
    }
    ++depth_;
    return true;
}

bool NamedMutex::unlock() {
    std::scoped_lock lock(changing_);
    if (owner_ != std::this_thread::get_id()) return false;
    if (--depth_ == 0) {
        owner_ = {};
        setLock(name_.file(), kOwned, ByteLock::none);
    }
    return true;
}

}  // namespace tovan
