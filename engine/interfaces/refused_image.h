#pragma once

#include "platform/com/com_ptr.h"

namespace tovan {

/// What a task of either engine knows of an image that it could not record.
struct IRefusedImageQv : IUnknown {
    /// The file that the image names and that is not there. Empty when something else is wrong with
    /// it. No disk is asked once more.
    virtual HRESULT get_MissingPart(BSTR* name) = 0;
};
template <>
inline constexpr GUID idOf<IRefusedImageQv> = "{F25179BA-C986-41D0-BD15-513CA38500B0}"_guid;

}  // namespace tovan
