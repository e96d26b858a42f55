#pragma once

#include "platform/com/object.h"

namespace tovan {

/// An IHubBrowseForPath has this too, so that all tasks have their user choose a disc image alike.
struct IHubDiscImageDialog : IUnknown {
    /// Begins in the folder in which one was last chosen, for whatever task. Empty for none.
    virtual HRESULT ChooseDiscImage(BSTR* path) = 0;
};
template <>
inline constexpr GUID idOf<IHubDiscImageDialog> = "{5B1E9F42-7C0A-4D36-93E5-A86F2D14C07B}"_guid;

}  // namespace tovan
