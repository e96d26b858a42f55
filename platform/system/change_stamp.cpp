#include "platform/system/change_stamp.h"

#include <sys/stat.h>

#include <ctime>

namespace tovan {
namespace {

/// The step of the coarsest file times, those of FAT.
constexpr std::time_t kSettlingSeconds = 2;

// Of the FNV-1a hash.
constexpr std::uint64_t kOffsetBasis = 0xCBF29CE484222325;
constexpr std::uint64_t kPrime = 0x100000001B3;

}  // namespace

std::uint64_t changeStamp(std::initializer_list<const char*> paths) {
    std::uint64_t stamp = kOffsetBasis;
    const auto add = [&](std::uint64_t value) { stamp = (stamp ^ value) * kPrime; };
    for (const char* path : paths) {
        struct stat file {};
        if (stat(path, &file) == 0 && std::time(nullptr) - file.st_ctim.tv_sec <= kSettlingSeconds)
            return 0;
        add(file.st_dev);
        add(file.st_ino);
        add(file.st_ctim.tv_sec);
        add(file.st_ctim.tv_nsec);
    }
    return stamp;
}

}  // namespace tovan
