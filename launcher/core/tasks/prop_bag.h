#pragma once

#include <map>
#include <optional>
#include <string>

#include "platform/com/variant.h"

namespace tovan::launcher {

using PropertyId = int;

/// The id of a property, with the type of its value; `void` for one that is only notified. It
/// serves as a case label too.
template <class Value>
struct Property {
    constexpr explicit Property(PropertyId id) : id(id) {}
    /// The ids that plug-ins know are enumerators.
    template <class Enum>
    requires std::is_enum_v<Enum>
    constexpr Property(Enum id) : id(id) {}

    constexpr operator PropertyId() const { return id; }

    PropertyId id;
};

/// Numbered values. A getter gives its fallback for one that is missing or has another type.
class PropBag {
  public:
    virtual ~PropBag() = default;

    std::optional<VARIANT> GetVariant(PropertyId id) const;
    LONG GetLong(Property<LONG> id, LONG fallback = 0) const;
    /// True only for -1.
    bool GetBool(Property<bool> id, bool fallback = false) const;
    BSTR GetBSTR(Property<BSTR> id, std::u16string_view fallback = {}) const;
    std::u16string GetString(Property<BSTR> id, std::u16string_view fallback = {}) const;
    /// A handle or an address, not owned.
    LPARAM GetPointer(Property<LPARAM> id) const;
    GUID GetGuid(Property<GUID> id) const;

    void SetVariant(PropertyId id, const VARIANT& value);
    void SetLong(Property<LONG> id, LONG value) { SetVariant(id, value); }
    void SetBool(Property<bool> id, bool value) { SetVariant(id, value); }
    void SetBSTR(Property<BSTR> id, const BSTR& value) { SetVariant(id, value); }
    void SetString(Property<BSTR> id, std::u16string_view value) { SetBSTR(id, value); }
    void SetPointer(Property<LPARAM> id, LPARAM value) { pointers_[id] = value; }
    void SetGuid(Property<GUID> id, const GUID& value) { guids_[id] = value; }

  private:
    template <class Value>
    const Value* find(PropertyId id) const;

    std::map<PropertyId, VARIANT> values_;
    std::map<PropertyId, LPARAM> pointers_;
    std::map<PropertyId, GUID> guids_;
};

/// Something for each task, the greatest id first.
template <class Value>
using TaskMap = std::map<GUID, Value, std::greater<>>;

}  // namespace tovan::launcher
