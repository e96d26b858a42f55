#pragma once

#include "platform/com/object.h"

namespace tovan {

/// A task's IHubCommonDlg has this too: the one way to erase what somebody has recorded.
struct IHubDiscEraser : IUnknown {
    /// Whether the disc in the drive, an IDriveQv, is one that PromptForMedia() would offer to
    /// erase when it is asked for such media.
    virtual HRESULT CanOfferErase(IUnknown* drive, LONG neededMedia, VARIANT_BOOL* canOffer) = 0;
    /// Asks whether the disc in the drive, an IDriveQv of either engine, may be erased, and has
    /// that done: at once, or by the task's recording right before its first block. Its tray stays
    /// locked for the recording. Why that failed has been told. The note is what the user should
    /// know of the disc beforehand, and may be empty.
    virtual HRESULT OfferErase(IUnknown* drive, std::u16string_view note, VARIANT_BOOL* erased) = 0;
};
template <>
inline constexpr GUID idOf<IHubDiscEraser> = "{E4A7301D-6B58-4C92-8F0E-9D25B1C7648A}"_guid;

}  // namespace tovan
