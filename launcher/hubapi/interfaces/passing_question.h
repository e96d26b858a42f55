#pragma once

#include <functional>

#include "platform/com/object.h"

namespace tovan {

/// A task's IHubCommonDlg has this too, for what time may answer or settle before the user does.
struct IHubPassingQuestion : IUnknown {
    /// For the next ShowMsgBox or ShowFilesDlg. Once that no longer matters, it closes, or opens no
    /// more, and gives IDCANCEL or RT_No. After an answer that is not asked again.
    virtual HRESULT AskWhile(std::function<bool()> matters) = 0;
};
template <>
inline constexpr GUID idOf<IHubPassingQuestion> = "{C1A94E27-5B3D-4F60-9E82-7D16B0F3A85C}"_guid;

}  // namespace tovan
