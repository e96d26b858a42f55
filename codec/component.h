#pragma once

#include <algorithm>
#include <atomic>
#include <initializer_list>

#include "codec/result.h"
#include "platform/com/com_ptr.h"

/// The component model of the audio codecs. It follows the rules of platform/com/unknown.h, but has
/// results and a registration of its own, and no class factories.
namespace tovan {

struct ICodecObject {
    virtual CodecResult QueryInterface(const GUID& id, void** object) = 0;
    virtual DWORD AddRef() = 0;
    virtual DWORD Release() = 0;

  protected:
    ~ICodecObject() = default;
};
template <>
inline constexpr GUID idOf<ICodecObject> = "{88486D15-9A25-4C88-9A7D-2DB75CA5FCC4}"_guid;

/// Calls something that gives out an interface by id, and keeps what it gives.
template <class Interface, class Call>
CodecResult receiveCodec(ComPtr<Interface>* into, const GUID& id, Call&& call) {
    void* object = nullptr;
    const CodecResult result = call(id, &object);
    *into = ComPtr<Interface>::attach(result == CodecResult::ok ? static_cast<Interface*>(object)
                                                                : nullptr);
    return result;
}

/// The counting of an object on the heap. What a class adds takes the places after those of its
/// interface, destroy() the first of them.
template <class Interface>
class CountedObject : public Interface {
  public:
    DWORD AddRef() override { return ++count_; }
    DWORD Release() override {
        const DWORD left = --count_;
        if (left == 0) destroy();
        return left;
    }
    virtual void destroy() = 0;

  private:
    std::atomic<DWORD> count_ = 0;
};

/// Hands out the object with a new reference when `id` is among the known ones, else null.
inline bool answerInterface(ICodecObject* object, const GUID& id, std::initializer_list<GUID> known,
                            void** into) {
    const bool answers = std::ranges::find(known, id) != known.end();
    *into = answers ? object : nullptr;
    if (answers) object->AddRef();
    return answers;
}

/// An object that knows its interfaces and its name.
template <class Interface, GUID... alsoKnownAs>
class ComponentObjectBase : public CountedObject<Interface> {
  public:
    CodecResult QueryInterface(const GUID& id, void** object) override {
        return InternalQueryInterface(id, object);
    }
    virtual CodecResult InternalQueryInterface(const GUID& id, void** object) {
        if (!object) return CodecResult::nullPointer;
        return answerInterface(this, id, {idOf<ICodecObject>, idOf<Interface>, alsoKnownAs...},
                               object)
                   ? CodecResult::ok
                   : CodecResult::noInterface;
    }
    virtual std::u16string_view GetClassName() const = 0;
};

}  // namespace tovan
