#pragma once

#include <functional>

#include "platform/com/com_ptr.h"

namespace tovan {

/// The discs of a packet-writing task of either engine, and its last LaunchFileOperation().
struct IPacketCopyQv : IUnknown {
    /// What the disc itself says by now, however long its disk sleeps; messages are dispatched
    /// meanwhile, for as long as the client `goesOn`. Fails when it cannot be read.
    virtual HRESULT TakesFiles(std::u16string_view drivePath, const std::function<bool()>& goesOn,
                               VARIANT_BOOL* takes) = 0;
    virtual HRESULT get_Copying(VARIANT_BOOL* copying) = 0;
    /// Known once it no longer copies. S_OK when all is on the disc but for the lacking files,
    /// task_error::doesNotFit when there is no room, task_error::diskFullWhileReading when the disk
    /// of an image has
    /// none, E_ABORT when it was cancelled, task_error::driveBusy when it could not begin. Whatever
    /// has failed leaves the disc as it was.
    virtual HRESULT get_CopyResult(HRESULT* result) = 0;
    /// Paths of the files that were gone, changed or unreadable when their turn came.
    virtual HRESULT get_LackingFiles(SAFEARRAY* paths) = 0;
    /// What was added under another name, since its own was taken on the disc.
    virtual HRESULT get_NewNames(SAFEARRAY* names) = 0;
    virtual HRESULT get_Percent(LONG* percent) = 0;
    /// It ends soon, and the disc stays as it was.
    virtual HRESULT Cancel() = 0;
};
template <>
inline constexpr GUID idOf<IPacketCopyQv> = "{5D0A2C7E-94B1-4F36-8E2D-6A71C3F08B52}"_guid;

}  // namespace tovan
