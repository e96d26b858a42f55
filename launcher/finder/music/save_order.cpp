/*
 * Lets one writer through at a time, and only with a revision no older than the newest one saved
 * to that file.
 */
#include "launcher/finder/music/save_order.h"

namespace tovan::launcher {

DWORD SaveOrder::save(const std::u16string& file, std::uint64_t revision,
                      const std::function<DWORD()>& write) {
    const std::scoped_lock lock(saving_);
    std::uint64_t& newest = newest_[file];
    if (revision < newest) return ERROR_SUCCESS;
    const DWORD error = write();
    // After a failed write an older state may still be saved.
    if (!error) newest = revision;
    return error;
}

}  // namespace tovan::launcher
