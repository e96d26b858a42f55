#include "platform/system/disk_look.h"

#include <map>
#include <mutex>

#include "platform/base/time.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

constexpr DWORD kSlow = 3'000;  // milliseconds

struct Look {
    std::string path;
    DWORD since;
};

struct Looks {
    std::mutex changing;
    /// By their numbers, so the oldest comes first.
    std::map<std::uint64_t, Look> open;
    std::uint64_t last = 0;
};

/// Work on a disk that never answers may outlive all else.
Looks& looks() {
    static auto& all = *new Looks;
    return all;
}

}  // namespace

DiskLook::DiskLook(std::string_view path) {
    const std::scoped_lock lock(looks().changing);
    number_ = ++looks().last;
    looks().open.emplace(number_, Look{std::string(path), GetTickCount()});
}

DiskLook::~DiskLook() {
    const std::scoped_lock lock(looks().changing);
    looks().open.erase(number_);
}

std::u16string slowestLook() {
    std::string path;
    {
        const std::scoped_lock lock(looks().changing);
        if (looks().open.empty()) return {};
        const Look& oldest = looks().open.begin()->second;
        if (GetTickCount() - oldest.since < kSlow) return {};
        path = oldest.path;
    }
    return fromHostPath(path);
}

}  // namespace tovan
