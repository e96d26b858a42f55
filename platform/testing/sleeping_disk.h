/*
 * Holds up C library calls for files below a chosen folder by defining functions under the
 * library's own symbol names. Each wrapper hands its path or descriptor to look() or write(), and
 * both end in answer(), which works out the real place, compares it with the disk's folder and
 * blocks the calling thread if need be. Only then does the wrapper call the next definition, found
 * with dlsym(RTLD_NEXT). The wrappers have no object to ask, so what they consult is static and
 * describes one disk at a time.
 */
#pragma once

#include <dlfcn.h>
#include <fcntl.h>

#include <atomic>
#include <cerrno>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <utility>

#include "platform/system/silent_disks.h"
#include "platform/system/tree_walk.h"
#include "platform/testing/plugged_disks.h"

namespace tovan {

/// While it lives, a folder is the mount point of a disk that keeps whoever looks at a file there
/// or writes one, until it wakes up. Only one source of a program can include this.
class SleepingDisk {
  public:
    /// It falls asleep once it has answered so many calls.
    explicit SleepingDisk(const std::filesystem::path& folder, int answers = 0)
        : folder_(folder), mount_({{"nas", folder_}}) {
        // The members are initialized by now, so the mount and the new patience are in place
        // before the first call can be held.
        const std::scoped_lock lock(changing_);
        asleep_ = folder_;
        answers_ = answers;
        // Static, so it may still be true from an earlier disk.
        isAwaited_ = false;
        isAsleep_ = true;
    }
    SleepingDisk(const SleepingDisk&) = delete;
    ~SleepingDisk() {
        // Comes first, since threads held in answer() get on only after this.
        wakeUp();
        // What waited for it has its answer before the next test begins.
        awaitSilentDisks({folder_});
        // Only now, so that the wait above still runs with the short patience.
        DiskPatience::exchange(before_);
    }

    void wakeUp() const {
        // With the lock held, no thread can slip in between its test of isAwake and its sleep and
        // so miss the notification.
        const std::scoped_lock lock(changing_);
        isAsleep_ = false;
        changed_.notify_all();
    }

    /// Whether it has kept anybody yet.
    bool isAwaited() const { return isAwaited_; }

    /// Before each call that takes a path.
    static void look(int folder, const char* path, bool followsLink = true) {
        // A null path goes straight to the real function, since no std::filesystem::path can be
        // made from it.
        if (path) answer([&] { return placeOf(folder, path, followsLink); });
    }
    /// Before each call that writes to an open file.
    static void write(int file) {
        answer([&] { return openFile(file); });
    }

  private:
    // Takes a function rather than a place, so that nothing is looked up while no disk is asleep.
    static void answer(const auto& findPlace) {
        static thread_local bool isLooking = false;
        // All other tests of the program come here as well, and so do processes that they start.
        if (!isAsleep_ || isLooking) return;
        // Looking up the place may change errno, which the caller must find as it was.
        const int error = errno;
        // findPlace() makes file calls that come through the wrappers again; without this mark
        // they would recurse without end.
        isLooking = true;
        const std::string place = findPlace();
        std::unique_lock lock(changing_);
        const auto isAwake = [&] { return !isAsleep_ || !isWithin(place, asleep_); };
        // Only calls within the folder count, as isAwake() is tested first. With answers = 2 the
        // counter is 2, then 1 for the calls let through; the third finds 0 and waits.
        if (!isAwake() && answers_-- <= 0) {
            isAwaited_ = true;
            // Gives up the lock while it waits, so that wakeUp() can take it and other callers can
            // be held too.
            changed_.wait(lock, isAwake);
        }
        isLooking = false;
        errno = error;
    }
    // The kernel shows each open descriptor as a link to its file. On failure the path is empty,
    // and nothing is thrown into the C caller.
    static std::filesystem::path openFile(int file) {
        std::error_code failed;
        return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), failed);
    }
    static std::string placeOf(int folder, const std::filesystem::path& path, bool followsLink) {
        namespace fs = std::filesystem;
        std::error_code failed;
        // An absolute path replaces what stands before the slash operator, so `above` matters only
        // for relative ones.
        const fs::path above = folder == AT_FDCWD ? fs::current_path(failed) : openFile(folder);
        const fs::path whole = above / path;
        // The weak form also takes files that do not exist yet, such as one that open() is about
        // to create.
        if (followsLink) return fs::weakly_canonical(whole, failed);
        // Only the folder is resolved here. For a link /tmp/a to /nas/b, lstat() concerns /tmp/a,
        // while stat() concerns /nas/b.
        return fs::weakly_canonical(whole.parent_path(), failed) / whole.filename();
    }

    // Guards asleep_ and answers_. The flags are atomic because answer() and isAwaited() read them
    // without it.
    static inline std::mutex changing_;
    static inline std::condition_variable changed_;
    static inline std::string asleep_;
    static inline int answers_ = 0;
    static inline std::atomic<bool> isAsleep_;
    static inline std::atomic<bool> isAwaited_;

    const std::string folder_;
    const PluggedDisks mount_;
    const DiskPatience before_ =
        DiskPatience::exchange({std::chrono::milliseconds(500), std::chrono::milliseconds(1000)});
};

}  // namespace tovan

// Ours have the symbol's name alone, since the headers may declare the function otherwise.
#define SLEEPING_DISK_CALL(Result, name, parameters, look, ...)                    \
    extern "C" __attribute__((visibility("default")))                              \
    Result sleeping_##name parameters __asm__(#name);                              \
    extern "C" Result sleeping_##name parameters {                                 \
        static const auto original =                                               \
            reinterpret_cast<decltype(&sleeping_##name)>(dlsym(RTLD_NEXT, #name)); \
        tovan::SleepingDisk::look;                                                 \
        return original(__VA_ARGS__);                                              \
    }

// Calls that act on the entry itself pass false for followsLink. Renames and linkat() are judged
// by their target alone.
SLEEPING_DISK_CALL(int, access, (const char* path, int mode), look(AT_FDCWD, path), path, mode)
SLEEPING_DISK_CALL(void*, opendir, (const char* path), look(AT_FDCWD, path), path)
SLEEPING_DISK_CALL(int, open, (const char* path, int flags, mode_t mode), look(AT_FDCWD, path),
                   path, flags, mode)
SLEEPING_DISK_CALL(int, openat, (int at, const char* path, int flags, mode_t mode), look(at, path),
                   at, path, flags, mode)
SLEEPING_DISK_CALL(int, stat, (const char* path, void* to), look(AT_FDCWD, path), path, to)
SLEEPING_DISK_CALL(int, lstat, (const char* path, void* to), look(AT_FDCWD, path, false), path, to)
SLEEPING_DISK_CALL(int, fstatat, (int at, const char* path, void* to, int flags),
                   look(at, path, !(flags & AT_SYMLINK_NOFOLLOW)), at, path, to, flags)
SLEEPING_DISK_CALL(int, statx, (int at, const char* path, int flags, unsigned mask, void* to),
                   look(at, path, !(flags & AT_SYMLINK_NOFOLLOW)), at, path, flags, mask, to)
SLEEPING_DISK_CALL(int, statfs, (const char* path, void* to), look(AT_FDCWD, path), path, to)
SLEEPING_DISK_CALL(int, mkdir, (const char* path, mode_t mode), look(AT_FDCWD, path, false), path,
                   mode)
SLEEPING_DISK_CALL(int, unlink, (const char* path), look(AT_FDCWD, path, false), path)
SLEEPING_DISK_CALL(int, rename, (const char* path, const char* to), look(AT_FDCWD, to, false), path,
                   to)
SLEEPING_DISK_CALL(int, renameat2,
                   (int at, const char* path, int in, const char* to, unsigned flags),
                   look(in, to, false), at, path, in, to, flags)
SLEEPING_DISK_CALL(int, linkat, (int at, const char* path, int in, const char* to, int flags),
                   look(in, to, false), at, path, in, to, flags)
SLEEPING_DISK_CALL(ssize_t, write, (int file, const void* data, size_t size), write(file), file,
                   data, size)
SLEEPING_DISK_CALL(ssize_t, pwrite, (int file, const void* data, size_t size, off_t at),
                   write(file), file, data, size, at)
SLEEPING_DISK_CALL(int, ftruncate, (int file, off_t size), write(file), file, size)
SLEEPING_DISK_CALL(int, fsync, (int file), write(file), file)
SLEEPING_DISK_CALL(int, fdatasync, (int file), write(file), file)
SLEEPING_DISK_CALL(int, syncfs, (int file), write(file), file)
