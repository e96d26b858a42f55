#pragma once

#include <span>
#include <string_view>

#include "platform/com/unknown.h"

namespace tovan {

class VARIANT;
struct TypeInfo;

/// The number of a member or an event, unique within its interface.
using DISPID = LONG;

/// How a member is used.
enum : WORD {
    DISPATCH_METHOD = 1,
    DISPATCH_PROPERTYGET = 2,
    DISPATCH_PROPERTYPUT = 4,
};

/// Calls by number or name, for who doesn't know the interface when the program is built: events
/// and scripts. ComObject serves it from the table of a dual interface (dual_interface.h).
struct IDispatch : IUnknown {
    /// 1 when the object describes its members, else 0.
    virtual HRESULT GetTypeInfoCount(UINT* count) = 0;
    virtual HRESULT GetTypeInfo(UINT index, const TypeInfo** info) = 0;
    virtual HRESULT GetIDsOfNames(std::u16string_view name, DISPID* id) = 0;
    /// Arguments arrive last first. `result` may be null.
    virtual HRESULT Invoke(DISPID member, WORD use, std::span<const VARIANT> arguments,
                           VARIANT* result) = 0;
};
template <>
inline constexpr GUID idOf<IDispatch> = "{00020400-0000-0000-C000-000000000046}"_guid;

}  // namespace tovan
