#pragma once

#include <string>

#include "platform/com/bstr.h"
#include "platform/com/com_ptr.h"

namespace tovan {

/// The file for whose sake an image cannot be opened.
struct RefusedPart {
    /// As the image calls it; empty when something else is wrong.
    std::u16string name;
    /// Damaged, or of an unknown kind. Else it is not in the image's folder.
    bool isThere = false;
};

/// What a task of either engine knows of an image that it could not read or record.
struct IRefusedImageQv : IUnknown {
    /// No disk is asked once more.
    virtual HRESULT GetRefusedPart(RefusedPart* part) = 0;
    /// The path of the file that the last run has failed to read: the image or one that belongs to
    /// it. Empty when something else has failed.
    virtual HRESULT get_UnreadableFile(BSTR* path) = 0;
};
template <>
inline constexpr GUID idOf<IRefusedImageQv> = "{F25179BA-C986-41D0-BD15-513CA38500B0}"_guid;

}  // namespace tovan
