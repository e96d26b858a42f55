#include "platform/system/disk_look.h"

#include <map>
#include <mutex>

#include "platform/base/time.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

constexpr DWORD kSlow = 3'000;  // milliseconds

}  // namespace

struct DiskLooks::Open {
    struct Look {
        std::string path;
        DWORD since;
    };

    std::mutex changing;
    /// By their numbers, so the oldest comes first.
    std::map<std::uint64_t, Look> looks;
    std::uint64_t last = 0;
};

DiskLooks::DiskLooks() : open_(std::make_shared<Open>()) {}

std::u16string DiskLooks::slowest() const {
    std::string path;
    {
        const std::scoped_lock lock(open_->changing);
        if (open_->looks.empty()) return {};
        const Open::Look& oldest = open_->looks.begin()->second;
        if (GetTickCount() - oldest.since < kSlow) return {};
        path = oldest.path;
    }
    return fromHostPath(path);
}

DiskLook::DiskLook(const DiskLooks& job, std::string_view path) : open_(job.open_) {
    const std::scoped_lock lock(open_->changing);
    number_ = ++open_->last;
    open_->looks.emplace(number_, DiskLooks::Open::Look{std::string(path), GetTickCount()});
}

DiskLook::~DiskLook() {
    const std::scoped_lock lock(open_->changing);
    open_->looks.erase(number_);
}

}  // namespace tovan
