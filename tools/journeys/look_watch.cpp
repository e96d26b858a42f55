/// Preloaded into the launcher, writes down each look at the files in its user's home, with the
/// calls that led there; looks.py reads it. The launcher's own files lie in hidden folders.
///
/// A part of the home may stand for a disk that sleeps: as long as the file that ASLEEP names
/// exists, whoever looks at a path with the words in it waits.
///
/// What lies in the folder SYSTEM takes the place of the system's own tables, such as that of the
/// mounted disks.

#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <span>
#include <sstream>
#include <string>
#include <string_view>

namespace {

bool isOfUser(std::string_view path) {
    static const std::string home = std::getenv("HOME") + std::string("/");
    return path.starts_with(home) && path.substr(home.size(), 1) != ".";
}

void writeDown(std::string_view call, std::string_view path) {
    static const int log =
        open(std::getenv("LOOK_LOG"), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0666);
    void* callers[1000];
    std::ostringstream line;
    line << call << ' ' << path;
    for (void* const caller : std::span(callers, backtrace(callers, std::size(callers)))) {
        Dl_info module;
        if (!dladdr(caller, &module) || !module.dli_fname) continue;
        line << '\t' << module.dli_fname << '+'
             << static_cast<char*>(caller) - static_cast<char*>(module.dli_fbase);
    }
    line << '\n';
    if (write(log, line.view().data(), line.view().size()) < 0) std::abort();
}

bool isAsleep(std::string_view path) {
    static const char* const asleep = std::getenv("ASLEEP");
    std::string words;
    return asleep && std::getline(std::ifstream(asleep), words) && path.find(words) != path.npos;
}

void waitForDisk(std::string_view path) {
    constexpr useconds_t kPollInterval = 20'000;
    while (isAsleep(path)) usleep(kPollInterval);
}

void look(const char* call, const char* path) {
    static thread_local bool isWriting = false;
    if (isWriting || !path || !isOfUser(path)) return;
    isWriting = true;
    const int error = errno;
    writeDown(call, path);
    waitForDisk(path);
    errno = error;
    isWriting = false;
}

const char* table(const char* path) {
    static const char* const system = std::getenv("SYSTEM");
    static thread_local std::string ours;
    const bool isTable = path && (std::string_view(path).starts_with("/proc/self/mount") ||
                                  std::string_view(path).starts_with("/sys/dev/"));
    if (!system || !isTable) return path;
    ours = std::string(system) + path;
    return faccessat(AT_FDCWD, ours.c_str(), F_OK, 0) == 0 ? ours.c_str() : path;
}

}  // namespace

// Calls of the C library that take a path. Ours has the symbol's name alone, since the headers may
// declare the function otherwise: open() as one with further parameters.
#define WATCH(Result, name, parameters, ...)                                      \
    extern "C" Result watched_##name parameters __asm__(#name);                   \
    extern "C" Result watched_##name parameters {                                 \
        static const auto original =                                              \
            reinterpret_cast<decltype(&watched_##name)>(dlsym(RTLD_NEXT, #name)); \
        look(#name, path);                                                        \
        return original(__VA_ARGS__);                                             \
    }

WATCH(int, access, (const char* path, int mode), path, mode)
WATCH(int, chmod, (const char* path, mode_t mode), path, mode)
WATCH(int, inotify_add_watch, (int file, const char* path, unsigned events), file, path, events)
WATCH(int, mkdir, (const char* path, mode_t mode), path, mode)
WATCH(int, mkostemp, (char* path, int flags), path, flags)
WATCH(int, mkstemp, (char* path), path)
WATCH(int, rename, (const char* path, const char* to), path, to)
WATCH(int, renameat2, (int at, const char* from, int atTo, const char* path, unsigned flags), at,
      from, atTo, path, flags)
WATCH(int, linkat, (int at, const char* from, int atTo, const char* path, int flags), at, from,
      atTo, path, flags)
WATCH(int, rmdir, (const char* path), path)
WATCH(int, unlink, (const char* path), path)
WATCH(char*, realpath, (const char* path, char* to), table(path), to)
WATCH(ssize_t, readlink, (const char* path, char* to, std::size_t size), path, to, size)
WATCH(ssize_t, getxattr, (const char* path, const char* name, void* to, std::size_t size), path,
      name, to, size)
WATCH(void*, opendir, (const char* path), path)
WATCH(void*, fopen, (const char* path, const char* mode), path, mode)
WATCH(void*, fopen64, (const char* path, const char* mode), table(path), mode)
WATCH(void*, setmntent, (const char* path, const char* mode), table(path), mode)
WATCH(int, open, (const char* path, int flags, mode_t mode), path, flags, mode)
WATCH(int, open64, (const char* path, int flags, mode_t mode), path, flags, mode)
WATCH(int, openat, (int at, const char* path, int flags, mode_t mode), at, path, flags, mode)
WATCH(int, openat64, (int at, const char* path, int flags, mode_t mode), at, path, flags, mode)
WATCH(int, stat, (const char* path, void* to), path, to)
WATCH(int, stat64, (const char* path, void* to), path, to)
WATCH(int, lstat, (const char* path, void* to), path, to)
WATCH(int, lstat64, (const char* path, void* to), path, to)
WATCH(int, fstatat, (int at, const char* path, void* to, int flags), at, path, to, flags)
WATCH(int, fstatat64, (int at, const char* path, void* to, int flags), at, path, to, flags)
WATCH(int, statx, (int at, const char* path, int flags, unsigned mask, void* to), at, path, flags,
      mask, to)
WATCH(int, statfs, (const char* path, void* to), path, to)
WATCH(int, statfs64, (const char* path, void* to), path, to)
WATCH(int, statvfs, (const char* path, void* to), path, to)
WATCH(int, statvfs64, (const char* path, void* to), path, to)
