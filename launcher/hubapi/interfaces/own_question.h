#pragma once

#include <functional>

#include "platform/com/object.h"
#include "platform/window/window.h"

namespace tovan {

/// A task's IHubCommonDlg has this too, for questions that need a dialog of the plug-in's own.
struct IHubOwnQuestion : IUnknown {
    /// Calls `show` once the user is at the task, with the window that the dialog belongs to. Fails
    /// when nobody is going to be asked any more.
    virtual HRESULT Ask(const std::function<void(HWND owner)>& show) = 0;
};
template <>
inline constexpr GUID idOf<IHubOwnQuestion> = "{5A1E7B90-C3D2-4E68-8F47-60B9D12CA7E3}"_guid;

}  // namespace tovan
