#pragma once

#include <concepts>
#include <utility>

#include "platform/com/unknown.h"

namespace tovan {

/// Keeps an object alive.
///
///     ComPtr<IDriveQv> drive;
///     if (FAILED(engine->get_Drive(0, &drive))) return;
///     if (auto recorder = drive.query<IDriveQv4>()) ...
template <class Interface>
class ComPtr {
  public:
    constexpr ComPtr() = default;
    constexpr ComPtr(std::nullptr_t) {}
    /// Adds a reference of its own.
    ComPtr(Interface* object) : object_(object) {
        if (object_) object_->AddRef();
    }
    ComPtr(const ComPtr& other) : ComPtr(other.object_) {}
    ComPtr(ComPtr&& other) noexcept : object_(other.detach()) {}
    template <class Other>
    requires std::convertible_to<Other*, Interface*> ComPtr(ComPtr<Other> other)
    noexcept : object_(other.detach()) {}
    ~ComPtr() {
        if (object_) object_->Release();
    }
    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    /// Takes over a reference that somebody else has added, and gives it away again.
    static ComPtr attach(Interface* object) {
        ComPtr pointer;
        pointer.object_ = object;
        return pointer;
    }
    Interface* detach() { return std::exchange(object_, nullptr); }

    Interface* get() const { return object_; }
    Interface* operator->() const { return object_; }
    Interface& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }
    friend bool operator==(const ComPtr& a, const ComPtr& b) { return a.object_ == b.object_; }

    /// Another interface of the object; none if it doesn't have it.
    template <class Other>
    ComPtr<Other> query() const;

  private:
    Interface* object_ = nullptr;
};

/// Calls something that gives out an interface by id, and keeps what it gives.
///
///     outcome = receive(&stream, [&](const GUID& id, void** object) { return make(id, object); });
template <class Interface, class Call>
HRESULT receive(ComPtr<Interface>* into, Call&& call) {
    void* object = nullptr;
    const HRESULT result = call(idOf<Interface>, &object);
    *into =
        ComPtr<Interface>::attach(SUCCEEDED(result) ? static_cast<Interface*>(object) : nullptr);
    return result;
}

template <class Interface>
template <class Other>
ComPtr<Other> ComPtr<Interface>::query() const {
    ComPtr<Other> found;
    if (object_) {
        receive(&found, [&](const GUID& id, void** to) { return object_->QueryInterface(id, to); });
    }
    return found;
}

/// Whether two interfaces belong to the same object.
template <class One, class Other>
bool isSameObject(const ComPtr<One>& one, const ComPtr<Other>& other) {
    return one.template query<IUnknown>() == other.template query<IUnknown>();
}

}  // namespace tovan
