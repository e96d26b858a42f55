/*
 * Keeps a table of the disk calls that are under way, which the copies of a DiskLooks share
 * through one pointer. A DiskLook enters the table when it is made and leaves it when it goes, and
 * an outer look of the same job is out of the table meanwhile. The mutex guards both the table and
 * the counter, so slowest() can ask from another thread.
 */
#include "platform/system/disk_look.h"

#include <map>
#include <mutex>
#include <utility>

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
        // The unsigned difference stays right when the tick count wraps: from 0xFFFFFF00 to 0x100
        // are 0x200, or 512 milliseconds.
        if (GetTickCount() - oldest.since < kSlow) return {};
        path = oldest.path;
    }
    return fromHostPath(path);
}

thread_local DiskLook* DiskLook::innermost = nullptr;

DiskLook::DiskLook(const DiskLooks& job, std::string_view path) : DiskLook(job.open_, path) {}

DiskLook::DiskLook(std::string_view path) : DiskLook(innermost ? innermost->job_ : nullptr, path) {}

DiskLook::DiskLook(std::string_view path, const DiskLooks& other)
    : DiskLook(innermost ? innermost->job_ : other.open_, path) {}

// Without a job the path becomes empty, which keeps begin() and end() from touching a null `job_`.
DiskLook::DiskLook(Job job, std::string_view path)
    : job_(std::move(job)), path_(job_ ? path : kNoDisk), outer_(std::exchange(innermost, this)) {
    if (outer_ && outer_->job_ == job_) outer_->end();
    begin();
}

DiskLook::~DiskLook() {
    end();
    innermost = outer_;
    if (outer_ && outer_->job_ == job_) outer_->begin();
}

void DiskLook::begin() {
    if (path_.empty()) return;
    const std::scoped_lock lock(job_->changing);
    number_ = ++job_->last;
    job_->looks.emplace(number_, DiskLooks::Open::Look{path_, GetTickCount()});
}

void DiskLook::end() {
    if (path_.empty()) return;
    const std::scoped_lock lock(job_->changing);
    job_->looks.erase(number_);
}

}  // namespace tovan
