#include "launcher/frames/media/disk_watch.h"

#include <fstream>
#include <iterator>
#include <utility>

#include "platform/system/disk_tables.h"

namespace tovan::launcher {
namespace {

/// As the system has them: another disk may have the place of one by now.
std::string currentMounts() {
    std::ifstream table(DiskTables::current().mounts);
    return {std::istreambuf_iterator<char>(table), {}};
}

}  // namespace

void DiskWatch::follow(bool isWanted) {
    isWanted_ = isWanted;
    if (!isWanted || isLooking_) return;
    mounts_ = currentMounts();
    lookLater();
}

void DiskWatch::lookLater() {
    constexpr DWORD kPollInterval = 2'000;
    isLooking_ = true;
    clock_.later(kPollInterval, [this] { look(); });
}

void DiskWatch::look() {
    isLooking_ = false;
    if (!isWanted_) return;
    lookLater();
    std::string now = currentMounts();
    if (std::exchange(mounts_, now) != now) changed_();
}

}  // namespace tovan::launcher
