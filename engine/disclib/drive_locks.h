#pragma once

#include <optional>

#include "outside/drive_lock/drive_lock.h"
#include "platform/system/modules.h"

namespace tovan::engine {

/// The library by which programs keep off each other's drives, as this engine uses it.
class DriveLocks {
  public:
    static const DriveLocks& library();

    /// False when it is missing; no drive can be used then.
    explicit operator bool() const { return change_ && query_; }

    bool lock(char16_t letter, std::u16string_view program) const;
    void unlock(char16_t letter) const;
    /// The program that has the drive, if somebody else than this engine does.
    std::optional<std::u16string> holder(char16_t letter) const;

  private:
    DriveLocks();
    ~DriveLocks();

    HMODULE module_;
    drive_lock::LockUnlockCd* change_;
    drive_lock::QueryCd* query_;
};

}  // namespace tovan::engine
