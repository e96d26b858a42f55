/*
 * Keeps the values and attached objects of a property bag, and derives from an id the type that it
 * names. Values live in a map sorted by id, each as a variant whose index doubles as its
 * PropertyType. Attached objects form a list in which the same id and object may occur repeatedly.
 * The store's operations share one re-entrant lock, so a holder of it can call several as one
 * step.
 */
#include "codec/property_store.h"

#include <array>

#include "platform/base/format.h"

namespace tovan {
namespace {

struct NamedType {
    PropertyType type;
    std::u16string_view name;
};

/// By the bits 24 to 27 of the id.
NamedType namedType(DWORD id) {
    static constexpr std::array<NamedType, 5> types{{{PropertyType::flag, u"BOOL"},
                                                     {PropertyType::data, u"DATA"},
                                                     {PropertyType::number, u"LONG"},
                                                     {PropertyType::numbers, u"LONGARRAY"},
                                                     {PropertyType::text, u"STRING"}}};
    // The upper four bits don't count: 0x34000004 gives 4, which is STRING. Small ids such as 1
    // give 0 and so name BOOL, and an index above 4 names no type.
    const DWORD index = id >> 24 & 0xF;
    return index < types.size() ? types[index] : NamedType{PropertyType::none, u"UNKNOWN"};
}

}  // namespace

PropertyType typeNamedBy(DWORD id) {
    return namedType(id).type;
}

std::u16string describeProperty(DWORD id) {
    return format(u"0x%08X (type:%s)", id, namedType(id).name);
}

void* allocateBlock(std::size_t size) {
    constexpr std::size_t kPage = 4096;
    constexpr std::size_t kLarge = 15 * kPage;
    if (size < kLarge) return std::malloc(size);
    // aligned_alloc wants a multiple of the alignment, so the size is rounded up: 61441 becomes
    // 65536.
    return std::aligned_alloc(kPage, (size + kPage - 1) / kPage * kPage);
}

DWORD PropertyStore::count() const {
    const auto locked = lock();
    return static_cast<DWORD>(values_.size());
}

std::optional<std::pair<DWORD, PropertyType>> PropertyStore::at(DWORD index) const {
    const auto locked = lock();
    if (index >= values_.size()) return std::nullopt;
    const auto& [id, value] = *std::next(values_.begin(), index);
    return std::pair(id, static_cast<PropertyType>(value.index()));
}

DWORD PropertyStore::objectCount() const {
    const auto locked = lock();
    return static_cast<DWORD>(objects_.size());
}

DWORD PropertyStore::objectCount(const GUID& id) const {
    const auto locked = lock();
    return static_cast<DWORD>(std::ranges::count(objects_, id, &AttachedObject::id));
}

ComPtr<ICodecObject> PropertyStore::object(const GUID& id, DWORD index) const {
    const auto locked = lock();
    for (const AttachedObject& attached : objects_) {
        // The index counts down only on entries with this id: with the ids A, B, A and index 1,
        // the third entry is found.
        if (attached.id == id && index-- == 0) return attached.object;
    }
    return {};
}

CodecResult PropertyStore::attach(const GUID& id, ICodecObject* object, bool keep) {
    const auto locked = lock();
    AttachedObject attached{id, object, {}};
    // Without keep the bare pointer is stored, and the object has to be kept alive elsewhere. With
    // it, an object that refuses the interface is turned away before the list is touched.
    if (keep) {
        const CodecResult result =
            receiveCodec(&attached.kept, id, [&](const GUID& wanted, void** found) {
                return object->QueryInterface(wanted, found);
            });
        if (result != CodecResult::ok) return result;
        attached.object = attached.kept.get();
    }
    objects_.push_back(std::move(attached));
    return CodecResult::ok;
}

bool PropertyStore::detach(const GUID& id, const ICodecObject* object) {
    const auto locked = lock();
    const auto matches = [&](const AttachedObject& attached) {
        return attached.id == id && (!object || attached.object == object);
    };
    // Null takes out everything under the id, an object only its first entry, so one that was
    // attached twice has to be detached twice.
    if (!object) return std::erase_if(objects_, matches) > 0;
    const auto first = std::ranges::find_if(objects_, matches);
    if (first == objects_.end()) return false;
    objects_.erase(first);
    return true;
}

void PropertyStore::clear() {
    const auto locked = lock();
    values_.clear();
    objects_.clear();
}

}  // namespace tovan
