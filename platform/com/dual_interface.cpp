/*
 * Answers IDispatch questions about one interface from its member table: a name leads to a number,
 * and the number to the function that makes the call. Registration is checked anew each time, so a
 * number found earlier stops working once the library is no longer registered. assignReferred
 * carries a value back to the variable behind a by-reference VARIANT.
 */
#include "platform/com/dual_interface.h"

#include <algorithm>

#include "platform/base/text.h"

namespace tovan {

HRESULT TypeInfo::describe(UINT index, const TypeInfo** info) const {
    if (!info) return E_POINTER;
    if (index != 0) return DISP_E_BADINDEX;
    if (!isRegistered(library)) return TYPE_E_LIBNOTREGISTERED;
    *info = this;
    return S_OK;
}

HRESULT TypeInfo::findName(std::u16string_view name, DISPID* id) const {
    if (!id) return E_POINTER;
    if (!isRegistered(library)) return TYPE_E_LIBNOTREGISTERED;
    const auto member = std::ranges::find_if(
        members, [&](const DispatchMember& m) { return equalIgnoringCase(m.name, name); });
    if (member == members.end()) return DISP_E_UNKNOWNNAME;
    *id = member->id;
    return S_OK;
}

HRESULT TypeInfo::invoke(IDispatch& object, DISPID id, WORD use, std::span<const VARIANT> arguments,
                         VARIANT* result) const {
    if (!isRegistered(library)) return TYPE_E_LIBNOTREGISTERED;
    const auto member = std::ranges::find(members, id, &DispatchMember::id);
    if (member == members.end()) return DISP_E_MEMBERNOTFOUND;
    // Only the DISPATCH_PROPERTYPUT bit chooses: 4 takes put, while 1, 2 or 3 take call. A method
    // has no put, so writing to it ends in DISP_E_MEMBERNOTFOUND.
    const DispatchMember::Call call = use & DISPATCH_PROPERTYPUT ? member->put : member->call;
    return call ? call(object, arguments, result) : DISP_E_MEMBERNOTFOUND;
}

namespace detail {

HRESULT assignReferred(const VARIANT& reference, VARIANT value) {
    if (auto* const* variant = reference.get<VARIANT*>()) {
        // A reference in the place itself leads on.
        if ((*variant)->vt() & VT_BYREF) return assignReferred(**variant, std::move(value));
        **variant = std::move(value);
        return S_OK;
    }
    // These targets have a fixed type, so the value is converted to it.
    if (auto* const* number = reference.get<LONG*>()) return convert(value, *number);
    if (auto* const* truth = reference.get<VARIANT_BOOL*>()) return convert(value, *truth);
    return DISP_E_TYPEMISMATCH;
}

}  // namespace detail
}  // namespace tovan
