#include "launcher/core/tasks/kept_room.h"

#include <algorithm>
#include <random>
#include <vector>

#include "launcher/foundation/places.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::launcher {

bool KeptRoom::keep(std::uint64_t size) const {
    constexpr std::uint64_t kLeast = 64 << 10;
    const auto found = FindFiles(file_);
    const std::uint64_t kept = found.empty() ? 0 : found.front().size;
    // Nobody else may take it in between, so it stays until there is more.
    if (kept >= size || (kept > 0 && !HasFreeSpace(file_, size / 1024))) return true;
    while (size >= kLeast && !occupy(size)) size /= 2;
    return kept > 0 || size >= kLeast;
}

bool KeptRoom::write(const std::function<bool()>& write) const {
    if (write()) return true;
    if (!DeleteFile(file_)) return false;
    const bool isWritten = write();
    keep();
    return isWritten;
}

bool KeptRoom::occupy(std::uint64_t size) const {
    // Some disks would press zeros together.
    std::vector<std::uint32_t> noise(size / sizeof(std::uint32_t));
    std::ranges::generate(noise, std::minstd_rand());
    ReplacementFile file(file_);
    return file && file.file().write(std::as_bytes(std::span(noise))) &&
           file.commit(ReplacementFile::Flush::later);
}

}  // namespace tovan::launcher
