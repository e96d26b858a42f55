#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <utility>
#include <variant>

#include "codec/properties.h"

namespace tovan {

/// The type that an id stands for by convention; none when there is no such convention.
PropertyType typeNamedBy(DWORD id);
std::u16string describeProperty(DWORD id);

/// What a PropertyObject holds. Every call locks, and is re-entrant.
class PropertyStore {
  public:
    /// In the order of PropertyType.
    using Value =
        std::variant<std::monostate, LONG, bool, std::vector<LONG>, std::u16string, CodecDataBuffer,
                     std::int64_t, std::vector<std::int64_t>, void*, std::vector<void*>>;

    std::unique_lock<std::recursive_mutex> lock() const { return std::unique_lock(mutex_); }

    DWORD count() const;
    /// The property at a place in the order of the ids; nothing behind the last.
    std::optional<std::pair<DWORD, PropertyType>> at(DWORD index) const;

    /// Fails, and changes nothing, when the id holds another type.
    template <class Type>
    CodecResult set(DWORD id, Type value) {
        const auto locked = lock();
        const auto [place, isNew] = values_.try_emplace(id, std::in_place_type<Type>, value);
        Type* held = std::get_if<Type>(&place->second);
        if (!held) return CodecResult::failed;
        if (!isNew) *held = std::move(value);
        return CodecResult::ok;
    }

    /// Fails with another type; without the id the result is `missing`.
    template <class Type>
    CodecResult get(DWORD id, Type* into, CodecResult missing) const {
        if (!into) return CodecResult::invalidArgument;
        const auto locked = lock();
        const auto place = values_.find(id);
        if (place == values_.end()) return missing;
        const Type* held = std::get_if<Type>(&place->second);
        if (!held) return CodecResult::failed;
        *into = *held;
        return CodecResult::ok;
    }

    DWORD objectCount() const;
    DWORD objectCount(const GUID& id) const;
    ComPtr<ICodecObject> object(const GUID& id, DWORD index) const;
    CodecResult attach(const GUID& id, ICodecObject* object, bool keep);
    /// One object, or with null all of them; whether there was any.
    bool detach(const GUID& id, const ICodecObject* object);

    void clear();

  private:
    struct AttachedObject {
        GUID id;
        ICodecObject* object;
        ComPtr<ICodecObject> kept;
    };

    mutable std::recursive_mutex mutex_;
    std::map<DWORD, Value> values_;
    std::vector<AttachedObject> objects_;
};

}  // namespace tovan
