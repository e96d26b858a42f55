#pragma once

#include <functional>
#include <string_view>

#include "platform/com/object.h"
#include "platform/window/window.h"

namespace tovan {

/// A task's IHubCommonDlg has this too, for questions that need a dialog of the plug-in's own.
struct IHubOwnQuestion : IUnknown {
    /// Calls `show` once the user is at the task, with the window that the dialog belongs to. Until
    /// then `text` tells them what it asks. Fails when nobody is going to be asked any more.
    virtual HRESULT Ask(std::u16string_view text, const std::function<void(HWND owner)>& show) = 0;
};
template <>
inline constexpr GUID idOf<IHubOwnQuestion> = "{26058D31-590C-4865-A611-2D863286D938}"_guid;

}  // namespace tovan
