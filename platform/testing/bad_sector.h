#pragma once

#include <dlfcn.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>

namespace tovan {

/// While it lives, each read() of a file that meets this byte fails, and is counted: a disk takes
/// up to a minute to give up on a sector. Only one source of a program can include this.
class BadSector {
  public:
    BadSector(const std::filesystem::path& file, off_t byte) : byte_(byte) {
        stat(file.c_str(), &file_);
        present_ = this;
    }
    BadSector(const BadSector&) = delete;
    BadSector& operator=(const BadSector&) = delete;
    ~BadSector() { present_ = nullptr; }

    int reads() const { return reads_; }

    static bool isMetBy(int file, std::size_t size) {
        BadSector* const sector = present_;
        struct stat read {};
        if (!sector || fstat(file, &read) != 0 || read.st_ino != sector->file_.st_ino ||
            read.st_dev != sector->file_.st_dev)
            return false;
        const off_t from = lseek(file, 0, SEEK_CUR);
        const bool isMet = from <= sector->byte_ && sector->byte_ < from + static_cast<off_t>(size);
        sector->reads_ += isMet;
        return isMet;
    }

  private:
    static inline std::atomic<BadSector*> present_;

    const off_t byte_;
    struct stat file_ {};
    std::atomic<int> reads_ = 0;
};

}  // namespace tovan

extern "C" __attribute__((visibility("default"))) ssize_t read(int file, void* into, size_t size) {
    static const auto original = reinterpret_cast<decltype(&read)>(dlsym(RTLD_NEXT, "read"));
    if (!tovan::BadSector::isMetBy(file, size)) return original(file, into, size);
    errno = EIO;
    return -1;
}
