/*
 * Turns an interface that includes the property operations into a working property bag on top of
 * one PropertyStore. WithProperties translates between the two: it copies values in and out,
 * chooses what a missing id answers, and turns exceptions into results. PropertyObject adds the
 * answers to QueryInterface and the allocation of blocks, and CodecPropertyBag is the plain bag
 * that can be created by itself. The store locks in its own operations, so only CopyProperty takes
 * the lock here, to hold it over a whole copy.
 */
#pragma once

#include "codec/property_store.h"

namespace tovan {

/// Gives an object the operations of a property bag, which `Base` declares.
template <class Base>
class WithProperties : public Base {
  public:
    DWORD GetCount() override { return store_.count(); }
    CodecResult GetPropertyAt(DWORD index, DWORD* id, PropertyType* type) override {
        const auto property = store_.at(index);
        // An index behind the last property is treated like a null pointer. Nothing is written
        // unless both values can be.
        if (!id || !type || !property) return CodecResult::invalidArgument;
        std::tie(*id, *type) = *property;
        return CodecResult::ok;
    }
    std::u16string Describe(DWORD id) override { return describeProperty(id); }

    LONG GetLong(DWORD id) override { return number<LONG>(id); }
    CodecResult SetLong(DWORD id, LONG value) override { return setNumber(id, value); }
    bool GetBool(DWORD id) override { return number<bool>(id); }
    CodecResult SetBool(DWORD id, bool value) override { return setNumber(id, value); }
    std::int64_t GetLongLong(DWORD id) override { return number<std::int64_t>(id); }
    CodecResult SetLongLong(DWORD id, DWORD low, DWORD high) override {
        // high is widened before the shift, as shifting 32 bits by 32 is undefined. Low 1 and high
        // 2 give 0x0000000200000001.
        return setNumber(id, static_cast<std::int64_t>(std::uint64_t{high} << 32 | low));
    }
    // Only the address is stored; what it points to has to be kept alive elsewhere.
    CodecResult SetPointer(DWORD id, void* pointer) override { return setNumber(id, pointer); }
    CodecResult GetPointer(DWORD id, void** pointer) override {
        return store_.get(id, pointer, CodecResult::invalidArgument);
    }

    CodecResult GetString(DWORD id, std::u16string* text) override {
        // Copying text may allocate, so an exception has to end here as a result. A missing id is
        // invalidArgument here, but ok for arrays and data.
        return guarded([&] { return store_.get(id, text, CodecResult::invalidArgument); });
    }
    CodecResult SetString(DWORD id, std::u16string_view text) override {
        return guarded([&] { return store_.set(id, std::u16string(text)); });
    }

    CodecResult GetLongArray(DWORD id, std::vector<LONG>* values) override {
        return block(id, values);
    }
    CodecResult SetLongArray(DWORD id, std::span<const LONG> values) override {
        return setBlock<std::vector<LONG>>(id, values);
    }
    CodecResult GetLongLongArray(DWORD id, std::vector<std::int64_t>* values) override {
        return block(id, values);
    }
    CodecResult SetLongLongArray(DWORD id, std::span<const std::int64_t> values) override {
        return setBlock<std::vector<std::int64_t>>(id, values);
    }
    CodecResult GetPointerArray(DWORD id, std::vector<void*>* pointers) override {
        return block(id, pointers);
    }
    CodecResult SetPointerArray(DWORD id, std::span<void* const> pointers) override {
        return setBlock<std::vector<void*>>(id, pointers);
    }
    CodecResult GetData(DWORD id, CodecDataBuffer* data) override { return block(id, data); }
    CodecResult SetData(DWORD id, std::span<const std::byte> data) override {
        return setBlock<CodecDataBuffer>(id, data);
    }

    DWORD GetObjectCount() override { return store_.objectCount(); }
    DWORD CountObjects(const GUID& id) override { return store_.objectCount(id); }
    CodecResult GetObject(const GUID& id, DWORD index, ComPtr<ICodecObject>* object) override {
        if (!object) return CodecResult::invalidArgument;
        *object = store_.object(id, index);
        // The caller's pointer has already been replaced, so after unknown it is empty.
        return *object ? CodecResult::ok : CodecResult::unknown;
    }
    CodecResult AttachObject(const GUID& id, ICodecObject* object, bool keep) override {
        if (!object) return CodecResult::invalidArgument;
        return guarded([&] { return store_.attach(id, object, keep); });
    }
    CodecResult DetachObject(const GUID& id, ICodecObject* object) override {
        return store_.detach(id, object) ? CodecResult::ok : CodecResult::unknown;
    }
    void Clear() override { store_.clear(); }

    DWORD CopyProperty(DWORD id, ICodecProperties* source) override {
        // The lock is re-entrant, so the setters below can take it again while other threads are
        // kept out until the copy is done. The id, not the stored type, chooses what is read from
        // the source.
        const auto locked = store_.lock();
        switch (typeNamedBy(id)) {
            case PropertyType::flag:
                SetBool(id, source->GetBool(id));
                return sizeof(bool);
            case PropertyType::number:
                SetLong(id, source->GetLong(id));
                return sizeof(LONG);
            case PropertyType::numbers: {
                std::vector<LONG> values;
                source->GetLongArray(id, &values);
                SetLongArray(id, values);
                return 0;
            }
            case PropertyType::data: {
                CodecDataBuffer data;
                source->GetData(id, &data);
                if (!data.empty()) SetData(id, data);
                return static_cast<DWORD>(data.size());
            }
            case PropertyType::text: {
                std::u16string text;
                // Text tells a missing id apart by its result, so an empty string is still copied,
                // with 0 bytes. Empty data above is not.
                if (source->GetString(id, &text) == CodecResult::ok) SetString(id, text);
                return static_cast<DWORD>(text.size() * sizeof(char16_t));
            }
            default:
                return 0;
        }
    }

  private:
    // Starts from zero and ignores the result of the store: a missing id and one of another type
    // both give 0 or false.
    template <class Number>
    Number number(DWORD id) {
        Number value{};
        store_.get(id, &value, CodecResult::ok);
        return value;
    }
    /// Doesn't tell that the id is taken by another type.
    template <class Number>
    CodecResult setNumber(DWORD id, Number value) {
        return guarded([&] {
            store_.set(id, value);
            return CodecResult::ok;
        });
    }
    // A missing id answers ok and leaves the caller's block untouched, so whoever needs to notice
    // it has to start with an empty one, as CopyProperty does.
    template <class Block>
    CodecResult block(DWORD id, Block* into) {
        return guarded([&] { return store_.get(id, into, CodecResult::ok); });
    }
    template <class Block, class Values>
    CodecResult setBlock(DWORD id, Values values) {
        // The copy is made inside the guard and before the store is asked, so a failed allocation
        // becomes outOfMemory and the property stays as it was.
        return guarded([&] { return store_.set(id, Block(values.begin(), values.end())); });
    }

    PropertyStore store_;
};

/// An object that is a property bag in the first place, as codecs, decoders and encoders are.
template <class Interface, GUID... alsoKnownAs>
class PropertyObject : public WithProperties<CountedObject<Interface>> {
  public:
    CodecResult QueryInterface(const GUID& id, void** object) override {
        if (!object) return CodecResult::invalidArgument;
        return answerInterface(
                   this, id,
                   {idOf<ICodecObject>, idOf<ICodecProperties>, idOf<Interface>, alsoKnownAs...},
                   object)
                   ? CodecResult::ok
                   : CodecResult::unknown;
    }
    void* Alloc(std::size_t size) override { return allocateBlock(size); }
    // std::free fits both ways in which allocateBlock gets its memory, so the size need not be
    // known.
    void Free(void* block) override { std::free(block); }
};

// destroy deletes the object, so a bag has to come from new, never from the stack or from inside
// another object.
class CodecPropertyBag final
    : public PropertyObject<ICodecProperties, "{6A822AF0-8037-4186-9F24-D38A8598EFD8}"_guid> {
  public:
    void destroy() override { delete this; }
};

}  // namespace tovan
