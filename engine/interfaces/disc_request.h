#pragma once

#include "engine/interfaces/engine_values.h"

namespace tovan {

/// The drives of both engines have this too, for whoever brings a disc to a task.
struct IDiscRequestQv : IUnknown {
    /// Whether what the asking task records could not go on the disc in the drive even if that were
    /// erased. False while no task asks.
    virtual HRESULT get_TooSmall(VARIANT_BOOL* tooSmall) = 0;
};
template <>
inline constexpr GUID idOf<IDiscRequestQv> = "{5C0D93B7-8E41-4F2A-B6D3-17A94E60C85F}"_guid;

inline bool isTooSmall(IUnknown* drive) {
    return isSet(ComPtr(drive).query<IDiscRequestQv>(), &IDiscRequestQv::get_TooSmall);
}

}  // namespace tovan
