#pragma once

#include <string>
#include <string_view>

#include "platform/base/last_error.h"
#include "platform/system/registry.h"

namespace tovan::launcher {

/// Names a key of the registry, which is looked up anew for every call. Results are ERROR_SUCCESS
/// or another code of last_error.h.
///
/// Machine settings that the user may not write are kept on the user's side, and hold for that
/// user.
class WinRegistry {
  public:
    WinRegistry(Hive root, std::u16string_view path, bool create = false);

    /// Makes the key unless it exists.
    bool Create() const;
    /// The same for another key, which the object names from then on.
    bool Create(Hive root, std::u16string_view path);
    /// Whether the key can be reached.
    DWORD Open() const;

    // A getter that fails leaves its argument as it was, so that may hold the default. Neither
    // looks at the value's type.
    /// ERROR_MORE_DATA for more than 4 bytes.
    DWORD GetDWORD(std::u16string_view name, DWORD& number) const;
    /// ERROR_MORE_DATA for more than 4,096 bytes.
    DWORD GetString(std::u16string_view name, std::u16string& text) const;

    // The key must exist. A value of another type belongs to somebody else: it stays, and a
    // TovanUIErr says so.
    [[nodiscard]] DWORD SetDWORD(std::u16string_view name, DWORD number) const;
    [[nodiscard]] DWORD SetString(std::u16string_view name, std::u16string_view text) const;
    void DeleteValue(std::u16string_view name) const;
    /// For one's own settings, where another type can only be damage: makes room for one of this.
    void DeleteOtherThan(ValueType type, std::u16string_view name) const;
    /// Whether there is a value that is no such one.
    bool HoldsOtherThan(ValueType type, std::u16string_view name) const;

  private:
    RegistryKey userSide() const;
    /// The key that holds the value, or would.
    RegistryKey keyOf(std::u16string_view name) const;
    DWORD store(std::u16string_view name, ValueType type, std::span<const std::byte> data) const;

    Hive root_;
    std::u16string path_;
};

}  // namespace tovan::launcher
