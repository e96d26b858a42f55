#include "engine/disclib/failed_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <vector>

#include "platform/system/descriptor.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

bool isReadable(const std::string& path, const std::function<bool()>& isGivenUp) {
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    if (!file) return false;
    std::vector<std::byte> buffer(1 << 20);
    ssize_t count = 0;
    do {
        count = ::read(file.get(), buffer.data(), buffer.size());
    } while (count > 0 && !isGivenUp());
    return count >= 0;
}

}  // namespace

FailedFiles& FailedFiles::ofProcess() {
    static FailedFiles files;
    return files;
}

void FailedFiles::note(const std::u16string& path) {
    std::scoped_lock lock(changing_);
    paths_.insert(path);
}

bool FailedFiles::isEmpty() const {
    std::scoped_lock lock(changing_);
    return paths_.empty();
}

bool FailedFiles::stillFails(const std::u16string& path, const std::function<bool()>& isGivenUp) {
    {
        std::scoped_lock lock(changing_);
        if (!paths_.contains(path)) return false;
    }
    if (!isReadable(findHostPath(path), isGivenUp)) return true;
    std::scoped_lock lock(changing_);
    if (!isGivenUp()) paths_.erase(path);
    return false;
}

}  // namespace tovan::engine
