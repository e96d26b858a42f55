#pragma once

#include "platform/com/com_ptr.h"

namespace tovan {

/// What a task of either engine knows of an image that it could not read or record.
struct IRefusedImageQv : IUnknown {
    /// The file that the image names and that is not there. Empty when something else is wrong with
    /// it. No disk is asked once more.
    virtual HRESULT get_MissingPart(BSTR* name) = 0;
    /// The path of the file that the last run has failed to read: the image or one that belongs to
    /// it. Empty when something else has failed.
    virtual HRESULT get_UnreadableFile(BSTR* path) = 0;
};
template <>
inline constexpr GUID idOf<IRefusedImageQv> = "{F25179BA-C986-41D0-BD15-513CA38500B0}"_guid;

}  // namespace tovan
