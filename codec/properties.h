#pragma once

#include <cstdlib>
#include <new>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "codec/component.h"

namespace tovan {

struct ICodecProperties;

/// What a property holds; fixed by whoever sets it first.
enum class PropertyType : DWORD {
    none,
    number,
    flag,
    numbers,
    text,
    data,
    longNumber,
    longNumbers,
    pointer,
    pointers,
};

/// A block for std::free(). Large ones begin at a page, as devices like them.
void* allocateBlock(std::size_t size);

template <class Element>
struct BlockAllocator {
    using value_type = Element;

    BlockAllocator() = default;
    template <class Other>
    BlockAllocator(const BlockAllocator<Other>&) {}

    Element* allocate(std::size_t count) {
        if (void* block = allocateBlock(count * sizeof(Element))) {
            return static_cast<Element*>(block);
        }
        throw std::bad_alloc();
    }
    void deallocate(Element* block, std::size_t) { std::free(block); }
    friend bool operator==(BlockAllocator, BlockAllocator) { return true; }
};
using CodecDataBuffer = std::vector<std::byte, BlockAllocator<std::byte>>;

/// Values under 32-bit ids, and objects under the id of an interface. A value that is missing, or
/// of another type, reads as 0 or leaves the output alone; setting never changes a value's type.
template <class Base>
struct PropertyOperations : Base {
    virtual DWORD GetCount() = 0;
    /// In the order of the ids.
    virtual CodecResult GetPropertyAt(DWORD index, DWORD* id, PropertyType* type) = 0;
    /// For logs: "0x34000004 (type:STRING)".
    virtual std::u16string Describe(DWORD id) = 0;
    virtual LONG GetLong(DWORD id) = 0;
    virtual CodecResult SetLong(DWORD id, LONG value) = 0;
    virtual bool GetBool(DWORD id) = 0;
    virtual CodecResult SetBool(DWORD id, bool value) = 0;
    virtual CodecResult GetLongArray(DWORD id, std::vector<LONG>* values) = 0;
    virtual CodecResult SetLongArray(DWORD id, std::span<const LONG> values) = 0;
    virtual CodecResult GetString(DWORD id, std::u16string* text) = 0;
    virtual CodecResult SetString(DWORD id, std::u16string_view text) = 0;
    virtual CodecResult GetData(DWORD id, CodecDataBuffer* data) = 0;
    virtual CodecResult SetData(DWORD id, std::span<const std::byte> data) = 0;
    virtual DWORD GetObjectCount() = 0;
    virtual DWORD CountObjects(const GUID& id) = 0;
    virtual CodecResult GetObject(const GUID& id, DWORD index, ComPtr<ICodecObject>* object) = 0;
    /// Without `keep` the object is not counted: who attached it takes care that it lives on.
    virtual CodecResult AttachObject(const GUID& id, ICodecObject* object, bool keep) = 0;
    virtual CodecResult SetLongLong(DWORD id, DWORD low, DWORD high) = 0;
    virtual std::int64_t GetLongLong(DWORD id) = 0;
    virtual CodecResult SetLongLongArray(DWORD id, std::span<const std::int64_t> values) = 0;
    virtual CodecResult GetLongLongArray(DWORD id, std::vector<std::int64_t>* values) = 0;
    virtual CodecResult SetPointer(DWORD id, void* pointer) = 0;
    virtual CodecResult GetPointer(DWORD id, void** pointer) = 0;
    virtual CodecResult SetPointerArray(DWORD id, std::span<void* const> pointers) = 0;
    virtual CodecResult GetPointerArray(DWORD id, std::vector<void*>* pointers) = 0;
    virtual void Clear() = 0;
    /// One object, or with null all under that id.
    virtual CodecResult DetachObject(const GUID& id, ICodecObject* object) = 0;
    /// Takes over the value of another object, read as the type that the id stands for. Answers its
    /// size in bytes, as far as that type tells one.
    virtual DWORD CopyProperty(DWORD id, ICodecProperties* source) = 0;
};

struct ICodecMemory : ICodecObject {
    virtual void* Alloc(std::size_t size) = 0;
    virtual void Free(void* block) = 0;
};

/// The base of every codec, decoder and encoder.
struct ICodecProperties : PropertyOperations<ICodecMemory> {};
template <>
inline constexpr GUID idOf<ICodecProperties> = "{CAD6A73A-E62F-41AE-AD81-5969F820BAE8}"_guid;

/// A text property; empty when the object has none.
inline std::u16string textProperty(ICodecProperties& object, DWORD id) {
    std::u16string text;
    object.GetString(id, &text);
    return text;
}

}  // namespace tovan
