#pragma once

#include <algorithm>
#include <array>

#include "platform/com/type_library.h"
#include "platform/com/variant_call.h"

/// Dual interfaces: their members are called directly, or by number and name. One table beside the
/// interface says which number and name each member has; everything else follows from the members
/// themselves. A newer version of an interface lists what it adds:
///
///     struct IDriveQv2 : IDriveQv {
///         virtual HRESULT get_DisplayMediaSpeeds(LONG type, SAFEARRAY* speeds) = 0;
///         virtual HRESULT get_Label(BSTR* label) = 0;
///         virtual HRESULT put_Label(std::u16string_view label) = 0;
///         virtual HRESULT Refresh() = 0;
///     };
///     template <>
///     inline constexpr GUID idOf<IDriveQv2> = "{4C770E7C-A34A-458C-96DE-81B46E0ABB0F}"_guid;
///     template <>
///     inline constexpr auto membersOf<IDriveQv2> = members(
///         membersOf<IDriveQv>,
///         property<&IDriveQv2::get_DisplayMediaSpeeds>(20, u"DisplayMediaSpeeds"),
///         property<&IDriveQv2::get_Label, &IDriveQv2::put_Label>(21, u"Label"),
///         method<&IDriveQv2::Refresh>(22, u"Refresh"));
///
/// The first version begins with its type library, `members(kEngineLibrary, ...)`. Its members
/// answer by number and name while that library is registered.
namespace tovan {

struct MemberName {
    DISPID id;
    std::u16string_view name;
};
/// One line of a table. It only says which members are meant: what calls them is compiled with the
/// classes that implement the interface.
template <auto get, auto put>
struct MemberEntry : MemberName {};

template <class... Entries>
struct MemberTable {
    const TypeLibrary& library;
    std::array<MemberName, sizeof...(Entries)> names;
};

/// The table of a dual interface.
template <class Interface>
inline constexpr std::nullptr_t membersOf{};

template <class Interface>
inline constexpr bool isDual =
    !std::is_same_v<std::remove_cv_t<decltype(membersOf<Interface>)>, std::nullptr_t>;

template <auto call>
constexpr MemberEntry<call, nullptr> method(DISPID id, std::u16string_view name) {
    return {{id, name}};
}
/// `get` or `put` is null for a property that can only be written or read.
template <auto get, auto put = nullptr>
constexpr MemberEntry<get, put> property(DISPID id, std::u16string_view name) {
    return {{id, name}};
}

template <class... Entries>
constexpr MemberTable<Entries...> members(const TypeLibrary& library, Entries... own) {
    return {library, {own...}};
}
template <class... Inherited, class... Entries>
constexpr MemberTable<Inherited..., Entries...> members(const MemberTable<Inherited...>& base,
                                                        Entries... own) {
    MemberTable<Inherited..., Entries...> all{base.library, {}};
    auto next = std::ranges::copy(base.names, all.names.begin()).out;
    ((*next++ = own), ...);
    return all;
}

/// A member as it is called by number.
struct DispatchMember : MemberName {
    using Call = HRESULT (*)(IDispatch& object, std::span<const VARIANT> arguments,
                             VARIANT* result);

    /// Calls the method or reads the property.
    Call call = nullptr;
    Call put = nullptr;
};

namespace detail {

template <class Interface, class... Types>
HRESULT callMember(HRESULT (Interface::*member)(Types...), IDispatch& object,
                   std::span<const VARIANT> arguments, VARIANT* result) {
    return callWithVariants<Types...>(
        [&](Types... values) {
            return (static_cast<Interface&>(object).*member)(static_cast<Types>(values)...);
        },
        arguments, result);
}

template <auto member>
constexpr DispatchMember::Call callOf() {
    if constexpr (std::is_null_pointer_v<decltype(member)>) {
        return nullptr;
    } else {
        return [](IDispatch& object, std::span<const VARIANT> arguments, VARIANT* result) {
            return callMember(member, object, arguments, result);
        };
    }
}

template <auto... get, auto... put>
constexpr std::array<DispatchMember, sizeof...(get)> callsOf(
    const MemberTable<MemberEntry<get, put>...>& table) {
    const MemberName* name = table.names.data();
    return {DispatchMember{*name++, callOf<get>(), callOf<put>()}...};
}

template <class Interface>
inline constexpr auto membersByNumber = callsOf(membersOf<Interface>);

}  // namespace detail

/// What an object tells about one of its interfaces.
struct TypeInfo {
    GUID id;
    const TypeLibrary& library;
    std::span<const DispatchMember> members;

    // The answers of IDispatch.
    HRESULT describe(UINT index, const TypeInfo** info) const;
    HRESULT findName(std::u16string_view name, DISPID* id) const;
    HRESULT invoke(IDispatch& object, DISPID member, WORD use, std::span<const VARIANT> arguments,
                   VARIANT* result) const;
};

template <class Interface>
inline constexpr TypeInfo typeInfoOf{idOf<Interface>, membersOf<Interface>.library,
                                     detail::membersByNumber<Interface>};

}  // namespace tovan
