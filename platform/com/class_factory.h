#pragma once

#include "platform/com/object.h"

namespace tovan {

struct IClassFactory : IUnknown {
    /// `outer` is null: the suite's classes are never part of another object.
    virtual HRESULT CreateInstance(IUnknown* outer, const GUID& id, void** object) = 0;
    virtual HRESULT LockServer(bool lock) = 0;
};
template <>
inline constexpr GUID idOf<IClassFactory> = "{00000001-0000-0000-C000-000000000046}"_guid;

/// How a class makes an object and gives out one of its interfaces.
using CreateObject = HRESULT (*)(const GUID& id, void** object);

/// A new object every time.
template <class Class>
HRESULT createObject(const GUID& id, void** object) {
    return resultOf([&] { return makeObject<Class>()->QueryInterface(id, object); });
}

/// The same object for everybody, for as long as somebody holds it. It belongs to the
/// user-interface thread, and its class must not be final.
template <class Class>
HRESULT createSingleton(const GUID& id, void** object) {
    static Class* living = nullptr;
    struct Singleton : Class {
        Singleton() { living = this; }
        ~Singleton() override { living = nullptr; }
    };
    if (living) return living->QueryInterface(id, object);
    return createObject<Singleton>(id, object);
}

class ClassFactory final : public ComObject<IClassFactory> {
  public:
    explicit ClassFactory(CreateObject create) : create_(create) {}

    HRESULT CreateInstance(IUnknown* outer, const GUID& id, void** object) override {
        if (!object) return E_POINTER;
        *object = nullptr;
        return outer ? CLASS_E_NOAGGREGATION : create_(id, object);
    }
    HRESULT LockServer(bool lock) override {
        libraryUses += lock ? 1 : -1;
        return S_OK;
    }

  private:
    const CreateObject create_;
};

}  // namespace tovan
