#pragma once

#include "platform/base/com_error.h"
#include "platform/base/guid.h"

/// Components: objects that are reached through interfaces, in this library or another.
///
/// An interface is a struct of pure virtual functions, in an order that never changes, with an id
/// bound to it:
///
///     struct IDriveQv : IDispatch {
///         virtual HRESULT get_Path(BSTR* path) = 0;
///         virtual HRESULT get_Disc(DiscInfoType level, ComPtr<IDiscQv>* disc) = 0;
///         virtual HRESULT put_Label(std::u16string_view label) = 0;
///     };
///     template <>
///     inline constexpr GUID idOf<IDriveQv> = "{DE5D2088-AFDD-4D84-9897-98112EE4F607}"_guid;
///
/// What goes in is lent for the call: `std::u16string_view`, `const VARIANT&`, `const SAFEARRAY&`,
/// `IDriveQv*`. What comes out owns itself: `BSTR*`, `VARIANT*`, `SAFEARRAY*`, `ComPtr<IDriveQv>*`.
/// So nobody frees or releases anything by hand. Failures are HRESULTs; no error leaves as an
/// exception (see resultOf()).
namespace tovan {

/// The id of an interface; all zero for a type that has none.
template <class Interface>
inline constexpr GUID idOf{};

struct IUnknown {
    /// Another interface of the same object, with a reference of its own. Everybody who asks for
    /// IUnknown gets the same pointer, so it tells objects apart.
    virtual HRESULT QueryInterface(const GUID& id, void** object) = 0;
    virtual DWORD AddRef() = 0;
    virtual DWORD Release() = 0;

  protected:
    ~IUnknown() = default;
};
template <>
inline constexpr GUID idOf<IUnknown> = "{00000000-0000-0000-C000-000000000046}"_guid;

}  // namespace tovan
