#pragma once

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

struct DispatchMember {
    using Call = HRESULT (*)(IDispatch& object, std::span<const VARIANT> arguments,
                             VARIANT* result);

    DISPID id = 0;
    std::u16string_view name;
    /// Calls the method or reads the property.
    Call call = nullptr;
    Call put = nullptr;
};

template <std::size_t count>
struct DispatchMembers {
    const TypeLibrary* library;
    std::array<DispatchMember, count> all;
};

/// The table of a dual interface.
template <class Interface>
inline constexpr std::nullptr_t membersOf{};

template <class Interface>
inline constexpr bool isDual =
    !std::is_same_v<std::remove_cv_t<decltype(membersOf<Interface>)>, std::nullptr_t>;

namespace detail {

/// Calls one member of an interface; `member` may be null for none.
template <auto member>
struct MemberCall {
    static constexpr DispatchMember::Call call = nullptr;
};
template <class Interface, class... Types, HRESULT (Interface::*member)(Types...)>
struct MemberCall<member> {
    static HRESULT call(IDispatch& object, std::span<const VARIANT> arguments, VARIANT* result) {
        return callWithVariants<Types...>(
            [&](Types... values) {
                return (static_cast<Interface&>(object).*member)(static_cast<Types>(values)...);
            },
            arguments, result);
    }
};

}  // namespace detail

template <auto call>
constexpr DispatchMember method(DISPID id, std::u16string_view name) {
    return {id, name, detail::MemberCall<call>::call, nullptr};
}
/// `get` or `put` is null for a property that can only be written or read.
template <auto get, auto put = nullptr>
constexpr DispatchMember property(DISPID id, std::u16string_view name) {
    return {id, name, detail::MemberCall<get>::call, detail::MemberCall<put>::call};
}

template <std::same_as<DispatchMember>... Members>
constexpr DispatchMembers<sizeof...(Members)> members(const TypeLibrary& library, Members... own) {
    return {&library, {own...}};
}
template <std::size_t count, std::same_as<DispatchMember>... Members>
constexpr DispatchMembers<count + sizeof...(Members)> members(const DispatchMembers<count>& base,
                                                              Members... own) {
    return [&]<std::size_t... i>(std::index_sequence<i...>) {
        return DispatchMembers<count + sizeof...(Members)>{base.library, {base.all[i]..., own...}};
    }
    (std::make_index_sequence<count>());
}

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
inline constexpr TypeInfo typeInfoOf{idOf<Interface>, *membersOf<Interface>.library,
                                     membersOf<Interface>.all};

}  // namespace tovan
