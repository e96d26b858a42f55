#pragma once

#include "platform/com/com_ptr.h"

namespace tovan {

/// How the last LaunchFileOperation() of a packet-writing task of either engine has ended. It is
/// known once the owner is enabled again.
struct IPacketCopyQv : IUnknown {
    /// S_OK once all is on the disc. task_error::doesNotFit when nothing was written for want of
    /// room.
    virtual HRESULT get_CopyResult(HRESULT* result) = 0;
};
template <>
inline constexpr GUID idOf<IPacketCopyQv> = "{5D0A2C7E-94B1-4F36-8E2D-6A71C3F08B52}"_guid;

}  // namespace tovan
