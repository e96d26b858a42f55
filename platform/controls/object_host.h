#pragma once

#include "platform/com/com_ptr.h"
#include "platform/window/procedure.h"

/// The class "AtlAxWin71": a window whose text is a class id in braces, and which makes an object
/// of that class and keeps it. There is no window when that fails.
namespace tovan {

/// An object that has a window.
struct IOleObject : IUnknown {
    /// Makes it, as the only child of the host, which keeps it at its own size and hands it the
    /// focus.
    virtual HRESULT activateInPlace(HWND host) = 0;
};
template <>
inline constexpr GUID idOf<IOleObject> = "{00000112-0000-0000-C000-000000000046}"_guid;

/// The object that such a window keeps. The window is asked by the registered message
/// "WM_ATLGETCONTROL", which adds a reference for the sender.
ComPtr<IUnknown> AtlAxGetControl(HWND host);

}  // namespace tovan
