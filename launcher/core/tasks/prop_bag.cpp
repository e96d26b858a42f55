/*
 * Reads and writes numbered values in three separate maps: what fits a VARIANT in values_, an
 * LPARAM in pointers_, a GUID in guids_. An id is looked up only in the map of its kind, so
 * GetVariant() finds nothing that SetPointer() has stored. The typed getters over values_ share
 * find(), and their setters all end in SetVariant().
 */
#include "launcher/core/tasks/prop_bag.h"

namespace tovan::launcher {

// The result points into the map's own element, so the getters copy from it at once: a later
// SetVariant() for that id changes what is there.
template <class Value>
const Value* PropBag::find(PropertyId id) const {
    const auto found = values_.find(id);
    return found == values_.end() ? nullptr : found->second.get<Value>();
}

std::optional<VARIANT> PropBag::GetVariant(PropertyId id) const {
    const auto found = values_.find(id);
    return found == values_.end() ? std::nullopt : std::optional(found->second);
}

LONG PropBag::GetLong(Property<LONG> id, LONG fallback) const {
    const LONG* const value = find<LONG>(id);
    return value ? *value : fallback;
}

bool PropBag::GetBool(Property<bool> id, bool fallback) const {
    const VARIANT_BOOL* const value = find<VARIANT_BOOL>(id);
    return value ? bool(*value) : fallback;
}

BSTR PropBag::GetBSTR(Property<BSTR> id, std::u16string_view fallback) const {
    const BSTR* const value = find<BSTR>(id);
    return value ? *value : BSTR(fallback);
}

std::u16string PropBag::GetString(Property<BSTR> id, std::u16string_view fallback) const {
    return GetBSTR(id, fallback).str();
}

LPARAM PropBag::GetPointer(Property<LPARAM> id) const {
    const auto found = pointers_.find(id);
    return found == pointers_.end() ? 0 : found->second;
}

GUID PropBag::GetGuid(Property<GUID> id) const {
    const auto found = guids_.find(id);
    return found == guids_.end() ? GUID() : found->second;
}

void PropBag::SetVariant(PropertyId id, const VARIANT& value) {
    // What a reference points to lives only as long as the call.
    values_[id] = value.dereferenced();
}

}  // namespace tovan::launcher
