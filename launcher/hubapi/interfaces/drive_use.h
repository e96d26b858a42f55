#pragma once

#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/com/unknown.h"

/// Tasks share the drives, and one at a time has one. What all others say of it follows this.
namespace tovan {

/// Of an IHubTaskUI.
struct IHubDriveUse : IUnknown {
    /// The name of another task that works with the drive, whose disc will be a different one by
    /// the time that this task gets it. Empty when none does. The player makes way for any task.
    virtual HRESULT GetOtherUser(std::u16string_view drive, BSTR* task) = 0;
    /// The task waits for the drive to read that disc there, an IDiscQv. So nobody erases it
    /// without hearing of that. Null when it no longer waits.
    virtual HRESULT AwaitDisc(std::u16string_view drive, IUnknown* disc) = 0;
};
template <>
inline constexpr GUID idOf<IHubDriveUse> = "{5B0F7D2A-93C6-4E18-8D47-1A6E20F9C3B5}"_guid;

/// To every task, when one has taken a drive, let go of it, or found another disc there.
inline constexpr TaskNotifyType kDriveUseChanged{12};

}  // namespace tovan
