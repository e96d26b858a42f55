#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

/// Settings that outlive the program. What was written is there after a crash, and several
/// processes may write at once. Paths are parted by backslashes; names are found without regard to
/// case.
namespace tovan {

enum class Hive { classesRoot, currentUser, localMachine };

enum class ValueType : DWORD { none = 0, text = 1, expandableText = 2, binary = 3, number = 4 };

struct RegistryValue {
    ValueType type = ValueType::none;
    /// Exactly what was stored; a text may have come without its final NUL.
    std::vector<std::byte> data;
};

class RegistryKey {
  public:
    /// None when the key does not exist, with the reason in GetLastError().
    static RegistryKey open(Hive hive, std::u16string_view path);
    /// Makes the key and those above it as needed.
    static RegistryKey create(Hive hive, std::u16string_view path);
    RegistryKey open(std::u16string_view subkey) const;
    RegistryKey create(std::u16string_view subkey) const;

    RegistryKey() = default;
    explicit operator bool() const { return id_ != 0; }

    // Values; the empty name is the key's default value. A value of another type is not converted:
    // it counts as absent.
    std::optional<RegistryValue> value(std::u16string_view name) const;
    std::optional<std::u16string> text(std::u16string_view name) const;
    std::optional<DWORD> number(std::u16string_view name) const;
    [[nodiscard]] bool set(std::u16string_view name, ValueType type,
                           std::span<const std::byte> data) const;
    [[nodiscard]] bool set(std::u16string_view name, std::u16string_view text) const;
    [[nodiscard]] bool set(std::u16string_view name, DWORD number) const;
    bool deleteValue(std::u16string_view name) const;

    /// In the order in which they were made.
    std::vector<std::u16string> valueNames() const;
    std::vector<std::u16string> subkeys() const;

    /// Deletes a subkey with all that it holds.
    bool deleteTree(std::u16string_view subkey) const;

  private:
    RegistryKey(Hive hive, std::int64_t id) : hive_(hive), id_(id) {}

    Hive hive_ = Hive::currentUser;
    std::int64_t id_ = 0;
};

}  // namespace tovan
