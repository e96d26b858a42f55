#pragma once

#include <atomic>
#include <tuple>

#include "platform/com/dual_interface.h"

namespace tovan {

/// Objects of this library that are alive, and locks on it. It can be unloaded at 0.
[[gnu::visibility("hidden")]] inline std::atomic<int> libraryUses{0};

namespace detail {

template <class Newer, class Older>
inline constexpr bool extends = std::derived_from<Newer, Older> && !std::same_as<Newer, Older>;

template <class Type, class... All>
inline constexpr bool isExtended = (extends<All, Type> || ...);

/// Those of the types that no other one extends, as a tuple of pointers: what a class has to
/// inherit to get them all.
template <class... All>
using Leaves = decltype(std::tuple_cat(
    std::declval<
        std::conditional_t<isExtended<All, All...>, std::tuple<>, std::tuple<All*>>>()...));

/// The newest dual interface of the list that `Leaf` implements, or void.
template <class Leaf, class Best, class... Rest>
struct NewestDual {
    using type = Best;
};
template <class Leaf, class Best, class Next, class... Rest>
struct NewestDual<Leaf, Best, Next, Rest...>
    : NewestDual<Leaf,
                 std::conditional_t<isDual<Next> && std::derived_from<Leaf, Next> &&
                                        (std::is_void_v<Best> || std::derived_from<Next, Best>),
                                    Next, Best>,
                 Rest...> {};

/// Serves the IDispatch of a dual interface from its table.
template <class Base, class Interface>
class DispatchServer : public Base {
  public:
    HRESULT GetTypeInfoCount(UINT* count) override {
        if (!count) return E_POINTER;
        *count = 1;
        return S_OK;
    }
    HRESULT GetTypeInfo(UINT index, const TypeInfo** info) override {
        return typeInfoOf<Interface>.describe(index, info);
    }
    HRESULT GetIDsOfNames(std::u16string_view name, DISPID* id) override {
        return typeInfoOf<Interface>.findName(name, id);
    }
    HRESULT Invoke(DISPID member, WORD use, std::span<const VARIANT> arguments,
                   VARIANT* result) override {
        return typeInfoOf<Interface>.invoke(*this, member, use, arguments, result);
    }
};
template <class Base>
class DispatchServer<Base, void> : public Base {};

template <class Leaves, class... All>
class Implementation;
template <class... Leaves, class... All>
class Implementation<std::tuple<Leaves*...>, All...>
    : public DispatchServer<Leaves, typename NewestDual<Leaves, void, All...>::type>... {
  protected:
    /// Several bases may have the interface, IUnknown above all; the first one speaks for the
    /// object. Null if none has it.
    template <class Interface>
    Interface* find() {
        Interface* found = nullptr;
        static_cast<void>(((found = findIn<Interface, Leaves>()) || ...));
        return found;
    }

  private:
    template <class Interface, class Leaf>
    Interface* findIn() {
        if constexpr (std::derived_from<Leaf, Interface>) {
            return static_cast<Leaf*>(this);
        } else {
            return nullptr;
        }
    }
};

}  // namespace detail

/// Base of the classes that implement interfaces. It names all that the objects answer to, older
/// versions included unless an interface names its `Older` one itself; the first one speaks for the
/// object where several could:
///
///     class DriveObject : public ComObject<IDriveQv2, IDriveQv> {
///       public:
///         explicit DriveObject(Drive& drive);
///         HRESULT get_Path(BSTR* path) override;
///         ...
///     };
///     ComPtr<IDriveQv2> drive = makeObject<DriveObject>(unit);
///
/// Instead of an interface the list may name a class that implements one and leaves IUnknown and
/// IDispatch open, followed by the interface. So several objects can share the code of, say, all
/// tasks: `ComObject<IEraseTask, DiscTask, IDiscTask>`.
template <class... Types>
class ComObject : public detail::Implementation<detail::Leaves<Types...>, Types...> {
  public:
    ComObject(const ComObject&) = delete;
    ComObject& operator=(const ComObject&) = delete;

    /// What has to be done before anybody gets the object but needs it complete, such as handing
    /// out references to itself. The object goes again if this fails.
    HRESULT finalConstruct() { return S_OK; }

    HRESULT QueryInterface(const GUID& id, void** object) override {
        if (!object) return E_POINTER;
        *object = nullptr;
        static_cast<void>((answer<Types>(id, object) || ... ||
                           (answer<IDispatch>(id, object) || answer<IUnknown>(id, object))));
        if (!*object) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    DWORD AddRef() final { return ++references_; }
    DWORD Release() final {
        const DWORD left = --references_;
        if (left == 0) {
            // The destructor may still lend the object to others.
            references_ = kDying;
            delete this;
        }
        return left;
    }

  protected:
    ComObject() { ++libraryUses; }
    virtual ~ComObject() { --libraryUses; }

  private:
    static constexpr DWORD kDying = 1u << 30;

    template <class Interface>
    bool answer(const GUID& id, void** object) {
        if constexpr (requires { typename Interface::Older; }) {
            if (answer<typename Interface::Older>(id, object)) return true;
        }
        if (idOf<Interface> == GUID() || idOf<Interface> != id) return false;
        *object = this->template find<Interface>();
        return *object != nullptr;
    }

    std::atomic<DWORD> references_{0};
};

/// Makes an object; throws what makes finalConstruct() fail.
template <class Class, class... Arguments>
ComPtr<Class> makeObject(Arguments&&... arguments) {
    ComPtr<Class> object(new Class(std::forward<Arguments>(arguments)...));
    CheckError(object->finalConstruct());
    return object;
}

}  // namespace tovan
