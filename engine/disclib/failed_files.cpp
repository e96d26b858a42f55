/*
 * Remembers by path which source files failed and which were read to their end, and derives from
 * the failures the disks whose other files need reading first. One mutex guards the map; it is
 * held for lookups and stores, but not while files are opened or read.
 */
#include "engine/disclib/failed_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <vector>

#include "platform/system/descriptor.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

// O_NONBLOCK keeps the open from hanging on a FIFO that has no writer.
Descriptor openFile(const std::u16string& path) {
    return Descriptor(::open(findHostPath(path).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
}

}  // namespace

FailedFiles& FailedFiles::ofProcess() {
    static FailedFiles files;
    return files;
}

void FailedFiles::note(const std::u16string& path) {
    std::scoped_lock lock(changing_);
    readable_[path] = false;
}

std::set<dev_t> FailedFiles::disks() const {
    // Copied under the mutex, so that a slow disk in the loop below holds up no other thread.
    const auto known = [this] {
        std::scoped_lock lock(changing_);
        return readable_;
    }();
    std::set<dev_t> disks;
    for (const auto& [path, isGood] : known) {
        if (isGood) continue;
        // One that has gone, or is forbidden by now, says nothing against its disk.
        const Descriptor file = openFile(path);
        struct stat status {};
        if (file && ::fstat(file.get(), &status) == 0) disks.insert(status.st_dev);
    }
    return disks;
}

bool FailedFiles::isInDoubt(const std::u16string& path, const std::set<dev_t>& disks) const {
    if (disks.empty() || wasRead(path)) return false;
    struct stat status {};
    return ::stat(findHostPath(path).c_str(), &status) == 0 && disks.contains(status.st_dev);
}

bool FailedFiles::wasRead(const std::u16string& path) const {
    std::scoped_lock lock(changing_);
    const auto known = readable_.find(path);
    return known != readable_.end() && known->second;
}

bool FailedFiles::isReadable(const std::u16string& path,
                             const std::function<bool(std::size_t bytes)>& goesOn) {
    const Descriptor file = openFile(path);
    if (!file) return false;
    std::vector<std::byte> buffer(1 << 20);
    ssize_t count = 0;
    while ((count = ::read(file.get(), buffer.data(), buffer.size())) > 0) {
        // True here stores nothing: a failure noted earlier stays noted.
        if (!goesOn(static_cast<std::size_t>(count))) return true;
    }
    std::scoped_lock lock(changing_);
    // 0 is the end of the file, -1 a read error; only the first counts as readable.
    return readable_[path] = count == 0;
}

}  // namespace tovan::engine
