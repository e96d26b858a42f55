/*
 * Loads the locking library once per process and passes calls on to it, with the address of the
 * one shared instance telling this engine from other holders.
 */
#include "engine/disclib/drive_locks.h"

namespace tovan::engine {

DriveLocks::DriveLocks()
    : module_(LoadLibrary(u"Trumbek.dll")),
      change_(entry<drive_lock::LockUnlockCd>(module_, "LockUnlockCd")),
      query_(entry<drive_lock::QueryCd>(module_, "QueryCd")) {}

DriveLocks::~DriveLocks() {
    if (module_) FreeLibrary(module_);
}

const DriveLocks& DriveLocks::library() {
    static const DriveLocks locks;
    return locks;
}

bool DriveLocks::lock(char16_t letter, std::u16string_view program) const {
    return change_ && change_(letter, this, program, true);
}

void DriveLocks::unlock(char16_t letter) const {
    if (change_) change_(letter, this, {}, false);
}

// Also nullopt when the query entry is missing; only the bool conversion tells that from a drive
// nobody else has.
std::optional<std::u16string> DriveLocks::holder(char16_t letter) const {
    std::u16string program;
    return query_ && query_(letter, this, program) ? std::optional(program) : std::nullopt;
}

}  // namespace tovan::engine
