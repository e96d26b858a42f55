#pragma once

#include <string>
#include <string_view>

/// The library "Trumbek.dll" knows which program uses which disc drive. All programs that want a
/// drive for themselves ask it, among processes and within one.
namespace tovan::drive_lock {

/// Whoever uses a drive: any address that is its own.
using Owner = const void*;

/// "LockUnlockCd": takes a drive, or gives it back. False when somebody else has it. `program` is
/// what others are told. A program that dies gives its drives back.
using LockUnlockCd = bool(char16_t letter, Owner owner, std::u16string_view program, bool lock);
/// "QueryCd": whether somebody other than `owner` has the drive, and in which program.
using QueryCd = bool(char16_t letter, Owner owner, std::u16string& program);

}  // namespace tovan::drive_lock
